#include "game/floors/fights/fight_room_events.h"

#include <algorithm>

#include "engine/template.h"
#include "game/combat/skills/lite_skill_core.h"
#include "game/combat/skills/skill_core.h"
#include "game/combat/statuses/status_core.h"
#include "game/core/collections.h"
#include "game/fighters/enemies/enemy_config.h"
#include "game/fighters/enemies/enemy_entity.h"
#include "game/story/cutscenes/cutscene_config.h"

namespace game {

using namespace engine;

REGISTER_TYPE(FightRoomEventsConfig);

AroundTargetValidPositionParameters SummonEnemyActionConfig::AnywhereNear() {
  AroundTargetValidPositionParameters place;
  place.MaxDistanceFromTarget = 3;
  place.FirstDistanceTriedMethod = place.FirstAngleTriedMethod = FirstValueTriedMethod::SmallestFirst;
  place.MinAngleWithTarget = 0;
  place.MaxAngleWithTarget = 360;
  place.ArrivalLayers = ArrivalLayers::Any;
  place.RequiredRadius = 0.1f;
  return place;
}

int EventAction::AmountToSummon(int aliveEnemies) const {
  int amount =
      LimitAmountOfEnemiesToSummon ? EnemiesAmountToSummon : static_cast<int>(EnemiesToSummon.size());
  if (PreventSummonIfAliveEnemiesAmount)
    amount = std::min(amount, MaxAliveEnemiesToPreventSummon - aliveEnemies);
  return std::max(amount, 0);
}

bool EventAction::FilterArchetype() const {
  return _filterArchetype && ActionType == EventActionType::RestrictSkills && Target == BossTarget::Adds;
}

std::string FightRoomPhase::IndexLabel() const {
  return fmt::format("{} - {} - {}", _devNotes, NameOf(NextPhaseTrigger), NameOf(NextPhase));
}

namespace {
// What an action of another kind ignores.
void CheckFields(const EventAction& action, const FunctionRef<const std::string&>& tell) {
  using enum EventActionType;
  auto check = [&](const char* field, bool isGiven, std::initializer_list<EventActionType> meant) {
    if (isGiven && !Contains(meant, action.ActionType))
      tell(fmt::format("{} means nothing to {}", field, NameOf(action.ActionType)));
  };
  check("EnemiesToSummon", !action.EnemiesToSummon.empty(), {SummonEnemies});
  check("Cooldown", action.Cooldown != 0, {RestrictSkills, SetSkillRemainingCooldown});
  check("BossFighterAnimationName", !action.BossFighterAnimationName.empty(), {PlayAnimation});
  check("Immunities", !action.Immunities.empty(), {ToggleImmunities});
  check("MoveToWaypointImmunities", !action.MoveToWaypointImmunities.empty(), {MoveToWaypoint});
  check("MusicParameterName", !action.MusicParameterName.empty(), {UpdateMusicParameter});
  check("SoundEvent", static_cast<bool>(action.SoundEvent), {ToggleSoundEvent});
  check("PhaseIdsToAddToRandomPool", !action.PhaseIdsToAddToRandomPool.empty(),
        {AddOrRemovePhasesToRandomPool});
  check("EnemyArchetypes", !action.EnemyArchetypes.empty(), {AddEnemyToPool});
  check("TimerDuration", action.TimerDuration != 0, {ToggleTimer});
}

// What an action asks of bosses that were there from the beginning.
void CheckBosses(const EventAction& action, const std::vector<EnemySpawnConfig>& bosses,
                 const FunctionRef<const std::string&>& tell) {
  using enum EventActionType;
  using BossTarget = EventAction::BossTarget;
  if (action.Target == BossTarget::Adds) return;
  bool isOne = action.Target == BossTarget::SpecificBossId;
  if (isOne && (action.SpecificBossId < 0 || action.SpecificBossId >= std::ssize(bosses)))
    return tell(fmt::format("there is no boss {} to begin with", action.SpecificBossId));
  for (int i = 0; i < std::ssize(bosses); ++i) {
    if (!bosses[i].EnemyConfig || (isOne && i != action.SpecificBossId)) continue;
    auto body = bosses[i].EnemyConfig->EnemyPrefabReference().Load();
    auto checkSkill = [&](int skill, size_t count) {
      if (skill < 0 || skill >= static_cast<int>(count))
        tell(fmt::format("{} has no skill {} to cast", bosses[i].EnemyConfig->Id(), skill));
    };
    if (action.ActionType == CastSkill) checkSkill(action.SkillId, body->FindAll<SkillCore>().size());
    if (action.ActionType == CastLiteSkill)
      checkSkill(action.LiteSkillId, body->FindAll<LiteSkillCore>().size());
  }
}

bool NeverDies(const EnemyConfig& enemy) {
  return enemy.EnemyPrefabReference()->Find<EnemyEntity>()->PreventDeath();
}

// Bosses count, too, and most fights end with the last of them.
bool CanOutlastEverybody(const FightRoomPhase& phase, const FightRoomEventsConfig& fight,
                         const std::vector<EnemySpawnConfig>& bosses) {
  using enum FightRoomEndCondition;
  auto end = fight.FightRoomEndCondition;
  bool isOverByThen = end == AllEnemiesDead || end == AllBossesDead ||
                      (end == SpecificEnemyDead &&
                       Contains(bosses, fight.SpecificEnemyToDie, &EnemySpawnConfig::EnemyConfig));
  bool areImmune = phase.BossState == BossState::ImmuneImmobile;
  return !isOverByThen && std::ranges::none_of(bosses, [&](const EnemySpawnConfig& boss) {
    return boss.EnemyConfig && (areImmune || NeverDies(*boss.EnemyConfig));
  });
}
}  // namespace

int FightRoomEventsConfig::HighestSpawnId() const {
  int highest = std::max(StartingAddsWave.HighestSpawnId(), BossWave ? BossWave->HighestSpawnId() : -1);
  for (const auto& phase : FightPhases)
    for (const auto& event : phase.PhaseEvents)
      for (const auto& action : event.EventActions)
        for (const auto& summon : action.EnemiesToSummon)
          if (summon.SummonType == SummonTypes::Spawn) highest = std::max(highest, summon.SummonSpawnId);
  return highest;
}

void FightRoomEventsConfig::FindMistakes(const FunctionRef<const std::string&>& tell) const {
  auto check = [&](const FightRoomPhase& from, int phase) {
    if (phase < 0 || phase >= std::ssize(FightPhases))
      tell(fmt::format("'{}' leads to phase {}, which does not exist", from.IndexLabel(), phase));
  };
  if (TriggerEnemyKilledMetric) {
    const auto& boss = BossEnemyForMetric;
    if (!boss)
      tell("it needs a BossEnemyForMetric");
    else if (!NeverDies(*boss))
      tell(boss->Id() + " counts twice: its death is told, too");
  }
  std::vector<EnemySpawnConfig> bosses;
  if (BossWave && !BossWave->Waves.empty()) bosses = BossWave->Waves.front().EnemySpawnConfigs;
  for (const auto& phase : FightPhases) {
    if (&phase == &FightPhases.back() && phase.NextPhase == NextPhaseType::NextPhase &&
        phase.NextPhaseTrigger != NextPhaseTrigger::None)
      tell(fmt::format("'{}' is the last phase, and would end", phase.IndexLabel()));
    if (phase.NextPhaseTrigger == NextPhaseTrigger::NoAliveEnemies && !phase.LimitTimeToKillEnemies &&
        !CanOutlastEverybody(phase, *this, bosses))
      tell(fmt::format("'{}' waits until nobody is left: by then the fight is over, or a boss can't die",
                       phase.IndexLabel()));
    if (phase.NextPhase == NextPhaseType::SpecificPhaseId) check(phase, phase.NextPhaseId);
    if (phase.NextPhase == NextPhaseType::RandomPhaseFromPool) check(phase, phase.PhaseIdIfPoolIsEmpty);
    for (int id : phase.RandomPhasesIds) check(phase, id);
    for (const auto& event : phase.PhaseEvents)
      for (const auto& action : event.EventActions) {
        CheckFields(action, tell);
        CheckBosses(action, bosses, tell);
        if (action.ActionType == EventActionType::ToggleTimer && action.ToggleTimer &&
            phase.LimitTimeToKillEnemies)
          tell(fmt::format("'{}' has two timers: its limit, and one of an action", phase.IndexLabel()));
        if (action.ActionType == EventActionType::GoToPhase) check(phase, action.NextPhaseId);
        for (int id : action.PhaseIdsToAddToRandomPool) check(phase, id);
      }
  }
}

}  // namespace game
