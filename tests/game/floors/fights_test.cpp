// Fights in the rooms of a run: how they end, and that they end once.
#include <gmock/gmock.h>

#include "engine/world.h"
#include "game/fighters/enemies/enemy_archetype.h"
#include "game/fighters/enemies/enemy_skills_handler.h"
#include "game/fighters/fight/fighters_manager.h"
#include "game/floors/fights/fight_boss_room_controller.h"
#include "game/live/game_metrics.h"
#include "tests/game/floors/room_fixture.h"

namespace game {
namespace {

using namespace engine;

class FightsTest : public RoomTest {
 protected:
  // Nobody hurts the player.
  void EnterFight(const char* room) {
    Enter(room);
    CurrentPlayerFighter()->HarmAuthorizer.GrantTotalImmunity();
    ASSERT_TRUE(std::dynamic_pointer_cast<AFightRoomController>(CurrentRoomController()));
  }
  static AFightRoomController& Fight() {
    return dynamic_cast<AFightRoomController&>(*CurrentRoomController());
  }
  static size_t Rewards() { return Floor().RoomRewardControllers.size(); }
  static void Kill(const Ref<EnemyEntity>& enemy) {
    if (enemy) Managers::Fighters->FighterDied(*enemy->Fighter);
  }
  static void Call(const char* enemy) {
    auto config = Assets::Current().Load<EnemyConfig>(enemy);
    Managers::Fighters->SpawnEnemy(
        {.EnemyConfig = config, .EnemyArchetype = config->Archetype(), .SpawnPosition = {5, 5}},
        {.HasSpawnAnimation = false});
  }
  static void CallMite() { Call("CalledMiteConfig"); }

