// One physics step of a big fight: 60 creatures that hunt, 600 shots in the air and 100 areas on the floor.
// Finding who meets whom has to take at most 1.2 times as long as Box2D alone needs for the same fight, and
// together with steering the creatures less than 1.5 ms.
#include <benchmark/benchmark.h>
#include <box2d/box2d.h>

#include <fstream>
#include <nlohmann/json.hpp>
#include <sstream>

#include "bench/phase_watch.h"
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

constexpr int Creatures = 60, Shots = 600, Areas = 100;
constexpr Rect Inside{{1, 1}, {29, 15}};
Vec2 AnyPlace() { return {Random::Range(1.f, 29.f), Random::Range(1.f, 15.f)}; }
Vec2 AnyWay() { return Vec2{8, 0}.Rotated(Random::Range(0.f, 360.f)); }

void PartOfStep(benchmark::State& state, FramePhase part) {
  Assets assets;
  std::stringstream layers;
  layers << std::ifstream("content/core/layers.json").rdbuf();
  assets.AddJson("layers.json", layers.str());
  assets.Add("Arena", "arena", [] { return RoomMap::Parse(Arena); });
  assets.AddJson("cast", Cast);
  World world;
  PhaseWatch watch;
  world.At(part) += {&watch, &PhaseWatch::Begin};
  Physics physics;
  Navigation navigation;
  world.At(part) += {&watch, &PhaseWatch::End};
  world.Instantiate(*assets.Load<SceneObject>("Room"));

  Random::Seed(7);
  auto make = [&](const char* key, int count) {
    std::vector<SceneObject*> made;
    while (count--) made.push_back(&world.Instantiate(*assets.Load<SceneObject>(key), AnyPlace()));
    return made;
  };
  auto creatures = make("Creature", Creatures), shots = make("Shot", Shots);
  make("Area", Areas);
  for (auto* shot : shots) shot->Find<Body>()->SetVelocity(AnyWay());

  Vec2 prey{15, 8};
  for (auto _ : state) {
    prey += Vec2{0.08f, 0}.Rotated(static_cast<float>(GameClock.now) * 60);
    for (auto* creature : creatures) creature->Find<NavAgent>()->SetDestination(prey);
    for (auto* shot : shots)
      if (!Inside.Contains(shot->Position())) shot->SetPosition(AnyPlace());
    watch.Seconds = 0;
    world.Frame(Clock::PhysicsStep);
    state.SetIterationTime(watch.Seconds);
  }
}
BENCHMARK_CAPTURE(PartOfStep, Physics, FramePhase::Physics)->UseManualTime()->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(PartOfStep, Steering, FramePhase::Navigation)
    ->UseManualTime()
    ->Unit(benchmark::kMicrosecond);

// It pairs only what a dynamic body touches, so the shots are dynamic.
void BareBox2D(benchmark::State& state) {
  enum Kind : uint16 { Hurt = 1, Area = 2, Shot = 4, Wall = 8 };
  b2World world({0, 0});
  Random::Seed(7);
  auto add = [&](b2BodyType type, Vec2 place, const b2Shape& shape, Kind kind, int meets) {
    b2BodyDef body;
    body.type = type;
    body.position = {place.x, place.y};
    body.fixedRotation = true;
    b2FixtureDef fixture;
    fixture.shape = &shape;
    fixture.isSensor = kind != Wall;
    fixture.filter.categoryBits = kind;
    fixture.filter.maskBits = static_cast<uint16>(meets);
    auto* made = world.CreateBody(&body);
    made->CreateFixture(&fixture);
    return made;
  };
  auto rows = RoomMap::Parse(Arena);
  b2PolygonShape tile;
  tile.SetAsBox(0.5f, 0.5f);
  for (int y = 0; y < rows->Height(); ++y)
    for (int x = 0; x < rows->Width(); ++x)
      if (rows->At(x, y) == TileKind::Wall)
        add(b2_staticBody, {static_cast<float>(x) + 0.5f, static_cast<float>(y) + 0.5f}, tile, Wall, Shot);
  auto circle = [](float radius) {
    b2CircleShape shape;
    shape.m_radius = radius;
    return shape;
  };
  std::vector<b2Body*> creatures, shots;
  for (int i = 0; i < Creatures; ++i)
    creatures.push_back(add(b2_kinematicBody, AnyPlace(), circle(0.5f), Hurt, Area | Shot));
  for (int i = 0; i < Shots; ++i)
    shots.push_back(add(b2_dynamicBody, AnyPlace(), circle(0.2f), Shot, Hurt | Area | Wall));
  for (int i = 0; i < Areas; ++i) add(b2_staticBody, AnyPlace(), circle(1), Area, Hurt | Shot);
  auto toBox2D = [](Vec2 vector) { return b2Vec2{vector.x, vector.y}; };
  for (auto* shot : shots) shot->SetLinearVelocity(toBox2D(AnyWay()));

  for (auto _ : state) {
    for (auto* creature : creatures) creature->SetLinearVelocity(toBox2D(AnyWay() / 4));
    for (auto* shot : shots)
      if (!Inside.Contains({shot->GetPosition().x, shot->GetPosition().y}))
        shot->SetTransform(toBox2D(AnyPlace()), 0);
    auto began = PhaseWatch::Time::now();
    world.Step(Clock::PhysicsStep, 8, 3);
    state.SetIterationTime(std::chrono::duration<double>(PhaseWatch::Time::now() - began).count());
  }
}
BENCHMARK(BareBox2D)->UseManualTime()->Unit(benchmark::kMicrosecond);

}  // namespace
