// The choices between two rooms, drawn for a player with a sequence of its own.
#include <gmock/gmock.h>

#include <map>
#include <set>

#include "engine/errors.h"
#include "game/combat/runes/affix_core.h"
#include "game/combat/runes/passive_config.h"
#include "game/combat/skills/skill_core.h"
#include "game/core/terms/attribute_type.h"
#include "game/fighters/fighter_entity.h"
#include "game/player/player_entity.h"
#include "game/player/player_manager.h"
#include "game/progression/character_progression_controller.h"
#include "game/progression/guild_controller.h"
#include "game/progression/schools_config.h"
#include "game/run/upgrades/run_bonus_controllers.h"
#include "game/run/upgrades/run_random_upgrades_controller.h"
#include "tests/game/run/run_fixture.h"
#include "tests/game/save/hex.h"

namespace game {
namespace {

using namespace engine;
using testing::ElementsAre;
using enum RarityBaseEnum;
constexpr auto Elements = RandomRunUpgradeCategory::SequenceElement;
constexpr auto Bonuses = RandomRunUpgradeCategory::RunBonus;

class RandomUpgradesTest : public RunTest {
 protected:
  RandomUpgradesTest() {
    assets.AddJson("wearer", R"({"Wearer": {
      "components": [
        {"type": "FighterEntity", "Team": "Player"}, {"type": "FighterDirectionHandler"}, {"type": "PlayerEntity"},
        {"type": "PlayerManager", "_player": ".", "_playerPassivesConfig": "PlayerPassives", "_playerBiElemConfigs": "BiElems"}],
      "children": [{"components": [{"type": "FighterAnimationsHandler"}]}, {"components": [{"type": "FighterStatusesHandler"}]}]}})");
    player = world.Instantiate(*assets.Load<SceneObject>("Wearer")).Find<PlayerEntity>();

    run.RunSetup = std::make_shared<RunSetupController>(
        Generate(Components("FourAreas", "Chapter4Run", "AllTheWayDown"), 5));
    Made().AreasSetups[0].Schools = {School::Ice};
    Made().SkillsLootPool = Managers::Progression->Guild->CurrentCharacter()->LootableSkills;
    DeterministicRandom::Loots.Initialize(3);
  }

  RunSetupController& Made() { return *run.RunSetup; }
  const RunRandomUpgradesConfig& Shipped() { return Made().BlueprintCommonConfig().RandomUpgradesConfig(); }
  const RunRandomUpgradesConfig& Authored(const std::string& upgrades) {
    const auto key = fmt::format("Odds{}", ++_authored);
    assets.AddJson(
        key, fmt::format(R"({{"{}": {{"type": "RunBlueprintCommonConfig", "_randomUpgradesConfig": {}}}}})",
                         key, upgrades));
    return assets.Load<RunBlueprintCommonConfig>(key)->RandomUpgradesConfig();
  }
  void OpenEverything() {
    for (auto* tracker : {"BeatChapter1", "BeatChapter2", "BeatChapter3"}) Give(tracker);
    for (auto school : Managers::Progression->SchoolsConfig()->AvailableSchools())
      if (!Made().SchoolsAffinities.Find(school)) Made().SchoolsAffinities.Set(school, 0);
  }

  void Wear(const std::vector<std::string>& skills, const std::vector<std::string>& runes) {
    auto& slots = player->Sequence->Skills;
    slots.clear();
    for (const auto& skill : skills)
      slots.emplace_back().SkillContext = std::make_shared<SkillContext>(
          player->Fighter(), assets.Load<SkillCore>(skill), 0, SkillType::WeaponSkill);
    slots.emplace_back();
    for (const auto& rune : runes)
      slots.back().AffixSlots.push_back(
          {std::make_shared<AffixContext>(player->Fighter(), assets.Load<AffixConfig>(rune), 0)});
    Made().ComputeSchoolsAffinities();
  }

  static std::vector<std::string> Names(const RunUpgrades& upgrades) {
    std::vector<std::string> names;
    for (const auto& upgrade : upgrades) names.push_back(upgrade->AnalyticsName());
    return names;
  }
  static int OddsOf(const RunRandomUpgradesController& upgrades, RarityBaseEnum rarity) {
    return upgrades.ToSerializable().SequenceElementRarities.Find(static_cast<int>(rarity))->CurrentOdds;
  }

