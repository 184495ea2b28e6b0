#pragma once

#include <vector>

#include "engine/ui/image.h"
#include "game/core/engine_types.h"
#include "game/core/terms/rarity.h"

namespace game {

// Tells a rarity by one to five dots on the image beside it, so that nobody needs to tell its colour.
class RarityPips : public engine::Component {
 public:
  AUTHORED(engine::Component, _sprites)
  void Show(RarityBaseEnum rarity);

 private:
  std::vector<Ref<engine::Sprite>> _sprites;  // from the most common rarity up
};

}  // namespace game
