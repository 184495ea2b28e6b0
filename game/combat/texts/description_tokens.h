#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "engine/component.h"
#include "engine/text/localized_text.h"
#include "game/core/texts/describable.h"
#include "game/core/texts/localization_manager.h"

namespace game {

enum class School;

// A kind of field that tokens can show as a number. Beside float and int, whoever defines such a kind says so
// next to it:
//
//   const DescribedNumber<SelectableScalingInt> describedInt([](const auto& number, const auto* context) {
//   ... });
class DescribedNumbers {
 public:
  using Context = const ICombatEffectsApplierContext*;
  // Nothing when the object has no such field of any kind that is known.
  static std::optional<float> Read(const engine::AuthoredObject& object, std::string_view field,
                                   Context context);

 protected:
  using Reader =
      std::function<std::optional<float>(const engine::AuthoredObject&, std::string_view, Context)>;
  static std::vector<Reader>& Readers();
};

template <class T>
class DescribedNumber : DescribedNumbers {
 public:
  explicit DescribedNumber(float (*read)(const T& number, Context context)) {
    Readers().push_back(
        [read](const engine::AuthoredObject& object, std::string_view field, Context context) {
          const T* number = object.Field<T>(field);
          return number ? std::optional(read(*number, context)) : std::nullopt;
        });
  }
};

class ADescriptionTokenGenerator : public engine::Component, public IDescriptionToken {
 public:
  AUTHORED(engine::Component, tokenName)
  const std::string& TokenName() const override { return tokenName; }

 private:
  std::string tokenName;
};

// A text for each level of whoever shows it.
class StringDescriptionTokenGenerator : public ADescriptionTokenGenerator {
 public:
  AUTHORED(ADescriptionTokenGenerator, values)
  std::string GetValue(const ICombatEffectsApplierContext* context) const override;
  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override {
    if (values.empty()) tell("the token has no text");
  }

 private:
  std::vector<engine::LocalizedText> values;
};

enum class FieldOperationType { None = 0, Multiply = 1, Add = 2, MultiplicativeStatModifier = 3 };

// Shows a field of another component on the same object, so that a description never tells another number
// than the game uses.
class FieldDescriptionTokenGenerator : public ADescriptionTokenGenerator {
 public:
  AUTHORED(ADescriptionTokenGenerator, field, interval, operationType, operationValue, Format,
           addPercentageSign, roundsValueToInt, school)

  DescriptionTextFormat Format = DescriptionTextFormat::White;
  std::string GetValue(const ICombatEffectsApplierContext* context) const override;
  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override;

 private:
  std::string field;     // "DamageEffect.Amount", or "DamageEffect#2.Amount" of the second one
  std::string interval;  // the field with the seconds between two times: then it tells the amount a second
  FieldOperationType operationType = FieldOperationType::None;
  float operationValue = 0;
  bool addPercentageSign = false, roundsValueToInt = true;
  School school{};  // for SchoolDamage

  std::string PlainValue(const ICombatEffectsApplierContext* context) const;
  float NumberIn(const std::string& path, const ICombatEffectsApplierContext* context) const;
  const FieldDescriptionTokenGenerator& SecondaryToken() const;  // tells what is added to this one's damage
  std::string Shown(float value) const;
};

}  // namespace game
