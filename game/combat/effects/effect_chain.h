#pragma once

#include <memory>
#include <vector>

#include "game/combat/effects/combat_effect.h"

namespace game {

// What the effects of one application are applied to.
struct EffectApplication {
  Ref<FighterEntity> Caster, Target;
  OriginPtr Origin;
  Ref<ProjectileBehaviour> Projectile;  // in place of a target
};

// Applies effects one after another: each begins when the one before it has reported its end. An effect that
// fails, is gone or is no longer wanted ends the chain.
class EffectChain : public std::enable_shared_from_this<EffectChain> {
 public:
  using Effects = std::vector<Ref<CombatEffect>>;

  // The effects run on the runner and end with it. `goesOn` is asked before each of them; `onEnd` is called
  // once, however the chain ends.
  static void Run(engine::Component& runner, const Effects& effects, EffectApplication application,
                  std::function<bool()> goesOn = {}, Done onEnd = {});

 private:
  Ref<engine::Component> _runner;
  Effects _effects;
  EffectApplication _application;
  std::function<bool()> _goesOn;
  Done _onEnd;
  size_t _next = 0;

  void ApplyNext();
  void Advance(size_t effect);  // ignored unless that is the one under way
  void End();
  static Routine Apply(std::shared_ptr<EffectChain> chain, size_t index);
};

}  // namespace game
