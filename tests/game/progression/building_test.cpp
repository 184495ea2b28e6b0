// All that the player has, built from a save and stored again, in the running game.
#include <limits>

#include "game/core/tables/data_tables_manager.h"
#include "game/fighters/fighter_entity.h"
#include "game/live/battle_pass_controller.h"
#include "game/player/player_manager.h"
#include "game/progression/gear_system_controller.h"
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
                     {Tracker, SerializableTrackerState{{"HasWick", 1}, now}},
                     {Tracker, SerializableTrackerState{{"ExpeditionTicket", 1}, now}},
                     {Tracker, SerializableTrackerState{{"ErrandTicket", 0}, now}}}};
  save.BiWeeklyEvent.emplace().LastUpdateTime = now.Ticks();
  // Whoever these belong to may not be there yet, or may find nothing to change.
  save.CurrentEventMode = {{{"mission", {1, false}}}, {}};
  save.BattlePass = progression.CurrentBattlePass->ToSerializable();
  save.BattlePass->Levels[3].FreeRewards[0].IsRewardClaimed = true;
  Managers::DataTables->EventModes = {};  // none is near

  for (int time = 0; time < 2; ++time) {
    progression.Initialize(save);
    SerializableFullSaveState stored = save;
    progression.StoreIn(stored);
    EXPECT_EQ(BytesOf(stored.Progression), BytesOf(save.Progression));
    EXPECT_EQ(BytesOf(stored.Inventory), BytesOf(save.Inventory));
    EXPECT_EQ(BytesOf(stored.CurrentEventMode), BytesOf(save.CurrentEventMode));
    EXPECT_EQ(BytesOf(stored.BattlePass), BytesOf(save.BattlePass));
  }
  EXPECT_EQ(progression.AdventurerLevel(), 0);
  EXPECT_TRUE(errors.empty()) << errors.front();
}

// As other versions, other tables and damaged disks leave it behind.
TEST_F(BuildingTest, AnOddSaveIsPlayedAsFarAsItMakesSense) {
  constexpr int Huge = std::numeric_limits<int>::max();
  DateTime later = GameClock.LocalNow() + Duration::OfHours(24 * 365);
  SerializableFullSaveState save;
  save.Progression = {-1, Huge, 0, {{{"Nobody", 50, 50}, {"CharacterTeral", -5, 0}}}, {{"Gone", 3}}, {}};
  using enum TechnicalInventoryItemType;
  save.Inventory = {{{Resource, SerializableInventoryItemState{"Marrow", Huge}},
                     {Resource, SerializableInventoryItemState{"Marrow", 1}},
                     {Tracker, SerializableTrackerState{{"Crystals", -7}, later}},
                     {Resource, SerializableInventoryItemState{"Hammer", 1}},
                     {Resource, SerializableInventoryItemState{"ConjurerHat", 1}},
                     {Resource, SerializableInventoryItemState{"", 5}}}};
  SerializableGearState hat{{"ConjurerHat", 1}, "one", "Unheard", -3, {9999, 9999}, {-1}, true};
  save.Gear = {{hat, hat, {{"Gone", 1}, "two", "Common", 0, {}, {}, false}}, {}, "Gone"};
  save.Gear->GearLevelBySlot.Set("Hat", Huge);
  save.Gear->GearLevelBySlot.Set("Tail", 3);
  save.Guild.emplace().CurrentlyEquippedCharacter = "Nobody";
  auto& hob = save.Guild->Characters["CharacterTeral"];
  hob.CurrentGear.Set("Hat", "one");
  hob.CurrentGear.Set("Coat", "gone");
  hob.CurrentBattlePets = {"HasWick", "", "Gone", "HasWick", "HasBung"};
  hob.StarLevel = 99;
  save.Pets.emplace().CurrentCosmeticPet = "Gone";
  save.Pets->PetStates["HasWick"].CurrentStarLevel = 99;
  save.Pets->BattlePetSlots = {{Huge}, {-1}, {3}, {4}, {5}, {6}};
  save.Loadouts = {{{"", "", {"one", "one", "gone"}, {}}, {"x", "y", {}, {"Gone", "HasWick"}}}};
  save.SkillTree = {{"Gone", "Gone", ""}};
  save.StoryMode = {{{{{Huge, false}, {-3, true}}}, {}, {}, {}, {}, {}, {}}, {}};

  progression.Initialize(save);
  EXPECT_EQ(progression.Inventory->AmountOf("Marrow"), Huge);
  EXPECT_EQ(progression.Inventory->AmountOf("Hammer"), 1);
  EXPECT_EQ(progression.Gear->Gears.size(), 1u);
  auto health = CurrentPlayerFighter()->MaxHp();
  EXPECT_GT(health, 100);
  EXPECT_LT(health, 1000);
  progression.Inventory->UpdateItemAmount("Marrow", 5, false);  // more than fits
  EXPECT_EQ(progression.Inventory->AmountOf("Marrow"), Huge);

  SerializableFullSaveState stored, again;
  progression.StoreIn(stored);
  progression.Initialize(stored);
  progression.StoreIn(again);
  EXPECT_EQ(BytesOf(again), BytesOf(stored));
  EXPECT_FLOAT_EQ(CurrentPlayerFighter()->MaxHp(), health);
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
