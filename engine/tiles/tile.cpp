/*
 * Decides which sprite and object a tile gives to a place of the map. Tile picks among its own
 * sprites by the coordinates; RuleTile does the same first, then replaces the sprite with one from
 * the first rule that fits. OnLoaded checks the shape and signs of the rules, which GetData relies
 * on when it indexes them.
 */
#include "engine/tiles/tile.h"

#include <fmt/format.h>

#include "engine/drawing/sprite.h"
#include "engine/template.h"
#include "engine/tiles/tile_map_renderer.h"

namespace engine {

REGISTER_TYPE(Tile);
REGISTER_TYPE(RuleTile);

Ref<Sprite> Tile::PickSprite(const std::vector<Ref<engine::Sprite>>& sprites, int x, int y) {
  if (sprites.empty()) return {};
  // Unsigned arithmetic wraps, so negative coordinates work too, and a place keeps its sprite when
  // the map is refreshed.
  uint32_t mixed = (uint32_t(x) * 0x9E3779B1u) ^ (uint32_t(y) * 0x85EBCA77u);  // looks thrown, and never is
  mixed = (mixed ^ mixed >> 15) * 0x2C1B3C6Du;
  return sprites[(mixed >> 16) % sprites.size()];
}

void Tile::GetData(const TileMapRenderer&, int x, int y, TileData& data) const {
  data.Sprite = PickSprite(Sprites, x, y);
  data.Object = Object;
}

namespace {
constexpr int Signs = 9, Middle = 4;  // of a rule; the middle one is the tile itself
}

void RuleTile::OnLoaded() {
  for (const auto& rule : Rules) {
    if (rule.Around.size() != 3 ||
        std::any_of(rule.Around.begin(), rule.Around.end(), [](const auto& row) { return row.size() != 3; }))
      throw ContentError("the neighbours of a rule are three rows of three signs");
    for (int i = 0; i < Signs; ++i)
      if (i != Middle) Matches(rule.Around[i / 3][i % 3], false);  // else a wrong sign is found only in play
  }
}

// An override has to throw for signs it doesn't know, since OnLoaded finds wrong ones by that
// alone.
bool RuleTile::Matches(char condition, bool isSame) const {
  switch (condition) {
    case '?':
      return true;
    case '#':
      return isSame;
    case '.':
      return !isSame;
    default:
      throw ContentError(fmt::format("no neighbour is '{}'", condition));
  }
}

void RuleTile::GetData(const TileMapRenderer& map, int x, int y, TileData& data) const {
  Tile::GetData(map, x, y, data);
  for (const auto& rule : Rules) {
    bool fits = true;
    // Signs count from the upper left and y grows upwards: 0 asks (x - 1, y + 1), 5 asks (x + 1,
    // y).
    for (int i = 0; i < Signs && fits; ++i)
      if (i != Middle)
        fits = Matches(rule.Around[i / 3][i % 3], map.TileAt(x + i % 3 - 1, y + 1 - i / 3) == this);
    if (!fits) continue;
    data.Sprite = PickSprite(rule.Sprites, x, y);
    return;
  }
}

}  // namespace engine
