#include <algorithm>

#include "engine/errors.h"
#include "engine/log.h"
#include "engine/template.h"
#include "game/app/saves/save_manager.h"
#include "game/combat/runes/affix_core.h"
#include "game/combat/runes/bi_elem_config.h"
#include "game/combat/runes/passive_config.h"
#include "game/combat/skills/skill_core.h"
#include "game/core/chance/random_picks.h"
#include "game/core/managers.h"
#include "game/core/sound/sound_manager.h"
#include "game/core/time/coroutine_utils.h"
#include "game/fighters/enemies/enemy_archetype.h"
#include "game/fighters/enemies/enemy_waves.h"
#include "game/fighters/fight/fighters_manager.h"
#include "game/fighters/fighter_animations_handler.h"
#include "game/fighters/fighter_entity.h"
#include "game/floors/fights/fight_boss_room_controller.h"
#include "game/floors/floor_manager.h"
#include "game/player/player_inputs_manager.h"
#include "game/player/player_manager.h"
#include "game/progression/unlockable_mechanic_config.h"
#include "game/run/boss_fight_config.h"
#include "game/run/room_reward_config.h"
#include "game/run/run_components_config.h"
#include "game/run/run_manager.h"
#include "game/run/run_setup.h"
#include "game/story/cutscenes/cutscene_action.h"

// Steps of cutscenes: what they do to a run and to its rooms.

namespace game {

using namespace engine;

class OpenCloseRunDoorCutsceneActionConfig : public ICutsceneActionConfig {
 public:
  AUTHORED(ICutsceneActionConfig, _doorState, _entranceDoors, _exitDoors)
  enum class DoorState { Open = 0, Close = 1 };

  Routine ExecuteAction() override {
    auto room = CurrentRoom();
    bool isClosed = _doorState == DoorState::Close;
    if (_exitDoors)
      for (auto& exit : room->ExitDoors) exit->Door->CloseOrOpenDoor(isClosed, false);
    if (_entranceDoors) room->EntranceDoor->CloseOrOpenDoor(isClosed, true);
    co_return;
  }

 private:
  DoorState _doorState = DoorState::Open;
  bool _entranceDoors = true, _exitDoors = true;
};
CUTSCENE_ACTION(OpenOrCloseRunDoor, OpenCloseRunDoorCutsceneActionConfig);

// Lets the player out without a walk.
class RoomEndCutsceneActionConfig : public ICutsceneActionConfig {
 public:
  AUTHORED(ICutsceneActionConfig, _wait, _delay)

  Routine ExecuteAction() override {
    auto leave = CoroutineUtils::DoAfterDelay(
        [room = CurrentRoom()] {
          if (room) Managers::Floor->FloorGenerator->HandlePlayerExit(*room->ExitDoors.at(0), false);
        },
        _delay);
    if (_wait)
      co_await std::move(leave);
    else
      CoroutineUtils::Instance()->StartRoutine(std::move(leave));
  }
  bool LeavesScene() const override { return true; }

 private:
  bool _wait = true;
  float _delay = 0.5f;
};
CUTSCENE_ACTION(RoomEnd, RoomEndCutsceneActionConfig);

class RunEndWinCutsceneActionConfig : public ICutsceneActionConfig {
 public:
  AUTHORED(ICutsceneActionConfig)

  Routine ExecuteAction() override {
    Managers::Run->OnRoomFinished();
    co_return;
  }
  bool LeavesScene() const override { return true; }
};
CUTSCENE_ACTION(RunEndWin, RunEndWinCutsceneActionConfig);

class StartRunCutsceneActionConfig : public ICutsceneActionConfig {
 public:
  AUTHORED(ICutsceneActionConfig, _runComponentsConfig, _ascensionLevel)

  Routine ExecuteAction() override {
    auto start = [run = _runComponentsConfig, level = _ascensionLevel] {
      Managers::Run->StartRun(run, {.DifficultyAscensionLevel = level,
                                    .RewardsAscensionLevel = level,
                                    .SkipEnterPortalCutscene = true});
    };
    CoroutineUtils::Instance()->StartRoutine(CoroutineUtils::DoAfterDelay(start, 0.5f));
    co_return;
  }
  bool LeavesScene() const override { return true; }
  void FindMistakes(const FunctionRef<const std::string&>& tell) const override {
    _runComponentsConfig.FindMistakes(tell);
  }

 private:
  RunComponentsConfig _runComponentsConfig;
  int _ascensionLevel = 0;
};
CUTSCENE_ACTION(StartRun, StartRunCutsceneActionConfig);

// For show: the run goes on.
class KillPlayerCutsceneActionConfig : public ICutsceneActionConfig {
 public:
  AUTHORED(ICutsceneActionConfig)

