#pragma once

#include <functional>
#include <map>
#include <string>
#include <vector>

#include "engine/component.h"
#include "engine/sound/sound.h"
#include "game/core/engine_types.h"

namespace engine {
class ParticleSystem;
}

namespace game {

// What the clips of any object can call. Sounds are named by their keys.
class GenericAnimationEventsHandler : public engine::Component {
 public:
  AUTHORED(engine::Component)
  OPERATIONS(Component, SendEvent, PlayMediumScreenShake, PlaySound, StartSoundEvent, StopSoundEvent,
             DestroySelf, PlayParticleSystem, StopParticleSystem)

  void SendEvent(const std::string& name);  // to whoever set a handler for it
  void SetEventHandler(const std::string& name, std::function<void()> handler) {
    _eventHandlers[name] = std::move(handler);
  }
  void RemoveEventHandler(const std::string& name) { _eventHandlers.erase(name); }

  void PlayMediumScreenShake();
  void PlaySound(const std::string& sound);
  virtual void StartSoundEvent(const std::string& sound);  // until it is stopped, or started again
  void StopSoundEvent(const std::string& sound);
  void DestroySelf();
  void PlayParticleSystem(int index);  // of all that stand here and below
  void StopParticleSystem(int index);

  void OnCreated() override;
  void OnDisabled() override;
  void OnDestroyed() override { StopSounds(); }

 protected:
  void StopSounds();

 private:
  std::map<std::string, std::function<void()>> _eventHandlers;
  std::map<std::string, Ref<engine::SoundInstance>> _soundEvents;
  std::vector<Ref<engine::ParticleSystem>> _particleSystems;
};

}  // namespace game
