#pragma once

#include <string>

#include "engine/sound/sound.h"

namespace game {

// A character that the player can be, with its level and equipment.
class CharacterProgressionController {
 public:
  virtual ~CharacterProgressionController() = default;
  virtual const std::string& SoundBank() const = 0;
  virtual engine::Ref<engine::SoundEvent> CriticalHitSound() const = 0;
};

}  // namespace game
