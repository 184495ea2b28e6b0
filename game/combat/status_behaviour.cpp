#include "game/combat/status_behaviour.h"

#include "engine/world.h"

namespace game {

void StatusBehaviour::BelongTo(StatusCore& status) {
  _status = &status;
  for (auto* effect : Owner().FindAll<StatusEffect>()) _effects.push_back(effect);
}

void StatusBehaviour::StartBehaviour(const OriginPtr& origin, int applicationGeneration) {
  StopAllRoutines();
  _origin = origin;
  _applicationGeneration = applicationGeneration;
  _isRunning = true;
  StartRoutine(ExecuteBehaviour());
}

void StatusBehaviour::CancelBehaviour() {
  _isRunning = false;
  StopAllRoutines();
}

bool StatusBehaviour::IsExecutionActive(int applicationGeneration) const {
  return _isRunning && applicationGeneration == _applicationGeneration && _status &&
         _status->IsApplicationActive(applicationGeneration);
}

template <class Call>
bool StatusBehaviour::WithEffectsWhileActive(const Call& call) {
  int generation = _applicationGeneration;
  for (const auto& effect : _effects) {
    if (!IsExecutionActive(generation)) return false;
    call(*effect);
  }
  return IsExecutionActive(generation);
}

bool StatusBehaviour::ApplyEffects(Ref<FighterEntity> target) {
  auto context = _status->Context();
  auto origin = _origin;
  return WithEffectsWhileActive([&](StatusEffect& effect) { effect.ApplyEffect(target, context, origin); });
}

bool StatusBehaviour::ApplyEffectsToRegisteredTarget() {
  return IsBehaviourActive() && ApplyEffects(StatusTarget());
}

bool StatusBehaviour::ApplyEffectsWithDamage(Ref<FighterEntity> target, int damageAmount) {
  auto context = _status->Context();
  auto origin = _origin;
  return WithEffectsWhileActive(
      [&](StatusEffect& effect) { effect.ApplyEffectWithDamage(target, context, origin, damageAmount); });
}

void StatusBehaviour::ApplyRemovalEffects(Ref<FighterEntity> target) {
  auto context = _status->Context();
  auto origin = _origin;
  for (const auto& effect : _effects) effect->ApplyEffect(target, context, origin);
}

void StatusBehaviour::StopBehaviour() {
  auto context = _status->Context();
  auto origin = _origin;
  for (const auto& effect : _effects)  // each takes back its own, whatever happens to the others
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
