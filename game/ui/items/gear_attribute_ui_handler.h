#pragma once

#include <optional>

#include "engine/ui/image.h"
#include "engine/ui/label.h"
#include "game/core/engine_types.h"

namespace game {

enum class AttributeTypeBaseEnum;
enum class TextColorsType;

// What a piece of gear does for one attribute, and what it would do after a change.
class GearAttributeUiHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, _attributeIcon, _value, _previewGroup, _preview)

  void Initialize(AttributeTypeBaseEnum attribute, float currentValue, std::optional<float> preview,
                  bool showPercentageSign, bool showAttributeName, std::optional<engine::Color> color = {});
  void Initialize(float currentValue, std::optional<float> preview, bool showPercentageSign);  // no icon
  void InitializeAsUnknown(TextColorsType color);
  void ToggleValueVisibility(bool isShown) { _value->Owner().SetActive(isShown); }
  Vec2 IconPosition() const { return _attributeIcon->Owner().Position(); }

 private:
  Ref<engine::Image> _attributeIcon;
  Ref<engine::Label> _value;
  Ref<engine::SceneObject> _previewGroup;  // these two may be missing
  Ref<engine::Label> _preview;

  void ShowPreview(std::optional<float> value, bool showPercentageSign);
};

}  // namespace game
