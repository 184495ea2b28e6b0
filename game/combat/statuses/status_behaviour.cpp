#include "game/combat/statuses/status_behaviour.h"

#include "engine/log.h"
#include "game/combat/statuses/status_effect.h"

namespace game {

namespace {

// The effects of a status can trigger other statuses, and these the first one again. Beyond a depth that no
// sensible content reaches, nothing more is applied until the whole chain has returned.
class ChainLink {
 public:
  explicit ChainLink(const StatusCore& status) {
    if (++_depth <= MaxDepth || _isCut) return;
    _isCut = true;
    engine::Log::Error(fmt::format("Statuses set each other off without end: {}", status.Id()));
  }
  ~ChainLink() {
    if (--_depth == 0) _isCut = false;
  }
  bool IsCut() const { return _isCut; }

 private:
  static constexpr int MaxDepth = 32;
  static inline int _depth = 0;
  static inline bool _isCut = false;
};

}  // namespace

void StatusBehaviour::BelongTo(StatusCore& status) {
  _status = &status;
  for (auto* effect : Owner().FindAll<StatusEffect>()) _effects.push_back(effect);
}

void StatusBehaviour::StartBehaviour(int applicationGeneration) {
  StopAllRoutines();
  _listeners.clear();
  _applicationGeneration = applicationGeneration;
  _isRunning = true;
  StartRoutine(ExecuteBehaviour());
}

void StatusBehaviour::CancelBehaviour() {
  _isRunning = false;
  _listeners.clear();
  StopAllRoutines();
}

bool StatusBehaviour::IsExecutionActive(int applicationGeneration) const {
  return _isRunning && applicationGeneration == _applicationGeneration && _status &&
         _status->IsApplicationActive(applicationGeneration);
}

template <class Call>
bool StatusBehaviour::WithEffectsWhileActive(const Call& call) {
  int generation = _applicationGeneration;
  if (!IsExecutionActive(generation)) return false;
  ChainLink link(*_status);
  for (const auto& effect : _effects) {
    if (!IsExecutionActive(generation)) return false;
    if (!link.IsCut()) call(*effect);
  }
  return IsExecutionActive(generation);
}

bool StatusBehaviour::ApplyEffects(Ref<FighterEntity> target) {
  if (!target) return IsBehaviourActive();
  auto context = _status->Context();
  auto origin = _origin;
  return WithEffectsWhileActive([&](StatusEffect& effect) { effect.ApplyEffect(target, context, origin); });
}

bool StatusBehaviour::ApplyEffectsToRegisteredTarget() {
  return IsBehaviourActive() && ApplyEffects(StatusTarget());
}

bool StatusBehaviour::ApplyEffectsWithDamage(Ref<FighterEntity> target, int damageAmount) {
  if (!target) return IsBehaviourActive();
  auto context = _status->Context();
  auto origin = _origin;
  return WithEffectsWhileActive(
      [&](StatusEffect& effect) { effect.ApplyEffectWithDamage(target, context, origin, damageAmount); });
}

void StatusBehaviour::ApplyRemovalEffects(Ref<FighterEntity> target) {
  auto context = _status->Context();
  if (!context) return;  // an effect before made a full pool take this status back
  auto origin = _origin;
  ChainLink link(*_status);
  for (const auto& effect : _effects)
    if (!link.IsCut()) effect->ApplyEffect(target, context, origin);
}

void StatusBehaviour::StopBehaviour() {
  auto context = _status->Context();
  auto origin = _origin;
  for (const auto& effect : _effects)  // an error in one must not keep the others from ending
    engine::Guarded(effect.Get(), "the end of a status effect",
                    [&] { effect->EndEffect(context->Target(), context, origin); });
}

bool StatusBehaviour::UpdateParameters(int newStacksAmount, int newScalingLevel) {
  return WithEffectsWhileActive(
      [&](StatusEffect& effect) { effect.UpdateParameters(*_status, newStacksAmount, newScalingLevel); });
}

void StatusBehaviour::ResetBehaviour() {
  CancelBehaviour();
  _origin = nullptr;
  for (const auto& effect : _effects) effect->ResetEffect();
}

}  // namespace game
