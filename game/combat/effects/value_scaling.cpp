#include "game/combat/effects/value_scaling.h"

#include <cmath>

#include "engine/log.h"
#include "engine/rounding.h"
#include "game/combat/statuses/status_core.h"
#include "game/combat/texts/description_tokens.h"
#include "game/core/constants.h"
#include "game/fighters/fight/fight_rules.h"
#include "game/fighters/fighter_entity.h"
#include "game/fighters/fighter_statuses_handler.h"

namespace game {

using engine::ArgumentOutOfRange;
using engine::RoundHalfEven;
using namespace Constants;

namespace {
// Descriptions show them as they are for whoever asks.
const DescribedNumber<SelectableScalingInt> describedInt([](const SelectableScalingInt& number,
                                                            const ICombatEffectsApplierContext* context) {
  return static_cast<float>(number.Scaled(context));
});
const DescribedNumber<SelectableScalingFloat> describedFloat([](const SelectableScalingFloat& number,
                                                                const ICombatEffectsApplierContext* context) {
  return number.Scaled(context);
});
}  // namespace

namespace ScalingUtils {

float GetScaledValue(float baseValue, int scalingLevel, ScalingPreset preset, float increasePerLevel) {
  float level = static_cast<float>(scalingLevel);
  auto growing = [&](float step) { return baseValue + level * step; };
  auto compounding = [&](float percents) { return baseValue * std::pow((100 + percents) / 100, level); };
  switch (preset) {
    case ScalingPreset::PlayerSkillDamage:
      return compounding(PLAYER_SKILL_DAMAGE_PERCENTAGE_INCREASE_PER_LEVEL);
    case ScalingPreset::PlayerAffixFlatDamage:
      return compounding(PLAYER_AFFIX_DAMAGE_PERCENTAGE_INCREASE_PER_LEVEL);
    case ScalingPreset::CustomFlat:
      return growing(increasePerLevel);
    case ScalingPreset::CustomPercentage:
      return growing(baseValue * increasePerLevel / 100);
    case ScalingPreset::PetFlat:
      return growing(baseValue * PET_FLAT_INCREASE_PER_LEVEL / 100);
    case ScalingPreset::PlayerAffixPercentageDamage:
      return growing(baseValue * PLAYER_SKILL_SCALING_AFFIX_PERCENTAGE_INCREASE_PER_LEVEL / 100);
    case ScalingPreset::PetPercentage:
      return growing((baseValue - 1) * PET_FLAT_INCREASE_PER_LEVEL / 100);
    default:
      return baseValue;
  }
}

int GetScaledValueInt(float baseValue, int scalingLevel, ScalingPreset preset, float increasePerLevel) {
  return RoundHalfEven(GetScaledValue(baseValue, scalingLevel, preset, increasePerLevel));
}

}  // namespace ScalingUtils

template <class Number>
Number LevelScalable<Number>::FinalValue(int scalingLevel) const {
  if (_scalingPreset == ScalingPreset::Custom) {
    size_t level = static_cast<size_t>(std::max(0, scalingLevel));
    return _customValues.empty() ? 0 : _customValues[std::min(level, _customValues.size() - 1)];
  }
  float base = static_cast<float>(_baseValue);
  if constexpr (std::is_integral_v<Number>)
    return ScalingUtils::GetScaledValueInt(base, scalingLevel, _scalingPreset, _increasePerLevel);
  else
    return ScalingUtils::GetScaledValue(base, scalingLevel, _scalingPreset, _increasePerLevel);
}
template class LevelScalable<float>;
template class LevelScalable<int>;

float SelectableScalingVariableBase::GetAttributeScaling(const ICombatEffectsApplierContext* context,
                                                         const AttributesSnapshot* snapshot) const {
  if (!context || !snapshot) return 1;
  if (_scalesWithCasterAttribute && context->ScalingSchools().empty()) {
    engine::Log::Warning("No schools found for " + engine::ReadableName(typeid(*context)) +
                         " when calculating attribute scaling.");
    return 1;
  }
  float factor =
      _scalesWithCasterAttribute ? CasterAttributeScaling(*context, *snapshot) : PowerScaling(*context);
  if (_scalesWithStatusApplyIncrease)
    factor *= (*snapshot)[AttributeType::ElementalStatusApplyMultiplier] / 100;
  return factor;
}

float SelectableScalingVariableBase::CasterAttributeScaling(const ICombatEffectsApplierContext& context,
                                                            const AttributesSnapshot& snapshot) const {
  auto schools = context.ScalingSchools();
  if (schools.size() == 1 && schools.front() == School::None)
    return snapshot[AttributeType::PhysicalDamage] / 100;

  float schoolBonus = 1, magic = _scalesOnlyWithSchoolBonus ? 1 : snapshot[AttributeType::MagicDamage] / 100;
  if (!_preventScalingWithSchoolBonus)
    for (School school : schools) schoolBonus += GetSchoolDamageBonus(school, snapshot) / 100;
  return schoolBonus * magic;
}

float SelectableScalingVariableBase::PowerScaling(const ICombatEffectsApplierContext& context) const {
  float power = 1;
  if (auto caster = context.Caster(); caster && _scalesOnCasterOverallPower) {
    const auto& attributes = caster->Attributes;
    power = (attributes.GetAttributeWithFlatAndPercentBonuses(AttributeType::PhysicalDamage) +
             attributes.GetAttributeWithFlatAndPercentBonuses(AttributeType::MagicDamage)) /
            200;
  }
  if (_scalesOnEnemyLevelOfSubArea) power = FightRules::GetScaledEnemyHp(power, FightRules::EnemiesLevel());
  return power;
}

template <class Number>
Number SelectableScaling<Number>::Scaled(const EffectsOriginExtraData& origin) const {
  auto context = origin.OriginalApplierContext();
  return Scaled(context ? context->ScalingLevel() : 0, context.get(),
                origin.AttributesSnapshot ? &*origin.AttributesSnapshot : nullptr);
}

template <class Number>
Number SelectableScaling<Number>::Scaled(const ICombatEffectsApplierContext* context) const {
  return Scaled(context ? context->ScalingLevel() : 0, context);
}

template <class Number>
Number SelectableScaling<Number>::Scaled(int level, const ICombatEffectsApplierContext* context) const {
  auto caster = context ? context->Caster() : nullptr;
  if (!caster) return Scaled(level, context, nullptr);
  auto snapshot = caster->Attributes.GetSnapshot();
  return Scaled(level, context, &snapshot);
}

template <class Number>
Number SelectableScaling<Number>::Scaled(int level, const ICombatEffectsApplierContext* context,
                                         const AttributesSnapshot* snapshot) const {
  return FinalValue(level, context, GetAttributeScaling(context, snapshot));
}
template class SelectableScaling<float>;
template class SelectableScaling<int>;

float SelectableScalingFloat::FinalValue(int level, const ICombatEffectsApplierContext*, float factor) const {
  switch (ScalingType) {
    case ScalingType::None:
      return _value * factor;
    case ScalingType::ScalingLevel:
      return _levelScaledValue.FinalValue(level) * factor;
    default:
      throw ArgumentOutOfRange("ScalingType", ScalingType);
  }
}

int SelectableScalingInt::FinalValue(int level, const ICombatEffectsApplierContext* context,
                                     float factor) const {
  return RoundHalfEven(static_cast<float>(RawValue(level, context)) * factor);
}

int SelectableScalingInt::RawValue(int level, const ICombatEffectsApplierContext* context) const {
  switch (ScalingType) {
    case ScalingType::None:
      return _value;
    case ScalingType::ScalingLevel:
      return _levelScaledValue.FinalValue(level);
    case ScalingType::EnemyVerySmall:  // content knows the two smallest the other way round
      return ENEMY_SMALL_DAMAGE;
    case ScalingType::EnemySmall:
      return ENEMY_VERY_SMALL_DAMAGE;
    case ScalingType::EnemyMedium:
      return ENEMY_MEDIUM_DAMAGE;
    case ScalingType::EnemyLarge:
      return ENEMY_LARGE_DAMAGE;
    case ScalingType::EnemyHuge:
      return ENEMY_HUGE_DAMAGE;
    case ScalingType::EnemyGigantic:
      return ENEMY_GIGANTIC_DAMAGE;
    case ScalingType::CasterStatusStacks:
      return ValueOfStacks(context);
  }
  throw ArgumentOutOfRange("ScalingType", ScalingType);
}

int SelectableScalingInt::ValueOfStacks(const ICombatEffectsApplierContext* context) const {
  auto caster = context ? context->Caster() : nullptr;
  int stacks = StacksOn(caster, *_statusToScaleOn->GetStatus(caster));
  if (auto* step = _statusStacksValues.TryGetValueForRange(stacks)) return step->Value();
  engine::Log::Error(fmt::format("No value for {} stacks of {}", stacks, _statusToScaleOn->Id()));
  return 0;
}

}  // namespace game
