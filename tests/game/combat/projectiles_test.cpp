// What flies, whom it hits, and how it ends.
#include "engine/template.h"
#include "game/combat/projectiles/projectile_behaviour.h"
#include "game/fighters/movement/fighter_direction_handler.h"
#include "tests/game/combat/effects_fixture.h"

using namespace engine;
using namespace game;

namespace {

class ProjectilesTest : public EffectsTest {
 protected:
  // `fields` are the projectile's own; it flies for two seconds at three units a second unless `shot` says
  // more.
  FighterEntity& AddShooter(const std::string& kind, const std::string& fields,
                            const std::string& shot = "") {
    std::string key = "TestProjectile" + std::to_string(++_projectiles);
    assets.AddJson(key + ".json", "{\"" + key + R"(": {"layer": "ProjectileHitbox", "components": [
        {"type": ")" + kind + "\"" + (fields.empty() ? "" : ", ") +
                                      fields + R"(},
        {"type": "Body", "Type": "Kinematic"}, {"type": "CircleCollider", "IsTrigger": true, "Radius": 0.2},
        {"type": "TellingEffect", "Says": "?"}]}})");
    auto& caster =
        AddCaster(R"({"type": "InstantiateProjectileCombatEffect", "_waitForAllProjectilesDestruction": true,
        "_lifeTime": {"_value": 2}, "_projectileAsset": ")" +
                  key + "\"" + (shot.empty() ? "" : ", ") + shot + "}");
    caster.Direction->LookInDirection(Vec2{1, 0}, true);
    return caster;
  }
  void AddWall(Vec2 position, Vec2 size) {
    auto& wall = world.Add("wall");
    wall.SetLayer(LayerTable::Current().Named("ProjectileWall"));
    wall.SetPosition(position);
    auto& box = wall.Add<BoxCollider>();
    box.Size = size;
    box.Reshape();
  }

 private:
  int _projectiles = 0;
};

constexpr auto Straight = R"("_initialDirection": "OwnRotation")";

TEST_F(ProjectilesTest, EachKindFliesItsOwnWay) {
  struct Case {
    const char* kind;
    const char* fields;
    const char* shot;
    Vec2 afterOneSecond;
    const char* hit;
    float end;
  };
  auto& near = AddTarget({2, 0}, "near ");
  AddTarget({4, 0}, "far ");
  for (auto [kind, fields, shot, place, hit, end] : {
           Case{"StraightProjectileBehaviour", Straight, "", {3, 0}, "near far ", 2},
           Case{"StraightProjectileBehaviour",
                Straight,
                R"("_destroyOnFighterCollision": true, "_speed": 1)",
                {1, 0},
                "near ",
                1.5f},
           Case{"StraightProjectileBehaviour",
                R"("_initialDirection": "OwnRotation", "_angularMovementType": "ConstantAngularMovement",
                   "_angularSpeed": 90, "_stopRotationAfterAngle": true, "_maxRotationAmount": 90)",
                R"("_speed": 1)",
                {0.64f, 0.63f},
                "",
                2},
           Case{"TargetedProjectileBehaviour",
                R"("AngularSpeed": 360, "_canOnlyHitTarget": true, "_distanceBeforeStopping": 0.3)",
                R"("_spawnRotation": "None")",
                {2, 0},
                "near ",
                2},
           Case{"MortarProjectileBehaviour", R"("_mortarMaxHeight": 3)", "", {1, 0}, "nobody", 2},
           Case{"PhysicsControlledProjectileBehaviour",
                R"("_rampDownSpeed": true, "_rampDownDuration": 1)",
                "",
                {3, 0},
                "near far ",
                2},
       }) {
    auto& caster = AddShooter(kind, fields, shot);
    Apply(caster, &near);
    RunFor(1, 0.02);
    ASSERT_EQ(Active<ProjectileBehaviour>().size(), 1u) << kind << shot;
    Vec2 position = Active<ProjectileBehaviour>()[0]->Owner().Position();
    EXPECT_LT(Distance(position, place), 0.35f) << kind << shot << position.x << " " << position.y;
    double start = GameClock.now - 1;
    for (ended = 0; !ended && GameClock.now < start + 5;) world.Frame(0.02);
    EXPECT_NEAR(GameClock.now - start, end, 0.1) << kind << shot;
    EXPECT_EQ(Told(), hit) << kind << shot;
    caster.Owner().SetActive(false);
  }
}

