// Whatever a skill sends out, and whatever becomes of that: its caster is free again in the end.
#include <fmt/format.h>

#include "engine/random.h"
#include "engine/template.h"
#include "game/combat/projectiles/projectile_behaviour.h"
#include "game/combat/skills/skill_core.h"
#include "game/fighters/fight/hit_description.h"
#include "game/fighters/fighter_animations_handler.h"
#include "game/fighters/fighter_skills_handler.h"
#include "game/fighters/movement/fighter_direction_handler.h"
#include "tests/game/combat/effects_fixture.h"

using namespace engine;
using namespace game;

namespace {

class HeldCastsTest : public EffectsTest {
 protected:
  std::string Shot(const std::string& kind, const std::string& fields) {
    bool isSolid = kind == "PhysicsControlledProjectileBehaviour";
    return Add(fmt::format(
        R"({{"layer": "{}", "components": [{{"type": "{}", {}}}, {}]}})",
        isSolid ? "FloorProjectileHitbox" : "ProjectileHitbox", kind, fields,
        isSolid
            ? R"({"type": "Body", "FreezeRotation": true}, {"type": "CircleCollider", "Radius": 0.2})"
            : R"({"type": "Body", "Type": "Kinematic"}, {"type": "CircleCollider", "IsTrigger": true, "Radius": 0.2})"));
  }
  std::string Area(const std::string& kind, const std::string& fields) {
    return Add(fmt::format(R"({{"layer": "HitBox", "components": [
        {{"type": "{}", "_lifetime": {{"_value": 0.5}}, {}}}, {{"type": "LineRenderer"}},
        {{"type": "CircleCollider", "IsTrigger": true, "Radius": 1}}, {{"type": "TellingEffect", "Says": "?"}}]}})",
                           kind, fields));
  }
  static std::string Fire(const std::string& shot, const std::string& fields) {
    return fmt::format(R"({{"type": "InstantiateProjectileCombatEffect", "_projectileAsset": "{}",
        "_waitForAllProjectilesDestruction": true, "_lifeTime": {{"_value": 0.5}}, {}}})",
                       shot, fields);
  }
  static std::string Spread(const std::string& area) {
    return fmt::format(R"({{"type": "InstantiateAoeCombatEffect", "_spawnType": "OnCaster", "_aoeAsset": "{}",
        "_waitForAoesDestruction": true}})",
                       area);
  }

  // Its one skill has one behaviour, with the given effects.
  FighterEntity& AddHero(const std::string& effects,
                         const std::string& skill = R"("_startRecoveryAfterBehavioursEnded": true)") {
    auto& hero = AddFighter(FighterTeam::Player, {},
                            fmt::format(R"("children": [
        {{"name": "body", "components": [{{"type": "Animator", "_controller": "HeldCastsBody"}},
            {{"type": "FighterAnimationsHandler", "_fighterAnimator": "body"}}]}},
        {{"name": "skills", "components": [{{"type": "FighterSkillsHandler"}}], "children": [
          {{"components": [{{"type": "SkillCore", "_id": "Tried", "_canBeFreeAimed": true, {}}}], "children": [
            {{"components": [{{"type": "AimForTargetSkillBehaviour", "_waitForEffectsEnd": true}}, {}]}}]}}]}}])",
                                        skill, effects));
    Managers::Fighters->RegisterFighter(hero);
    hero.Direction->LookInDirection(Vec2{1, 0}, true);
    return hero;
  }

  // How long the cast holds its caster, who goes somewhere else right after it.
  double Holds(FighterEntity& hero, Vec2 goesTo = {}) {
    auto& skill = *hero.Skills->Skills.front()->Skill;
    EXPECT_TRUE(skill.Cast());
    double start = GameClock.now;
    RunFor(0.1, 1 / 60.);
    hero.Owner().SetPosition(goesTo);
    while (skill.IsCasting() && GameClock.now < start + 30) world.Frame(1 / 60.);
    return GameClock.now - start;
  }

  void SetUp() override {
    assets.AddJson("held_casts_body.json", R"({
      "HeldCastsBody": {"type": "AnimatorController", "States": {
        "Idle": {"Clip": "HeldCastsRest", "Loop": true},
        "Strikes": {"Clip": "HeldCastsStrike", "Next": {"Idle": "finished"}},
        "Bows": {"Clip": "HeldCastsRest", "Next": {"Idle": "finished"}}}},
      "HeldCastsRest": {"type": "AnimationClip", "Length": 0.4},
      "HeldCastsStrike": {"type": "AnimationClip", "Length": 0.4}})");
  }

 private:
  int _added = 0;
  std::string Add(const std::string& record) {
    std::string key = fmt::format("Sent{}", ++_added);
    assets.AddJson(key + ".json", fmt::format(R"({{"{}": {}}})", key, record));
    return key;
  }
};

