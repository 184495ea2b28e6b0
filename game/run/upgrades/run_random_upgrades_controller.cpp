#include "game/run/upgrades/run_random_upgrades_controller.h"

#include <fmt/format.h>

#include <algorithm>

#include "engine/enum_names.h"
#include "engine/errors.h"
#include "engine/log.h"
#include "game/combat/runes/affix_core.h"
#include "game/combat/runes/bi_elem_config.h"
#include "game/combat/runes/passive_config.h"
#include "game/combat/skills/skill_core.h"
#include "game/core/terms/attribute_type.h"
#include "game/progression/unlockable_mechanic_config.h"
#include "game/run/upgrades/run_bonus_controllers.h"

namespace game {

using namespace engine;

namespace {

constexpr int MostLegendaryChoices = 2;

template <class Rarities>
SerializableRunRandomUpgradeCategories OddsOf(const Rarities& rarities) {
  SerializableRunRandomUpgradeCategories saved;
  for (const auto& rarity : rarities)
    saved.Set(static_cast<int32_t>(rarity.Config->Rarity()), rarity.ToSerializable());
  return saved;
}

// The forced ones.

RunUpgrade OrWarn(RunUpgrade upgrade, const char* kind) {
  if (!upgrade) Log::Warning(fmt::format("Forced random run upgrade {} is not configured correctly.", kind));
  return upgrade;
}

// Content may force what the player has already got.
RunUpgrade OrTellThatNoneIsLeft(RunUpgrade upgrade, const char* kind) {
  if (!upgrade) Log::Warning(fmt::format("No valid {} is left for a random forced one.", kind));
  return upgrade;
}

RunUpgrade TryCreateForcedRunBonus(const ForcedRandomRunUpgradeConfig& forced) {
  auto rarity = forced.RunBonusRarity();
  switch (forced.RunBonusType()) {
    case RunBonusType::AttributeBonus:
      return NewRunBonus<RunBonusAttributeController>(rarity, forced.RunBonusAttributeType());
    case RunBonusType::SchoolDamageBonus:
      return NewRunBonus<RunBonusSchoolDamageController>(rarity, forced.RunBonusSchool());
    case RunBonusType::AddAffixSlot:
      return NewRunBonus<RunBonusAddAffixSlotController>(rarity);
    case RunBonusType::UpgradeAffixSlot:
      return NewRunBonus<RunBonusAffixSlotUpgradeController>(rarity);
    case RunBonusType::UpgradeSkillSlot:
      return NewRunBonus<RunBonusSkillSlotUpgradeController>(rarity);
    case RunBonusType::Heal:
      return NewRunBonus<RunBonusHealController>(rarity);
  }
  Log::Warning(fmt::format("Unsupported forced run bonus type: {}", NameOf(forced.RunBonusType())));
  return nullptr;
}

}  // namespace

RunRandomUpgradesController::Rarity::Rarity(const RunRandomUpgradesRarityConfig& config,
                                            const SerializableRunRandomUpgradeCategories* saved)
    : RunRandomUpgradesCategoryController(
          config, saved ? saved->Find(static_cast<int32_t>(config.Rarity())) : nullptr),
      Config(&config) {}

RunRandomUpgradesController::RunRandomUpgradesController(const RunRandomUpgradesConfig& config,
                                                         const Saved* saved)
    : RemainingRerolls(saved ? saved->RemainingRerolls : config.RerollAmount()),
      _config(&config),
      _skills(config.SkillRewardsConfig(), saved ? &saved->Skills : nullptr),
      _affixes(config.AffixRewardsConfig(), saved ? &saved->Affixes : nullptr),
      _passives(config.PassiveRewardsConfig(), saved ? &saved->Passives : nullptr),
      _biElems(config.BiElemRewardsConfig(), saved ? &saved->BiElems : nullptr),
      _runBonuses(config.RunBonusRewardsConfig(), saved ? &saved->RunBonuses : nullptr) {
  for (const auto& rarity : config.SequenceElementRewardsRarityConfig())
    _sequenceElementRarities.emplace_back(rarity, saved ? &saved->SequenceElementRarities : nullptr);
  for (const auto& rarity : config.RunBonusRewardsRarityConfig())
    _runBonusRarities.emplace_back(rarity, saved ? &saved->RunBonusRarities : nullptr);
}

SerializableRunRandomUpgradesState RunRandomUpgradesController::ToSerializable() const {
  return {OddsOf(_sequenceElementRarities), OddsOf(_runBonusRarities),
          _skills.ToSerializable(),         _affixes.ToSerializable(),
          _passives.ToSerializable(),       _biElems.ToSerializable(),
          _runBonuses.ToSerializable(),     RemainingRerolls};
}

RunRandomUpgradesController::Rarities& RunRandomUpgradesController::GetRarityControllers(
    RandomRunUpgradeCategory category) {
  switch (category) {
    case RandomRunUpgradeCategory::SequenceElement:
      return _sequenceElementRarities;
    case RandomRunUpgradeCategory::RunBonus:
      return _runBonusRarities;
  }
  throw ArgumentOutOfRange("category", category);
}

RunRandomUpgradesController::RewardTypes RunRandomUpgradesController::RewardTypesOf(
    RandomRunUpgradeCategory category) {
  if (category == RandomRunUpgradeCategory::RunBonus) return {&_runBonuses};
  return {&_skills, &_affixes, &_passives, &_biElems};
}

// Sets.

RunUpgrades RunRandomUpgradesController::GenerateRunRandomUpgrades(RandomRunUpgradeCategory category) {
  ++_offer;
  const auto* rarity = SelectRarityAndUpdateOdds(category);
  if (!rarity) return {};
  auto upgrades = Draw(category, rarity->Rarity(), GetLootChoicesAmount(*rarity));
  return IsOfferRerolled() ? Draw(category, rarity->Rarity(), static_cast<int>(upgrades.size())) : upgrades;
}

const RunRandomUpgradesRarityConfig* RunRandomUpgradesController::SelectRarityAndUpdateOdds(
    RandomRunUpgradeCategory category) {
  std::vector<Rarity*> all, candidates;
  for (auto& rarity : GetRarityControllers(category)) {
    all.push_back(&rarity);
    if (std::ranges::any_of(RewardTypesOf(category), [&](const auto* type) {
          return type->CanBeSelected(rarity.Config->Rarity(), {});
        }))
      candidates.push_back(&rarity);
  }
  auto* picked = PickByOdds(candidates);
  if (!picked) return nullptr;
  UpdateAllOdds(all, picked);
  return picked->Config;
}

int RunRandomUpgradesController::GetLootChoicesAmount(const RunRandomUpgradesRarityConfig& rarity) const {
  int amount = _config->BaseLootChoicesAmount();
  if (rarity.Rarity() == RarityBaseEnum::Legendary) return std::min(amount, MostLegendaryChoices);
  if (!_config->AdditionalLootChoiceUmc()->IsUnlocked()) return amount;
  return DeterministicRandom::Loots.RandomRange(0.f, 1.f) < rarity.ThirdChoiceProbability() ? amount + 1
                                                                                            : amount;
}

RunUpgrades RunRandomUpgradesController::Draw(RandomRunUpgradeCategory category,
                                              RarityBaseEnum selectedRarity, int lootAmount) {
  auto chosen = category == RandomRunUpgradeCategory::RunBonus
                    ? SelectRunBonuses(selectedRarity, lootAmount)
                    : SelectLootsAndUpdateOdds(selectedRarity, lootAmount);
  return Shuffled(chosen, &DeterministicRandom::Loots);
}

RunUpgrades RunRandomUpgradesController::SelectRunBonuses(RarityBaseEnum selectedRarity, int lootAmount) {
  RunUpgrades chosen;
  for (int i = 0; i < lootAmount && _runBonuses.CanBeSelected(selectedRarity, chosen); ++i)
    chosen.push_back(_runBonuses.GetRandomUpgrade(selectedRarity, chosen));
  return chosen;
}

RunUpgrades RunRandomUpgradesController::SelectLootsAndUpdateOdds(RarityBaseEnum selectedRarity,
                                                                  int lootAmount) {
  auto types = RewardTypesOf(RandomRunUpgradeCategory::SequenceElement);
  auto valid = types;
  std::erase_if(valid, [&](const auto* type) { return !type->IsValidForRarity(selectedRarity); });
  bool isLate = std::ranges::any_of(_sequenceElementRarities, [&](const auto& rarity) {
    return rarity.Config->Rarity() == selectedRarity && rarity.Config->ApplyOddsAfterAllPulls();
  });

  RunUpgrades chosen;
  RewardTypes picks;
  for (int i = 0; i < lootAmount; ++i) {
    auto candidates = types;
    std::erase_if(candidates, [&](const auto* type) { return !type->CanBeSelected(selectedRarity, chosen); });
    auto* picked = PickByOdds(candidates);
    if (!picked) break;
    if (isLate)
      picks.push_back(picked);
    else
      UpdateAllOdds(valid, picked);
    chosen.push_back(picked->GetRandomUpgrade(selectedRarity, chosen));
  }
  for (const auto* picked : picks) UpdateAllOdds(valid, picked);
  return chosen;
}

RunUpgrades RunRandomUpgradesController::GenerateRerolledRunRandomUpgrades(RandomRunUpgradeCategory category,
                                                                           RarityBaseEnum selectedRarity,
                                                                           int lootAmount) {
  --RemainingRerolls;
  RerolledOffers.push_back(_offer);
  return Draw(category, selectedRarity, lootAmount);
}

bool RunRandomUpgradesController::IsOfferRerolled() const {
  return std::ranges::find(RerolledOffers, _offer) != RerolledOffers.end();
}

void RunRandomUpgradesController::LeaveRoom() {
  _offer = -1;
  RerolledOffers.clear();
}

// Forced sets.

RunUpgrades RunRandomUpgradesController::GenerateForcedRunRandomUpgrades(
    const std::vector<ForcedRandomRunUpgradeConfig>& forcedRandomRunUpgrades) {
  RunUpgrades created;
  for (const auto& forced : forcedRandomRunUpgrades)
    if (auto upgrade = TryCreateForcedRunRandomUpgrade(forced, created)) created.push_back(upgrade);
  return created;
}

RunUpgrade RunRandomUpgradesController::TryCreateForcedRunRandomUpgrade(
    const ForcedRandomRunUpgradeConfig& forced, const RunUpgrades& forcedUpgrades) {
  auto rarity = forced.SequenceElementRarity();
  switch (forced.Category()) {
    case ForcedRandomRunUpgradeCategory::Skill:
      if (forced.ForceSpecific()) return OrWarn(UpgradeWith(forced.ForcedSkill().Load()), "skill");
      return OrTellThatNoneIsLeft(_skills.GetRandomUpgrade(rarity, forcedUpgrades), "skill");
    case ForcedRandomRunUpgradeCategory::Affix:
      if (forced.ForceSpecific()) return OrWarn(UpgradeWith(forced.ForcedAffix()), "affix");
      return OrTellThatNoneIsLeft(
          _affixes.GetRandomAffixForRewardSchool(rarity, forcedUpgrades, forced.SequenceElementSchoolType()),
          "affix");
    case ForcedRandomRunUpgradeCategory::Passive:
      if (forced.ForceSpecific()) return OrWarn(UpgradeWith(forced.ForcedPassive()), "passive");
      if (!_passives.GetValidSchools(forcedUpgrades).empty())
        return _passives.GetRandomUpgrade(RarityBaseEnum::Epic, forcedUpgrades);
      Log::Warning("No valid school to generate a random forced passive.");
      return nullptr;
    case ForcedRandomRunUpgradeCategory::BiElem:
      return OrWarn(UpgradeWith(forced.ForcedBiElem()), "bi-elem");
    case ForcedRandomRunUpgradeCategory::RunBonus:
      return TryCreateForcedRunBonus(forced);
  }
  Log::Warning(fmt::format("Unsupported forced random run upgrade category: {}", NameOf(forced.Category())));
  return nullptr;
}

}  // namespace game
