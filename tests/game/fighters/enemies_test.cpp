// How creatures think: whom they notice, what they choose, and when they may do it again.
#include <map>
#include <numeric>

#include "engine/navigation/navigation.h"
#include "engine/template.h"
#include "game/combat/skills/skill_core.h"
#include "game/core/pools/pooled_entities_manager.h"
#include "game/fighters/currency_loot_drop_handler.h"
#include "game/fighters/enemies/ai_state_machine.h"
#include "game/fighters/enemies/enemy_archetype.h"
#include "game/fighters/enemies/enemy_config.h"
#include "game/fighters/feedback/danger_mark.h"
#include "game/fighters/fight/fighters_manager.h"
#include "tests/game/fighters/fighter_fixture.h"

using namespace engine;
using namespace game;

namespace {

// The training hall with a hero who stands still.
class EnemiesTest : public FighterTest {
 protected:
  EnemiesTest() {
    Add<PooledEntitiesManager>();
    assets.AddJson("enemies", R"({
      "StillHero": {"layer": "HurtBox", "components": [{"type": "FighterEntity", "Team": "Player", "_destroyFighterOnDeath": false}, {"type": "FighterDirectionHandler"},
        {"type": "PlayerEntity"}, {"type": "PlayerManager", "_player": "."}, {"type": "CircleCollider", "IsTrigger": true, "Radius": 0.4}]},
      "Dozer": {"components": [{"type": "FighterEntity", "Team": "Enemy"}, {"type": "FighterDirectionHandler"}, {"type": "EnemyEntity"},
        {"type": "AiStateMachine", "_graph": "DozerGraph", "_aiSetupConfig": "EnemyMind"}]},
      "DozerGraph": {"type": "AiActionGraph", "ActionBlocks": [
        {"ActionSetups": [{"type": "TakeRandomDecisionAiActionConfig", "Decisions": [
                            {"Weight": 0, "Outcome": {"TargetActionBlockIndex": 2}}, {"Weight": 1, "Outcome": {"TargetActionBlockIndex": 1}}]},
                          {"type": "ForceInterruptFighterAiActionConfig", "Outcome": {"TargetActionBlockIndex": 2}}]},
        {"ActionSetups": [{"type": "WaitAiActionConfig", "OnWaitComplete": {"TargetActionBlockIndex": 2}},
                          {"type": "WaitForAggroAiActionConfig", "AggroValue": true, "OnAggroValueObtained": {"TargetActionBlockIndex": 2}}]},
        {"ActionSetups": []}]},
      "DozerConfig": {"type": "EnemyConfig", "_id": "Dozer", "_archetype": "GrubFamily", "_initialAttributes": "GrubAttributes", "_enemyPrefabReference": "Dozer"},
      "IceDozer": {"type": "EnemyConfig", "_id": "IceDozer", "_school": "Ice"},
      "Dozers": {"type": "EnemyArchetype", "HasVariantsForEachSchool": true, "EnemyArchetypeVariants": ["DozerConfig", "IceDozer"]}
    })");
    assets.AddFolder("tests/game/training_room");
    world.Instantiate(*assets.Load<SceneObject>("TrainingGround"), Vec2{-12, -6});
    for (auto* object : {"FightFloor", "Fight"}) world.Instantiate(*assets.Load<SceneObject>(object));
    hero = world.Instantiate(*assets.Load<SceneObject>("StillHero"), Vec2{-6, -2}).Find<FighterEntity>();
    hero->Attributes.OverrideAttributeValue(AttributeType::Hp, 1e6f);
    Managers::Fighters->RegisterFighter(*hero);
  }

  FighterEntity& Send(const char* enemy, Vec2 position, bool hasAggro = true) {
    Managers::Fighters->SpawnEnemy({.EnemyConfig = assets.Load<EnemyConfig>(enemy),
                                    .EnemyArchetype = assets.Load<EnemyArchetype>("GrubFamily"),
                                    .SpawnPosition = position},
                                   {.HasSpawnAnimation = false, .HasAggro = hasAggro});
    return *Managers::Fighters->Fighters().back();
  }

  Navigation navigation;
  Ref<FighterEntity> hero;
};

