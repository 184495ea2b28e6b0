// 600 projectiles among 60 fighters: steering them has to take a small part of a frame's 2 ms.
#include <benchmark/benchmark.h>

#include <nlohmann/json.hpp>

#include "engine/template.h"
#include "engine/world.h"
#include "game/combat/projectiles/projectile_behaviour.h"
#include "game/core/managers.h"
#include "game/core/pools/pooled_entities_manager.h"
#include "game/fighters/fight/fighters_manager.h"
#include "game/fighters/fighter_entity.h"

using namespace engine;
using namespace game;

namespace {

void SteerProjectiles(benchmark::State& state, const char* behaviour) {
  Assets assets;
  assets.AddJson("fight.json", R"({
    "Fighter": {"components": [{"type": "FighterEntity", "Team": "Enemy"}]},
    "Shot": {"components": [)" + std::string(behaviour) +
                                   R"(, {"type": "Body", "Type": "Kinematic"}]}})");
  World world;
  world.Add("fight").Add<FightersManager>();
  world.Add("pools").Add<PooledEntitiesManager>();
  for (int i = 0; i < 60; ++i) {
    Vec2 position{static_cast<float>(i % 10) * 2, static_cast<float>(i / 10) * 2};
    Managers::Fighters->RegisterFighter(
        *world.Instantiate(*assets.Load<SceneObject>("Fighter"), position).Find<FighterEntity>());
  }
  Ref<FighterEntity> caster = &world.Add("caster").Add<FighterEntity>();
  caster->Team = FighterTeam::Player;
  ProjectileFlight flight;
  flight.Caster = caster;
  flight.Target = Managers::Fighters->Fighters().front();
  flight.Origin = std::make_shared<EffectsOriginExtraData>(std::vector<ContextPtr>());
  flight.Speed = 5;
  flight.Lifetime = 1e6f;
  AssetRef<SceneObject> shot("Shot");
  for (int i = 0; i < 600; ++i)
    Managers::PooledEntities->CheckoutProjectile(shot, [&](SceneObject& object) {
      object.SetPosition({static_cast<float>(i % 20), static_cast<float>(i / 20)});
      object.Find<ProjectileBehaviour>()->Initialize(flight);
    });
  for (auto _ : state) world.Frame(0.02);
}
BENCHMARK_CAPTURE(SteerProjectiles, Spiralling, R"({"type": "StraightProjectileBehaviour",
  "_angularMovementType": "ConstantSpeedFromCenter"})")
    ->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(SteerProjectiles, FollowingTheirTarget, R"({"type": "TargetedProjectileBehaviour",
  "AngularSpeed": 90})")
    ->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(SteerProjectiles, FollowingTheClosest, R"({"type": "TargetedProjectileBehaviour",
  "AngularSpeed": 90, "_projectileTarget": "Closest"})")
    ->Unit(benchmark::kMicrosecond);

}  // namespace
