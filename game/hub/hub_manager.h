#pragma once

#include <functional>

#include "engine/component.h"
#include "engine/physics/collider.h"
#include "game/core/engine_types.h"

namespace game {

class CutsceneConfig;
class UnlockableMechanicConfig;

// The place between two runs: what greets the player there, and in which light.
class HubManager : public engine::Component {
 public:
  AUTHORED(engine::Component, _enterPortalCutscene, _exitPortalCutscene, _cameraConfiner, _nightDayUnlocker,
           _dayLight, _nightLight)

  void InitializeHub();
  virtual void PlayEnterPortalCutscene(std::function<void()> onPortalEntered);

  void OnCreated() override;
  void OnStarted() override { InitializeHub(); }

 private:
  Ref<CutsceneConfig> _enterPortalCutscene, _exitPortalCutscene;
  Ref<engine::Collider> _cameraConfiner;
  Ref<UnlockableMechanicConfig> _nightDayUnlocker;
  Ref<engine::SceneObject> _dayLight, _nightLight;

  bool IsNight() const;
  bool BeginForcedRun();
  void Greet();
  void FadeIn();
};

}  // namespace game
