// What statuses do when something happens, and that they take it back.
#include <gmock/gmock.h>

#include "engine/navigation/navigation.h"
#include "engine/template.h"
#include "game/combat/projectiles/projectile_behaviour.h"
#include "game/combat/runes/passive_config.h"
#include "game/combat/skills/skill_core.h"
#include "game/combat/statuses/status_effect.h"
#include "game/fighters/enemies/ai_state_machine.h"
#include "game/fighters/enemies/enemy_entity.h"
#include "game/fighters/enemies/enemy_waves.h"
#include "game/fighters/fight/hit_description.h"
#include "game/fighters/fighter_skills_handler.h"
#include "game/fighters/fighter_statuses_handler.h"
#include "game/fighters/granted_immunity.h"
#include "game/floors/floor_manager.h"
#include "game/player/player_entity.h"
#include "game/player/player_manager.h"
#include "tests/game/combat/status_holders_fixture.h"
#include "tests/game/floors/test_floor.h"
#include "tests/game/run/test_run.h"

using namespace engine;
using namespace game;
using testing::ElementsAre;

namespace {

// Counts how often its status applied it, to whom, and with what amount.
class Onlooker : public StatusEffect {
 public:
  AUTHORED(StatusEffect)
  void ApplyEffect(Ref<FighterEntity> target, const StatusContextPtr& status,
                   const OriginPtr& origin) override {
    ApplyEffectWithDamage(target, status, origin, 0);
  }
  void ApplyEffectWithDamage(Ref<FighterEntity> target, const StatusContextPtr&, const OriginPtr&,
                             int amount) override {
    Seen.push_back(target->AnalyticsName + " " + std::to_string(amount));
    Times.push_back(GameClock.now);
  }
  static inline std::vector<std::string> Seen;
  static inline std::vector<double> Times;
};
REGISTER_TYPE(Onlooker);

class BrokenStatusEffect : public StatusEffect {
 public:
  AUTHORED(StatusEffect)
  void ApplyEffect(Ref<FighterEntity>, const StatusContextPtr&, const OriginPtr&) override {
    throw OperationInvalid("an effect broke");
  }
};
REGISTER_TYPE(BrokenStatusEffect);

class PushingStatusEffect : public StatusEffect {
 public:
  AUTHORED(StatusEffect)
  void ApplyEffect(Ref<FighterEntity> target, const StatusContextPtr&, const OriginPtr&) override {
    target->Owner().SetPosition(target->Owner().Position() + Vec2{5, 0});
  }
};
REGISTER_TYPE(PushingStatusEffect);

class ReactionsTest : public StatusHoldersTest {
 protected:
  ReactionsTest() {
    Onlooker::Seen.clear();
    Onlooker::Times.clear();
  }
};

TEST_F(ReactionsTest, DamageReceivedHasToFitTheCondition) {
  struct Case {
    const char* condition;
    std::vector<std::string> seen;  // after damages of 20 and 21 on a shield of 30, and 5 more
  };
  const Case cases[] = {
      {"", {"hero 20", "hero 21", "hero 5"}},
      {R"("_condition": "MinDamageAmount", "_minDamageAmount": 20)", {"hero 21"}},
      {R"("_condition": "OnlyHpDamageAmount")", {"hero 11", "hero 5"}},
      {R"("_condition": "MaxHpPercentage", "_maxHpPercentage": 0.85)", {"hero 5"}},
      {R"("_condition": "CriticalDamage")", {}},
      {R"("_effectsTarget": "DamageDealer")", {"foe 20", "foe 21", "foe 5"}},
      {R"("_effectsTarget": "ClosestTarget")", {}},  // the dealer has no other foe
  };
  for (const auto& [condition, seen] : cases) {
    SCOPED_TRACE(condition);
    Onlooker::Seen.clear();
    hero.Attributes.SetCurrentAmount(AttributeType::Hp, 100);
    hero.Attributes.SetCurrentAmount(AttributeType::Shield, 30);
    std::string comma = *condition ? ", " : "";
    auto status = Status(R"({"type": "ApplyOnDamageReceivedStatusBehaviour", "_damageTypes": ["Magical"],
        "_damageChannels": ["BasicDamage"])" +
                         comma + condition + R"(}, {"type": "Onlooker"})");
    hero.Statuses->ApplyStatus({.Status = status});
    for (int damage : {20, 21, 5}) Hurt(hero, damage, &foe);
    Hurt(hero, 1, &foe, DamageChannel::RecursiveDamage);
    EXPECT_EQ(Onlooker::Seen, seen);
    hero.Statuses->RemoveStatus(*status);
    Hurt(hero, 21, &foe);
    EXPECT_EQ(Onlooker::Seen, seen) << "it is over";
  }
}

TEST_F(ReactionsTest, EachFurtherTenthOfTheHealthCountsOnce) {
  hero.Statuses->ApplyStatus(
      {.Status = Status(R"({"type": "ApplyOverHpLostStatusBehaviour"}, {"type": "Onlooker"})")});
  Hurt(hero, 10);
  Hurt(hero, 10);
  EXPECT_EQ(Onlooker::Seen.size(), 2u);
  Hurt(hero, 35);
  EXPECT_EQ(Onlooker::Seen.size(), 5u);
  hero.ReceiveHeal(100);
  Hurt(hero, 5);
  EXPECT_EQ(Onlooker::Seen.size(), 5u);
}

