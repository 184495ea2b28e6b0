#include "game/core/managers.h"
#include "game/fighters/fight/fight_floor.h"
#include "game/fighters/fight/fighters_manager.h"
#include "game/player/lootable_inventory_item_entity.h"

// What a fight leaves for the player.

namespace game {

using namespace engine;

void FightersManager::PrepareLoot() {
  if (_lootableEntityPoolConfig.reference.HasKey())
    _lootableEntityPoolHandler =
        Managers::PooledEntities->RegisterPoolHandle<LootableInventoryItemEntity>(_lootableEntityPoolConfig);
}

namespace {
// Whoever floats can die above a hole: what it leaves lies beside that, where it can be picked up.
Vec2 FloorNear(Vec2 position) {
  AroundTargetValidPositionParameters place;
  place.MaxDistanceFromTarget = 4;
  place.FirstDistanceTriedMethod = place.FirstAngleTriedMethod = FirstValueTriedMethod::SmallestFirst;
  place.AdjustmentPriority = AroundTargetAdjustmentPriority::AngleFirst;
  place.RequiredRadius = 0.3f;
  return TargetSelectionUtils::TryGetValidPositionAroundTarget(position, {}, position, place)
      .value_or(position);
}
}  // namespace

void FightersManager::DropLoot(Vec2 position, const std::string& itemId, int amount, float minimumForce,
                               float maximumForce) {
  auto* parent = FightFloor::LootParent();
  _lootableEntityPoolHandler.Checkout(parent ? *parent : Owner(), FloorNear(position))
      .Initialize(itemId, amount, minimumForce, maximumForce);
}

}  // namespace game
