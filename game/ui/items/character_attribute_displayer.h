#pragma once

#include <string>

#include "engine/ui/image.h"
#include "engine/ui/label.h"
#include "game/core/engine_types.h"

namespace game {

struct AttributeChange;
enum class AttributeTypeBaseEnum;

// One attribute of the player's fighter, as it is now.
class CharacterAttributeDisplayer : public engine::Component {
 public:
  enum class DisplayStyle {
    FinalValue = 0,
    CharacterBaseValue = 1,    // of the character itself, with its own upgrades
    FinalValueWithDetails = 2  // and where it comes from
  };
  AUTHORED(engine::Component, _attributeToDisplay, _displayStyle, _showAttributeName, _showFxOnStatChange,
           _icon, _value, _name, _bonus)

  AttributeTypeBaseEnum Attribute() const { return _attributeToDisplay; }
  void Initialize(float finalValue);

  void OnCreated() override;
  void OnEnabled() override;
  void OnDestroyed() override;

 private:
  AttributeTypeBaseEnum _attributeToDisplay{};
  DisplayStyle _displayStyle = DisplayStyle::FinalValue;
  bool _showAttributeName = false, _showFxOnStatChange = false;
  Ref<engine::Image> _icon;
  Ref<engine::Label> _value, _name, _bonus;  // the last two may be missing
  float _shownValue = 0;

  void UpdateWithFx(const AttributeChange& change);
  std::string BaseValueText() const;
  std::string DetailsText(float shownValue) const;
};

}  // namespace game