  Ref<PlayerEntity> player;

 private:
  int _authored = 0;
};

TEST_F(RandomUpgradesTest, EachSetKeepsTheRules) {
  OpenEverything();
  Wear({"CleaveSkill", "LungeSkill"}, {"EmberRune", "MistRune", "FrostRune", "HaloRune"});
  player->Sequence->RecentlyDiscardedSkills = {"Bolt"};
  RunRandomUpgradesController upgrades(Shipped());

  constexpr int Sets = 1000;
  std::map<RarityBaseEnum, int> rarities;
  std::map<LootChoiceKind, int> kinds;
  int withThree = 0, sinceLegendary = 0, longestWait = 0;
  const std::set<std::string> had{"Cleave",   "Lunge",     "Bolt",    "EmberRune",
                                  "MistRune", "FrostRune", "HaloRune"};
  for (int i = 0; i < Sets; ++i) {
    auto set = upgrades.GenerateRunRandomUpgrades(Elements);
    ASSERT_FALSE(set.empty());
    auto rarity = set[0]->Rarity();
    ++rarities[rarity];
    withThree += set.size() == 3;
    sinceLegendary = rarity == Legendary ? 0 : sinceLegendary + 1;
    longestWait = std::max(longestWait, sinceLegendary);

    auto names = Names(set);
    EXPECT_EQ(std::set(names.begin(), names.end()).size(), names.size());
    EXPECT_LE(set.size(), rarity == Legendary ? 2u : 3u);
    int twins = 0;
    for (const auto& upgrade : set) {
      auto kind = upgrade->LootChoice();
      if (auto* skill = dynamic_cast<SkillContext*>(upgrade.get())) kind = skill->Skill->LootChoice();
      if (dynamic_cast<AffixContext*>(upgrade.get())) kind = LootChoiceKind::Affix;
      ++kinds[kind];
      twins += kind == LootChoiceKind::BiElem;
      EXPECT_EQ(upgrade->Rarity(), rarity);
      EXPECT_FALSE(had.contains(upgrade->AnalyticsName())) << upgrade->AnalyticsName();
    }
    EXPECT_LE(twins, 1);
  }
  // As the odds say: 70, 25 and 5 of 100.
  EXPECT_NEAR(rarities[Rare], Sets * 0.7, Sets * 0.02);
  EXPECT_NEAR(rarities[Epic], Sets * 0.25, Sets * 0.02);
  EXPECT_NEAR(rarities[Legendary], Sets * 0.05, Sets * 0.01);
  EXPECT_NEAR(withThree, Sets * 0.95 / 2, Sets * 0.05);
  // By chance alone it would be about 80.
  EXPECT_LT(longestWait, 60);
  for (auto kind :
       {LootChoiceKind::Skill, LootChoiceKind::Affix, LootChoiceKind::Passive, LootChoiceKind::BiElem})
    EXPECT_GT(kinds[kind], 0);
}

TEST_F(RandomUpgradesTest, ASavedRunOffersTheSameAgain) {
  OpenEverything();
  Wear({"CleaveSkill"}, {"EmberRune", "EdgeRune"});
  RunRandomUpgradesController upgrades(Shipped());
  for (auto category : {Elements, Bonuses, Elements}) upgrades.GenerateRunRandomUpgrades(category);
  upgrades.GenerateRerolledRunRandomUpgrades(Elements, Rare, 3);

  const auto saved = upgrades.ToSerializable();
  const auto dice = DeterministicRandom::Loots.State;
  auto play = [&](RunRandomUpgradesController& some) {
    std::vector<std::string> offered;
    for (int i = 0; i < 20; ++i)
      std::ranges::copy(Names(some.GenerateRunRandomUpgrades(i % 3 ? Elements : Bonuses)),
                        std::back_inserter(offered));
    return offered;
  };
  const auto offered = play(upgrades);

  RunRandomUpgradesController resumed(Shipped(), &saved);
  EXPECT_EQ(resumed.RemainingRerolls, 2);
  EXPECT_EQ(HexOf(resumed.ToSerializable()), HexOf(saved));
  DeterministicRandom::Loots.State = dice;
  EXPECT_EQ(play(resumed), offered);

  // What content has gained since then starts with its first odds.
  auto older = saved;
  older.SequenceElementRarities = {{static_cast<int>(Rare), {1}}};
  older.Affixes.SchoolStates.Clear();
  RunRandomUpgradesController grown(Shipped(), &older);
  EXPECT_EQ(OddsOf(grown, Rare), 1);
  EXPECT_EQ(OddsOf(grown, Legendary), 5);
  EXPECT_EQ(grown.ToSerializable().Affixes.SchoolStates.begin()->second.CurrentOdds, 25);
}

