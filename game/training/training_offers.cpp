/*
 * Turns a TrainingOffer into the screen, loot or bonus that it stands for. MakeOffer is the way
 * in; small helpers draw skills, runes, twin skills and passives afresh on each call, from the
 * current character's list, the data tables and the player's configs. They go straight through
 * Managers, so the progression, the player and his fighter have to be in place before an offer is
 * made.
 */
#include "game/training/training_offers.h"

#include <algorithm>
#include <memory>

#include "engine/errors.h"
#include "game/combat/runes/affix_core.h"
#include "game/combat/runes/bi_elem_skill_core.h"
#include "game/combat/runes/passive_config.h"
#include "game/core/chance/random_picks.h"
#include "game/core/managers.h"
#include "game/core/tables/data_tables_manager.h"
#include "game/fighters/fight/fighters_manager.h"
#include "game/player/player_entity.h"
#include "game/player/player_loot_handler.h"
#include "game/player/player_manager.h"
#include "game/progression/character_progression_controller.h"
#include "game/progression/guild_controller.h"
#include "game/progression/progression_manager.h"
#include "game/progression/schools_config.h"
#include "game/run/upgrades/run_bonus_controllers.h"
#include "game/run/upgrades/run_upgrade_categories.h"
#include "game/run_screens/full_sequence_builder_ui_handler.h"
#include "game/run_screens/sequence_modification_ui_handler.h"
#include "game/run_screens/sequence_swap_ui_handler.h"
#include "game/ui/framework/global_ui_manager.h"

namespace game {

using namespace engine;

namespace {

constexpr int ChoicesAtOnce = 3;

// Returns the current character's own list by reference, so a call after a change of character
// draws from another pool.
const std::vector<Ref<SkillCore>>& Skills() {
  return Managers::Progression->Guild->CurrentCharacter()->LootableSkills;
}
SkillContextPtr NewSkill() {
  return std::make_shared<SkillContext>(CurrentPlayerFighter(), RandomElement(Skills()), 0,
                                        SkillType::WeaponSkill);
}
AffixContextPtr NewRune() {
  return std::make_shared<AffixContext>(CurrentPlayerFighter(),
                                        RandomElement(Managers::DataTables->Affixes.Load()->Data()), 0);
}
SkillContextPtr NewTwinSkill() {
  auto biElem = RandomElement(Managers::Player->PlayerBiElemConfigs()->BiElemConfigs());
  return std::make_shared<SkillContext>(CurrentPlayerFighter(), biElem->BiElemPrefab().Load(), 0,
                                        SkillType::BiElem);
}
RunUpgrade NewPassive() {
  auto passive = RandomElement(Managers::Player->PlayerPassiveConfig()->Passives());
  // Pairs an empty owner with the plain pointer, so the upgrade does not own the passive and will
  // not delete it.
  return {std::shared_ptr<void>(), passive.Get()};
}

template <class Screen>
Screen& Open(LuiViewType type) {
  // The view is shown first and then fetched by the same type; its handler is searched for among
  // the children of the view's object. Nothing ties Screen to type at compile time, so each caller
  // must name a pair that belongs together.
  Managers::GlobalUi->ShowSceneView(type);
  return Managers::GlobalUi->GetSceneView(type).Owner().GetInChildren<Screen>();
}

template <class Bonus>
void GrantBonus() {
  CurrentPlayer()->Loot()->GrantRunBonus(NewRunBonus<Bonus>(RarityBaseEnum::Epic), {});
}

void OfferWholeSequence() {
  constexpr int Runes = 7, Passives = 4, PassiveSlots = 3;
  // Draws 3 + 1 = 4 skills, 7 runes and 4 passives, while the BiElemConfigs are handed over whole
  // instead of being drawn.
  Open<FullSequenceBuilderUiHandler>(LuiViewType::FullSequenceBuilder)
      .InitializeWithPools(
          MultipleRandomElements(Skills(), ChoicesAtOnce + 1),
          MultipleRandomElements(Managers::DataTables->Affixes.Load()->Data(), Runes),
          MultipleRandomElements(Managers::Player->PlayerPassiveConfig()->Passives(), Passives),
          Managers::Player->PlayerBiElemConfigs()->BiElemConfigs(), {}, 0, PassiveSlots);
}

}  // namespace

void MakeOffer(TrainingOffer offer) {
  const auto& ui = Managers::GlobalUi;
  switch (offer) {
    case TrainingOffer::None:
      return;
    case TrainingOffer::Choices:
      // The third choice is a passive or a twin skill: both are built first, then one of them is
      // drawn and the other dropped.
      return Managers::Fighters->OpenLootChoices(
          {NewSkill(), NewRune(), RandomElement(RunUpgrades{NewPassive(), NewTwinSkill()})}, {}, 0, true,
          RandomRunUpgradeCategory::SequenceElement);
    case TrainingOffer::Skill:
      return CurrentPlayer()->Loot()->ObtainCombatEffectsApplier({}, NewSkill());
    case TrainingOffer::Rune:
      return CurrentPlayer()->Loot()->ObtainCombatEffectsApplier({}, NewRune());
    case TrainingOffer::WholeSequence:
      return OfferWholeSequence();
    case TrainingOffer::RuneSlot:
      return GrantBonus<RunBonusAddAffixSlotController>();
    case TrainingOffer::BetterRune:
      return GrantBonus<RunBonusAffixSlotUpgradeController>();
    case TrainingOffer::BetterSkill:
      return GrantBonus<RunBonusSkillSlotUpgradeController>();
    case TrainingOffer::Hammer:
      return Open<SequenceSwapUiHandler>(LuiViewType::SequenceSwapSelection).InitializeSwapSelection({}, {});
    case TrainingOffer::AllBetter:
      return ui->OpenSequenceModificationPopup(SequenceModificationType::AllSkillsUpgrade);
    case TrainingOffer::School:
      return ui->OpenSchoolSelection({}, {}, Managers::Progression->SchoolsConfig()->AvailableSchools());
  }
  // Each named value returns inside the switch, so only a number outside the enum gets here. As
  // there is no default case, compilers can warn when a new value is left out above.
  throw ArgumentOutOfRange("offer", offer);
}

}  // namespace game
