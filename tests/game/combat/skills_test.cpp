// Casts from their start to their end, and what comes in between.
#include "engine/navigation/navigation.h"
#include "engine/template.h"
#include "game/combat/skills/lite_skill_core.h"
#include "game/combat/skills/skill_core.h"
#include "game/core/scenes/collider_bridge.h"
#include "game/fighters/enemies/enemy_entity.h"
#include "game/fighters/fight/fighters_manager.h"
#include "game/fighters/fighter_animations_handler.h"
#include "game/fighters/fighter_skills_handler.h"
#include "game/fighters/movement/fighter_direction_handler.h"
#include "game/fighters/movement/fighter_nav_mesh_movement_handler.h"
#include "game/floors/floor_manager.h"
#include "tests/game/combat/telling_effect.h"
#include "tests/game/fighters/fighter_fixture.h"
#include "tests/game/floors/test_floor.h"

using namespace engine;
using namespace game;

namespace {

using enum FighterActionType;

class SkillsTest : public FighterTest {
 protected:
  SkillsTest() {
    Add<FightersManager>();
    TellingEffect::Told = "";
  }

  // A skill of one behaviour for each effect, such as R"("Says": "a")".
  static std::string Skill(const std::string& fields, std::initializer_list<const char*> effects,
                           const char* type = "SkillCore") {
    std::string behaviours;
    for (auto* effect : effects)
      behaviours += std::string(behaviours.empty() ? "" : ",") +
                    R"({"components": [{"type": "AimForTargetSkillBehaviour", "_waitForEffectsEnd": true},
                                       {"type": "TellingEffect", )" +
                    effect + "}]}";
    return std::string(R"({"components": [{"type": ")") + type + "\", " + fields + R"(}], "children": [)" +
           behaviours + "]}";
  }
  FighterEntity& AddCaster(const std::string& skills) {
    auto& caster = AddFighter(FighterTeam::Player, {},
                              R"("children": [{"components": [{"type": "FighterAnimationsHandler"}]},
                              {"name": "skills", "components": [{"type": "FighterSkillsHandler"}],
                              "children": [)" +
                                  skills + "]}]");
    Managers::Fighters->RegisterFighter(caster);
    caster.OnCurrentActionFinished += {&caster, [this](const ContextPtr&) { ++finished; }};
    return caster;
  }
  FighterEntity& AddEnemy(Vec2 position, const char* name) {
    auto& enemy = AddFighter(FighterTeam::Enemy, position);
    enemy.AnalyticsName = name;
    Managers::Fighters->RegisterFighter(enemy);
    return enemy;
  }
  void AddWolfOfFlesh() {
    auto& wolf = AddFighter(FighterTeam::Enemy, {0.5f, 0}, R"("layer": "HurtBox")");
    wolf.Owner().Add<CircleCollider>().IsTrigger = true;
    wolf.AnalyticsName = "wolf";
  }
  static SkillCore& SkillOf(const FighterEntity& caster) { return *caster.Skills->Skills.front()->Skill; }
  static bool IsFree(const FighterEntity& caster) {
    return caster.ActionsAuthorizer.CanPerform(Move) && caster.ActionsAuthorizer.CanPerform(Cast) &&
           caster.HarmAuthorizer.CanReceive(FighterHarmType::Hitstun) &&
           caster.HarmAuthorizer.CanReceive(FighterHarmType::Interruption) && !caster.CurrentlyUsedSkill;
  }

  int finished = 0;
  static constexpr auto Free = R"("_canBeFreeAimed": true, "_startRecoveryAfterBehavioursEnded": true)";
};

TEST_F(SkillsTest, RunsItsBehavioursInOrderRecoversAndFreesItsCaster) {
  auto& caster = AddCaster(Skill(std::string(Free) + R"(, "_recoveryTime": 0.5)",
                                 {R"("Says": "a", "Delay": 0.2)", R"("Says": "b")"}));
  auto& skill = SkillOf(caster);
  caster.Attributes.OverrideAttributeValue(AttributeType::AttackSpeed, 200);
  EXPECT_TRUE(skill.Cast());
  EXPECT_FALSE(skill.Cast());
  EXPECT_EQ(caster.CurrentlyUsedSkill, Ref(&skill));
  EXPECT_FALSE(caster.ActionsAuthorizer.CanPerform(Move));
  EXPECT_EQ(TellingEffect::Told, "a");
  RunFor(0.3, 0.02);
  EXPECT_EQ(TellingEffect::Told, "ab");
  EXPECT_TRUE(caster.HarmAuthorizer.CanReceive(FighterHarmType::Hitstun)) << "it recovers";
  EXPECT_EQ(finished, 0);
  RunFor(0.2, 0.02);  // half the time at twice the speed
  EXPECT_EQ(TellingEffect::Told, "ab..");
  EXPECT_EQ(finished, 1);
  EXPECT_TRUE(IsFree(caster));
}

TEST_F(SkillsTest, WhatAnInterruptedCastLeftBehindNeverMeetsTheNext) {
  auto& caster =
      AddCaster(Skill(std::string(Free) + R"(, "_recoveryTime": 0.1)",
                      {R"("Says": "a", "Delay": 0.2)", R"("Says": "b", "Delay": 0.2)", R"("Says": "c")"}));
  SkillOf(caster).Cast();
  RunFor(0.1, 0.02);
  caster.InterruptCurrentAction(false, false);
  EXPECT_EQ(TellingEffect::TakeTold(), "a!!!");
  EXPECT_TRUE(IsFree(caster));
  SkillOf(caster).Cast();
  RunFor(0.15, 0.02);  // the first effect of the old cast has ended meanwhile
  EXPECT_EQ(TellingEffect::Told, "a");
  RunFor(0.6, 0.02);
  EXPECT_EQ(TellingEffect::Told, "abc...");
  EXPECT_EQ(finished, 1);
  EXPECT_TRUE(IsFree(caster));
}

TEST_F(SkillsTest, TheNextCastMayBeginWhereTheLastIsHeardToEnd) {
  auto& caster = AddCaster(Skill(Free, {R"("Says": "a", "Delay": 0.1)"}));
  Handler<const ContextPtr&> again{&caster, [&](const ContextPtr&) {
                                     if (finished < 20) SkillOf(caster).Cast();
                                   }};
  caster.OnCurrentActionFinished += again;
  SkillOf(caster).Cast();
  for (int i = 0; i < 19; ++i) {
    RunFor(0.1, 0.02);
    EXPECT_FALSE(caster.ActionsAuthorizer.CanPerform(Cast)) << i;
    EXPECT_TRUE(caster.CurrentlyUsedSkill);
  }
  RunFor(1, 0.02);
  EXPECT_EQ(finished, 20);
  EXPECT_TRUE(IsFree(caster));
}

TEST_F(SkillsTest, ACriticalHitBeforeTheCastIsNoneOfItsOwn) {
  auto& caster = AddCaster(Skill(Free, {R"("Says": "a", "Delay": 0.1)"}));
  auto& skill = SkillOf(caster);
  skill.PreSkillStartBehaviour +=
      {&skill, [&](Ref<FighterEntity>, Ref<FighterEntity>, const OriginPtr&) { skill.TriggeredCrit = true; }};
  skill.Cast();
  EXPECT_FALSE(skill.TriggeredCrit);
}

TEST_F(SkillsTest, GivesBackOnlyWhatItHolds) {
  auto& caster = AddCaster(Skill(std::string(Free) + R"(, "_recoveryTime": 1)", {R"("Says": "a")"}));
  caster.HarmAuthorizer.GrantHarmImmunity(FighterHarmType::Hitstun);  // a status does
  SkillOf(caster).Cast();
  RunFor(0.1, 0.02);
  caster.InterruptCurrentAction(false, false);
  EXPECT_FALSE(caster.HarmAuthorizer.CanReceive(FighterHarmType::Hitstun));
  caster.HarmAuthorizer.RevokeHarmImmunity(FighterHarmType::Hitstun);
  EXPECT_TRUE(IsFree(caster));
}

// Who has thrown a blade may use an ability while it flies, and goes on with it when the blade is back.
TEST_F(SkillsTest, ACastThatEndsDuringAnotherTakesNothingFromIt) {
  auto& caster = AddCaster(Skill(R"("_canBeFreeAimed": true)", {R"("Says": "blade", "Delay": 0.5)"}) + "," +
                           Skill(Free, {R"("Says": "ability", "Delay": 1)"}));
  auto& blade = SkillOf(caster);
  auto& ability = *caster.Skills->Skills.back()->Skill;
  ability.Context()->SkillType = SkillType::CharacterAbility;
  blade.Cast();
  caster.Animations->OnAnimationEnded();  // as a clip says
  RunFor(0.1, 0.02);
  EXPECT_TRUE(blade.HasRecovered());
  EXPECT_TRUE(ability.Cast());
  RunFor(0.6, 0.02);
  EXPECT_EQ(finished, 1) << "the blade is back";
  EXPECT_EQ(caster.CurrentlyUsedSkill, Ref(&ability));
  EXPECT_FALSE(blade.Cast());
  EXPECT_FALSE(caster.ActionsAuthorizer.CanPerform(Move));
  caster.InterruptCurrentAction(true, false);
  EXPECT_FALSE(ability.IsCasting());
  EXPECT_TRUE(IsFree(caster));
}

TEST_F(SkillsTest, ABlowBreaksOffWhatGoesOnAfterAnotherCast) {
  auto& caster = AddCaster(Skill(R"("_canBeFreeAimed": true)", {R"("Says": "blade", "Delay": 2)"}) + "," +
                           Skill(Free, {R"("Says": "ability", "Delay": 0.1)"}));
  caster.Skills->Skills.back()->SkillType = SkillType::CharacterAbility;
  SkillOf(caster).Cast();
  caster.Animations->OnAnimationEnded();
  EXPECT_TRUE(caster.Skills->Skills.back()->Skill->Cast());
  RunFor(0.3, 0.02);
  EXPECT_EQ(finished, 1) << "the ability is over, and the blade still flies";
  caster.InterruptCurrentAction(false, false);
  EXPECT_FALSE(SkillOf(caster).IsCasting());
  EXPECT_TRUE(IsFree(caster));
}

// Whatever clips, buttons and blows do to casts, and in whatever order: each holds its caster while it lasts,
// and no longer.
TEST_F(SkillsTest, HoldsItsCasterToItsEndAndNoLonger) {
  auto& caster = AddCaster(
      Skill(R"("_canBeFreeAimed": true, "_recoveryTime": 0.1)", {R"("Delay": 0.3)"}) + "," +
      Skill(
          R"("_canBeFreeAimed": true, "_startBehavioursInstantly": false, "_delayCast": true, "_delayCastTime": 0.1)",
          {R"("Delay": 0.1)", R"("Fails": true)"}) +
      "," + Skill(std::string(Free) + R"(, "_recoveryTime": 0.2)", {R"("Delay": 0.2)"}) + "," +
      Skill(R"("_canBeFreeAimed": true)", {R"("Delay": 0.1)"}));
  auto& skills = caster.Skills->Skills;
  skills[2]->SkillType = skills[3]->SkillType = SkillType::CharacterAbility;
  int casts = 0;
  for (int i = 0; i < 10000; ++i) {
    const auto& next = skills[static_cast<size_t>(Random::Range(0, 4))];
    switch (Random::Range(0, 8)) {
      case 0:
      case 1:
        casts += next->Skill->Cast();
        break;
      case 2:
        caster.InterruptCurrentAction(Random::Range(0, 4) == 0, false);
        break;
      case 3:
        caster.Animations->OnStartAllBehaviours();
        break;
      case 4:
        caster.Animations->OnStartBehaviour(Random::Range(0, 3));
        break;
      case 5:  // no clip ends before it has begun something
        caster.Animations->OnStartBehaviour(0);
        caster.Animations->OnAnimationEnded();
        break;
      default:
        world.Frame(0.05);
    }
    for (const auto& skill : skills)
      ASSERT_FALSE(skill->Skill->IsCasting() && caster.ActionsAuthorizer.CanPerform(Cast)) << i;
  }
  EXPECT_GT(casts, 300);
  for (int i = 0; i < 3; ++i) {
    caster.Animations->OnStartAllBehaviours();
    caster.Animations->OnAnimationEnded();
    RunFor(1, 0.05);
  }
  for (const auto& skill : skills) EXPECT_FALSE(skill->Skill->IsCasting());
  EXPECT_TRUE(IsFree(caster));
}

TEST_F(SkillsTest, AFailingOrEndlessBehaviourDoesNotHoldTheCasterForEver) {
  auto& caster = AddCaster(Skill(Free, {R"("Says": "a", "Delay": 0.1, "Fails": true)", R"("Says": "b")"}));
  SkillOf(caster).Cast();
  RunFor(0.3, 0.02);
  EXPECT_EQ(TellingEffect::Told, "ab..");
  EXPECT_TRUE(IsFree(caster));

  SkillOf(caster).Cast();
  SkillOf(caster).Owner().SetActive(false);
  EXPECT_TRUE(IsFree(caster));
}

TEST_F(SkillsTest, ABiElementWhoseClipSaysNothingGoesOnByItself) {
  assets.AddJson("bi.json", R"({"Embermist": {"type": "BiElemConfig", "_schools": ["Combustion", "Mist"]}})");
  auto& caster = AddCaster(
      Skill(R"("_canBeFreeAimed": true, "_startBehavioursInstantly": false, "_config": "Embermist")",
            {R"("Says": "a")"}, "BiElemSkillCore"));
  SkillOf(caster).Context()->SkillType = SkillType::BiElem;
  EXPECT_TRUE(SkillOf(caster).Cast());
  EXPECT_FALSE(caster.ActionsAuthorizer.CanPerform(BiElem));
  caster.InterruptCurrentAction(false, false);  // nobody can
  RunFor(1.9, 0.1);
  EXPECT_EQ(TellingEffect::Told, "");
  RunFor(0.3, 0.1);
  EXPECT_EQ(TellingEffect::Told, "a.");
  EXPECT_EQ(Logged("Skill completion fallback triggered for Embermist. Behaviours started: False, behaviours "
                   "completed: False, recovery started: False, recovered: False."),
            1);
  EXPECT_TRUE(IsFree(caster));
}

TEST_F(SkillsTest, NeedsATargetUnlessItIsFreeAimed) {
  auto& caster = AddCaster(
      Skill(R"("MaxDistanceToTarget": 5, "_autoTarget": true, "_startRecoveryAfterBehavioursEnded": true)",
            {R"("Says": "?")"}));
  auto& skill = SkillOf(caster);
  EXPECT_FALSE(skill.Cast());
  AddEnemy({3, 2.5f}, "wolf");  // 40 degrees off
  AddEnemy({-9, 0}, "far");
  EXPECT_FALSE(skill.TryCast({1, 0}, SkillTargetingType::ThinPreferredDirection));
  EXPECT_TRUE(skill.TryCast({1, 0}, SkillTargetingType::BroadPreferredDirectionGlobalFallback));
  EXPECT_EQ(TellingEffect::Told, "wolf.");
  EXPECT_EQ(caster.Direction->CurrentDirectionType(), FighterDirectionType::Right);
}

TEST_F(SkillsTest, StrikesWhomItsBehaviourChooses) {
  for (int x : {3, 1, 2}) AddEnemy({static_cast<float>(x), 0}, ("wolf" + std::to_string(x)).c_str());
  constexpr auto AtPlace = "AimForSpecificDistanceTargetSkillBehavior",
                 Several = "AimForMultipleTargetsSkillBehaviour", Self = "ApplyEffectsToSelfSkillBehaviour",
                 Nearest = "AimForNewClosestTargetSkillBehaviour";
  for (
      auto [type, fields, struck] : std::initializer_list<std::array<const char*, 3>>{
          {AtPlace, R"("_distancePosition": 1)", "wolf2"},
          {AtPlace, R"("_distancePosition": 4)", "wolf2"},
          {AtPlace,
           R"("_distancePosition": 4, "_forceDistancePositionOnCycle": true, "_cycledDistancePosition": 2)",
           "wolf3"},
          {AtPlace, R"("_distancePosition": 4, "_cycleBackToClosestTargets": false)", ""},
          {AtPlace, R"("_maxDistanceToTarget": 0.5)", ""},
          {Several, R"("_maxAmountOfTargets": 2)", "wolf1wolf2"},
          {Several, R"("_maxDistanceToTarget": 0.5)", "nobody"},
          {Several,
           R"("_distanceOrigin": "Target", "_maxDistanceToTarget": 1.5, "_minDistanceToCaster": 1.5, "_maxDistanceToCaster": 9)",
           "wolf2"},
          {Several, R"("_distanceOrigin": "Target", "_minDistanceToCaster": 1.5)", "nobody"},
          {Nearest, R"("_minRange": 1.5, "_maxRange": 9)", "wolf2"},
          {Self, R"("_filterScalingLevel": true, "_maxLevel": 2)", "hero"},
          {Self, R"("_filterScalingLevel": true, "_minLevel": 1, "_maxLevel": 2)", ""},
      }) {
    auto& caster = AddCaster(
        std::string(
            R"({"components": [{"type": "SkillCore", "_autoTarget": true, "MaxDistanceToTarget": 9, )") +
        Free + R"(}], "children": [{"components": [{"type": ")" + type + "\", " + fields +
        R"(}, {"type": "TellingEffect", "Says": "?"}]}]})");
    caster.AnalyticsName = "hero";
    TellingEffect::Told = "";
    SkillOf(caster).Cast();
    EXPECT_EQ(TellingEffect::Told, std::string(struck) + ".") << type << fields;
    caster.Owner().SetActive(false);
  }
}

TEST_F(SkillsTest, HelpsTheBossOfItsRoomIfThereIsOne) {
  assets.AddJson("families", R"({"Mites": {"type": "EnemyArchetype", "_enemyType": "Basic"},
                                 "Kings": {"type": "EnemyArchetype", "_enemyType": "Boss"}})");
  auto& caster = AddCaster(
      std::string(R"({"components": [{"type": "SkillCore", )") + Free +
      R"(}], "children": [{"components": [{"type": "AimForClosestBossSkillBehaviour"}, {"type": "TellingEffect", "Says": "?"}]}]})");
  auto help = [&] {
    SkillOf(caster).Cast();
    RunFor(0.1);
    return TellingEffect::TakeTold();
  };
  auto& manager = Add<FloorManager>();
  EXPECT_EQ(help(), ".") << "no room";

