/*
 * Turns the text of a room into a grid of tile kinds with markers, and that grid into shapes.
 * Parse reads the legend first, because that also consumes the empty line before the map, and each
 * sign of the map is then looked up in it. Areas and Outlines work on the finished grid through
 * At, which answers for places outside as well.
 */
#include "engine/tiles/room_map.h"

#include <fmt/format.h>

#include <algorithm>
#include <map>
#include <sstream>

#include "engine/template.h"

namespace engine {

namespace {
struct Sign {
  TileKind kind = TileKind::Nothing;
  std::vector<std::string> markers;
};

TileKind KindNamed(const std::string& name) {
  if (name == "nothing") return TileKind::Nothing;
  if (name == "floor") return TileKind::Floor;
  if (name == "hole") return TileKind::Hole;
  if (name == "wall") return TileKind::Wall;
  throw ContentError(fmt::format("'{}' is none of nothing, floor, hole, wall", name));
}

std::map<char, Sign> ReadLegend(std::istream& text) {
  // The space is in the legend from the start, so a file that defines it again fails as a
  // duplicate.
  std::map<char, Sign> legend{{' ', {}}};
  for (std::string line; std::getline(text, line) && !line.empty();) {
    std::istringstream words(line.substr(1));
    std::string kind, marker;
    words >> kind;
    Sign sign{KindNamed(kind), {}};
    while (words >> marker) sign.markers.push_back(marker);
    if (!legend.emplace(line[0], sign).second)
      throw ContentError(fmt::format("the legend has '{}' twice", line[0]));
  }
  return legend;
}

void ReadRoom(Assets& assets, const std::string& file, const std::string& text) {
  auto key = std::filesystem::path(file).stem().string();
  assets.Add(key, file, [text] { return RoomMap::Parse(text); });
}
const Assets::Extension rooms(".room", &ReadRoom);
}  // namespace

std::unique_ptr<RoomMap> RoomMap::Parse(std::string_view text) {
  std::istringstream stream{std::string(text)};
  auto legend = ReadLegend(stream);
  std::vector<std::string> lines;
  for (std::string line; std::getline(stream, line);) lines.push_back(line);
  while (!lines.empty() && lines.back().empty()) lines.pop_back();

  auto room = std::make_unique<RoomMap>();
  room->_height = static_cast<int>(lines.size());
  // The longest line sets the width, and what shorter ones leave out stays Nothing, the zero value
  // of TileKind.
  for (const auto& line : lines) room->_width = std::max(room->_width, static_cast<int>(line.size()));
  if (room->_width == 0) throw ContentError("there is no map after the legend and an empty line");
  room->_tiles.resize(room->_width * room->_height);
  // The first line is the top, so with 4 lines row 1 has y 2, and a marker in its column 3 stands
  // at (3.5, 2.5).
  for (int row = 0; row < room->_height; ++row)
    for (int x = 0, y = room->_height - 1 - row; x < static_cast<int>(lines[row].size()); ++x) {
      auto sign = legend.find(lines[row][x]);
      if (sign == legend.end())
        throw ContentError(
            fmt::format("'{}' in line {} of the map is not in the legend", lines[row][x], row + 1));
      room->_tiles[y * room->_width + x] = sign->second.kind;
      for (const auto& marker : sign->second.markers)
        room->_markers.push_back({marker, {static_cast<float>(x) + 0.5f, static_cast<float>(y) + 0.5f}});
    }
  return room;
}

std::vector<Vec2> RoomMap::MarkersNamed(std::string_view name) const {
  std::vector<Vec2> places;
  for (const auto& marker : _markers)
    if (marker.Name == name) places.push_back(marker.Position);
  return places;
}

namespace {
Vec2 Corner(int x, int y) { return {static_cast<float>(x), static_cast<float>(y)}; }

// The function refers to the room and the kinds without copying them, so it must not outlive
// either.
auto IsOneOf(const RoomMap& room, const std::vector<TileKind>& kinds) {
  return [&](int x, int y) { return std::find(kinds.begin(), kinds.end(), room.At(x, y)) != kinds.end(); };
}
}  // namespace

// Goes through the rows from the bottom up and starts a rectangle at each tile not yet covered,
// which grows to the right first and then up while whole rows are open. In the header's example,
// floor alone gives (1, 1) to (2, 3), (5, 1) to (6, 3) and (2, 2) to (5, 3).
std::vector<Rect> RoomMap::Areas(const std::vector<TileKind>& kinds) const {
  auto isFilled = IsOneOf(*this, kinds);
  std::vector<Rect> areas;
  std::vector<bool> isCovered(_tiles.size());
  for (int y = 0; y < _height; ++y)
    for (int x = 0; x < _width; ++x) {
      // isFilled has to be asked first: outside the map it is false for kinds other than Nothing,
      // while isCovered has no entry there.
      auto isOpen = [&](int x, int y) { return isFilled(x, y) && !isCovered[y * _width + x]; };
      if (!isOpen(x, y)) continue;
      int right = x, top = y;
      while (isOpen(right, y)) ++right;
      auto isRowOpen = [&] {
        for (int i = x; i < right; ++i)
          if (!isOpen(i, top)) return false;
        return true;
      };
      for (; isRowOpen(); ++top)
        for (int i = x; i < right; ++i) isCovered[top * _width + i] = true;
      areas.push_back({Corner(x, y), Corner(right, top)});
    }
  return areas;
}

std::vector<std::vector<Vec2>> RoomMap::Outlines(const std::vector<TileKind>& kinds) const {
  constexpr int Right = 0, DX[] = {1, 0, -1, 0}, DY[] = {0, 1, 0, -1};
  auto isFilled = IsOneOf(*this, kinds);
  // A border leads from a corner of the tiles in a direction when it has a filled tile to its left only.
  auto leads = [&](int x, int y, int direction) {
    switch (direction) {
      case 0:
        return isFilled(x, y) && !isFilled(x, y - 1);
      case 1:
        return isFilled(x - 1, y) && !isFilled(x, y);
      case 2:
        return isFilled(x - 1, y - 1) && !isFilled(x - 1, y);
      default:
        return isFilled(x, y - 1) && !isFilled(x - 1, y - 1);
    }
  };
  std::vector<std::vector<Vec2>> outlines;
  // Marking the steps to the right is enough, since each closed line has at least one.
  std::vector<bool> isWalked((_width + 1) * (_height + 1));  // to the right from this corner
  for (int startY = 0; startY <= _height; ++startY)
    for (int startX = 0; startX < _width; ++startX) {
      if (isWalked[startY * (_width + 1) + startX] || !leads(startX, startY, Right)) continue;
      auto& outline = outlines.emplace_back();
      int x = startX, y = startY, direction = Right;
      // Being back at the start doesn't end the line by itself: two gaps that touch at a corner
      // share one line, which passes that corner twice, so the direction has to match too.
      do {
        if (direction == Right) isWalked[y * (_width + 1) + x] = true;
        x += DX[direction];
        y += DY[direction];
        // The left turn is tried first, then straight on, then right. Going up the right side of
        // tile (0, 0), the line turns left at the corner (1, 1) even if tile (1, 1) touches it
        // there.
        int next = (direction + 1) % 4;  // where tiles touch at a corner, it stays with its own
        while (!leads(x, y, next)) next = (next + 3) % 4;
        // Only turns are kept: a lone tile at (0, 0) gives (1, 0), (1, 1), (0, 1) and (0, 0), with
        // the start last.
        if (next != direction) outline.push_back(Corner(x, y));
        direction = next;
      } while (x != startX || y != startY || direction != Right);
    }
  return outlines;
}

}  // namespace engine
