#pragma once

#include "engine/sound/sound.h"
#include "game/floors/interactables/action_button_interactable.h"

namespace game {

// Heals whoever drinks from it, once. It can be heard until then.
class Fountain : public SingleUseActionButtonInteractable {
 public:
  AUTHORED(SingleUseActionButtonInteractable, _loopSound)

  void Initialize() override;
  void OnInteractedWith() override;

  void OnStarted() override { Initialize(); }
  void OnDestroyed() override { FallSilent(); }

 private:
  Ref<engine::SoundEvent> _loopSound;
  Ref<engine::SoundInstance> _loopSoundInstance;

  Routine HealPlayer();
  void FallSilent();
};

}  // namespace game
