#pragma once

#include <functional>
#include <map>
#include <string>
#include <vector>

#include "engine/component.h"
#include "engine/event.h"
#include "engine/input/input_action.h"
#include "game/core/engine_types.h"
#include "game/ui/controls/controller_glyphs.h"
#include "game/ui/framework/inputs_hold.h"

namespace game {

class IPlayerActions;
class IPlayerStick;

// Every input of the player goes through it, from keys, gamepads and the controls on the screen: to the
// character, as far as cutscenes, dialogs and rooms permit, and to the open screen's shortcuts.
class PlayerInputsManager : public engine::Component {
 public:
  AUTHORED(engine::Component, _defaultControllerGlyphs, _gamepadGlyphsMaps, _characterControlsInputsMap,
           _uiControlsInputsMap, _move, _useMainAction, _useCharacterSkill, _useBiElemSkill, _interact,
           _submit, _back)
  using Action = std::function<void()>;

  // Permissions. Whoever wants the character to do less has an InputsHold.
  bool CanMove() const { return _forbidden.Move == 0; }
  bool CanUseMainAction() const { return _forbidden.MainAction == 0; }
  bool CanUseCharacterSkill() const { return _forbidden.CharacterSkill == 0; }
  bool CanUseInteract() const { return _forbidden.Interact == 0; }
  void ChangeInputsHold(const CharacterActions& before, const CharacterActions& now);
  Routine RestUiInputs(float seconds);  // of game time
  void SetCharacterActionsActive(bool active);

  // Where the player wants to go, and where an attack goes.
  Vec2 MovementInput() const;  // zero while the character may not walk, whatever is held
  bool HearsMovement() const;
  Vec2 AimDirectionOrCurrentDirection() const;
  bool IsAimingMainSkill() const;
  Vec2 MainSkillAimDirection() const;
  bool IsMainActionPointerHeld() const { return _isMainActionPointerHeld; }
  bool IsPressingMainActionButton() const { return _isPressingMainActionButton; }

  // Ends whatever a finger, a key or a button does at the moment.
  void CancelActionButtonsUsage();
  void CancelMainActionInput();

  // The character and the sticks tell when they come and go. The ring under the thumb that steers outlasts
  // the screen that shows it.
  Ref<IPlayerActions> Player;
  Ref<IPlayerStick> CurrentJoystick;
  struct {
    int Touch = 0;
    Vec2 Middle;  // in pixels
  } StickRing;
  void RegisterSkillAimJoystick(const Ref<IPlayerStick>& joystick);
  void UnregisterSkillAimJoystick(const Ref<IPlayerStick>& joystick);

  // The main button on the screen: it casts as long as it is held, or aims by hand. Positions are pixels.
  bool TakesMainActionPointer() const;
  bool BeginMainActionPointer(Vec2 screenPosition);  // false when it doesn't take this finger
  void UpdateMainActionPointer(Vec2 screenPosition);
  void EndMainActionPointer(Vec2 screenPosition);

  // The other controls on the screen, which work without a permission.
  void OnUseCharacterSkill();
  void OnUseBiElemSkill();
  void OnUseInteract();

  // Set by the dialog that waits for them.
  Action OnSubmitCallback, OnInteractCallback;
  Ref<engine::InputAction> CurrentCutsceneAllowedShortcut;  // works whatever the interface hears

  void UseUpPresses();  // what was pressed in this frame is answered, and means nothing else

  // Shortcuts of a screen, by its name; those without a name work on every screen, and come first. The last
  // one registered for an action counts, and hears all its phases. Without an action there is none.
  using Shortcut = engine::Handler<const engine::InputContext&>;
  void RegisterControllerUiAction(const std::string& screenName, const Ref<engine::InputAction>& action,
                                  Shortcut shortcut);
  void UnregisterControllerUiAction(const std::string& screenName, const Ref<engine::InputAction>& action,
                                    const Shortcut& shortcut);

  // What the player holds in hands.
  engine::SafeAction<const std::string&> OnControlsChangedEvent;  // with the name of the scheme
  static const std::string& CurrentControlScheme();
  static bool IsUsingGamepad();
  const LuiControllerGlyphsMap* GetCurrentGamepadGlyphs() const;
  Ref<engine::Sprite> GetGlyphForAction(const Ref<engine::InputAction>& action) const;  // empty without one

  void OnCreated() override;
  void OnUpdate() override;
  void OnPhysicsStep() override;
  void OnDisabled() override { CancelMainActionInput(); }

 private:
  Ref<LuiControllerGlyphsMap> _defaultControllerGlyphs;
  std::vector<LuiGamepadGlyphsMap> _gamepadGlyphsMaps;
  Ref<engine::InputActionMap> _characterControlsInputsMap, _uiControlsInputsMap;
  Ref<engine::InputAction> _move, _useMainAction, _useCharacterSkill, _useBiElemSkill, _interact, _submit,
      _back;

  Ref<IPlayerStick> _skillAimJoystick;
  struct {
    int Move = 0, MainAction = 0, CharacterSkill = 0, Interact = 0;
  } _forbidden;  // by so many
  bool _isManualAiming = false;
  bool _hasCastDuringManualAim = false;
  bool _isMainActionPointerHeld = false;
  bool _isPressingMainActionButton = false;
  uint64_t _actedInFrame = 0;  // a press of the interface was answered then
  std::map<std::pair<std::string, engine::ObjectId>, Shortcut> _registeredControllerUiActions;

  bool ValidateMainActionPointer();
  void TryCastManualAim();
  void PressMainAction();

  void HearMainAction(const engine::InputContext& context);
  void HearCharacterSkill(const engine::InputContext& context);
  void HearBiElemSkill(const engine::InputContext& context);
  void HearInteract(const engine::InputContext& context);
  void HearSubmit(const engine::InputContext& context);
  void HearBack(const engine::InputContext& context);
  void TriggerRegisteredUiAction(const engine::InputContext& context);
  void HearFocusLost();
  void HearPause(bool isPaused);
  void HearScheme(const std::string& scheme) { OnControlsChangedEvent.Invoke(scheme); }
};

}  // namespace game
