// How fighters move through a room with a wall and a hole, and whom and what they find in it.
#include "engine/navigation/navigation.h"
#include "engine/template.h"
#include "game/combat/effects/effect_chain.h"
#include "game/fighters/fight/fighters_manager.h"
#include "game/fighters/movement/fighter_direction_handler.h"
#include "game/fighters/movement/fighter_nav_mesh_movement_handler.h"
#include "game/floors/floor_manager.h"
#include "tests/game/fighters/fighter_fixture.h"

using namespace engine;
using namespace game;

namespace {

// The training hall as its map shows it: (0, 0) is the lower left corner of the tile in column 12, row 4 from
// below. The hole is two tiles wide below (-2, 0), the inner wall begins at x = 3.
class MovementTest : public FighterTest {
 protected:
  MovementTest() {
    assets.AddJson("fighters.json", R"({
      "Walker": {"components": [{"type": "FighterEntity", "Team": "Player",
          "FighterMovementCollider": "feet", "TerrainMovementCollider": "feet/terrain"},
          {"type": "FighterDirectionHandler"}, {"type": "Body", "FreezeRotation": true},
          {"type": "FighterRbMovementHandler", "_movementCollidersParent": "feet", "_terrainCollider": "feet/terrain"}],
        "children": [{"name": "feet", "layer": "GroundedFighterMovementCollider",
          "components": [{"type": "CircleCollider", "Radius": 0.2}],
          "children": [{"name": "terrain", "layer": "GroundedTerrainMovementCollider",
            "components": [{"type": "CapsuleCollider", "Size": [0.6, 0.4], "Direction": "Horizontal"}]}]}]},
      "Roamer": {"components": [{"type": "FighterEntity", "Team": "Enemy"}, {"type": "FighterDirectionHandler"},
          {"type": "NavAgent"}, {"type": "FighterNavMeshMovementHandler"}]}})");
    assets.AddFolder("tests/game/training_room");
    world.Instantiate(*assets.Load<SceneObject>("TrainingGround"), Vec2{-12, -6});
    world.Instantiate(*assets.Load<SceneObject>("FightFloor"));
    Add<FightersManager>();
  }
  FighterEntity& Place(Vec2 position, FighterTeam team = FighterTeam::Player) {
    auto& fighter = *world.Instantiate(*assets.Load<SceneObject>("Walker"), position).Find<FighterEntity>();
    fighter.Team = team;
    Managers::Fighters->RegisterFighter(fighter);
    RunFor(0.02, 0.02);
    return fighter;
  }
  StartedMovement Dash(FighterEntity& fighter, Vec2 direction, float distance, float duration,
                       bool crossGaps = false, bool canBeInterrupted = false) {
    return fighter.Movement->StartFixedMovementWithDistanceAndDuration(
        {.Direction = direction, .CanBeInterrupted = canBeInterrupted, .CrossGaps = crossGaps}, distance,
        duration);
  }
  static bool CanMove(const FighterEntity& fighter) {
    return fighter.ActionsAuthorizer.CanPerform(FighterActionType::Move);
  }
  static bool StandsOnFloor(const FighterEntity& fighter) {
    return TargetSelectionUtils::CheckIfOnCorrectLayer(fighter.Movement->FighterColliderPosition(),
                                                       ArrivalLayers::FloorNoHolesNoWall, 0.15f);
  }

  Navigation navigation;
};

TEST_F(MovementTest, WalksAsFastAtEveryFrameRate) {
  for (double frame : {1 / 60., 1 / 30., 1 / 144.}) {
    auto& walker = Place({0, -2});
    for (double time = 0; time < 1; time += frame) {
      walker.Movement->MoveInDirection({-1, 0}, {-1, 0});
      world.Frame(frame);
    }
    EXPECT_NEAR(walker.Owner().Position().x, -100 / 33.f, 0.15f) << frame;
    RunFor(0.1, frame);
    EXPECT_EQ(walker.Movement->Velocity(), Vec2()) << "nobody steers it any more";
    walker.Owner().SetActive(false);
  }
}

TEST_F(MovementTest, FixedMovementsAddUpAndGiveTheLegsBack) {
  auto& fighter = Place({0, -2});
  auto dash = Dash(fighter, {-1, 0}, 2, 0.5f), push = Dash(fighter, {-1, 0}, 0.5f, 0.2f);
  fighter.Movement->MoveInDirection({0, 1}, {0, 1});
  EXPECT_FALSE(CanMove(fighter));
  RunFor(0.24, 0.02);
  EXPECT_TRUE(push.IsFinished());
  EXPECT_FALSE(dash.IsFinished());
  RunFor(0.4, 0.02);
  EXPECT_TRUE(dash.IsFinished());
  EXPECT_TRUE(CanMove(fighter));
  EXPECT_NEAR(Distance(fighter.Owner().Position(), {-2.5f, -2}), 0, 0.1f);
}

