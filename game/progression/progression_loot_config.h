#pragma once

#include <string>
#include <vector>

#include "engine/assets.h"

namespace game {

struct GeneratedLoot {
  std::string ItemId;
  int Amount = 0;
};

// What can be found somewhere, by chance.
class ProgressionLootConfig : public engine::Asset {
 public:
  virtual std::vector<GeneratedLoot> GenerateLoots(int ascensionLevel) const = 0;
};

}  // namespace game
