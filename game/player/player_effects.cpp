#include "game/player/player_effects.h"

#include <algorithm>

#include "engine/template.h"
#include "game/combat/runes/bi_elem_config.h"
#include "game/combat/runes/bi_elem_skill_core.h"
#include "game/core/collections.h"
#include "game/core/managers.h"
#include "game/player/player_entity.h"
#include "game/player/player_manager.h"
#include "game/run/run_manager.h"
#include "game/run/run_setup.h"

namespace game {

using namespace engine;

REGISTER_TYPE(PlayerGainsCharacterAbilityCharges);
REGISTER_TYPE(RegisterReviveStatusEffect);

namespace {

// Can be used by the player while it exists.
class OfferedRevive {
 public:
  explicit OfferedRevive(RunReviveConfig revive) : _revive(std::move(revive)) {
    Managers::Player->AvailableReviveConfig.push_back(_revive);
  }
  ~OfferedRevive() {
    if (!Managers::Player) return;
    auto& available = Managers::Player->AvailableReviveConfig;
    if (auto own = std::ranges::find(available, _revive); own != available.end()) available.erase(own);
  }
  OfferedRevive(const OfferedRevive&) = delete;
  OfferedRevive& operator=(const OfferedRevive&) = delete;

 private:
  RunReviveConfig _revive;
};

}  // namespace

void PlayerGainsCharacterAbilityCharges::Apply(const Ref<FighterEntity>&, const Ref<FighterEntity>&,
                                               const OriginPtr&) {
  if (auto player = CurrentPlayer()) player->ObtainCharacterSkillCharge(_chargesAmount);
}

LastingStatusEffect::Undo RegisterReviveStatusEffect::Change(FighterEntity&, const StatusContextPtr&,
                                                             const OriginPtr& origin) {
  if (!Managers::Player) return {};
  auto revive = _reviveConfig;
  revive.SetRegeneratedHealthPercentage(_scaledRegeneratedHealthPercentage.Scaled(*origin));
  return LetGoOf(std::make_shared<OfferedRevive>(revive));
}

PlayerBiElemConfigs::Configs PlayerBiElemConfigs::GetPossibleBiElemConfigs() const {
  auto counts = [run = Managers::Run->CurrentRun()](School school) {
    auto* affinity = run ? run->SchoolsAffinities.Find(school) : nullptr;
    return affinity && *affinity > 0;
  };
  auto slot = Managers::Player->Player()->Sequence->BiElemSlot;
  auto skill = slot ? slot->BiElemSkillCore() : nullptr;
  auto equipped = skill ? skill->BiElemConfig() : nullptr;
  Configs possible;
  std::ranges::copy_if(_biElemConfigs, std::back_inserter(possible), [&](const auto& config) {
    return config != equipped && std::ranges::all_of(config->Schools(), counts);
  });
  return possible;
}

}  // namespace game
