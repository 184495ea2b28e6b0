// What is learned between runs, in the running game: the Stairs and Osk's board.
#include "game/combat/runes/affix_core.h"
#include "game/fighters/fighter_entity.h"
#include "game/pets_and_trees/affixes_progression_controller.h"
#include "game/pets_and_trees/skill_tree_progression_controller.h"
#include "game/player/player_entity.h"
#include "game/player/player_manager.h"
#include "game/progression/inventory_controller.h"
#include "game/progression/item_kinds.h"
#include "game/progression/progression_manager.h"
#include "game/progression/progression_state.h"
#include "tests/game/ui/screens_fixture.h"

namespace game {
namespace {

using namespace engine;
using enum SkillTreeUpgradePosition;
using State = SkillTreeUpgradeState;

class TreesTest : public ScreensTest {
 protected:
  ProgressionManager& progression = *Managers::Progression;
  FighterEntity& hero = *Managers::Player->Player()->Fighter();

  float Attribute(const AttributeType& type) { return hero.Attributes[type]; }

  SkillTreeProgressionController& Stairs() { return *progression.SkillTreeProgression; }
  // Steps count over all flights.
  const SkillTreeProgressionUpgrade& At(int step, SkillTreeUpgradePosition position = Middle) {
    return Stairs().Config->AllSteps().at(static_cast<size_t>(step))->GetUpgrade(position);
  }
  State StateOf(int step, SkillTreeUpgradePosition position = Middle) {
    return Stairs().GetUpgradeState(At(step, position));
  }
  TechTreeController& Board(School school) { return *progression.AffixesProgression->TechTrees.At(school); }
};

TEST_F(TreesTest, TheStairsAreClimbedStepByStepAndFlightByFlight) {
  EXPECT_EQ(StateOf(0), State::Available);
  EXPECT_FALSE(Stairs().HasUpgradeToPurchase());
  EXPECT_EQ(Stairs().HasUpgradeAvailable().StepCount, 1);
  float health = hero.MaxHp(), strength = Attribute(AttributeType::PhysicalDamage);
  Give("Marrow", 15 + 30 + 45);
  EXPECT_EQ(StateOf(0), State::Purchasable);
  EXPECT_EQ(StateOf(1), State::Locked);

  Stairs().PurchaseUpgrade(At(0));
  Stairs().PurchaseUpgrade(At(1));
  EXPECT_EQ(StateOf(0), State::Purchased);
  EXPECT_EQ(StateOf(2), State::Purchasable);
  EXPECT_EQ(StateOf(2, Top), State::Purchasable) << "a line of its own";
  Stairs().PurchaseUpgrade(At(2, Top));
  EXPECT_TRUE(progression.GlobalUpgrades->RunMechanics.CanSeeTreasureRooms);
  EXPECT_EQ(StateOf(2), State::Available);
  EXPECT_EQ(StateOf(3), State::Locked) << "the step in the middle is left out, and nobody was that deep";
  Stairs().PurchaseUpgrade(At(2));  // too dear
  EXPECT_EQ(Has("Marrow"), 0);

  Stairs().PurchasedUpgrades.push_back("OfAnotherTime");
  for (int time = 0; time < 2; ++time) {
    EXPECT_FLOAT_EQ(hero.MaxHp(), health + 15);
    EXPECT_FLOAT_EQ(Attribute(AttributeType::PhysicalDamage), strength + 15);
    Restart();
  }
  EXPECT_EQ(Stairs().PurchasedUpgrades.back(), "OfAnotherTime");

  Give("Marrow", 45 + 75);
  Stairs().PurchaseUpgrade(At(2));
  EXPECT_EQ(StateOf(3), State::Locked);
  progression.GetCurrentCharacterExplorationProgression().MaxAscensionBeaten = 0;
  EXPECT_EQ(StateOf(3), State::Purchasable) << "the second flight opens with the second rank";
  EXPECT_EQ(StateOf(6), State::Locked);
  EXPECT_TRUE(errors.empty());
  Stairs().PurchaseUpgrade(At(2));
  EXPECT_EQ(Has("Marrow"), 75) << "nothing is bought twice";
  EXPECT_EQ(errors.size(), 1u);
}

// Two lines on the first steps, and a third from the second on.
TEST_F(TreesTest, EachLineOpensWhatComesNextInIt) {
  Assets::Current().AddJson(
      "lines", R"({"Lines": {"type": "SkillTreeProgressionConfig", "_skillTreeTiers": [{"UpgradeRewards": [
    {"TopUpgrade": {"Id": "t0", "Currency": "MarrowItem", "Cost": 1}, "MiddleUpgrade": {"Id": "m0", "Currency": "MarrowItem", "Cost": 1}},
    {"TopUpgrade": {"Id": "t1", "Currency": "MarrowItem", "Cost": 1}, "MiddleUpgrade": {"Id": "m1", "Currency": "MarrowItem", "Cost": 1},
     "BottomUpgrade": {"Id": "b1", "Currency": "MarrowItem", "Cost": 1}}]}]}})");
  progression.SkillTreeProgression = MakeShared<SkillTreeProgressionController>(
      nullptr, Assets::Current().Load<SkillTreeProgressionConfig>("Lines"));
  Give("Marrow", 5);
  Stairs().PurchaseUpgrade(At(0, Top));
  EXPECT_EQ(StateOf(1, Top), State::Purchasable);
  EXPECT_EQ(StateOf(1, Bottom), State::Purchasable);
  EXPECT_EQ(StateOf(1), State::Locked);
  Stairs().PurchaseUpgrade(At(0));
  EXPECT_EQ(StateOf(1), State::Purchasable);
  EXPECT_EQ(Stairs().GetPreviousStep(At(0)), nullptr);
  EXPECT_EQ(Stairs().GetNextStep(At(0)), Stairs().Config->AllSteps()[1]);
  EXPECT_EQ(Stairs().GetNextStep(At(1, Bottom)), nullptr);
  EXPECT_EQ(Stairs().GetFollowingRewardsAtSamePosition(0, Bottom).size(), 1u);
}