  TestFloor floor;
  manager.FloorGenerator = &floor;
  EXPECT_EQ(help(), ".") << "nobody there";
  auto& enemy = AddEnemy({9, 0}, "king").Owner().Add<EnemyEntity>();
  floor.Fight->RegisterEnemy(enemy);
  for (auto [family, told] : {std::pair{"Mites", "."}, {"Kings", "king."}}) {
    enemy.EnemyArchetype = assets.Load<EnemyArchetype>(family);
    EXPECT_EQ(help(), told);
  }
}

TEST_F(SkillsTest, ALiteSkillRunsBesideTheOthersAndNotTwice) {
  auto& caster = AddCaster(
      Skill(R"("_id": "kick")", {R"("Says": "a", "Delay": 0.1)", R"("Says": "b")"}, "LiteSkillCore"));
  auto& skill = *caster.Skills->LiteSkills.front()->LiteSkill;
  skill.Cast();
  skill.Cast();
  EXPECT_FALSE(skill.CanBeUsed());
  EXPECT_TRUE(IsFree(caster));
  RunFor(0.2, 0.02);
  EXPECT_EQ(TellingEffect::Told, "ab");
  EXPECT_TRUE(skill.CanBeUsed());
}

// What behaviours do that listen to their caster.
TEST_F(SkillsTest, StrikesBackWhileItLastsAndLeavesABlessingBehind) {
  auto behaviour = [](const char* type, const char* says) {
    return std::string(R"({"components": [{"type": ")") + type +
           R"("}, {"type": "TellingEffect", "Says": ")" + says + R"("}]})";
  };
  auto& caster = AddCaster(
      std::string(R"({"components": [{"type": "SkillCore", "_canBeFreeAimed": true}], "children": [)") +
      behaviour("ApplyOnHitReceivedSkillBehaviour", "h") + "," +
      behaviour("ApplyEffectsOnSkillEndSkillBehaviour", "e") + "," +
      behaviour("ApplyOverDistanceSkillBehaviour", "d") + "]}");
  auto hit = [&] {
    caster.OnHitReceived.Invoke({&caster, DamageType::Physical, DamageChannel::BasicDamage, false, 1});
  };
  for (int i = 0; i < 2; ++i) {
    SkillOf(caster).Cast();
    hit();
    RunFor(0.02, 0.02);
    caster.Owner().SetPosition(caster.Owner().Position() + Vec2{3.5f, 0});
    RunFor(0.02, 0.02);
    EXPECT_EQ(TellingEffect::TakeTold(), "hddd");
    caster.InterruptCurrentAction(false, false);
    hit();
    EXPECT_EQ(TellingEffect::TakeTold(), "!!e!") << "once, however often it was cast";
  }
}

