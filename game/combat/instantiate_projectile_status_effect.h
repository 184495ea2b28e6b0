#pragma once

#include "game/combat/projectile_volley.h"
#include "game/combat/status_behaviour.h"
#include "game/core/describable.h"

namespace game {

// Fires projectiles for whoever applied the status, once or in waves.
class InstantiateProjectileStatusEffect : public ProjectileFiringEffect<StatusEffect>,
                                          public IDescribableSubItem,
                                          public IDescriptionTokenPrefabSource {
 public:
  AUTHORED(ProjectileFiringEffect<StatusEffect>, _canTargetUntargetableTargets, _sharedAlreadyHitFighters,
           _spawnWaves, _wavesAmount, _timeBetweenWaves, _angleOffsetBetweenWaves,
           _changeAngleOffsetBetweenWaves, _waitForAllProjectilesDestruction)

  void ApplyEffect(Ref<FighterEntity> target, const StatusContextPtr& status,
                   const OriginPtr& origin) override;
  std::vector<Ref<engine::SceneObject>> DescriptionTokenPrefabs() const override;
  std::vector<DescriptionToken> DescriptionSubTokens(Ref<FighterEntity> fighter) const override;

 private:
  bool _canTargetUntargetableTargets = false;
  bool _sharedAlreadyHitFighters = false;  // one projectile's hit counts for all of its pattern
  bool _spawnWaves = false;
  int _wavesAmount = 0;
  float _timeBetweenWaves = 0, _angleOffsetBetweenWaves = 0;
  bool _changeAngleOffsetBetweenWaves = false;
  bool _waitForAllProjectilesDestruction = false;

  Routine Fire(Ref<FighterEntity> caster, Ref<FighterEntity> target, OriginPtr origin);
};

}  // namespace game
