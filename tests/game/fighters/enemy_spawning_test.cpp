// How enemies come into a fight, and how they leave it.
#include <gmock/gmock.h>

#include "engine/template.h"
#include "game/combat/statuses/status_core.h"
#include "game/core/pools/pooled_entities_manager.h"
#include "game/fighters/feedback/fighter_health_bar_handler.h"
#include "game/fighters/fight/fighters_manager.h"
#include "game/fighters/fighter_statuses_handler.h"
#include "game/live/game_metrics.h"
#include "tests/game/fighters/fighter_fixture.h"
#include "tests/game/run/test_run.h"

using namespace engine;
using namespace game;

namespace {

struct Missions : Object {
  explicit Missions(GameMetricsManager& metrics) {
    metrics.RegisterMetricEventHandler({this, &Missions::HandleEvent});
  }
  std::vector<std::string> Killed;
  void HandleEvent(GameMetricType type, const AGameMetricSpecifications& specifications,
                   const GameMetricContext*) {
    ASSERT_EQ(type, GameMetricType::EnemyKilled);
    auto& kill = dynamic_cast<const EnemyKilledGameMetricSpecifications&>(specifications);
    Killed.push_back(kill.EnemyConfig->Id() + " of " + kill.EnemyArchetype->AssetName());
    throw OperationInvalid("a mission failed");
  }
};

class EnemySpawningTest : public FighterTest {
 protected:
  EnemySpawningTest() { Add<PooledEntitiesManager>(); }

  void SetUp() override {
    fights = world.Instantiate(*assets.Load<SceneObject>("Fight")).Find<FightersManager>();
    assets.AddJson("enemies", R"({
      "Imps": {"type": "EnemyArchetype"},
      "ImpAttributes": {"type": "Attributes", "FixedAttributes": {"Hp": 50}},
      "SummonedImp": {"type": "EnemyConfig", "_id": "summoned", "_archetype": "Imps", "_initialAttributes": "ImpAttributes",
        "_enemyPrefabReference": "TestImp", "_summonFloorLayerAnimation": "SummoningCircleClip"},
      "AppearingImp": {"type": "EnemyConfig", "_id": "appearing", "_archetype": "Imps", "_initialAttributes": "ImpAttributes",
        "_enemyPrefabReference": "TestImp", "_hasApparitionAnimation": true},
      "ImpRises": {"type": "AnimationClip", "Length": 1},
      "ImpAnimator": {"type": "AnimatorController", "States": {
        "Idle": {"Clip": "ImpRises", "Loop": true}, "Apparition": {"Clip": "ImpRises", "Next": {"Idle": "finished"}}}},
      "Rage": {"components": [{"type": "StatusCore", "_id": "Rage"}]},
      "TestImp": {
        "components": [{"type": "FighterEntity", "Team": "Enemy", "Shadow": "shadow"}, {"type": "EnemyEntity"},
                       {"type": "FighterDirectionHandler"}],
        "children": [
          {"name": "shadow", "components": [{"type": "SpriteRenderer"}]},
          {"name": "graphics", "components": [{"type": "FighterAnimationsHandler", "_fighterAnimator": "graphics/body"}],
           "children": [{"name": "body", "components": [{"type": "Animator", "_controller": "ImpAnimator"}]}]},
          {"name": "statuses", "components": [{"type": "FighterStatusesHandler"}]}]}
    })");
  }
  Ref<FighterEntity> Newest() const {
    return fights->Fighters().empty() ? nullptr : fights->Fighters().back();
  }
  EnemyConfiguration Enemy(const std::string& key) {
    return {assets.Load<EnemyConfig>(key), assets.Load<EnemyArchetype>("Imps"), 0, 0, {}, {2, 3}};
  }

  Ref<FightersManager> fights;
};

