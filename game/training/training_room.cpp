#include "game/training/training_room.h"

#include <algorithm>

#include "engine/template.h"
#include "engine/world.h"
#include "game/combat/cameras_manager.h"
#include "game/core/managers.h"
#include "game/fighters/currency_loot_drop_handler.h"
#include "game/fighters/fighter_entity.h"

namespace game {

using namespace engine;

REGISTER_TYPE(TrainingRoom);

namespace {
constexpr int CoinsInACrate = 3;
}

void TrainingRoom::OnStarted() {
  if (_cameraBounds) Managers::Cameras->SetCameraConfiningBox(_cameraBounds);
  for (const auto& crate : _crates) {
    crate->InitializeDestructibleEntity();
    crate->CurrencyLootDropHandler->AddItemToRegisteredLoot(_loot, CoinsInACrate);
  }
  if (!_waves.empty()) StartRoutine(SendWaves());
}

bool TrainingRoom::HasEnemies() {
  return std::ranges::any_of(Managers::Fighters->Fighters(), [](const auto& fighter) {
    return fighter && fighter->Team == FighterTeam::Enemy;
  });
}

// Other rooms end before their dead take up much room.
void TrainingRoom::RemoveTheFallen() {
  std::erase_if(_enemies, [](const auto& enemy) {
    if (!enemy || enemy->Owner().IsActive()) return !enemy;
    Destroy(enemy->Owner());
    return true;
  });
}

Routine TrainingRoom::SendWaves() {
  for (size_t wave = 0;; ++wave) {
    co_await Seconds(_timeBetweenWaves);
    RemoveTheFallen();
    size_t place = 0;
    for (const auto& enemy : _waves[wave % _waves.size()].Enemies)
      Managers::Fighters->SpawnEnemy(
          {.EnemyConfig = enemy,
           .EnemyArchetype = enemy->Archetype(),
           .ItemsToLoot = _loot.empty() ? std::vector<ItemToLoot>() : std::vector{ItemToLoot{_loot, 1}},
           .SpawnPosition = _spawnPoints[place++ % _spawnPoints.size()]},
          {.MaximumDelay = 0.5f,
           .ExtraSetup = [this](EnemyEntity& newcomer) { _enemies.push_back(&newcomer); }});
    co_await Seconds(_timeBetweenWaves);
    co_await Until([] { return !HasEnemies(); });
  }
}

}  // namespace game