// Whatever keeps an effect waiting until its skill recovers, or is over.
TEST_F(SkillsTest, NothingLastsLongerThanItsSkill) {
  for (const char* recovery : {"0", "0.4"}) {
    auto& caster = AddCaster(std::string(R"({"components": [{"type": "SkillCore", "_recoveryTime": )") +
                             recovery + ", " + Free +
                             R"(}], "children": [{"components": [{"type": "ApplyEffectsToSelfSkillBehaviour"},
          {"type": "TellingEffect", "Delay": 0.2},
          {"type": "ModifyDamageTakenCombatEffect", "_damageTypes": ["Physical"], "_damageIncreasePercentage": {"_value": 50}},
          {"type": "GrantImmunitiesCombatEffect", "_immunities": ["Damage"], "_endCondition": "SkillAnimationFinished"}]}]})");
    SkillOf(caster).Cast();
    RunFor(1, 0.02);
    EXPECT_EQ(caster.PhysicalDamageReceivedMultiplier, 1) << recovery;
    EXPECT_TRUE(caster.HarmAuthorizer.CanReceive(FighterHarmType::Damage)) << recovery;
  }
}

TEST_F(SkillsTest, EachCastOfARowLeavesItsBlessing) {
  auto& caster =
      AddCaster(std::string(R"({"components": [{"type": "SkillCore", )") + Free + R"(}], "children": [
          {"components": [{"type": "ApplyEffectsOnSkillEndSkillBehaviour"}, {"type": "TellingEffect", "Says": "e"}]},
          {"components": [{"type": "AimForTargetSkillBehaviour", "_waitForEffectsEnd": true}, {"type": "TellingEffect", "Delay": 0.1}]}]})");
  caster.OnCurrentActionFinished += {&caster, [&](const ContextPtr&) {
                                       if (finished < 4) SkillOf(caster).Cast();
                                     }};
  SkillOf(caster).Cast();
  RunFor(1, 0.02);
  EXPECT_EQ(finished, 4);
  EXPECT_EQ(std::ranges::count(TellingEffect::Told, 'e'), 4);
}

