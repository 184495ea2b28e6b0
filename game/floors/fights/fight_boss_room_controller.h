#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "game/floors/fights/fight_room_controller.h"
#include "game/floors/fights/fight_room_events.h"

namespace game {

class BossFightConfig;
class CutsceneConfig;
class GrantedImmunity;
struct AttributeChange;

// How somebody joins a fight against a boss.
struct BossFightSpawning {
  bool HasSpawnAnimation = false, HasAggro = false;
  bool KillEnemyOnPhaseEnd = false, IsBoss = false;
  float MinimumDelay = 0, MaximumDelay = 0;  // by chance, in seconds
  std::optional<int> Level{};                // else that of the room
};

// An event of the phase that is under way.
struct BossFightRoomEvent {
  const FightRoomEvent* Event;
  Ref<EnemyEntity> SpecificBossEnemyEntity{};  // whose health it watches
  float SpecificBossHpPercentWhenRegistered = 0;
  double LastPlayedTime = -1;
  bool EventPlayed() const { return LastPlayedTime > 0; }
};

// A fight that goes by a script: its phases, and what happens in each.
class FightBossRoomController : public AFightRoomController {
 public:
  ~FightBossRoomController() override;

  const std::vector<Ref<EnemyEntity>>& Bosses() const { return _bosses; }  // in the order of their coming
  std::vector<Ref<EnemyEntity>> AliveAdds() const;
  const FightRoomPhase& CurrentPhaseConfig() const {
    return _fightEventsConfig->FightPhases.at(_currentPhaseId);
  }

  void SpawnEnemy(const Ref<EnemyConfig>& enemyConfig, const Ref<EnemyArchetype>& enemyArchetype,
                  Vec2 position, const BossFightSpawning& spawning);
  // One of the families that this fight has in store. Each comes once; then nobody does.
  virtual void SpawnEnemyFromSpecificPool(School school, Vec2 position, const BossFightSpawning& spawning);
  void PlayBossMusic();

  bool PreventEnemiesAddedToCameraTargetingGroup() const override {
    return _fightEventsConfig && _fightEventsConfig->PreventEnemiesAddedToCameraTargetingGroup;
  }
  void Initialize(FloorGenerator& floorGenerator, RunSetupController& runSetup,
                  SingleRoomConfig& roomConfig) override;
  Routine HandlePlayerEntered() override;
  Routine HandleRoomClearedAnimation(bool playCelebrationAnimation,
                                     bool useDefaultRewardSpawnPositions) override;
  void RegisterEnemy(EnemyEntity& enemy) override;
  void SpawnNextWave(bool hasSpawnAnimation, bool hasAggro) override;
  void StartFight() override;
  void ClearRoom() override;
  bool IsPaused(const Ref<EnemyEntity>& enemy) const override;

 protected:
  void EnemyFell(const Ref<EnemyConfig>& enemy, int weight) override;
  void EndFightIfWon() override;

 private:
  using EventPtr = std::shared_ptr<BossFightRoomEvent>;  // playing one may change the phase
  struct PausedBoss {
    Ref<EnemyEntity> Boss;
    std::shared_ptr<GrantedImmunity> Immunity;
  };

  Ref<BossFightConfig> _bossFightConfig;
  Ref<FightRoomEventsConfig> _fightEventsConfig;
  std::vector<EnemyConfiguration> _startingAddsEnemyWave;
  std::vector<Ref<EnemyEntity>> _bosses, _adds;  // the dead stay listed
  std::vector<Ref<EnemyEntity>> _summonsToKillOnPhaseChange;
  std::vector<PausedBoss> _pausedBosses;

  int _currentPhaseId = 0;
  int _phasesBegun = 0;  // a phase may lead to itself: then it is another time
  std::vector<EventPtr> _currentPhaseEvents;
  float _hpPercentWhenPhaseStarts = 0;  // of the healthiest boss, from 0 to 1
  int _enemiesAmountDefeated = 0;       // that the phase counts
  bool _goingToNextPhase = false;

  std::vector<int> _availableRandomPhaseIdsPool;
  std::vector<Ref<EnemyArchetype>> _specificEnemyArchetypesPool;
  std::vector<std::string> _soundEvents;  // loops that sound now

  void OnEnemySpawnedFromBossFightController(bool killOnNextPhase, int summonPhase, EnemyEntity& enemy,
                                             bool isBoss);
  void OnBossFightEnd();
  void HandleFightRoomEndBehaviour();
  Routine HandleAfterFightCutscene(Ref<CutsceneConfig> cutscene, bool useDefaultRewardSpawnPositions);

  // Phases.
  bool HasPhase() const { return _currentPhaseId < std::ssize(_fightEventsConfig->FightPhases); }
  bool IsInPhase(int phase) const { return !IsOver() && _phasesBegun == phase; }  // the so many-th
  bool IsPhase(int phaseId) const;  // false, and a line in the log, for one that doesn't exist
  void GoToNextPhase();
  Routine ChangePhase();
  int ChooseNextPhase(const FightRoomPhase& finished);
  void FinishPhase();
  void InitializePhase();
  void RegisterPhaseEvents(const FightRoomPhase& phase);
  void AwaitPhaseEnd(const FightRoomPhase& phase);
  Routine EndPhaseOnce(std::function<bool()> isOver, int phase);
  Routine EndPhaseAfter(Ref<CutsceneConfig> cutscene);
  void LeadBossesTo(Vec2 waypoint, float distance);
  Routine PlayAfterDelay(EventPtr event);
  Routine PlayTimespanActions(int phase);
  void OnBossHpChanged(const Ref<EnemyEntity>& boss, const AttributeChange& change);
  void KillSummons();
  void PauseBossFight(bool authorizeCasting);
  void ResumeBossFight();

  // What events do: see fight_boss_room_actions.cpp.
  void PlayFightRoomEventActions(const EventPtr& fightRoomEvent);
  void PlayAction(const BossFightRoomEvent& fightRoomEvent, const EventAction& action);
  std::vector<Ref<EnemyEntity>> GetTargets(const BossFightRoomEvent& fightRoomEvent,
                                           const EventAction& action) const;
  void SummonEnemies(const EventAction& action);
  std::optional<Vec2> PlaceOf(const SummonEnemyActionConfig& summon) const;
  void MoveToWaypoint(const EventAction& action);
  void SetPlayerSprint(const EventAction& action);
  void ToggleSoundEvent(const EventAction& action);
};

}  // namespace game
