#include "game/core/scenes/scene_load_manager.h"

#include <algorithm>

#include "engine/crash_log.h"
#include "engine/log.h"
#include "engine/template.h"
#include "engine/world.h"
#include "game/core/collections.h"
#include "game/core/managers.h"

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

bool SceneLoadManager::IsLoading(const std::string& sceneName) const {
  bool isLoading = Contains(_loading, sceneName);
  if (isLoading) Log::Warning("the scene is being loaded already", sceneName);
  return isLoading;
}

void SceneLoadManager::LoadSceneAsync(const std::string& sceneName, bool toggleBlackOverlay) {
  if (IsLoading(sceneName)) return;
  if (toggleBlackOverlay) ShowBlackOverlay(true);
  BeginLoad(sceneName);
}

void SceneLoadManager::ShowBlackOverlayThenLoadScene(const std::string& sceneName, float delay,
                                                     std::function<void()> onSceneLoaded) {
  if (IsLoading(sceneName) || Contains(_waiting, sceneName, &WaitingRequest::Scene)) return;
  _waiting.push_back({sceneName, std::move(onSceneLoaded), {}});
  auto wait = StartRoutine(FadeThenLoad(sceneName, delay));
  _waiting.back().Wait = wait;
}

Routine SceneLoadManager::FadeThenLoad(std::string sceneName, float delay) {
  if (delay > 0) co_await Seconds(delay);
  ShowBlackOverlay(false);
  co_await RealSeconds(FadeDuration);
  BeginLoad(sceneName);
}

void SceneLoadManager::BeginLoad(const std::string& sceneName) {
  _loading.push_back(sceneName);
  World::Current().LoadScene(sceneName);
  auto waiting = std::ranges::find(_waiting, sceneName, &WaitingRequest::Scene);
  if (waiting == _waiting.end()) return;
  auto served = std::move(*waiting);
  _waiting.erase(waiting);
  StopRoutine(served.Wait);
  if (served.OnSceneLoaded) served.OnSceneLoaded();
}

void SceneLoadManager::OnSceneLoaded(const std::string& scene) {
  std::erase(_loading, scene);
  CrashLog::SetKey("Current scene", scene);
  SceneLoadedCallbacks.Invoke(scene);
}

void SceneLoadManager::OnSceneUnloaded(const std::string& scene) {
  SceneUnloadedCallbacks.Invoke(scene);
  if (scene == "Hub") HubUnloadedCallbacks.Invoke();
}

}  // namespace game
