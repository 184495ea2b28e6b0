#pragma once

#include <vector>

#include "game/fighters/fighter_entity.h"
#include "game/floors/floor_generator.h"
#include "game/floors/floor_manager.h"
#include "game/player/player_entity.h"
#include "game/player/player_manager.h"
#include "game/run/run_biomes_pool_config.h"
#include "game/run/run_blueprint_config.h"
#include "game/run/run_components_config.h"
#include "game/run/run_manager.h"
#include "game/run/run_setup.h"
#include "game/run/run_specific_config.h"
#include "tests/game/ui/screens_fixture.h"

namespace game {

// The running game in the first room of a run, which waits for nothing but the player.
class RoomTest : public ScreensTest {
 protected:
  RoomTest() {
    auto& assets = engine::Assets::Current();
    RunComponentsConfig components(assets.Load<RunBlueprintConfig>("OneArea"),
                                   assets.Load<RunSpecificConfig>("Chapter1Run"),
                                   assets.Load<ARunBiomesPoolConfig>("Chapter1Places"));
    EXPECT_TRUE(Managers::Run->StartRun(components, {.Seed = 7, .SkipEnterPortalCutscene = true}));
    EXPECT_TRUE(Await([] { return Managers::Run->CurrentRoomStartTime.has_value(); }, 10));
  }

  template <class Condition>
  bool Await(const Condition& holds, double seconds) {
    for (double end = engine::GameClock.realNow + seconds; engine::GameClock.realNow < end; Run(1 / 60.0))
      if (holds()) return true;
    return holds();
  }

  static FloorGenerator& Floor() { return *Managers::Floor->FloorGenerator; }
  static PlayerEntity& Hero() { return *CurrentPlayer(); }
  static FighterEntity& Fighter() { return *CurrentPlayerFighter(); }
  static bool IsUseOffered() {
    return Ui().GetSceneView(LuiViewType::Hud).Owner().ChildAt("safe/inputs/use")->IsActive();
  }
  void Walk(engine::Vec2 place) {  // at once
    Managers::Player->SetPlayerPosition(place);
    Run(0.05);
  }
};

}  // namespace game
