/*
 * Chooses a tile's sprite by its neighbours. GetData tells Sew, through a function, which
 * neighbours count as the same, and Sew picks a patch for each quarter. A WallTile first asks
 * PartAt whether a place is front, top or rock, and sews all but rock.
 */
#include "engine/tiles/patchwork_tile.h"

#include "engine/drawing/sprite.h"
#include "engine/template.h"
#include "engine/tiles/tile_map_renderer.h"

namespace engine {

REGISTER_TYPE(PatchworkTile);
REGISTER_TYPE(WallTile);

Ref<Sprite> PatchworkTile::Sew(const engine::Patches& patches, int x, int y, const IsSame& isSame) const {
  Ref<Sprite> inside = PickSprite(patches.Inside, x, y);
  if (!inside) return inside;
  // The upper left quarter asks (-1, 0), (0, 1) and (-1, 1): with the same tile on the left but
  // not above, it comes from Row.
  auto quarter = [&](int right, int up) {
    bool isBeside = isSame(right, 0), isAbove = isSame(0, up);
    const Ref<Sprite>& wanted = isBeside && isAbove ? (isSame(right, up) ? inside : patches.Crossing)
                                : isBeside          ? patches.Row
                                : isAbove           ? patches.Column
                                                    : patches.Alone;
    return wanted ? wanted.Get() : inside.Get();
  };
  Quarters quarters{quarter(-1, 1), quarter(1, 1), quarter(-1, -1), quarter(1, -1)};
  // Each combination of four is sewn once and stays owned by _sewn, so the sprite lives as long as
  // this tile.
  auto [entry, isNew] = _sewn.try_emplace(quarters);
  if (isNew) entry->second = inside->SewnFrom(quarters);
  return entry->second.get();
}

void PatchworkTile::GetData(const TileMapRenderer& map, int x, int y, TileData& data) const {
  Tile::GetData(map, x, y, data);
  data.Sprite = Sew(Patches, x, y, [&](int right, int up) { return map.TileAt(x + right, y + up) == this; });
}

bool WallTile::IsFront(const TileMapRenderer& map, int x, int y) const {
  return map.TileAt(x, y) == this && map.TileAt(x, y - 1) != this;
}

WallTile::Part WallTile::PartAt(const TileMapRenderer& map, int x, int y) const {
  if (map.TileAt(x, y) != this) return Part::None;
  if (IsFront(map, x, y)) return Part::Front;
  // A front counts like open space here. With a wide floor at y 0 and wall from 1 up, 1 is front,
  // 2 is top only because of the front below it, and 3 is rock.
  for (int up : {-1, 0, 1})
    for (int right = -TopWidth; right <= TopWidth; ++right)
      if (map.TileAt(x + right, y + up) != this || IsFront(map, x + right, y + up)) return Part::Top;
  return Part::Rock;
}

void WallTile::GetData(const TileMapRenderer& map, int x, int y, TileData& data) const {
  Tile::GetData(map, x, y, data);
  Part part = PartAt(map, x, y);
  if (part == Part::Rock) {
    data.Sprite = PickSprite(Rock, x, y);
  } else if (part == Part::Front) {
    // Below always counts as the same, so a front has no edge at its foot.
    data.Sprite =
        Sew(Front, x, y, [&](int right, int up) { return up < 0 || map.TileAt(x + right, y + up) == this; });
  } else {
    data.Sprite =
        Sew(Patches, x, y, [&](int right, int up) { return PartAt(map, x + right, y + up) == Part::Top; });
  }
}

}  // namespace engine
