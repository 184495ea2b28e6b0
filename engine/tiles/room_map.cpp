#include "engine/tiles/room_map.h"

#include <fmt/format.h>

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
  assets.Add(key, file, [file, text] { return WithPlace(file, [&] { return RoomMap::Parse(text); }); });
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
  for (const auto& line : lines) room->_width = std::max(room->_width, static_cast<int>(line.size()));
  if (room->_width == 0) throw ContentError("there is no map after the legend and an empty line");
  room->_tiles.resize(room->_width * room->_height);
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

}  // namespace engine
