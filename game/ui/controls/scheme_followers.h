#pragma once

#include <string>
#include <vector>

#include "engine/text/localized_text.h"
#include "engine/ui/controls.h"
#include "engine/ui/label.h"
#include "game/core/engine_types.h"
#include "game/ui/controls/controller_glyphs.h"
#include "game/ui/framework/inputs_hold.h"

// What looks or reads differently with keys, fingers and gamepads.

namespace game {

// Follows what the player holds in hands for as long as it is enabled.
class SchemeFollower : public engine::Component {
 public:
  AUTHORED(engine::Component)
  void OnEnabled() override;
  void OnDisabled() override;

 protected:
  virtual void UpdateControlScheme(const std::string& currentControlScheme) = 0;

 private:
  void Hear(const std::string& scheme) { UpdateControlScheme(scheme); }
};

// One text for each way to play.
class ControllerLocalizedString : public SchemeFollower {
 public:
  struct Entry {
    AUTHORED(engine::None, ControlSchemes, LocalizedString)
    std::vector<LuiControlScheme> ControlSchemes;
    engine::LocalizedText LocalizedString;
  };
  AUTHORED(SchemeFollower, _text, _localizedStrings)

  void OnEnabled() override;
  void OnDisabled() override;

 protected:
  void UpdateControlScheme(const std::string& currentControlScheme) override;

 private:
  Ref<engine::Label> _text;
  std::vector<Entry> _localizedStrings;
  engine::LocalizedText _currentLocalizedString;
  void SetText() { _text->Text = _currentLocalizedString.Text(); }
};

// Objects that are there for some ways to play only. The last entry that lists an object decides.
class ControllerLocalizedGameobject : public SchemeFollower {
 public:
  struct Entry {
    AUTHORED(engine::None, ControlSchemes, Objects)
    std::vector<LuiControlScheme> ControlSchemes;
    std::vector<Ref<engine::SceneObject>> Objects;
  };
  AUTHORED(SchemeFollower, _entries)

 protected:
  void UpdateControlScheme(const std::string& currentControlScheme) override;

 private:
  std::vector<Entry> _entries;
};

// The picture of an action's button. Its object is there on a gamepad only, and so it listens all its life.
class LuiControllerGlyphDisplay : public engine::Component {
 public:
  AUTHORED(engine::Component, _action)
  void OnCreated() override;
  void OnEnabled() override;

 private:
  Ref<engine::InputAction> _action;
  void UpdateState(const std::string& currentControlScheme);
};

// A frame around something that is selected on a gamepad and is no LuiButton.
class LuiSelectableUiElement : public SchemeFollower, public engine::SelectListener {
 public:
  AUTHORED(SchemeFollower, _selectionGraphics)
  void OnSelect() override;
  void OnDeselect() override;

 protected:
  void UpdateControlScheme(const std::string& currentControlScheme) override;

 private:
  Ref<engine::SceneObject> _selectionGraphics;
};

// Lets a gamepad's stick move the scroll bar on its object.
class LuiControllerScrollBarHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, _scrollAction, _scrollSpeed)
  void OnUpdate() override;

 private:
  Ref<engine::InputAction> _scrollAction;
  float _scrollSpeed = 1.5f;  // whole lengths a second
};

// Waits for the control that the player wants for an action. An action that had it gets the old one in
// exchange. Escape, a touch, a click and the gamepad's end leave everything as it was.
class LuiRebindButton : public engine::Component {
 public:
  AUTHORED(engine::Component, _controllerGlyph, _action, _controlScheme, _request)
  OPERATIONS(engine::Component, RebindButton)

  void RebindButton();

  void OnCreated() override;
  void OnUpdate() override;
  void OnDisabled() override { CancelRebinding(); }

 private:
  Ref<engine::Image> _controllerGlyph;
  Ref<engine::InputAction> _action;
  std::string _controlScheme = engine::control_scheme::Gamepad;
  Ref<engine::SceneObject> _request;  // stands in place of the glyph meanwhile; may be missing

  InputsHold _inputs;
  bool _isRebinding = false;
  uint64_t _begunInFrame = 0;
  size_t _binding = 0;  // of the action
  engine::Control _previousBinding;

  void RebindCompleted();
  void CancelRebinding();
  void End();
  void ShowRequest(bool isShown);
  void UpdateControllerGlyph();
};

}  // namespace game
