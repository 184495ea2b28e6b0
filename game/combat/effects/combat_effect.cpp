#include "game/combat/effects/combat_effect.h"

#include "engine/errors.h"
#include "game/combat/projectiles/projectile_behaviour.h"
#include "game/combat/skills/skill_core.h"

namespace game {

const Ref<FighterEntity>& Chosen(EffectTargetType type, const Ref<FighterEntity>& caster,
                                 const Ref<FighterEntity>& target) {
  switch (type) {
    case EffectTargetType::Caster:
      return caster;
    case EffectTargetType::Target:
      return target;
  }
  throw engine::ArgumentOutOfRange("type", type);
}

Routine CombatEffect::ApplyEffectOnProjectile(Ref<FighterEntity>, Ref<ProjectileBehaviour>, OriginPtr, Done) {
  co_return;
}

Routine InstantCombatEffect::ApplyEffect(Ref<FighterEntity> caster, Ref<FighterEntity> target,
                                         OriginPtr origin, Done onEffectEnd) {
  if (CanStillBeApplied()) Apply(caster, target, origin);
  if (onEffectEnd) onEffectEnd();
  co_return;
}

// After the end of its skill nobody would take it back: an effect before it took too long.
bool LastingCombatEffect::CanStillBeApplied() const {
  auto* skill = Owner().FindInParents<SkillCore>();
  return _endCondition == EndCondition::Duration || !skill || skill->IsCasting();
}

void LastingCombatEffect::SkillInterrupted(Ref<FighterEntity> caster, Ref<FighterEntity>) {
  TakeBack(caster);
}

void LastingCombatEffect::SkillAnimationFinished(Ref<FighterEntity> caster, Ref<FighterEntity>) {
  if (_endCondition == EndCondition::SkillAnimationFinished) TakeBack(caster);
}

void LastingCombatEffect::SkillFinished(Ref<FighterEntity> caster, Ref<FighterEntity>) {
  if (_endCondition != EndCondition::Duration) TakeBack(caster);  // also what came after the animation
}

void LastingCombatEffect::FindMistakes(const engine::FunctionRef<const std::string&>& tell) const {
  if (_endCondition != EndCondition::Duration && !Owner().FindInParents<SkillCore>())
    tell("lasts for ever: only a skill takes it back");
}

}  // namespace game