TEST_F(TreesTest, WhoHasClimbedThemAllIsAsStrongAsTheGameReckonsWith) {
  float health = hero.MaxHp(), defence = Attribute(AttributeType::Defense);
  Stairs().DevCheatPurchaseAllUpgradesUntilAscensionLevel(99, false);
  EXPECT_FLOAT_EQ(hero.MaxHp(), health + 162);
  EXPECT_FLOAT_EQ(Attribute(AttributeType::Defense), defence + 15);
  EXPECT_EQ(progression.GlobalUpgrades->Characters.GlobalAdditionalAffixSlots, (std::vector{0, 1}));
  EXPECT_EQ(Stairs().GetCurrentPowerLevel(), 3 * 162 + 2 * (5 + 5 + 15));
  EXPECT_FALSE(Stairs().HasUpgradeAvailable());
}

TEST_F(TreesTest, TheBoardRemembersEachSchoolOnce) {
  Give("Chalk", 15 + 35 + 80 + 15);
  auto& fire = Board(School::Combustion);
  const auto& steps = fire.Config()->UpgradeSteps;
  EXPECT_EQ(fire.GetUpgradeStatus(steps[1].Upgrades[0]), UpgradeStatus::CannotBePurchased);
  fire.PurchaseUpgrade(steps[1].Upgrades[0]);
  EXPECT_TRUE(fire.PurchasedUpgrades.empty());
  for (const auto* upgrade : fire.AllUpgrades()) fire.PurchaseUpgrade(*upgrade);
  EXPECT_EQ(fire.CurrentStepConfig(), nullptr);
  EXPECT_FALSE(fire.CanCurrentUpgradeBePurchasedAndEnoughCurrency());
  auto& ice = Board(School::Ice);
  EXPECT_TRUE(ice.CanCurrentUpgradeBePurchasedAndEnoughCurrency());
  ice.PurchaseUpgrade(*ice.AllUpgrades()[0]);
  EXPECT_EQ(Has("Chalk"), 0);

  for (int time = 0; time < 3; ++time) {
    EXPECT_FLOAT_EQ(Attribute(AttributeType::CombustionDamage), 125);
    EXPECT_FLOAT_EQ(Attribute(AttributeType::IceDamage), 108);
    EXPECT_EQ(progression.AffixesProgression->ToSerializable().TechTree.PurchasedUpgrades,
              (std::vector<std::string>{"Combustion1", "Combustion2", "Combustion3", "Ice1"}));
    EXPECT_EQ(progression.AffixesProgression->GetCurrentPowerLevel(), 33);
    Restart();
  }
}

