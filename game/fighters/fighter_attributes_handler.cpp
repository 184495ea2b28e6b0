#include "game/fighters/fighter_attributes_handler.h"

#include <algorithm>
#include <cmath>

#include "engine/template.h"
#include "game/fighters/fight/fight_rules.h"
#include "game/save/run_records.h"

namespace game {

REGISTER_TYPE(Attributes);

namespace {
float ValueOr(const FighterAttributesHandler::Bonuses& bonuses, const AttributeType& attribute,
              float otherwise) {
  auto found = bonuses.find(attribute.BaseValue());
  return found == bonuses.end() ? otherwise : found->second;
}

float StartOf(const Attributes& asset, const AttributeType& attribute) {
  const float* value = asset.FixedAttributes.Find(attribute.BaseValue());
  return value ? *value : attribute.DefaultValue;
}
}  // namespace

AttributesSnapshot::AttributesSnapshot() {
  for (auto* attribute : AttributeType::All)
    (*this)[*attribute] = std::clamp(attribute->DefaultValue, attribute->Min, attribute->Max);
}

float GetSchoolDamageBonus(School school, const AttributesSnapshot& attributes) {
  auto* attribute = AttributeType::GetSchoolDamageBonusAttributeFromSchool(school);
  return attribute ? attributes[*attribute] - 100 : 0;
}

FighterAttributesHandler::FighterAttributesHandler() {
  for (auto* attribute : AttributeType::All) {
    Of(*attribute).Base = attribute->DefaultValue;
    Of(*attribute).Amount = attribute->GaugeStart(attribute->DefaultValue);
  }
}

void FighterAttributesHandler::Start(const AttributeType& attribute, float base, float flatBonus,
                                     float percentBonus) {
  Entry& entry = Of(attribute);
  entry.Base = base;
  entry.FlatBonus = flatBonus;
  entry.PercentBonus = percentBonus;
  entry.PermanentAdditive = entry.TemporaryAdditive = 0;
  entry.PermanentMultiplier = entry.TemporaryMultiplier = 1;
}

void FighterAttributesHandler::InitializeCharacterAttributes(
    const Attributes& character, const Bonuses& flatBonuses, const Bonuses& percentBonuses,
    const std::vector<OverriddenAttribute>& overridden) {
  for (auto* attribute : AttributeType::All) {
    auto imposed = std::ranges::find(overridden, attribute->BaseValue(), &OverriddenAttribute::Attribute);
    if (imposed != overridden.end())
      Start(*attribute, imposed->Value, 0, 0);
    else
      Start(*attribute, StartOf(character, *attribute), ValueOr(flatBonuses, *attribute, 0),
            ValueOr(percentBonuses, *attribute, 0));
  }
  for (auto* attribute : AttributeType::All) {
    float value = GetFinalValue(*attribute);
    InitializeAttributeGauge(*attribute, value, attribute->GaugeStart(value));
  }
  RefreshInitialShield();
}

void FighterAttributesHandler::InitializeEnemyAttributes(const Attributes& enemy,
                                                         const Bonuses& ascensionBonuses, int level) {
  for (auto* attribute : AttributeType::All)
    Start(*attribute, StartOf(enemy, *attribute), 0, ValueOr(ascensionBonuses, *attribute, 0));

  float& health = Of(AttributeType::Hp).Base;
  health = FightRules::GetScaledEnemyHp(health, level);

  // An ascension gives shields only to those who have none of their own.
  if (StartOf(enemy, AttributeType::InitialShield) > 0) Of(AttributeType::InitialShield).PercentBonus = 0;
  // The shield is a part of the health: both together stay what the health was.
  float shieldPercent = std::max(0.f, GetFinalValue(AttributeType::InitialShield));
  float shield = shieldPercent * GetFinalValue(AttributeType::Hp) / 100;
  if (shieldPercent > 0) health = (1 - shieldPercent / 100) * health;

  for (auto* attribute : AttributeType::All) {
    float value = GetFinalValue(*attribute);
    InitializeAttributeGauge(*attribute, value,
                             *attribute == AttributeType::Shield ? shield : attribute->GaugeStart(value));
  }
}

float FighterAttributesHandler::GetAttributesWithFlatBonuses(const AttributeType& attribute) const {
  return Of(attribute).Base + Of(attribute).FlatBonus;
}

float FighterAttributesHandler::GetAttributeWithFlatAndPercentBonuses(const AttributeType& attribute) const {
  return Modified(attribute, GetAttributesWithFlatBonuses(attribute), Of(attribute).PercentBonus);
}

float FighterAttributesHandler::Modified(const AttributeType& attribute, float value, float percents) {
  switch (attribute.ModificationStyle) {
    case AttributeModificationStyle::FlatAttributes:
      return value * (1 + percents / 100);
    case AttributeModificationStyle::PercentageAttributes:
      return value + percents;
  }
  throw engine::ArgumentOutOfRange("style", attribute.ModificationStyle);
}

float FighterAttributesHandler::GetFinalValue(const AttributeType& attribute) const {
  const Entry& entry = Of(attribute);
  float value = Modified(attribute, GetAttributeWithFlatAndPercentBonuses(attribute),
                         entry.PermanentAdditive + entry.TemporaryAdditive);
  return std::clamp(value * entry.TemporaryMultiplier * entry.PermanentMultiplier, attribute.Min,
                    attribute.Max);
}

AttributesSnapshot FighterAttributesHandler::GetSnapshot() const {
  AttributesSnapshot snapshot;
  for (auto* attribute : AttributeType::All) snapshot[*attribute] = GetFinalValue(*attribute);
  return snapshot;
}

void FighterAttributesHandler::OverrideAttributeValue(const AttributeType& attribute, float value) {
  float oldValue = GetFinalValue(attribute);
  Entry& entry = Of(attribute);
  entry.Base = value;
  entry.FlatBonus = entry.PercentBonus = 0;
  InitializeAttributeGauge(attribute, oldValue, attribute.GaugeStart(GetFinalValue(attribute)));
  HandleAttributeUpdate(attribute, oldValue);
}

void FighterAttributesHandler::AddToAdditiveModifiers(const AttributeType& attribute, float value,
                                                      ModifierLifetime lifetime) {
  float oldValue = GetFinalValue(attribute);
  Entry& entry = Of(attribute);
  (lifetime == ModifierLifetime::Permanent ? entry.PermanentAdditive : entry.TemporaryAdditive) += value;
  HandleAttributeUpdate(attribute, oldValue);
}

void FighterAttributesHandler::AddToMultiplicativeModifiers(const AttributeType& attribute, float value,
                                                            ModifierLifetime lifetime) {
  if (value == 0) return;
  float oldValue = GetFinalValue(attribute);
  Entry& entry = Of(attribute);
  (lifetime == ModifierLifetime::Permanent ? entry.PermanentMultiplier : entry.TemporaryMultiplier) *=
      value > 0 ? value : -1 / value;
  HandleAttributeUpdate(attribute, oldValue);
}

void FighterAttributesHandler::HandleAttributeUpdate(const AttributeType& attribute, float oldValue) {
  float newValue = GetFinalValue(attribute);
  Entry& entry = Of(attribute);
  AttributeChange change{oldValue, newValue, {}, {}};
  if (attribute.IsGauge()) {
    change.OldAmount = entry.Amount;
    // A higher maximum heals by what it grew.
    entry.Amount = std::min(entry.Amount + std::max(0.f, newValue - oldValue), newValue);
    change.NewAmount = entry.Amount;
  }
  entry.Callbacks.Invoke(change);
}

void FighterAttributesHandler::InitializeAttributeGauge(const AttributeType& attribute, float oldValue,
                                                        float amount) {
  Entry& entry = Of(attribute);
  AttributeChange change{oldValue, GetFinalValue(attribute), {}, {}};
  if (attribute.IsGauge()) {
    change.OldAmount = std::exchange(entry.Amount, amount);
    change.NewAmount = amount;
  }
  entry.Callbacks.Invoke(change);
}

float FighterAttributesHandler::GetCurrentAmountPercentage(const AttributeType& attribute) const {
  return GetCurrentAmount(attribute) / GetFinalValue(attribute);
}

void FighterAttributesHandler::SetCurrentAmount(const AttributeType& attribute, float value) {
  if (!attribute.IsGauge()) return;
  float finalValue = GetFinalValue(attribute);
  Entry& entry = Of(attribute);
  float oldAmount = std::exchange(entry.Amount, std::clamp(value, 0.f, finalValue));
  entry.Callbacks.Invoke({finalValue, finalValue, oldAmount, entry.Amount});
}

float FighterAttributesHandler::UpdateCurrentAmount(const AttributeType& attribute, float delta) {
  if (!attribute.IsGauge()) return 0;
  SetCurrentAmount(attribute, Of(attribute).Amount + delta);
  return Of(attribute).Amount;
}

void FighterAttributesHandler::RefreshInitialShield() {
  float percent = GetFinalValue(AttributeType::InitialShield);
  if (percent <= 0) return;
  float shield = percent * GetFinalValue(AttributeType::Hp) / 100;
  InitializeAttributeGauge(AttributeType::Shield, GetFinalValue(AttributeType::Shield),
                           std::max(GetCurrentAmount(AttributeType::Shield), shield));
}

void FighterAttributesHandler::RestoreModifiersAndAmounts(const SerializableAttributesState& state) {
  auto saved = [](const SerializableAttributesState::Values& values, const AttributeType& attribute) {
    const float* value = values.Find(attribute.BaseValue());
    return value && std::isfinite(*value) ? std::optional(*value) : std::nullopt;
  };
  for (auto* attribute : AttributeType::All) {
    float oldValue = GetFinalValue(*attribute);
    Of(*attribute).PermanentAdditive = saved(state.PermanentAdditiveModifiers, *attribute).value_or(0);
    Of(*attribute).PermanentMultiplier =
        saved(state.PermanentMultiplicativeModifiers, *attribute).value_or(1);
    float value = GetFinalValue(*attribute);
    auto amount = saved(state.CurrentAmounts, *attribute);
    if (!amount || *amount < 0) amount = attribute->GaugeStart(value);
    InitializeAttributeGauge(*attribute, oldValue, std::min(*amount, value));
  }
}

SerializableAttributesState FighterAttributesHandler::ToSerializable() const {
  SerializableAttributesState state;
  for (auto* attribute : AttributeType::All) {
    auto key = attribute->BaseValue();
    state.PermanentAdditiveModifiers[key] = Of(*attribute).PermanentAdditive;
    state.PermanentMultiplicativeModifiers[key] = Of(*attribute).PermanentMultiplier;
    state.CurrentAmounts[key] = Of(*attribute).Amount;
  }
  return state;
}

}  // namespace game