TEST_F(ProjectilesTest, ABoomerangStrikesEachOnItsWayThereAndBack) {
  AddTarget({1, 0}, "a");
  AddTarget({2, 0}, "b");
  AddTarget({3, 0}, "c");  // where it turns around
  auto& caster = AddShooter("StraightProjectileBehaviour",
                            std::string(Straight) + R"(, "ReturnToCasterAfterBehaviourEnd": true,
                                "CanHitAfterBehaviourEnd": true, "ResetHitListBeforeReturn": true)",
                            R"("_speed": 1.5)");
  Apply(caster);
  RunFor(4.5, 0.01);  // some frames have no physics step
  EXPECT_EQ(Told(), "abccba");
  EXPECT_EQ(ended, 1);
}

TEST_F(ProjectilesTest, WhatHitsBeforeItFliesDoesNotFlyOn) {
  AddTarget({0.4f, 0}, "near ");
  AddTarget({2, 0}, "far ");
  auto& caster =
      AddShooter("StraightProjectileBehaviour",
                 std::string(Straight) + R"(, "StartBehaviourImmediately": false, "StartBehaviourDelay": 0.5,
                     "ReturnToCasterAfterBehaviourEnd": true, "DelayBeforeReturn": 3)",
                 R"("_destroyOnFighterCollision": true)");
  Apply(caster);
  RunFor(2, 0.02);
  EXPECT_EQ(Told(), "near ");
}

TEST_F(ProjectilesTest, ABouncingOneGoesFromOneToTheNextAndGivesUpBehindAWall) {
  auto& first = AddTarget({2, 0}, "a");
  AddTarget({4, 0}, "b");
  AddTarget({2, 3}, "c");
  auto& caster =
      AddShooter("BouncingProjectileBehaviour",
                 R"("BouncesAmount": {"_value": 5}, "MaxDistanceToBounce": 5, "AngularSpeed": 720)");
  Apply(caster, &first);
  RunFor(8, 0.02);
  EXPECT_EQ(Told(), "abc");
  EXPECT_EQ(ended, 1);

  auto& hidden = AddTarget({-4, 0}, "h");
  hidden.Owner().Find<CircleCollider>()->SetEnabled(false);
  Apply(caster, &hidden);
  RunFor(12, 0.02);
  EXPECT_EQ(ended, 2);
}

TEST_F(ProjectilesTest, ABouncingOneHurtsNobodyWhoWalksIntoItsBurst) {
  assets.AddJson(
      "wisp.json",
      R"({"TellingWisp": {"template": "WispShot", "components": [{"type": "TellingEffect", "Says": "?"}]}})");
  auto& target = AddTarget({4, 0}, "a");
  AddWall({2, 0}, {0.5f, 4});
  auto& caster = AddCaster(
      R"({"type": "InstantiateProjectileCombatEffect", "_lifeTime": {"_value": 2}, "_projectileAsset": "TellingWisp"})");
  caster.Direction->LookInDirection(Vec2{1, 0}, true);
  Apply(caster, &target);
  auto* wisp = Active<ProjectileBehaviour>().at(0);
  for (int i = 0; i < 100 && !wisp->IsBeingDestroyed(); ++i) world.Frame(0.02);
  target.Owner().SetPosition(wisp->Owner().Position());
  RunFor(1, 0.02);
  EXPECT_EQ(Told(), "");
}

TEST_F(ProjectilesTest, WallsStopItAndImmunityDoesNot) {
  auto& ghost = AddTarget({1, 0}, "ghost ");
  ghost.HarmAuthorizer.GrantHarmImmunity(FighterHarmType::Hit);
  AddTarget({4, 0}, "hidden");
  AddWall({3, 0}, {0.5f, 4});
  auto& caster = AddShooter("StraightProjectileBehaviour",
                            std::string(Straight) + R"(, "_applyEffectsOnWallCollision": true)",
                            R"("_destroyOnFighterCollision": true)");
  Apply(caster);
  RunFor(1, 0.02);
  EXPECT_EQ(Told(), "ghost nobody");
  EXPECT_EQ(ended, 1);
}

