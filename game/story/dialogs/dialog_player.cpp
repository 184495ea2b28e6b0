#include "game/story/dialogs/dialog_player.h"

#include <algorithm>

#include "engine/clock.h"
#include "engine/errors.h"
#include "engine/input/input.h"
#include "engine/log.h"
#include "engine/template.h"
#include "engine/world.h"
#include "game/core/managers.h"
#include "game/player/player_inputs_manager.h"
#include "game/story/cutscenes/cutscenes_manager.h"
#include "game/story/dialogs/dialogs.h"
#include "game/ui/framework/global_ui_manager.h"
#include "game/ui/framework/lui_popup.h"
#include "game/ui/widgets/lui_button.h"

namespace game {

using namespace engine;

REGISTER_TYPE(DialogPlayer);

void DialogPlayer::OnCreated() {
  if (_talkAction) _talkAction->Changed += {this, &DialogPlayer::HearTalk};
}

Routine DialogPlayer::Play(Ref<DialogSequenceConfig> sequence, bool activateInputsAfterDialog) {
  bool belongsToCutscene = !activateInputsAfterDialog;
  if (_isSpeaking && !belongsToCutscene) {
    Log::Warning("'" + sequence->AssetName() + "' is not told: somebody is still speaking");
    co_return;
  }
  while (_isSpeaking) co_await NextFrame();
  auto speaking = StartRoutine(Speak(sequence, activateInputsAfterDialog));
  _sequence = speaking;
  co_await Ended(speaking);
  if (auto button = std::exchange(_missingButton, ""); !button.empty())
    throw OperationInvalid("nobody can press '" + button + "' here");
}

Routine DialogPlayer::Speak(Ref<DialogSequenceConfig> sequence, bool activateInputsAfterDialog) {
  ToggleSkipping(sequence->CanBeSkipped());
  _isSpeaking = true;
  _isStory = !activateInputsAfterDialog;
  _currentDialogIsSkipped = false;
  HearNothing();
  auto isOver = [this] { return !_currentDialogUi || _currentDialogUi->IsFinished(); };
  for (size_t i = 0; i < sequence->Dialogs.size(); ++i) {
    const auto& line = sequence->Dialogs[i];
    constexpr float Pause = 0.25f;
    if (i > 0) co_await RealSeconds(line.WaitTime.value_or(Pause));
    if (_currentDialogIsSkipped) break;
    Guarded(this, "a dialog's line", [&] { Show(line); });  // the next ones are still to be heard
    constexpr double DeafTime = 0.4;
    co_await UntilOrRealSeconds(isOver, DeafTime);
    if (line.NextDialogButton == DialogButtonToClick::ButtonClick && !line.ButtonToClickId.empty() &&
        !Managers::GlobalUi->ButtonOf(line.ButtonToClickId)) {
      _missingButton = line.ButtonToClickId;
      _currentDialogIsSkipped = true;
      EndLine();
    }
    if (IsLineHeard()) ListenFor(line);
    co_await Until(isOver);
  }
  End();
}

void DialogPlayer::Show(const DialogLineConfig& line) {
  _currentDialogUi = nullptr;
  HearNothing();
  const auto& places = Managers::GlobalUi->DialogSettings->DialogPositionPrefabs;
  auto place = std::ranges::find(places, line.Position, &DialogPositionPrefab::Position);
  if (place == places.end()) throw ArgumentOutOfRange("Position", line.Position);
  auto& popup = Instantiate(*place->Popup.Load(), _popupCanvas.Get()).Get<LuiPopup>();
  _currentDialogUi = popup.Owner().FindInChildren<DialogUi>();
  _nextDialogButton = line.NextDialogButton;
  _shownInFrame = GameClock.frame;
  if (line.ControllerShortcut)
    Managers::PlayerInputs->CurrentCutsceneAllowedShortcut = line.ControllerShortcut;
  _currentDialogUi->Initialize(line, popup);
}

bool DialogPlayer::IsLineHeard() const { return _currentDialogUi && !_currentDialogUi->IsEnding(); }

// What ends the line, apart from taps and the stick.
void DialogPlayer::ListenFor(const DialogLineConfig& line) {
  using enum DialogButtonToClick;
  auto& inputs = *Managers::PlayerInputs;
  auto end = [self = Ref(this)] {
    if (self) self->EndLine();
  };
  auto button = line.NextDialogButton;
  constexpr double TimeToRead = 4;
  _listensSince = GameClock.frame;
  _isReadAt = GameClock.realNow + TimeToRead;
  _hasStood = false;
  if (button == Anywhere) {
    inputs.OnSubmitCallback = end;
    return _currentDialogUi->ShowNextDialogIndicator();
  }
  HoldInputs(UiInputsState::Tutorial, {.Move = button == JoystickUse, .Interact = button == Interact});
  if (button == Interact) inputs.OnInteractCallback = end;
  if (button != JoystickUse) Managers::GlobalUi->RegisterScriptEventCallback("AnyButton", end);
}

// Whoever walks off goes on walking.
void DialogPlayer::EndLine() {
  if (!IsLineHeard()) return;
  _nextDialogButton == DialogButtonToClick::JoystickUse ? ForgetListeners() : HearNothing();
  _currentDialogUi->EndDialog();
}

void DialogPlayer::HearTalk(const InputContext& context) {
  bool isListening = _isSpeaking && _listensSince > _shownInFrame;
  if (isListening && context.Phase == InputPhase::Performed &&
      _nextDialogButton == DialogButtonToClick::Anywhere)
    EndLine();
}

// A cutscene's lines change what it holds anyway. Others leave it alone: it may wait for a button.
void DialogPlayer::HoldInputs(UiInputsState state, CharacterActions permitted) {
  if (!BelongsToCutscene()) return _inputs.Set(state, permitted);
  Managers::Cutscenes->HoldInputs(state, permitted);
  _inputs.Release();
}
bool DialogPlayer::BelongsToCutscene() const { return _isStory && IsCutsceneRunning(); }

void DialogPlayer::HearNothing() {
  ForgetListeners();
  HoldInputs(UiInputsState::NoInputs, NoActions);
}

void DialogPlayer::ForgetListeners() {
  auto& inputs = *Managers::PlayerInputs;
  inputs.OnSubmitCallback = inputs.OnInteractCallback = nullptr;
  inputs.CurrentCutsceneAllowedShortcut = CanBeSkipped() ? _skipDialogAction : nullptr;
  Managers::GlobalUi->UnregisterScriptEventCallback("AnyButton");
}

void DialogPlayer::End() {
  _isSpeaking = false;
  ToggleSkipping(false);
  bool isWalkingOff = _nextDialogButton == DialogButtonToClick::JoystickUse;
  if (BelongsToCutscene() && !isWalkingOff) return HearNothing();
  ForgetListeners();
  _inputs.Release();
}

void DialogPlayer::Stop() {
  if (!_isSpeaking) return;
  StopRoutine(_sequence);
  if (_currentDialogUi) Destroy(_currentDialogUi->Owner().FindInParents<LuiPopup>()->Owner());
  End();
}

// Skipping.

void DialogPlayer::ToggleSkipping(bool canBeSkipped) {
  _skipButton->Owner().SetActive(canBeSkipped);
  _skipButton->SetUsable(canBeSkipped);
}
bool DialogPlayer::CanBeSkipped() const {
  return _skipButton->Owner().IsActive() && _skipButton->Interactable();
}

void DialogPlayer::SkipDialog() {
  _skipButton->SetUsable(false);
  _currentDialogIsSkipped = true;
  EndLine();
}

// Taps are heard here, since the interface hears none meanwhile: those on the button that skips, too.

namespace {
std::optional<Vec2> TappedNow() {
  auto& input = Input::Current();
  for (auto& touch : input.Touches())
    if (touch.Phase == TouchPhase::Began) return touch.Position;
  return input.WasPressed(MouseControl::Left) ? std::optional(input.Pointer()) : std::nullopt;
}
}  // namespace

void DialogPlayer::OnUpdate() {
  if (!_isSpeaking) return;
  bool hasJustCome = GameClock.frame == _shownInFrame;  // maybe by a button that a finger is on
  auto tap = hasJustCome ? std::nullopt : TappedNow();
  if (tap && CanBeSkipped() && LayoutRect::Of(_skipButton->Owner())->ContainsOnScreen(*tap))
    return SkipDialog();
  bool isTapped = tap && _nextDialogButton == DialogButtonToClick::Anywhere;
  // Whoever holds a direction already sees first what he is told; a worn stick never lets go.
  bool isWalking = Managers::PlayerInputs->MovementInput() != Vec2();
  if (!isWalking && GameClock.frame > _listensSince + 1) _hasStood = true;
  bool isMoved = _nextDialogButton == DialogButtonToClick::JoystickUse && isWalking &&
                 (_hasStood || GameClock.realNow > _isReadAt);
  if (isTapped || isMoved) EndLine();
}

}  // namespace game
