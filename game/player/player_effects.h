#pragma once

#include "game/combat/effects/combat_effect.h"
#include "game/combat/statuses/lasting_status_effect.h"
#include "game/combat/statuses/status_core.h"
#include "game/player/run_revive_config.h"

// What skills and statuses do to the player alone.

namespace game {

// The player can use the ability more often, whoever casts.
class PlayerGainsCharacterAbilityCharges : public InstantCombatEffect {
 public:
  AUTHORED(InstantCombatEffect, _chargesAmount)

 protected:
  void Apply(const Ref<FighterEntity>& caster, const Ref<FighterEntity>& target,
             const OriginPtr& origin) override;

 private:
  int _chargesAmount = 1;
};

// Lets the player rise again once, also when an enemy has the status.
class RegisterReviveStatusEffect : public LastingStatusEffect {
 public:
  AUTHORED(LastingStatusEffect, _reviveConfig, _scaledRegeneratedHealthPercentage)

  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override {
    StatusCore::CheckThatItOutlivesItsFighter(*this, tell);
  }

 protected:
  Undo Change(FighterEntity& target, const StatusContextPtr& status, const OriginPtr& origin) override;

 private:
  RunReviveConfig _reviveConfig;
  SelectableScalingInt _scaledRegeneratedHealthPercentage;
};

}  // namespace game