TEST_F(EnemiesTest, AShooterKeepsItsDistanceAndItsTurns) {
  auto& spitter = Send("SpitterConfig", {2, 3});
  std::map<std::string, double> lastCast;
  double last = -100;
  int casts = 0;
  float nearest = 100;
  spitter.OnActionStarted += {&spitter, [&] {
                                double now = GameClock.now;
                                std::string skill = spitter.CurrentlyUsedSkill->Id();
                                if (lastCast.contains(skill))
                                  EXPECT_GE(now - lastCast[skill], skill == "Spit" ? 1.5 : 4) << skill;
                                EXPECT_GE(now - last, 1.2) << "what they all wait";
                                lastCast[skill] = last = now;
                                ++casts;
                              }};
  for (double end = GameClock.now + 30; GameClock.now < end; world.Frame(0.02))
    nearest = std::min(nearest, Distance(spitter.Owner().Position(), hero->Owner().Position()));
  EXPECT_GE(casts, 5);
  EXPECT_EQ(lastCast.size(), 2u);
  EXPECT_GT(nearest, 2);
  EXPECT_LT(hero->CurrentHp(), 1e6f);
  EXPECT_EQ(Logged("error"), 0);
}

TEST_F(EnemiesTest, TheDeadFinishNothing) {
  auto& grub = Send("GrubConfig", {-5, -2});
  for (int i = 0; i < 500 && !grub.CurrentlyUsedSkill; ++i) world.Frame(0.02);
  ASSERT_TRUE(grub.CurrentlyUsedSkill);
  int begun = 0;
  grub.OnActionStarted += {&grub, [&] { ++begun; }};
  Managers::Fighters->FighterDied(grub);
  RunFor(2.5, 0.02);
  EXPECT_EQ(begun, 0);
  EXPECT_EQ(hero->CurrentHp(), 1e6f);
}

TEST_F(EnemiesTest, TellsItsDeveloperWhatItThinks) {
  assets.AddJson("telling", R"({
    "TellingGrub": {"template": "Grub", "name": "Teller", "with": [{"type": "AiStateMachine", "_debugMode": true}]},
    "TellingConfig": {"type": "EnemyConfig", "_id": "Teller", "_archetype": "GrubFamily", "_initialAttributes": "GrubAttributes", "_enemyPrefabReference": "TellingGrub"}})");
  auto& teller = Send("TellingConfig", {-2, -2});
  for (int i = 0; i < 500 && !Logged("Action Block 3 strike finished outcome 4</color> for Teller"); ++i)
    world.Frame(0.02);
  Managers::Fighters->FighterDied(teller);
  RunFor(0.1, 0.02);
  for (auto* text : {"<color=green>AI STARTED</color> for Teller with graph HunterGraph and config EnemyMind",
                     "<color=yellow>Action Block 0 wait for aggro finished outcome 1</color> for Teller",
                     "<color=blue>Action Block 2 come close started</color> for Teller",
                     "---> Starting Action: CastSkillAiActionPlayer for Teller",
                     "<color=red>AI STOPPED</color> for Teller with graph HunterGraph and config EnemyMind"})
    EXPECT_GE(Logged(text), 1) << text;
}

TEST_F(EnemiesTest, CooldownsBeginWhenAllCastsAreDone) {
  auto& grub = Send("GrubConfig", {-5, -2});
  auto& skills = *grub.Find<EnemySkillsHandler>();
  auto& bite = skills.SkillsData[0];
  bite.CastMultipleTimes = true;
  bite.CastAmount = 3;
  bite.MinCooldown = bite.MaxCooldown = 50;
  int begun = 0;
  grub.OnActionStarted += {&grub, [&] { ++begun; }};
  auto passUntil = [&](auto condition) {
    for (int i = 0; i < 1000 && !condition(); ++i) world.Frame(0.02);
  };
  passUntil([&] { return bite.RemainingCooldown() > 40; });
  EXPECT_EQ(begun, 3);

  bite.ReadyAt = 0;
  passUntil([&] { return begun == 4; });
  grub.Halt();
  passUntil([&] { return !bite.IsReady(); });
  EXPECT_EQ(begun, 4) << "an interrupted cast isn't repeated";
  EXPECT_LE(bite.RemainingCooldown(), 1.75f);
}

// The hero steps back between two bites.
TEST_F(EnemiesTest, HalfARowOfCastsNeedsItsRestToo) {
  auto& grub = Send("GrubConfig", {-5, -2});
  auto& bite = grub.Find<EnemySkillsHandler>()->SkillsData[0];
  bite.CastMultipleTimes = true;
  bite.CastAmount = 3;
  bite.MinCooldown = bite.MaxCooldown = 50;
  int begun = 0;
  grub.OnActionStarted += {&grub, [&] { ++begun; }};
  grub.OnCurrentActionFinished += {&grub, [&](const ContextPtr&) { hero->Owner().SetPosition({-6, 4}); }};
  for (int i = 0; i < 1000 && bite.RemainingCooldown() < 40; ++i) world.Frame(0.02);
  EXPECT_EQ(begun, 1);
  EXPECT_GT(bite.RemainingCooldown(), 40);
}

