#pragma once

#include <string>
#include <vector>

#include "engine/sound/sound.h"
#include "engine/text/localized_text.h"
#include "game/combat/statuses/status_picker.h"
#include "game/core/terms/cutscene_actor.h"
#include "game/core/terms/cutscenes_waypoint.h"
#include "game/fighters/enemies/enemy_archetype.h"
#include "game/fighters/enemies/enemy_waves.h"
#include "game/fighters/fight/target_selection.h"
#include "game/fighters/fighter_authorizers.h"

// How the fight against a boss goes: its phases, and what happens in each. The room plays it.

namespace game {

class CutsceneConfig;

enum class FightRoomEndCondition {
  AllEnemiesDead = 0,
  AllBossesDead = 1,
  EndFightEvent = 2,
  SpecificEnemyDead = 3
};
enum class FightRoomEndBehaviour { KillRemainingEnemies = 0, InvulnerableNeutralAndKillEnemies = 1 };
enum class NextPhaseType { NextPhase = 0, SpecificPhaseId = 1, RandomPhase = 2, RandomPhaseFromPool = 3 };
enum class NextPhaseTrigger {
  None = 0,
  BossHpUpdate = 1,
  TimeDuration = 2,
  CutsceneEnded = 3,
  AmountOfEnemiesDefeated = 4,
  BossOnWaypoint = 5,
  NoAliveEnemies = 6,
  NoRewardsOnMap = 7
};
enum class BossState { Fighting = 0, ImmuneImmobile = 1 };
enum class FightEventTrigger { PhaseStart = 0, BossHpUpdate = 1, TimeSpan = 2, PhaseEnd = 3 };
enum class EventActionType {
  SummonEnemies = 0,
  RestrictSkills = 1,
  EndFight = 2,
  PlayAnimation = 3,
  MoveToWaypoint = 4,
  CastLiteSkill = 5,
  ToggleBossToCameraTarget = 6,
  GoToPhase = 7,
  ToggleImmunities = 8,
  UpdateMusicParameter = 9,
  ToggleSoundEvent = 10,
  AddOrRemovePhasesToRandomPool = 11,
  SetSkillRemainingCooldown = 12,
  AddEnemyToPool = 13,
  ApplyOrRemoveStatus = 14,
  CastSkill = 15,
  SetSprintState = 16,
  ToggleTimer = 17
};
enum class MoveTarget { Bosses = 0, Actor = 1 };
enum class ApplyOrRemoveStatusType { Apply = 0, Remove = 1 };
enum class SummonTypes { Player = 0, Boss = 1, Waypoint = 2, Spawn = 3 };

// Schools as a room understands them: major is that of the area.
enum class SchoolType {
  Major = 0,
  Corrupted = 1,
  MajorAndCorrupted = 2,
  None = 3,
  CombustionAndCorrupted = 4,
  CosmosAndCorrupted = 5,
  CombustionAndCosmosAndNone = 6,
  Specific = 7,
  SpecificLinkedToMajor = 8,
  SpecificLinkedToMajorAndCorrupted = 9
};

struct SummonEnemyActionConfig {
  AUTHORED(engine::None, Archetype, School, SpecificSchools, SpecificLinkedSchoolIds, SummonType,
           SummonWaypoint, SummonSpawnId, SummonPosition)

  Ref<EnemyArchetype> Archetype;
  SchoolType School = SchoolType::Major;
  std::vector<game::School> SpecificSchools;
  std::vector<int> SpecificLinkedSchoolIds;
  SummonTypes SummonType = SummonTypes::Player;
  CutscenesWaypoint SummonWaypoint{};
  int SummonSpawnId = 0;
  AroundTargetValidPositionParameters SummonPosition = AnywhereNear();

 private:
  static AroundTargetValidPositionParameters AnywhereNear();
};

// One step that the room performs. Its type decides which fields count.
struct EventAction {
  enum class BossTarget { AllBosses = 0, Adds = 1, SpecificBossId = 2, EventTriggeringBoss = 3 };

