#include "game/combat/instantiate_projectile_status_effect.h"

#include "engine/template.h"
#include "game/fighters/fighter_entity.h"

namespace game {

using namespace engine;

REGISTER_TYPE(InstantiateProjectileStatusEffect);

void InstantiateProjectileStatusEffect::ApplyEffect(Ref<FighterEntity> target, const StatusContextPtr& status,
                                                    const OriginPtr& origin) {
  StartRoutine(Fire(status->Caster(), target, origin));
}

Routine InstantiateProjectileStatusEffect::Fire(Ref<FighterEntity> caster, Ref<FighterEntity> target,
                                                OriginPtr origin) {
  ProjectileVolley::Shooter shooter{&Owner(), caster, target, origin};
  shooter.SeesUntargetable = _canTargetUntargetableTargets;
  shooter.IsStatus = true;
  PoolCheckouts<ProjectileBehaviour> projectiles;
  auto fire = [&](float angleOffset) {
    if (_sharedAlreadyHitFighters) shooter.HitAmountByFighter = std::make_shared<HitAmountByFighter>();
    std::ranges::copy(_volley.Fire(shooter, angleOffset), std::back_inserter(projectiles));
  };

  float angleOffset = _volley.RandomAngleOffset();
  if (!_spawnWaves) fire(angleOffset);
  for (int wave = 0; _spawnWaves && wave < _wavesAmount && caster && !caster->IsDead(); ++wave) {
    fire(angleOffset + _angleOffsetBetweenWaves * static_cast<float>(wave));
    if (_changeAngleOffsetBetweenWaves) angleOffset = _volley.RandomAngleOffset();
    co_await Seconds(_timeBetweenWaves);
  }
  if (_waitForAllProjectilesDestruction) co_await AllReturned(projectiles);
}

std::vector<Ref<SceneObject>> InstantiateProjectileStatusEffect::DescriptionTokenPrefabs() const {
  return {_volley.Projectile()};
}

std::vector<DescriptionToken> InstantiateProjectileStatusEffect::DescriptionSubTokens(
    Ref<FighterEntity> fighter) const {
  return CollectDescriptionTokens(DescriptionTokenPrefabs(), fighter);
}

}  // namespace game
