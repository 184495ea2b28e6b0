#include <algorithm>

#include "engine/errors.h"
#include "engine/log.h"
#include "game/combat/skills/lite_skill_core.h"
#include "game/combat/skills/skill_core.h"
#include "game/combat/statuses/status_core.h"
#include "game/core/chance/random_picks.h"
#include "game/core/collections.h"
#include "game/core/constants.h"
#include "game/core/managers.h"
#include "game/core/sound/sound_manager.h"
#include "game/core/terms/cutscene_actor.h"
#include "game/fighters/enemies/enemy_skills_handler.h"
#include "game/fighters/feedback/cameras_manager.h"
#include "game/fighters/fight/fight_rules.h"
#include "game/fighters/fighter_animations_handler.h"
#include "game/fighters/fighter_entity.h"
#include "game/fighters/fighter_skills_handler.h"
#include "game/fighters/fighter_statuses_handler.h"
#include "game/fighters/movement/fighter_nav_mesh_movement_handler.h"
#include "game/floors/fights/fight_boss_room_controller.h"
#include "game/floors/floor_generator.h"
#include "game/floors/floor_manager.h"
#include "game/player/player_entity.h"
#include "game/player/player_manager.h"
#include "game/story/cutscenes/cutscenes_manager.h"

// What the events of a boss fight do.

