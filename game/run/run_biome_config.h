#pragma once

#include <string>
#include <vector>

#include "engine/assets.h"

namespace game {

// A region that a run leads through.
class RunBiomeConfig : public engine::Asset {
 public:
  virtual std::string BiomeName() const = 0;  // in the player's language
  virtual const std::vector<std::string>& SoundBanks() const = 0;
};

}  // namespace game
