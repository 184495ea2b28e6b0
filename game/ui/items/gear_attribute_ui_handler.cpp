#include "game/ui/items/gear_attribute_ui_handler.h"

#include "engine/assets.h"
#include "engine/number_text.h"
#include "engine/template.h"
#include "game/core/constants.h"
#include "game/core/terms/attribute_type.h"
#include "game/core/terms/color_themes.h"
#include "game/ui/widgets/ui_utils.h"

namespace game {

using namespace engine;

REGISTER_TYPE(GearAttributeUiHandler);

namespace {
std::string ValueText(float value, bool showPercentageSign) {
  return GroupedText(value, 0) + (showPercentageSign ? "%" : "");
}
}  // namespace

void GearAttributeUiHandler::Initialize(AttributeTypeBaseEnum attribute, float currentValue,
                                        std::optional<float> preview, bool showPercentageSign,
                                        bool showAttributeName, std::optional<Color> color) {
  _attributeIcon->Sprite = Constants::UiAttributeIconWhite(attribute);
  std::string name = showAttributeName ? LocalizedNameOf(attribute) + " +" : "";
  _value->Text = name + ValueText(currentValue, showPercentageSign);
  if (color) _attributeIcon->Color = _value->Color = *color;
  ShowPreview(preview, showPercentageSign);
}

void GearAttributeUiHandler::Initialize(float currentValue, std::optional<float> preview,
                                        bool showPercentageSign) {
  _value->Text = "+" + ValueText(currentValue, showPercentageSign);
  ShowPreview(preview, showPercentageSign);
}

void GearAttributeUiHandler::InitializeAsUnknown(TextColorsType color) {
  _value->Text = "+??%";
  _attributeIcon->Color = _value->Color = Constants::ColorThemes().GetTextColor(color);
  _attributeIcon->Sprite = Assets::Current().Load<Sprite>("White_UnknownAttribute");
  UiUtils::SetShown(_previewGroup, false);
}

void GearAttributeUiHandler::ShowPreview(std::optional<float> value, bool showPercentageSign) {
  UiUtils::SetShown(_previewGroup, value.has_value());
  if (value && _preview) _preview->Text = "+" + ValueText(*value, showPercentageSign);
}

}  // namespace game