TEST_F(TreesTest, AStepWithSeveralUpgradesIsBoughtInAnyOrder) {
  Assets::Current().AddJson("pair", R"({"Pair": {"type": "TechTreeConfig", "UpgradeSteps": [
    {"Upgrades": [{"Id": "a", "PurchaseCurrency": "ChalkItem", "PurchaseCost": 1}, {"Id": "b", "PurchaseCurrency": "ChalkItem", "PurchaseCost": 1}]},
    {"Upgrades": [{"Id": "c", "PurchaseCurrency": "ChalkItem", "PurchaseCost": 1}]}]}})");
  std::string told;
  TechTreeController tree(Assets::Current().Load<TechTreeConfig>("Pair"), nullptr,
                          [&](auto& upgrade, int step) { told += upgrade.Id + std::to_string(step); });
  Give("Chalk", 5);
  auto all = tree.AllUpgrades();
  for (int index : {1, 1, 2, 0, 2}) tree.PurchaseUpgrade(*all[index]);
  EXPECT_EQ(told, "b0a1c2");
  EXPECT_EQ(Has("Chalk"), 2);
}

TEST_F(TreesTest, RunsOfferTheRunesOfTheSchoolsThatAreOpen) {
  auto runes = [&] { return progression.AffixesProgression->GetCurrentAvailableAffixes().size(); };
  EXPECT_EQ(runes(), 16u);
  Give("BeatChapter1", 1);
  EXPECT_EQ(runes(), 24u);
}

TEST_F(TreesTest, PricesInStepsGrowWithEachLevel) {
  Assets::Current().AddJson("steps", R"({"Steps": {"type": "StepUpgradesCostConfig",
    "StepUpCurrency": "SpoonsItem", "LevelUpFirstCurrency": "MarrowItem", "LevelUpSecondCurrency": "BellsItem",
    "LevelsAmountPerStep": 2, "FirstCurrencyBaseLevelUpCost": 10, "StepsCostConfig": [
      {"StepUpCost": 3, "FirstCurrencyBaseLevelUpCost": 5, "SecondCurrencyLevelUpCost": 1},
      {"StepUpCost": 0, "FirstCurrencyBaseLevelUpCost": 7, "SecondCurrencyLevelUpCost": 2}]}})");
  const auto& costs = *Assets::Current().Load<StepUpgradesCostConfig>("Steps");
  std::string levels;
  for (int level = 0; level < costs.TotalLevelsAmount(); ++level) {
    auto cost = *costs.GetLevelUpCost(level);
    levels += std::to_string(cost[0].Cost()) + "+" + std::to_string(cost[1].Cost()) + " ";
  }
  EXPECT_EQ(levels, "15+1 20+1 27+2 34+2 ");
  EXPECT_EQ(costs.GetTotalLevelUpCost(4), std::pair(96, 6));
  EXPECT_EQ(costs.GetTotalLevelUpCost(0), std::pair(0, 0));
  EXPECT_FALSE(costs.GetLevelUpCost(2, 0));
  EXPECT_FALSE(costs.GetStepUpCost(2));

  using namespace StepUpgradesUtils;
  Give("Marrow", 20);
  Give("Bells", 1);
  EXPECT_TRUE(CanLevelUp(costs, 0, 1));
  EXPECT_FALSE(CanLevelUp(costs, 1, 0));
  EXPECT_FALSE(CanLevelUp(costs, 0, 2));
  EXPECT_FALSE(CanStepUp(costs, 0, 2));
  Give("Crumbs", 3);
  EXPECT_TRUE(
      CanStarUpOrLevelUp(costs, 0, 2, Assets::Current().Load<InventoryItemResourceConfig>("CrumbsItem")));
  Give("Spoons", 3);
  EXPECT_TRUE(CanStepUp(costs, 0, 2));
  EXPECT_FALSE(CanStepUp(costs, 0, 1));
  EXPECT_FALSE(CanStepUp(costs, 1, 2)) << "a step without a price isn't sold";
}

}  // namespace
}  // namespace game