TEST_F(RandomUpgradesTest, WhatStaysAwayBecomesLikelier) {
  Wear({"CleaveSkill"}, {"EmberRune"});
  auto upgradesWith = [&](const char* late) {
    return RunRandomUpgradesController(Authored(fmt::format(
        R"({{"_baseLootChoicesAmount": 3, "_additionalLootChoiceUmc": "CanChooseAmongThree", "_biElemRewardsConfig": {{"_categoryUmc": "CanUseTwinSkills"}},
             "_sequenceElementRewardsRarityConfig": [
               {{"_rarity": "Mythic", "_initialOdds": 900, "_oddsIncreaseIfNotPicked": 7}},
               {{"_rarity": "Rare", "_initialOdds": 10, "_oddsReductionIfPicked": 30, "_applyOddsAfterAllPulls": {}}}],
             "_skillRewardsConfig": {{"_initialOdds": 1000, "_oddsIncreaseIfNotPicked": 3, "_oddsReductionIfPicked": 1000}},
             "_affixRewardsConfig": {{"_initialOdds": 0, "_oddsIncreaseIfNotPicked": 5, "_oddsReductionIfPicked": 1,
               "_schoolConfig": [{{"_rewardSchool": "InBuild"}}, {{"_rewardSchool": "NotInBuild"}}]}},
             "_passiveRewardsConfig": {{"_initialOdds": 50, "_oddsIncreaseIfNotPicked": 9}}}})",
        late)));
  };
  auto kindsOdds = [](const RunRandomUpgradesController& upgrades) {
    auto saved = upgrades.ToSerializable();
    return std::array{saved.Skills.CurrentOdds, saved.Affixes.CurrentOdds, saved.Passives.CurrentOdds};
  };

  // Nothing is Mythic, so that it is never drawn; it rises all the same, and Rare falls below 0.
  auto atOnce = upgradesWith("false");
  EXPECT_EQ(atOnce.GenerateRunRandomUpgrades(Elements).size(), 3u);
  EXPECT_EQ(OddsOf(atOnce, Mythic), 907);
  EXPECT_EQ(OddsOf(atOnce, Rare), -20);
  // A skill, and then runes; Rare sets have no passives, whose odds stay.
  EXPECT_THAT(kindsOdds(atOnce), ElementsAre(6, 3, 50));

  // Three skills by the first odds.
  auto late = upgradesWith("true");
  late.GenerateRunRandomUpgrades(Elements);
  EXPECT_THAT(kindsOdds(late), ElementsAre(-2000, 15, 50));
}

TEST_F(RandomUpgradesTest, WithoutAnythingToGiveTheSetIsEmpty) {
  const auto& config = Authored(
      R"({"_baseLootChoicesAmount": 2, "_sequenceElementRewardsRarityConfig": [{"_rarity": "Mythic", "_initialOdds": 9}],
          "_biElemRewardsConfig": {"_categoryUmc": "CanUseTwinSkills"}})");
  RunRandomUpgradesController upgrades(config);
  const auto dice = DeterministicRandom::Loots.State;
  EXPECT_TRUE(upgrades.GenerateRunRandomUpgrades(Elements).empty());
  EXPECT_TRUE(upgrades.GenerateRunRandomUpgrades(Bonuses).empty());
  EXPECT_EQ(DeterministicRandom::Loots.State, dice);
  EXPECT_THROW(upgrades.GenerateRunRandomUpgrades(RandomRunUpgradeCategory(2)), ArgumentOutOfRange);
}

