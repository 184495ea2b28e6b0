#pragma once

#include "engine/template.h"
#include "game/core/tables/data_tables_manager.h"
#include "game/live/game_metrics_manager.h"
#include "game/progression/item_kinds.h"
#include "game/run/room_setup_config.h"
#include "game/run/run_biome_config.h"
#include "game/run/run_components_config.h"
#include "game/run/run_generation.h"
#include "game/run/run_setup.h"
#include "game/run/upgrades/run_bonuses_config.h"
#include "tests/game/core/game_fixture.h"
#include "tests/game/progression/belongings.h"
#include "tests/game/run/test_run.h"

namespace game {

// A new player with the game's own content, and runs without anybody in them.
class RunTest : public GameTest {
 protected:
  RunTest() {
    assets.AddFolder("content");
    Add<GameMetricsManager>();
    for (const char* service : {"DataTables", "CashShop"})
      world.Instantiate(*assets.Load<engine::SceneObject>("Managers")->ChildAt(service));
    world.Instantiate(*assets.Load<engine::SceneObject>("Progression"));
    Managers::DataTables->EventModes = {};  // no event is near
    Managers::Progression->Initialize({});
    run.Bonuses = assets.Load<RunBonusesConfig>("RunBonuses");
  }

  RunComponentsConfig Components(const char* blueprint, const char* specifics, const char* places) {
    return {assets.Load<RunBlueprintConfig>(blueprint), assets.Load<RunSpecificConfig>(specifics),
            assets.Load<ARunBiomesPoolConfig>(places)};
  }
  static RunSetupController Generate(const RunComponentsConfig& components, int seed, int level = 0,
                                     School stabilized = School::None) {
    RunSetupController made(components, {}, {});
    made.Seed = seed;
    made.RewardsAscensionLevel = level;
    DeterministicRandom::Generation.Initialize(seed);
    GenerateRun(made, *components.BiomesPool(), stabilized);
    return made;
  }

  static std::vector<const RunRoomSetupController*> RoomsOf(const RunSetupController& made) {
    std::vector<const RunRoomSetupController*> rooms;
    for (const auto& area : made.AreasSetups)
      for (const auto& subArea : area.SubAreas)
        for (const auto& room : subArea.RoomSetups) rooms.push_back(&room);
    return rooms;
  }
  // "Landing", "Coins/Chest"
  static std::string Shown(const RunRoomSetupController& room) {
    std::string text;
    for (const auto& option : room.RewardsOptions) text += (text.empty() ? "" : "/") + option->Id();
    return text;
  }
  static std::string ShownRooms(const RunSetupController& made) {
    std::string text;
    for (const auto* room : RoomsOf(made)) text += Shown(*room) + " ";
    return text;
  }

  TestRun run;
};

}  // namespace game
