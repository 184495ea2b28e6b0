#pragma once

#include <memory>
#include <vector>

#include "game/fighters/fight/fighters_manager.h"
#include "game/floors/room_controller.h"

namespace game {

struct EnemyWaveConfig;

// Who comes at once, and when the next ones do.
struct EnemyWave {
  std::vector<EnemyConfiguration> Enemies;
  int WeightToRespawn = 0;  // the next wave comes when the living weigh no more than this
};

// A room that is cleared when the last of its enemies has fallen. Whoever never came, or is gone without
// having died, counts as fallen too: the player must not wait for it.
class AFightRoomController : public ARoomController {
 public:
  std::vector<Ref<EnemyEntity>> AliveEnemies;  // in the order of their coming
  std::vector<EnemyWave> EnemyWaves;
  int CurrentWaveId = 0;         // the last one that came
  int CurrentEnemiesWeight = 0;  // of a wave's enemies who live, less that of others who fell

  void SendAnalyticsRoomRecap() override {}
  Routine HandlePlayerEntered() override;
  void RegisterEnemy(EnemyEntity& enemy) override;

  virtual void SpawnNextWave(bool hasSpawnAnimation, bool hasAggro);
  virtual void OnEnemyDeath(EnemyEntity& enemy);
  virtual void StartFight();
  virtual void ClearRoom();

  std::vector<Ref<EnemyEntity>> AliveBosses() const;
  // By the fight, which wakes it again.
  virtual bool IsPaused(const Ref<EnemyEntity>&) const { return false; }

 protected:
  Ref<game::FloorGenerator> _floorGenerator;
  int _expectedEnemies = 0;  // called, and not yet here

  virtual void EnemyFell(const Ref<EnemyConfig>& enemy, int weight);
  virtual void EndFightIfWon();

  bool IsAnybodyHere() const { return !AliveEnemies.empty() || _expectedEnemies > 0; }
  bool IsAnybodyLeft() const { return IsAnybodyHere() || HasNextWave(); }  // or still to come
  bool HasNextWave() const { return CurrentWaveId + 1 < static_cast<int>(EnemyWaves.size()); }
  bool IsOver() const { return Stage() != RoomStage::Ongoing; }
  static bool IsDown(const Ref<EnemyEntity>& enemy);  // or gone
  static void Kill(const Ref<EnemyEntity>& enemy);
  void Engage();  // all enemies, and the pet
  void SetAggro(bool hasAggro);

  // Those who can't be placed are left out, and a line in the log.
  static std::vector<EnemyConfiguration> EnemiesOf(const EnemyWaveConfig& wave,
                                                   const RunSetupController& runSetup,
                                                   const SingleRoomConfig& room);
  void Call(const EnemyConfiguration& enemy, EnemySpawning spawning);  // and counts it from now on
  // What the room's enemies carry for the run. Nobody gets a second one before all have one.
  void AssignProgressionLootToEnemies(const RunSetupController& runSetup);

 private:
  Routine Expect(std::shared_ptr<bool> hasCome, engine::RoutineHandle arrival, Ref<EnemyConfig> enemy,
                 int weight);
  Routine NoticeLoss(Ref<EnemyEntity> enemy, Ref<EnemyConfig> config, int weight);
};

}  // namespace game
