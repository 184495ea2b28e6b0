#include <algorithm>

#include "engine/errors.h"
#include "engine/log.h"
#include "game/core/chance/random_picks.h"
#include "game/core/collections.h"
#include "game/core/managers.h"
#include "game/fighters/feedback/fighter_health_bar_handler.h"
#include "game/fighters/fighter_entity.h"
#include "game/fighters/fighter_statuses_handler.h"
#include "game/fighters/granted_immunity.h"
#include "game/fighters/movement/fighter_nav_mesh_movement_handler.h"
#include "game/floors/fights/fight_boss_room_controller.h"
#include "game/floors/floor_generator.h"
#include "game/floors/floor_manager.h"
#include "game/floors/interactables/room_reward.h"
#include "game/story/cutscenes/cutscene_config.h"
#include "game/story/cutscenes/cutscenes_manager.h"

// How the phases of a boss fight follow each other.

namespace game {

using namespace engine;

namespace {

constexpr float BreathBeforeTimespans = 0.1f;  // seconds

float HpFraction(const Ref<EnemyEntity>& boss) {
  return boss ? boss->Fighter->Attributes.GetCurrentAmountPercentage(AttributeType::Hp) : 0;
}

// Phases and events that wait for a boss's wounds have the same rule. Fractions go from 0 to 1.
template <class Condition>
bool IsWoundedEnough(const Condition& condition, float fraction, float fractionBefore) {
  return condition.CountHpLostForPhase ? fractionBefore - fraction >= condition.HpPercent / 100
                                       : fraction <= condition.HpPercent / 100;
}

std::string Detail(const FightRoomPhase& phase) {
  switch (phase.NextPhaseTrigger) {
    case NextPhaseTrigger::BossHpUpdate:
      return fmt::format("{}", phase.HpPercent);
    case NextPhaseTrigger::TimeDuration:
      return fmt::format("{}", phase.PhaseDuration);
    case NextPhaseTrigger::AmountOfEnemiesDefeated:
      return fmt::format("{}", phase.EnemiesAmountToDefeat);
    case NextPhaseTrigger::BossOnWaypoint:
      return std::string(NameOf(phase.Waypoint));
    case NextPhaseTrigger::None:
    case NextPhaseTrigger::CutsceneEnded:
    case NextPhaseTrigger::NoAliveEnemies:
    case NextPhaseTrigger::NoRewardsOnMap:
      return "";
  }
  throw ArgumentOutOfRange("NextPhaseTrigger", phase.NextPhaseTrigger);
}

}  // namespace

void FightBossRoomController::InitializePhase() {
  ++_phasesBegun;
  _hpPercentWhenPhaseStarts = 0;
  for (const auto& boss : _bosses)
    _hpPercentWhenPhaseStarts = std::max(_hpPercentWhenPhaseStarts, HpFraction(boss));
  KillSummons();
  if (IsOver() || !HasPhase()) return;

  const auto& phase = CurrentPhaseConfig();
  Log::Info(fmt::format("Starting phase {} - Next phase type : {} {}", _currentPhaseId,
                        NameOf(phase.NextPhaseTrigger), Detail(phase)));
  if (phase.ResetEnemiesAmountDefeatedCounter) _enemiesAmountDefeated = 0;
  RegisterPhaseEvents(phase);
  AwaitPhaseEnd(phase);
}

void FightBossRoomController::RegisterPhaseEvents(const FightRoomPhase& phase) {
  _currentPhaseEvents.clear();
  for (const auto& event : phase.PhaseEvents)
    if (event.EventTrigger != FightEventTrigger::BossHpUpdate)
      _currentPhaseEvents.push_back(std::make_shared<BossFightRoomEvent>(&event));
  for (const auto& boss : _bosses)
    for (const auto& event : phase.PhaseEvents)
      if (event.EventTrigger == FightEventTrigger::BossHpUpdate)
        _currentPhaseEvents.push_back(std::make_shared<BossFightRoomEvent>(&event, boss, HpFraction(boss)));

  for (const auto& event : std::vector(_currentPhaseEvents))
    if (event->Event->EventTrigger == FightEventTrigger::PhaseStart)
      _floorGenerator->StartRoutine(PlayAfterDelay(event));
  _floorGenerator->StartRoutine(PlayTimespanActions(_phasesBegun));
}

void FightBossRoomController::AwaitPhaseEnd(const FightRoomPhase& phase) {
  bool isTimed = phase.NextPhaseTrigger == NextPhaseTrigger::NoAliveEnemies && phase.LimitTimeToKillEnemies;
  if (phase.NextPhaseTrigger == NextPhaseTrigger::CutsceneEnded)
    PauseBossFight(false);
  else if (phase.BossState == BossState::ImmuneImmobile && !isTimed)
    PauseBossFight(phase.AuthorizeCasting);

  std::function<bool()> isOver;
  switch (phase.NextPhaseTrigger) {
    case NextPhaseTrigger::TimeDuration:
      isOver = [end = GameClock.now + phase.PhaseDuration] { return GameClock.now >= end; };
      break;
    case NextPhaseTrigger::NoRewardsOnMap:
      isOver = [this] {
        return std::ranges::all_of(_floorGenerator->RoomRewardControllers,
                                   &RoomRewardController::HasBeenGranted);
      };
      break;
    case NextPhaseTrigger::BossOnWaypoint: {
      auto waypoint = Managers::Cutscenes ? Managers::Cutscenes->GetWaypoint(phase.Waypoint) : std::nullopt;
      if (!waypoint) {
        Log::Error(fmt::format("The room has no waypoint {} for the boss", NameOf(phase.Waypoint)));
        isOver = [] { return true; };
        break;
      }
      if (phase.MoveBosses) LeadBossesTo(*waypoint, phase.DistanceFromWaypoint);
      isOver = [this, place = *waypoint, distance = phase.DistanceFromWaypoint] {
        return std::ranges::any_of(_bosses, [&](const Ref<EnemyEntity>& boss) {
          return !IsDown(boss) && Distance(boss->Owner().Position(), place) <= distance;
        });
      };
      break;
    }
    case NextPhaseTrigger::CutsceneEnded:
      SetAggro(false);
      _floorGenerator->StartRoutine(EndPhaseAfter(phase.CutsceneConfig.Load()));
      break;
    case NextPhaseTrigger::NoAliveEnemies:
      if (isTimed)
        Managers::Floor->StartTimer(phase.TimeToKillAllEnemies,
                                    [self = Ref(this)] { self->GoToNextPhase(); });
      break;
    default:  // somebody's wounds or death
      break;
  }
  if (isOver) _floorGenerator->StartRoutine(EndPhaseOnce(isOver, _phasesBegun));
}

Routine FightBossRoomController::EndPhaseOnce(std::function<bool()> isOver, int phase) {
  co_await Until([this, isOver, phase] { return !IsInPhase(phase) || isOver(); });
  if (IsInPhase(phase)) GoToNextPhase();
}

Routine FightBossRoomController::EndPhaseAfter(Ref<CutsceneConfig> cutscene) {
  co_await PlayCutsceneToItsEnd(cutscene);
  ResumeBossFight();
  GoToNextPhase();
}

void FightBossRoomController::LeadBossesTo(Vec2 waypoint, float distance) {
  for (const auto& boss : _bosses) {
    if (IsDown(boss)) continue;
    if (auto* walker = dynamic_cast<FighterNavMeshMovementHandler*>(boss->Fighter->Movement.Get()))
      walker->StartRoutine(walker->MoveFighterToPosition(waypoint, distance, {}));
  }
}

void FightBossRoomController::GoToNextPhase() {
  if (std::exchange(_goingToNextPhase, true)) return;
  Managers::Floor->StartRoutine(ChangePhase());
}

Routine FightBossRoomController::ChangePhase() {
  auto isCasting = [this] {
    return std::ranges::any_of(
        _bosses, [](const auto& boss) { return !IsDown(boss) && boss->Fighter->CurrentlyUsedSkill; });
  };
  if (CurrentPhaseConfig().WaitForBossToStopCasting && isCasting())
    co_await Until([isCasting] { return !isCasting(); });

  const auto& finished = CurrentPhaseConfig();
  bool leadsNowhere =
      (finished.NextPhase == NextPhaseType::NextPhase && !IsPhase(_currentPhaseId + 1)) ||
      (finished.NextPhase == NextPhaseType::SpecificPhaseId && !IsPhase(finished.NextPhaseId));
  if (leadsNowhere)
    ResumeBossFight();  // it can still be won
  else
    FinishPhase();
  _goingToNextPhase = false;
  if (leadsNowhere) co_return;
  if (int next = ChooseNextPhase(finished); IsPhase(next)) _currentPhaseId = next;
  InitializePhase();
}

bool FightBossRoomController::IsPhase(int phaseId) const {
  if (phaseId >= 0 && phaseId < std::ssize(_fightEventsConfig->FightPhases)) return true;
  Log::Error(fmt::format("{} has no phase {} to go to: it stays in phase {}", _fightEventsConfig->AssetName(),
                         phaseId, _currentPhaseId));
  return false;
}

int FightBossRoomController::ChooseNextPhase(const FightRoomPhase& finished) {
  switch (finished.NextPhase) {
    case NextPhaseType::NextPhase:
      return _currentPhaseId + 1;
    case NextPhaseType::SpecificPhaseId:
      return finished.NextPhaseId;
    case NextPhaseType::RandomPhase:
      return finished.RandomPhasesIds.empty() ? -1 : RandomElement(finished.RandomPhasesIds);
    case NextPhaseType::RandomPhaseFromPool: {
      if (_availableRandomPhaseIdsPool.empty()) return finished.PhaseIdIfPoolIsEmpty;
      int chosen = RandomElement(_availableRandomPhaseIdsPool);
      _availableRandomPhaseIdsPool.erase(std::ranges::find(_availableRandomPhaseIdsPool, chosen));
      return chosen;
    }
  }
  throw ArgumentOutOfRange("NextPhase", finished.NextPhase);
}

void FightBossRoomController::FinishPhase() {
  KillSummons();
  for (const auto& event : std::exchange(_currentPhaseEvents, {}))
    if (event->Event->EventTrigger == FightEventTrigger::PhaseEnd) PlayFightRoomEventActions(event);
  if (IsOver() || !HasPhase()) return;
  if (CurrentPhaseConfig().BossState == BossState::ImmuneImmobile && !_pausedBosses.empty())
    ResumeBossFight();
}

void FightBossRoomController::KillSummons() {
  for (const auto& summon : std::exchange(_summonsToKillOnPhaseChange, {})) Kill(summon);
}

bool FightBossRoomController::IsPaused(const Ref<EnemyEntity>& enemy) const {
  return Contains(_pausedBosses, enemy, &PausedBoss::Boss);
}

void FightBossRoomController::PauseBossFight(bool authorizeCasting) {
  for (const auto& boss : std::vector(_bosses)) {
    if (IsDown(boss) || IsPaused(boss)) continue;
    auto& fighter = *boss->Fighter;
    boss->SetAggro(false);
    if (fighter.Statuses) fighter.Statuses->RemoveAllDebuffs();
    fighter.Halt();
    if (fighter.Movement) fighter.Movement->StopMovement();
    if (fighter.HpBar) fighter.HpBar->Owner().SetActive(false);
    _pausedBosses.push_back({boss, std::make_shared<GrantedImmunity>(fighter, AllHarms)});
    if (!authorizeCasting)
      fighter.ActionsAuthorizer.AddActionBlockers(
          ActionBlockerOrigin::External,
          {FighterActionType::Cast, FighterActionType::CharacterSkill, FighterActionType::BiElem});
  }
}

// Only whoever was paused: other immunities are its own.
void FightBossRoomController::ResumeBossFight() {
  for (const auto& [boss, immunity] : std::exchange(_pausedBosses, {})) {
    if (IsDown(boss)) continue;
    if (boss->Fighter->HpBar) boss->Fighter->HpBar->Owner().SetActive(true);
    boss->Fighter->ActionsAuthorizer.ResetAllActionBlockers(ActionBlockerOrigin::External);
  }
  SetAggro(true);
}

Routine FightBossRoomController::PlayAfterDelay(EventPtr event) {
  co_await Seconds(event->Event->DelayBeforeFirstEvent);
  if (!IsOver()) PlayFightRoomEventActions(event);
}

Routine FightBossRoomController::PlayTimespanActions(int phase) {
  std::vector<EventPtr> events;
  std::ranges::copy_if(_currentPhaseEvents, std::back_inserter(events), [](const EventPtr& event) {
    return event->Event->EventTrigger == FightEventTrigger::TimeSpan;
  });
  for (const auto& event : events)
    event->LastPlayedTime =
        GameClock.now - event->Event->Timespan + event->Event->DelayBeforeFirstEvent + BreathBeforeTimespans;
  co_await Seconds(BreathBeforeTimespans);
  while (!events.empty() && IsInPhase(phase)) {
    for (const auto& event : events)
      if (IsInPhase(phase) && GameClock.now - event->LastPlayedTime >= event->Event->Timespan)
        PlayFightRoomEventActions(event);
    co_await NextFrame();
  }
}

void FightBossRoomController::OnBossHpChanged(const Ref<EnemyEntity>& boss, const AttributeChange& change) {
  if (!change.OldAmount || !change.NewAmount || IsOver() || !HasPhase()) return;
  float fraction = *change.NewAmount / change.NewValue;
  const auto& phase = CurrentPhaseConfig();
  if (phase.NextPhaseTrigger == NextPhaseTrigger::BossHpUpdate &&
      IsWoundedEnough(phase, fraction, _hpPercentWhenPhaseStarts))
    return GoToNextPhase();
  for (const auto& event : std::vector(_currentPhaseEvents))
    if (event->SpecificBossEnemyEntity == boss && !event->EventPlayed() &&
        IsWoundedEnough(*event->Event, fraction, event->SpecificBossHpPercentWhenRegistered))
      PlayFightRoomEventActions(event);
}

}  // namespace game