  AUTHORED(engine::None, ActionType, EnemiesToSummon, KillEnemiesOnPhaseEnd, LimitAmountOfEnemiesToSummon,
           EnemiesAmountToSummon, PreventSummonIfAliveEnemiesAmount, MaxAliveEnemiesToPreventSummon,
           OverrideLevel, OverriddenLevel, IsBoss, AuthorizedSchools, SpecificSchools,
           SpecificLinkedSchoolIds, Cooldown, Interrupt, BossFighterAnimationName, BossWeaponAnimationName,
           MoveTarget, MoveActor, Waypoint, InstantlyTeleport, MoveToWaypointImmunities, PreventCasting,
           LiteSkillId, SkillId, ToggleInCameraTarget, NextPhaseId, ToggleImmunities, Immunities,
           MusicParameterName, MusicParameterValue, ToggleSoundEvent, SoundEvent, RemovePhases,
           PhaseIdsToAddToRandomPool, EnemyArchetypes, StatusActionType, Status, SprintState,
           PlayTakeWeaponAnimationWhenOutOfSprint, ToggleTimer, TimerDuration, Target, SpecificBossId,
           _filterArchetype, FilteredArchetype)

  EventActionType ActionType = EventActionType::SummonEnemies;

  // SummonEnemies
  std::vector<SummonEnemyActionConfig> EnemiesToSummon;
  bool KillEnemiesOnPhaseEnd = false;
  bool LimitAmountOfEnemiesToSummon = false;
  int EnemiesAmountToSummon = 0;
  bool PreventSummonIfAliveEnemiesAmount = false;
  int MaxAliveEnemiesToPreventSummon = 0;
  bool OverrideLevel = false;
  int OverriddenLevel = 0;
  bool IsBoss = false;
  int AmountToSummon(int aliveEnemies) const;

  // RestrictSkills, SetSkillRemainingCooldown
  SchoolType AuthorizedSchools = SchoolType::Major;
  std::vector<School> SpecificSchools;
  std::vector<int> SpecificLinkedSchoolIds;
  float Cooldown = 0;  // seconds
  bool Interrupt = false;

  // PlayAnimation
  std::string BossFighterAnimationName, BossWeaponAnimationName;

  // MoveToWaypoint
  game::MoveTarget MoveTarget = game::MoveTarget::Bosses;
  CutsceneActor MoveActor{};
  CutscenesWaypoint Waypoint{};
  bool InstantlyTeleport = false;

  // CastLiteSkill, CastSkill: places in the lists of the fighter
  int LiteSkillId = 0, SkillId = 0;

  bool ToggleInCameraTarget = false;        // ToggleBossToCameraTarget
  int NextPhaseId = 0;                      // GoToPhase
  std::vector<FighterHarmType> Immunities;  // ToggleImmunities

  // UpdateMusicParameter
  std::string MusicParameterName;
  float MusicParameterValue = 0;

  // ToggleSoundEvent
  bool ToggleSoundEvent = false;
  Ref<engine::SoundEvent> SoundEvent;

  // AddOrRemovePhasesToRandomPool
  bool RemovePhases = false;
  std::vector<int> PhaseIdsToAddToRandomPool;

  std::vector<Ref<EnemyArchetype>> EnemyArchetypes;  // AddEnemyToPool

  // ApplyOrRemoveStatus
  ApplyOrRemoveStatusType StatusActionType = ApplyOrRemoveStatusType::Apply;
  StatusPicker Status;

  // SetSprintState
  bool SprintState = false;
  bool PlayTakeWeaponAnimationWhenOutOfSprint = false;

  // ToggleTimer
  bool ToggleTimer = false;
  float TimerDuration = 0;  // seconds

  // Whom it concerns.
  BossTarget Target = BossTarget::AllBosses;
  int SpecificBossId = 0;
  bool FilterArchetype() const;  // only adds whose skills are restricted
  Ref<EnemyArchetype> FilteredArchetype;

  // Nothing goes by these.
  std::vector<FighterHarmType> MoveToWaypointImmunities;
  bool PreventCasting = true, ToggleImmunities = false;

