#pragma once

#include <functional>

#include "engine/component.h"
#include "game/combat/effects/effects_origin.h"

namespace game {

class ProjectileBehaviour;

enum class EffectTargetType { Caster = 0, Target = 1 };
const Ref<FighterEntity>& Chosen(EffectTargetType type, const Ref<FighterEntity>& caster,
                                 const Ref<FighterEntity>& target);

enum class TargetType { Target = 0, Caster = 1, Closest = 2 };
enum class EndCondition { Duration = 0, SkillAnimationFinished = 1, SkillFinished = 2 };

using Done = std::function<void()>;  // may be empty

// One thing that a skill, a projectile, an area or an affix does to somebody.
class CombatEffect : public engine::Component {
 public:
  AUTHORED(engine::Component)

  // Reports its end exactly once, so that the next effect may begin; its routine may go on. There may be no
  // target. One component serves several applications at a time.
  virtual Routine ApplyEffect(Ref<FighterEntity> caster, Ref<FighterEntity> target, OriginPtr origin,
                              Done onEffectEnd) = 0;

  // To a projectile in place of a fighter. Does nothing by itself, and then whatever should follow doesn't
  // either.
  virtual Routine ApplyEffectOnProjectile(Ref<FighterEntity> caster, Ref<ProjectileBehaviour> projectile,
                                          OriginPtr origin, Done onEffectEnd);

  // From the skill that it belongs to. Projectiles, areas and affixes never call these.
  virtual void SkillInterrupted(Ref<FighterEntity> /*caster*/, Ref<FighterEntity> /*target*/) {}
  virtual void SkillAnimationFinished(Ref<FighterEntity> /*caster*/, Ref<FighterEntity> /*target*/) {}
  virtual void SkillFinished(Ref<FighterEntity> /*caster*/, Ref<FighterEntity> /*target*/) {}
};

// An effect that is done at once.
class InstantCombatEffect : public CombatEffect {
 public:
  AUTHORED(CombatEffect)

  Routine ApplyEffect(Ref<FighterEntity> caster, Ref<FighterEntity> target, OriginPtr origin,
                      Done onEffectEnd) final;

 protected:
  virtual bool CanStillBeApplied() const { return true; }
  virtual void Apply(const Ref<FighterEntity>& caster, const Ref<FighterEntity>& target,
                     const OriginPtr& origin) = 0;
};

// An effect that its skill takes back: at its end, or earlier where content says so, and when it is
// interrupted.
class LastingCombatEffect : public InstantCombatEffect {
 public:
  AUTHORED(InstantCombatEffect)

  void SkillInterrupted(Ref<FighterEntity> caster, Ref<FighterEntity> target) final;
  void SkillAnimationFinished(Ref<FighterEntity> caster, Ref<FighterEntity> target) final;
  void SkillFinished(Ref<FighterEntity> caster, Ref<FighterEntity> target) final;
  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override;

 protected:
  explicit LastingCombatEffect(EndCondition endCondition = EndCondition::SkillFinished)
      : _endCondition(endCondition) {}
  bool CanStillBeApplied() const final;
  virtual void TakeBack(const Ref<FighterEntity>& caster) = 0;  // there may be nothing left of it

  EndCondition _endCondition;  // authored by those who leave the choice
};

}  // namespace game