TEST_F(HeldCastsTest, WhatAreSentOutAlwaysComeToAnEnd) {
  auto& wall = world.Add("wall");
  wall.SetLayer(LayerTable::Current().Named("ProjectileWall"));
  wall.SetPosition({1.5f, 0});
  auto& box = wall.Add<BoxCollider>();
  box.Size = {0.3f, 6};
  box.Reshape();

  const std::string returns = R"("ReturnToCasterAfterBehaviourEnd": true)";
  const std::string straight = R"("_initialDirection": "OwnRotation", )" + returns;
  struct Case {
    const char* what;
    std::string effect;
    Vec2 goesTo{};
  };
  for (
      const auto& [what, effect, goesTo] : {
          Case{"links nobody",
               Spread(Area("LinkAreaOfEffectsBehaviour", R"("MaxDistanceToLink": {"_value": 3})"))},
          Case{"holds nobody",
               Spread(Area("BreakableLinkAreaOfEffectsBehaviour", R"("MaxDistanceToLink": {"_value": 3})"))},
          Case{"flies past its caster",
               Fire(Shot("StraightProjectileBehaviour", straight), R"("_speed": 150)"),
               {0, 0.4f}},
          Case{"is never near enough",
               Fire(Shot("StraightProjectileBehaviour", straight + R"(, "DistanceToCatch": 0)"),
                    R"("_speed": 9)"),
               {0, 0.4f}},
          Case{"is slower than its caster",
               Fire(Shot("MortarProjectileBehaviour",
                         returns + R"(, "_offsetType": "World", "_targetOffset": [3, 0])"),
                    R"("_speed": 0)"),
               {0, 3}},
          Case{"lies behind a wall",
               Fire(Shot("PhysicsControlledProjectileBehaviour", returns),
                    R"("_speed": 5, "_destroyOnWallCollision": false, "_projectileSpawnOffset": [0, -2.5])")},
          Case{
              "switches its own object off",
              Fire(
                  Shot(
                      "StraightProjectileBehaviour",
                      R"("_delayWallDetectorActivation": true, "_wallDetectorActivationDelay": 0.1, "_wallDetector": ".")"),
                  R"("_speed": 3)")},
      }) {
    auto& hero = AddHero(effect);
    EXPECT_LT(Holds(hero, goesTo), 4) << what;
    hero.Owner().SetActive(false);
  }
}

// The clip may be missing, say nothing, or be replaced by what an effect plays.
TEST_F(HeldCastsTest, ASilentClipHoldsNobody) {
  struct Case {
    const char* skill;
    const char* effect;
  };
  for (
      auto [skill, effect] : {
          Case{R"("_fighterAnimationName": "Strkies")", R"({"type": "TellingEffect", "Says": "a"})"},
          Case{R"("_fighterAnimationName": "Strikes", "_startBehavioursInstantly": false)",
               R"({"type": "TellingEffect", "Says": "a"})"},
          Case{
              R"("_fighterAnimationName": "Strikes")",
              R"({"type": "PlayAnimationCombatEffect", "_fighterAnimationName": "Bows"}, {"type": "TellingEffect", "Says": "a"})"},
      }) {
    auto& hero = AddHero(effect, skill);
    EXPECT_LT(Holds(hero), 1.5) << skill;
    EXPECT_EQ(Told(), "a.") << skill;
    EXPECT_TRUE(hero.ActionsAuthorizer.CanPerform(FighterActionType::Move)) << skill;
    hero.Owner().SetActive(false);
  }
}

TEST_F(HeldCastsTest, TwoWhoStrikeBackAtEachOtherStopAtOnce) {
  auto add = [&](FighterTeam team, Vec2 place) -> FighterEntity& {
    auto& fighter = AddFighter(team, place, R"("children": [{"components": [{"type": "FighterSkillsHandler"}],
        "children": [{"components": [{"type": "SkillCore", "_canBeFreeAimed": true}], "children": [{"components": [
          {"type": "ApplyOnHitReceivedSkillBehaviour"},
          {"type": "DealHitCombatEffect", "_damagesAmount": {"_value": 1}}]}]}]}])");
    Managers::Fighters->RegisterFighter(fighter);
    fighter.Attributes.OverrideAttributeValue(AttributeType::Hp, 1000);
    fighter.Attributes.SetCurrentAmount(AttributeType::Hp, 1000);
    EXPECT_TRUE(fighter.Skills->Skills.front()->Skill->Cast());
    return fighter;
  };
  auto& hero = add(FighterTeam::Player, {});
  auto& thorny = add(FighterTeam::Enemy, {1, 0});
  auto hit = std::make_shared<HitDescription>();
  hit->Caster = &hero;
  hit->Target = &thorny;
  hit->DamagesAmount = 1;
  hit->Origin = origin;
  Managers::Fighters->HitFighter(hit);
  EXPECT_LT(hero.CurrentHp(), 1000);
  EXPECT_GT(hero.CurrentHp() + thorny.CurrentHp(), 1990);
}