TEST_F(SkillsTest, AHitBoxStrikesEachOnce) {
  auto& caster = AddCaster(
      std::string(R"({"name": "cleave", "components": [{"type": "SkillCore", "_canBeFreeAimed": true}],
    "children": [{"name": "swing", "components": [{"type": "CollidersSkillBehaviour", "_overrideColliderBridges": true,
                                  "_colliderBridges": ["skills/cleave/swing/blade"], "_canHitAFighterMultipleTimes": true,
                                  "_delayBeforeCanHitFighterAgain": 0.3}, {"type": "TellingEffect", "Says": "?"}],
                  "children": [{"name": "blade", "layer": "HitBox", "active": false,
                                "components": [{"type": "ColliderBridge"}, {"type": "CircleCollider", "IsTrigger": true}]}]}]})"));
  AddWolfOfFlesh();
  SkillOf(caster).Cast();
  RunFor(0.1, 0.02);
  EXPECT_EQ(TellingEffect::TakeTold(), "");
  for (auto* bridge : caster.Owner().FindAll<ColliderBridge>()) bridge->Owner().SetActive(true);
  RunFor(0.2, 0.02);
  EXPECT_EQ(TellingEffect::TakeTold(), "wolf");
  RunFor(0.2, 0.02);
  EXPECT_EQ(TellingEffect::TakeTold(), "wolf");
}