TEST_F(MovementTest, ADashIsAsLongWheneverItBegins) {
  for (double before : {0.02, 0.025, 0.031, 0.038})
    for (auto [rampUp, distance] : {std::pair{0.f, 1.1f}, {0.04f, 1.064f}}) {
      auto& fighter = Place({0, -2});
      RunFor(before, before);
      fighter.Movement->StartFixedMovementWithDurationLimit({.Direction = {-1, 0}, .RampUpDuration = rampUp},
                                                            10, 0.11f);
      RunFor(0.3, 1 / 60.);
      EXPECT_NEAR(fighter.Owner().Position().x, -distance, 0.01f) << before << " " << rampUp;
      fighter.Owner().SetActive(false);
    }
  auto& fighter = Place({0, -2});
  fighter.Movement->StartFixedMovementWithDistanceLimit({.Direction = {1, 0}}, -10, 1.1f);
  RunFor(0.3, 1 / 60.);
  EXPECT_NEAR(fighter.Owner().Position().x, -1.1f, 0.01f) << "backwards";
}

TEST_F(MovementTest, EveryWayToEndItGivesTheLegsBack) {
  struct Case {
    const char* name;
    void (*end)(FighterEntity&);
  };
  for (auto [name, end] :
       {Case{"interrupted", [](FighterEntity& fighter) { fighter.Movement->OnFighterInterrupted(); }},
        Case{"stopped", [](FighterEntity& fighter) { fighter.Movement->StopFixedMovement(); }},
        Case{"handler disabled", [](FighterEntity& fighter) { fighter.Movement->SetEnabled(false); }},
        Case{"switched off", [](FighterEntity& fighter) { fighter.Owner().SetActive(false); }}}) {
    auto& fighter = Place({0, -2});
    auto dash = Dash(fighter, {-1, 0}, 1, 1, false, true);
    RunFor(0.1, 0.02);
    end(fighter);
    EXPECT_TRUE(dash.IsFinished()) << name;
    fighter.Owner().SetActive(true);
    fighter.Movement->SetEnabled(true);
    RunFor(0.1, 0.02);
    EXPECT_TRUE(CanMove(fighter)) << name;
    auto next = Dash(fighter, {-1, 0}, 1, 0.1f);
    RunFor(0.2, 0.02);
    EXPECT_TRUE(next.IsFinished()) << name;
    fighter.Owner().SetActive(false);
  }
}

TEST_F(MovementTest, WhatLeadsNowhereIsFinishedAtOnce) {
  auto& fighter = Place({0, -2});
  for (auto [distance, duration] : {std::pair{1.f, 0.f}, {0.f, 0.f}, {0.f, 1.f}, {NAN, 1.f}})
    EXPECT_TRUE(Dash(fighter, {1, 0}, distance, duration).IsFinished());
  EXPECT_TRUE(CanMove(fighter));
  RunFor(0.1, 0.02);
  EXPECT_EQ(fighter.Owner().Position(), Vec2(0, -2));
}

TEST_F(MovementTest, JumpsOverAHoleOnlyWhenThereIsFloorBehindIt) {
  auto& jumper = Place({-0.5f, -0.5f});  // the hole reaches from -3 to -1
  auto jump = Dash(jumper, {-1, 0}, 2.5f, 0.3f, true);
  RunFor(0.5, 0.02);
  EXPECT_TRUE(jump.IsFinished());
  EXPECT_LT(jumper.Owner().Position().x, -3.2f);
  EXPECT_TRUE(TargetSelectionUtils::CheckIfOnCorrectLayer(jumper.Movement->FighterColliderPosition(),
                                                          ArrivalLayers::FloorNoHolesNoWall, 0.1f));

  auto& other = Place({-4, 0.5f});  // up there the hole is six tiles wide
  Dash(other, {1, 0.7f}, 2, 0.3f, true);
  RunFor(0.5, 0.02);
  EXPECT_TRUE(TargetSelectionUtils::CheckIfOnCorrectLayer(other.Movement->FighterColliderPosition(),
                                                          ArrivalLayers::Floor, 0.1f));
}