TEST_F(EnemySpawningTest, ASummonedEnemyComesAfterItsLight) {
  TestRun run;
  run.Modifiers = assets.Load<RunModifiersConfig>("RunModifiers");
  run.Make().ActiveRunModifiers = {RunModifierType::EnemiesEnrage, RunModifierType::HarderBosses};
  for (auto [origin, isAngry] :
       {std::pair{EnemySpawnOrigin::FightRoomWave, true}, {EnemySpawnOrigin::BossEvent, false}}) {
    fights->SpawnEnemy(Enemy("SummonedImp"), {.Origin = origin, .MinimumDelay = 1, .MaximumDelay = 1});
    size_t before = fights->Fighters().size();
    RunFor(1.55, 0.01);
    EXPECT_EQ(fights->Fighters().size(), before);
    RunFor(0.05, 0.01);
    ASSERT_EQ(fights->Fighters().size(), before + 1);
    EXPECT_EQ(Newest()->Owner().Position(), (Vec2{2, 3}));
    EXPECT_EQ(Newest()->Statuses->AppliedStatuses().size(), isAngry ? 1u : 0u);
  }
}

TEST_F(EnemySpawningTest, AStatusCanSetWhatAllWhoComeHave) {
  TestRun run;
  assets.AddJson(
      "omen",
      R"({"Omen": {"components": [{"type": "StatusCore", "_id": "Omen"}, {"type": "ApplyAtStartStatusBehaviour"},
      {"type": "AddEnemyGlobalStatusStatusEffect", "_statusToApply": {"_statusReference": "Rage"}, "_stackAmount": {"_value": 3}}]}})");
  auto rage = assets.Load<StatusCore>("Rage"), omen = assets.Load<StatusCore>("Omen");
  auto& hero = AddFighter(FighterTeam::Player, {},
                          R"("children": [{"components": [{"type": "FighterStatusesHandler"}]}])");
  auto stacksOfNext = [&] {
    fights->SpawnEnemy(Enemy("SummonedImp"), {.HasSpawnAnimation = false});
    return Newest()->Statuses->GetStatusCurrentStacksAmount(*rage);
  };
  EXPECT_EQ(stacksOfNext(), 0);
  hero.Statuses->ApplyStatus({.Caster = &hero, .Status = omen});
  EXPECT_EQ(stacksOfNext(), 3);
  hero.Statuses->RemoveStatus(*omen);
  EXPECT_EQ(stacksOfNext(), 0);
}

TEST_F(EnemySpawningTest, NobodyHurtsWhoIsAppearing) {
  fights->SpawnEnemy(Enemy("AppearingImp"), {});
  RunFor(0.1);
  auto imp = Newest();
  for (bool isThere : {false, true}) {
    RunFor(0.8);
    EXPECT_EQ(imp->ActionsAuthorizer.CanPerform(FighterActionType::Cast), isThere);
    EXPECT_EQ(imp->HarmAuthorizer.CanReceive(FighterHarmType::Hit), isThere);
    EXPECT_EQ(imp->Shadow->Owner().IsActive(), isThere);
  }

  fights->SpawnEnemy(Enemy("AppearingImp"), {});
  RunFor(0.2);
  auto other = Newest();
  ASSERT_NE(other, imp);
  fights->FighterDied(*other);
  RunFor(2);
  EXPECT_FALSE(other->ActionsAuthorizer.CanPerform(FighterActionType::Cast)) << "the dead rest";
  EXPECT_FALSE(other->Shadow->Owner().IsActive());
}

TEST_F(EnemySpawningTest, MissionsHearOfEachKillOnce) {
  Missions missions(Add<GameMetricsManager>());
  fights->SpawnEnemy(Enemy("SummonedImp"), {.HasSpawnAnimation = false});
  auto imp = Newest();
  ASSERT_TRUE(imp);
  fights->FighterDied(*imp);
  fights->FighterDied(*imp);
  EXPECT_THAT(missions.Killed, testing::ElementsAre("summoned of Imps"));
  EXPECT_TRUE(imp->IsDead()) << "whatever becomes of the mission";
  EXPECT_TRUE(fights->Fighters().empty());
}

TEST_F(EnemySpawningTest, AnEnemyThatDoesNotExistIsLeftOut) {
  fights->SpawnEnemy({}, {});
  EXPECT_EQ(Logged("no such enemy"), 1);
}

TEST_F(EnemySpawningTest, AWonRoomForgetsItsEnemies) {
  auto& summon = AddFighter(FighterTeam::Player);
  for (auto* fighter : {&summon, &AddFighter(FighterTeam::Enemy), &AddFighter(FighterTeam::Neutral)})
    fights->RegisterFighter(*fighter);
  fights->ClearEnemyFighters();
  EXPECT_THAT(fights->Fighters(), testing::ElementsAre(Ref(&summon)));
}

}  // namespace
