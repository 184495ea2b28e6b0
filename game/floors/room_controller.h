#pragma once

#include <vector>

#include "game/combat/school.h"
#include "game/core/engine_types.h"

namespace game {

class EnemyEntity;

enum class RoomState { Ongoing = 0, Cleared = 1 };

// What happens in the room, and when it is over.
class ARoomController {
 public:
  virtual ~ARoomController() = default;
  virtual game::RoomState RoomState() const = 0;
  virtual void RegisterEnemy(EnemyEntity& enemy) = 0;
  virtual bool PreventEnemiesAddedToCameraTargetingGroup() const = 0;
};

class AFightRoomController : public ARoomController {
 public:
  virtual const std::vector<Ref<EnemyEntity>>& AliveEnemies() const = 0;
};

// How somebody joins a fight against a boss.
struct BossFightSpawning {
  bool HasSpawnAnimation = false, HasAggro = false;
  bool KillEnemyOnPhaseEnd = false, IsBoss = false;
  float MinimumDelay = 0, MaximumDelay = 0;  // by chance, in seconds
};

class FightBossRoomController : public AFightRoomController {
 public:
  // One of the families that this fight has in store. Each comes once; then nobody does.
  virtual void SpawnEnemyFromSpecificPool(School school, Vec2 position,
                                          const BossFightSpawning& spawning) = 0;
};

}  // namespace game