  // The warden goes by these phases.
  FightBossRoomController& EnterScript(const std::string& phases) {
    auto& assets = Assets::Current();
    assets.AddJson(
        "script.json",
        fmt::format(R"({{"Script": {{"type": "FightRoomEventsConfig", "FightPhases": [{}]}}}})", phases));
    assets.Load<FightRoomEventsConfig>("WardenFight")->FightPhases =
        assets.Load<FightRoomEventsConfig>("Script")->FightPhases;
    EnterFight("BossRoom");
    return dynamic_cast<FightBossRoomController&>(Fight());
  }
};

// Who never lets go of the button strikes in the frame before a room or a fight begins.
TEST_F(FightsTest, ABlowThatARoomOrAFightStopsIsOver) {
  EnterFight("FightForBonus");
  auto player = CurrentPlayer();
  auto isStriking = [] { return static_cast<bool>(CurrentPlayerFighter()->CurrentlyUsedSkill); };
  for (bool isNewRoom : {true, false}) {
    player->UseCurrentSkill({1, 0});
    ASSERT_TRUE(isStriking());
    if (isNewRoom)
      Managers::Player->PlayerEnteredRoom();
    else
      player->StartRoutine(player->PrepareForFight(true));
    EXPECT_FALSE(isStriking()) << isNewRoom;
  }
}

TEST_F(FightsTest, ARoomIsClearedOnceWhateverBecomesOfItsEnemies) {
  EnterFight("FightForBonus");
  ASSERT_FALSE(Fight().AliveEnemies.empty());
  for (int round = 0; round < 20 && Fight().RoomState() == RoomState::Ongoing; ++round) {
    auto enemies = Fight().AliveEnemies;
    for (size_t i = 0; i < enemies.size(); ++i)
      if (i % 2)
        Kill(enemies[i]);
      else
        Destroy(enemies[i]->Owner());  // gone, and never died
    Run(2);
  }
  ASSERT_EQ(Fight().RoomState(), RoomState::Cleared);
  Run(4);
  EXPECT_EQ(Rewards(), 1u);
  CallMite();  // somebody comes late
  for (const auto& enemy : std::vector(Fight().AliveEnemies)) Kill(enemy);
  Run(4);
  EXPECT_EQ(Rewards(), 1u);
}

TEST_F(FightsTest, EachWaveComesThoughMoreHaveFallenThanWereToCome) {
  EnterFight("FightForBonus");
  auto waves = Fight().EnemyWaves.size();
  ASSERT_GT(waves, 1u);
  for (int summoned = 0; summoned < 20; ++summoned) CallMite();
  auto killWhoeverIsHere = [] {
    for (const auto& enemy : std::vector(Fight().AliveEnemies)) Kill(enemy);
  };
  for (size_t wave = 1; wave < waves; ++wave) {
    killWhoeverIsHere();
    Run(4);
    EXPECT_EQ(Fight().Stage(), RoomStage::Ongoing);
  }
  EXPECT_EQ(Fight().CurrentWaveId + 1u, waves);
  killWhoeverIsHere();
  Run(1);
  EXPECT_EQ(Fight().RoomState(), RoomState::Cleared);
}

TEST_F(FightsTest, ABossIsFoughtByHisScript) {
  EnterFight("BossRoom");
  auto& fight = dynamic_cast<FightBossRoomController&>(Fight());
  ASSERT_EQ(fight.Bosses().size(), 1u);
  auto boss = fight.Bosses().front();
  auto isImmune = [&] { return !boss->Fighter->HarmAuthorizer.CanReceive(FighterHarmType::Hit); };
  auto hurt = [&](float part) {
    boss->Fighter->Attributes.UpdateCurrentAmount(AttributeType::Hp, -part * boss->Fighter->MaxHp());
  };
  Run(3);  // it has woken
  EXPECT_FALSE(isImmune());
  hurt(0.25f);
  hurt(0.25f);  // both cross nothing or the same threshold: one phase follows
  for (int wait = 0; wait < 20 && !isImmune(); ++wait) Run(0.5);
  EXPECT_TRUE(isImmune()) << "it calls for help";
  Run(3);
  auto helpers = fight.AliveAdds();
  ASSERT_EQ(helpers.size(), 3u);
  Kill(helpers[0]);
  Kill(helpers[1]);
  Run(0.5);
  EXPECT_FALSE(isImmune());
  EXPECT_TRUE(fight.AliveAdds().empty()) << "help goes with its phase";
  EXPECT_TRUE(boss->Fighter->HarmAuthorizer.CanReceive(FighterHarmType::Damage));

  CallMite();
  EXPECT_EQ(fight.AliveAdds().size(), 1u);
  int bossesCounted = 0;
  Managers::GameMetrics->RegisterMetricEventHandler(
      {&listener, [&](GameMetricType, const AGameMetricSpecifications& told, const GameMetricContext*) {
         auto* kill = dynamic_cast<const EnemyKilledGameMetricSpecifications*>(&told);
         bossesCounted += kill && kill->EnemyArchetype->EnemyType() == EnemyType::Boss;
       }});
  Kill(boss);
  Run(1);
  EXPECT_EQ(bossesCounted, 1);
  EXPECT_EQ(fight.RoomState(), RoomState::Cleared);
  EXPECT_TRUE(fight.AliveAdds().empty());
  CallMite();
  Run(0.5);
  EXPECT_TRUE(fight.AliveAdds().empty()) << "who comes late doesn't stay";
  Run(4);
  EXPECT_EQ(Rewards(), 2u) << "and no twin skill without runes";
}

TEST_F(FightsTest, APhaseThatLeadsToItselfBeginsAnew) {
  auto& fight = EnterScript(
      R"({"NextPhaseTrigger": "TimeDuration", "PhaseDuration": 1, "NextPhase": "SpecificPhaseId", "PhaseEvents": [
    {"EventTrigger": "TimeSpan", "Timespan": 1.5, "EventActions": [{"ActionType": "SummonEnemies", "EnemiesToSummon": [{"Archetype": "CalledMites"}]}]}]})");
  size_t before = fight.AliveAdds().size();
  Run(8);
  EXPECT_NEAR(static_cast<double>(fight.AliveAdds().size() - before), 8, 2) << "one each time";
}

TEST_F(FightsTest, TheGameCanEndWhileAFightSounds) {
  EnterScript(R"({"PhaseEvents": [{"EventActions": [
    {"ActionType": "ToggleSoundEvent", "ToggleSoundEvent": true, "SoundEvent": "SoundHearth"}]}]})");
  World::Current().Clear();
  EXPECT_TRUE(errors.empty()) << errors.front();
}

