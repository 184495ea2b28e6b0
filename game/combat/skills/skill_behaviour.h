#pragma once

#include "game/combat/effects/effect_chain.h"

namespace game {

// A part of a skill: it decides whom its effects act on, and when.
class SkillBehaviour : public engine::Component {
 public:
  AUTHORED(engine::Component)

  Ref<FighterEntity> Fighter;  // the caster; the skill sets it

  // Reports its end once, so that the next behaviour may begin. There may be no target.
  virtual void ExecuteBehaviour(Ref<FighterEntity> target, OriginPtr origin, Done onBehaviourEnd) = 0;
  // For skills: a behaviour that fails is over, too.
  static void Execute(const Ref<SkillBehaviour>& behaviour, const Ref<FighterEntity>& target,
                      const OriginPtr& origin, const Done& onBehaviourEnd);

  // What becomes of the cast. Those who override them tell their effects through these.
  virtual void SkillInterrupted(const Ref<FighterEntity>& target);  // no further effect begins
  virtual void SkillAnimationFinished(const Ref<FighterEntity>& target);
  virtual void SkillFinished(const Ref<FighterEntity>& target);

  void OnCreated() override;

 protected:
  EffectChain::Effects CombatEffects;

  void ApplyEffectsSequentially(const Ref<FighterEntity>& target, const OriginPtr& origin,
                                Done onEffectsApplied = {});
  void ApplyOnlyOneEffect(const Ref<FighterEntity>& target, const OriginPtr& origin, Done onEffectsApplied,
                          const Ref<CombatEffect>& effect);

 private:
  uint32_t _interruptions = 0;  // a chain goes on only while there is no other

  void Apply(const EffectChain::Effects& effects, const Ref<FighterEntity>& target, const OriginPtr& origin,
             Done onEffectsApplied);
  template <class Call>
  void TellEffects(const Call& call);
};

// One that may keep the skill waiting for its effects.
class WaitingSkillBehaviour : public SkillBehaviour {
 public:
  AUTHORED(SkillBehaviour, _waitForEffectsEnd)

 protected:
  void ApplyThenGoOn(const Ref<FighterEntity>& target, const OriginPtr& origin, const Done& onBehaviourEnd);
  bool WaitsForEffects() const { return _waitForEffectsEnd; }

 private:
  bool _waitForEffectsEnd = false;
};

}  // namespace game
