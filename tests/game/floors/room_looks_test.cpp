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
  constexpr float Buttons = 226, Body = 64;  // pixels, from the lower right corner
  int rooms = 0;
  for (const char* biome : {"CellarsBiome", "WashHouseBiome", "AtticBelowBiome"})
    for (const auto& half : Assets::Current().Load<RunBiomeConfig>(biome)->SubBiomes())
      for (const auto& model : half.FightRooms()) {
        ++rooms;
        auto& room =
            World::Current().Instantiate(*model.SingleDoorModel().Load(), Vec2()).Get<SingleRoomConfig>();
        Managers::Cameras->SetCameraConfiningBox(room.CameraConfiningBox);
        Managers::Player->SetPlayerPosition(room.EntranceDoor->WalkThroughArrivalPosition());
        Run(0.05);
        for (const auto& spawn : room.EnemySpawns) {
          Vec2 feet = camera.WorldToScreen(spawn->Owner().Position());
          float fromRight = Screen::CurrentSize().x - feet.x;
          bool isSeen = fromRight > -Body / 2 && feet.y > -Body;
          EXPECT_FALSE(isSeen && fromRight < Buttons && feet.y < Buttons)
              << model.Id() << " " << feet.x << ", " << feet.y;
        }
        Destroy(room.Owner());
      }
  EXPECT_GE(rooms, 24);
}

}  // namespace
}  // namespace game
