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

class FightBossRoomController : public AFightRoomController {
 public:
  // Sends one of a family that its script has put into the pool, if there is one left.
  virtual void SpawnEnemyFromSpecificPool(School school, Vec2 position, bool hasSpawnAnimation, bool hasAggro,
                                          bool killEnemyOnPhaseEnd, bool isBoss, float minDelay,
                                          float maxDelay) = 0;
};

}  // namespace game
