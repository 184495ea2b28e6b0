#pragma once

#include <memory>

namespace game {

class CharacterProgressionController;

// The characters that the player can be.
class GuildController {
 public:
  virtual ~GuildController() = default;
  virtual std::shared_ptr<CharacterProgressionController> CurrentCharacter() const = 0;
};

}  // namespace game
