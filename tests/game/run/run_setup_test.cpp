// A run on its way, and one that was saved.
#include "engine/errors.h"
#include "game/combat/runes/affix_core.h"
#include "game/fighters/fighter_entity.h"
#include "game/player/player_entity.h"
#include "game/player/player_manager.h"
#include "game/run/boss_fight_config.h"
#include "tests/game/run/run_fixture.h"
#include "tests/game/save/hex.h"

namespace game {
namespace {

using namespace engine;

class RunSetupTest : public RunTest {
 protected:
  RunSetupController made = Generate(Components("FourAreas", "Chapter4Run", "AllTheWayDown"), 5);

  void Choose(const char* option) {
    made.CurrentRoom().SelectedOption = assets.Load<RoomSetupConfig>(option);
  }
};

TEST_F(RunSetupTest, LeadsFromTheFirstRoomToTheLast) {
  made.UsedFightRoomModels = {"Kegs"};
  std::string way;
  for (int rooms = 1;; ++rooms) {
    EXPECT_EQ(made.CurrentRoom().SelectedOption, made.CurrentRoom().RewardsOptions[0])
        << "whoever chose no door";
    way += std::to_string(made.CurrentFightRoomIndex()) + (made.UsedFightRoomModels.empty() ? "" : "!") + " ";
    if (made.CurrentRoomIsLastRoom()) {
      EXPECT_EQ(rooms, 23);
      break;
    }
    auto* next = made.NextRoom();
    const auto* area = &made.NextRoomArea();
    made.MoveToNextRoom();
    EXPECT_EQ(&made.CurrentRoom(), next);
    EXPECT_EQ(&made.CurrentAreaSetup(), area);
  }
  // Fights are counted in each half; layouts are fresh in each area.
  EXPECT_EQ(way, "-1! 0! 1! 1! 0! 1! 2! 0 1 1 0 1 2 0 1 1 0 1 2 -1 -1 -1 0 ");
  EXPECT_EQ(made.NextRoom(), nullptr);
  EXPECT_THROW(made.MoveToNextRoom(), OperationInvalid);
  EXPECT_EQ(made.TotalFightRoomsAmount(), 16);
}

TEST_F(RunSetupTest, KnowsItsBossAndWhichMerchantItIs) {
  made.CurrentSubAreaIndex = made.CurrentRoomIndex = 1;
  Choose("BossRoom");
  EXPECT_EQ(made.GetCurrentBiomeBossFightConfig()->AssetName(), "WardenBoss");

  for (int area = 0; area < 3; ++area) {
    made.CurrentAreaIndex = area;
    made.CurrentSubAreaIndex = 0;
    made.CurrentRoomIndex = made.CurrentSubAreaRoomsAmount() - 1;
    Choose("MerchantRoom");
    EXPECT_EQ(made.GetCurrentMerchantIndex(), area);
  }
}

TEST_F(RunSetupTest, IsTheSameAfterItWasSaved) {
  made.RandomSeed = true;
  made.MainRandomState = {1, 2, 3, 4};
  made.DifficultyAscensionLevel = 3;
  made.RewardsAscensionLevel = 4;
  made.TotalFightRoomsCleared = 2;
  made.MoveToNextRoom();
  Choose("FightForCoins");
  made.CurrentRoom().RewardSchool = School::Ice;
  made.UsedRevives = {{"Standard", 1}};
  made.UsedFightRoomModels = {"Kegs", "Racks"};
  made.SchoolsAffinities = {{School::Light, 4}, {School::Ice, 2}, {School::Combustion, 0}};
  made.ActiveRunModifiers = {RunModifierType::Bulb, RunModifierType::Bulb};

  RunSetupController restored(made.ToSerializable());
  EXPECT_EQ(HexOf(restored.ToSerializable()), HexOf(made.ToSerializable()));
  EXPECT_EQ(ShownRooms(restored), ShownRooms(made));
  EXPECT_EQ(restored.CurrentRoom().SelectedOption->Id(), "FightForCoins");
  EXPECT_EQ(restored.CurrentBiomeConfig()->Id(), "Cellars");
  EXPECT_EQ(&restored.CurrentSubAreaConfig(), &made.CurrentSubAreaConfig());
}

// Content changes between two days.
TEST_F(RunSetupTest, GoesOnWithoutWhatIsGoneUnlessItCannot) {
  made.MoveToNextRoom();
  Choose("FightForCoins");
  const auto saved = made.ToSerializable();
  auto restored = [&](auto change) {
    auto state = saved;
    change(state);
    return RunSetupController(state);
  };

  auto less = restored([](auto& state) {
    state.VictoryLoots.insert(state.VictoryLoots.begin(), {"Turnips", 3});
    state.AreaSetups[0].SubAreaSetups[0].RoomSetups[2].RewardsOptions = {"Turnips"};
    state.AreaSetups[0].SubAreaSetups[1].RoomSetups[0].RewardsOptions[0] = "Turnips";
  });
  EXPECT_EQ(less.VictoryLoots.size(), made.VictoryLoots.size());
  EXPECT_EQ(RoomsOf(less).size(), RoomsOf(made).size() - 1);
  EXPECT_EQ(less.AreasSetups[0].SubAreas[1].RoomSetups[0].RewardsOptions.size(), 1u);
  EXPECT_EQ(Logged("'Turnips', which is gone"), 3);

  using State = SerializableRunSetupState;
  for (void (*lose)(State&) : {
           +[](State& state) { state.RunBlueprintId = "Turnips"; },
           +[](State& state) { state.SpecificConfigId = ""; },
           +[](State& state) { state.SelectedBiomesIds[3] = "Turnips"; },
           +[](State& state) { state.SelectedBiomesIds.pop_back(); },
           +[](State& state) { state.AreaSetups[1].OriginalIndex = 4; },
           +[](State& state) { state.CurrentRoomIndex = 9; },
           +[](State& state) { state.CurrentAreaIndex = -1; },
           +[](State& state) {
             state.AreaSetups[0].SubAreaSetups[0].RoomSetups[1].SelectedOption = "Turnips";
           },
       })
    EXPECT_ANY_THROW(restored(lose));
}

TEST_F(RunSetupTest, SchoolsCountByTheRunesThatAreWorn) {
  assets.AddJson("wearer", R"({"Wearer": {
    "components": [{"type": "FighterEntity", "Team": "Player"}, {"type": "FighterDirectionHandler"}, {"type": "PlayerEntity"},
                   {"type": "PlayerManager", "_player": "."}],
    "children": [{"components": [{"type": "FighterAnimationsHandler"}]}, {"components": [{"type": "FighterStatusesHandler"}]}]}})");
  auto& wearer = world.Instantiate(*assets.Load<SceneObject>("Wearer"));
  auto& skills = wearer.Find<PlayerEntity>()->Sequence->Skills;
  auto wear = [&](const char* rune) {
    skills.emplace_back().AffixSlots = {
        {},
        {std::make_shared<AffixContext>(wearer.Find<FighterEntity>(), assets.Load<AffixConfig>(rune), 0)}};
  };
  EXPECT_EQ(made.SchoolsAffinities.size(), 4u) << "the schools of a beginner";
  EXPECT_EQ(made.SchoolsAffinities.begin()->first, School::Combustion);

  wear("PyreRune");      // Epic, Combustion
  wear("CovenantRune");  // Legendary, Cosmos
  wear("RimeRune");      // Rare, Ice
  wear("EmberRune");     // Rare, Combustion
  made.ComputeSchoolsAffinities();
  made.ComputeSchoolsAffinities();
  std::string order;
  for (const auto& [school, affinity] : made.SchoolsAffinities)
    if (affinity) order += std::string(NameOf(school)) + std::to_string(affinity) + " ";
  EXPECT_EQ(order, "Cosmos3 Combustion3 Ice1 ");
  EXPECT_EQ(made.SchoolsAffinities.size(), 5u);
}

}  // namespace
}  // namespace game
