#pragma once

#include <string>
#include <vector>

#include "engine/assets.h"

namespace game {

// A family of enemies.
class EnemyArchetype : public engine::Asset {
 public:
  virtual std::vector<std::string> SoundBanks() const = 0;  // one for each variant; may be blank
};

}  // namespace game