TEST_F(ReactionsTest, BlowsReceivedHaveToFitToo) {
  struct Case {
    const char* fields;
    std::vector<std::string> atOnce, later;  // of three blows, the second of them critical
  };
  const Case cases[] = {
      {"", {"hero 1", "hero 2", "hero 3"}, {}},
      {R"(, "_requiresCrit": true, "_effectsTarget": "HitDealer")", {"foe 2"}, {}},
      {R"(, "_canApplyOnce": true)", {"hero 1"}, {}},
      {R"(, "_canApplyOnce": true, "_delay": 0.5)", {}, {"hero 1"}},
  };
  auto strike = [&](int amount) {
    hero.OnHitReceived.Invoke({&foe, DamageType::Magical, DamageChannel::BasicDamage, amount == 2, amount});
  };
  for (const auto& [fields, atOnce, later] : cases) {
    SCOPED_TRACE(fields);
    auto status = Status(R"({"type": "ApplyOnHitReceivedStatusBehaviour")" + std::string(fields) +
                         R"(}, {"type": "Onlooker"})");
    for (bool isRemovedMeanwhile : {false, true}) {
      hero.Statuses->ApplyStatus({.Status = status});
      for (int amount : {1, 2, 3}) strike(amount);
      EXPECT_EQ(std::exchange(Onlooker::Seen, {}), atOnce);
      if (isRemovedMeanwhile) hero.Statuses->RemoveStatus(*status);
      RunFor(0.7);
      EXPECT_EQ(std::exchange(Onlooker::Seen, {}), isRemovedMeanwhile ? std::vector<std::string>() : later);
      hero.Statuses->RemoveStatus(*status);
    }
  }

  GrantedImmunity immunity(hero, std::array{FighterHarmType::Hit});
  for (const char* fields : {"", R"(, "_applyWhenImmuneToHits": true)"}) {
    hero.Statuses->ApplyStatus({.Status = Status(R"({"type": "ApplyOnHitReceivedStatusBehaviour")" +
                                                 std::string(fields) + R"(}, {"type": "Onlooker"})")});
    strike(1);
  }
  EXPECT_THAT(Onlooker::Seen, ElementsAre("hero 1"));
}

TEST_F(ReactionsTest, EachChoosesWhomItMeans) {
  AddHolder("weak", FighterTeam::Enemy, {1, 0}).Attributes.SetCurrentAmount(AttributeType::Hp, 50);
  AddHolder("far", FighterTeam::Neutral, {9, 0});
  struct Case {
    const char* behaviour;
    std::function<void()> happens;
    std::vector<std::string> seen;
  };
  const Case cases[] = {
      {R"("ApplyOnDeathStatusBehaviour", "_targeting": "OppositePlayerTeamExceptSelf")",
       [&] { hero.OnDeath.Invoke(); },
       {"foe 0", "weak 0", "far 0"}},
      {R"("ApplyOnProjectileDestroyedStatusBehaviour", "_target": "ProjectileCaster")",
       [&] {
         hero.OnProjectileDestroyed.Invoke(&hero, {});
         hero.OnProjectileDestroyed.Invoke(&hero, &foe);
       },
       {"foe 0"}},
      {R"("ApplyOnDamageReceivedStatusBehaviour", "_effectsTarget": "ClosestTarget", "_damageTypes": ["Magical"],
          "_damageChannels": ["BasicDamage"])",
       [&] { Hurt(hero, 1, &hero); },
       {"weak 1"}},
      {R"("ApplyOverTimeStatusBehaviour", "_targeting": "HighestHpInRangeThenClosest",
          "_maxRange": 5)",
       [] {},
       {"foe 0"}},
      {R"("ApplyOverTimeStatusBehaviour", "_targeting": "HighestHpInRangeThenClosest",
          "_maxRange": 0.5)",
       [] {},
       {"weak 0"}},
  };
  for (const auto& [behaviour, happens, seen] : cases) {
    SCOPED_TRACE(behaviour);
    auto status = Status(R"({"type": )" + std::string(behaviour) + R"(}, {"type": "Onlooker"})");
    Onlooker::Seen.clear();
    hero.Statuses->ApplyStatus({.Status = status});
    happens();
    EXPECT_EQ(Onlooker::Seen, seen);
    hero.Statuses->RemoveStatus(*status);
  }
}

