#include "game/combat/statuses/decay_grey_hp_status_behaviour.h"

#include <algorithm>
#include <limits>

#include "engine/template.h"
#include "game/fighters/fighter_entity.h"

namespace game {

using namespace engine;

REGISTER_TYPE(DecayGreyHpStatusBehaviour);

float DecayGreyHpStatusBehaviour::GreyHp() const {
  return StatusTarget()->Attributes.GetCurrentAmount(AttributeType::GreyHp);
}

Routine DecayGreyHpStatusBehaviour::ExecuteBehaviour() {
  _decayBatches.clear();
  StatusTarget()->Attributes.AddAttributeChangedCallback(
      AttributeType::GreyHp, Reaction(&DecayGreyHpStatusBehaviour::OnGreyHpChanged));
  AddDecayBatch(GreyHp(), 0);
  if (_delayBeforeDecay > 0) co_await Seconds(_delayBeforeDecay);
  while (IsBehaviourActive()) {
    float tick = std::max(_tickRate.Scaled(*Origin()), static_cast<float>(GameClock.delta));
    co_await Seconds(tick);
    if (!IsBehaviourActive()) co_return;
    LoseGreyHp(std::min(GreyHp(), DecayBatches(tick)));
    if (!ApplyEffectsToRegisteredTarget()) co_return;
  }
}

void DecayGreyHpStatusBehaviour::LoseGreyHp(float amount) {
  if (amount <= 0) return;
  _isApplyingDecay = true;
  float left = StatusTarget()->Attributes.UpdateCurrentAmount(AttributeType::GreyHp, -amount);
  _isApplyingDecay = false;
  if (left <= 0) _decayBatches.clear();
}

void DecayGreyHpStatusBehaviour::OnGreyHpChanged(const AttributeChange& change) {
  if (_isApplyingDecay || !change.OldAmount || !change.NewAmount) return;
  float rise = *change.NewAmount - *change.OldAmount;
  AddDecayBatch(rise, _delayBeforeDecay);
  if (rise < 0) ReduceOldestBatches(-rise);
  if (*change.NewAmount <= 0) _decayBatches.clear();
}

void DecayGreyHpStatusBehaviour::AddDecayBatch(float amount, float delay) {
  if (amount > 0) _decayBatches.push_back({amount, GameClock.now + delay});
}

// Their rates go by what is left when the delay is over, so this comes before anything else changes them.
void DecayGreyHpStatusBehaviour::BeginDueBatches() {
  float duration = _decayDuration.Scaled(*Origin());
  for (auto& batch : _decayBatches)
    if (batch.DecayPerSecond == 0 && batch.DecayStart < GameClock.now)
      batch.DecayPerSecond =
          duration > 0 ? batch.RemainingAmount / duration : std::numeric_limits<float>::infinity();
}

void DecayGreyHpStatusBehaviour::ReduceOldestBatches(float amount) {
  BeginDueBatches();
  for (auto& batch : _decayBatches) {
    float part = std::min(batch.RemainingAmount, amount);
    batch.RemainingAmount -= part;
    amount -= part;
  }
  std::erase_if(_decayBatches, [](const auto& batch) { return batch.RemainingAmount <= 0; });
}

float DecayGreyHpStatusBehaviour::DecayBatches(float seconds) {
  BeginDueBatches();
  float decayed = 0;
  for (auto& batch : _decayBatches) {
    float part = std::min(batch.RemainingAmount, batch.DecayPerSecond * seconds);
    batch.RemainingAmount -= part;
    decayed += part;
  }
  std::erase_if(_decayBatches, [](const auto& batch) { return batch.RemainingAmount <= 0; });
  return decayed;
}

void DecayGreyHpStatusBehaviour::ResetBehaviour() {
  _decayBatches.clear();
  _isApplyingDecay = false;
  StatusBehaviour::ResetBehaviour();
}

}  // namespace game