  Routine ExecuteAction() override {
    auto fighter = CurrentPlayerFighter();
    fighter->Halt();
    fighter->SetIsDead(true);
    fighter->Animations->PlayAnimation("Death", "Death", true, true);
    Managers::PlayerInputs->CancelActionButtonsUsage();
    Managers::SaveManager->UpdatePlayerAttributesAndTimerAndReviveInOnGoingRunState();
    Managers::SoundManager->OnPlayerDied();
    co_return;
  }
};
CUTSCENE_ACTION(KillPlayer, KillPlayerCutsceneActionConfig);

// Bosses.

class ShowBossTitlePopup : public ICutsceneActionConfig {
 public:
  AUTHORED(ICutsceneActionConfig, _wait)

  Routine ExecuteAction() override {
    auto boss = Managers::Run->RunSetup->GetCurrentBiomeBossFightConfig();
    Managers::Fighters->ShowBossName(boss->BossFightEvents()->FightName.Text());
    if (_wait) co_await Seconds(2.5);
  }

 private:
  bool _wait = false;
};
CUTSCENE_ACTION(ShowBossTitlePopup, ShowBossTitlePopup);

struct EnemySpawnWave {
  AUTHORED(None, _school, _spawnId, _hasSpawnAnimation, _hasAggro, _killEnemiesOnNextPhase)
  School _school = School::None;  // the family's member that comes
  int _spawnId = 0;               // among the room's places for enemies
  bool _hasSpawnAnimation = false;
  bool _hasAggro = false;
  bool _killEnemiesOnNextPhase = false;
};

// Those who join a fight against a boss: each from another of the families, by chance.
class SpawnBossFightEnemyCutsceneActionConfig : public ICutsceneActionConfig {
 public:
  AUTHORED(ICutsceneActionConfig, _enemyArchetypes, _enemySpawnWaves, _delayBetweenWaves, _isBoss,
           _overrideLevel, _overriddenLevel)

  Routine ExecuteAction() override {
    auto room = std::dynamic_pointer_cast<FightBossRoomController>(CurrentRoomController());
    if (!room) co_return;
    auto left = _enemyArchetypes;
    for (size_t i = 0; i < _enemySpawnWaves.size(); ++i) {
      Spawn(*room, _enemySpawnWaves[i], static_cast<int>(i), left);
      co_await Seconds(_delayBetweenWaves);
    }
  }
  void FindMistakes(const FunctionRef<const std::string&>& tell) const override {
    if (_enemyArchetypes.size() < _enemySpawnWaves.size()) tell("there are more waves than _enemyArchetypes");
  }

 private:
  std::vector<Ref<EnemyArchetype>> _enemyArchetypes;
  std::vector<EnemySpawnWave> _enemySpawnWaves;
  float _delayBetweenWaves = 0.5f;
  bool _isBoss = false;
  bool _overrideLevel = false;
  int _overriddenLevel = 0;

  void Spawn(FightBossRoomController& room, const EnemySpawnWave& wave, int index,
             std::vector<Ref<EnemyArchetype>>& left) const {
    auto& spawns = CurrentRoom()->EnemySpawns;
    bool hasPlace = wave._spawnId >= 0 && wave._spawnId < static_cast<int>(spawns.size());
    if (left.empty() || !hasPlace)
      return Log::Warning(left.empty() ? "No family of enemies is left for a wave"
                                       : fmt::format("The room has no place {} for enemies", wave._spawnId));
    auto archetype = RandomElement(left, &DeterministicRandom::Events);
    std::erase(left, archetype);
    room.SpawnEnemy(archetype->GetEnemyConfig(wave._school, index), archetype,
                    spawns[wave._spawnId]->Owner().Position(),
                    {.HasSpawnAnimation = wave._hasSpawnAnimation,
                     .HasAggro = wave._hasAggro,
                     .KillEnemyOnPhaseEnd = wave._killEnemiesOnNextPhase,
                     .IsBoss = _isBoss,
                     .Level = _overrideLevel ? std::optional(_overriddenLevel) : std::nullopt});
  }
};
CUTSCENE_ACTION(SpawnBossFightEnemy, SpawnBossFightEnemyCutsceneActionConfig);

class SpawnRoomRewardCutsceneActionConfig : public ICutsceneActionConfig {
 public:
  AUTHORED(ICutsceneActionConfig, _roomRewardConfigs, _playCelebrationAnimation,
           _useDefaultRewardSpawnPositions)

  Routine ExecuteAction() override {
    Managers::Floor->FloorGenerator->InstantiateRoomReward(_roomRewardConfigs, _playCelebrationAnimation,
                                                           _useDefaultRewardSpawnPositions);
    if (_playCelebrationAnimation)
      co_await Managers::Player->PlayCelebrationAnimation();
    else
      co_await Seconds(1.5);
  }

 private:
  std::vector<RoomRewardConfig> _roomRewardConfigs;
  bool _playCelebrationAnimation = false;
  bool _useDefaultRewardSpawnPositions = false;
};
CUTSCENE_ACTION(SpawnRoomReward, SpawnRoomRewardCutsceneActionConfig);

}  // namespace game
