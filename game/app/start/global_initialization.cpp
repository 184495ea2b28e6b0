#include "game/app/start/global_initialization.h"

#include "engine/random.h"
#include "engine/template.h"
#include "game/core/chance/deterministic_random.h"
#include "game/core/managers.h"
#include "game/core/scenes/scene_load_manager.h"

namespace game {

using namespace engine;

REGISTER_TYPE(GlobalInitialization);

void GlobalInitialization::OnCreated() {
  constexpr int Seeds = 100'000;
  using enum DeterministicRandomBaseType;
  for (auto stream : {Generation, Loots, Events, Other})
    DeterministicRandom::Initialize(stream, Random::Range(0, Seeds));
}

void GlobalInitialization::OnStarted() { StartRoutine(LoadIntro()); }

Routine GlobalInitialization::LoadIntro() {
  co_await NextFrame();
  Managers::SceneLoad->LoadSceneAsync("GameIntro", false);
}

}  // namespace game
