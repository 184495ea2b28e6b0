#pragma once

#include "game/combat/effects/value_scaling.h"
#include "game/combat/statuses/status_effect.h"
#include "game/run/progression_loots_config.h"

namespace game {

// Stays after the status, until the run has ended.
class IncreasePlayerLootStatusEffect : public StatusEffect {
 public:
  AUTHORED(StatusEffect, _value)
  void ApplyEffect(Ref<FighterEntity> target, const StatusContextPtr& status,
                   const OriginPtr& origin) override;

 private:
  SelectableScalingFloat _value;  // percents
};

class DropLootStatusEffect : public StatusEffect {
 public:
  AUTHORED(StatusEffect, _lootConfig, _minForce, _maxForce)
  void ApplyEffect(Ref<FighterEntity> target, const StatusContextPtr& status,
                   const OriginPtr& origin) override;

 private:
  ProgressionLootConfig _lootConfig;
  float _minForce = 150, _maxForce = 200;
};

}  // namespace game
