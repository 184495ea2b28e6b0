#pragma once

#include "game/fighters/fighter_entity.h"
#include "game/floors/floor_generator.h"
#include "game/floors/floor_manager.h"
#include "game/player/player_entity.h"
#include "game/player/player_manager.h"
#include "game/progression/inventory_controller.h"
#include "game/progression/item_kinds.h"
#include "game/progression/progression_manager.h"
#include "game/run/room_setup_config.h"
#include "game/run/run_biomes_pool_config.h"
#include "game/run/run_blueprint_config.h"
#include "game/run/run_components_config.h"
#include "game/run/run_manager.h"
#include "game/run/run_setup.h"
#include "game/run/run_specific_config.h"
#include "tests/game/ui/screens_fixture.h"

namespace game {

// The running game in a room of a run.
class RoomTest : public ScreensTest {
 protected:
  // A new run whose first room is this one. The hero has walked in.
  void Enter(const char* room) {
    if (!isStranger)
      for (const char* met : {"SawWarden", "SawNib", "SawKettle", "SawSigns"}) Give(met);
    for (const char* scene : {"SawMrsTrivetsWelcome", "SawMrsTrivetComfort"}) Watch(scene);
    auto& assets = engine::Assets::Current();
    if (!assets.Has("Stroll"))
      assets.AddJson("stroll.json",
                     R"({"Stroll": {"type": "RunSpecificConfig", "_id": "Stroll", "_gameMode": "Story",
      "_disableProgressionScreen": true, "_disableRunEndScreen": true, "_bossConfigsByBiome": "Bosses",
      "_progressionLoots": "OneAreaLoots"}})");
    RunComponentsConfig components(assets.Load<RunBlueprintConfig>("OneArea"),
                                   assets.Load<RunSpecificConfig>("Stroll"),
                                   assets.Load<ARunBiomesPoolConfig>("CellarsOnly"));
    ASSERT_TRUE(Managers::Run->StartRun(components, {.Seed = 7}));
    auto option = assets.Load<RoomSetupConfig>(room);
    Made().CurrentRoom().SelectedOption = option;
    if (auto* seen = option->Field<Ref<InventoryItemTrackerConfig>>("_hasSeenFirstTimeCutsceneTracker");
        seen && *seen && !isStranger)
      Give((*seen)->Id());
    Run(5);
    for (int wait = 0; wait < 150 && !Managers::Run->CurrentRoomStartTime; ++wait) Run(0.1);
    ASSERT_TRUE(Managers::Run->CurrentRoomStartTime);
  }

  bool isStranger = false;  // to whom the people and bosses of a run still have to introduce themselves

  static RunSetupController& Made() { return *Managers::Run->RunSetup; }
  static FloorGenerator& Floor() { return *Managers::Floor->FloorGenerator; }
  static bool IsUseOffered() {
    return Ui().GetSceneView(LuiViewType::Hud).Owner().ChildAt("safe/inputs/use")->IsActive();
  }
  void Stand(engine::Vec2 place) {
    Managers::Player->SetPlayerPosition(place);
    Run(0.2);
  }
  void Use(const engine::SceneObject& thing) {
    Stand(thing.Position() + engine::Vec2{0, -0.9f});
    CurrentPlayer()->UseInteract();
  }
};

}  // namespace game
