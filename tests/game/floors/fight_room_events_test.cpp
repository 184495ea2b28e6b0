// How boss fights are written down.
#include "game/floors/fights/fight_room_events.h"

#include "engine/template.h"
#include "tests/game/fighters/fighter_fixture.h"

using namespace engine;
using namespace game;

namespace {

using FightRoomEventsTest = FighterTest;

TEST_F(FightRoomEventsTest, AScriptIsReadWithItsDefaults) {
  auto fight = assets.Load<FightRoomEventsConfig>("WardenFight");
  ASSERT_EQ(fight->FightPhases.size(), 4u);
  EXPECT_EQ(fight->FightPhases[1].IndexLabel(), "it looks for the intruder - BossHpUpdate - NextPhase");
  const auto& phase = fight->FightPhases[2];
  EXPECT_TRUE(phase.ResetEnemiesAmountDefeatedCounter);
  EXPECT_FLOAT_EQ(phase.DistanceFromWaypoint, 0.5f);
  const auto& action = phase.PhaseEvents.at(1).EventActions.at(0);
  EXPECT_TRUE(action.PreventCasting);
  EXPECT_EQ(action.EnemiesToSummon.at(0).SummonPosition.MaxDistanceFromTarget, 3);
  EXPECT_EQ(action.EnemiesToSummon.at(2).SpecificSchools, std::vector{School::Combustion});
}

TEST_F(FightRoomEventsTest, ASummonKnowsItsLimits) {
  EventAction action;
  action.EnemiesToSummon.resize(3);
  EXPECT_EQ(action.AmountToSummon(4), 3);
  action.LimitAmountOfEnemiesToSummon = true;
  action.EnemiesAmountToSummon = 2;
  EXPECT_EQ(action.AmountToSummon(4), 2);
  action.PreventSummonIfAliveEnemiesAmount = true;
  action.MaxAliveEnemiesToPreventSummon = 5;
  EXPECT_EQ(action.AmountToSummon(4), 1);
  EXPECT_EQ(action.AmountToSummon(9), 0);
}

TEST_F(FightRoomEventsTest, OnlyAddsAreFilteredByTheirFamily) {
  assets.AddJson("fight", R"({"TestFight": {"type": "FightRoomEventsConfig", "FightPhases": [
    {"NextPhase": "SpecificPhaseId", "NextPhaseId": 1, "PhaseEvents": [{"EventActions": [
      {"ActionType": "RestrictSkills", "Target": "AllBosses", "_filterArchetype": true, "ToggleImmunities": true, "PreventCasting": false},
      {"ActionType": "RestrictSkills", "Target": "Adds", "_filterArchetype": true},
      {"ActionType": "CastSkill", "Target": "Adds", "_filterArchetype": true}]}]}]}})");
  auto fight = assets.Load<FightRoomEventsConfig>("TestFight");
  const auto& actions = fight->FightPhases.at(0).PhaseEvents.at(0).EventActions;
  EXPECT_FALSE(actions[0].FilterArchetype());
  EXPECT_TRUE(actions[1].FilterArchetype());
  EXPECT_FALSE(actions[2].FilterArchetype());
  EXPECT_TRUE(actions[0].ToggleImmunities && !actions[0].PreventCasting);

  std::string mistakes;
  fight->FindMistakes([&](const std::string& mistake) { mistakes += mistake; });
  EXPECT_EQ(mistakes, "' - None - SpecificPhaseId' leads to phase 1, which does not exist");
}

TEST_F(FightRoomEventsTest, APhaseMustBeAbleToEnd) {
  assets.AddJson(
      "waits",
      R"({"Deathless": {"template": "Grub", "with": [{"type": "EnemyEntity", "_preventDeath": true}]},
    "DeathlessConfig": {"type": "EnemyConfig", "_id": "Deathless", "_archetype": "GrubFamily", "_enemyPrefabReference": "Deathless"}})");
  struct {
    const char *End, *Boss, *State;
    bool CanEnd, IsTimed = false;
  } cases[] = {
      {"EndFightEvent", "GrubConfig", "Fighting", true},
      {"EndFightEvent", "GrubConfig", "ImmuneImmobile", false},
      {"EndFightEvent", "DeathlessConfig", "Fighting", false},
      {"AllBossesDead", "GrubConfig", "Fighting", false},
      {"AllBossesDead", "GrubConfig", "Fighting", true, true},
      {"AllEnemiesDead", "GrubConfig", "Fighting", false},
      {"SpecificEnemyDead", "SpitterConfig", "Fighting", false},
      {"SpecificEnemyDead", "GrubConfig", "Fighting", true},
  };
  int number = 0;
  for (const auto& c : cases) {
    auto name = fmt::format("Waits{}", ++number);
    assets.AddJson(
        name,
        fmt::format(
            R"({{"{0}Wave": {{"type": "EnemyWavesConfig", "Waves": [{{"EnemySpawnConfigs": [{{"EnemyConfig": "{2}"}}]}}]}},
      "{0}": {{"type": "FightRoomEventsConfig", "BossWave": "{0}Wave", "FightRoomEndCondition": "{1}", "SpecificEnemyToDie": "SpitterConfig", "FightPhases": [
        {{"NextPhaseTrigger": "NoAliveEnemies", "BossState": "{3}", "LimitTimeToKillEnemies": {4}, "NextPhase": "SpecificPhaseId"}}]}}}})",
            name, c.End, c.Boss, c.State, c.IsTimed));
    int mistakes = 0;
    assets.Load<FightRoomEventsConfig>(name)->FindMistakes([&](const std::string&) { ++mistakes; });
    EXPECT_EQ(mistakes == 0, c.CanEnd) << c.End << " " << c.Boss << " " << c.State << " " << c.IsTimed;
  }
}

}  // namespace
