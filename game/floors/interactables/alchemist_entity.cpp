#include "game/floors/interactables/alchemist_entity.h"

#include <algorithm>
#include <iterator>

#include "engine/log.h"
#include "engine/template.h"
#include "game/combat/runes/affix_core.h"
#include "game/core/chance/random_picks.h"
#include "game/core/constants.h"
#include "game/core/managers.h"
#include "game/fighters/fight/fighters_manager.h"
#include "game/live/game_metrics.h"
#include "game/live/game_metrics_manager.h"
#include "game/player/player_entity.h"
#include "game/player/player_loot_handler.h"
#include "game/player/player_manager.h"
#include "game/run/run_blueprint_config.h"
#include "game/run/run_manager.h"
#include "game/run/run_setup.h"
#include "game/ui/framework/global_ui_manager.h"

namespace game {

using namespace engine;

REGISTER_TYPE(AlchemistEntity);

void AlchemistEntity::OnInteractedWith() {
  if (IsUsed) return OnAlreadyUsed();
  if (Managers::GlobalUi->IsMenuOpen()) return;  // the last offer is still being looked at

  const auto& common = Managers::Run->RunSetup->BlueprintCommonConfig();
  const auto& offer = common.AlchemistConfig();
  const auto& sequence = *CurrentPlayer()->Sequence;
  bool hasRoom = std::ranges::any_of(sequence.Skills, [](const SkillSlot& skill) {
    return std::ssize(skill.AffixSlots) < Constants::MAX_AFFIX_SLOTS;
  });
  auto canGrow = [](const auto& held) {
    return std::ranges::any_of(held, [](const auto& item) { return item->ScalingLevel() == 0; });
  };
  std::vector<RunBonusType> types;  // she boils but once: nothing that finds no place
  if (offer.HasAdditionalAffixSlot() && hasRoom) types.push_back(RunBonusType::AddAffixSlot);
  if (offer.HasAffixUpgrade() && canGrow(sequence.GetEquippedAffixes()))
    types.push_back(RunBonusType::UpgradeAffixSlot);
  if (offer.HasSkillUpgrade() && canGrow(sequence.GetEquippedSkills()))
    types.push_back(RunBonusType::UpgradeSkillSlot);
  Shuffle(types, &DeterministicRandom::Generation);

  auto rarity = common.RandomUpgradesConfig().RunBonusRewardsConfig().SlotUpgrades().Rarity();
  std::vector<std::shared_ptr<IDescribableItem>> choices;
  for (auto type : types)
    std::ranges::copy(CurrentPlayer()->Loot()->GetRunBonusLootChoices(type, 1, rarity),
                      std::back_inserter(choices));
  if (choices.empty()) return Log::Error("The alchemist has nothing to offer in this run");

  auto onChosen = [alchemist = Ref(this)] {
    Managers::GameMetrics->HandleEvent(GameMetricType::UseAlchemist, UseAlchemistGameMetricSpecifications());
    if (alchemist) alchemist->IsUsed = true;
  };
  Managers::Fighters->OpenLootChoices(std::move(choices), onChosen, 0, false,
                                      RandomRunUpgradeCategory::SequenceElement);
}

}  // namespace game
