#pragma once

#include <vector>

#include "game/combat/statuses/status_modifier_effects.h"
#include "game/player/player_sequence_handler.h"

// What sets of gear give the player.

namespace game {

// Raises the damage of the skill that is being cast until that ends, if it belongs to the player's sequence.
// The affixes there decide by how much.
class CastDamageStatusEffect : public LastingStatusEffect {
 public:
  AUTHORED(LastingStatusEffect)

 protected:
  Undo Change(FighterEntity& target, const StatusContextPtr& status, const OriginPtr& origin) override;

  struct Factor {
    const AttributeType* Attribute;
    float Value;
  };
  virtual std::vector<Factor> Factors(const SkillSlot& slot, const PlayerSequenceHandler& sequence,
                                      const EffectsOriginExtraData& origin) const = 0;

 private:
  void OnSkillEnd(Ref<FighterEntity>, const OriginPtr&) { TakeBack(); }
};

// For affixes whose schools have a skill together.
class ConvergerGearSetStatusEffect : public CastDamageStatusEffect {
 public:
  AUTHORED(CastDamageStatusEffect, _physicalDamageIncrease, _schoolDamageIncrease)

 protected:
  std::vector<Factor> Factors(const SkillSlot& slot, const PlayerSequenceHandler& sequence,
                              const EffectsOriginExtraData& origin) const override;

 private:
  SelectableScalingFloat _physicalDamageIncrease{1}, _schoolDamageIncrease{1};  // 1.2 is 20 % more
};

// For affixes that are all of one school.
class ElementalConjurerStatusEffect : public CastDamageStatusEffect {
 public:
  AUTHORED(CastDamageStatusEffect, _damageIncrease)

 protected:
  std::vector<Factor> Factors(const SkillSlot& slot, const PlayerSequenceHandler& sequence,
                              const EffectsOriginExtraData& origin) const override;

 private:
  SelectableScalingFloat _damageIncrease{1};
};

// For each school in the whole sequence.
class MasterOfElementsStatusEffect : public CastDamageStatusEffect {
 public:
  AUTHORED(CastDamageStatusEffect, _overallDamageIncrease)

 protected:
  std::vector<Factor> Factors(const SkillSlot& slot, const PlayerSequenceHandler& sequence,
                              const EffectsOriginExtraData& origin) const override;

 private:
  SelectableScalingFloat _overallDamageIncrease{1};
};

class ReduceCharacterSkillCooldownStatusEffect : public StatusEffect {
 public:
  AUTHORED(StatusEffect, _reductionAmount)

  void ApplyEffect(Ref<FighterEntity> target, const StatusContextPtr& status,
                   const OriginPtr& origin) override;

 private:
  SelectableScalingFloat _reductionAmount;  // seconds
};

}  // namespace game
