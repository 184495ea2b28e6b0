#include "game/fighters/generic_animation_events_handler.h"

#include "engine/drawing/particle_system.h"
#include "engine/template.h"
#include "engine/world.h"
#include "game/core/managers.h"
#include "game/fighters/feedback/fx_manager.h"

namespace game {

using namespace engine;

REGISTER_TYPE(GenericAnimationEventsHandler);

void GenericAnimationEventsHandler::OnCreated() {
  for (auto* particles : Owner().FindAll<ParticleSystem>()) _particleSystems.push_back(particles);
}

// What comes from a pool is switched off, not destroyed: its loops would sound for ever.
void GenericAnimationEventsHandler::OnDisabled() {
  std::erase_if(_soundEvents, [](const auto& entry) {
    const auto& instance = entry.second;
    if (!instance || !instance->Event().IsLooping()) return false;
    instance->LetGo();
    return true;
  });
}

void GenericAnimationEventsHandler::SendEvent(const std::string& name) {
  auto found = _eventHandlers.find(name);
  if (found == _eventHandlers.end()) return;
  auto handler = found->second;  // it may remove itself
  handler();
}

void GenericAnimationEventsHandler::PlayMediumScreenShake() {
  Managers::Fx->FreezeFramesThenScreenShake(FreezeFrameType::None, ScreenShakeType::Medium);
}

void GenericAnimationEventsHandler::PlaySound(const std::string& sound) {
  Sound::PlayOnce(Assets::Current().Load<SoundEvent>(sound));
}

void GenericAnimationEventsHandler::StartSoundEvent(const std::string& sound) {
  if (!Sound::Exists()) return;
  Ref<SoundInstance>& instance = _soundEvents[sound];
  if (instance) instance->LetGo();
  instance = Sound::Current().Create(Assets::Current().Load<SoundEvent>(sound));
  if (instance) instance->Start();
}

void GenericAnimationEventsHandler::StopSoundEvent(const std::string& sound) {
  auto found = _soundEvents.find(sound);
  if (found == _soundEvents.end()) return;
  if (auto instance = found->second) {
    instance->Stop();
    instance->Release();
  }
  _soundEvents.erase(found);
}

void GenericAnimationEventsHandler::StopSounds() {
  while (!_soundEvents.empty()) StopSoundEvent(std::string(_soundEvents.rbegin()->first));
}

void GenericAnimationEventsHandler::DestroySelf() { Destroy(Owner()); }

void GenericAnimationEventsHandler::PlayParticleSystem(int index) {
  if (index >= 0 && index < static_cast<int>(_particleSystems.size()))
    _particleSystems[static_cast<size_t>(index)]->Play();
}

void GenericAnimationEventsHandler::StopParticleSystem(int index) {
  if (index >= 0 && index < static_cast<int>(_particleSystems.size()))
    _particleSystems[static_cast<size_t>(index)]->Stop();
}

}  // namespace game