TEST_F(RandomUpgradesTest, RunesComeFromTheSchoolsOfTheirRule) {
  OpenEverything();
  Wear({}, {"EmberRune", "PyreRune", "StarRune"});  // the run is about Ice
  auto schoolsBy = [&](const char* rule) {
    RunRandomUpgradesRewardTypeAffixController runes(Shipped().AffixRewardsConfig());
    std::set<School> schools;
    for (int i = 0; i < 200; ++i)
      if (auto rune = runes.GetRandomAffixForRewardSchool(Rare, {}, *ValueNamed<RewardSchool>(rule)))
        schools.insert(dynamic_cast<AffixContext&>(*rune).AffixConfig->School());
    return schools;
  };
  using enum School;
  using Schools = std::set<School>;
  EXPECT_EQ(schoolsBy("MainSchool"), Schools{Ice});
  EXPECT_EQ(schoolsBy("FirstInBuild"), Schools{Combustion});
  EXPECT_EQ(schoolsBy("InBuild"), (Schools{Combustion, Cosmos}));
  EXPECT_EQ(schoolsBy("NotInBuild"), (Schools{Ice, Sharpness, Light, Mist, Water, Reinforcement}));
  EXPECT_EQ(schoolsBy("BiElemSynergy"), (Schools{Light, Combustion, Cosmos}));
  EXPECT_EQ(schoolsBy("OtherSchool"),
            (Schools{Combustion, Sharpness, Light, Mist, Water, Reinforcement, Cosmos}));
  EXPECT_THROW(schoolsBy("AnySchool"), ArgumentOutOfRange);

  Made().AreasSetups[0].Schools = {Mist};  // its twins are with schools whose runes are all worn
  Wear({}, {"EmberRune", "FissureRune", "TideRune", "GaleRune"});
  EXPECT_EQ(schoolsBy("BiElemSynergy"), schoolsBy("NotInBuild"));

  for (auto& area : Made().AreasSetups) area.Schools.clear();
  EXPECT_EQ(schoolsBy("MainSchool"), Schools{});
  RunRandomUpgradesRewardTypeAffixController withoutRules(
      Authored(
          R"({"_affixRewardsConfig": {"_schoolConfig": [{"_rewardSchool": "MainSchool", "_initialOdds": 1}]}})")
          .AffixRewardsConfig());
  EXPECT_NE(withoutRules.GetRandomUpgrade(Rare, {}), nullptr);

  // The better ones need a Rare one of their school.
  RunRandomUpgradesRewardTypeAffixController runes(Shipped().AffixRewardsConfig());
  Wear({}, {"PyreRune", "EdgeRune"});
  EXPECT_THAT(runes.GetValidAffixes(Epic, {}), ElementsAre(assets.Load<AffixConfig>("DaggerRune")));
}

TEST_F(RandomUpgradesTest, PassivesNeedASchoolAndAPlace) {
  OpenEverything();
  Wear({}, {"EmberRune", "EdgeRune"});
  RunRandomUpgradesRewardTypePassiveController passives(Shipped().PassiveRewardsConfig());
  using enum School;
  EXPECT_THAT(passives.GetValidSchools({}), ElementsAre(Combustion, Sharpness));

  RunUpgrades chosen;
  while (passives.CanBeSelected(Epic, chosen)) chosen.push_back(passives.GetRandomUpgrade(Epic, chosen));
  auto names = Names(chosen);
  EXPECT_EQ(std::set(names.begin(), names.end()).size(), 4u) << "both of both schools";
  EXPECT_FALSE(passives.CanBeSelected(Rare, {}));

  auto& sequence = *player->Sequence;
  auto wear = [&](const char* passive) {
    sequence.ApplyPassiveInFirstFreeSlot(assets.Load<PassiveConfig>(passive));
  };
  wear("OldWounds");
  EXPECT_THAT(passives.GetValidSchools({}), ElementsAre(Combustion));
  wear("BlackIce");
  wear("Lamplight");
  EXPECT_THAT(passives.GetValidSchools({}), ElementsAre()) << "there is no place left";
}

