#include "game/combat/areas/touched.h"

#include <algorithm>

#include "engine/layers.h"
#include "game/combat/projectiles/projectile_behaviour.h"
#include "game/fighters/fighter_entity.h"

namespace game::Touched {

namespace {
bool IsOn(const engine::Collider& collider, std::initializer_list<std::string_view> layers) {
  return engine::LayerMask::Of(layers).Has(collider.Owner().Layer());
}
}  // namespace

Ref<FighterEntity> Fighter(const engine::Collider& collider) {
  return IsOn(collider, {"HurtBox"}) ? collider.Owner().FindInParents<FighterEntity>() : nullptr;
}

engine::Collider* HurtBox(const FighterEntity& fighter) {
  auto colliders = fighter.Owner().FindAll<engine::Collider>();
  auto found = std::ranges::find_if(colliders, [](auto* collider) { return IsOn(*collider, {"HurtBox"}); });
  return found == colliders.end() ? nullptr : *found;
}

Ref<ProjectileBehaviour> Projectile(const engine::Collider& collider) {
  bool isProjectile = IsOn(collider, {"ProjectileHitbox", "FloorProjectileHitbox"});
  return isProjectile ? collider.Owner().FindInParents<ProjectileBehaviour>() : nullptr;
}

bool IsProjectileWall(const engine::Collider& collider) { return IsOn(collider, {"ProjectileWall"}); }

}  // namespace game::Touched
