// What only the builds of developers can do.
#include <fmt/format.h>

#include <regex>

#include "game/app/cheat_manager.h"
#include "game/core/managers.h"
#include "game/fighters/fighter_entity.h"
#include "game/live/game_metrics.h"
#include "game/player/player_manager.h"
#include "game/progression/gear_system_controller.h"
#include "game/progression/inventory_controller.h"
#include "game/progression/progression_manager.h"
#include "game/run/run_components_config.h"
#include "game/ui/framework/global_ui_manager.h"
#include "game/ui/widgets/lui_button.h"
#include "tests/game/app/services_fixture.h"

namespace game {
namespace {

struct CheatsTest : ServicesTest {};

TEST_F(CheatsTest, DevelopersSkipToTheEndAndSimulateRuns) {
  Build("BUILD_TYPE=DEV");
  std::string rooms;
  for (int i = 0; i < 13; ++i)
    rooms += std::string(i ? ", " : "") + R"({"Type": "Other", "RoomSetups": ["FightForSkill"]})";
  std::ofstream(content / "thirteen_fights.json") << R"({
    "ThirteenFights": {"type": "RunBlueprintConfig", "_id": "ThirteenFights", "_commonConfig": "CommonOfRuns", "_areasConfig": [
      {"_commonConfig": "FirstArea", "_subAreas": [{"_config": "Long1A", "_roomGroups": "ThirteenRooms"}]}]},
    "ThirteenRooms": {"type": "RunRoomGroupsConfig", "RoomsGroups": [{"RoomsDefinitions": [)" +
                                                         rooms + "]}]}}";
  Start();
  ASSERT_TRUE(Managers::CheatManager);
  auto& cheats = *Managers::CheatManager;
  cheats.SkipToEndGame();
  Run(0.1);
  const auto& progression = *Managers::Progression;
  EXPECT_EQ(progression.AdventurerLevel(), 9);
  EXPECT_EQ(Has("BeatNightmare4"), 1);
  EXPECT_EQ(Has("BeatCrack5"), 1);
  for (const auto& [slot, level] : progression.Gear->GearLevelBySlot) EXPECT_EQ(level, 40) << slot;

  std::string told;
  Managers::GameMetrics->RegisterMetricEventHandler(
      {&listener,
       [&](GameMetricType type, const AGameMetricSpecifications& progress, const GameMetricContext*) {
         if (auto* run = dynamic_cast<const RunFinishedGameMetricSpecifications*>(&progress))
           told += fmt::format("{} at {}, ", run->IsVictory ? "won" : "lost", run->ReachedRoomIndex);
         if (type == GameMetricType::ClearedFightRoomNumber)
           told += fmt::format("{} fights, ", progress.ProgressValue);
       }});
  auto& assets = engine::Assets::Current();
  RunComponentsConfig run(assets.Load<RunBlueprintConfig>("ThirteenFights"),
                          assets.Load<RunSpecificConfig>("Chapter1Run"),
                          assets.Load<ARunBiomesPoolConfig>("CellarsOnly"));
  cheats.SimulateFailedRun(run, 0, 50);
  cheats.SimulateCompletedRun(run, 0);
  EXPECT_EQ(told, "lost at 7, 7 fights, won at 13, 13 fights, ");
  EXPECT_EQ(errors, 0) << log;
}

TEST_F(CheatsTest, WhatTheyAddInARunCanBeTakenBack) {
  Build("BUILD_TYPE=DEV");
  Start();
  auto& cheats = *Managers::CheatManager;
  auto& attributes = CurrentPlayerFighter()->Attributes;
  float health = attributes[AttributeType::Hp], magic = attributes[AttributeType::MagicDamage];
  cheats.DoubleHp();
  cheats.DoubleDamage();
  cheats.DoubleDamage();
  EXPECT_GT(attributes[AttributeType::Hp], health);
  EXPECT_GT(attributes[AttributeType::MagicDamage], magic);
  cheats.ResetDamageAndHpBonuses();
  EXPECT_EQ(attributes[AttributeType::Hp], health);
  EXPECT_EQ(attributes[AttributeType::MagicDamage], magic);

  cheats.IncreaseTimescale();
  Run(0.05);
  EXPECT_EQ(engine::GameClock.scale, 4);
  cheats.ResetTimescale();
  EXPECT_EQ(engine::GameClock.scale, 1);
}

TEST_F(CheatsTest, SecretMissionsArePaidAtOneButton) {
  Build("BUILD_TYPE=DEV");
  Start();
  auto& panel = Managers::GlobalUi->InstantiatePopup(engine::AssetRef<engine::SceneObject>("DeveloperPanel"));
  auto& button = *panel.ChildAt("panel/hidden")->Find<LuiButton>();
  for (int press = 0; press < 3; ++press, Run(0.5)) button.OnBaseButtonClick();
  EXPECT_EQ(Has("FineSoap"), 1);
  EXPECT_EQ(Has("Crystals"), 50);
  EXPECT_FALSE(button.Interactable());
}

const std::regex Cheating(
    "Cheat|Simulate|ValidateMission|AttackSpeed|TestNotification|OnStartRunButtonClicked|"
    "OnOpenDeveloperPanel");

// How many buttons of this part of a template cheat. All of them must be for developers.
int CountCheats(const Json& object, const std::string& place, bool isForDevelopers) {
  int count = 0;
  for (const char* list : {"components", "with"})
    for (const auto& component : object.value(list, Json::array()))
      isForDevelopers |= component.value("type", "") == "DeactivateOutsideOfDev";
  for (const char* list : {"components", "with"})
    for (const auto& component : object.value(list, Json::array())) {
      if (!std::regex_search(component.value("_onClick", Json()).dump(), Cheating)) continue;
      ++count;
      EXPECT_TRUE(isForDevelopers) << place;
    }
  for (const auto& child : object.value("children", Json::array()))
    count += CountCheats(child, place + "/" + child.value("name", ""), isForDevelopers);
  return count;
}

TEST_F(CheatsTest, PublishedBuildsShowNoTraceOfThem) {
  Start();
  EXPECT_FALSE(Managers::CheatManager);
  Run(0.1);
  auto& assets = engine::Assets::Current();
  int count = 0;
  for (const auto& key : assets.Keys()) try {
      count += CountCheats(assets.SourceOf(key), assets.PlaceOf(key), false);
    } catch (const engine::ContentError&) {
    }  // no template
  EXPECT_GT(count, 20);
}

}  // namespace
}  // namespace game