TEST_F(ProjectilesTest, PooledOnesKeepNothingOfTheirLastUse) {
  AddTarget({1, 0}, "a");
  auto& caster = AddShooter("StraightProjectileBehaviour", Straight,
                            R"("_rampUpSpeed": true, "_rampUpSpeedDuration": 0.5)");
  for (int i = 0; i < 50; ++i) {
    Apply(caster);
    RunFor(0.3, 0.02);
  }
  RunFor(2, 0.02);
  EXPECT_EQ(Told(), std::string(50, 'a'));
  EXPECT_EQ(ended, 50);
  size_t made = 0;
  for (auto& object : world.Objects()) made += object->FindAll<ProjectileBehaviour>().size();
  EXPECT_LE(made, 8u);
}

TEST_F(ProjectilesTest, IsDestroyedOnceAndForNobodyWhenItIsGone) {
  auto& caster = AddShooter("StraightProjectileBehaviour", Straight);
  auto& guard = AddTarget({9, 9}, "guard");
  int destroyed = 0;
  guard.OnProjectileDestroyed +=
      {&guard, [&](Ref<FighterEntity>, Ref<FighterEntity> whose) { destroyed += whose == Ref(&caster); }};
  Apply(caster);
  auto* projectile = Active<ProjectileBehaviour>().at(0);
  projectile->ForceProjectileDestruction(&guard);
  projectile->ForceProjectileDestruction(&guard);
  EXPECT_EQ(destroyed, 1);
  RunFor(0.1);
  EXPECT_EQ(ended, 1);
}

TEST_F(ProjectilesTest, WhatBurstsStaysWhereItIsAndHurtsNobodyOnceItWasDestroyed) {
  auto& target = AddTarget({6, 0}, "t");
  AddWall({3, 0}, {0.5f, 4});
  auto& caster = AddCaster(
      R"({"type": "InstantiateProjectileCombatEffect", "_projectileAsset": "WispShot", "_lifeTime": {"_value": 2}})");
  auto hp = target.CurrentHp();
  Apply(caster, &target);
  auto& wisp = Active<ProjectileBehaviour>().at(0)->Owner();
  for (int i = 0; i < 100 && wisp.Position().x < 2.4f; ++i) world.Frame(0.02);
  RunFor(0.06, 0.02);
  Vec2 place = wisp.Position();
  RunFor(0.1, 0.02);
  EXPECT_TRUE(wisp.IsActive());
  EXPECT_EQ(wisp.Position(), place) << "at the wall";

  RunFor(1, 0.02);
  Apply(caster, &target);
  wisp.SetPosition({5, 0});
  RunFor(0.04, 0.02);
  wisp.Find<ProjectileBehaviour>()->ForceProjectileDestruction(&target);
  wisp.SetPosition({6, 0});
  RunFor(0.1, 0.02);
  EXPECT_TRUE(wisp.IsActive());
  EXPECT_EQ(target.CurrentHp(), hp);
}