// What goes wrong in a reaction must not keep anybody alive, and two that answer each other must come to an
// end.
TEST_F(ReactionsTest, NoReactionBreaksTheFight) {
  const char* onDamage = R"({"type": "ApplyOnDamageReceivedStatusBehaviour", "_damageTypes": ["Magical"],
      "_damageChannels": ["BasicDamage"], "_effectsTarget": "DamageDealer"}, )";
  foe.Statuses->ApplyStatus({.Status = Status(std::string(onDamage) + R"({"type": "BrokenStatusEffect"})")});
  Hurt(foe, 100, &hero);
  EXPECT_TRUE(foe.IsDead());
  EXPECT_EQ(Logged("an effect broke"), 1);

  auto& other = AddHolder("other", FighterTeam::Enemy);
  for (auto* fighter : {&hero, &other}) {
    fighter->Attributes.OverrideAttributeValue(AttributeType::Hp, 10000);
    fighter->Attributes.SetCurrentAmount(AttributeType::Hp, 10000);
    fighter->Statuses->ApplyStatus(
        {.Caster = fighter,
         .Status = Status(std::string(onDamage) +
                          R"({"type": "DealDamageStatusEffect", "_damageAmount": {"_value": 1}},
                             {"type": "DealDamageStatusEffect", "_damageAmount": {"_value": 1}})")});
  }
  Hurt(other, 1, &hero);
  EXPECT_EQ(Logged("Statuses set each other off without end"), 1);
  EXPECT_GT(hero.CurrentHp(), 9900);
}

TEST_F(ReactionsTest, TicksComeInTime) {
  TestRun run;
  struct Case {
    const char* behaviour;
    std::vector<double> times;
  };
  const Case cases[] = {
      {R"("ApplyOverTimeStatusBehaviour", "_tickDelay": {"_value": 1})", {1, 2, 3}},
      {R"("ApplyOverTimeStatusBehaviour", "_tickDelay": {"_value": 1}, "_overrideInitialDelay": true, "_initialDelay": 2)",
       {2, 3}},
      {R"("ApplyAfterDelayStatusBehaviour", "_delay": 2.5)", {2.5}},
      {R"("ApplyAfterTimeNotTakingDamageStatusBehaviour", "_delayAfterHit": 2)", {2}},
      {R"("ApplyOverDistanceAndTimeStatusBehaviour", "_distance": 1, "_time": 1.45)", {1.5, 3}},
      {R"("ApplyOverTimeStatusBehaviour", "_tickDelay": {"_value": 1}, "_onlyProcDuringFightRooms": true)",
       {}},
  };
  for (const auto& [behaviour, times] : cases) {
    SCOPED_TRACE(behaviour);
    Onlooker::Times.clear();
    double start = GameClock.now;
    auto status = Status(R"({"type": )" + std::string(behaviour) + R"(}, {"type": "Onlooker"})");
    hero.Statuses->ApplyStatus({.Status = status});
    RunFor(3.3);
    hero.Statuses->RemoveStatus(*status);
    ASSERT_EQ(Onlooker::Times.size(), times.size());
    for (size_t i = 0; i < times.size(); ++i) EXPECT_NEAR(Onlooker::Times[i] - start, times[i], 0.15);
  }

  Onlooker::Times.clear();
  auto hasty = Status(R"({"type": "ApplyOverTimeStatusBehaviour"}, {"type": "Onlooker"})");
  hero.Statuses->ApplyStatus({.Status = hasty});
  RunFor(1);
  EXPECT_EQ(Onlooker::Times.size(), 11u) << "without a delay it is once a frame";
  GameClock.scale = 0;
  RunFor(1);
  GameClock.scale = 1;
  EXPECT_EQ(Onlooker::Times.size(), 11u) << "nobody burns while the game is paused";
  hero.Statuses->RemoveAllStatuses();

  Onlooker::Times.clear();
  hero.Statuses->ApplyStatus({.Status = Status(R"({"type": "ApplyOverDistanceAndTimeStatusBehaviour",
      "_distance": 3, "_applyEffectsAtStart": true}, {"type": "PushingStatusEffect"}, {"type": "Onlooker"})")});
  EXPECT_EQ(Onlooker::Times.size(), 1u) << "the way that it pushes its target counts in the next frame";
}

TEST_F(ReactionsTest, MoreStacksAndNewRoomsBeginTheWaitAnew) {
  auto& player = Add<PlayerManager>();
  auto status = Status(
      R"({"type": "ApplyOverTimeStatusBehaviour", "_tickDelay": {"_value": 9}, "_refreshDelayIfStacksAreAdded": true,
          "_delayWhenStacksAreAdded": 1, "_refreshWithInitialDelayOnRoomEntered": true, "_refreshDelay": 0.5}, {"type": "Onlooker"})",
      R"(, "RefreshBehaviour": "RefreshWithBestAndAddStacks", "MaxStackAmount": {"_value": 2})");
  auto ticksWithin = [this](double seconds) {
    Onlooker::Times.clear();
    RunFor(seconds);
    return Onlooker::Times.size();
  };
  hero.Statuses->ApplyStatus({.Status = status});
  EXPECT_EQ(ticksWithin(0.7), 0u);
  hero.Statuses->ApplyStatus({.Status = status});
  EXPECT_EQ(ticksWithin(0.7), 0u);
  EXPECT_EQ(ticksWithin(0.6), 1u);
  hero.Statuses->ApplyStatus({.Status = status});  // it can't have more
  EXPECT_EQ(ticksWithin(2), 0u);
  player.OnPlayerEnteredRoom.Invoke();
  EXPECT_EQ(ticksWithin(0.8), 1u);
}

TEST_F(ReactionsTest, FightsHaveTheirOwnClock) {
  TestFloor floor;
  Add<FloorManager>().FloorGenerator = &floor;
  auto& enemy = foe.Owner().Add<EnemyEntity>();
  enemy.AiStateMachine = &foe.Owner().Add<AiStateMachine>();
  enemy.SetAggro(true);

  // A tick that is due waits for the next fight.
  auto waiting = Status(
      R"({"type": "ApplyOverTimeStatusBehaviour", "_tickDelay": {"_value": 1}, "_onlyProcDuringFightRooms": true}, {"type": "Onlooker"})");
  foe.Statuses->ApplyStatus({.Status = waiting});
  floor.Fight->Reach(RoomStage::Cleared);
  RunFor(2.5);
  EXPECT_TRUE(Onlooker::Seen.empty());
  floor.RoomController = std::make_shared<TestFight>();
  world.Frame(0.1);
  EXPECT_EQ(Onlooker::Seen.size(), 1u);
  foe.Statuses->RemoveStatus(*waiting);

  // Others come at whole seconds of the game, or not at all.
  for (int period : {1, 3}) {
    Onlooker::Times.clear();
    auto status =
        Status(R"({"type": "ApplyOverFightRoomTimeStatusBehaviour", "_delayBetweenTwoTicksSeconds": )" +
               std::to_string(period) + R"(}, {"type": "Onlooker"})");
    RunFor(std::ceil(GameClock.now / 3) * 3 + 0.45 - GameClock.now);
    foe.Statuses->ApplyStatus({.Status = status});
    Onlooker::Times.clear();
    RunFor(9);
    ASSERT_EQ(Onlooker::Times.size(), 9u / period);
    for (double time : Onlooker::Times) EXPECT_LT(std::fmod(time, period), 0.11);
    enemy.SetAggro(false);
    RunFor(4);
    EXPECT_EQ(Onlooker::Times.size(), 9u / period);
    enemy.SetAggro(true);
    foe.Statuses->RemoveStatus(*status);
  }
}