TEST_F(MovementTest, WhoJumpsAsItComesStillCantFly) {
  auto& newcomer = *world.Instantiate(*assets.Load<SceneObject>("Walker"), Vec2{0, -2}).Find<FighterEntity>();
  Dash(newcomer, {-1, 0}, 1, 0.1f, true);
  RunFor(0.3, 0.02);
  EXPECT_EQ(newcomer.TerrainMovementCollider->Owner().Layer(),
            LayerTable::Current().Named("GroundedTerrainMovementCollider"));
}

TEST_F(MovementTest, FindsItsWayUnlessSomethingHoldsIt) {
  auto& roamer =
      *world.Instantiate(*assets.Load<SceneObject>("Roamer"), Vec2{-5.5f, -0.5f}).Find<FighterEntity>();
  auto* movement = roamer.Find<FighterNavMeshMovementHandler>();
  movement->SetNavMeshParameters({}, 0.5f);  // as its last way had it
  bool hasArrived = false;
  Vec2 goal{0.5f, 0.5f};  // behind the hole
  roamer.StartRoutine(movement->MoveFighterToPosition(goal, 0.3f, [&] { hasArrived = true; }));
  RunFor(1, 0.02);
  EXPECT_GT(movement->Velocity().Length(), 2);
  EXPECT_EQ(roamer.Direction->CurrentDirection(), movement->Velocity().Normalized());

  roamer.ActionsAuthorizer.AddActionBlockers(ActionBlockerOrigin::External, {FighterActionType::Move});
  RunFor(0.1, 0.02);
  Vec2 held = roamer.Owner().Position();
  RunFor(0.3, 0.02);
  EXPECT_EQ(roamer.Owner().Position(), held);
  EXPECT_NE(roamer.Direction->CurrentDirection(), Vec2()) << "it goes on looking there";

  roamer.ActionsAuthorizer.ResetAllActionBlockers(ActionBlockerOrigin::External);
  RunFor(4, 0.02);
  EXPECT_TRUE(hasArrived);
  EXPECT_LT(Distance(roamer.Owner().Position(), goal), 0.31f);
}

// Whatever leads there: a dash that is too short or too fast for the eye, a blow in the middle of a jump.
TEST_F(MovementTest, NobodyEndsAboveAHole) {
  for (float duration : {0.22f, 0.15f, 0.11f, 0.07f})
    for (float distance = 4; distance < 5.2f; distance += 0.05f) {
      auto& fighter = Place({-5, -2.5f});  // the hole reaches from 1 to 3
      Dash(fighter, {0, 1}, distance, duration, true);
      RunFor(0.3, 0.02);
      EXPECT_TRUE(StandsOnFloor(fighter)) << duration << " " << distance;
      EXPECT_GT(fighter.Owner().Position().y, 0) << "it goes as far as it can";
      fighter.Owner().SetActive(false);
    }
  for (double time : {0.1, 0.14, 0.18}) {
    auto& fighter = Place({-5, -0.5f});
    Dash(fighter, {0, 1}, 4.5f, 0.22f, true, true);
    RunFor(time, 0.02);
    fighter.InterruptCurrentAction(true, false);
    RunFor(0.5, 0.02);
    EXPECT_TRUE(StandsOnFloor(fighter)) << time;
    EXPECT_TRUE(CanMove(fighter));
    fighter.Owner().SetActive(false);
  }
}

TEST_F(MovementTest, AWallHoldsWhateverPushes) {
  for (float speed : {2.f, 6.f, 12.f}) {
    Vec2 corner{6.69f, 4.78f};  // the room ends at (7, 5)
    auto& hero = *world.Instantiate(*assets.Load<SceneObject>("Hero"), corner).Find<FighterEntity>();
    std::vector<FighterEntity*> pushers;
    for (float angle : {185, 215}) {
      Vec2 way = Vec2{1, 0}.Rotated(angle);
      Vec2 place = hero.Owner().Position() + way * 1.5f;
      auto& grub = *world.Instantiate(*assets.Load<SceneObject>("Grub"), place).Find<FighterEntity>();
      grub.StartRoutine(grub.ReceiveDisplacement(-way, speed, 1.4f / speed));
      pushers.push_back(&grub);
    }
    Vec2 farthest;
    for (int i = 0; i < 100; ++i) {
      if (i > 35) hero.Movement->MoveInDirection({1, 0.5f}, {1, 0});
      world.Frame(0.02);
      farthest = Max(farthest, hero.Owner().Position());
    }
    EXPECT_LT(farthest.x, 7.1f) << speed;
    EXPECT_LT(farthest.y, 5.1f) << speed;
    for (auto* pusher : pushers) pusher->Owner().SetActive(false);
    RunFor(0.2, 0.02);
    EXPECT_TRUE(StandsOnFloor(hero)) << speed;
    hero.Owner().SetActive(false);
  }
}

