#include "game/combat/statuses/instantiate_projectile_status_effect.h"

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
  shooter.AimsAtNearest = true;
  co_await FireWaves(caster, [&](float angleOffset) {
    if (_waves._sharedAlreadyHitFighters) shooter.HitAmountByFighter = std::make_shared<HitAmountByFighter>();
    _volley.Fire(shooter, angleOffset);
  });
}

}  // namespace game