TEST_F(FightsTest, PhasesFollowEachOtherByWhateverTheScriptWaitsFor) {
  Assets::Current().AddJson(
      "pause.json",
      R"({"Pause": {"type": "CutsceneConfig", "_cutsceneActions": [{"_actionType": "Wait", "_waitTime": 1}]}})");
  auto& fight = EnterScript(R"(
    {"_devNotes": "fill", "NextPhaseTrigger": "TimeDuration", "PhaseDuration": 2, "NextPhase": "RandomPhaseFromPool", "PhaseEvents": [{"EventActions": [
      {"ActionType": "AddOrRemovePhasesToRandomPool", "PhaseIdsToAddToRandomPool": [3, 0]},
      {"ActionType": "AddOrRemovePhasesToRandomPool", "PhaseIdsToAddToRandomPool": [0], "RemovePhases": true}]}]},
    {"_devNotes": "spoils", "NextPhaseTrigger": "NoRewardsOnMap"},
    {"_devNotes": "scene", "NextPhaseTrigger": "CutsceneEnded", "CutsceneConfig": "Pause", "NextPhase": "RandomPhase", "RandomPhasesIds": [4]},
    {"_devNotes": "walk", "NextPhaseTrigger": "BossOnWaypoint", "Waypoint": "RunRoomWaypointTwo", "MoveBosses": true, "NextPhase": "RandomPhaseFromPool", "PhaseIdIfPoolIsEmpty": 1},
    {"_devNotes": "wound", "NextPhaseTrigger": "BossHpUpdate", "CountHpLostForPhase": true, "HpPercent": 10, "NextPhase": "SpecificPhaseId", "NextPhaseId": 5},
    {"_devNotes": "end"})");
  std::vector<std::string> seen;
  auto& boss = *fight.Bosses().at(0)->Fighter;
  for (int wait = 0; wait < 300 && (seen.empty() || !seen.back().starts_with("end")); ++wait) {
    Run(0.05);
    if (auto phase = fight.CurrentPhaseConfig().IndexLabel(); seen.empty() || seen.back() != phase)
      seen.push_back(phase);
    if (seen.back().starts_with("wound"))
      boss.Attributes.UpdateCurrentAmount(AttributeType::Hp, -boss.MaxHp() / 30);
  }
  for (auto& phase : seen) phase.resize(phase.find(' '));
  std::erase(seen, "spoils");  // there are none: it may be over between two looks
  EXPECT_THAT(seen, testing::ElementsAre("fill", "walk", "scene", "wound", "end"));
}

TEST_F(FightsTest, ARestrictedFamilyIsAllThatBelongToIt) {
  auto& fight =
      EnterScript(R"({"PhaseEvents": [{"EventTrigger": "TimeSpan", "Timespan": 0.1, "EventActions": [
    {"ActionType": "RestrictSkills", "Target": "Adds", "_filterArchetype": true, "FilteredArchetype": "GrubFamily", "AuthorizedSchools": "Specific"}]}]})");
  for (auto [enemy, isRestricted] : {std::pair("GrubConfig", true),
                                     {"CalledMiteConfig", true},
                                     {"CinderMiteConfig", true},
                                     {"ThornbackConfig", false}}) {
    Call(enemy);
    Run(0.3);
    EXPECT_EQ(!fight.AliveAdds().back()->SkillsHandler->SelectLowestCdUsableSkill(), isRestricted) << enemy;
  }
}

TEST_F(FightsTest, TheHelpersOfAWorseDreamLeaveWhenTheyAreBeatenOrTheirTimeIsUp) {
  EnterFight("BossRoom");
  Made().ActiveRunModifiers = {RunModifierType::HarderBosses};
  for (bool isQuick : {true, false}) {
    World::Current().LoadScene("Run");
    Run(9);
    CurrentPlayerFighter()->HarmAuthorizer.GrantTotalImmunity();
    auto& fight = dynamic_cast<FightBossRoomController&>(Fight());
    auto isRaging = [&] { return fight.CurrentPhaseConfig().NextPhaseTrigger == NextPhaseTrigger::None; };
    for (const auto& add : fight.AliveAdds()) Kill(add);
    auto& boss = *fight.Bosses().at(0)->Fighter;
    boss.Attributes.UpdateCurrentAmount(AttributeType::Hp, -boss.MaxHp() / 2);
    for (int wait = 0; wait < 20 && fight.AliveAdds().size() < 3; ++wait) Run(0.5);
    ASSERT_EQ(fight.AliveAdds().size(), 3u);
    EXPECT_FALSE(isRaging());
    if (isQuick)
      for (const auto& add : fight.AliveAdds()) Kill(add);
    Run(isQuick ? 1 : 15);
    EXPECT_TRUE(isRaging()) << isQuick;
  }
}

}  // namespace
}  // namespace game