TEST_F(EnemiesTest, WhoeverCannotWalkThinksInPeace) {
  assets.AddJson("turret", R"({
    "Turret": {"components": [{"type": "FighterEntity", "Team": "Enemy"}, {"type": "FighterDirectionHandler"}, {"type": "EnemyEntity"},
      {"type": "EnemySkillsHandler"}, {"type": "AiStateMachine", "_graph": "HunterGraph", "_aiSetupConfig": "EnemyMind"}]},
    "TurretConfig": {"type": "EnemyConfig", "_id": "Turret", "_archetype": "GrubFamily", "_initialAttributes": "GrubAttributes", "_enemyPrefabReference": "Turret"}})");
  Send("TurretConfig", {-4, -2});
  RunFor(5, 0.02);
  EXPECT_EQ(Logged("error"), 0);
}

TEST_F(EnemiesTest, SkillsWaitForEachOtherAndFitTheDistance) {
  auto& warden = Send("WardenConfig", {-3, -2});
  auto& skills = *warden.Find<EnemySkillsHandler>();
  auto &beam = skills.SkillsData[0], &tether = skills.SkillsData[1], &bomb = skills.SkillsData[2];
  skills.RestrictSkillsBySchools({School::Light, School::Ice, School::Combustion});
  skills.CooldownReduction = 0.5f;
  skills.GlobalCooldown = 2;
  beam.MinCooldown = 4.5f;
  beam.MaxCooldown = 6;
  beam.ReadyAt = 0;
  tether.ReadyAt = GameClock.now + 9;
  bomb.ReadyAt = 0;
  bomb.PreventCooldownReduction = true;
  skills.StartCooldown(beam.Skill, false);
  EXPECT_GE(beam.RemainingCooldown(), 2.25f);
  EXPECT_LE(beam.RemainingCooldown(), 3);
  EXPECT_FLOAT_EQ(tether.RemainingCooldown(), 9) << "a longer one stays";
  EXPECT_FLOAT_EQ(bomb.RemainingCooldown(), 2);
  EXPECT_EQ(skills.SelectLowestCdUsableSkill(), bomb.Skill);

  // The hero stands three steps away.
  for (auto& data : skills.SkillsData) data.ReadyAt = -1;
  beam.Skill->MaxDistanceToTarget = 4;
  tether.Skill->MaxDistanceToTarget = 8;
  bomb.Skill->MinDistanceToTarget = 5;
  EXPECT_EQ(skills.SelectClosestInRangeUsableSkill(), tether.Skill);
  skills.RestrictSkillsBySchools({School::Light, School::Combustion});
  EXPECT_EQ(skills.SelectClosestInRangeUsableSkill(), beam.Skill);
  skills.RestrictSkillsBySchools({});
  EXPECT_FALSE(skills.SelectLowestCdUsableSkill());
}

TEST_F(EnemiesTest, OnlyWhoIsTakenOutOfTheFightStopsForGood) {
  for (bool isTakenOut : {false, true}) {
    auto& grub = Send("GrubConfig", {-5, -2});
    int begun = 0;
    grub.OnActionStarted += {&grub, [&] { ++begun; }};
    if (isTakenOut) grub.Find<EnemyEntity>()->DeactivateEnemy();
    grub.Owner().SetActive(false);
    RunFor(1, 0.02);
    grub.Owner().SetActive(true);
    RunFor(5, 0.02);
    EXPECT_EQ(begun > 0, !isTakenOut);
    Managers::Fighters->FighterDied(grub);
  }
}

TEST_F(EnemiesTest, BlocksLeadOnAtTheNextThought) {
  for (bool isNoticed : {false, true}) {
    auto& dozer = Send("DozerConfig", {2, 3}, false);
    auto& mind = *dozer.Find<AiStateMachine>();
    EXPECT_EQ(mind.CurrentActionBlockIndex(), 0);
    world.Frame(0.02);
    EXPECT_EQ(mind.CurrentActionBlockIndex(), 1) << "the first to decide decides";
    RunFor(0.1, 0.02);
    mind.HasAggro = isNoticed;
    RunFor(0.4, 0.02);
    EXPECT_EQ(mind.CurrentActionBlockIndex(), isNoticed ? 2 : 1);
    RunFor(0.9, 0.02);
    EXPECT_EQ(mind.CurrentActionBlockIndex(), 2);
  }
}

