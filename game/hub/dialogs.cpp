#include "game/hub/dialogs.h"

#include <algorithm>

#include "engine/errors.h"
#include "engine/template.h"
#include "game/core/managers.h"
#include "game/core/texts/description_utils.h"
#include "game/ui/framework/global_ui_manager.h"
#include "game/ui/framework/lui_popup.h"
#include "game/ui/popups/lui_tutorial_hint.h"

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
  _hasDialogLine = line.HasDialogLine;
  _dialogParent->SetActive(line.HasDialogLine);
  if (line.HasDialogLine) ShowLine(line);
  if (line.ShowHint()) ShowHint(line);
}

void DialogUi::ShowLine(const DialogLineConfig& line) {
  auto& settings = Managers::GlobalUi->DialogSettings;
  auto* speaker = settings ? settings->GetNpcConfig(line.Actor) : nullptr;
  _actorNameText->Text = speaker ? speaker->Name.Text() : "";
  _actorTitleText->Text = speaker ? speaker->Title.Text() : "";
  _actorDialogText->Text = DescriptionUtils::FormatDialog(line.Line.Text());
  _actorAnimator->Owner().SetActive(speaker && speaker->AnimatedPortrait);
  if (speaker && speaker->AnimatedPortrait) _actorAnimator->SetController(speaker->AnimatedPortrait);
  switch (line.PortraitAnimation) {
    case DialogPortraitAnimation::None:
      break;
    case DialogPortraitAnimation::Hit:
      _actorAnimator->SetTrigger("Hit");
      break;
    default:
      throw ArgumentOutOfRange("PortraitAnimation", line.PortraitAnimation);
  }
}

void DialogUi::ShowHint(const DialogLineConfig& line) {
  auto& hint = Instantiate(*line.HintPrefab.Load(), _hintParent.Get());
  if (!line.ButtonToClickId.empty()) hint.GetInChildren<LuiTutorialHint>().Initialize(line.ButtonToClickId);
}

void DialogUi::EndDialog() {
  if (std::exchange(_dialogIsEnding, true)) return;
  _nextDialogIndicator->SetActive(false);
  if (_hasDialogLine && _animator)
    _animator->SetTrigger("End");
  else
    OnDialogEndAnimationFinished();
}

void DialogUi::OnDialogEndAnimationFinished() {
  _isFinished = true;
  _luiPopup->CloseWhenAllowed();
}

}  // namespace game
