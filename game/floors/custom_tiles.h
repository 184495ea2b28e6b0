#pragma once

#include <vector>

#include "engine/drawing/sprite.h"
#include "engine/tiles/tile.h"
#include "game/core/engine_types.h"

namespace game {

struct WeightedSprite {
  AUTHORED(engine::None, Sprite, Weight, CanBeRotated)
  Ref<engine::Sprite> Sprite;
  int Weight = 1;
  bool CanBeRotated = false;
};

// Looks different each time the map is laid anew.
class WeightedAlwaysRandomTile : public engine::Tile {
 public:
  AUTHORED(engine::Asset, Sprites)
  std::vector<WeightedSprite> Sprites;
  void GetData(const engine::TileMapRenderer& map, int x, int y, engine::TileData& data) const override;
};

// Puts an object there, and shows nothing itself.
class PrefabTile : public engine::Tile {
 public:
  AUTHORED(engine::Tile)
  void GetData(const engine::TileMapRenderer& map, int x, int y, engine::TileData& data) const override;
};

// Its rules may ask, beside their neighbours, whether the game is being played. It always is.
class InvisibleSpriteOnRuntimeRuleTile : public engine::RuleTile {
 public:
  static constexpr char TRUE_IF_IN_EDITOR = '3', TRUE_IF_IN_GAME = '4';
  AUTHORED(engine::RuleTile)
  bool Matches(char condition, bool isSame) const override;
};

}  // namespace game
