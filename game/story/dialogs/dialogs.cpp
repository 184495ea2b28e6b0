#include "game/story/dialogs/dialogs.h"

#include <algorithm>

#include "engine/errors.h"
#include "engine/template.h"
#include "game/combat/texts/description_utils.h"
#include "game/core/managers.h"
#include "game/player/player_entity.h"
#include "game/player/player_manager.h"
#include "game/progression/character_progression_config.h"
#include "game/progression/character_progression_controller.h"
#include "game/story/dialogs/global_dialog_settings.h"
#include "game/story/dialogs/npc_dialogs.h"
#include "game/ui/framework/global_ui_manager.h"
#include "game/ui/framework/lui_popup.h"
#include "game/ui/popups/lui_tutorial_hint.h"

namespace game {

using namespace engine;

REGISTER_TYPE(GlobalDialogSettings);
REGISTER_TYPE(DialogSequenceConfig);
REGISTER_TYPE(DialogUi);

std::string ActorDialogConfig::Name() const {
  return IsPlayableCharacter() ? _characterProgressionConfig->Name() : _name.Text();
}
std::string ActorDialogConfig::Title() const {
  return IsPlayableCharacter() ? _characterProgressionConfig->Title.Text() : _title.Text();
}
Ref<AnimatorController> ActorDialogConfig::AnimatedPortrait() const {
  return IsPlayableCharacter() ? _characterProgressionConfig->ShowCaseAnimatorController.Load()
                               : _animatedPortrait.Load();
}

const ActorDialogConfig* GlobalDialogSettings::GetNpcConfig(CutsceneActor actor) const {
  auto found = std::ranges::find(NpcConfig, actor, &ActorDialogConfig::Actor);
  return found == NpcConfig.end() ? nullptr : &*found;
}
const ActorDialogConfig* GlobalDialogSettings::GetNpcWithDialogToPlay() const {
  auto found = std::ranges::find_if(
      NpcConfig, [](auto& npc) { return npc.Dialogs() && npc.Dialogs()->GetLoreDialogToPlay(); });
  return found == NpcConfig.end() ? nullptr : &*found;
}
std::optional<std::string> GlobalDialogSettings::NameOf(CutsceneActor actor) const {
  auto* config = GetNpcConfig(actor);
  return config ? std::optional(config->Name()) : std::nullopt;
}

void GlobalDialogSettings::FindMistakes(const FunctionRef<const std::string&>& tell) const {
  for (auto& npc : NpcConfig) {
    std::string who(engine::NameOf(npc.Actor));
    if (GetNpcConfig(npc.Actor) != &npc) tell(who + " stands in NpcConfig twice");
    if (npc.Name().empty() || npc.Title().empty() || !npc.AnimatedPortrait())
      tell(who + " has no name, title or portrait");
  }
  for (auto position : {DialogPosition::DownLeft, DialogPosition::TopLeft})
    if (std::ranges::count(DialogPositionPrefabs, position, &DialogPositionPrefab::Position) != 1)
      tell("DialogPositionPrefabs needs one popup for " + std::string(engine::NameOf(position)));
}

bool DialogSequenceConfig::CanBeSkipped() const {
  return Dialogs.size() > 1 && std::ranges::all_of(Dialogs, [](const DialogLineConfig& line) {
           return !line.ShowHint() && line.NextDialogButton == DialogButtonToClick::Anywhere;
         });
}

bool DialogSequenceConfig::NeedsControls() const {
  return std::ranges::any_of(Dialogs, [](const DialogLineConfig& line) {
    return line.NextDialogButton == DialogButtonToClick::JoystickUse ||
           line.NextDialogButton == DialogButtonToClick::Interact;
  });
}
bool DialogSequenceConfig::EndsWithWalking() const {
  return !Dialogs.empty() && Dialogs.back().NextDialogButton == DialogButtonToClick::JoystickUse;
}

void DialogSequenceConfig::FindMistakes(const FunctionRef<const std::string&>& tell) const {
  for (const auto& line : Dialogs) {
    if (line.HasDialogLine ? !line.Line.IsSet() : !line.ShowHint()) tell("a line says and shows nothing");
    if (line.NextDialogButton == DialogButtonToClick::JoystickUse && line.HasDialogLine &&
        line.Position == DialogPosition::DownLeft)
      tell("a line lies over the stick that it waits for");
  }
}

// One line.

// The player speaks as whoever is seen in the player's place. Others may have no record: they stay nameless.
ActorDialogConfig DialogLineConfig::Speaker() const {
  auto player = CurrentPlayer();
  if (Actor == CutsceneActor::Player && player)
    return ActorDialogConfig(player->CurrentCutscenePlayerCharacter()->Config);
  auto& settings = Managers::GlobalUi->DialogSettings;
  auto* speaker = settings ? settings->GetNpcConfig(Actor) : nullptr;
  return speaker ? *speaker : ActorDialogConfig();
}

void DialogUi::Initialize(const DialogLineConfig& line, LuiPopup& popup) {
  _luiPopup = &popup;
  _hasDialogLine = line.HasDialogLine;
  _dialogParent->SetActive(line.HasDialogLine);
  if (line.HasDialogLine) ShowLine(line);
  if (line.ShowHint()) ShowHint(line);
}

void DialogUi::ShowLine(const DialogLineConfig& line) {
  auto speaker = line.Speaker();
  _actorNameText->Text = speaker.Name();
  _actorTitleText->Text = speaker.Title();
  _actorDialogText->Text = DescriptionUtils::FormatDialog(line.Line.Text());
  auto portrait = speaker.AnimatedPortrait();
  _actorAnimator->Owner().SetActive(static_cast<bool>(portrait));
  if (portrait) _actorAnimator->SetController(portrait);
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

std::string NameOfActor(CutsceneActor actor) {
  auto settings = Managers::GlobalUi->DialogSettings;
  return (settings ? settings->NameOf(actor) : std::nullopt).value_or("NameNotFound");
}

}  // namespace game
