#include "game/run/upgrades/sequence_element_categories.h"

#include <functional>
#include <utility>

#include "engine/errors.h"
#include "game/combat/runes/affix_core.h"
#include "game/combat/runes/bi_elem_config.h"
#include "game/combat/runes/bi_elem_skill_core.h"
#include "game/combat/runes/passive_config.h"
#include "game/core/collections.h"
#include "game/core/managers.h"
#include "game/pets_and_trees/affixes_progression_controller.h"
#include "game/player/player_entity.h"
#include "game/player/player_manager.h"
#include "game/progression/progression_manager.h"
#include "game/progression/schools_config.h"
#include "game/progression/unlockable_mechanic_config.h"
#include "game/run/run_manager.h"
#include "game/run/run_setup.h"

namespace game {

using namespace engine;

namespace {

using Affixes = std::vector<Ref<AffixConfig>>;
using Schools = std::vector<School>;

const PlayerSequenceHandler& Sequence() { return *Managers::Player->Player()->Sequence; }
Affixes AvailableAffixes() { return Managers::Progression->AffixesProgression->GetCurrentAvailableAffixes(); }
Schools AvailableSchools() { return Managers::Progression->SchoolsConfig()->AvailableSchools(); }

void AddOnce(Schools& schools, School school) {
  if (!Contains(schools, school)) schools.push_back(school);
}

template <class Configs>
bool HasOfRarity(const Configs& configs, RarityBaseEnum rarity) {
  return std::ranges::any_of(configs, [&](const auto& config) { return config->Rarity() == rarity; });
}

// The school that the run is about.
School RunMainSchool() {
  for (const auto& area : Managers::Run->RunSetup->AreasSetups)
    if (area.MajorSchool() != School::None) return area.MajorSchool();
  return School::None;
}

// The one that the player's sequence is about. Where several are, any of them.
School BuildMainSchool() {
  const auto& affinities = Managers::Run->RunSetup->SchoolsAffinities;
  if (affinities.empty()) return School::None;
  auto shuffled = Shuffled(std::vector<std::pair<School, int>>(affinities.begin(), affinities.end()));
  return std::ranges::max_element(shuffled, {}, &std::pair<School, int>::second)->first;
}

Schools SchoolsInBuild() {
  Schools schools;
  for (const auto& affix : Sequence().GetEquippedAffixes()) AddOnce(schools, affix->AffixConfig->School());
  return schools;
}

// Those that have a twin skill with the run's own.
Schools BiElemSynergySchools(School runMainSchool) {
  Schools schools;
  for (const auto& biElem : Managers::Player->PlayerBiElemConfigs()->GetBiElemConfigsForSchool(runMainSchool))
    for (auto school : biElem->Schools())
      if (school != runMainSchool) AddOnce(schools, school);
  return schools;
}

// To which schools each rule leads, among those that have one of these runes. Found once for each draw.
class RewardSchools {
 public:
  explicit RewardSchools(const Affixes& affixes) {
    for (const auto& affix : affixes) AddOnce(_withRunes, affix->School());
  }

  Schools Of(RewardSchool rule) const {
    auto schools = AllOf(rule);
    std::erase_if(schools, [&](School school) { return !Contains(_withRunes, school); });
    return schools;
  }

  // None when there is none. What leads to a single school takes no dice.
  School Draw(RewardSchool rule) const {
    auto schools = Of(rule);
    if (schools.empty()) return School::None;
    bool isSingle = rule == RewardSchool::MainSchool || rule == RewardSchool::FirstInBuild;
    return isSingle ? schools.front() : RandomElement(schools, &DeterministicRandom::Loots);
  }

 private:
  Schools _withRunes;
  School _runMain = RunMainSchool(), _buildMain = BuildMainSchool();
  Schools _inBuild = SchoolsInBuild();

