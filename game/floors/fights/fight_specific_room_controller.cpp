#include "game/floors/fights/fight_specific_room_controller.h"

#include <algorithm>

#include "game/fighters/enemies/enemy_waves.h"
#include "game/floors/floor_generator.h"
#include "game/run/run_room_groups_config.h"
#include "game/run/run_setup.h"

namespace game {

using namespace engine;

namespace {

// The enemies that the room's places insist on, all at once.
EnemyWaveConfig WaveOfRoom(const SingleRoomConfig& room) {
  EnemyWaveConfig wave;
  for (int i = 0; i < std::ssize(room.EnemySpawns); ++i)
    if (room.EnemySpawns[i]->OverrideSpawnedEnemy)
      wave.EnemySpawnConfigs.push_back({room.EnemySpawns[i]->ForcedEnemy, i});
  return wave;
}

}  // namespace

void FightSpecificRoomController::Initialize(FloorGenerator& floorGenerator, RunSetupController& runSetup,
                                             SingleRoomConfig& roomConfig) {
  _floorGenerator = &floorGenerator;
  const auto& forced = runSetup.CurrentSubAreaRoomGroups().ForcedEnemyWaves;
  auto found =
      std::ranges::find(forced, runSetup.CurrentRoomIndex, &SpecificFightForcedEnemyWaveConfigs::Index);
  auto add = [&](const EnemyWaveConfig& wave, int weightToRespawn) {
    auto enemies = EnemiesOf(wave, runSetup, roomConfig);
    if (enemies.empty()) return;  // no death of its own would call the next one
    EnemyWaves.push_back({std::move(enemies), weightToRespawn});
  };
  if (found == forced.end()) return add(WaveOfRoom(roomConfig), 0);
  for (const auto& wave : found->EnemyWaves->Waves) add(wave, found->EnemyWaves->WeightToRespawn);
}

}  // namespace game
