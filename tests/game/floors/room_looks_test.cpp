// What a room wears: tiles that put objects, and the colours of its schools.
#include "engine/drawing/camera.h"
#include "engine/drawing/screen.h"
#include "engine/drawing/sprite_renderer.h"
#include "engine/template.h"
#include "game/fighters/enemies/enemy_waves.h"
#include "game/fighters/feedback/cameras_manager.h"
#include "game/fighters/feedback/fx_manager.h"
#include "game/floors/custom_tiles.h"
#include "game/floors/single_room_config.h"
#include "game/run/run_biome_config.h"
#include "tests/game/floors/room_fixture.h"

namespace game {
namespace {

using namespace engine;

using RoomLooksTest = RoomTest;

TEST_F(RoomLooksTest, ATileOfAnObjectShowsNothingElseAndPutsItOnce) {
  Enter("FountainRoom");
  auto& assets = Assets::Current();
  assets.AddJson(
      "jars.json",
      R"({"Jar": {"name": "jar"}, "JarTile": {"type": "PrefabTile", "Sprites": ["Shadow"], "Object": "@Jar"}})");
  auto& holder = Floor().Room->Owner().AddChild("jars");
  holder.SetActive(false);
  auto& jars = holder.Add<TileMapRenderer>();
  jars.Map = Floor().Room->FloorLayers.GetTilemap(TilemapType::Floor)->Map;
  jars.Tile = assets.Load<Tile>("JarTile");
  holder.SetActive(true);
  jars.Refresh();
  jars.Refresh();
  Run(0.1);

  int tiles = 0;
  for (int y = 0; y < jars.Map->Height(); ++y)
    for (int x = 0; x < jars.Map->Width(); ++x)
      if (const auto* data = jars.DataAt(x, y)) {
        ++tiles;
        EXPECT_FALSE(data->Sprite);
      }
  EXPECT_GT(tiles, 0);
  EXPECT_EQ(std::ssize(holder.Children()), tiles);
}

TEST_F(RoomLooksTest, TheBannerWearsTheSchoolOfTheArea) {
  Enter("FountainRoom");
  auto* sign = Floor().Room->EntranceDoor->Owner().ChildAt("banner/sign");
  ASSERT_TRUE(sign);
  auto school = Made().CurrentAreaSetup().Schools.front();
  EXPECT_EQ(sign->Get<SpriteRenderer>().Sprite->AssetName(), "InGameIcon" + std::string(NameOf(school)));
}

TEST_F(RoomLooksTest, EffectsDimItsTorches) {
  Enter("FountainRoom");
  auto& lamps = Floor().Room->RoomLights;
  ASSERT_GT(lamps.size(), 3u) << "its own light, two torches and the fountain's";
  Managers::Fx->AnimateRoomGlobalLight({.Multiplier = 0.5f, .In = 0.1f, .Hold = 1, .Out = 0.1f});
  Run(0.5);
  for (const auto& lamp : lamps) EXPECT_NEAR(lamp->Intensity(), 0.5f, 0.01);
  Run(1);
  for (const auto& lamp : lamps) EXPECT_NEAR(lamp->Intensity(), 1, 0.01);
}

// Whoever comes in later is seen by then.
TEST_F(RoomLooksTest, NobodyWaitsUnderTheThumbThatStrikes) {
  Enter("FountainRoom");
  auto& camera = **Managers::Cameras->Field<Ref<Camera>>("_mainCamera");
  std::vector<AssetRef<SceneObject>> rooms;
  for (const char* key : {"CellarsBiome", "WashHouseBiome", "AtticBelowBiome", "ThresholdBiome"}) {
    auto biome = Assets::Current().Load<RunBiomeConfig>(key);
    for (const auto& half : biome->SubBiomes())
      for (const auto& model : half.FightRooms()) rooms.push_back(model.SingleDoorModel());
    for (const auto& generic : biome->GenericRooms())
      if (generic.RoomType() == RoomType::Boss) rooms.push_back(generic.SingleDoorRoom());
  }
  EXPECT_GE(rooms.size(), 28u);

  for (auto [width, height] : {std::pair(1280, 720), {2400, 1080}}) {
    Screen::Current().SetSize(width, height);
    float scale = static_cast<float>(height) / 720;
    float buttons = 226 * scale, body = 64 * scale;  // pixels, from the lower right corner
    for (const auto& model : rooms) {
      auto& room = World::Current().Instantiate(*model.Load(), Vec2()).Get<SingleRoomConfig>();
      Managers::Cameras->SetCameraConfiningBox(room.CameraConfiningBox);
      Managers::Player->SetPlayerPosition(room.EntranceDoor->WalkThroughArrivalPosition());
      Run(0.05);
      for (const auto& spawn : room.EnemySpawns) {
        Vec2 feet = camera.WorldToScreen(spawn->Owner().Position());
        float fromRight = static_cast<float>(width) - feet.x;
        bool isSeen = fromRight > -body / 2 && feet.y > -body;
        EXPECT_FALSE(isSeen && fromRight < buttons && feet.y < buttons)
            << model.Key() << " " << width << ": " << feet.x << ", " << feet.y;
      }
      Destroy(room.Owner());
    }
  }
}

}  // namespace
}  // namespace game
