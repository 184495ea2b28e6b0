#include "game/hub/dialogs.h"

#include <algorithm>

#include "engine/errors.h"
#include "engine/input/input.h"
#include "engine/log.h"
#include "engine/template.h"
#include "game/core/managers.h"
#include "game/core/texts/description_utils.h"
#include "game/player/player_inputs_manager.h"
#include "game/ui/framework/global_ui_manager.h"
#include "game/ui/framework/lui_popup.h"
#include "game/ui/popups/lui_tutorial_hint.h"
#include "game/ui/widgets/lui_button.h"

namespace game {

using namespace engine;

REGISTER_TYPE(GlobalDialogSettings);
REGISTER_TYPE(DialogSequenceConfig);
REGISTER_TYPE(DialogUi);

const ActorDialogConfig* GlobalDialogSettings::GetNpcConfig(CutsceneActor actor) const {
  auto found = std::ranges::find(NpcConfig, actor, &ActorDialogConfig::Actor);
  return found == NpcConfig.end() ? nullptr : &*found;
}
std::optional<std::string> GlobalDialogSettings::NameOf(CutsceneActor actor) const {
  auto* config = GetNpcConfig(actor);
  return config ? std::optional(config->Name.Text()) : std::nullopt;
}

bool DialogSequenceConfig::CanBeSkipped() const {
  return Dialogs.size() > 1 && std::ranges::all_of(Dialogs, [](const DialogLineConfig& line) {
           return !line.ShowHint() && line.NextDialogButton == DialogButtonToClick::Anywhere;
         });
}

// One line.

void DialogUi::Initialize(const DialogLineConfig& line, LuiPopup& popup) {
  _luiPopup = &popup;
  _dialog = line;
  _dialogParent->SetActive(line.HasDialogLine);
  if (line.HasDialogLine) ShowLine();
  if (line.ShowHint()) ShowHint();
  StartRoutine(StartListeningForInputs());
}

void DialogUi::ShowLine() {
  auto& settings = Managers::GlobalUi->DialogSettings;
  auto* speaker = settings ? settings->GetNpcConfig(_dialog.Actor) : nullptr;
  _actorNameText->Text = speaker ? speaker->Name.Text() : "";
  _actorTitleText->Text = speaker ? speaker->Title.Text() : "";
  _actorDialogText->Text = DescriptionUtils::FormatDialog(_dialog.Line.Text());
  _actorAnimator->Owner().SetActive(speaker && speaker->AnimatedPortrait);
  if (speaker && speaker->AnimatedPortrait) _actorAnimator->SetController(speaker->AnimatedPortrait);
  switch (_dialog.PortraitAnimation) {
    case DialogPortraitAnimation::None:
      break;
    case DialogPortraitAnimation::Hit:
      _actorAnimator->SetTrigger("Hit");
      break;
    default:
      throw ArgumentOutOfRange("PortraitAnimation", _dialog.PortraitAnimation);
  }
}

void DialogUi::ShowHint() {
  auto& hint = Instantiate(*_dialog.HintPrefab.Load(), _hintParent.Get());
  if (!_dialog.ButtonToClickId.empty())
    hint.GetInChildren<LuiTutorialHint>().Initialize(_dialog.ButtonToClickId);
  Managers::PlayerInputs->CurrentCutsceneAllowedShortcut = _dialog.ControllerShortcut;
}

Routine DialogUi::StartListeningForInputs() {
  constexpr double Delay = 0.4;
  co_await RealSeconds(Delay);
  if (_dialogIsEnding) co_return;
  auto& inputs = *Managers::PlayerInputs;
  auto end = [self = Ref(this)] {
    if (self) self->OnAnyButtonClick();
  };
  auto button = _dialog.NextDialogButton;
  bool waitsForAnything = button == DialogButtonToClick::Anywhere;
  inputs.SwitchUiInputState(waitsForAnything ? UiInputsState::NoInputs : UiInputsState::Tutorial);
  inputs.ToggleActionAuthorizations(button == DialogButtonToClick::JoystickUse, false, false,
                                    button == DialogButtonToClick::Interact);
  if (waitsForAnything) inputs.OnSubmitCallback = end;
  if (button == DialogButtonToClick::Interact) inputs.OnInteractCallback = end;
  if (button == DialogButtonToClick::ButtonClick || button == DialogButtonToClick::Interact)
    Managers::GlobalUi->RegisterScriptEventCallback("AnyButton", end);
  if (button != DialogButtonToClick::Interact) _nextDialogIndicator->SetActive(waitsForAnything);
}

namespace {
std::optional<Vec2> TappedNow() {
  auto& input = Input::Current();
  for (auto& touch : input.Touches())
    if (touch.Phase == TouchPhase::Began) return touch.Position;
  return input.WasPressed(MouseControl::Left) ? std::optional(input.Pointer()) : std::nullopt;
}
}  // namespace

void DialogUi::OnUpdate() {
  if (_dialogIsEnding) return;
  if (_dialog.NextDialogButton == DialogButtonToClick::JoystickUse) {
    if (Managers::PlayerInputs->MovementInput() != Vec2()) EndDialog();
  } else if (_dialog.NextDialogButton == DialogButtonToClick::Anywhere) {
    if (auto place = TappedNow())
      Managers::GlobalUi->IsSkipButtonAt(*place) ? Managers::GlobalUi->SkipDialog() : EndDialog();
  }
}

void DialogUi::OnAnyButtonClick() {
  auto& inputs = *Managers::PlayerInputs;
  inputs.SwitchUiInputState(UiInputsState::NoInputs);
  Managers::GlobalUi->UnregisterScriptEventCallback("AnyButton");
  inputs.OnSubmitCallback = inputs.OnInteractCallback = nullptr;
  if (_dialog.ControllerShortcut) inputs.CurrentCutsceneAllowedShortcut = nullptr;
  EndDialog();
}

void DialogUi::EndDialog() {
  if (std::exchange(_dialogIsEnding, true)) return;
  _nextDialogIndicator->SetActive(false);
  if (_dialog.HasDialogLine && _animator)
    _animator->SetTrigger("End");
  else
    OnDialogEndAnimationFinished();
}

void DialogUi::OnDialogEndAnimationFinished() {
  _isFinished = true;
  _luiPopup->CloseWhenAllowed();
}

// The whole sequence.

Routine GlobalUiManager::StartDialogs(Ref<DialogSequenceConfig> sequence, bool activateInputsAfterDialog) {
  auto inputs = Managers::PlayerInputs;
  bool canBeSkipped = sequence->CanBeSkipped();
  _skipButton->Owner().SetActive(canBeSkipped);
  _skipButton->SetUsable(canBeSkipped);
  inputs->CurrentCutsceneAllowedShortcut = canBeSkipped ? _skipDialogAction : nullptr;
  _currentDialogIsSkipped = false;

  for (size_t i = 0; i < sequence->Dialogs.size() && !_currentDialogIsSkipped; ++i) {
    const auto& line = sequence->Dialogs[i];
    constexpr float Pause = 0.25f;
    if (i > 0) co_await RealSeconds(line.WaitTime.value_or(Pause));
    if (_currentDialogIsSkipped) break;

    const auto& places = DialogSettings->DialogPositionPrefabs;
    auto place = std::ranges::find(places, line.Position, &DialogPositionPrefab::Position);
    if (place == places.end()) {  // the others are still to be heard
      Log::Error("no dialog is shown at this place", sequence->AssetName());
      continue;
    }
    auto& popup = Instantiate(*place->Popup.Load(), _popupCanvas.Get());
    _currentDialogUi = popup.FindInChildren<DialogUi>();
    _currentDialogUi->Initialize(line, popup.Get<LuiPopup>());
    co_await Until([dialog = _currentDialogUi] { return !dialog || dialog->IsFinished(); });
  }

  _skipButton->Owner().SetActive(false);
  inputs->CurrentCutsceneAllowedShortcut = nullptr;
  if (!activateInputsAfterDialog) co_return;
  inputs->SwitchUiInputState(UiInputsState::Base);
  inputs->RestoreDefaultAuthorizationsForCurrentScene();
}

// Dialogs hear every tap themselves, since the interface hears none meanwhile.
bool GlobalUiManager::IsSkipButtonAt(Vec2 pixel) const {
  return _skipButton && _skipButton->Owner().IsActive() && _skipButton->Interactable() &&
         LayoutRect::Of(_skipButton->Owner())->ContainsOnScreen(pixel);
}

void GlobalUiManager::SkipDialog() {
  _skipButton->SetUsable(false);
  _currentDialogIsSkipped = true;
  if (_currentDialogUi) _currentDialogUi->EndDialog();
  Managers::PlayerInputs->CurrentCutsceneAllowedShortcut = nullptr;
  Managers::PlayerInputs->OnSubmitCallback = nullptr;
}

}  // namespace game
