#pragma once

#include <array>
#include <map>
#include <optional>
#include <vector>

#include "engine/event.h"
#include "game/core/engine_types.h"
#include "game/fighters/attributes.h"

namespace game {

struct SerializableAttributesState;

// Whether a modifier belongs to the run, and is saved with it, or to whoever takes it back.
enum class ModifierLifetime { Permanent, Temporary };

struct AttributeChange {
  float OldValue, NewValue;                   // final values
  std::optional<float> OldAmount, NewAmount;  // of a gauge
};

// The attributes of one fighter: a base, bonuses from outside the run and modifiers from within make the
// final value; health, shield and grey health have a current amount beside it.
class FighterAttributesHandler {
 public:
  using Bonuses = std::map<AttributeTypeBaseEnum, float>;
  using Changed = engine::Handler<const AttributeChange&>;

  FighterAttributesHandler();

  void InitializeCharacterAttributes(const Attributes& character, const Bonuses& flatBonuses,
                                     const Bonuses& percentBonuses,
                                     const std::vector<OverriddenAttribute>& overridden);
  void InitializeEnemyAttributes(const Attributes& enemy, const Bonuses& ascensionBonuses, int level);

  float GetFinalValue(const AttributeType& attribute) const;
  float operator[](const AttributeType& attribute) const { return GetFinalValue(attribute); }
  float GetBaseAttribute(const AttributeType& attribute) const { return Of(attribute).Base; }
  float GetAttributesWithFlatBonuses(const AttributeType& attribute) const;
  float GetPercentageBonus(const AttributeType& attribute) const { return Of(attribute).PercentBonus; }
  float GetAttributeWithFlatAndPercentBonuses(const AttributeType& attribute) const;
  AttributesSnapshot GetSnapshot() const;

  void OverrideAttributeValue(const AttributeType& attribute, float value);
  void AddToAdditiveModifiers(const AttributeType& attribute, float value, ModifierLifetime lifetime);
  // A negative value takes back what its positive one multiplied.
  void AddToMultiplicativeModifiers(const AttributeType& attribute, float value, ModifierLifetime lifetime);

  // Gauges only; the others are left alone.
  float GetCurrentAmount(const AttributeType& attribute) const { return Of(attribute).Amount; }
  float GetCurrentAmountPercentage(const AttributeType& attribute) const;  // from 0 to 1
  void SetCurrentAmount(const AttributeType& attribute, float value);
  float UpdateCurrentAmount(const AttributeType& attribute, float delta);  // gives the new amount
  void RefreshInitialShield();

  void RestoreModifiersAndAmounts(const SerializableAttributesState& state);
  SerializableAttributesState ToSerializable() const;

  // Called once the new value is stored.
  void AddAttributeChangedCallback(const AttributeType& attribute, const Changed& callback) {
    Of(attribute).Callbacks += callback;
  }
  void RemoveAttributeChangedCallback(const AttributeType& attribute, const Changed& callback) {
    Of(attribute).Callbacks -= callback;
  }

 private:
  struct Entry {
    float Base, FlatBonus = 0, PercentBonus = 0;
    float PermanentAdditive = 0, TemporaryAdditive = 0;
    float PermanentMultiplier = 1, TemporaryMultiplier = 1;
    float Amount;
    engine::SafeAction<const AttributeChange&> Callbacks;
  };
  std::array<Entry, AttributeType::Count> _entries;

  Entry& Of(const AttributeType& attribute) { return _entries[attribute.Index()]; }
  const Entry& Of(const AttributeType& attribute) const { return _entries[attribute.Index()]; }
  static float Modified(const AttributeType& attribute, float value, float percents);
  void Start(const AttributeType& attribute, float base, float flatBonus, float percentBonus);
  void HandleAttributeUpdate(const AttributeType& attribute, float oldValue);
  void InitializeAttributeGauge(const AttributeType& attribute, float oldValue, float amount);
};

// What a school adds to the damage of whoever had these attributes, in percents.
float GetSchoolDamageBonus(School school, const AttributesSnapshot& attributes);

}  // namespace game
