#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/component.h"
#include "engine/event.h"

namespace game {

// Moves the game from scene to scene. Requests are served in order; one for a scene that is on its way
// already is dropped, so that pressing twice builds a room once. One that is to be served at once takes the
// place of one that waits.
class SceneLoadManager : public engine::Component {
 public:
  AUTHORED(engine::Component)

  engine::SafeAction<const std::string&> SceneLoadedCallbacks, SceneUnloadedCallbacks;  // with its name
  engine::SafeAction<> HubUnloadedCallbacks;

  // Whoever runs the new scene takes the overlay away.
  void LoadSceneAsync(const std::string& sceneName, bool toggleBlackOverlay);
  // Fades out first. The callback comes when the load begins, before the new scene exists.
  void ShowBlackOverlayThenLoadScene(const std::string& sceneName, float delay,
                                     std::function<void()> onSceneLoaded = {});

  void OnCreated() override;

 private:
  struct WaitingRequest {
    std::string Scene;
    std::function<void()> OnSceneLoaded;
    engine::RoutineHandle Wait;
  };
  std::vector<std::string> _loading;
  std::vector<WaitingRequest> _waiting;

  bool IsLoading(const std::string& sceneName) const;
  void BeginLoad(const std::string& sceneName);
  void ShowBlackOverlay(bool instant);
  engine::Routine FadeThenLoad(std::string sceneName, float delay);
  void OnSceneLoaded(const std::string& scene);
  void OnSceneUnloaded(const std::string& scene);
  void OnSceneFailed(const std::string& scene, const std::string& reason);
};

}  // namespace game
