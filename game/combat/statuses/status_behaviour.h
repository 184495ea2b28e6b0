#pragma once

#include <map>
#include <memory>
#include <vector>

#include "engine/event.h"
#include "engine/world.h"
#include "game/combat/statuses/status_core.h"

namespace game {

class StatusEffect;

// Decides when the effects below it are applied. Each application of a status has a number. A behaviour that
// was started for an earlier application is no longer active and applies nothing, whatever it was still
// waiting for.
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
  // Some of its stacks are gone and others are left. False as above.
  virtual bool LoseStacks(int newStacksAmount, int newScalingLevel) {
    return UpdateParameters(newStacksAmount, newScalingLevel);
  }
  virtual void ResetBehaviour();  // when the status returns to its pool

 protected:
  // A handler that reacts to an event for as long as the status lasts. An error in it is logged and doesn't
  // reach whoever raised the event. Reactions that name their source can be ended before, all those to it at
  // once.
  template <class Self, class... Args>
  engine::Handler<Args...> Reaction(void (Self::*react)(Args...), const engine::Object* source = nullptr) {
    auto& listener = _listeners[source ? source->Object::Id() : engine::ObjectId()];
    if (!listener) listener = std::make_unique<engine::Object>();
    return {listener.get(), [this, react](Args... args) {
              if (IsBehaviourActive())
                engine::Guarded(this, "a status that reacts",
                                [&] { (static_cast<Self*>(this)->*react)(args...); });
            }};
  }
  void StopReactingTo(const engine::Object& source) { _listeners.erase(source.Object::Id()); }

  // Subscribes to events, or waits and applies. After a wait it has to end if the behaviour is no longer
  // active, and also when an application returns false.
  virtual Routine ExecuteBehaviour() = 0;
  bool IsBehaviourActive() const { return IsExecutionActive(_applicationGeneration); }

  const Ref<StatusCore>& Status() const { return _status; }
  const Ref<FighterEntity>& StatusTarget() const { return _status->Context()->Target(); }
  const OriginPtr& Origin() const { return _origin; }

  // These apply one effect after another, and return false when the status ended meanwhile.
  bool ApplyEffects(Ref<FighterEntity> target);
  bool ApplyEffectsToRegisteredTarget();
  bool ApplyEffectsWithDamage(Ref<FighterEntity> target, int damageAmount);
  // These work while the status is being removed, when the others no longer do.
  void ApplyRemovalEffects(Ref<FighterEntity> target);
  void ApplyRemovalEffectsToRegisteredTarget() { ApplyRemovalEffects(StatusTarget()); }

 private:
  Ref<StatusCore> _status;
  std::vector<Ref<StatusEffect>> _effects;
  OriginPtr _origin;
  int _applicationGeneration = 0;
  bool _isRunning = false;
  // Handlers are skipped once their listener is gone. There is one for each source, and one for all the rest.
  std::map<engine::ObjectId, std::unique_ptr<engine::Object>> _listeners;

  bool IsExecutionActive(int applicationGeneration) const;
  template <class Call>
  bool WithEffectsWhileActive(const Call& call);
};

}  // namespace game
