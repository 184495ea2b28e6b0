#pragma once

#include <map>
#include <memory>
#include <vector>

#include "engine/event.h"
#include "engine/world.h"
#include "game/combat/statuses/status_core.h"

namespace game {

// What a status does to its target when one of its behaviours says so.
class StatusEffect : public engine::Component {
 public:
  AUTHORED(engine::Component)

  virtual void ApplyEffect(Ref<FighterEntity> target, const StatusContextPtr& status,
                           const OriginPtr& origin) = 0;
  virtual void ApplyEffectWithDamage(Ref<FighterEntity> target, const StatusContextPtr& status,
                                     const OriginPtr& origin, int /*damageAmount*/) {
    ApplyEffect(target, status, origin);
  }
  // Also when it was never applied.
  virtual void EndEffect(Ref<FighterEntity> /*target*/, const StatusContextPtr& /*status*/,
                         const OriginPtr& /*origin*/) {}
  virtual void UpdateParameters(StatusCore& /*currentStatus*/, int /*newStacksAmount*/,
                                int /*newScalingLevel*/) {}
  virtual void ResetEffect() { StopAllRoutines(); }  // for the next use from the pool
};

// When the effects below it happen. Each application of the status has a number; whatever the behaviour waits
// for does nothing once another one is current.
class StatusBehaviour : public engine::Component {
 public:
  AUTHORED(engine::Component)

  void BelongTo(StatusCore& status);
  void SetOrigin(const OriginPtr& origin) { _origin = origin; }
  void StartBehaviour(int applicationGeneration);
  void CancelBehaviour();  // from here on it applies nothing
  virtual void StopBehaviour();
  // The status was applied again. False when it ended meanwhile.
  virtual bool UpdateParameters(int newStacksAmount, int newScalingLevel);
  virtual void ResetBehaviour();  // for the next use from the pool

 protected:
  // A handler for what this behaviour reacts to while the status lasts. What goes wrong in it must not reach
  // whoever raised the event. All reactions to one thing can be ended at once.
  template <class Self, class... Args>
  engine::Handler<Args...> Reaction(void (Self::*react)(Args...), const void* to = nullptr) {
    auto& ear = _ears[to];
    if (!ear) ear = std::make_unique<engine::Object>();
    return {ear.get(), [this, react](Args... args) {
              if (IsBehaviourActive())
                engine::Guarded(this, "a status that reacts",
                                [&] { (static_cast<Self*>(this)->*react)(args...); });
            }};
  }
  void StopReactingTo(const void* what) { _ears.erase(what); }

  // The trigger. It ends when the behaviour is no longer active after a wait, or an application answers
  // false.
  virtual Routine ExecuteBehaviour() = 0;
  bool IsBehaviourActive() const { return IsExecutionActive(_applicationGeneration); }

  const Ref<StatusCore>& Status() const { return _status; }
  const Ref<FighterEntity>& StatusTarget() const { return _status->Context()->Target(); }
  const OriginPtr& Origin() const { return _origin; }

  // One effect after another, as long as the status lasts. False when it ended.
  bool ApplyEffects(Ref<FighterEntity> target);
  bool ApplyEffectsToRegisteredTarget();
  bool ApplyEffectsWithDamage(Ref<FighterEntity> target, int damageAmount);
  // While the status is being removed.
  void ApplyRemovalEffects(Ref<FighterEntity> target);
  void ApplyRemovalEffectsToRegisteredTarget() { ApplyRemovalEffects(StatusTarget()); }

 private:
  Ref<StatusCore> _status;
  std::vector<Ref<StatusEffect>> _effects;
  OriginPtr _origin;
  int _applicationGeneration = 0;
  bool _isRunning = false;
  std::map<const void*, std::unique_ptr<engine::Object>> _ears;

  bool IsExecutionActive(int applicationGeneration) const;
  template <class Call>
  bool WithEffectsWhileActive(const Call& call);
};

}  // namespace game