TEST_F(HeldCastsTest, ABombThatIsBlownAwayHurtsNobody) {
  auto& hero = AddTarget({3, 0}, "hero", FighterTeam::Player);
  auto& thrower = AddFighter(FighterTeam::Enemy, {}, R"("children": [{"components": [
      {"type": "InstantiateProjectileCombatEffect", "_projectileAsset": "Bomb", "_spawnRotation": "None",
       "_projectileSpawnPosition": "TowardsTarget", "_speed": 5, "_lifeTime": {"_value": 1.6}}]}])");
  Managers::Fighters->RegisterFighter(thrower);
  Apply(thrower, &hero);
  auto* bomb = Active<ProjectileBehaviour>().at(0);
  for (int i = 0; i < 200 && bomb->Owner().Position().x < 2.2f; ++i) world.Frame(1 / 60.);
  hero.Attributes.OverrideAttributeValue(AttributeType::Hp, 1000);
  hero.Attributes.SetCurrentAmount(AttributeType::Hp, 1000);
  bomb->ForceProjectileDestruction(&hero);
  RunFor(1, 1 / 60.);
  EXPECT_EQ(hero.CurrentHp(), 1000);
}

// Skills that nobody has thought of. A fault shows here before a player, or an author, meets it.
TEST_F(HeldCastsTest, SkillsComposedByChanceEndToo) {
  auto any = [](std::initializer_list<std::string> choices) {
    return *(choices.begin() + Random::Range(0, static_cast<int>(choices.size())));
  };
  auto flag = [&] { return any({"true", "false"}); };
  AddTarget({2, 0}, "a");
  AddTarget({3, 1}, "b");
  for (int seed = 0; seed < 60; ++seed) {
    Random::Seed(static_cast<uint32_t>(seed));
    auto shot = [&] {
      return Fire(
          Shot(any({"StraightProjectileBehaviour", "TargetedProjectileBehaviour", "MortarProjectileBehaviour",
                    "BouncingProjectileBehaviour", "PhysicsControlledProjectileBehaviour"}),
               fmt::format(
                   R"("ReturnToCasterAfterBehaviourEnd": {}, "DistanceToCatch": {}, "DelayBeforeReturn": {},
                           "ResetHitListBeforeReturn": {}, "StartBehaviourImmediately": {})",
                   flag(), any({"0", "0.3", "1"}), any({"0", "0.4"}), flag(), flag())),
          fmt::format(R"("_speed": {}, "_useAttackSpeed": {}, "_rampUpSpeed": {}, "_rampUpSpeedDuration": 0.3,
                      "_destroyOnFighterCollision": {}, "_projectileSpawnPosition": {}, "_projectileAmount": {{"_value": {}}})",
                      any({"0", "3", "20", "90"}), flag(), flag(), flag(),
                      any({"0", "1", "2", "3", "4", "5", "8", "9", "10", "12"}), any({"1", "3"})));
    };
    auto area = [&] {
      return Spread(
          Area(any({"AreaOfEffectsBehaviour", "LinkAreaOfEffectsBehaviour",
                    "BreakableLinkAreaOfEffectsBehaviour"}),
               fmt::format(
                   R"("_useAttackSpeed": {}, "_destroyOnFirstHit": {}, "_destroyIfCasterIsInterrupted": {})",
                   flag(), flag(), flag())));
    };
    std::string effects;
    for (int i = Random::Range(1, 4); i > 0; --i)
      effects += (effects.empty() ? "" : ", ") + (Random::Range(0, 3) == 0 ? area() : shot());
    auto& hero =
        AddHero(effects, fmt::format(R"("_fighterAnimationName": "{}", "_startBehavioursInstantly": {},
        "_startRecoveryAfterBehavioursEnded": {}, "_autoTarget": {}, "MaxDistanceToTarget": 9)",
                                     any({"Strikes", "Bows", ""}), flag(), flag(), flag()));
    EXPECT_LT(Holds(hero, {static_cast<float>(Random::Range(-2, 2)), 0}), 20)
        << "seed " << seed << ": " << effects;
    hero.Owner().SetActive(false);
  }
}

}  // namespace