  Schools AllOf(RewardSchool rule) const {
    switch (rule) {
      case RewardSchool::MainSchool:
        return {_runMain};
      case RewardSchool::FirstInBuild:
        return {_buildMain};
      case RewardSchool::InBuild:
        return _inBuild;
      case RewardSchool::NotInBuild:
        return AvailableSchoolsBut(_inBuild);
      case RewardSchool::BiElemSynergy:
        return BiElemSynergySchools(_runMain);
      case RewardSchool::OtherSchool:
        return AvailableSchoolsBut({_runMain});
      default:
        throw ArgumentOutOfRange("rewardSchool", rule);
    }
  }
  static Schools AvailableSchoolsBut(const Schools& others) {
    auto schools = AvailableSchools();
    std::erase_if(schools, [&](School school) { return Contains(others, school); });
    return schools;
  }
};

RunUpgrade AnyOf(Affixes affixes, School school) {
  std::erase_if(affixes, [&](const auto& affix) { return affix->School() != school; });
  return UpgradeWith(RandomElement(affixes, &DeterministicRandom::Loots));
}

}  // namespace

// Skills.

std::vector<Ref<SkillCore>> RunRandomUpgradesRewardTypeSkillController::GetValidSkills(
    RarityBaseEnum selectedRarity, const RunUpgrades& alreadySelectedUpgrades) const {
  std::vector<std::string> unwanted(Sequence().RecentlyDiscardedSkills.begin(),
                                    Sequence().RecentlyDiscardedSkills.end());
  for (const auto& equipped : Sequence().GetEquippedSkills()) unwanted.push_back(equipped->Skill->Id());
  for (auto* chosen : OnlyOfKind<SkillContext>(alreadySelectedUpgrades))
    unwanted.push_back(chosen->Skill->Id());

  std::vector<Ref<SkillCore>> valid;
  for (const auto& skill : Managers::Run->RunSetup->SkillsLootPool)
    if (skill->Rarity() == selectedRarity && !Contains(unwanted, skill->Id()) && !Contains(valid, skill))
      valid.push_back(skill);
  return valid;
}

bool RunRandomUpgradesRewardTypeSkillController::ComesAt(RarityBaseEnum rarity) const {
  return HasOfRarity(Managers::Run->RunSetup->SkillsLootPool, rarity);
}
bool RunRandomUpgradesRewardTypeSkillController::CanAddTo(const RunUpgrades& chosen,
                                                          RarityBaseEnum rarity) const {
  return !GetValidSkills(rarity, chosen).empty();
}
RunUpgrade RunRandomUpgradesRewardTypeSkillController::GetRandomUpgrade(
    RarityBaseEnum selectedRarity, const RunUpgrades& alreadySelectedUpgrades) {
  return UpgradeWith(
      RandomElement(GetValidSkills(selectedRarity, alreadySelectedUpgrades), &DeterministicRandom::Loots));
}

// Rules.

RewardSchoolRules::RewardSchoolRules(const std::vector<RunRandomUpgradesSchoolConfig>& configs,
                                     const SerializableRunRandomUpgradeCategories* saved) {
  for (const auto& config : configs)
    _rules.emplace_back(config, saved ? saved->Find(static_cast<int32_t>(config.RewardSchool())) : nullptr);
}

SerializableRunRandomUpgradeCategories RewardSchoolRules::ToSerializable() const {
  SerializableRunRandomUpgradeCategories saved;
  for (const auto& rule : _rules) saved.Set(static_cast<int32_t>(rule.RewardSchool), rule.ToSerializable());
  return saved;
}

// Runes.

RunRandomUpgradesRewardTypeAffixController::RunRandomUpgradesRewardTypeAffixController(
    const RunRandomUpgradesRewardTypeAffixConfig& config, const SavedAffixes* saved)
    : ARunRandomUpgradesRewardTypeController(config, saved),
      Schools(config.SchoolConfig(), saved ? &saved->SchoolStates : nullptr) {}

RunRandomUpgradesRewardTypeAffixController::SavedAffixes
RunRandomUpgradesRewardTypeAffixController::ToSerializable() const {
  return {{CurrentOdds()}, Schools.ToSerializable()};
}

std::vector<Ref<AffixConfig>> RunRandomUpgradesRewardTypeAffixController::GetValidAffixes(
    RarityBaseEnum selectedRarity, const RunUpgrades& alreadySelectedUpgrades) const {
  std::vector<std::string> chosen;
  for (auto* upgrade : OnlyOfKind<AffixContext>(alreadySelectedUpgrades))
    chosen.push_back(upgrade->AffixConfig->Id());
  game::Schools withRareRune;
  for (const auto& worn : Sequence().GetEquippedAffixes())
    if (worn->Rarity() == RarityBaseEnum::Rare) AddOnce(withRareRune, worn->AffixConfig->School());

  auto valid = Sequence().AffixesToOffer();
  std::erase_if(valid, [&](const auto& affix) {
    return affix->Rarity() != selectedRarity || Contains(chosen, affix->Id()) ||
           (selectedRarity != RarityBaseEnum::Rare && !Contains(withRareRune, affix->School()));
  });
  return valid;
}

bool RunRandomUpgradesRewardTypeAffixController::ComesAt(RarityBaseEnum rarity) const {
  return HasOfRarity(AvailableAffixes(), rarity);
}
bool RunRandomUpgradesRewardTypeAffixController::CanAddTo(const RunUpgrades& chosen,
                                                          RarityBaseEnum rarity) const {
  return !GetValidAffixes(rarity, chosen).empty();
}

RunUpgrade RunRandomUpgradesRewardTypeAffixController::GetRandomUpgrade(
    RarityBaseEnum selectedRarity, const RunUpgrades& alreadySelectedUpgrades) {
  auto affixes = GetValidAffixes(selectedRarity, alreadySelectedUpgrades);
  RewardSchools schools(affixes);
  auto rule = Schools.Pick([&](RewardSchool rule) {
    return rule != RewardSchool::AnySchool && rule != RewardSchool::OtherSchool && !schools.Of(rule).empty();
  });
  return rule ? AnyOf(affixes, schools.Draw(*rule))
              : UpgradeWith(RandomElement(affixes, &DeterministicRandom::Loots));
}

RunUpgrade RunRandomUpgradesRewardTypeAffixController::GetRandomAffixForRewardSchool(
    RarityBaseEnum selectedRarity, const RunUpgrades& alreadySelectedUpgrades,
    RewardSchool rewardSchool) const {
  auto affixes = GetValidAffixes(selectedRarity, alreadySelectedUpgrades);
  RewardSchools schools(affixes);
  if (rewardSchool == RewardSchool::BiElemSynergy && schools.Of(rewardSchool).empty())
    rewardSchool = RewardSchool::NotInBuild;
  return AnyOf(affixes, schools.Draw(rewardSchool));
}

// Passives.

RunRandomUpgradesRewardTypePassiveController::RunRandomUpgradesRewardTypePassiveController(
    const RunRandomUpgradesRewardTypePassiveConfig& config, const SavedPassives* saved)
    : ARunRandomUpgradesRewardTypeController(config, saved),
      Schools(config.SchoolConfig(), saved ? &saved->SchoolStates : nullptr),
      _config(&config) {}

RunRandomUpgradesRewardTypePassiveController::SavedPassives
RunRandomUpgradesRewardTypePassiveController::ToSerializable() const {
  return {{CurrentOdds()}, Schools.ToSerializable()};
}

std::vector<School> RunRandomUpgradesRewardTypePassiveController::GetValidSchools(
    const RunUpgrades& alreadySelectedUpgrades) const {
  if (!Sequence().HasFreePassiveSlot()) return {};  // one more would do nothing
  auto inBuild = SchoolsInBuild();
  auto chosen = OnlyOfKind<PassiveConfig>(alreadySelectedUpgrades);
  auto valid = Sequence().PassiveSchoolsToOffer();
  std::erase_if(valid, [&](School school) {
    return !Contains(inBuild, school) || std::ranges::count(chosen, school, &PassiveConfig::School) >= 2;
  });
  return valid;
}

bool RunRandomUpgradesRewardTypePassiveController::CanAddTo(const RunUpgrades& chosen, RarityBaseEnum) const {
  return (!_config->CategoryUmc() || _config->CategoryUmc()->IsUnlocked()) &&
         !GetValidSchools(chosen).empty();
}

// Two of one school differ in their type.
RunUpgrade RunRandomUpgradesRewardTypePassiveController::GetRandomUpgrade(
    RarityBaseEnum, const RunUpgrades& alreadySelectedUpgrades) {
  Schools.Pick([](RewardSchool rule) { return rule == RewardSchool::InBuild; });

  const auto& affinities = Managers::Run->RunSetup->SchoolsAffinities;
  auto weight = [&](School school) { return std::max(1, GetValueOrDefault(affinities, school)); };
  auto school =
      RandomElementByWeight(GetValidSchools(alreadySelectedUpgrades), weight, &DeterministicRandom::Loots);
  auto chosen = OnlyOfKind<PassiveConfig>(alreadySelectedUpgrades);
  auto sibling = std::ranges::find(chosen, school, &PassiveConfig::School);
  bool isSpecial = sibling == chosen.end() ? DeterministicRandom::Loots.RandomRange(0, 2) == 1
                                           : (*sibling)->PassiveType() == PassiveType::Generic;
  return UpgradeWith(Managers::Player->PlayerPassiveConfig()->GetPassive(
      school, isSpecial ? PassiveType::Special : PassiveType::Generic));
}

// Twin skills.

bool RunRandomUpgradesRewardTypeBiElemController::CanAddTo(const RunUpgrades& chosen, RarityBaseEnum) const {
  auto isBiElem = [](const auto* skill) { return skill->SkillType == SkillType::BiElem; };
  return _config->CategoryUmc()->IsUnlocked() &&
         std::ranges::none_of(OnlyOfKind<SkillContext>(chosen), isBiElem) &&
         !Managers::Player->PlayerBiElemConfigs()->GetPossibleBiElemConfigs().empty();
}
RunUpgrade RunRandomUpgradesRewardTypeBiElemController::GetRandomUpgrade(RarityBaseEnum, const RunUpgrades&) {
  return UpgradeWith(RandomElement(Managers::Player->PlayerBiElemConfigs()->GetPossibleBiElemConfigs(),
                                   &DeterministicRandom::Loots));
}

// What is offered.

RunUpgrade UpgradeWith(const Ref<SkillCore>& skill) {
  if (!skill) return nullptr;
  return std::make_shared<SkillContext>(CurrentPlayerFighter(), skill, 0, SkillType::WeaponSkill);
}
RunUpgrade UpgradeWith(const Ref<AffixConfig>& affix) {
  return affix ? std::make_shared<AffixContext>(CurrentPlayerFighter(), affix, 0) : nullptr;
}
RunUpgrade UpgradeWith(const Ref<PassiveConfig>& passive) {
  return {std::shared_ptr<void>(), passive.Get()};  // it is content: nobody owns it
}
RunUpgrade UpgradeWith(const Ref<BiElemConfig>& biElem) {
  auto skill = biElem ? biElem->BiElemPrefab().Load() : nullptr;
  return skill ? std::make_shared<SkillContext>(CurrentPlayerFighter(), skill, 0, SkillType::BiElem)
               : nullptr;
}

}  // namespace game
