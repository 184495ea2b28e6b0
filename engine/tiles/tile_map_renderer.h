#pragma once

#include <string>
#include <vector>

#include "engine/drawing/renderer.h"
#include "engine/drawing/sprite.h"
#include "engine/tiles/room_map.h"
#include "engine/tiles/tile.h"

namespace engine {

// Lays a tile wherever the room's map has one kind of ground, or only where it is marked too. Its places are
// counted from the object's own. What goes on around the room also lies where the map has nothing, and so
// many tiles beyond its edges.
class TileMapRenderer : public Renderer {
 public:
  AUTHORED(Renderer, Map, Kind, Marker, Tile, Beyond)

  Ref<RoomMap> Map;
  TileKind Kind = TileKind::Floor;
  std::string Marker;
  Ref<engine::Tile> Tile;
  int Beyond = 0;

  // Null where no tile lies. Beyond the map lies what is at its edge.
  const engine::Tile* TileAt(int x, int y) const;
  const TileData* DataAt(int x, int y) const;  // null where no tile lies
  // Asks all tiles again what they show. An object that stands there stays, unless the tile wants another.
  void Refresh();

  void OnCreated() override;
  void Draw(Canvas& canvas) const override;

 private:
  struct Place {
    Ref<engine::Tile> tile;
    TileData data;
    Ref<SceneObject> object;
  };
  // What is larger than its place may reach so far beyond the map.
  static constexpr int Margin = PixelsPerUnit;

  int _width = 0, _height = 0;  // with what lies beyond
  std::vector<Place> _places;
  mutable Picture _picture;  // painted when it is next drawn

  bool IsLaid(int x, int y) const;
  bool IsMarked(int x, int y) const;
  void Paint() const;
  void Stamp(const TileData& data, int x, int y) const;
};

}  // namespace engine
