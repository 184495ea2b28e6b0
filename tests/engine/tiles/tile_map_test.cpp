#include <gtest/gtest.h>

#include <algorithm>

#include "engine/drawing/material.h"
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

TEST_F(TileMapTest, AWallHasATopAFrontAndRockBehind) {
  std::string colors = "TFRC";  // each sprite is one pixel value all over
  for (size_t i = 0; i < colors.size(); ++i)
    assets.Add(std::string(1, colors[i]), "art", [i] {
      Picture picture(16, 16);
      std::ranges::fill(picture.Pixels, Pixel(0xFF000000 + i));
      return std::make_unique<Sprite>(std::move(picture), Vec2{8, 8});
    });
  assets.AddJson("wall.json",
                 R"({"Masonry": {"type": "WallTile", "Patches": {"Inside": ["T"], "Crossing": "C"},
    "Front": {"Inside": ["F"]}, "Rock": ["R"]}})");
  room = RoomMap::Parse("# wall\n. floor\n\n#####\n#####\n#...#\n#####\n");
  auto& object = world.Add("map");
  object.SetActive(false);
  auto& walls = object.Add<TileMapRenderer>();
  walls.Map = room.get();
  walls.Kind = TileKind::Wall;
  walls.Tile = assets.Load<Tile>("Masonry");
  walls.Beyond = 1;
  object.SetActive(true);
  std::string seen;
  for (int y = 4; y >= -1; --y, seen += '\n')
    for (int x = -1; x <= 5; ++x) {
      auto* data = walls.DataAt(x, y);
      seen += data ? colors[data->Sprite->Image().At(0, 0) & 0xFF] : ' ';
    }
  EXPECT_EQ(seen,
            "RRRRRRR\n"
            "RTTTTTR\n"
            "RTFFFTR\n"
            "RT   TR\n"
            "RTTTTCR\n"  // its upper left quarter lies between two arms
            "RRRRRRR\n");
}

TEST_F(TileMapTest, WhatIsSewnWearsTheColoursOfItsPatches) {
  // Their palettes name the same colour in other places.
  auto patch = [](Sprite::Replaceable replaceable) {
    return std::make_unique<Sprite>(Picture(2, 2), Vec2{1, 1}, std::move(replaceable));
  };
  assets.Add("Middle", "art", [&] { return patch({{"Light", "Dark"}, {2, 2, 2, 2}}); });
  assets.Add("Corner", "art", [&] { return patch({{"Dark", "Light"}, {2, 2, 2, 2}}); });
  assets.AddJson(
      "carpet.json",
      R"({"Carpet": {"type": "PatchworkTile", "Patches": {"Inside": ["Middle"], "Crossing": "Corner"}}})");
  room = RoomMap::Parse("# wall\n. floor\n\n#..\n...\n...\n");
  const auto& sewn = *Lay(TileKind::Floor, "Carpet").DataAt(1, 1)->Sprite;
  Material school;
  school.Set("Light", {1, 1, 1, 1});
  school.Set("Dark", {0, 0, 0, 1});
  const auto& worn = sewn.Recolored(school.CurrentLook().Recoloring);
  EXPECT_EQ(worn.Pixels, (std::vector<Pixel>{0xFFFFFFFF, 0xFF000000, 0xFF000000, 0xFF000000}));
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
