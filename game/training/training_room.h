#pragma once

#include <vector>

#include "engine/component.h"
#include "engine/physics/collider.h"
#include "game/fighters/destructible_entity.h"
#include "game/fighters/enemies/enemy_waves.h"
#include "game/fighters/fight/fighters_manager.h"
#include "game/pets_and_trees/pet_skin_config.h"
#include "game/training/training_trials.h"

namespace game {

// Until there is a start screen, the first scene loads the save and builds from it what the player has. It
// stands before all that asks for it. Then it puts the player into the room, as every fight finds him.
class TrainingProgress : public engine::Component {
 public:
  AUTHORED(engine::Component, _playerPosition)
  void OnStarted() override;

 private:
  Vec2 _playerPosition;

  Routine LoadProgress();
  void PlacePlayer() const;
  static void ResumeRun();
};

// Sends one wave after another, and keeps the camera in the hall.
class TrainingRoom : public engine::Component {
 public:
  AUTHORED(engine::Component, _waves, _spawnPoints, _cameraBounds, _loot, _timeBetweenWaves, _crates, _pet,
           _trials)

  void OnStarted() override;

 private:
  Ref<EnemyWavesConfig> _waves;
  std::vector<Ref<EnemySpawn>> _spawnPoints;
  Ref<engine::Collider> _cameraBounds;
  std::string _loot;  // an item that each of them drops
  float _timeBetweenWaves = 2;
  std::vector<Ref<DestructibleEntity>> _crates;
  Ref<PetSkinConfig> _pet;  // that comes along
  Ref<TrainingTrials> _trials;

  Routine SendWaves();
  static void RemoveTheFallen();
  void Send(const EnemySpawnConfig& spawn);
  static int LivingWeight();
};

}  // namespace game
