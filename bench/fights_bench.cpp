// A frame of a big fight without its physics step and its picture: creatures that think, each with five
// statuses, and ten shots in the air for each of them. 60 creatures have to take less than 2 ms, and twice as
// many about three times as long, though they get in each other's way in the same hall.
#include <benchmark/benchmark.h>

#include <nlohmann/json.hpp>

#include "bench/phase_watch.h"
#include "engine/animation/animator.h"
#include "engine/animation/tween.h"
#include "engine/navigation/navigation.h"
#include "engine/physics/physics.h"
#include "engine/random.h"
#include "engine/template.h"
#include "engine/world.h"
#include "game/combat/projectiles/projectile_behaviour.h"
#include "game/combat/statuses/status_core.h"
#include "game/core/managers.h"
#include "game/core/pools/pooled_entities_manager.h"
#include "game/fighters/enemies/enemy_archetype.h"
#include "game/fighters/enemies/enemy_config.h"
#include "game/fighters/fight/fighters_manager.h"
#include "game/fighters/fighter_entity.h"
#include "game/fighters/fighter_statuses_handler.h"

using namespace engine;
using namespace game;

namespace {

Vec2 AnyPlace() { return {Random::Range(-9.f, 7.f), Random::Range(-3.f, 4.5f)}; }

void SendShots(int count, const Ref<FighterEntity>& target) {
  ProjectileFlight flight;
  flight.Caster = flight.Target = target;  // whom they can't hit
  flight.Origin = std::make_shared<EffectsOriginExtraData>(std::vector<ContextPtr>());
  flight.Speed = 3;
  flight.Lifetime = 1e6f;
  AssetRef<SceneObject> kinds[] = {AssetRef<SceneObject>("Spiralling"), AssetRef<SceneObject>("Following")};
  for (int i = 0; i < count; ++i)
    Managers::PooledEntities->CheckoutProjectile(kinds[i % 2], [&](SceneObject& object) {
      object.SetPosition(AnyPlace());
      object.Find<ProjectileBehaviour>()->Initialize(flight);
    });
}

void FightFrame(benchmark::State& state) {
  Assets assets;
  assets.AddFolder("content");
  assets.AddJson("fight", R"({
    "Hunted": {"layer": "HurtBox", "components": [{"type": "FighterEntity", "Team": "Player"}, {"type": "FighterDirectionHandler"},
      {"type": "PlayerEntity"}, {"type": "PlayerManager", "_player": "."}, {"type": "CircleCollider", "IsTrigger": true, "Radius": 0.4}]},
    "Spiralling": {"layer": "ProjectileHitbox", "components": [
      {"type": "StraightProjectileBehaviour", "_angularMovementType": "ConstantSpeedFromCenter"}, {"type": "Body", "Type": "Kinematic"},
      {"type": "CircleCollider", "IsTrigger": true, "Radius": 0.2}]},
    "Following": {"layer": "ProjectileHitbox", "components": [
      {"type": "TargetedProjectileBehaviour", "AngularSpeed": 90}, {"type": "Body", "Type": "Kinematic"},
      {"type": "CircleCollider", "IsTrigger": true, "Radius": 0.2}]}})");
  for (const char* id : {"1", "2", "3", "4", "5"})
    assets.AddJson(
        id,
        std::string(R"({"Mark)") + id + R"(": {"components": [{"type": "StatusCore", "_id": ")" + id +
            R"("}, {"type": "ApplyAtStartStatusBehaviour"}, {"type": "AddActionBlockerStatusEffect"}]}})");
  Random::Seed(3);
  World world;
  Managers::FollowSceneChanges();
  PhaseWatch watch;
  world.At(FramePhase::Navigation) += {&watch, &PhaseWatch::Begin};  // walking is part of the step
  Physics physics;
  world.At(FramePhase::Physics) += {&watch, &PhaseWatch::End};
  Navigation navigation;
  Animation animation;
  Tweens tweens;
  world.Add("pools").Add<PooledEntitiesManager>();
  assets.AddFolder("tests/game/training_room");
  world.Instantiate(*assets.Load<SceneObject>("TrainingGround"), Vec2{-12, -4});
  for (auto* object : {"Fx", "FightFloor", "Fight"}) world.Instantiate(*assets.Load<SceneObject>(object));
  Ref<FighterEntity> hunted =
      world.Instantiate(*assets.Load<SceneObject>("Hunted"), Vec2{0, -2}).Find<FighterEntity>();
  hunted->Attributes.OverrideAttributeValue(AttributeType::Hp, 1e9f);
  Managers::Fighters->RegisterFighter(*hunted);

  auto count = static_cast<int>(state.range(0));
  for (int i = 0; i < count; ++i) {
    Managers::Fighters->SpawnEnemy(
        {.EnemyConfig = assets.Load<EnemyConfig>(i % 2 ? "GrubConfig" : "SpitterConfig"),
         .EnemyArchetype = assets.Load<EnemyArchetype>("GrubFamily"),
         .SpawnPosition = AnyPlace()},
        {.HasSpawnAnimation = false});
    for (const char* mark : {"Mark1", "Mark2", "Mark3", "Mark4", "Mark5"})
      Managers::Fighters->Fighters().back()->Statuses->ApplyStatus({.Status = assets.Load<StatusCore>(mark)});
  }
  SendShots(count * 10, hunted);
  for (int i = 0; i < 300; ++i) world.Frame(1 / 60.);

  for (auto _ : state) {
    watch.Seconds = 0;
    auto began = PhaseWatch::Time::now();
    world.Frame(1 / 60.);
    state.SetIterationTime(std::chrono::duration<double>(PhaseWatch::Time::now() - began).count() -
                           watch.Seconds);
  }
}
BENCHMARK(FightFrame)->Arg(60)->Arg(120)->UseManualTime()->Unit(benchmark::kMillisecond);

}  // namespace