TEST_F(MovementTest, WhoIsOutsideOfTheWorldIsFetched) {
  for (bool wasAway : {false, true}) {
    auto& fighter = Place({5, 1});
    fighter.Owner().SetActive(!wasAway);
    fighter.Owner().SetActive(true);
    Vec2 nowhere{15, 1};
    fighter.Movement->TeleportToPosition(nowhere);
    RunFor(4.5, 0.02);
    EXPECT_EQ(fighter.Owner().Position(), nowhere) << "it is given time to find a way itself";
    RunFor(2, 0.02);
    EXPECT_TRUE(StandsOnFloor(fighter)) << wasAway;
    fighter.Owner().SetActive(false);
  }
}

using enum LineOfSightType;

TEST_F(MovementTest, AimsByAngleThenDistanceThenSight) {
  auto& near = Place({1, -1}, FighterTeam::Enemy);
  auto& ahead = Place({2, 1}, FighterTeam::Enemy);
  auto& hidden = Place({5.5f, 0}, FighterTeam::Enemy);  // behind the inner wall
  auto& crate = Place({-1, 2.5f}, FighterTeam::Neutral);
  auto aim = [](Vec2 direction, std::vector<float> angles, float least, float most, LineOfSightType sight) {
    return TargetSelectionUtils::TryGetTarget({0, 0}, FighterTeam::Player, least, most, sight, direction,
                                              angles);
  };
  EXPECT_EQ(aim({}, {360}, -1, -1, None), &near);
  EXPECT_EQ(aim({2, 1}, {30, 360}, 0, 10, None), &ahead);
  EXPECT_EQ(aim({0, -1}, {30}, 0, 10, None), nullptr);
  EXPECT_EQ(aim({0, -1}, {45, 360}, 0, 10, None), &near);
  EXPECT_EQ(aim({}, {}, 3, 10, None), &hidden);
  EXPECT_EQ(aim({}, {}, 3, 10, LineOfSight), nullptr);
  near.HarmAuthorizer.GrantHarmImmunity(FighterHarmType::Targetable);
  EXPECT_EQ(aim({}, {}, 0, 10, None), &ahead);
  EXPECT_EQ(
      TargetSelectionUtils::GetPotentialTargets(&ahead, {0, 0}, ValidTargetsType::AlliesExceptCaster, -1, -1),
      (std::vector<Ref<FighterEntity>>{&hidden}));
  EXPECT_EQ(TargetSelectionUtils::TryGetTarget({0, 0}, FighterTeam::Enemy, 0, 10, None), nullptr)
      << "a crate is nobody's enemy but the player's";
  EXPECT_EQ(aim({-1, 2.5f}, {30}, 0, 10, None), &crate);
}

TEST_F(MovementTest, APlaceAroundATargetIsNeverOverAHoleOrInAWall) {
  AroundTargetValidPositionParameters ring;
  ring.MinDistanceFromTarget = 1;
  ring.MaxDistanceFromTarget = 3;
  ring.RequiredRadius = 0.3f;
  ring.ArrivalLayers = ArrivalLayers::FloorNoHolesNoWall;
  Vec2 target{-0.5f, -0.5f};
  int found = 0;
  for (int i = 0; i < 200; ++i) {
    auto place = TargetSelectionUtils::TryGetValidPositionAroundTarget({3, -2}, {}, target, ring);
    if (!place) continue;
    ++found;
    EXPECT_TRUE(
        TargetSelectionUtils::CheckIfOnCorrectLayer(*place, ArrivalLayers::FloorNoHolesNoWall, 0.29f));
    EXPECT_GE(Distance(*place, target), 0.99f);
    EXPECT_LE(Distance(*place, target), 3.01f);
  }
  EXPECT_EQ(found, 200);

  ring.FirstDistanceTriedMethod = ring.FirstAngleTriedMethod = FirstValueTriedMethod::SmallestFirst;
  ring.MinAngleWithTarget = ring.MaxAngleWithTarget = 0;
  EXPECT_LT(TargetSelectionUtils::TryGetValidPositionAroundTarget({4, -0.5f}, {}, {2, -0.5f}, ring)->x, 2)
      << "angle 0 lies beyond the target";
}