TEST_F(ReactionsTest, HelpComesWhileTheFightLasts) {
  Navigation navigation;
  world.Instantiate(*assets.Load<SceneObject>("FightFloor"));
  auto& room = world.Add("room").Add<SingleRoomConfig>();
  for (float x : {-2, 4}) {
    auto& place = world.Add("place");
    place.SetPosition({x, 1});
    room.EnemySpawns.push_back(&place.Add<EnemySpawn>());
  }
  TestFloor floor;
  floor.Room = &room;
  auto callFrom = [&](const char* place) {
    auto call =
        Status(R"({"type": "ApplyAtStartStatusBehaviour"}, {"type": "SpawnEnemyFromBossFightPoolStatusEffect",
        "_hasAggro": true, "_delay": 2, "_spawnId": )" +
               std::string(place) + "}");
    foe.Statuses->ApplyStatus({.Caster = &foe, .Status = call});
  };
  callFrom("1");  // there is no such fight
  Managers::Floor->FloorGenerator = &floor;
  callFrom("1");
  callFrom("2");
  ASSERT_EQ(floor.Fight->Called.size(), 1u);
  const auto& [place, spawning] = floor.Fight->Called.front();
  EXPECT_EQ(place, (Vec2{4, 1}));
  EXPECT_TRUE(spawning.HasAggro);
  EXPECT_EQ(spawning.MinimumDelay, 2);

  auto brood = Status(R"({"type": "ApplyAtStartStatusBehaviour"}, {"type": "SpawnFighterStatusEffect",
      "_enemyArchetype": "GrubFamily", "_enemiesAmount": 1, "_spawnType": "FighterSchool",
      "_validPositionParameters": {"MinDistanceFromTarget": 1, "MaxDistanceFromTarget": 2, "ArrivalLayers": "Any"}})");
  auto& mother =
      AddCaster(R"({"type": "SpawnFighterCombatEffect", "_enemyArchetype": "GrubFamily", "_enemiesAmount": 1,
      "_spawnSchool": "Any", "_maxSpawnDelay": 0,
      "_validPositionParameters": {"MinDistanceFromTarget": 1, "MaxDistanceFromTarget": 2, "ArrivalLayers": "Any"}})");
  auto isAlive = [](const Ref<EnemyEntity>& enemy) { return !enemy->Fighter->IsDead(); };
  for (auto stage : {RoomStage::Ongoing, RoomStage::Cleared}) {
    foe.Statuses->ApplyStatus({.Caster = &foe, .Status = brood});
    Apply(mother);
    floor.Fight->Reach(stage);
    RunFor(0.7);
    foe.Statuses->RemoveStatus(*brood);
  }
  EXPECT_EQ(floor.Fight->AliveEnemies.size(), 4u);
  EXPECT_EQ(std::ranges::count_if(floor.Fight->AliveEnemies, isAlive), 2)
      << "who comes too late doesn't stay";
}

TEST_F(ReactionsTest, ImmunityLastsAsLongAsAnythingGrantsIt) {
  auto burn = assets.Load<StatusCore>("Burn");
  auto grant = [&] {
    return Status(
        R"({"type": "ApplyAtStartStatusBehaviour"}, {"type": "AddStatusImmunityStatusEffect", "_status": {"_statusReference": "Burn"}})");
  };
  hero.AddStatusImmunity(burn);  // was born with it
  for (auto* fighter : {&hero, &foe}) {
    auto first = grant(), second = grant();
    for (const auto& status : {first, second}) fighter->Statuses->ApplyStatus({.Status = status});
    for (const auto& status : {first, second}) {
      fighter->Statuses->ApplyStatus({.Status = burn});
      EXPECT_FALSE(fighter->Statuses->IsStatusApplied(*burn));
      fighter->Statuses->RemoveStatus(*status);
    }
    fighter->Statuses->ApplyStatus({.Status = burn});
  }
  EXPECT_FALSE(hero.Statuses->IsStatusApplied(*burn));
  EXPECT_TRUE(foe.Statuses->IsStatusApplied(*burn));
}

