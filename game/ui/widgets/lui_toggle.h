#pragma once

#include "engine/animation/tween.h"
#include "engine/input/input_action.h"
#include "engine/sound/sound.h"
#include "engine/ui/controls.h"
#include "engine/ui/image.h"
#include "engine/ui/label.h"
#include "game/core/engine_types.h"
#include "game/ui/controls/scheme_followers.h"

namespace game {

// A switch whose knob slides between two sides. With the engine's toggle on its object it can be selected,
// too.
class LuiToggle : public SchemeFollower, public engine::ClickListener {
 public:
  AUTHORED(SchemeFollower, _leftIcon, _leftText, _handle, _rightIcon, _rightText, _offColor, _onColor,
           _duration, _soundOnTap, _controllerInput, _controllerGlyph)

  engine::SafeAction<bool> OnValueChanged;  // when the player changed it

  bool GetCurrentValue() const { return Toggle() ? Toggle()->IsOn : _toggleValue; }
  void InitializeToggleState(bool toggle);  // tells nobody
  void SetValue(bool value, bool animate);  // tells who listens, if it is animated

  void OnPointerClick(engine::PointerEvent& event) override;

  void OnCreated() override { Initialize(); }
  void OnEnabled() override;
  void OnDisabled() override;

 private:
  Ref<engine::Image> _leftIcon, _rightIcon;
  Ref<engine::Label> _leftText, _rightText;  // of the off and the on side; any may be missing
  Ref<engine::LayoutRect> _handle;
  engine::Color _offColor, _onColor;
  float _duration = 0.3f;
  Ref<engine::SoundEvent> _soundOnTap;
  Ref<engine::InputAction> _controllerInput;
  Ref<engine::Image> _controllerGlyph;

  bool _isInitialized = false;
  bool _toggleValue = false;
  Vec2 _handleOffPosition, _handleOnPosition;
  engine::Tween _sequence;
  std::string _screenOfShortcut;

  engine::Toggle* Toggle() const { return Find<engine::Toggle>(); }
  void Initialize();
  void ApplyVisualState(bool isOn, bool animate);
  void HearToggle(bool value) { SetValue(value, true); }
  void HearShortcut(const engine::InputContext& context);
  void UpdateControlScheme(const std::string& currentControlScheme) override;
};

}  // namespace game
