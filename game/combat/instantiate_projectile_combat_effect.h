#pragma once

#include "game/combat/combat_effect.h"
#include "game/combat/projectile_volley.h"
#include "game/core/describable.h"

namespace game {

// Fires projectiles, once or in waves.
class InstantiateProjectileCombatEffect : public ProjectileFiringEffect<CombatEffect>,
                                          public IDescribableSubItem,
                                          public IDescriptionTokenPrefabSource {
 public:
  AUTHORED(ProjectileFiringEffect<CombatEffect>, _snapTowardsTarget, _sharedAlreadyHitFighters,
           _resetHitEnemiesAfterDelay, _resetHitEnemiesDelay, _spawnWaves, _wavesAmount, _timeBetweenWaves,
           _angleOffsetBetweenWaves, _changeAngleOffsetBetweenWaves, _waitForAllProjectilesDestruction)

  Routine ApplyEffect(Ref<FighterEntity> caster, Ref<FighterEntity> target, OriginPtr origin,
                      Done onEffectEnd) override;
  // Fires back at whoever shot it.
  Routine ApplyEffectOnProjectile(Ref<FighterEntity> caster, Ref<ProjectileBehaviour> projectile,
                                  OriginPtr origin, Done onEffectEnd) override;

  std::vector<Ref<engine::SceneObject>> DescriptionTokenPrefabs() const override;
  std::vector<DescriptionToken> DescriptionSubTokens(Ref<FighterEntity> fighter) const override;

 private:
  bool _snapTowardsTarget = false;         // turns the caster first
  bool _sharedAlreadyHitFighters = false;  // one projectile's hit counts for all
  bool _resetHitEnemiesAfterDelay = false;
  float _resetHitEnemiesDelay = -1;
  bool _spawnWaves = false;
  int _wavesAmount = 0;
  float _timeBetweenWaves = 0, _angleOffsetBetweenWaves = 0;
  bool _changeAngleOffsetBetweenWaves = false;
  bool _waitForAllProjectilesDestruction = false;

  void FireWave(const ProjectileVolley::Shooter& shooter, float angleOffset,
                PoolCheckouts<ProjectileBehaviour>& projectiles) const;
};

}  // namespace game