 private:
  bool _filterArchetype = false;
};

struct FightRoomEvent {
  AUTHORED(engine::None, EventTrigger, CountHpLostForPhase, HpPercent, Timespan, DelayBeforeFirstEvent,
           EventActions)

  FightEventTrigger EventTrigger = FightEventTrigger::PhaseStart;
  bool CountHpLostForPhase = false;  // else what is left
  float HpPercent = 0;
  float Timespan = 0, DelayBeforeFirstEvent = 0;  // seconds
  std::vector<EventAction> EventActions;
};

struct FightRoomPhase {
  AUTHORED(engine::None, _devNotes, NextPhase, NextPhaseId, RandomPhasesIds, PhaseIdIfPoolIsEmpty,
           NextPhaseTrigger, WaitForBossToStopCasting, CountHpLostForPhase, HpPercent, PhaseDuration,
           CutsceneConfig, BossState, AuthorizeCasting, ResetEnemiesAmountDefeatedCounter,
           EnemiesAmountToDefeat, RestrictValidEnemiesToDefeat, ValidEnemiesToDefeat, LimitTimeToKillEnemies,
           TimeToKillAllEnemies, Waypoint, MoveBosses, DistanceFromWaypoint, PhaseEvents)

  // Which phase follows, by its place in the list.
  NextPhaseType NextPhase = NextPhaseType::NextPhase;
  int NextPhaseId = 0;
  std::vector<int> RandomPhasesIds;
  int PhaseIdIfPoolIsEmpty = 0;

  // When it follows.
  game::NextPhaseTrigger NextPhaseTrigger = game::NextPhaseTrigger::None;
  bool WaitForBossToStopCasting = false;
  bool CountHpLostForPhase = false;  // else what is left
  float HpPercent = 0;
  float PhaseDuration = 0;  // seconds
  engine::AssetRef<game::CutsceneConfig> CutsceneConfig;
  bool ResetEnemiesAmountDefeatedCounter = true;
  int EnemiesAmountToDefeat = 0;
  bool RestrictValidEnemiesToDefeat = false;
  std::vector<Ref<EnemyConfig>> ValidEnemiesToDefeat;
  bool LimitTimeToKillEnemies = false;
  float TimeToKillAllEnemies = 10;  // seconds
  CutscenesWaypoint Waypoint{};
  bool MoveBosses = false;  // the room leads them there
  float DistanceFromWaypoint = 0.5f;

  game::BossState BossState = game::BossState::Fighting;
  bool AuthorizeCasting = false;  // also while it is immune
  std::vector<FightRoomEvent> PhaseEvents;

  std::string IndexLabel() const;  // "intro - BossHpUpdate - NextPhase"

 private:
  std::string _devNotes;
};

class FightRoomEventsConfig : public engine::Asset {
 public:
  AUTHORED(engine::Asset, BossWave, StartingAddsWave, PreventEnemiesAddedToCameraTargetingGroup,
           FightRoomEndCondition, FightRoomEndBehaviour, SpecificEnemyToDie, FightName, FightMusic,
           TriggerEnemyKilledMetric, BossEnemyForMetric, FightPhases)

  Ref<EnemyWavesConfig> BossWave;
  EnemyWaveConfig StartingAddsWave;
  bool PreventEnemiesAddedToCameraTargetingGroup = false;
  game::FightRoomEndCondition FightRoomEndCondition = game::FightRoomEndCondition::AllEnemiesDead;
  game::FightRoomEndBehaviour FightRoomEndBehaviour = game::FightRoomEndBehaviour::KillRemainingEnemies;
  Ref<EnemyConfig> SpecificEnemyToDie;  // of that condition
  engine::LocalizedText FightName;
  Ref<engine::SoundEvent> FightMusic;
  bool TriggerEnemyKilledMetric = false;
  Ref<EnemyConfig> BossEnemyForMetric;
  std::vector<FightRoomPhase> FightPhases;

  int HighestSpawnId() const;  // of the places that the room must have

  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override;
};

}  // namespace game