// Effects that move somebody.
class MovementEffectsTest : public MovementTest {
 protected:
  // Whether it has ended.
  std::shared_ptr<bool> Apply(const std::string& effect, FighterEntity& caster,
                              Ref<FighterEntity> target = {}) {
    std::string key = "Effect" + std::to_string(++_effects);
    assets.AddJson(key + ".json", "{\"" + key + "\": {\"components\": [{\"type\": " + effect + "}]}}");
    applied =
        world.Instantiate(*assets.Load<SceneObject>(key), caster.Owner().Position()).Find<CombatEffect>();
    auto hasEnded = std::make_shared<bool>();
    EffectChain::Run(*applied, {applied}, {&caster, target, origin, {}}, {},
                     [hasEnded] { *hasEnded = true; });
    return hasEnded;
  }
  static Vec2 PositionOf(const FighterEntity& fighter) { return fighter.Owner().Position(); }

  OriginPtr origin = std::make_shared<EffectsOriginExtraData>(std::vector<ContextPtr>());
  Ref<CombatEffect> applied;

 private:
  int _effects = 0;
};

TEST_F(MovementEffectsTest, DashUpToTheirTarget) {
  AttributesSnapshot fast;
  fast[AttributeType::AttackSpeed] = 200;
  origin->AttributesSnapshot = fast;
  const char* dash =
      R"("MoveToTargetCombatEffect", "_endCondition": "DistanceFromTarget", "_finalDistanceFromTarget": 1, "_duration": 0.6)";
  auto &caster = Place({-8, -2}), &target = Place({-4, -2}, FighterTeam::Enemy);
  auto hasEnded = Apply(dash, caster, &target);
  RunFor(0.2, 0.02);
  EXPECT_FALSE(*hasEnded);
  RunFor(0.14, 0.02);
  EXPECT_TRUE(*hasEnded) << "in half the time at twice the speed";
  EXPECT_NEAR(PositionOf(caster).x, -5, 0.1f);
  EXPECT_TRUE(*Apply(
      R"("MoveToTargetCombatEffect", "_endCondition": "DistanceFromTarget", "_finalDistanceFromTarget": 1.5, "_duration": 1)",
      caster, &target))
      << "it is nearer already";
}

TEST_F(MovementEffectsTest, StayWhenTheirCastOrTheirCasterIsGone) {
  const char* later = R"("MoveForwardCombatEffect", "_delay": 0.2, "_distance": 3, "_duration": 0.1)";
  for (bool isInterrupted : {true, false}) {
    auto& caster = Place({-8, -2});
    caster.Direction->LookInDirection({1, 0}, true);
    auto hasEnded = Apply(later, caster);
    if (isInterrupted)
      applied->SkillInterrupted(&caster, nullptr);
    else
      Managers::Fighters->FighterDied(caster);
    RunFor(0.5, 0.02);
    EXPECT_EQ(PositionOf(caster), (Vec2{-8, -2}));
    EXPECT_TRUE(*hasEnded);
    caster.Owner().SetActive(false);
  }
}

TEST_F(MovementEffectsTest, PullAndLetGo) {
  auto &caster = Place({-8, -2}), &target = Place({-4, -2}, FighterTeam::Enemy);
  const char* pull = R"("PullEnemyCombatEffect", "_speed": {"_value": 10}, "_finalDistance": 1)";
  auto hasEnded = Apply(pull, caster, &target);
  RunFor(0.6, 0.02);
  EXPECT_TRUE(*hasEnded);
  float reached = PositionOf(target).x;
  EXPECT_NEAR(reached, -7.75f, 0.15f) << "on the ground nobody slows down, and so slides a quarter farther";
  target.Attributes.OverrideAttributeValue(AttributeType::KnockbackResistance, 100);
  Apply(R"("AttractFightersCombatEffect", "_attractionForce": 20)", caster, &target);
  RunFor(0.1, 0.02);
  EXPECT_NEAR(PositionOf(target).x, reached, 0.01f);
}

TEST_F(MovementEffectsTest, TeleportOnlyToPlacesThatExist) {
  auto& caster = Place({-8, -2});
  EXPECT_TRUE(*Apply(R"("TeleportSelfCombatEffect", "_target": "Waypoint", "_waypoint": 7)", caster));
  EXPECT_EQ(PositionOf(caster), (Vec2{-8, -2}));
  EXPECT_TRUE(*Apply(
      R"("TeleportSelfCombatEffect", "_validPositionParametersIfNoTarget": {"MinDistanceFromTarget": 2, "MaxDistanceFromTarget": 3,
                        "RequiredRadius": 0.3})",
      caster));
  float distance = Distance(PositionOf(caster), {-8, -2});
  EXPECT_GE(distance, 1.9f);
  EXPECT_LE(distance, 3.1f);
}

}  // namespace
