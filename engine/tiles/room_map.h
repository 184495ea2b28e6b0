#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/assets.h"

namespace engine {

enum class TileKind : uint8_t { Nothing, Floor, Hole, Wall };

// A room as text: the file content/floors/cellars/Cellar.room is the asset "Cellar". First the legend, one
// sign a line with its kind and the names of its markers; then, after an empty line, the map as seen from
// above.
//
//   #  wall
//   .  floor
//   ~  hole
//   D  wall door
//   s  floor spawn
//
//   ###D###
//   #..s..#
//   #.~~~.#
//   #######
//
// A space is nothing. One tile is one unit; the first tile of the last line covers (0, 0) to (1, 1).
class RoomMap : public Asset {
 public:
  struct Marker {
    std::string Name;
    Vec2 Position;  // the middle of its tile
  };

  static std::unique_ptr<RoomMap> Parse(std::string_view text);

  int Width() const { return _width; }
  int Height() const { return _height; }
  TileKind At(int x, int y) const {  // nothing outside
    return x < 0 || y < 0 || x >= _width || y >= _height ? TileKind::Nothing : _tiles[y * _width + x];
  }
  const std::vector<Marker>& Markers() const { return _markers; }  // in reading order
  std::vector<Vec2> MarkersNamed(std::string_view name) const;

  // The tiles of some kinds: as few rectangles, and as the closed lines around them, which run
  // counter-clockwise around what is filled and clockwise around gaps in it.
  std::vector<Rect> Areas(const std::vector<TileKind>& kinds) const;
  std::vector<std::vector<Vec2>> Outlines(const std::vector<TileKind>& kinds) const;

 private:
  int _width = 0, _height = 0;
  std::vector<TileKind> _tiles;
  std::vector<Marker> _markers;
};

}  // namespace engine