TEST_F(ReactionsTest, GreyHealthDrainsAway) {
  hero.Statuses->ApplyStatus(
      {.Status = Status(
           R"({"type": "DecayGreyHpStatusBehaviour", "_delayBeforeDecay": 1, "_tickRate": {"_value": 0.5},
                            "_decayDuration": {"_value": 3}})")});
  auto grey = [&] { return hero.Attributes.GetCurrentAmount(AttributeType::GreyHp); };
  RunFor(1.2);  // it ticks at each whole and half second
  hero.Attributes.SetCurrentAmount(AttributeType::GreyHp, 30);
  RunFor(0.95, 0.05);
  EXPECT_EQ(grey(), 30);
  RunFor(1.5, 0.05);
  EXPECT_NEAR(grey(), 15, 0.1);
  RunFor(2, 0.05);
  EXPECT_NEAR(grey(), 0, 0.1);

  // What was used before its time takes nothing from what comes later.
  hero.Attributes.SetCurrentAmount(AttributeType::GreyHp, 20);
  hero.Attributes.SetCurrentAmount(AttributeType::GreyHp, 0);
  RunFor(0.8, 0.05);
  hero.Attributes.SetCurrentAmount(AttributeType::GreyHp, 20);
  RunFor(0.8, 0.05);
  EXPECT_EQ(grey(), 20);
}

// Whatever a status changes follows its stacks, and is as before when it ends.
TEST_F(ReactionsTest, ChangesAreTakenBackExactly) {
  auto& attributes = hero.Attributes;
  struct Case {
    const char* effect;
    std::function<float()> value;
    std::vector<float> values;  // with 1, 3 and 4 stacks
  };
  const Case cases[] = {
      {R"("ModifyAttributeStatusEffect", "_attribute": "PhysicalDamage", "_modifierType": "Multiplicative",
          "_scaleWithStacksAmount": true, "_value": {"_value": 1.2})",
       [&] { return attributes[AttributeType::PhysicalDamage]; },
       {120, 160, 180}},
      {R"("ModifyAttributeStatusEffect", "_attribute": "PhysicalDamage", "_modifierType": "Multiplicative",
          "_scaleWithStacksAmount": true, "_value": {"_value": 0.7})",
       [&] { return attributes[AttributeType::PhysicalDamage]; },
       {70, 10, 10}},
      {R"("IncreaseDamageTakenBasedOnStacksStatusEffect", "_damageIncreasePerStack": 10)",
       [&] { return hero.MagicalDamageReceivedMultiplier; },
       {1.1f, 1.3f, 1.4f}},
      {R"("IncreaseReceivedCritChanceStatusEffect", "_additionalCritReceivedChanceValuePerStack": 5)",
       [&] { return hero.AdditionalReceivedCritChance; },
       {5, 15, 20}},
      {R"("ModifyDamageTakenStatusEffect", "_damageTypes": ["Magical", "Magical"], "_damageModifierPercentage": {
          "ScalingType": "ScalingLevel", "_levelScaledValue": {"_scalingPreset": "Custom", "_customValues": [20, 50]}})",
       [&] { return hero.MagicalDamageReceivedMultiplier; },
       {1.2f, 1.2f, 1.2f}},
      {R"("ReduceNextDamageTakenStatusEffect", "_scaleOnStacks": true, "_damageReduction": 30)",
       [&] {
         float damage = 25;
         for (const auto& modifier : hero.ModifyDamageReceivedFunctions)
           damage = static_cast<float>(modifier.Modify(static_cast<int>(damage)));
         return damage;
       },
       {18, 2, 0}},
  };
  for (const auto& [effect, value, values] : cases) {
    SCOPED_TRACE(effect);
    float before = value();
    auto status = Status(R"({"type": "ApplyAtStartStatusBehaviour"}, {"type": )" + std::string(effect) + "}",
                         R"(, "RefreshBehaviour": "RefreshWithBest", "MaxStackAmount": {"_value": 9})");
    auto further =
        std::make_shared<EffectsOriginExtraData>(std::vector<ContextPtr>{std::make_shared<TestContext>(1)});
    std::vector<int> stacks{1, 3, 4};
    for (size_t i = 0; i < stacks.size(); ++i) {
      hero.Statuses->ApplyStatus({.Status = status, .Origin = i ? further : nullptr, .Stacks = stacks[i]});
      EXPECT_NEAR(value(), values[i], 1e-4f * values[i]) << stacks[i];
    }
    hero.Statuses->RemoveStatus(*status);
    EXPECT_NEAR(value(), before, 1e-5f * before);
  }
}

TEST_F(ReactionsTest, MoreHealthHealsOnlyByWhatItGrows) {
  auto status = Status(R"({"type": "ApplyAtStartStatusBehaviour"}, {"type": "ModifyAttributeStatusEffect",
      "_attribute": "Hp", "_scaleWithStacksAmount": true, "_value": {"_value": 10}})",
                       R"(, "MaxStackAmount": {"_value": 9})");
  hero.Attributes.SetCurrentAmount(AttributeType::Hp, 50);
  std::vector<float> health;
  for (int stacks : {1, 1, 3}) {
    hero.Statuses->ApplyStatus({.Status = status, .Stacks = stacks});
    health.push_back(hero.CurrentHp());
  }
  EXPECT_THAT(health, ElementsAre(60, 60, 80));
}

