#pragma once

#include <memory>
#include <vector>

#include "engine/animation/animator.h"
#include "engine/ordered_map.h"
#include "engine/physics/body.h"
#include "game/combat/combat_effect.h"
#include "game/combat/target_selection.h"
#include "game/combat/value_scaling.h"
#include "game/core/generic_pooled_entity.h"
#include "game/fighters/graphics_height.h"

namespace game {

// How often each fighter counts as hit now. Projectiles of one volley may share it.
class HitAmountByFighter {
 public:
  int GetHitAmountForFighter(const Ref<FighterEntity>& fighter) const;  // 0 for one that was never hit
  void AddHitForFighter(const Ref<FighterEntity>& fighter);
  void RemoveHitForFighter(const Ref<FighterEntity>& fighter);
  void Reset() { _hits.clear(); }

 private:
  std::vector<std::pair<Ref<FighterEntity>, int>> _hits;
};

// How a projectile is to fly.
struct ProjectileFlight {
  Ref<FighterEntity> Caster, Target;  // there may be no target
  Vec2 SpawnReferential;              // kinds fly away from it, or around it
  OriginPtr Origin;
  GraphicsHeight Height = GraphicsHeight::Feet;  // of fighters, that it steers by
  float Lifetime = 0, Speed = 0;
  float SpeedRampUpDuration = 0;  // 0 starts at full speed
  bool DestroyOnFighterCollision = false, DestroyOnWallCollision = false;
  std::shared_ptr<game::HitAmountByFighter> HitAmountByFighter;  // its own, when there is none
};

// Anything that flies: it hits, stops at walls, may come back, and returns to its pool. The kinds differ in
// how they move.
class ProjectileBehaviour : public GenericPooledEntity {
 public:
  AUTHORED(GenericPooledEntity)

  // On the inactive object, while it is checked out.
  virtual void Initialize(const ProjectileFlight& flight) = 0;

  // Another one at each checkout: whoever keeps a projectile in mind compares it.
  uint32_t PoolCheckoutVersion() const { return _poolCheckoutVersion; }
  const ProjectileFlight& Flight() const { return _flight; }
  const Ref<FighterEntity>& Caster() const { return _flight.Caster; }
  FighterTeam Team() const;
  bool IsBeingDestroyed() const { return _isBeingDestroyed; }

  void ForceProjectileDestruction(const Ref<FighterEntity>& destroyer);
  void ResetHitFighters();

 private:
  ProjectileFlight _flight;
  uint32_t _poolCheckoutVersion = 0;
  bool _isBeingDestroyed = false;
};

}  // namespace game
