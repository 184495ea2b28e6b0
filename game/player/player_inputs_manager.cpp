#include "game/player/player_inputs_manager.h"

#include <algorithm>

#include "engine/input/input.h"
#include "engine/template.h"
#include "engine/world.h"
#include "game/core/managers.h"
#include "game/player/hud/on_screen_stick.h"
#include "game/player/player_actions.h"
#include "game/player/player_manager.h"
#include "game/ui/framework/global_ui_manager.h"
#include "game/ui/framework/lui_views_controller.h"

namespace game {

using namespace engine;

REGISTER_TYPE(PlayerInputsManager);

namespace {
bool IsZero(Vec2 direction) { return direction.SquaredLength() < 1e-5f * 1e-5f; }
bool IsAutoAimEnabled() { return Managers::Player->AutoAimEnabled; }
}  // namespace

void PlayerInputsManager::OnCreated() {
  Managers::PlayerInputs = this;
  using Listener = void (PlayerInputsManager::*)(const InputContext&);
  const std::pair<Ref<InputAction>, Listener> listeners[] = {
      {_useMainAction, &PlayerInputsManager::HearMainAction},
      {_useCharacterSkill, &PlayerInputsManager::HearCharacterSkill},
      {_useBiElemSkill, &PlayerInputsManager::HearBiElemSkill},
      {_interact, &PlayerInputsManager::HearInteract},
      {_submit, &PlayerInputsManager::HearSubmit},
      {_back, &PlayerInputsManager::HearBack},
  };
  for (auto& [action, listener] : listeners)
    if (action) action->Changed += {this, listener};
  if (_uiControlsInputsMap)
    for (auto& action : _uiControlsInputsMap->Actions)
      action->Changed += {this, &PlayerInputsManager::TriggerRegisteredUiAction};

  auto& world = World::Current();
  world.FocusLost += {this, &PlayerInputsManager::HearFocusLost};
  world.Paused += {this, &PlayerInputsManager::HearPause};
  if (Input::Exists()) Input::Current().SchemeChanged += {this, &PlayerInputsManager::HearScheme};
}

// Whatever ended a blow or forbade it: what is still held strikes again as soon as it may.
void PlayerInputsManager::OnUpdate() {
  if (ValidateMainActionPointer()) TryCastManualAim();
  bool isHeld = _isMainActionPointerHeld ? !_isManualAiming : _useMainAction && _useMainAction->IsHeld();
  if (isHeld && CanUseMainAction() && !_isPressingMainActionButton) PressMainAction();
}

void PlayerInputsManager::OnPhysicsStep() {
  if (Vec2 direction = MovementInput(); Player && !IsZero(direction)) Player->MoveInDirection(direction);
}

// Keys and fingers are let go by the input itself; what they hold on the screen is not.
void PlayerInputsManager::HearFocusLost() { CancelActionButtonsUsage(); }
void PlayerInputsManager::HearPause(bool isPaused) {
  if (isPaused) CancelActionButtonsUsage();
}

// Permissions.

void PlayerInputsManager::ChangeInputsHold(const CharacterActions& before, const CharacterActions& now) {
  _forbidden.Move += before.Move - now.Move;
  _forbidden.MainAction += before.MainAction - now.MainAction;
  _forbidden.CharacterSkill += before.CharacterSkill - now.CharacterSkill;
  _forbidden.Interact += before.Interact - now.Interact;
  if (!CanUseMainAction()) _isPressingMainActionButton = false;
}

// A screen that opens meanwhile may stop game time, and has to be heard all the same.
Routine PlayerInputsManager::RestUiInputs(float seconds) {
  constexpr double Patience = 0.5;
  InputsHold rest(UiInputsState::NoInputs);
  co_await UntilOrRealSeconds([end = GameClock.now + seconds] { return GameClock.now >= end; },
                              seconds + Patience);
}

void PlayerInputsManager::SetCharacterActionsActive(bool active) {
  if (_characterControlsInputsMap) _characterControlsInputsMap->SetEnabled(active);
}

void PlayerInputsManager::CancelActionButtonsUsage() {
  if (CurrentJoystick) CurrentJoystick->CancelUsage(true);
  CancelMainActionInput();
}

void PlayerInputsManager::CancelMainActionInput() {
  bool wasAiming = std::exchange(_isManualAiming, false);
  _hasCastDuringManualAim = _isMainActionPointerHeld = _isPressingMainActionButton = false;
  if (wasAiming && _skillAimJoystick) _skillAimJoystick->EndAim();
}

// Aiming.

bool PlayerInputsManager::HearsMovement() const {
  return CanMove() && (!_characterControlsInputsMap || _characterControlsInputsMap->IsEnabled());
}
Vec2 PlayerInputsManager::MovementInput() const {
  if (!HearsMovement()) return {};
  Vec2 thumb = CurrentJoystick ? CurrentJoystick->Direction() : Vec2();
  return IsZero(thumb) && _move ? _move->Vector() : thumb;
}

Vec2 PlayerInputsManager::AimDirectionOrCurrentDirection() const {
  Vec2 direction = MovementInput();
  return IsZero(direction) && Player ? Player->CurrentDirection() : direction;
}
bool PlayerInputsManager::IsAimingMainSkill() const {
  return _isManualAiming && _skillAimJoystick && !IsZero(_skillAimJoystick->Direction());
}
Vec2 PlayerInputsManager::MainSkillAimDirection() const {
  return IsAimingMainSkill() ? _skillAimJoystick->Direction() : AimDirectionOrCurrentDirection();
}

void PlayerInputsManager::RegisterSkillAimJoystick(const Ref<IPlayerStick>& joystick) {
  CancelMainActionInput();
  _skillAimJoystick = joystick;
  if (joystick) joystick->EndAim();
}
void PlayerInputsManager::UnregisterSkillAimJoystick(const Ref<IPlayerStick>& joystick) {
  if (_skillAimJoystick != joystick) return;
  CancelMainActionInput();
  _skillAimJoystick = nullptr;
}

bool PlayerInputsManager::TakesMainActionPointer() const {
  return CanMove() && IsActiveAndEnabled() && !_isMainActionPointerHeld;
}

bool PlayerInputsManager::BeginMainActionPointer(Vec2 screenPosition) {
  if (!TakesMainActionPointer()) return false;
  _isMainActionPointerHeld = true;
  _hasCastDuringManualAim = _isPressingMainActionButton = false;
  _isManualAiming = !IsAutoAimEnabled() && _skillAimJoystick;
  if (_isManualAiming) {
    _skillAimJoystick->BeginAim(screenPosition);
    TryCastManualAim();
  } else {
    PressMainAction();
  }
  return _isMainActionPointerHeld;
}

void PlayerInputsManager::PressMainAction() {
  _isPressingMainActionButton = true;
  if (Player) Player->UseCurrentSkill(MovementInput());
}

// The player may choose the other way to aim while the button is down.
bool PlayerInputsManager::ValidateMainActionPointer() {
  if (!_isMainActionPointerHeld) return false;
  bool isSameStyle = _isManualAiming == (!IsAutoAimEnabled() && _skillAimJoystick);
  if (CanMove() && IsActiveAndEnabled() && isSameStyle) return true;
  CancelMainActionInput();
  return false;
}

void PlayerInputsManager::TryCastManualAim() {
  if (Player && IsAimingMainSkill() && Player->TryUseCurrentSkill(_skillAimJoystick->Direction()) &&
      _isManualAiming)
    _hasCastDuringManualAim = true;
}

void PlayerInputsManager::UpdateMainActionPointer(Vec2 screenPosition) {
  if (!ValidateMainActionPointer() || !_isManualAiming) return;
  _skillAimJoystick->UpdateAim(screenPosition);
  TryCastManualAim();
}

// Who aimed and could not cast yet, casts when letting go.
void PlayerInputsManager::EndMainActionPointer(Vec2 screenPosition) {
  if (!ValidateMainActionPointer()) return;
  if (_isManualAiming) _skillAimJoystick->UpdateAim(screenPosition);
  if (!_isManualAiming || _hasCastDuringManualAim || !Player) return CancelMainActionInput();
  Vec2 direction = MainSkillAimDirection();
  auto targetingType = Player->TargetingType();  // as long as it still aims
  CancelMainActionInput();
  Player->UseCurrentSkill(direction, targetingType);
}

void PlayerInputsManager::OnUseCharacterSkill() {
  if (Player) Player->UseCharacterSkill(AimDirectionOrCurrentDirection());
}
void PlayerInputsManager::OnUseBiElemSkill() {
  if (Player) Player->UseBiElemSkill(AimDirectionOrCurrentDirection());
}
void PlayerInputsManager::OnUseInteract() {
  if (Player) Player->UseInteract();
}

// Actions.

void PlayerInputsManager::HearMainAction(const InputContext& context) {
  if (CanUseMainAction() && context.Phase == InputPhase::Started) PressMainAction();
  if (context.Phase == InputPhase::Canceled) _isPressingMainActionButton = false;
}

void PlayerInputsManager::HearCharacterSkill(const InputContext& context) {
  if (CanUseCharacterSkill() && context.Phase == InputPhase::Performed) OnUseCharacterSkill();
}
void PlayerInputsManager::HearBiElemSkill(const InputContext& context) {
  if (CanUseMainAction() && context.Phase == InputPhase::Performed) OnUseBiElemSkill();
}
void PlayerInputsManager::HearInteract(const InputContext& context) {
  if (!CanUseInteract() || context.Phase != InputPhase::Performed) return;
  auto screen = [] { return Managers::GlobalUi->CurrentScreenName(); };
  std::string before = screen();
  OnUseInteract();
  if (auto callback = OnInteractCallback) callback();
  if (screen() != before) _actedInFrame = GameClock.frame;  // the menu that it opened hears the next press
}
void PlayerInputsManager::UseUpPresses() { _actedInFrame = GameClock.frame; }

void PlayerInputsManager::HearSubmit(const InputContext& context) {
  if (context.Phase != InputPhase::Performed) return;
  if (auto callback = OnSubmitCallback) callback();
}

void PlayerInputsManager::HearBack(const InputContext& context) {
  auto& ui = Managers::GlobalUi;
  if (context.Phase != InputPhase::Performed || !ui) return;
  // Who is to walk may have looked into a menu first.
  bool isToWalk = ui->CurrentUiInputsState == UiInputsState::Tutorial && CanMove();
  if (ui->CurrentUiInputsState != UiInputsState::Base && !(isToWalk && ui->IsMenuOpen())) return;
  if (_actedInFrame != GameClock.frame && ui->CloseCurrentScreen()) _actedInFrame = GameClock.frame;
}

// Shortcuts.

void PlayerInputsManager::RegisterControllerUiAction(const std::string& screenName,
                                                     const Ref<InputAction>& action, Shortcut shortcut) {
  if (action) _registeredControllerUiActions.insert_or_assign({screenName, action.Id()}, std::move(shortcut));
}

void PlayerInputsManager::UnregisterControllerUiAction(const std::string& screenName,
                                                       const Ref<InputAction>& action,
                                                       const Shortcut& shortcut) {
  auto registered = _registeredControllerUiActions.find({screenName, action.Id()});
  if (registered != _registeredControllerUiActions.end() && registered->second == shortcut)
    _registeredControllerUiActions.erase(registered);
}

// A key that closes one screen can open the next with its next press only.
void PlayerInputsManager::TriggerRegisteredUiAction(const InputContext& context) {
  auto& ui = Managers::GlobalUi;
  bool isPress = context.Phase == InputPhase::Performed;
  if (!ui) return;
  if (isPress) ui->ShowSelection();
  if (isPress && _actedInFrame == GameClock.frame) return;
  Ref<InputAction> action = &context.Action;
  if (ui->CurrentUiInputsState != UiInputsState::Base && CurrentCutsceneAllowedShortcut.Id() != action.Id())
    return;
  for (const std::string& screen : {std::string(), ui->CurrentScreenName()}) {
    auto registered = _registeredControllerUiActions.find({screen, action.Id()});
    if (registered == _registeredControllerUiActions.end() || registered->second.IsDead()) continue;
    if (isPress) _actedInFrame = GameClock.frame;
    auto shortcut = registered->second;  // it may unregister itself
    return shortcut(context);
  }
}

// Glyphs.

const std::string& PlayerInputsManager::CurrentControlScheme() { return Input::Current().Scheme(); }
bool PlayerInputsManager::IsUsingGamepad() { return CurrentControlScheme() == control_scheme::Gamepad; }

const LuiControllerGlyphsMap* PlayerInputsManager::GetCurrentGamepadGlyphs() const {
  auto devices = Input::Current().Devices();
  auto gamepad = std::ranges::find(devices, DeviceClass::Gamepad, &InputDevice::Class);
  auto type = LuiGamepadTypeUtils::GetGamepadType(gamepad == devices.end() ? nullptr : &*gamepad);
  auto own = std::ranges::find(_gamepadGlyphsMaps, type, &LuiGamepadGlyphsMap::GamepadType);
  return (own == _gamepadGlyphsMaps.end() ? _defaultControllerGlyphs : own->GlyphsMap).Get();
}

Ref<Sprite> PlayerInputsManager::GetGlyphForAction(const Ref<InputAction>& action) const {
  auto* glyphs = GetCurrentGamepadGlyphs();
  if (!glyphs || !action) return nullptr;
  for (auto& glyph : glyphs->GlyphsForAction)
    for (auto& binding : action->Bindings)
      if (binding.EffectivePath() == glyph.ControlPath) return glyph.Glyph;
  return nullptr;
}

}  // namespace game