TEST_F(EnemiesTest, WalksUntilItIsThereOrGetsNoNearer) {
  assets.AddJson("courier", R"({
    "Courier": {"template": "Grub", "name": "Courier", "with": [{"type": "AiStateMachine", "_graph": "CourierGraph"}]},
    "CourierGraph": {"type": "AiActionGraph", "ActionBlocks": [
      {"ActionSetups": [{"type": "MoveToPositionAiActionConfig", "FinishedMoving": {"TargetActionBlockIndex": 1},
                         "AroundTargetPosition": {"ArrivalLayers": "Any"}}]},
      {"ActionSetups": []}]},
    "CourierConfig": {"type": "EnemyConfig", "_id": "Courier", "_archetype": "GrubFamily", "_initialAttributes": "GrubAttributes", "_enemyPrefabReference": "Courier"}})");
  for (Vec2 goal : {Vec2{-6, -2}, {-6, -2.95f}, {-5, 2}}) {  // on the floor, close to a wall, over the hole
    hero->Owner().SetPosition(goal);
    auto& courier = Send("CourierConfig", {-9, -1});
    RunFor(5, 0.02);
    EXPECT_EQ(courier.Find<AiStateMachine>()->CurrentActionBlockIndex(), 1) << goal.x << " " << goal.y;
    EXPECT_LT(Distance(courier.Owner().Position(), goal), 2);
    courier.Owner().SetActive(false);
  }
}

// A step inside of a mark's edge the hero is hurt, a step outside he isn't: to all four sides.
TEST_F(EnemiesTest, WhatIsMarkedIsWhatIsStruck) {
  struct Blow {
    const char *enemy, *skill;
  };
  auto marks = [&] {
    std::vector<DangerMark*> shown;
    for (const auto& object : world.Objects())
      for (auto* mark : object->FindAll<DangerMark>())
        if (mark->IsActiveAndEnabled()) shown.push_back(mark);
    return shown;
  };
  for (auto [enemy, skill] : {Blow{"PowderskullConfig", "burst"},
                              {"SudsConfig", "splash"},
                              {"DrownerConfig", "undertow"},
                              {"HatboxConfig", "snap"},
                              {"WardenConfig", "bomb"},
                              {"MangleConfig", "roll"},
                              {"MangleConfig", "press"},
                              {"MangleConfig", "flood"},
                              {"WardrobeConfig", "slam"},
                              {"WardrobeConfig", "embrace"},
                              {"NannyConfig", "drip"}})
    for (Vec2 side : {Vec2{1, 0}, {-1, 0}, {0, 1}, {0, -1}})
      for (float step : {-0.1f, 0.1f}) {
        hero->Owner().SetPosition({-5.1f, -1.3f});
        hero->Attributes.SetCurrentAmount(AttributeType::Hp, 1e6f);
        auto& caster = Send(enemy, {-6, -2}, false);
        RunFor(0.1, 0.02);
        auto& cast = caster.Owner().ChildAt(std::string("skills/") + skill)->Get<SkillCore>();
        ASSERT_TRUE(cast.TryCast({1, 0}, SkillTargetingType::BroadPreferredDirectionGlobalFallback)) << skill;
        for (int i = 0; i < 200 && marks().empty(); ++i) world.Frame(0.02);
        for (int i = 0; i < 200; ++i) {
          if (auto shown = marks(); !shown.empty()) {
            Vec2 edge = shown.front()->Owner().Position() + Vec2{0.8f, 0};
            auto isMarked = [&](auto* mark) {
              return Touches(Shape::Circle(edge, 0), mark->Ground().front());
            };
            while (std::ranges::any_of(shown, isMarked)) edge += side * 0.02f;
            if (i > 10) hero->Owner().SetPosition(edge + side * step);  // who aims has aimed
          }
          world.Frame(0.02);
        }
        EXPECT_EQ(hero->CurrentHp() < 1e6f, step < 0) << skill << " " << side.x << " " << side.y;
        if (!caster.IsDead()) Managers::Fighters->FighterDied(caster);
        RunFor(1, 0.02);
      }
}

TEST_F(EnemiesTest, AFamilyHasOneForEachSchoolOrNone) {
  auto dozers = assets.Load<EnemyArchetype>("Dozers");
  EXPECT_EQ(dozers->GetEnemyConfig(School::Ice, 0)->Id(), "IceDozer");
  EXPECT_FALSE(dozers->GetEnemyConfig(School::Water, 0));
  dozers->HasVariantsForEachSchool = false;
  EXPECT_EQ(dozers->GetEnemyConfig(School::Water, 3)->Id(), "IceDozer");
}

TEST(LootTest, FallsInAtMostTenPieces) {
  std::map<std::string, std::vector<int>> pieces;
  for (const auto& [item, amount] : SplitRegisteredLoot({{"gem", 1}, {"key", 5}, {"gold", 50}}))
    pieces[item].push_back(amount);
  EXPECT_EQ(pieces["gem"], std::vector{1});
  EXPECT_EQ(pieces["key"], std::vector(5, 1));
  EXPECT_EQ(pieces["gold"].size(), 4u);
  EXPECT_EQ(std::accumulate(pieces["gold"].begin(), pieces["gold"].end(), 0), 50);
}

}  // namespace
