#include "game/run/upgrades/run_bonus_category.h"

#include "game/core/collections.h"
#include "game/core/managers.h"
#include "game/core/terms/attribute_type.h"
#include "game/player/player_entity.h"
#include "game/player/player_manager.h"
#include "game/progression/unlockable_mechanic_config.h"
#include "game/run/run_manager.h"
#include "game/run/run_setup.h"
#include "game/run/upgrades/run_bonus_controllers.h"
#include "game/run/upgrades/run_bonuses_config.h"

namespace game {

namespace {

constexpr std::array OfferedAttributes{AttributeTypeBaseEnum::Hp,
                                       AttributeTypeBaseEnum::Defense,
                                       AttributeTypeBaseEnum::PhysicalDamage,
                                       AttributeTypeBaseEnum::MagicDamage,
                                       AttributeTypeBaseEnum::CritChance,
                                       AttributeTypeBaseEnum::AttackSpeed,
                                       AttributeTypeBaseEnum::MovementSpeed};

const RunBonusesConfig& Amounts() { return *Managers::Run->RunBonusesConfig(); }
const PlayerEntity& Player() { return *Managers::Player->Player(); }

template <class Amounts>
bool HasAmountFor(const std::vector<Amounts>& amounts, RarityBaseEnum rarity) {
  return Contains(amounts, rarity, &Amounts::_rarity);
}

template <class Bonus>
bool Holds(const RunUpgrades& chosen) {
  return !OnlyOfKind<Bonus>(chosen).empty();
}

}  // namespace

// Attributes.

bool RunRandomUpgradesRunBonusAttributeController::ComesAt(RarityBaseEnum rarity) const {
  return HasAmountFor(Amounts().AttributeBonusesByRarity(), rarity);
}
RunUpgrade RunRandomUpgradesRunBonusAttributeController::GetRandomUpgrade(
    RarityBaseEnum selectedRarity, const RunUpgrades& alreadySelectedUpgrades) {
  std::vector<AttributeTypeBaseEnum> attributes(OfferedAttributes.begin(), OfferedAttributes.end());
  for (auto* chosen : OnlyOfKind<RunBonusAttributeController>(alreadySelectedUpgrades))
    std::erase(attributes, chosen->Attribute);
  return NewRunBonus<RunBonusAttributeController>(selectedRarity,
                                                  RandomElement(attributes, &DeterministicRandom::Loots));
}

// Schools.

std::vector<School> RunRandomUpgradesRunBonusSchoolDamageController::GetValidSchools(
    const RunUpgrades& alreadySelectedUpgrades) const {
  std::vector<School> schools;
  for (const auto& [school, affinity] : Managers::Run->RunSetup->SchoolsAffinities)
    if (affinity > 0) schools.push_back(school);
  for (auto* chosen : OnlyOfKind<RunBonusSchoolDamageController>(alreadySelectedUpgrades))
    std::erase(schools, chosen->School);
  for (auto* owned : OnlyOfKind<RunBonusSchoolDamageController>(Player().CurrentRunBonuses))
    std::erase(schools, owned->School);
  return schools;
}

bool RunRandomUpgradesRunBonusSchoolDamageController::ComesAt(RarityBaseEnum rarity) const {
  return HasAmountFor(Amounts().SchoolDamageBonusByRarity(), rarity);
}
bool RunRandomUpgradesRunBonusSchoolDamageController::CanAddTo(const RunUpgrades& chosen,
                                                               RarityBaseEnum) const {
  return std::ssize(Player().Sequence->GetEquippedAffixes()) >= _config->RequiredRunesAmount() &&
         !GetValidSchools(chosen).empty();
}
RunUpgrade RunRandomUpgradesRunBonusSchoolDamageController::GetRandomUpgrade(
    RarityBaseEnum selectedRarity, const RunUpgrades& alreadySelectedUpgrades) {
  return NewRunBonus<RunBonusSchoolDamageController>(
      selectedRarity, RandomElement(GetValidSchools(alreadySelectedUpgrades), &DeterministicRandom::Loots));
}

// Places in the sequence.

bool RunRandomUpgradesRunBonusSlotUpgradeController::HasEnoughSkills() const {
  return std::ssize(Player().Sequence->GetEquippedSkills()) >= _config->RequiredSkillsAmount();
}
bool RunRandomUpgradesRunBonusSlotUpgradeController::HasEnoughRunes() const {
  return std::ssize(Player().Sequence->GetEquippedAffixes()) >= _config->RequiredRunesAmount();
}

bool RunRandomUpgradesRunBonusSlotUpgradeController::CanAddTo(const RunUpgrades& chosen,
                                                              RarityBaseEnum) const {
  return (!_config->Umc() || _config->Umc()->IsUnlocked()) && (HasEnoughSkills() || HasEnoughRunes()) &&
         !Holds<RunBonusAffixSlotUpgradeController>(chosen) &&
         !Holds<RunBonusSkillSlotUpgradeController>(chosen);
}
RunUpgrade RunRandomUpgradesRunBonusSlotUpgradeController::GetRandomUpgrade(RarityBaseEnum selectedRarity,
                                                                            const RunUpgrades&) {
  bool isForSkill =
      HasEnoughSkills() && (!HasEnoughRunes() || DeterministicRandom::Loots.RandomRange(0, 2) == 1);
  if (isForSkill) return NewRunBonus<RunBonusSkillSlotUpgradeController>(selectedRarity);
  return NewRunBonus<RunBonusAffixSlotUpgradeController>(selectedRarity);
}

bool RunRandomUpgradesRunBonusAddAffixSlotController::CanAddTo(const RunUpgrades& chosen,
                                                               RarityBaseEnum) const {
  return !Holds<RunBonusAddAffixSlotController>(chosen);
}
RunUpgrade RunRandomUpgradesRunBonusAddAffixSlotController::GetRandomUpgrade(RarityBaseEnum selectedRarity,
                                                                             const RunUpgrades&) {
  return NewRunBonus<RunBonusAddAffixSlotController>(selectedRarity);
}

// Health.

bool RunRandomUpgradesRunBonusHealController::ComesAt(RarityBaseEnum rarity) const {
  return HasAmountFor(Amounts().HealAmountByRarity(), rarity);
}
bool RunRandomUpgradesRunBonusHealController::CanAddTo(const RunUpgrades& chosen, RarityBaseEnum) const {
  return !Holds<RunBonusHealController>(chosen);
}
RunUpgrade RunRandomUpgradesRunBonusHealController::GetRandomUpgrade(RarityBaseEnum selectedRarity,
                                                                     const RunUpgrades&) {
  return NewRunBonus<RunBonusHealController>(selectedRarity);
}

// All of them.

RunRandomUpgradesRewardTypeRunBonusController::RunRandomUpgradesRewardTypeRunBonusController(
    const RunRandomUpgradesRewardTypeRunBonusConfig& config, const SavedBonuses* saved)
    : ARunRandomUpgradesRewardTypeController(config, saved),
      Attributes(config.Attributes(), saved ? &saved->Attributes : nullptr),
      SchoolDamages(config.SchoolDamages(), saved ? &saved->SchoolDamages : nullptr),
      SlotUpgrade(config.SlotUpgrades(), saved ? &saved->SlotUpgrade : nullptr),
      AddAffixSlot(config.AddAffixSlot(), saved ? &saved->AddAffixSlot : nullptr),
      Heal(config.Heal(), saved ? &saved->Heal : nullptr) {}

RunRandomUpgradesRewardTypeRunBonusController::SavedBonuses
RunRandomUpgradesRewardTypeRunBonusController::ToSerializable() const {
  return {{CurrentOdds()},
          Attributes.ToSerializable(),
          SchoolDamages.ToSerializable(),
          SlotUpgrade.ToSerializable(),
          AddAffixSlot.ToSerializable(),
          Heal.ToSerializable()};
}

bool RunRandomUpgradesRewardTypeRunBonusController::ComesAt(RarityBaseEnum rarity) const {
  return std::ranges::any_of(RunBonuses(), [&](const auto* kind) { return kind->IsValidForRarity(rarity); });
}
bool RunRandomUpgradesRewardTypeRunBonusController::CanAddTo(const RunUpgrades& chosen,
                                                             RarityBaseEnum rarity) const {
  return std::ranges::any_of(RunBonuses(),
                             [&](const auto* kind) { return kind->CanBeSelected(rarity, chosen); });
}

RunUpgrade RunRandomUpgradesRewardTypeRunBonusController::GetRandomUpgrade(
    RarityBaseEnum selectedRarity, const RunUpgrades& alreadySelectedUpgrades) {
  std::vector<ARunRandomUpgradesRewardTypeController*> valid, selectable;
  for (auto* kind : RunBonuses()) {
    if (kind->IsValidForRarity(selectedRarity)) valid.push_back(kind);
    if (kind->CanBeSelected(selectedRarity, alreadySelectedUpgrades)) selectable.push_back(kind);
  }
  auto* picked = PickByOdds(selectable);
  UpdateAllOdds(valid, picked);
  return picked ? picked->GetRandomUpgrade(selectedRarity, alreadySelectedUpgrades) : nullptr;
}

}  // namespace game
