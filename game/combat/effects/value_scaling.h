#pragma once

#include <vector>

#include "engine/assets.h"
#include "game/combat/effects/effects_origin.h"
#include "game/combat/statuses/status_picker.h"
#include "game/core/tables/values_with_ranges_config.h"

// How an authored number grows with levels and attributes.

namespace game {

enum class ScalingPreset {
  PlayerSkillDamage = 0,
  EnemyDamage = 1,
  CustomFlat = 3,
  CustomPercentage = 4,
  PetFlat = 5,
  PlayerAffixFlatDamage = 6,
  PlayerAffixPercentageDamage = 7,
  Custom = 8,
  PetPercentage = 9
};

enum class ScalingType {
  None = 0,
  ScalingLevel = 1,
  EnemySmall = 2,
  EnemyMedium = 3,
  EnemyLarge = 4,
  CasterStatusStacks = 5,
  EnemyHuge = 6,
  EnemyGigantic = 7,
  EnemyVerySmall = 8
};

namespace ScalingUtils {
float GetScaledValue(float baseValue, int scalingLevel, ScalingPreset preset, float increasePerLevel);
int GetScaledValueInt(float baseValue, int scalingLevel, ScalingPreset preset, float increasePerLevel);
}  // namespace ScalingUtils

// A number for each level, by a formula or by a list whose last entry holds from there on.
template <class Number>
class LevelScalable {
 public:
  AUTHORED(engine::None, _scalingPreset, _baseValue, _increasePerLevel, _customValues)

  LevelScalable() = default;
  LevelScalable(Number baseValue, ScalingPreset preset, float increasePerLevel)
      : _scalingPreset(preset), _baseValue(baseValue), _increasePerLevel(increasePerLevel) {}

  Number FinalValue(int scalingLevel) const;

 private:
  ScalingPreset _scalingPreset = ScalingPreset::PlayerSkillDamage;
  Number _baseValue = 0;
  float _increasePerLevel = 0;  // of the custom formulas: flat, or in percents of the base
  std::vector<Number> _customValues;
};
using LevelScalableFloat = LevelScalable<float>;
using LevelScalableInt = LevelScalable<int>;

// What else a number depends on.
class SelectableScalingVariableBase {
 public:
  AUTHORED(engine::None, _scalesWithCasterAttribute, _scalesOnlyWithSchoolBonus,
           _preventScalingWithSchoolBonus, _scalesOnCasterOverallPower, _scalesOnEnemyLevelOfSubArea,
           _scalesWithStatusApplyIncrease)

  // 1 for a caster whose attributes are neutral, and where nothing is known of it.
  float GetAttributeScaling(const ICombatEffectsApplierContext* context,
                            const AttributesSnapshot* snapshot) const;

 private:
  bool _scalesWithCasterAttribute = false;
  bool _scalesOnlyWithSchoolBonus = false, _preventScalingWithSchoolBonus = false;  // with the one above
  bool _scalesOnCasterOverallPower = false, _scalesOnEnemyLevelOfSubArea = false;   // without it
  bool _scalesWithStatusApplyIncrease = false;

  float CasterAttributeScaling(const ICombatEffectsApplierContext& context,
                               const AttributesSnapshot& snapshot) const;
  float PowerScaling(const ICombatEffectsApplierContext& context) const;
};

// A number of an effect. It goes by the level and attributes of whoever began the chain that led to it.
template <class Number>
class SelectableScaling : public SelectableScalingVariableBase {
 public:
  Number Scaled(const EffectsOriginExtraData& origin) const;
  // With the attributes that the context's caster has now; there may be no context.
  Number Scaled(const ICombatEffectsApplierContext* context) const;
  Number Scaled(int level, const ICombatEffectsApplierContext* context) const;
  Number Scaled(int level, const ICombatEffectsApplierContext* context,
                const AttributesSnapshot* snapshot) const;

  game::ScalingType ScalingType = game::ScalingType::None;

 protected:
  virtual Number FinalValue(int level, const ICombatEffectsApplierContext* context, float factor) const = 0;
};

class SelectableScalingFloat : public SelectableScaling<float> {
 public:
  AUTHORED(SelectableScalingVariableBase, ScalingType, _value, _levelScaledValue)
  SelectableScalingFloat() = default;
  explicit SelectableScalingFloat(float value) : _value(value) {}

 protected:
  float FinalValue(int level, const ICombatEffectsApplierContext* context, float factor) const override;

 private:
  float _value = 0;
  LevelScalableFloat _levelScaledValue;
};

class SelectableScalingInt : public SelectableScaling<int> {
 public:
  AUTHORED(SelectableScalingVariableBase, ScalingType, _value, _levelScaledValue, _statusToScaleOn,
           _statusStacksValues)
  SelectableScalingInt() = default;
  explicit SelectableScalingInt(int value) : _value(value) {}

 protected:
  int FinalValue(int level, const ICombatEffectsApplierContext* context, float factor) const override;

 private:
  int _value = 0;
  LevelScalableInt _levelScaledValue;
  Ref<StatusConfig> _statusToScaleOn;
  ValuesWithRangesConfig<int> _statusStacksValues;
  int RawValue(int level, const ICombatEffectsApplierContext* context) const;
  int ValueOfStacks(const ICombatEffectsApplierContext* context) const;
};

}  // namespace game