TEST_F(SkillsTest, AWhirlStrikesWhoeverIsInsideInEachStep) {
  auto& caster = AddCaster(
      std::string(R"({"components": [{"type": "SkillCore", )") + Free +
      R"(}], "children": [{"components": [{"type": "CollidersOverTimeSkillBehaviour", "_duration": 0.09}, {"type": "TellingEffect", "Says": "?"}]}]},
      {"name": "blade", "layer": "HitBox", "active": false, "components": [{"type": "ColliderBridge"}, {"type": "CircleCollider", "IsTrigger": true}]})");
  auto& blade = *caster.Owner().FindAll<ColliderBridge>().front();
  caster.Skills->HitBoxColliders.push_back(&blade);
  AddWolfOfFlesh();
  auto whirl = [&](double seconds) {
    SkillOf(caster).Cast();
    blade.Owner().SetActive(true);
    RunFor(seconds, 0.02);
    blade.Owner().SetActive(false);
  };
  whirl(0.2);
  EXPECT_EQ(TellingEffect::TakeTold(), "wolfwolfwolfwolf.");
  EXPECT_TRUE(IsFree(caster));
  whirl(0.04);
  caster.InterruptCurrentAction(false, false);
  RunFor(0.1, 0.02);
  EXPECT_EQ(TellingEffect::TakeTold(), "wolfwolf!");
}

