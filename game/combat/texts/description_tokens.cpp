#include "game/combat/texts/description_tokens.h"

#include <algorithm>

#include "engine/errors.h"
#include "engine/number_text.h"
#include "engine/rounding.h"
#include "engine/template.h"
#include "game/combat/effects/applier_context.h"
#include "game/combat/texts/description_utils.h"
#include "game/core/constants.h"
#include "game/core/managers.h"
#include "game/core/terms/color_themes.h"
#include "game/core/texts/string_extensions.h"

namespace game {

using namespace engine;

REGISTER_TYPE(StringDescriptionTokenGenerator);
REGISTER_TYPE(FieldDescriptionTokenGenerator);

namespace {

const DescribedNumber<float> describedFloat([](const float& number, auto) { return number; });
const DescribedNumber<int> describedInt([](const int& number, auto) { return static_cast<float>(number); });

// "DamageEffect#2.Amount"
struct FieldPath {
  std::string component, field;
  int index = 1;

  explicit FieldPath(const std::string& path) {
    size_t point = std::min(path.find('.'), path.size());
    component = path.substr(0, point);
    field = path.substr(std::min(point + 1, path.size()));
    if (size_t mark = component.find('#'); mark != component.npos) {
      index = std::atoi(component.c_str() + mark + 1);
      component.resize(mark);
    }
  }
  const AuthoredObject& In(const SceneObject& object) const {
    int left = index;
    for (const auto& found : object.Components())
      if (found->TypeName() == component && --left == 0) return *found;
    throw ArgumentOutOfRange("field", component, "names no component");
  }
};

}  // namespace

std::vector<DescribedNumbers::Reader>& DescribedNumbers::Readers() {
  static std::vector<Reader> readers;
  return readers;
}

std::optional<float> DescribedNumbers::Read(const AuthoredObject& object, std::string_view field,
                                            Context context) {
  for (const auto& read : Readers())
    if (auto number = read(object, field, context)) return number;
  return {};
}

std::string StringDescriptionTokenGenerator::GetValue(const ICombatEffectsApplierContext* context) const {
  if (values.empty()) throw OperationInvalid("the token " + TokenName() + " has no text");
  int level = context ? context->ScalingLevel() : 0;
  return values[std::clamp<int>(level, 0, static_cast<int>(values.size()) - 1)].Text();
}

std::string FieldDescriptionTokenGenerator::PlainValue(const ICombatEffectsApplierContext* context) const {
  FieldPath path(field);
  if (const auto* text = path.In(Owner()).Field<std::string>(path.field)) return *text;
  float number = NumberIn(field, context);
  return Shown(interval.empty() ? number : number / NumberIn(interval, context));
}
float FieldDescriptionTokenGenerator::NumberIn(const std::string& path,
                                               const ICombatEffectsApplierContext* context) const {
  FieldPath found(path);
  if (auto number = DescribedNumbers::Read(found.In(Owner()), found.field, context)) return *number;
  throw ArgumentOutOfRange("field", path, "names no number or text");
}

void FieldDescriptionTokenGenerator::FindMistakes(const FunctionRef<const std::string&>& tell) const {
  try {
    if (Format != DescriptionTextFormat::SchoolDamage) PlainValue(nullptr);
    if (Format == DescriptionTextFormat::AdditionalDamage) SecondaryToken();
  } catch (const std::exception& error) {
    tell(error.what());
  }
}

std::string FieldDescriptionTokenGenerator::Shown(float value) const {
  switch (operationType) {
    case FieldOperationType::None:
      break;
    case FieldOperationType::Multiply:
      value *= operationValue;
      break;
    case FieldOperationType::Add:
      value += operationValue;
      break;
    case FieldOperationType::MultiplicativeStatModifier:
      value = (value - 1) * 100;
      break;
  }
  return roundsValueToInt ? std::to_string(RoundHalfEven(value)) : ShortText(value, 2);
}

const FieldDescriptionTokenGenerator& FieldDescriptionTokenGenerator::SecondaryToken() const {
  for (const auto& component : Owner().Components()) {
    auto* other = dynamic_cast<const FieldDescriptionTokenGenerator*>(component.get());
    if (other && other->Format == DescriptionTextFormat::AdditionalDamageSecondaryToken) return *other;
  }
  throw OperationInvalid("the token " + TokenName() + " lacks the one for its additional damage");
}

std::string FieldDescriptionTokenGenerator::GetValue(const ICombatEffectsApplierContext* context) const {
  using DescriptionUtils::UseTextColor;
  using enum TextColorsType;
  auto nameOf = [](DescriptionTextFormat format) {
    return Managers::Localization->GetDamageTypeDescriptionLocalizedName(format);
  };
  auto value = [&] { return PlainValue(context) + (addPercentageSign ? "%" : ""); };

  switch (Format) {
    case DescriptionTextFormat::White:
      return UseTextColor(value(), PrimaryWhite);
    case DescriptionTextFormat::Gold:
      return UseTextColor(value(), AccentGold);
    case DescriptionTextFormat::DurationScalable:
      return UseTextColor("<sprite index=16>" + value(), PrimaryWhite);
    case DescriptionTextFormat::None:
    case DescriptionTextFormat::AdditionalDamageSecondaryToken:
      return value();
    case DescriptionTextFormat::PhysicalDamage:
      return UseTextColor("<sprite index=4>" + value() + " " + nameOf(Format), AccentGold);
    case DescriptionTextFormat::ElementalDamage:
      return UseTextColor("<sprite index=3>" + value() + " " + nameOf(Format), AccentGold);
    case DescriptionTextFormat::AdditionalDamage:
      return UseTextColor("<sprite index=3>" + value() + " " +
                              nameOf(DescriptionTextFormat::ElementalDamage) + " +" +
                              SecondaryToken().GetValue(context) + "% " + nameOf(Format),
                          AccentGold);
    case DescriptionTextFormat::SchoolDamage:
      return Colored(Managers::Localization->GetSchoolLocalizedName(school) + " " + nameOf(Format),
                     Constants::ColorThemes().ThemeOf(school).PrimaryLight);
  }
  throw ArgumentOutOfRange("Format", Format);
}

}  // namespace game
