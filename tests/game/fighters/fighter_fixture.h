#pragma once

#include "engine/animation/animator.h"
#include "engine/physics/physics.h"
#include "game/fighters/feedback/fx_manager.h"
#include "game/fighters/fighter_entity.h"
#include "tests/game/core/game_fixture.h"

namespace game {

// Fighters of flesh alone: what else a test needs, it gives them as further fields and children of the
// template.
class FighterTest : public GameTest {
 protected:
  FighterTest() {
    assets.AddFolder("content");
    Add<FxManager>();  // which shows nothing without pools
  }

  // `more` are further members of the template's record, such as R"("children": [...])".
  FighterEntity& AddFighter(FighterTeam team, Vec2 position = {}, const std::string& more = "") {
    std::string key = "TestFighter" + std::to_string(++_fighters);
    assets.AddJson(key + ".json", "{\"" + key + R"(": {"components": [{"type": "FighterEntity", "Team": )" +
                                      std::to_string(static_cast<int>(team)) +
                                      R"(}, {"type": "FighterDirectionHandler"}])" +
                                      (more.empty() ? "" : ", " + more) + "}}");
    return *world.Instantiate(*assets.Load<engine::SceneObject>(key), position).Find<FighterEntity>();
  }

  engine::Physics physics;
  engine::Animation animation;

 private:
  int _fighters = 0;
};

}  // namespace game
