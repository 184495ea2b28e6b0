// All that the player has, built from a save and stored again, in the running game.
#include "game/progression/item_kinds.h"
#include "game/progression/progression_manager.h"
#include "game/save/full_save.h"
#include "tests/game/ui/screens_fixture.h"

namespace game {
namespace {

using namespace engine;

template <class Record>
Bytes BytesOf(const Record& record) {
  Writer writer;
  writer.Write(record);
  return writer.ToBytes();
}

class BuildingTest : public ScreensTest {
 protected:
  ProgressionManager& progression = *Managers::Progression;
};

TEST_F(BuildingTest, ASaveIsTheSameAfterItWasPlayed) {
  DateTime now = GameClock.LocalNow();
  SerializableFullSaveState save;
  save.Progression = {3, 1, 30, {{{"Hob", -1, 4}}}, {}, true};
  using enum TechnicalInventoryItemType;
  save.Inventory = {{{Resource, SerializableInventoryItemState{"Marrow", 120}},
                     {Tracker, SerializableTrackerState{{"BeatIntroduction", 1}, now}},
                     {RechargingResource, SerializableRechargingInventoryItemState{{"Hammer", 1}, now}},
                     {Tracker, SerializableTrackerState{{"HasWick", 1}, now}}}};
  // Whoever these belong to may not be there yet, or may find nothing to change.
  save.FractureMode = {{{{{"mission", {1, false}}}}}};
  save.CurrentEventMode = {{{"mission", {1, false}}}, {}};
  save.BattlePass = {2, {{.FreeRewards = {{true}}, .PremiumRewards = {{false}}}}};

  for (int time = 0; time < 2; ++time) {
    progression.Initialize(save);
    SerializableFullSaveState stored = save;
    progression.StoreIn(stored);
    EXPECT_EQ(BytesOf(stored.Progression), BytesOf(save.Progression));
    EXPECT_EQ(BytesOf(stored.Inventory), BytesOf(save.Inventory));
    EXPECT_EQ(BytesOf(stored.FractureMode), BytesOf(save.FractureMode));
    EXPECT_EQ(BytesOf(stored.CurrentEventMode), BytesOf(save.CurrentEventMode));
    EXPECT_EQ(BytesOf(stored.BattlePass), BytesOf(save.BattlePass));
  }
  EXPECT_EQ(progression.AdventurerLevel(), 0);
  EXPECT_TRUE(errors.empty()) << errors.front();
}

TEST_F(BuildingTest, WhatComesBackWithTimeHasComeBackByTheStart) {
  SerializableFullSaveState save;
  DateTime left = GameClock.LocalNow() - Duration::OfHours(9);
  save.Inventory = {{{TechnicalInventoryItemType::RechargingResource,
                      SerializableRechargingInventoryItemState{{"Hammer", 0}, left}}}};
  progression.Initialize(save);
  EXPECT_EQ(progression.Inventory->AmountOf("Hammer"), 1);
}

}  // namespace
}  // namespace game
