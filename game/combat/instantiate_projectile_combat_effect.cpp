#include "game/combat/instantiate_projectile_combat_effect.h"

#include "engine/template.h"
#include "game/fighters/fighter_direction_handler.h"
#include "game/fighters/fighter_entity.h"

namespace game {

using namespace engine;

REGISTER_TYPE(InstantiateProjectileCombatEffect);

Routine InstantiateProjectileCombatEffect::ApplyEffect(Ref<FighterEntity> caster, Ref<FighterEntity> target,
                                                       OriginPtr origin, Done onEffectEnd) {
  ProjectileVolley::Shooter shooter{&Owner(), caster, target, origin, {}};
  if (_sharedAlreadyHitFighters) shooter.HitAmountByFighter = std::make_shared<HitAmountByFighter>();
  PoolCheckouts<ProjectileBehaviour> projectiles;
  float angleOffset = _volley.RandomAngleOffset();
  if (!_spawnWaves) FireWave(shooter, angleOffset, projectiles);
  for (int wave = 0; _spawnWaves && wave < _wavesAmount && caster && !caster->IsDead(); ++wave) {
    FireWave(shooter, angleOffset + _angleOffsetBetweenWaves * static_cast<float>(wave), projectiles);
    if (_changeAngleOffsetBetweenWaves) angleOffset = _volley.RandomAngleOffset();
    co_await Seconds(_timeBetweenWaves);
  }
  if (_resetHitEnemiesAfterDelay && _resetHitEnemiesDelay > 0) {
    co_await Seconds(_resetHitEnemiesDelay);
    for (const auto& projectile : projectiles)
      if (projectile.IsCurrent()) projectile.Entity->ResetHitFighters();
  }
  if (_waitForAllProjectilesDestruction) co_await AllReturned(projectiles);
  if (onEffectEnd) onEffectEnd();
}

void InstantiateProjectileCombatEffect::FireWave(const ProjectileVolley::Shooter& shooter, float angleOffset,
                                                 PoolCheckouts<ProjectileBehaviour>& projectiles) const {
  const auto &caster = shooter.Caster, &target = shooter.Target;
  if (_snapTowardsTarget && caster && caster->Direction && target)
    caster->Direction->LookInDirection(target->Owner().Position() - caster->Owner().Position(), true);
  std::ranges::copy(_volley.Fire(shooter, angleOffset), std::back_inserter(projectiles));
}

Routine InstantiateProjectileCombatEffect::ApplyEffectOnProjectile(Ref<FighterEntity> caster,
                                                                   Ref<ProjectileBehaviour> projectile,
                                                                   OriginPtr origin, Done onEffectEnd) {
  co_await ApplyEffect(caster, projectile->Caster(), origin, onEffectEnd);
}

std::vector<Ref<SceneObject>> InstantiateProjectileCombatEffect::DescriptionTokenPrefabs() const {
  return {_volley.Projectile()};
}

std::vector<DescriptionToken> InstantiateProjectileCombatEffect::DescriptionSubTokens(
    Ref<FighterEntity> fighter) const {
  return CollectDescriptionTokens(DescriptionTokenPrefabs(), fighter);
}

}  // namespace game
