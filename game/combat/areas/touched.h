#pragma once

#include "engine/physics/collider.h"
#include "game/core/engine_types.h"

namespace game {

class FighterEntity;
class ProjectileBehaviour;

// What a collider that something touched stands for.
namespace Touched {
Ref<FighterEntity> Fighter(const engine::Collider& collider);  // whose hurt box it is
engine::Collider* HurtBox(const FighterEntity& fighter);       // the first, if it has any
Ref<ProjectileBehaviour> Projectile(const engine::Collider& collider);
bool IsProjectileWall(const engine::Collider& collider);
}  // namespace Touched

}  // namespace game
