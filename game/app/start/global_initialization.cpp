#include "game/app/start/global_initialization.h"

#include <array>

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
  std::array<int, DeterministicRandom::All.size()> seeds;
  for (int& seed : seeds)
    seed = Random::Range(0, Seeds);  // all first: each stream turns the global dice, too
  for (size_t i = 0; i < seeds.size(); ++i) DeterministicRandom::All[i]->Initialize(seeds[i]);
}

void GlobalInitialization::OnStarted() { StartRoutine(LoadIntro()); }

Routine GlobalInitialization::LoadIntro() {
  co_await NextFrame();
  Managers::SceneLoad->LoadSceneAsync("GameIntro", false);
}

}  // namespace game
