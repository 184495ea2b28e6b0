// One physics step of a big fight: 60 creatures that hunt, 600 shots in the air and 100 areas on the floor.
// It has to take less than 1.5 ms.
#include <benchmark/benchmark.h>

#include <fstream>
#include <nlohmann/json.hpp>
#include <sstream>

#include "engine/navigation/navigation.h"
#include "engine/physics/physics.h"
#include "engine/random.h"
#include "engine/template.h"
#include "engine/world.h"

using namespace engine;

namespace {

const char* Arena = R"(#  wall
.  floor
~  hole

##############################
#............................#
#............................#
#....~~~~..........##........#
#....~~~~..........##........#
#............................#
#............................#
#..........##................#
#..........##.......~~~~.....#
#...................~~~~.....#
#............................#
#....##......................#
#....##........~~............#
#..............~~............#
#............................#
##############################
)";

const char* Cast = R"({
  "Room": {"components": [{"type": "NavSurface", "Map": "Arena"}], "children": [
    {"name": "floor", "layer": "Floor", "components": [{"type": "TileCollider", "Map": "Arena", "Kinds": ["Floor"]}]},
    {"name": "holes", "layer": "Holes", "components": [{"type": "TileCollider", "Map": "Arena", "Kinds": ["Hole"]}]},
    {"name": "walls", "layer": "Walls", "components": [{"type": "TileCollider", "Map": "Arena", "Kinds": ["Wall"]}]},
    {"name": "shields", "layer": "ProjectileWall",
     "components": [{"type": "TileCollider", "Map": "Arena", "Kinds": ["Wall"]}]}]},
  "Creature": {"components": [{"type": "Body", "Type": "Kinematic"}, {"type": "NavAgent", "StoppingDistance": 1}],
    "children": [
      {"name": "hurt", "layer": "HurtBox", "components": [{"type": "CapsuleCollider", "IsTrigger": true}]},
      {"name": "feet", "layer": "GroundedTerrainMovementCollider",
       "components": [{"type": "CapsuleCollider", "Size": [0.6, 0.4], "Direction": "Horizontal"}]},
      {"name": "push", "layer": "GroundedFighterMovementCollider",
       "components": [{"type": "CircleCollider", "Radius": 0.3}]}]},
  "Shot": {"layer": "ProjectileHitbox", "components": [
    {"type": "Body", "Type": "Kinematic"}, {"type": "CircleCollider", "Radius": 0.2, "IsTrigger": true}]},
  "Area": {"layer": "HitBox", "components": [{"type": "CircleCollider", "Radius": 1, "IsTrigger": true}]}
})";

void PhysicsStep(benchmark::State& state) {
  Assets assets;
  std::stringstream layers;
  layers << std::ifstream("content/core/layers.json").rdbuf();
  assets.AddJson("layers.json", layers.str());
  assets.Add("Arena", "arena", [] { return RoomMap::Parse(Arena); });
  assets.AddJson("cast", Cast);
  World world;
  Physics physics;
  Navigation navigation;
  world.Instantiate(*assets.Load<SceneObject>("Room"));

  Random::Seed(7);
  auto place = [&] { return Vec2{Random::Range(1.f, 29.f), Random::Range(1.f, 15.f)}; };
  auto make = [&](const char* key, int count) {
    std::vector<SceneObject*> made;
    while (count--) made.push_back(&world.Instantiate(*assets.Load<SceneObject>(key), place()));
    return made;
  };
  auto creatures = make("Creature", 60), shots = make("Shot", 600);
  make("Area", 100);
  for (auto* shot : shots) shot->Find<Body>()->SetVelocity(Vec2{8, 0}.Rotated(Random::Range(0.f, 360.f)));

  Vec2 prey{15, 8};
  float solver = 0;
  for (auto _ : state) {
    state.PauseTiming();
    prey += Vec2{0.08f, 0}.Rotated(static_cast<float>(GameClock.now) * 60);
    for (auto* creature : creatures) creature->Find<NavAgent>()->SetDestination(prey);
    for (auto* shot : shots)
      if (!Rect{{1, 1}, {29, 15}}.Contains(shot->Position())) shot->SetPosition(place());
    state.ResumeTiming();
    world.Frame(0.02);
    solver += physics.SolverMilliseconds();
  }
  state.counters["Box2D_ms"] = solver / static_cast<float>(state.iterations());
}
BENCHMARK(PhysicsStep)->Unit(benchmark::kMillisecond);

}  // namespace