TEST_F(RandomUpgradesTest, RunBonusesOfASetAllDiffer) {
  OpenEverything();
  Wear({"CleaveSkill"}, {"EmberRune", "EdgeRune"});
  player->CurrentRunBonuses = {NewRunBonus<RunBonusSchoolDamageController>(Rare, School::Combustion)};
  RunRandomUpgradesRewardTypeRunBonusController bonuses(Shipped().RunBonusRewardsConfig());
  auto all = [&](RarityBaseEnum rarity) {
    RunUpgrades chosen;
    while (bonuses.CanBeSelected(rarity, chosen) && chosen.size() < 9)
      chosen.push_back(bonuses.GetRandomUpgrade(rarity, chosen));
    std::set<std::string> kinds;
    for (const auto& name : Names(chosen)) kinds.insert(name.substr(9));
    return kinds;
  };
  EXPECT_THAT(all(Rare), ElementsAre("AttributeBonus_Rare_AttackSpeed", "AttributeBonus_Rare_CritChance",
                                     "AttributeBonus_Rare_Defense", "AttributeBonus_Rare_Hp",
                                     "AttributeBonus_Rare_MagicDamage", "AttributeBonus_Rare_MovementSpeed",
                                     "AttributeBonus_Rare_PhysicalDamage", "Heal_Rare",
                                     "SchoolDamageBonus_Rare_Sharpness"));

  // Which place can be raised follows from what there is.
  auto slotUpgrade = [&](std::vector<std::string> skills, std::vector<std::string> runes) {
    Wear(skills, runes);
    if (!bonuses.SlotUpgrade.CanBeSelected(Epic, {})) return std::string();
    return bonuses.SlotUpgrade.GetRandomUpgrade(Epic, {})->AnalyticsName();
  };
  EXPECT_EQ(slotUpgrade({"CleaveSkill"}, {}), "RunBonus_UpgradeSkillSlot_Epic");
  EXPECT_EQ(slotUpgrade({}, {"EmberRune"}), "RunBonus_UpgradeAffixSlot_Epic");
  EXPECT_EQ(slotUpgrade({}, {}), "");
  EXPECT_FALSE(bonuses.SlotUpgrade.IsValidForRarity(Rare));
}

TEST_F(RandomUpgradesTest, ForcedChoicesAreTheseAndNoOthers) {
  Wear({"CleaveSkill"}, {"EmberRune"});
  Made().SkillsLootPool = {assets.Load<SkillCore>("BoltSkill"), assets.Load<SkillCore>("CleaveSkill")};
  assets.AddJson(
      "forced",
      R"({"Forced": {"type": "RoomSetupConfig", "_rewards": [{"_rewardType": "RandomRunUpgrade", "_randomRunUpgrades": [{"_forcedRandomRunUpgrades": [
    {"_category": "Affix", "_forceSpecific": true, "_forcedAffix": "CovenantRune"},
    {"_category": "Affix", "_forceSpecific": true},
    {"_category": "Skill", "_sequenceElementRarity": "Rare"},
    {"_category": "Skill", "_sequenceElementRarity": "Rare"},
    {"_category": "Affix", "_sequenceElementRarity": "Legendary", "_sequenceElementSchoolType": "MainSchool"},
    {"_category": "Passive", "_forceSpecific": true, "_forcedPassive": "BlackIce"},
    {"_category": "BiElem", "_forcedBiElem": "Aurora"},
    {"_category": "RunBonus", "_runBonusType": "AttributeBonus", "_runBonusRarity": "Epic", "_runBonusAttributeType": "Hp"}]}]}]}})");
  const auto& forced = assets.Load<RoomSetupConfig>("Forced")->Rewards()[0].RandomRunUpgrades()[0];
  RunRandomUpgradesController upgrades(Shipped());
  EXPECT_THAT(Names(upgrades.GenerateForcedRunRandomUpgrades(forced.ForcedRandomRunUpgrades())),
              ElementsAre("CovenantRune", "Bolt", "BlackIce", "Aurora", "RunBonus_AttributeBonus_Epic_Hp"));
  EXPECT_EQ(Logged("Forced random run upgrade affix is not configured correctly."), 1);
  EXPECT_EQ(Logged("is left for a random forced one"), 2);
}

TEST_F(RandomUpgradesTest, TheOddsCanBeSimulated) {
  Authored(
      R"({"_sequenceElementRaritySimulationPulls": 4, "_sequenceElementRaritySimulationIterations": 10, "_sequenceElementRewardsRarityConfig": [
    {"_rarity": "Rare", "_initialOdds": 1, "_oddsIncreaseIfNotPicked": 1, "_oddsReductionIfPicked": 1},
    {"_rarity": "Epic", "_oddsIncreaseIfNotPicked": 1, "_oddsReductionIfPicked": 1}]})")
      .LogSequenceElementRaritySimulation();
  EXPECT_EQ(Logged("simulation over 4 pulls averaged across 10 iterations:\n"
                   "- Rare: 2.00 average pulls (50.00%)\n- Epic: 2.00 average pulls (50.00%)"),
            1);
}

}  // namespace
}  // namespace game
