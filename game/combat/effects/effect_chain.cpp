#include "game/combat/effects/effect_chain.h"

#include "engine/world.h"
#include "game/combat/projectiles/projectile_behaviour.h"

namespace game {

void EffectChain::Run(engine::Component& runner, const Effects& effects, EffectApplication application,
                      std::function<bool()> goesOn, Done onEnd) {
  auto chain = std::make_shared<EffectChain>();
  chain->_runner = &runner;
  chain->_effects = effects;
  chain->_application = std::move(application);
  chain->_goesOn = std::move(goesOn);
  chain->_onEnd = std::move(onEnd);
  chain->ApplyNext();
}

void EffectChain::ApplyNext() {
  bool canApply = _next < _effects.size() && _effects[_next] && _runner && _runner->Owner().IsActive();
  if (!canApply || (_goesOn && !_goesOn())) return End();
  size_t effect = _next++;
  _runner->StartRoutine(Apply(shared_from_this(), effect));
}

void EffectChain::Advance(size_t effect) {
  if (effect + 1 == _next) ApplyNext();
}

void EffectChain::End() {
  _next = _effects.size() + 1;  // nothing is under way any more
  if (auto onEnd = std::exchange(_onEnd, {})) onEnd();
}

Routine EffectChain::Apply(std::shared_ptr<EffectChain> chain, size_t index) {
  Ref<CombatEffect> effect = chain->_effects[index];
  const auto& [caster, target, origin, projectile] = chain->_application;
  Done onEnd = [chain, index] { chain->Advance(index); };
  bool hasFailed = false;
  try {
    if (projectile)
      co_await effect->ApplyEffectOnProjectile(caster, projectile, origin, onEnd);
    else
      co_await effect->ApplyEffect(caster, target, origin, onEnd);
  } catch (...) {
    engine::ReportError(effect.Get(), "an effect failed");
    hasFailed = true;
  }
  if (hasFailed && index + 1 == chain->_next) chain->End();
}

}  // namespace game
