#pragma once

#include <vector>

#include "game/combat/effects/value_scaling.h"
#include "game/combat/statuses/status_behaviour.h"

namespace game {

struct AttributeChange;

// Lets grey health drain away. What was gained at once is one batch: it waits for a while and then drains
// evenly. What is used up in other ways comes off the oldest batches.
class DecayGreyHpStatusBehaviour : public StatusBehaviour {
 public:
  AUTHORED(StatusBehaviour, _delayBeforeDecay, _tickRate, _decayDuration)

  void ResetBehaviour() override;

 protected:
  Routine ExecuteBehaviour() override;

 private:
  float _delayBeforeDecay = 0;       // seconds
  SelectableScalingFloat _tickRate;  // seconds from one to the next
  SelectableScalingFloat _decayDuration;

  struct GreyHpDecayBatch {
    float RemainingAmount;
    double DecayStart;         // in game time
    float DecayPerSecond = 0;  // 0 before it begins; infinite when all of it goes with the first tick
  };
  std::vector<GreyHpDecayBatch> _decayBatches;  // oldest first
  bool _isApplyingDecay = false;

  float GreyHp() const;
  void OnGreyHpChanged(const AttributeChange& change);
  void AddDecayBatch(float amount, float delay);
  void BeginDueBatches();
  void ReduceOldestBatches(float amount);
  float DecayBatches(float seconds);
  void LoseGreyHp(float amount);
};

}  // namespace game
