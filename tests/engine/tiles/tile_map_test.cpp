#include <gtest/gtest.h>

#include "engine/drawing/sprite.h"
#include "engine/tiles/tile_map_renderer.h"
#include "engine/world.h"

using namespace engine;

namespace {

class TileMapTest : public testing::Test {
 protected:
  TileMapTest() {
    for (auto* name : {"Top", "Front", "Lamp"})
      assets.Add(name, "art", [] { return std::make_unique<Sprite>(Picture(16, 16), Vec2{8, 8}); });
    assets.AddJson("tiles.json", R"({
      "Candle": {"name": "candle"},
      "Wall": {"type": "RuleTile", "Sprites": ["Top"], "Rules": [
        {"Around": ["???", "? ?", "?.?"], "Sprites": ["Front"]}]},
      "Lamp tile": {"type": "Tile", "Sprites": ["Lamp"], "Object": "@Candle"},
      "Crooked": {"type": "RuleTile", "Rules": [{"Around": ["##", "# #"]}]},
      "Odd": {"type": "RuleTile", "Rules": [{"Around": ["???", "? ?", "??!"]}]}})");
  }
  TileMapRenderer& Lay(TileKind kind, const char* tile) {
    auto& object = world.Add("map");
    object.SetActive(false);
    auto& map = object.Add<TileMapRenderer>();
    map.Map = room.get();
    map.Kind = kind;
    map.Tile = assets.Load<Tile>(tile);
    object.SetActive(true);
    return map;
  }

  Assets assets;
  World world;
  std::unique_ptr<RoomMap> room = RoomMap::Parse("# wall\n. floor\n\n###\n#.#\n###\n");
};

TEST_F(TileMapTest, ARuleSeesTheNeighbours) {
  auto& walls = Lay(TileKind::Wall, "Wall");
  std::string seen;
  for (int y = 2; y >= 0; --y)
    for (int x = 0; x < 3; ++x) {
      auto* data = walls.DataAt(x, y);
      seen += data ? data->Sprite->AssetName()[0] : ' ';
    }
  EXPECT_EQ(seen, "TFTT TTTT");  // beyond the map the wall goes on
  EXPECT_EQ(walls.DataAt(3, 0), nullptr);
  for (auto* mistaken : {"Crooked", "Odd"}) EXPECT_THROW(assets.Load<Tile>(mistaken), ContentError);
}

TEST_F(TileMapTest, RefreshingKeepsTheObjectsOfTiles) {
  auto& floor = Lay(TileKind::Floor, "Lamp tile");
  ASSERT_EQ(floor.Owner().Children().size(), 1u);
  Ref<SceneObject> candle = floor.Owner().Children()[0].get();
  EXPECT_EQ(candle->Position(), (Vec2{1.5f, 1.5f}));
  floor.Refresh();
  EXPECT_EQ(floor.Owner().Children().size(), 1u);
  floor.Tile->Object = nullptr;
  floor.Refresh();
  EXPECT_TRUE(floor.Owner().Children().empty());
}

}  // namespace
