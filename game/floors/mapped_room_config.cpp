#include "game/floors/mapped_room_config.h"

#include <fmt/format.h>

#include <cmath>
#include <set>
#include <utility>

#include "engine/template.h"
#include "engine/world.h"
#include "game/fighters/enemies/enemy_waves.h"

namespace game {

using namespace engine;

REGISTER_TYPE(MappedRoomConfig);

namespace {

using Tile = std::pair<int, int>;
Tile TileOf(Vec2 place) {
  return {static_cast<int>(std::floor(place.x)), static_cast<int>(std::floor(place.y))};
}

TilemapType TypeOf(TileKind kind) {
  switch (kind) {
    case TileKind::Floor:
      return TilemapType::Floor;
    case TileKind::Hole:
      return TilemapType::Holes;
    case TileKind::Wall:
      return TilemapType::Walls;
    case TileKind::Nothing:
      break;
  }
  return TilemapType::Background;
}

// The floor that one can walk to from there.
std::set<Tile> WalkFrom(const RoomMap& map, Tile start) {
  std::set<Tile> reached;
  std::vector<Tile> waiting{start};
  while (!waiting.empty()) {
    auto [x, y] = waiting.back();
    waiting.pop_back();
    if (map.At(x, y) != TileKind::Floor || !reached.emplace(x, y).second) continue;
    waiting.insert(waiting.end(), {{x + 1, y}, {x - 1, y}, {x, y + 1}, {x, y - 1}});
  }
  return reached;
}

}  // namespace

SceneObject& MappedRoomConfig::Put(const SceneObject& thing, Vec2 place) {
  return World::Current().Instantiate(thing, Ground->Owner().Position() + place, &Owner());
}

SceneObject& MappedRoomConfig::Mark(const char* name, Vec2 place) {
  auto& object = Owner().AddChild(name);
  object.SetPosition(Ground->Owner().Position() + place);
  return object;
}

void MappedRoomConfig::OnCreated() {
  const auto& map = *Ground->Map;
  CameraConfiningBox = Ground->View.Get();
  for (auto* tilemap : Ground->Owner().FindAll<TileMapRenderer>())
    FloorLayers.StandardTilemaps.push_back(
        {tilemap->Marker.empty() ? TypeOf(tilemap->Kind) : TilemapType::FloorDecorations, tilemap});
  for (Vec2 place : map.MarkersNamed("entrance"))
    EntranceDoor = &Put(*EntranceTemplate.Load(), place).GetInChildren<Door>();
  int exits = 0;
  for (Vec2 place : map.MarkersNamed("exit"))
    if (exits++ < Exits) Put(*ExitTemplate.Load(), place);
  for (Vec2 place : map.MarkersNamed("spawn")) Mark("spawn", place).Add<EnemySpawn>();
  for (Vec2 place : map.MarkersNamed("reward")) DefaultRewardSpawnPositions.push_back(&Mark("reward", place));
  for (const auto& thing : Things) {
    if (thing.Marker != "reward")
      for (Vec2 place : map.MarkersNamed(thing.Marker)) Put(*thing.Template.Load(), place);
    else if (!DefaultRewardSpawnPositions.empty())
      Instantiate(*thing.Template.Load(), DefaultRewardSpawnPositions.front().Get());
  }
  SingleRoomConfig::OnCreated();
  AddLamps(Owner());
}

int MappedRoomConfig::CountEnemySpawns() const {
  return Ground && Ground->Map ? static_cast<int>(Ground->Map->MarkersNamed("spawn").size()) : 0;
}

void MappedRoomConfig::FindMistakes(const FunctionRef<const std::string&>& tell) const {
  if (!Ground || !Ground->Map) return;  // of a template for many rooms
  const auto& map = *Ground->Map;
  auto entrances = map.MarkersNamed("entrance");
  if (entrances.size() != 1) return tell("its map needs one entrance");
  // Doors stand in the wall, and one steps out of them downwards.
  auto before = [](Vec2 door) { return door - Vec2{0, 1}; };
  auto reached = WalkFrom(map, TileOf(before(entrances.front())));
  auto mustBeReached = [&](const std::string& what, Vec2 place) {
    if (auto [x, y] = TileOf(place); !reached.contains({x, y}))
      tell(fmt::format("nobody can walk to the {} at {}, {} of its map", what, x, y));
  };
  Vec2 arrival =
      entrances.front() + EntranceTemplate.Load()->GetInChildren<Door>().WalkThroughArrivalPosition();
  mustBeReached("place where the player arrives,", arrival);
  mustBeReached("place where the pet arrives,", arrival + PetBesidePlayer);

  auto exits = map.MarkersNamed("exit");
  if (std::ssize(exits) < Exits) tell(fmt::format("its map has {} exits, and needs {}", exits.size(), Exits));
  if (map.MarkersNamed("reward").empty()) tell("its map has no place for a reward");
  for (Vec2 exit : exits) mustBeReached("exit", before(exit));
  for (const auto& [name, place] : map.Markers()) {
    auto [x, y] = TileOf(place);
    if (name == "spawn" || name == "reward" || map.At(x, y) == TileKind::Floor) mustBeReached(name, place);
  }

  std::set<std::string> known{"entrance", "exit", "spawn", "reward"};
  for (const auto& thing : Things) known.insert(thing.Marker);
  for (auto* tilemap : Ground->Owner().FindAll<TileMapRenderer>()) known.insert(tilemap->Marker);
  for (const auto& marker : map.Markers())
    if (!known.contains(marker.Name)) tell(fmt::format("nothing is known to be put at '{}'", marker.Name));
}

}  // namespace game
