#include "game/core/managers.h"

#include "engine/world.h"

namespace game {

namespace {
struct SceneSlots : engine::Object {
  void Empty(const std::string&) {
    Managers::Hub = {};
    Managers::Fighters = {};
    Managers::Floor = {};
    Managers::Cameras = {};
    Managers::Cutscenes = {};
    Managers::Fanarts = {};
  }
};
}  // namespace

void Managers::FollowSceneChanges() {
  static SceneSlots slots;
  engine::World::Current().SceneUnloaded += {&slots, &SceneSlots::Empty};
}

}  // namespace game
