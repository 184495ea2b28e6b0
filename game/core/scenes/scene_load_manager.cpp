#include "game/core/scenes/scene_load_manager.h"

#include <algorithm>

#include "engine/crash_log.h"
#include "engine/log.h"
#include "engine/template.h"
#include "engine/world.h"
#include "game/core/managers.h"
#include "game/progression/progression_manager.h"
#include "game/ui/framework/global_ui_manager.h"

namespace game {

using namespace engine;

REGISTER_TYPE(SceneLoadManager);

namespace {
constexpr float FadeDuration = 0.5f;
}

void SceneLoadManager::OnCreated() {
  Managers::SceneLoad = this;
  auto& world = World::Current();
  world.SceneLoaded += {this, &SceneLoadManager::OnSceneLoaded};
  world.SceneUnloaded += {this, &SceneLoadManager::OnSceneUnloaded};
  world.SceneFailed += {this, &SceneLoadManager::OnSceneFailed};
}

bool SceneLoadManager::Accept(const std::string& sceneName) {
  if (std::ranges::count(_pending, sceneName)) {
    Log::Warning("the scene is being loaded already", sceneName);
    return false;
  }
  _pending.push_back(sceneName);
  return true;
}

void SceneLoadManager::ShowBlackOverlay(bool instant) {
  if (!Managers::GlobalUi) return;
  Guarded(this, "the black overlay", [=] { Managers::GlobalUi->ToggleBlackOverlay(true, instant); });
}

void SceneLoadManager::LoadSceneAsync(const std::string& sceneName, bool toggleBlackOverlay) {
  if (!Accept(sceneName)) return;
  if (toggleBlackOverlay) ShowBlackOverlay(true);
  World::Current().LoadScene(sceneName);
}

void SceneLoadManager::ShowBlackOverlayThenLoadScene(const std::string& sceneName, float delay,
                                                     std::function<void()> onSceneLoaded) {
  if (Accept(sceneName)) StartRoutine(FadeThenLoad(sceneName, delay, std::move(onSceneLoaded)));
}

Routine SceneLoadManager::FadeThenLoad(std::string sceneName, float delay,
                                       std::function<void()> onSceneLoaded) {
  co_await Seconds(delay);
  ShowBlackOverlay(false);
  co_await RealSeconds(FadeDuration);
  World::Current().LoadScene(sceneName);
  if (onSceneLoaded) onSceneLoaded();
}

void SceneLoadManager::OnSceneLoaded(const std::string& scene) {
  std::erase(_pending, scene);
  CrashLog::SetKey("Current scene", scene);
  SceneLoadedCallbacks.Invoke(scene);
}

void SceneLoadManager::OnSceneUnloaded(const std::string& scene) {
  SceneUnloadedCallbacks.Invoke(scene);
  if (scene == "Hub") HubUnloadedCallbacks.Invoke();
}

// The old scene goes on behind the overlay, so the player must get somewhere.
void SceneLoadManager::OnSceneFailed(const std::string& scene, const std::string&) {
  std::erase(_pending, scene);
  bool hasProgress = Managers::Progression && Managers::Progression->Inventory;
  std::string home = hasProgress ? "Hub" : "StartScreen";
  if (scene != home)
    LoadSceneAsync(home, true);
  else if (Managers::GlobalUi)
    Managers::GlobalUi->ToggleBlackOverlay(false, true);
}

}  // namespace game
