#include "game/combat/skills/skill_behaviour.h"

#include "engine/world.h"

namespace game {

void SkillBehaviour::OnCreated() {
  for (auto* effect : Owner().FindAll<CombatEffect>(engine::Include::Active)) CombatEffects.push_back(effect);
}

void SkillBehaviour::Execute(const Ref<SkillBehaviour>& behaviour, const Ref<FighterEntity>& target,
                             const OriginPtr& origin, const Done& onBehaviourEnd) {
  try {
    behaviour->ExecuteBehaviour(target, origin, onBehaviourEnd);
  } catch (...) {
    engine::ReportError(behaviour.Get(), "a skill's behaviour");
    onBehaviourEnd();
  }
}

void SkillBehaviour::ApplyEffectsSequentially(const Ref<FighterEntity>& target, const OriginPtr& origin,
                                              Done onEffectsApplied) {
  Apply(CombatEffects, target, origin, std::move(onEffectsApplied));
}

void SkillBehaviour::ApplyOnlyOneEffect(const Ref<FighterEntity>& target, const OriginPtr& origin,
                                        Done onEffectsApplied, const Ref<CombatEffect>& effect) {
  Apply({effect}, target, origin, std::move(onEffectsApplied));
}

void SkillBehaviour::Apply(const EffectChain::Effects& effects, const Ref<FighterEntity>& target,
                           const OriginPtr& origin, Done onEffectsApplied) {
  auto isWanted = [self = Ref(this), begun = _interruptions] {
    return self && self->_interruptions == begun;
  };
  EffectChain::Run(*this, effects, {Fighter, target, origin, {}}, isWanted, std::move(onEffectsApplied));
}

// An effect that fails must not keep the others from undoing what they did.
template <class Call>
void SkillBehaviour::TellEffects(const Call& call) {
  for (const auto& effect : EffectChain::Effects(CombatEffects))
    if (effect)
      engine::Guarded(effect.Get(), "what an effect does when its skill goes on", [&] { call(*effect); });
}

void SkillBehaviour::SkillInterrupted(const Ref<FighterEntity>& target) {
  ++_interruptions;
  TellEffects([&](CombatEffect& effect) { effect.SkillInterrupted(Fighter, target); });
}

void SkillBehaviour::SkillAnimationFinished(const Ref<FighterEntity>& target) {
  TellEffects([&](CombatEffect& effect) { effect.SkillAnimationFinished(Fighter, target); });
}

void SkillBehaviour::SkillFinished(const Ref<FighterEntity>& target) {
  TellEffects([&](CombatEffect& effect) { effect.SkillFinished(Fighter, target); });
}

void WaitingSkillBehaviour::ApplyThenGoOn(const Ref<FighterEntity>& target, const OriginPtr& origin,
                                          const Done& onBehaviourEnd) {
  ApplyEffectsSequentially(target, origin, _waitForEffectsEnd ? onBehaviourEnd : Done());
  if (!_waitForEffectsEnd) onBehaviourEnd();
}

}  // namespace game
