#pragma once

#include <string>

namespace game {

// A character that the player can be, with its level and equipment.
class CharacterProgressionController {
 public:
  virtual ~CharacterProgressionController() = default;
  virtual const std::string& SoundBank() const = 0;
};

}  // namespace game
