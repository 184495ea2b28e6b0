#pragma once

#include <array>
#include <functional>
#include <map>
#include <memory>
#include <vector>

#include "engine/tiles/tile.h"

namespace engine {

// Five pictures from which a tile is sewn for every neighbourhood: each of its quarters is cut out of the one
// that fits the three neighbours at its corner. What is missing looks as inside.
struct Patches {
  AUTHORED(None, Inside, Alone, Column, Row, Crossing)
  std::vector<Ref<Sprite>> Inside;  // the same tile all around; which of them is a matter of the place
  Ref<Sprite> Alone;                // none at the sides: outer corners
  Ref<Sprite> Column;               // above and below only: edges on the left and right
  Ref<Sprite> Row;                  // on the left and right only: edges above and below
  Ref<Sprite> Crossing;             // at all sides, but not between them: inner corners
};

// A tile with edges and corners towards all others.
class PatchworkTile : public Tile {
 public:
  AUTHORED(Tile, Patches)
  engine::Patches Patches;

  void GetData(const TileMapRenderer& map, int x, int y, TileData& data) const override;

 protected:
  // Asked for the neighbours to the right and above, or -1 for those to the left and below.
  using IsSame = std::function<bool(int right, int up)>;
  Ref<Sprite> Sew(const engine::Patches& patches, int x, int y, const IsSame& isSame) const;

 private:
  using Quarters = std::array<const Sprite*, 4>;
  mutable std::map<Quarters, std::unique_ptr<Sprite>> _sewn;
};

// A wall as one sees it from above and in front. Around whatever is no wall runs its top, and
// its front stands where the room lies before it; everything behind is rock. Its patches are those of the
// top.
class WallTile : public PatchworkTile {
 public:
  AUTHORED(PatchworkTile, Front, Rock, TopWidth)
  engine::Patches Front;  // edges above where nothing stands behind it
  std::vector<Ref<Sprite>> Rock;
  int TopWidth = 1;  // to the left and right of a room; above and below it is one tile

  void GetData(const TileMapRenderer& map, int x, int y, TileData& data) const override;

 private:
  enum class Part { None, Front, Top, Rock };
  Part PartAt(const TileMapRenderer& map, int x, int y) const;
  bool IsFront(const TileMapRenderer& map, int x, int y) const;
};

}  // namespace engine