TEST_F(ReactionsTest, AThingThatFiresAgainChangesNothingTwice) {
  hero.Statuses->ApplyStatus(
      {.Status = Status(R"({"type": "ApplyOverTimeStatusBehaviour", "_tickDelay": {"_value": 0.5}},
        {"type": "ModifyAttributeStatusEffect", "_attribute": "PhysicalDamage", "_value": {"_value": 10}},
        {"type": "PreventDeathStatusEffect"}, {"type": "AddActionBlockerStatusEffect", "_actionBlockers": ["Move"]})")});
  RunFor(3);
  EXPECT_EQ(hero.Attributes[AttributeType::PhysicalDamage], 110);
  ASSERT_EQ(hero.ModifyDamageReceivedFunctions.size(), 1u);
  EXPECT_EQ(hero.ModifyDamageReceivedFunctions.front().Modify(150), 99);
  EXPECT_EQ(hero.ModifyDamageReceivedFunctions.front().Modify(100), 100);
  hero.Statuses->RemoveAllStatuses();
  EXPECT_EQ(hero.Attributes[AttributeType::PhysicalDamage], 100);
  EXPECT_TRUE(hero.ModifyDamageReceivedFunctions.empty());
  EXPECT_TRUE(hero.ActionsAuthorizer.CanPerform(FighterActionType::Move));
}

TEST_F(ReactionsTest, AmountsAreRoundedEachInItsWay) {
  auto counted = Status(R"({"type": "BrokenStatusEffect"})");
  hero.Statuses->ApplyStatus({.Status = counted, .Stacks = 3});
  struct Case {
    const char* effect;
    float health;  // of 50, after a reaction to 20 damage
  };
  const Case cases[] = {
      {R"("DealDamageBasedOnStatusStatusEffect", "_damagePerStack": {"_value": 2.5}, "_flatDamage": {"_value": 1},
          "_statusStacks": {"_statusCore": "@Reaction1"})",
       42},
      {R"("DealAdditionalDamagesStatusEffect", "_originHitDamagesPercentage": {"_value": 41}, "_multiplyDamageWithStacks": true)",
       26},
      {R"("DealAdditionalDamagesStatusEffect", "_originHitDamagesPercentage": {"_value": 45}, "_multiplyDamageWithStacks": true)",
       23},
      {R"("HealStatusEffect", "_healType": "MaxHpPercent", "_healingPercent": {"_value": 0.101})", 61},
      {R"("HealStatusEffect", "_healType": "UpToMaxHpPercent", "_healingPercent": {"_value": 0.4})", 50},
      {R"("HealStatusEffect", "_healType": "WithStacks", "_healingAmount": {"_value": 4})", 62},
  };
  for (const auto& [effect, health] : cases) {
    SCOPED_TRACE(effect);
    hero.Attributes.SetCurrentAmount(AttributeType::Hp, 50);
    auto status =
        Status(R"({"type": "ApplyOnHitReceivedStatusBehaviour"}, {"type": )" + std::string(effect) + "}");
    hero.Statuses->ApplyStatus({.Status = status, .Stacks = 3});
    hero.OnHitReceived.Invoke({&foe, DamageType::Magical, DamageChannel::BasicDamage, false, 20});
    EXPECT_EQ(hero.CurrentHp(), health);
    hero.Statuses->RemoveStatus(*status);
  }
}

TEST_F(ReactionsTest, AWeightedChoiceNeedNotComeTwice) {
  std::vector<std::string> given;
  hero.OnStatusAppliedOnFighter +=
      {&hero, [&](const AppliedStatus& applied) { given.push_back(applied.Status->Id()); }};
  for (int i = 0; i < 2; ++i) Status(R"({"type": "BrokenStatusEffect"})");
  auto status = Status(R"({"type": "ApplyOverTimeStatusBehaviour"},
      {"type": "ApplyRandomStatusStatusEffect", "_doNotPickSameTwiceInARow": true, "_weightedStatuses": [
        {"_status": {"_statusCore": "@Reaction1"}, "_weight": {"_value": 3}},
        {"_status": {"_statusCore": "@Reaction2"}, "_weight": {"_value": 1}}]})");
  hero.Statuses->ApplyStatus({.Status = status});
  RunFor(20);
  std::erase(given, status->Id());
  ASSERT_GE(given.size(), 200u);
  for (size_t i = 1; i < given.size(); ++i) ASSERT_NE(given[i], given[i - 1]) << i;
}

TEST_F(ReactionsTest, ABlowSendsOutARing) {
  hero.Statuses->ApplyStatus({.Caster = &hero, .Status = assets.Load<StatusCore>("Retaliation")});
  hero.OnHitReceived.Invoke({&foe, DamageType::Magical, DamageChannel::BasicDamage, false, 5});
  std::vector<int> angles;
  for (auto* shot : Active<ProjectileBehaviour>())
    angles.push_back((static_cast<int>(std::lround(shot->Owner().Rotation())) + 360) % 360);
  std::ranges::sort(angles);
  EXPECT_THAT(angles, ElementsAre(0, 51, 102, 153, 204, 255, 306));
}

TEST_F(ReactionsTest, MarksStrikeAllThatTheirBearerSees) {
  auto &near = AddHolder("near", FighterTeam::Enemy, {4, 0}),
       &gone = AddHolder("gone", FighterTeam::Enemy, {4, 1});
  auto mark = assets.Load<StatusCore>("Mark");
  for (int i = 0; i < 4; ++i) foe.Statuses->ApplyStatus({.Caster = &hero, .Status = mark});
  EXPECT_FALSE(foe.Statuses->IsStatusApplied(*mark));
  gone.HarmAuthorizer.GrantHarmImmunity(FighterHarmType::Targetable);
  RunFor(0.3);
  EXPECT_EQ(foe.CurrentHp(), 100);
  RunFor(0.3);
  EXPECT_EQ(foe.CurrentHp(), 72);
  EXPECT_EQ(near.CurrentHp(), 72);
  EXPECT_EQ(gone.CurrentHp(), 100);
}

TEST_F(ReactionsTest, PainIsSharedByThoseWhoHaveIt) {
  auto &akin = AddHolder("akin", FighterTeam::Enemy), &stranger = AddHolder("stranger", FighterTeam::Enemy);
  for (auto* fighter : {&foe, &akin})
    fighter->Statuses->ApplyStatus({.Caster = &hero, .Status = assets.Load<StatusCore>("SharedPain")});
  Hurt(foe, 20, &hero);
  EXPECT_EQ(foe.CurrentHp(), 80);
  EXPECT_EQ(akin.CurrentHp(), 94);
  EXPECT_EQ(stranger.CurrentHp(), 100);
}

TEST_F(ReactionsTest, StacksAreCopiedWithTheTimeThatTheyHaveLeft) {
  AddTarget({1, 0}, "crate");  // nearer, and nothing that could have a status
  auto& next = AddHolder("next", FighterTeam::Enemy, {4, 0});
  auto plague =
      Status(R"({"type": "ApplyOnHitReceivedStatusBehaviour"}, {"type": "TransferStatusStacksStatusEffect"})",
             R"(, "RefreshBehaviour": "ParallelStacking")");
  foe.Statuses->ApplyStatusWithSetDuration({.Caster = &hero, .Status = plague, .Stacks = 2}, 1);
  foe.Statuses->ApplyStatusWithSetDuration({.Caster = &hero, .Status = plague, .Stacks = 1}, 5);
  auto copies = [&] {  // to the next one, who has none yet
    next.Statuses->RemoveAllStatuses();
    foe.OnHitReceived.Invoke({&hero, DamageType::Magical, DamageChannel::BasicDamage, false, 5});
    return next.Statuses->TryGetAppliedStatus(*plague)->StackInstances;
  };
  auto both = copies();
  ASSERT_EQ(both.size(), 2u);
  EXPECT_EQ(both[0].Stacks, 3);
  EXPECT_FLOAT_EQ(both[1].Duration, 5);

  GameClock.now += 1.5;  // before anything was updated
  auto left = copies();
  ASSERT_EQ(left.size(), 1u);
  EXPECT_FLOAT_EQ(left[0].Duration, 3.5f);
}

// Also what no skill dealt; and whoever was hurt is meant.
TEST_F(ReactionsTest, AnyDamageThatOneDealsCounts) {
  auto status = Status(R"({"type": "ApplyOnDamageDealtStatusBehaviour", "_damageSource": "AllDamage",
      "_target": "DamageReceiver", "_validChannels": ["BasicDamage"]}, {"type": "Onlooker"})");
  hero.Statuses->ApplyStatus({.Status = status});
  Hurt(foe, 7, &hero);
  Hurt(foe, 8, &hero, DamageChannel::RecursiveDamage);
  Hurt(hero, 9, &foe);
  hero.Statuses->RemoveStatus(*status);
  Hurt(foe, 10, &hero);
  EXPECT_THAT(Onlooker::Seen, ElementsAre("foe 7"));
}