namespace game {

using namespace engine;

namespace {

constexpr float LongestSummonDelay = 1;  // seconds, by chance
constexpr float NearWaypoint = 0.5f;

std::vector<School> GetAreaSchools(SchoolType type, const std::vector<School>& specific,
                                   const std::vector<int>& linkedIds) {
  School major = FightRules::MajorSchool(School::None);
  std::vector<School> linked;
  if (type == SchoolType::SpecificLinkedToMajor || type == SchoolType::SpecificLinkedToMajorAndCorrupted)
    for (int id : linkedIds) linked.push_back(Constants::GetLinkedSchool(major, id));
  switch (type) {
    case SchoolType::Major:
      return {major};
    case SchoolType::Corrupted:
      return {School::Corrupted};
    case SchoolType::MajorAndCorrupted:
      return {major, School::Corrupted};
    case SchoolType::None:
      return {School::None};
    case SchoolType::CombustionAndCorrupted:
      return {School::Combustion, School::Corrupted};
    case SchoolType::CosmosAndCorrupted:
      return {School::Cosmos, School::Corrupted};
    case SchoolType::CombustionAndCosmosAndNone:
      return {School::Combustion, School::Cosmos, School::None};
    case SchoolType::Specific:
      return specific;
    case SchoolType::SpecificLinkedToMajor:
      return linked;
    case SchoolType::SpecificLinkedToMajorAndCorrupted:
      linked.push_back(School::Corrupted);
      return linked;
  }
  throw ArgumentOutOfRange("type", type);
}

std::vector<School> AuthorizedSchools(const EventAction& action) {
  return GetAreaSchools(action.AuthorizedSchools, action.SpecificSchools, action.SpecificLinkedSchoolIds);
}

// Null, and a line in the log, when the boss has none there.
SkillContextPtr SkillAt(const std::vector<SkillContextPtr>& skills, int index, const FighterEntity& fighter) {
  if (index >= 0 && index < std::ssize(skills)) return skills[index];
  Log::Error(fmt::format("There is no skill {} to cast", index), fighter.Name());
  return nullptr;
}

bool IsOf(const Ref<EnemyArchetype>& family, const EnemyEntity& enemy) {
  return enemy.EnemyArchetype == family || Contains(enemy.EnemyConfig->Archetypes(), family);
}

void ApplyOrRemoveStatus(const EventAction& action, FighterEntity& fighter) {
  auto status = action.Status.GetStatus(&fighter);
  if (!status || !fighter.Statuses) return;
  switch (action.StatusActionType) {
    case ApplyOrRemoveStatusType::Apply:
      return fighter.Statuses->ApplyStatus({.Caster = &fighter, .Status = status});
    case ApplyOrRemoveStatusType::Remove:
      return fighter.Statuses->RemoveStatus(*status);
  }
  throw ArgumentOutOfRange("StatusActionType", action.StatusActionType);
}

}  // namespace

void FightBossRoomController::PlayFightRoomEventActions(const EventPtr& fightRoomEvent) {
  const auto& event = *fightRoomEvent->Event;
  Log::Info(fmt::format("Playing event {0} with {1} actions", NameOf(event.EventTrigger),
                        event.EventActions.size()));
  for (const auto& action : event.EventActions) {
    fightRoomEvent->LastPlayedTime = GameClock.now;  // first: its own wounds must not play it again
    Guarded(_floorGenerator.Get(), "an event of a boss fight", [&] { PlayAction(*fightRoomEvent, action); });
  }
}

std::vector<Ref<EnemyEntity>> FightBossRoomController::GetTargets(const BossFightRoomEvent& fightRoomEvent,
                                                                  const EventAction& action) const {
  std::vector<Ref<EnemyEntity>> targets;
  switch (action.Target) {
    case EventAction::BossTarget::AllBosses:
      targets = _bosses;
      break;
    case EventAction::BossTarget::Adds:
      targets = _adds;
      break;
    case EventAction::BossTarget::SpecificBossId:
      if (action.SpecificBossId >= 0 && action.SpecificBossId < std::ssize(_bosses))
        targets = {_bosses[action.SpecificBossId]};
      else
        Log::Error(fmt::format("There is no boss {} in this fight", action.SpecificBossId));
      break;
    case EventAction::BossTarget::EventTriggeringBoss:
      targets = {fightRoomEvent.SpecificBossEnemyEntity};
      break;
    default:
      throw ArgumentOutOfRange("Target", action.Target);
  }
  std::erase_if(targets, IsDown);
  return targets;
}

void FightBossRoomController::PlayAction(const BossFightRoomEvent& fightRoomEvent,
                                         const EventAction& action) {
  auto forEachTarget = [&](const auto& call) {
    for (const auto& target : GetTargets(fightRoomEvent, action)) call(*target, *target->Fighter);
  };
  switch (action.ActionType) {
    case EventActionType::SummonEnemies:
      return SummonEnemies(action);
    case EventActionType::RestrictSkills:
      return forEachTarget([&](EnemyEntity& enemy, FighterEntity& fighter) {
        if (action.FilterArchetype() && !IsOf(action.FilteredArchetype, enemy)) return;
        if (enemy.SkillsHandler) enemy.SkillsHandler->RestrictSkillsBySchools(AuthorizedSchools(action));
        if (action.Interrupt) fighter.InterruptCurrentAction(true, false);
      });
    case EventActionType::EndFight:
      return OnBossFightEnd();
    case EventActionType::PlayAnimation:
      return forEachTarget([&](EnemyEntity&, FighterEntity& fighter) {
        fighter.Halt();
        if (fighter.Animations)
          fighter.Animations->PlayAnimation(action.BossFighterAnimationName, action.BossWeaponAnimationName,
                                            true);
      });
    case EventActionType::MoveToWaypoint:
      return MoveToWaypoint(action);
    case EventActionType::CastLiteSkill:
      return forEachTarget([&](EnemyEntity&, FighterEntity& fighter) {
        if (auto skill = SkillAt(fighter.Skills->LiteSkills, action.LiteSkillId, fighter))
          skill->LiteSkill->Cast();
      });
    case EventActionType::CastSkill:
      return forEachTarget([&](EnemyEntity&, FighterEntity& fighter) {
        if (auto skill = SkillAt(fighter.Skills->Skills, action.SkillId, fighter)) skill->Skill->Cast();
      });
    case EventActionType::ToggleBossToCameraTarget:
      for (const auto& boss : _bosses) {
        if (IsDown(boss)) continue;
        auto& anchor = *boss->Fighter->CameraAnchor();
        if (action.ToggleInCameraTarget)
          Managers::Cameras->AddMemberToTargetGroup(anchor, 1, 1);
        else
          Managers::Cameras->RemoveMemberFromTargetGroup(anchor);
      }
      return;
    case EventActionType::GoToPhase:
      if (!IsPhase(action.NextPhaseId)) return;
      FinishPhase();
      _currentPhaseId = action.NextPhaseId;
      return InitializePhase();
    case EventActionType::ToggleImmunities:
      return forEachTarget([&](EnemyEntity&, FighterEntity& fighter) {
        fighter.HarmAuthorizer.GrantHarmImmunity(action.Immunities);
      });
    case EventActionType::UpdateMusicParameter:
      return Managers::SoundManager->UpdateMusicParameter(action.MusicParameterName,
                                                          action.MusicParameterValue);
    case EventActionType::ToggleSoundEvent:
      return ToggleSoundEvent(action);
    case EventActionType::AddOrRemovePhasesToRandomPool:
      for (int id : action.PhaseIdsToAddToRandomPool) {
        auto& pool = _availableRandomPhaseIdsPool;
        if (!action.RemovePhases)
          pool.push_back(id);
        else if (auto found = std::ranges::find(pool, id); found != pool.end())
          pool.erase(found);
      }
      return;
    case EventActionType::SetSkillRemainingCooldown:
      return forEachTarget([&](EnemyEntity& enemy, FighterEntity&) {
        if (enemy.SkillsHandler)
          enemy.SkillsHandler->SetSkillsCooldown(AuthorizedSchools(action), action.Cooldown);
      });
    case EventActionType::AddEnemyToPool:
      std::ranges::copy(action.EnemyArchetypes, std::back_inserter(_specificEnemyArchetypesPool));
      return;
    case EventActionType::ApplyOrRemoveStatus:
      return forEachTarget(
          [&](EnemyEntity&, FighterEntity& fighter) { ApplyOrRemoveStatus(action, fighter); });
    case EventActionType::SetSprintState:
      return SetPlayerSprint(action);
    case EventActionType::ToggleTimer:
      return action.ToggleTimer ? Managers::Floor->StartTimer(action.TimerDuration, {})
                                : Managers::Floor->HideTimer();
  }
  throw ArgumentOutOfRange("ActionType", action.ActionType);
}

void FightBossRoomController::SummonEnemies(const EventAction& action) {
  int amount = action.AmountToSummon(static_cast<int>(AliveEnemies.size()));
  int summoned = 0;
  for (const auto& summon : Shuffled(action.EnemiesToSummon)) {
    if (summoned >= amount) return;
    School school =
        RandomElement(GetAreaSchools(summon.School, summon.SpecificSchools, summon.SpecificLinkedSchoolIds));
    auto config = summon.Archetype->GetEnemyConfig(school, summoned);
    auto place = PlaceOf(summon);
    if (!place) continue;
    SpawnEnemy(config, summon.Archetype, *place,
               {.HasSpawnAnimation = true,
                .HasAggro = true,
                .KillEnemyOnPhaseEnd = action.KillEnemiesOnPhaseEnd,
                .IsBoss = action.IsBoss,
                .MaximumDelay = LongestSummonDelay,
                .Level = action.OverrideLevel ? std::optional(action.OverriddenLevel) : std::nullopt});
    ++summoned;
  }
}

// None when there is no free one.
std::optional<Vec2> FightBossRoomController::PlaceOf(const SummonEnemyActionConfig& summon) const {
  auto player = CurrentPlayerFighter();
  Vec2 caster = player->Owner().Position();
  std::optional<Vec2> middle;
  switch (summon.SummonType) {
    case SummonTypes::Player:
      middle = caster;
      break;
    case SummonTypes::Boss:
      if (!_bosses.empty() && _bosses.front()) middle = caster = _bosses.front()->Owner().Position();
      break;
    case SummonTypes::Waypoint:
      if (Managers::Cutscenes) middle = Managers::Cutscenes->GetWaypoint(summon.SummonWaypoint);
      break;
    case SummonTypes::Spawn: {
      const auto& spawns = _floorGenerator->Room->EnemySpawns;
      if (summon.SummonSpawnId >= 0 && summon.SummonSpawnId < std::ssize(spawns))
        middle = spawns[summon.SummonSpawnId]->Owner().Position();
      else
        Log::Error(fmt::format("The room has no place {} for {}", summon.SummonSpawnId,
                               summon.Archetype->AssetName()));
      break;
    }
    default:
      throw ArgumentOutOfRange("SummonType", summon.SummonType);
  }
  if (!middle) return {};
  auto free = TargetSelectionUtils::TryGetValidPositionAroundTarget(caster, player->Facing(), *middle,
                                                                    summon.SummonPosition);
  return free && summon.SummonType == SummonTypes::Spawn ? middle : free;
}

void FightBossRoomController::MoveToWaypoint(const EventAction& action) {
  auto waypoint = Managers::Cutscenes ? Managers::Cutscenes->GetWaypoint(action.Waypoint) : std::nullopt;
  if (!waypoint) return;
  std::vector<Ref<FighterEntity>> movers;
  switch (action.MoveTarget) {
    case MoveTarget::Bosses:
      for (const auto& boss : _bosses)
        if (boss) movers.push_back(boss->Fighter);
      break;
    case MoveTarget::Actor:
      movers = Managers::Cutscenes->GetActorFighters(action.MoveActor);
      break;
    default:
      throw ArgumentOutOfRange("MoveTarget", action.MoveTarget);
  }
  for (const auto& mover : movers) {
    if (!mover || !mover->Movement) continue;
    if (action.InstantlyTeleport)
      mover->Movement->TeleportToPosition(*waypoint);
    else if (auto* walker = dynamic_cast<FighterNavMeshMovementHandler*>(mover->Movement.Get()))
      walker->StartRoutine(walker->MoveFighterToPosition(*waypoint, NearWaypoint, {}));
  }
}

void FightBossRoomController::SetPlayerSprint(const EventAction& action) {
  auto player = CurrentPlayer();
  if (action.SprintState || !action.PlayTakeWeaponAnimationWhenOutOfSprint)
    return player->SetSprintState(action.SprintState);
  CurrentPlayerFighter()->ActionsAuthorizer.AddAllActionBlockers(ActionBlockerOrigin::External);
  CurrentPlayerFighter()->HarmAuthorizer.GrantTotalImmunity();
  player->StartRoutine(player->PrepareForFight(true));
}

void FightBossRoomController::ToggleSoundEvent(const EventAction& action) {
  if (!action.SoundEvent) return;
  std::string id = "BossFight/" + action.SoundEvent->AssetName();
  if (action.ToggleSoundEvent)
    Managers::SoundManager->StartLoopSound(action.SoundEvent, id);
  else
    Managers::SoundManager->StopLoopSound(id);
  std::erase(_soundEvents, id);
  if (action.ToggleSoundEvent) _soundEvents.push_back(id);
}

}  // namespace game