// How many, which way, and how far from the middle.
TEST_F(ProjectilesTest, PatternsAreWhatTheySay) {
  auto& target = AddTarget({0, 4}, "t");
  AddTarget({3, 4}, "u");
  struct Case {
    const char* pattern;
    std::vector<float> angles;
    std::vector<Vec2> places;
  };
  for (
      const auto& [pattern, angles, places] : {
          Case{R"("_projectileSpawnPosition": "InFrontOfCaster")", {90}, {{0, 0}}},
          Case{
              R"("_projectileSpawnPosition": "EvenlySpreadAroundCaster", "_projectileAmount": {"_value": 7})",
              {0, 51, 102, 153, -156, -105, -54},
              {}},
          Case{
              R"("_projectileSpawnPosition": "EvenlySpreadAroundCaster", "_projectileAmount": {"_value": 0})",
              {},
              {}},
          Case{R"("_projectileSpawnPosition": "EvenlySpreadAroundTarget", "_projectileAmount": {"_value": 2},
                   "_projectileSpawnOffset": [0, -1])",
               {0, 180},
               {{0, 3}, {0, 5}}},
          Case{R"("_projectileSpawnPosition": "ConeInFrontOfCaster", "_projectileAmount": {"_value": 3},
                   "_angleBetweenProjectiles": 15, "_minAngleOffset": 5, "_maxAngleOffset": 5)",
               {80, 95, 110},
               {}},
          Case{R"("_projectileSpawnPosition": "LineInFrontOfCaster", "_projectileAmount": {"_value": 2},
                   "_spacingBetweenProjectiles": 1)",
               {90, 90},
               {{0, 0.5f}, {0, -0.5f}}},
          Case{R"("_projectileSpawnPosition": "LinePerpendicularToTarget", "_projectileAmount": {"_value": 3},
                   "_spacingBetweenProjectiles": 2, "_additionalDistanceFromCaster": 1)",
               {0, 0, 0},
               {{2, 5}, {0, 5}, {-2, 5}}},
          Case{R"("_projectileSpawnPosition": "TowardsTarget")", {180}, {}},
          Case{
              R"("_projectileSpawnPosition": "OnTargetTowardsNewTargetsExceptOrginalTarget", "_maxRange": 5)",
              {90},
              {{0, 4}}},
          Case{R"("_projectileSpawnPosition": "OnTarget", "_spawnRotation": "TowardsCaster")", {0}, {{0, 4}}},
          Case{R"("_projectileSpawnPosition": "InFrontOfCaster", "_spawnRotation": "ReverseCasterRotation")",
               {-90},
               {}},
      }) {
    auto& caster = AddShooter("ProjectileBehaviour", "", pattern);
    Apply(caster, &target);
    auto projectiles = Active<ProjectileBehaviour>();
    ASSERT_EQ(projectiles.size(), angles.size()) << pattern;
    for (size_t i = 0; i < angles.size(); ++i) {
      EXPECT_NEAR(std::remainder(projectiles[i]->Owner().Rotation() - angles[i], 360.f), 0, 0.01f)
          << pattern << i;
      if (i < places.size())
        EXPECT_LT(Distance(projectiles[i]->Owner().Position(), places[i]), 0.01f) << pattern << i;
    }
    RunFor(2.1);
    caster.Owner().SetActive(false);
  }
}

// Around the hall's hole, whose edge is one unit to the left.
TEST_F(ProjectilesTest, AppearsOnlyWhereItMay) {
  assets.AddFolder("tests/game/training_room");
  world.Instantiate(*assets.Load<SceneObject>("TrainingGround"), Vec2{-12, -6});
  world.Instantiate(*assets.Load<SceneObject>("FightFloor"));
  struct Case {
    const char* fields;
    Vec2 caster;
    std::vector<Vec2> places;
  };
  for (const auto& [fields, place, places] : {
           Case{R"("_arrivalLayerRadius": 0.3)", {0, 0}, {{0, 1.5f}, {0, -1.5f}, {1.5f, 0}}},
           Case{R"("_arrivalLayerRadius": 0.3, "_reduceOffsetUntilSuitablePositionIsFound": true)",
                {0, 0},
                {{0, 1.5f}, {-0.5f, 0}, {0, -1.5f}, {1.5f, 0}}},
           Case{R"("_reduceOffsetUntilSuitablePositionIsFound": true, "_maxOffsetReduction": [-1, -1])",
                {-2.2f, 1.5f},
                {}},
       }) {
    auto& caster = AddShooter("ProjectileBehaviour", "",
                              std::string(R"("_projectileSpawnPosition": "EvenlySpreadAroundCaster",
        "_projectileAmount": {"_value": 4}, "_projectileSpawnOffset": [0, 1.5], "_checkArrivalLayers": true, )") +
                                  fields);
    caster.Owner().SetPosition(place);
    Apply(caster);
    auto projectiles = Active<ProjectileBehaviour>();
    ASSERT_EQ(projectiles.size(), places.size()) << fields;
    for (size_t i = 0; i < places.size(); ++i)
      EXPECT_LT(Distance(projectiles[i]->Owner().Position(), places[i]), 0.01f) << fields << i;
    RunFor(2.1);
    caster.Owner().SetActive(false);
  }
}

TEST_F(ProjectilesTest, WavesEndWithTheirCaster) {
  auto& caster = AddShooter("StraightProjectileBehaviour", Straight,
                            R"("_spawnWaves": true, "_wavesAmount": 3, "_timeBetweenWaves": 0.5)");
  Apply(caster);
  RunFor(0.2, 0.02);
  caster.SetIsDead(true);
  RunFor(1, 0.02);
  EXPECT_EQ(Active<ProjectileBehaviour>().size(), 1u);
  RunFor(1, 0.02);
  EXPECT_EQ(ended, 1);
}

}  // namespace