TEST_F(ReactionsTest, APassiveTurnsOneStatusIntoAnother) {
  auto& player = hero.Owner().Add<PlayerEntity>();
  auto burn = assets.Load<StatusConfig>("BurnConfig");
  auto pyromancy = assets.Load<PassiveConfig>("Pyromancy");
  auto idFor = [&](Ref<FighterEntity> fighter) { return burn->GetStatus(fighter)->Id(); };
  EXPECT_EQ(idFor(&hero), "Burn");
  player.Sequence->ApplyPassiveInFirstFreeSlot(pyromancy);
  EXPECT_EQ(idFor(&hero), "DeepBurn");
  EXPECT_EQ(idFor(&foe), "Burn");
  EXPECT_THAT(pyromancy->GetDescription(&hero),
              testing::MatchesRegex(".*Deep burn.*>4<.* damage a second .*"));
  player.Sequence->RemovePassives();
  EXPECT_EQ(idFor(&hero), "Burn");
}

TEST_F(ReactionsTest, HearsOfTheSkillsThatItsFighterHas) {
  assets.AddJson("swordsman",
                 R"({"Swordsman": {"components": [{"type": "FighterEntity", "Team": "Player"}], "children": [
      {"components": [{"type": "FighterStatusesHandler"}]},
      {"components": [{"type": "FighterSkillsHandler"}], "children": [
        {"components": [{"type": "SkillCore", "_id": "Old"}]}, {"name": "new", "components": [{"type": "SkillCore", "_id": "New"}]}]}]}})");
  auto& fighter = *world.Instantiate(*assets.Load<SceneObject>("Swordsman")).Find<FighterEntity>();
  auto contextOf = [&](int index) {
    return SkillContext::OfOwnSkill(&fighter, fighter.Owner().FindAll<SkillCore>()[index], 0);
  };
  auto old = contextOf(0), added = contextOf(1);
  fighter.Skills->Skills = {old};

  auto first = Status(
           R"({"type": "ApplyOnDamageDealtStatusBehaviour", "_firstHitOnly": true}, {"type": "Onlooker"})"),
       start = Status(R"({"type": "ApplyOnSkillCastStatusBehaviour"}, {"type": "Onlooker"})"),
       end = Status(R"({"type": "ApplyOnSkillEndStatusBehaviour"}, {"type": "Onlooker"})");
  auto seen = [&](const SkillContextPtr& context) {
    Onlooker::Seen.clear();
    auto hit = std::make_shared<HitDescription>();
    hit->Target = &foe;
    context->Skill->PreSkillStartBehaviour.Invoke(&fighter, &foe, nullptr);
    for (int i = 0; i < 3; ++i) context->Skill->OnSkillHitBehaviour.Invoke(&fighter, &foe, hit, nullptr);
    context->Skill->PostSkillEndBehaviour.Invoke(&fighter, nullptr);
    return Onlooker::Seen.size();
  };
  for (const auto& status : {first, start, end}) {
    fighter.Statuses->ApplyStatus({.Status = status});
    EXPECT_EQ(seen(old), 1u);
    EXPECT_EQ(seen(old), 1u) << "the next cast";
    EXPECT_EQ(seen(added), 0u);
    fighter.Skills->OnSkillEquipped.Invoke(added);
    EXPECT_EQ(seen(added), 1u);
    fighter.Skills->OnSkillUnequipped.Invoke(added);
    EXPECT_EQ(seen(added), 0u);
    fighter.Statuses->RemoveStatus(*status);
    EXPECT_EQ(seen(old), 0u);
  }
}

TEST_F(ReactionsTest, RoomsAreTheirOccasion) {
  TestFloor floor;
  Add<FloorManager>().FloorGenerator = &floor;
  auto& player = Add<PlayerManager>();
  auto
      inFights = Status(
          R"({"type": "ApplyRoomStartedStatusBehaviour", "_applyOnlyOnFightRooms": true}, {"type": "Onlooker"})"),
      afterAny = Status(R"({"type": "ApplyRoomEndedStatusBehaviour"}, {"type": "Onlooker"})");
  for (const auto& status : {inFights, afterAny}) hero.Statuses->ApplyStatus({.Status = status});
  std::vector<size_t> seen;
  for (bool isFight : {false, true}) {
    floor.Fight->RoomType = isFight ? RoomType::Fight : RoomType::Merchant;
    player.OnPlayerEnteredRoom.Invoke();
    seen.push_back(Onlooker::Seen.size());
    player.OnPlayerExitedRoom.Invoke();
    seen.push_back(Onlooker::Seen.size());
  }
  EXPECT_THAT(seen, ElementsAre(0, 1, 2, 3));
}

