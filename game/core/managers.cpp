#include "game/core/managers.h"

#include "engine/template.h"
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

// On the object that carries the services. Every scene in which the game can begin brings them along, and
// only the first ones come to life.
class LastingManagers : public engine::Component {
 public:
  AUTHORED(engine::Component)
  void OnCreated() override {
    static engine::Ref<LastingManagers> first;
    if (!first) {
      first = this;
    } else {
      Owner().SetActive(false);
      engine::Destroy(Owner());
    }
  }
};
REGISTER_TYPE(LastingManagers);

void Managers::FollowSceneChanges() {
  static SceneSlots slots;
  engine::World::Current().SceneUnloaded += {&slots, &SceneSlots::Empty};
}

}  // namespace game