TEST_F(SkillsTest, FollowsItsTargetAlsoInTheTwentiethCastOfARow) {
  auto& caster = AddCaster(Skill(
      R"("_autoTarget": true, "_trackTargetDuringCast": true, "MaxDistanceToTarget": 9, "_startRecoveryAfterBehavioursEnded": true)",
      {R"("Delay": 0.1)"}));
  auto& wolf = AddEnemy({3, 0}, "wolf");
  caster.OnCurrentActionFinished += {&caster, [&](const ContextPtr&) { SkillOf(caster).Cast(); }};
  SkillOf(caster).Cast();
  for (int i = 0; i < 200 && finished < 20; ++i) world.Frame(0.02);
  wolf.Owner().SetPosition({0, 3});
  RunFor(0.06, 0.02);
  EXPECT_EQ(finished, 20);
  EXPECT_GT(caster.Direction->CurrentDirection().y, 0.5f);
}

TEST_F(SkillsTest, WalksAwayFromThePlayerWhileItLasts) {
  Navigation navigation;
  assets.AddFolder("tests/game/training_room");
  world.Instantiate(*assets.Load<SceneObject>("TrainingGround"), Vec2{-12, -6});
  world.Instantiate(*assets.Load<SceneObject>("FightFloor"));
  assets.AddJson("player", R"({"TestHero": {"components": [{"type": "FighterEntity", "Team": "Player"},
      {"type": "PlayerEntity"}, {"type": "PlayerManager", "_player": "."}]}})");
  world.Instantiate(*assets.Load<SceneObject>("TestHero"), Vec2{0, -2});
  auto& caster = AddCaster(
      R"({"components": [{"type": "SkillCore", "_canBeFreeAimed": true, "_canMoveDuringSkill": true}], "children": [
      {"components": [{"type": "ApplyEffectsWhileMovingSkillBehaviour", "_target": "AwayFromPlayer", "_awayDistance": 4}]}]})");
  caster.Owner().Add<NavAgent>();
  caster.Movement = &caster.Owner().Add<FighterNavMeshMovementHandler>();
  caster.Owner().SetPosition({-1, -2});
  for (int i = 0; i < 2; ++i) {
    float before = caster.Owner().Position().x;
    SkillOf(caster).Cast();
    RunFor(0.4, 0.02);
    EXPECT_LT(caster.Owner().Position().x, before - 0.5f);
    caster.InterruptCurrentAction(false, false);
    RunFor(0.1, 0.02);
    EXPECT_EQ(caster.Movement->Velocity(), Vec2());
  }
}

}  // namespace
