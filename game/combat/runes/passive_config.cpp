#include "game/combat/runes/passive_config.h"

#include <fmt/format.h>

#include <algorithm>

#include "engine/errors.h"
#include "engine/template.h"
#include "game/combat/statuses/status_core.h"
#include "game/combat/texts/description_utils.h"
#include "game/core/collections.h"
#include "game/fighters/fighter_entity.h"
#include "game/fighters/player_fighter.h"

namespace game {

using namespace engine;

REGISTER_TYPE(PassiveConfig);
REGISTER_TYPE(FighterPassivesDataTable);
REGISTER_TYPE(PlayerPassivesConfig);

std::string PassiveConfig::Description() const { return GetDescription(CurrentPlayerFighter()); }

// Its statuses are those that the player will have with it.
std::string PassiveConfig::GetDescription(Ref<FighterEntity> fighter) const {
  std::vector<DescriptionToken> tokens;
  std::vector<Ref<StatusCore>> statuses;
  ContextPtr context;
  auto addTokens = [&](const Ref<StatusCore>& status) {
    std::ranges::move(status->DescriptionSubTokens(fighter), std::back_inserter(tokens));
    if (!context) context = status->DescribedOnPlayer(0);
  };
  for (const auto& linked : _linkedStatuses)
    addTokens(statuses.emplace_back(linked.GetStatusForPassive(this)));
  if (_applyStatusOnFighter) addTokens(_statusPicker.GetStatusForPassive(this));
  return DescriptionUtils::InsertStatuses(
      DescriptionUtils::InsertTokens(_description.Text(), tokens, context.get()), statuses, true);
}

std::vector<Ref<StatusCore>> PassiveConfig::GetLinkedStatuses(const Ref<FighterEntity>& fighter) const {
  std::vector<Ref<StatusCore>> statuses;
  for (const auto& linked : _linkedStatuses) statuses.push_back(linked.GetStatus(fighter));
  return statuses;
}

void PassiveConfig::FindMistakes(const FunctionRef<const std::string&>& tell) const {
  if (_id.empty()) tell("a passive needs an _id");
  for (const auto& linked : _linkedStatuses) linked.CheckThatItPicks("_linkedStatuses", tell);
  if (!_applyStatusOnFighter) return;
  bool picks = true;
  _statusPicker.CheckThatItPicks("_statusPicker", [&](const std::string& mistake) {
    picks = false;
    tell(mistake);
  });
  if (picks && _statusPicker.GetStatusForPassive(this)->UsePooledEntitiesForStatus())
    tell("a status from a pool would be lost in the next area");
}

Ref<PassiveConfig> PlayerPassivesConfig::GetPassive(game::School school,
                                                    game::PassiveType passiveType) const {
  auto found = std::ranges::find_if(_passives, [&](const auto& passive) {
    return passive->School() == school && passive->PassiveType() == passiveType;
  });
  if (found == _passives.end())
    throw OperationInvalid(fmt::format("There is no passive of school {} and type {}",
                                       static_cast<int>(school), static_cast<int>(passiveType)));
  return *found;
}

void PlayerPassivesConfig::FindMistakes(const FunctionRef<const std::string&>& tell) const {
  for (const auto& [school, generic, special] : _playerPassiveConfigs)
    for (auto type : {PassiveType::Generic, PassiveType::Special}) {
      const auto& passive = type == PassiveType::Generic ? generic : special;
      if (!passive || passive->School() != school || passive->PassiveType() != type ||
          !Contains(_passives, passive))
        tell(fmt::format("school {} needs a passive of type {} that stands in _passives",
                         static_cast<int>(school), static_cast<int>(type)));
    }
}

}  // namespace game