TEST_F(ReactionsTest, ScarsHardenInEachFightHoweverLong) {
  TestFloor floor;
  floor.Fight->RoomType = RoomType::Fight;
  Add<FloorManager>().FloorGenerator = &floor;
  auto& player = Add<PlayerManager>();
  hero.Statuses->ApplyStatus({.Status = assets.Load<StatusCore>("LastingScars")});
  for (auto [health, seconds] : {std::pair(100, 1), {40, 1}, {100, 90}}) {
    hero.Attributes.SetCurrentAmount(AttributeType::Hp, health);
    hero.Attributes.SetCurrentAmount(AttributeType::Shield, 0);
    player.OnPlayerEnteredRoom.Invoke();
    RunFor(seconds, 0.1);
    Hurt(hero, 25);
    EXPECT_EQ(hero.Attributes.GetCurrentAmount(AttributeType::Shield), 5);
    hero.Statuses->RemoveOnEndRoomStatuses();
  }
}

TEST_F(ReactionsTest, StatusesAnswerStatuses) {
  auto burn = assets.Load<StatusCore>("Burn");
  struct Case {
    const char* behaviour;
    std::vector<std::string> seen;  // burning twice, then twice more by a recursive channel
  };
  const Case cases[] = {
      {R"("ApplyOnStatusAppliedStatusBehaviour")", {"foe 2", "foe 2", "foe 1", "foe 1"}},
      {R"("ApplyOnStatusAppliedStatusBehaviour", "_filterOnStatusApplyChannel": true)", {"foe 2", "foe 2"}},
      {R"("ApplyOnStatusAppliedStatusBehaviour", "_filterOnCurrentStacksAmount": true, "_minStackAmount": 4, "_maxStackAmount": 4)",
       {"foe 2"}},
      {R"("ApplyOnStatusAppliedStatusBehaviour", "_condition": "RequiresStatusImmunity", "_statusImmunityCheck": {"_statusReference": "Burn"})",
       {}},
      {R"("ApplyOnStatusAppliedStatusBehaviour", "_statusAppliedType": "AppliedOnStatusTarget")", {}},
  };
  for (const auto& [behaviour, seen] : cases) {
    SCOPED_TRACE(behaviour);
    Onlooker::Seen.clear();
    auto status = Status(R"({"type": )" + std::string(behaviour) +
                         R"(, "_validStatus": [{"_statusReference": "Burn"}]}, {"type": "Onlooker"})");
    hero.Statuses->ApplyStatus({.Status = status});
    for (int i = 0; i < 2; ++i) foe.Statuses->ApplyStatus({.Caster = &hero, .Status = burn, .Stacks = 2});
    for (int i = 0; i < 2; ++i)
      foe.Statuses->ApplyStatus({.Caster = &hero, .Status = burn, .Channel = DamageChannel::RecursiveDamage});
    EXPECT_EQ(Onlooker::Seen, seen);
    hero.Statuses->RemoveAllStatuses();
    foe.Statuses->RemoveAllStatuses();
  }

  // A status that answers its own end.
  auto last = Status(R"({"type": "ApplyOnStatusRemovalStatusBehaviour"}, {"type": "Onlooker"})");
  Onlooker::Seen.clear();
  hero.Statuses->ApplyStatusWithSetDuration({.Status = last}, 0.5f);
  RunFor(0.3);
  EXPECT_TRUE(Onlooker::Seen.empty());
  RunFor(0.3);
  EXPECT_THAT(Onlooker::Seen, ElementsAre("hero 0"));

  // It may come before all of the status has begun.
  auto brief =
      Status(R"({"type": "ApplyAtStartStatusBehaviour"}, {"type": "ApplyOnStatusRemovalStatusBehaviour"},
      {"type": "RemoveStatusStatusEffect", "_removeSelf": true}, {"type": "HealStatusEffect", "_healingAmount": {"_value": 7}})");
  hero.Attributes.SetCurrentAmount(AttributeType::Hp, 50);
  hero.Statuses->ApplyStatus({.Status = brief});
  EXPECT_EQ(hero.CurrentHp(), 57);
}

// However often they were given, and whoever had the status.
TEST_F(ReactionsTest, WhatTheRunWasGivenIsTakenBack) {
  TestRun run;
  auto& revives = Add<PlayerManager>().AvailableReviveConfig;
  auto everywhere =
           Status(R"({"type": "ApplyOverTimeStatusBehaviour"}, {"type": "AddEnemyGlobalStatusStatusEffect",
      "_statusToApply": {"_statusReference": "Burn"}})"),
       revive = Status(R"({"type": "ApplyOnDamageDealtStatusBehaviour", "_damageSource": "AllDamage",
      "_target": "DamageReceiver"}, {"type": "RegisterReviveStatusEffect"})");
  for (const auto& status : {everywhere, revive}) hero.Statuses->ApplyStatus({.Status = status});
  RunFor(0.5);
  Hurt(foe, 1, &hero);
  EXPECT_GT(run.EnemyStatuses.size(), 2u);
  EXPECT_EQ(revives.size(), 1u);
  Destroy(foe.Owner());
  RunFor(0.1);
  hero.Statuses->RemoveAllStatuses();
  RunFor(0.1);
  EXPECT_TRUE(run.EnemyStatuses.empty());
  EXPECT_TRUE(revives.empty());
}

}  // namespace
