#pragma once

#include "engine/assets.h"

namespace game {

// A scene with actors.
class CutsceneConfig : public engine::Asset {
 public:
  virtual bool PlayCutsceneMusic() const = 0;  // it brings its own
};

}  // namespace game
