#include "engine/log.h"
#include "game/combat/runes/affix_core.h"
#include "game/combat/runes/passive_config.h"
#include "game/combat/skills/skill_context.h"
#include "game/combat/skills/skill_core.h"
#include "game/core/chance/random_picks.h"
#include "game/core/collections.h"
#include "game/core/managers.h"
#include "game/floors/floor_generator.h"
#include "game/pets_and_trees/affixes_progression_controller.h"
#include "game/player/player_entity.h"
#include "game/player/player_manager.h"
#include "game/player/player_sequence_handler.h"
#include "game/progression/character_progression_config.h"
#include "game/progression/character_progression_controller.h"
#include "game/progression/guild_controller.h"
#include "game/progression/progression_manager.h"
#include "game/progression/schools_config.h"
#include "game/run/run_manager.h"
#include "game/run/run_setup.h"

// Which skills, runes and passives a reward may be. Picks come from the stream Loots, so that a resumed room
// gives the same; whole builds come from Generation.

namespace game {

using namespace engine;

namespace {

using Rarities = std::vector<RarityBaseEnum>;
using Affixes = std::vector<Ref<AffixConfig>>;
using Skills = std::vector<Ref<SkillCore>>;
using Passives = std::vector<Ref<PassiveConfig>>;

RunSetupController& Setup() { return *Managers::Run->RunSetup; }
PlayerSequenceHandler& Sequence() { return *CurrentPlayer()->Sequence; }
int AffinityOf(School school) {
  const auto* affinity = Setup().SchoolsAffinities.Find(school);
  return affinity ? *affinity : 0;
}

template <class Element, class Condition>
std::vector<Element> Those(const std::vector<Element>& elements, const Condition& fits) {
  std::vector<Element> found;
  std::ranges::copy_if(elements, std::back_inserter(found), fits);
  return found;
}
// All of them when none fits.
template <class Element, class Condition>
std::vector<Element> ThoseOrAll(const std::vector<Element>& elements, const Condition& fits) {
  auto found = Those(elements, fits);
  return found.empty() ? elements : found;
}

RarityBaseEnum HighestOf(const Rarities& rarities) {
  return rarities.empty() ? RarityBaseEnum::Rare : std::ranges::max(rarities, {}, OrderOf);
}

School RandomSchoolOtherThan(School school) {
  return RandomElement(Those(Managers::Progression->SchoolsConfig()->AvailableSchools(),
                             [&](School other) { return other != school; }),
                       &DeterministicRandom::Generation);
}

// Fills the pools of a whole build, one draw after another. What there is none of is left out.
class PoolBuilder {
 public:
  FullSequenceBuilderPools Pools;

  void AddBaseSkills() {
    const auto& character = *Managers::Progression->Guild->CurrentCharacter();
    for (const auto& slot : character.InGameElements->BaseSequence->SkillSlots())
      if (slot.Skill.HasKey()) Pools.Skills.push_back(slot.Skill.Load());
  }
  void AddSkills(RarityBaseEnum rarity, int amount, const std::vector<std::string>& except = {}) {
    auto candidates = Those(Setup().SkillsLootPool, [&](const auto& skill) {
      return skill->Rarity() == rarity && !Contains(except, skill->Id());
    });
    Append(Pools.Skills, MultipleRandomElements(candidates, amount, _stream));
  }
  void AddAffixes(School school, RarityBaseEnum rarity, int amount = 1,
                  const std::vector<std::string>& except = {}) {
    auto candidates = Those(_affixes, [&](const auto& affix) {
      return affix->School() == school && affix->Rarity() == rarity && !Contains(except, affix->Id());
    });
    Append(Pools.Affixes, MultipleRandomElements(candidates, amount, _stream));
  }
  void AddPassive(School school) {
    auto candidates = Those(Managers::Player->PlayerPassiveConfig()->Passives(),
                            [&](const auto& passive) { return passive->School() == school; });
    Append(Pools.Passives, MultipleRandomElements(candidates, 1, _stream));
  }

 private:
  DeterministicRandom* _stream = &DeterministicRandom::Generation;
  Affixes _affixes = Managers::Progression->AffixesProgression->GetCurrentAvailableAffixes();

