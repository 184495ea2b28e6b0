#include "game/floors/fights/fight_boss_room_controller.h"

#include <algorithm>

#include "engine/errors.h"
#include "engine/log.h"
#include "game/core/chance/random_picks.h"
#include "game/core/collections.h"
#include "game/core/managers.h"
#include "game/core/sound/sound_manager.h"
#include "game/fighters/feedback/fx_manager.h"
#include "game/fighters/fight/fight_rules.h"
#include "game/fighters/fighter_entity.h"
#include "game/fighters/granted_immunity.h"
#include "game/floors/floor_generator.h"
#include "game/floors/floor_manager.h"
#include "game/live/game_metrics.h"
#include "game/player/pet_entity.h"
#include "game/player/player_entity.h"
#include "game/player/player_manager.h"
#include "game/progression/inventory_controller.h"
#include "game/progression/item_kinds.h"
#include "game/progression/progression_manager.h"
#include "game/run/boss_fight_config.h"
#include "game/run/room_setup_config.h"
#include "game/run/run_manager.h"
#include "game/run/run_setup.h"
#include "game/run/run_specific_config.h"
#include "game/story/cutscenes/cutscenes_manager.h"

// Who fights in the room of a boss, how the fight begins and how it ends.

namespace game {

using namespace engine;

namespace {
constexpr float LongestSpawnDelay = 2;  // seconds, by chance
constexpr double BreathBeforeFight = 0.5;

void GivePlayerBack() {
  auto fighter = CurrentPlayerFighter();
  fighter->ActionsAuthorizer.ResetAllActionBlockers(ActionBlockerOrigin::All);
  fighter->HarmAuthorizer.Reset();
}
}  // namespace

FightBossRoomController::~FightBossRoomController() {
  if (!Managers::SoundManager) return;  // the game ends
  for (const auto& sound : _soundEvents) Managers::SoundManager->StopLoopSound(sound);
}

void FightBossRoomController::Initialize(FloorGenerator& floorGenerator, RunSetupController& runSetup,
                                         SingleRoomConfig& roomConfig) {
  _floorGenerator = &floorGenerator;
  _bossFightConfig = runSetup.GetCurrentBiomeBossFightConfig();
  bool isHarder = Contains(runSetup.ActiveRunModifiers, RunModifierType::HarderBosses);
  _fightEventsConfig =
      isHarder ? _bossFightConfig->HarderBossFightEvents() : _bossFightConfig->BossFightEvents();
  if (const auto& waves = _fightEventsConfig->BossWave)
    for (const auto& wave : waves->Waves)
      EnemyWaves.push_back({EnemiesOf(wave, runSetup, roomConfig), waves->WeightToRespawn});
  _startingAddsEnemyWave = EnemiesOf(_fightEventsConfig->StartingAddsWave, runSetup, roomConfig);
}

std::vector<Ref<EnemyEntity>> FightBossRoomController::AliveAdds() const {
  std::vector<Ref<EnemyEntity>> adds;
  for (const auto& enemy : AliveEnemies)
    if (enemy && !enemy->IsBoss()) adds.push_back(enemy);
  return adds;
}

void FightBossRoomController::SpawnNextWave(bool hasSpawnAnimation, bool hasAggro) {
  if (CurrentWaveId >= std::ssize(EnemyWaves)) return;
  EnemySpawning spawning{.Origin = EnemySpawnOrigin::BossWave,
                         .HasSpawnAnimation = hasSpawnAnimation,
                         .HasAggro = hasAggro,
                         .MaximumDelay = LongestSpawnDelay};
  for (const auto& enemy : std::vector(EnemyWaves[CurrentWaveId].Enemies)) {
    spawning.ExtraSetup = [self = Ref(this)](EnemyEntity& boss) {
      self->OnEnemySpawnedFromBossFightController(false, 0, boss, true);
    };
    Call(enemy, spawning);
  }
  if (CurrentWaveId != 0) return;
  spawning.HasSpawnAnimation = false;
  spawning.ExtraSetup = {};
  for (const auto& enemy : _startingAddsEnemyWave) Call(enemy, spawning);
}

void FightBossRoomController::SpawnEnemy(const Ref<EnemyConfig>& enemyConfig,
                                         const Ref<EnemyArchetype>& enemyArchetype, Vec2 position,
                                         const BossFightSpawning& spawning) {
  if (!enemyConfig) return Log::Error("There is no such enemy for this fight");
  Managers::Fighters->SpawnEnemy(
      {.EnemyConfig = enemyConfig,
       .EnemyArchetype = enemyArchetype ? enemyArchetype : enemyConfig->Archetype(),
       .EnemyLevel = spawning.Level.value_or(FightRules::EnemiesLevel()),
       .AscensionLevel = FightRules::DifficultyAscensionLevel(),
       .SpawnPosition = position},
      {.Origin = EnemySpawnOrigin::BossEvent,
       .HasSpawnAnimation = spawning.HasSpawnAnimation,
       .HasAggro = spawning.HasAggro,
       .MinimumDelay = spawning.MinimumDelay,
       .MaximumDelay = spawning.MaximumDelay,
       .ExtraSetup = [self = Ref(this), phase = _phasesBegun, spawning](EnemyEntity& enemy) {
         self->OnEnemySpawnedFromBossFightController(spawning.KillEnemyOnPhaseEnd, phase, enemy,
                                                     spawning.IsBoss);
       }});
}

void FightBossRoomController::SpawnEnemyFromSpecificPool(School school, Vec2 position,
                                                         const BossFightSpawning& spawning) {
  if (_specificEnemyArchetypesPool.empty()) return;
  auto drawn =
      _specificEnemyArchetypesPool.begin() +
      RandomRange(0, static_cast<int>(_specificEnemyArchetypesPool.size()), &DeterministicRandom::Events);
  auto archetype = *drawn;
  _specificEnemyArchetypesPool.erase(drawn);
  SpawnEnemy(archetype->GetEnemyConfig(school, 0), archetype, position, spawning);
}

void FightBossRoomController::RegisterEnemy(EnemyEntity& enemy) {
  if (IsOver()) return Kill(&enemy);
  AFightRoomController::RegisterEnemy(enemy);
  _adds.push_back(&enemy);
}

void FightBossRoomController::OnEnemySpawnedFromBossFightController(bool killOnNextPhase, int summonPhase,
                                                                    EnemyEntity& enemy, bool isBoss) {
  if (IsOver()) {
    if (isBoss) _bosses.push_back(&enemy);
    Kill(&enemy);
    if (isBoss) enemy.DeactivateEnemy();  // not everybody can die
    return;
  }
  if (killOnNextPhase) {
    if (summonPhase != _phasesBegun) return Kill(&enemy);
    _summonsToKillOnPhaseChange.push_back(&enemy);
  }
  if (!isBoss) return;
  enemy.Fighter->Attributes.AddAttributeChangedCallback(
      AttributeType::Hp, {this, [this, boss = Ref<EnemyEntity>(&enemy)](const AttributeChange& change) {
                            OnBossHpChanged(boss, change);
                          }});
  _bosses.push_back(&enemy);
  std::erase(_adds, Ref<EnemyEntity>(&enemy));
}

void FightBossRoomController::PlayBossMusic() {
  const auto& setup = *Managers::Run->RunSetup;
  auto boss = setup.SpecificConfig->BossConfigsByBiome()->GetBossFightConfig(setup.CurrentBiomeConfig());
  if (boss) Managers::SoundManager->PlayMusic(boss->BossFightEvents()->FightMusic);
}

Routine FightBossRoomController::HandlePlayerEntered() {
  if (RoomState() == RoomState::Cleared) {  // where nothing hurts him
    CurrentPlayerFighter()->ActionsAuthorizer.ResetAllActionBlockers(ActionBlockerOrigin::All);
    co_return;
  }
  auto player = CurrentPlayer();
  if (CurrentPlayerFighter()->IsDead()) {
    player->SetSprintState(false);
  } else {
    const auto& boss = *_bossFightConfig;
    bool isFirstTime = boss.HasBeforeFightFirstTimeCutscene() &&
                       !Managers::Progression->Inventory->HasTracker(
                           boss.BeforeFightFirstTimeCutsceneWatchedTracker()->Id());
    co_await PlayCutsceneToItsEnd(
        (isFirstTime ? boss.BeforeFightFirstTimeCutscene() : boss.BeforeFightCutscene()).Load());
    CurrentPlayerFighter()->ActionsAuthorizer.AddAllActionBlockers(ActionBlockerOrigin::External);
    if (boss.KeepPlayerInSprintState())
      GivePlayerBack();
    else
      co_await player->PrepareForFight(true);
  }
  if (Managers::Run->CurrentRunState() != CurrentRunState::InRun) co_return;
  co_await Seconds(BreathBeforeFight);
  StartFight();
}

void FightBossRoomController::StartFight() {
  Engage();
  // A boss that has no place in this room, or could not come, is no reason to stay here for ever.
  if (!IsAnybodyHere()) return OnBossFightEnd();
  InitializePhase();
}

void FightBossRoomController::ClearRoom() {
  switch (_fightEventsConfig->FightRoomEndCondition) {
    case FightRoomEndCondition::AllEnemiesDead:
    case FightRoomEndCondition::AllBossesDead:
    case FightRoomEndCondition::SpecificEnemyDead:
      return AFightRoomController::ClearRoom();
    default:
      OnBossFightEnd();
  }
}

void FightBossRoomController::EnemyFell(const Ref<EnemyConfig>& enemy, int weight) {
  CurrentEnemiesWeight -= weight;
  auto isSameAs = [&](const Ref<EnemyConfig>& config) {
    return config && enemy && config->Id() == enemy->Id();
  };
  if (_fightEventsConfig->FightRoomEndCondition == FightRoomEndCondition::SpecificEnemyDead &&
      isSameAs(_fightEventsConfig->SpecificEnemyToDie))
    OnBossFightEnd();
  else
    EndFightIfWon();
  if (IsOver() || !HasPhase()) return;

  const auto& phase = CurrentPhaseConfig();
  if (phase.NextPhaseTrigger == NextPhaseTrigger::AmountOfEnemiesDefeated) {
    bool counts =
        !phase.RestrictValidEnemiesToDefeat || std::ranges::any_of(phase.ValidEnemiesToDefeat, isSameAs);
    if (counts && ++_enemiesAmountDefeated >= phase.EnemiesAmountToDefeat) GoToNextPhase();
  } else if (phase.NextPhaseTrigger == NextPhaseTrigger::NoAliveEnemies && !IsAnybodyHere()) {
    if (phase.LimitTimeToKillEnemies) Managers::Floor->StopTimer();
    GoToNextPhase();
  }
}

void FightBossRoomController::EndFightIfWon() {
  switch (_fightEventsConfig->FightRoomEndCondition) {
    case FightRoomEndCondition::AllEnemiesDead:
      if (!IsAnybodyHere()) OnBossFightEnd();
      return;
    case FightRoomEndCondition::AllBossesDead:
      if (_expectedEnemies == 0 && std::ranges::all_of(_bosses, IsDown)) OnBossFightEnd();
      return;
    case FightRoomEndCondition::EndFightEvent:
    case FightRoomEndCondition::SpecificEnemyDead:
      return;
  }
  throw ArgumentOutOfRange("FightRoomEndCondition", _fightEventsConfig->FightRoomEndCondition);
}

void FightBossRoomController::OnBossFightEnd() {
  if (!Reach(RoomStage::Won)) return;  // who comes only for a scene is no enemy
  Managers::Fx->FreezeFramesThenScreenShake(FreezeFrameType::OnLastEnemyKilled, ScreenShakeType::Big);
  HandleFightRoomEndBehaviour();
  Managers::Floor->HideTimer();
  if (_fightEventsConfig->TriggerEnemyKilledMetric)
    Managers::GameMetrics->HandleEvent(
        GameMetricType::EnemyKilled,
        EnemyKilledGameMetricSpecifications(_fightEventsConfig->BossEnemyForMetric, nullptr));
  _floorGenerator->RoomCleared(true, true);
}

void FightBossRoomController::HandleFightRoomEndBehaviour() {
  for (const auto& boss : std::vector(_bosses))
    if (boss) boss->DeactivateEnemy();
  for (const auto& enemy : std::vector(AliveEnemies)) {
    if (IsDown(enemy) || Contains(_bosses, enemy)) continue;
    switch (_fightEventsConfig->FightRoomEndBehaviour) {
      case FightRoomEndBehaviour::KillRemainingEnemies:
        Kill(enemy);
        break;
      case FightRoomEndBehaviour::InvulnerableNeutralAndKillEnemies:
        if (enemy->Fighter->Team == FighterTeam::Neutral)
          enemy->DeactivateEnemy();
        else if (enemy->Fighter->Team != FighterTeam::Player)
          Kill(enemy);
        break;
      default:
        throw ArgumentOutOfRange("FightRoomEndBehaviour", _fightEventsConfig->FightRoomEndBehaviour);
    }
  }
}

Routine FightBossRoomController::HandleRoomClearedAnimation(bool playCelebrationAnimation,
                                                            bool useDefaultRewardSpawnPositions) {
  const auto& boss = *_bossFightConfig;
  bool hasRewards = !Managers::Run->RunSetup->CurrentRoom().SelectedOption->Rewards().empty();
  bool wantsCutscene = hasRewards || !boss.SkipAfterFightCutsceneIfNoRewards();

  if (playCelebrationAnimation) {
    co_await CurrentPlayer()->StopPlayerActions();
    if (boss.HasAfterFightCutscene() && wantsCutscene) {
      co_await HandleAfterFightCutscene(boss.AfterFightCutscene().Load(), useDefaultRewardSpawnPositions);
    } else {
      _floorGenerator->InstantiateRoomSetupRoomReward(true, useDefaultRewardSpawnPositions);
      co_await Managers::Player->PlayCelebrationAnimation();
    }
  } else if (boss.PlayAfterFightCutsceneWhenResumingRun() && wantsCutscene) {
    if (boss.AfterFightCutsceneRequiresBossSpawn()) SpawnNextWave(false, false);
    co_await CurrentPlayer()->StopPlayerActions();
    co_await NextFrame();
    co_await HandleAfterFightCutscene(boss.AfterFightCutsceneWhenResumingRun().Load(),
                                      useDefaultRewardSpawnPositions);
  } else {
    _floorGenerator->InstantiateRoomSetupRoomReward(false, useDefaultRewardSpawnPositions);
  }
}

Routine FightBossRoomController::HandleAfterFightCutscene(Ref<CutsceneConfig> cutscene,
                                                          bool useDefaultRewardSpawnPositions) {
  if (auto pet = Managers::Player->ActivePet) pet->StartAction(PetActionType::FollowPlayer);
  bool rewardsComeFirst = _bossFightConfig->InstantiateRoomRewardBeforeCutscene();
  if (rewardsComeFirst) _floorGenerator->InstantiateRoomSetupRoomReward(true, useDefaultRewardSpawnPositions);
  co_await PlayCutsceneToItsEnd(cutscene);
  if (!rewardsComeFirst)
    _floorGenerator->InstantiateRoomSetupRoomReward(true, useDefaultRewardSpawnPositions);
}

}  // namespace game
