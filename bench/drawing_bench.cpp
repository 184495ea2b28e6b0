// Where there is no graphics card, a frame of a full room has to take less than 5 ms, with all its shadows.
#include <benchmark/benchmark.h>

#include <filesystem>

#include "engine/assets.h"
#include "engine/drawing/camera.h"
#include "engine/drawing/drawing.h"
#include "engine/drawing/room_light.h"
#include "engine/drawing/screen.h"
#include "engine/drawing/shadow_caster.h"
#include "engine/drawing/sprite_renderer.h"
#include "engine/physics/collider.h"
#include "engine/tiles/tile_map_renderer.h"
#include "engine/world.h"

using namespace engine;

namespace {

std::string RoomText() {
  std::string text = "# wall\n. floor\n~ hole\n\n";
  for (int y = 0; y < 24; ++y) {
    for (int x = 0; x < 40; ++x) {
      bool isEdge = x == 0 || y == 0 || x == 39 || y == 23;
      text += isEdge || (x % 10 == 5 && y % 8 == 4) ? '#' : x % 13 > 9 && y % 9 > 6 ? '~' : '.';
    }
    text += '\n';
  }
  return text;
}

void AddGround(SceneObject& room, const Ref<RoomMap>& map, TileKind kind, const char* tile) {
  auto& ground = room.AddChild();
  ground.SetActive(false);
  auto& renderer = ground.Add<TileMapRenderer>();
  renderer.Map = map;
  renderer.Kind = kind;
  renderer.Tile = Assets::Current().Load<Tile>(tile);
  renderer.SortingLayer = SortingLayer("Floor");
  ground.SetActive(true);
}

void DrawFullRoom(benchmark::State& state) {
  Assets assets;
  assets.AddFolder("content");
  World world;
  Screen screen({.HasWindow = false, .Width = 640, .Height = 360});
  Drawing drawing;
  auto& camera = world.Add("camera").Add<Camera>();
  camera.ReferenceHeight = 360;
  camera.Owner().SetPosition({20, 12});

  auto map = RoomMap::Parse(RoomText());
  auto& room = world.Add("room");
  AddGround(room, map.get(), TileKind::Floor, "CellarsFloorTile");
  AddGround(room, map.get(), TileKind::Hole, "CellarsHoleTile");
  AddGround(room, map.get(), TileKind::Wall, "CellarsWallTile");
  room.Add<RoomLight>().Intensity = 0.7f;
  auto& shadows = room.AddChild();
  shadows.SetActive(false);
  auto& walls = shadows.Add<TileCollider>();
  walls.Map = map.get();
  walls.Kinds = {TileKind::Wall};
  shadows.Add<CreateTilesShadowCasters>();
  shadows.SetActive(true);

  Material glowing;
  glowing.IsLit = false;
  glowing.Glows = true;
  auto place = [](int i) {
    return Vec2{static_cast<float>(i * 37 % 400) / 10, static_cast<float>(i * 53 % 240) / 10};
  };
  auto add = [&](int count, const char* sprite, bool glows, float rotation) {
    for (int i = 0; i < count; ++i) {
      auto& object = world.Add(sprite);
      object.SetPosition(place(i));
      object.SetRotation(rotation * static_cast<float>(i));
      auto& renderer = object.Add<SpriteRenderer>();
      renderer.Sprite = assets.Load<Sprite>(sprite);
      if (glows) renderer.SetMaterial(&glowing);
    }
  };
  add(60, "MiteIdle.1", false, 0);
  add(60, "Shadow", false, 0);
  add(600, "Torch.1", true, 7);  // as large as most of what flies
  for (int i = 0; i < 12; ++i) {
    auto& light = world.Add("light").Add<RoomLight>();
    light.Radius = 6;
    light.Owner().SetPosition(place(i * 11));
  }
  world.Frame(0.016);
  for (auto _ : state) {
    drawing.Draw();
    screen.Present();
  }
}
BENCHMARK(DrawFullRoom)->Unit(benchmark::kMillisecond);

}  // namespace