  template <class Element>
  static void Append(std::vector<Element>& pool, const std::vector<Element>& drawn) {
    pool.insert(pool.end(), drawn.begin(), drawn.end());
  }
};

}  // namespace

std::shared_ptr<SkillContext> FloorGenerator::GetSkillToLoot(const Rarities& validRarities,
                                                             int scalingLevel) {
  auto skills = GetSkillsToLoot(validRarities, scalingLevel, 1);
  return skills.empty() ? nullptr : skills.front();
}

std::shared_ptr<AffixContext> FloorGenerator::GetAffixToLoot(const Rarities& validRarities, int scalingLevel,
                                                             School school) {
  auto affixes = GetAffixesToLoot(validRarities, scalingLevel, school, 1);
  return affixes.empty() ? nullptr : affixes.front();
}

Skills FloorGenerator::GetLootableSkills(const Rarities& validRarities,
                                         const std::vector<std::string>& blacklist) const {
  auto skills = ThoseOrAll(Setup().SkillsLootPool,
                           [&](const auto& skill) { return !Contains(blacklist, skill->Id()); });
  skills = ThoseOrAll(skills, [&](const auto& skill) { return Contains(validRarities, skill->Rarity()); });
  return ThoseOrAll(
      skills, [&](const auto& skill) { return !Contains(Sequence().RecentlyDiscardedSkills, skill->Id()); });
}

std::vector<std::shared_ptr<SkillContext>> FloorGenerator::GetSkillsToLoot(const Rarities& validRarities,
                                                                           int scalingLevel, int amount) {
  std::vector<std::string> blacklist;
  for (const auto& skill : Sequence().GetEquippedSkills()) blacklist.push_back(skill->Skill->Id());
  std::vector<std::shared_ptr<SkillContext>> drawn;
  for (int i = 0; i < amount; ++i) {
    auto skill = RandomElement(GetLootableSkills(validRarities, blacklist), &DeterministicRandom::Loots);
    if (!skill) break;
    blacklist.push_back(skill->Id());
    drawn.push_back(
        std::make_shared<SkillContext>(CurrentPlayerFighter(), skill, scalingLevel, SkillType::WeaponSkill));
  }
  return drawn;
}

std::vector<std::shared_ptr<AffixContext>> FloorGenerator::GetAffixesToLoot(const Rarities& validRarities,
                                                                            int scalingLevel, School school,
                                                                            int amount) {
  auto candidates = Sequence().AffixesToOffer();
  Rarities retries{RarityBaseEnum::Rare, RarityBaseEnum::Epic, RarityBaseEnum::Legendary};
  auto target = HighestOf(validRarities);
  Affixes picked;
  while (true) {
    picked = Shuffled(
        Those(candidates,
              [&](const auto& affix) { return affix->Rarity() == target && affix->School() == school; }),
        &DeterministicRandom::Loots);
    if (!picked.empty()) break;
    std::erase(retries, target);
    if (retries.empty()) {
      Log::Error(fmt::format("No valid rune found to loot for school {}", NameOf(school)));
      picked = MultipleRandomElements(
          Those(candidates, [](const auto& affix) { return affix->Rarity() == RarityBaseEnum::Rare; }), 1,
          &DeterministicRandom::Loots);
      break;
    }
    target = retries.front();
  }
  if (std::ssize(picked) > amount) picked.resize(static_cast<size_t>(std::max(0, amount)));

  std::vector<std::shared_ptr<AffixContext>> contexts;
  for (const auto& affix : picked)
    contexts.push_back(std::make_shared<AffixContext>(CurrentPlayerFighter(), affix, scalingLevel));
  return contexts;
}

School FloorGenerator::GenerateSchoolForAffixes(RewardSchool rule, const RunAreaSetupController& area,
                                                const std::vector<School>& validSchools,
                                                const Rarities& validRarities) {
  auto target = HighestOf(validRarities);
  auto notHeld = Sequence().AffixesToOffer();
  while (true) {
    std::vector<School> schools;
    for (const auto& affix : notHeld) {
      auto school = affix->School();
      if (affix->Rarity() != target || !Contains(validSchools, school) || Contains(schools, school)) continue;
      bool fits;
      switch (rule) {
        case RewardSchool::AnySchool:
          fits = true;
          break;
        case RewardSchool::MainSchool:
          fits = school == area.MajorSchool();
          break;
        case RewardSchool::InBuild:
          fits = AffinityOf(school) > 0;
          break;
        case RewardSchool::NotInBuild:
          fits = AffinityOf(school) <= 0;
          break;
        default:
          throw ArgumentOutOfRange("rewardSchool", rule);
      }
      if (fits) schools.push_back(school);
    }
    if (!schools.empty()) return RandomElement(schools, &DeterministicRandom::Loots);

    if (std::exchange(rule, RewardSchool::AnySchool) != RewardSchool::AnySchool) continue;
    if (target == RarityBaseEnum::Legendary) {
      target = RarityBaseEnum::Epic;
    } else if (target == RarityBaseEnum::Epic) {
      target = RarityBaseEnum::Rare;
    } else {
      if (target == RarityBaseEnum::Rare) Log::Error("No common rune found to loot");
      return School::None;
    }
  }
}

School FloorGenerator::GenerateSchoolForPassives(RewardSchool rule, const RunAreaSetupController& area,
                                                 const std::vector<School>& validSchools) {
  auto* stream = &DeterministicRandom::Loots;
  std::vector<School> inBuild, notInBuild;
  for (const auto& [school, affinity] : Setup().SchoolsAffinities)
    if (Contains(validSchools, school)) (affinity > 0 ? inBuild : notInBuild).push_back(school);
  switch (rule) {
    case RewardSchool::AnySchool:
      return RandomElement(validSchools, stream);
    case RewardSchool::MainSchool:
      return area.MajorSchool();
    case RewardSchool::InBuild:
      return RandomElement(inBuild, stream);
    case RewardSchool::NotInBuild:
      return RandomElement(notInBuild, stream);
    default:
      return School::None;
  }
}

School FloorGenerator::GetPassiveMainSchool() const {
  const auto& passives = Managers::Player->PlayerPassiveConfig()->Passives();
  for (const auto& [school, affinity] : Setup().SchoolsAffinities)
    if (!Sequence().HasPassiveOf(school) &&
        std::ranges::any_of(passives, [&](const auto& passive) { return passive->School() == school; }))
      return school;
  return School::None;
}

FullSequenceBuilderPools FloorGenerator::GetFullSequenceBuilderSequencePools(FullSequenceBuilderLoot type) {
  using enum RarityBaseEnum;
  auto main = Setup().CurrentAreaSetup().MajorSchool();
  PoolBuilder builder;
  auto& pools = builder.Pools;

  switch (type) {
    case FullSequenceBuilderLoot::Standard:
    case FullSequenceBuilderLoot::WeeklyStandard: {
      builder.AddBaseSkills();
      builder.AddSkills(Rare, 2);
      builder.AddAffixes(main, Rare);
      builder.AddAffixes(RandomSchoolOtherThan(main), Rare);
      pools.FreePassiveSlots = 3;
      break;
    }
    case FullSequenceBuilderLoot::WeeklyBossRush: {
      builder.AddBaseSkills();
      builder.AddSkills(Rare, 2);
      auto other = RandomSchoolOtherThan(main);
      builder.AddAffixes(main, Rare, 2);
      builder.AddAffixes(main, Epic);
      builder.AddAffixes(other, Rare);
      builder.AddPassive(main);
      pools.FreePassiveSlots = 3;
      break;
    }
    case FullSequenceBuilderLoot::WinterEventStart: {
      builder.AddSkills(Rare, 2);
      builder.AddSkills(Epic, 1);
      builder.AddSkills(Legendary, 1);
      auto others =
          Shuffled(MultipleRandomElements(Those(Managers::Progression->SchoolsConfig()->AvailableSchools(),
                                                [&](School each) { return each != main; }),
                                          2, &DeterministicRandom::Generation));
      for (auto rarity : {Rare, Epic, Legendary}) builder.AddAffixes(main, rarity);
      for (auto school : others)
        for (auto rarity : {Rare, Epic}) builder.AddAffixes(school, rarity);
      builder.AddPassive(main);
      for (auto school : others) builder.AddPassive(school);
      pools.FreePassiveSlots = 1;
      break;
    }
    case FullSequenceBuilderLoot::WinterEventMiddle: {
      std::vector<std::string> held;
      for (const auto& skill : Sequence().GetEquippedSkills()) held.push_back(skill->Skill->Id());
      builder.AddSkills(Epic, 1, held);
      builder.AddSkills(Legendary, 1, held);

      std::vector<School> schools;  // the strongest two beside the main one
      for (const auto& [school, affinity] : Setup().SchoolsAffinities)
        if (school != main && schools.size() < 2) schools.push_back(school);
      auto heldAffixes = Sequence().GetEquippedAffixesIds();
      if (!schools.empty())
        for (auto rarity : {Rare, Epic, Legendary})
          builder.AddAffixes(schools.front(), rarity, 1, heldAffixes);
      for (auto rarity : {Rare, Epic}) builder.AddAffixes(main, rarity, 1, heldAffixes);

      schools.push_back(main);
      std::vector<School> offered;
      for (const auto& passive : Managers::Player->PlayerPassiveConfig()->Passives()) {
        auto school = passive->School();
        if (Sequence().HasPassiveOf(school) || !Contains(schools, school) || Contains(offered, school))
          continue;
        offered.push_back(school);
        builder.AddPassive(school);
      }
      pools.FreePassiveSlots = 2;
      break;
    }
    default:
      throw ArgumentOutOfRange("fullSequenceBuilderLoot", type);
  }
  return pools;
}

}  // namespace game
