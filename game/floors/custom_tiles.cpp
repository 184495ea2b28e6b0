#include "game/floors/custom_tiles.h"

#include "engine/template.h"
#include "game/core/chance/random_picks.h"

namespace game {

using namespace engine;

REGISTER_TYPE(WeightedAlwaysRandomTile);
REGISTER_TYPE(PrefabTile);
REGISTER_TYPE(InvisibleSpriteOnRuntimeRuleTile);

void WeightedAlwaysRandomTile::GetData(const TileMapRenderer&, int, int, TileData& data) const {
  if (Sprites.empty()) return;
  auto chosen = RandomElementByWeight(Sprites, [](const auto& sprite) { return sprite.Weight; });
  data.Sprite = chosen.Sprite;
  if (chosen.CanBeRotated) data.QuarterTurns = RandomRange(0, 4);
}

void PrefabTile::GetData(const TileMapRenderer& map, int x, int y, TileData& data) const {
  Tile::GetData(map, x, y, data);
  data.Sprite = nullptr;
}

bool InvisibleSpriteOnRuntimeRuleTile::Matches(char condition, bool isSame) const {
  if (condition == TRUE_IF_IN_EDITOR) return false;
  return condition == TRUE_IF_IN_GAME || RuleTile::Matches(condition, isSame);
}

}  // namespace game
