#pragma once

#include <string>

#include "engine/animation/clip.h"
#include "engine/sound/sound.h"
#include "game/core/engine_types.h"

namespace game {

// A way back into the fight for a player who fell.
class RunReviveConfig {
 public:
  AUTHORED(engine::None, _id, _priority, _activatesAutomatically, _regeneratedHealthPercentage, _usageAmount,
           _extraFxReference, _soundReference, _afterSoundReference)

  const std::string& Id() const { return _id; }
  int Priority() const { return _priority; }  // the highest goes first
  bool ActivatesAutomatically() const { return _activatesAutomatically; }
  int RegeneratedHealthPercentage() const { return _regeneratedHealthPercentage; }
  void SetRegeneratedHealthPercentage(int percentage) { _regeneratedHealthPercentage = percentage; }
  int UsageAmount() const { return _usageAmount; }  // in one run
  const Ref<engine::AnimationClip>& ExtraFx() const { return _extraFxReference; }
  const Ref<engine::SoundEvent>& Sound() const { return _soundReference; }
  const Ref<engine::SoundEvent>& AfterSound() const { return _afterSoundReference; }

  friend bool operator==(const RunReviveConfig& a, const RunReviveConfig& b) { return a._id == b._id; }

 private:
  std::string _id;
  int _priority = 0;
  bool _activatesAutomatically = false;  // else the player is asked
  int _regeneratedHealthPercentage = 0;
  int _usageAmount = 0;
  Ref<engine::AnimationClip> _extraFxReference;
  Ref<engine::SoundEvent> _soundReference, _afterSoundReference;
};

}  // namespace game
