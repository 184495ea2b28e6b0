#pragma once

#include "engine/component.h"
#include "game/core/engine_types.h"

namespace game {

class CharacterProgressionConfig;

// The screen that tells all about a character of the guild.
class CharacterDetailsUiHandler : public engine::Component {
 public:
  virtual void Initialize(const Ref<CharacterProgressionConfig>& character) = 0;
};

}  // namespace game
