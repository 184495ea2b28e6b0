#pragma once

#include <string>
#include <vector>

#include "engine/animation/animator.h"
#include "engine/input/input_action.h"
#include "engine/text/localized_text.h"
#include "engine/ui/label.h"
#include "game/core/engine_types.h"
#include "game/story/dialogs/global_dialog_settings.h"

namespace game {

class LuiPopup;

enum class DialogPortraitAnimation { None = 0, Hit = 1 };
enum class DialogButtonToClick {  // what ends a line
  Anywhere = 0,
  ButtonClick = 1,
  JoystickUse = 2,
  Interact = 3
};

struct DialogLineConfig {
  AUTHORED(engine::None, HasDialogLine, Actor, PortraitAnimation, Line, Position, NextDialogButton, WaitTime,
           HintPrefab, ButtonToClickId, ControllerShortcut)

  bool HasDialogLine = true;  // else it is only a hint
  CutsceneActor Actor = CutsceneActor::Player;
  DialogPortraitAnimation PortraitAnimation = DialogPortraitAnimation::None;
  engine::LocalizedText Line;
  DialogPosition Position = DialogPosition::DownLeft;
  DialogButtonToClick NextDialogButton = DialogButtonToClick::Anywhere;
  std::optional<float> WaitTime;  // before this line, in seconds

  engine::AssetRef<engine::SceneObject> HintPrefab;
  std::string ButtonToClickId;                  // that the hint points at
  Ref<engine::InputAction> ControllerShortcut;  // that works meanwhile
  bool ShowHint() const { return HintPrefab.HasKey(); }

  ActorDialogConfig Speaker() const;
};

class DialogSequenceConfig : public engine::Asset {
 public:
  AUTHORED(engine::Asset, Dialogs)
  std::vector<DialogLineConfig> Dialogs;

  bool CanBeSkipped() const;
  bool NeedsControls() const;  // those that lie on the screen while the player can act
  bool EndsWithWalking() const;
  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override;
};

// One line that somebody speaks.
class DialogUi : public engine::Component {
 public:
  AUTHORED(engine::Component, _dialogParent, _actorNameText, _actorTitleText, _actorDialogText,
           _actorAnimator, _nextDialogIndicator, _hintParent, _animator)
  OPERATIONS(engine::Component, OnDialogEndAnimationFinished)

  void Initialize(const DialogLineConfig& line, LuiPopup& popup);
  void ShowNextDialogIndicator() { _nextDialogIndicator->SetActive(true); }  // any tap goes on
  void EndDialog();
  void OnDialogEndAnimationFinished();
  bool IsEnding() const { return _dialogIsEnding; }
  bool IsFinished() const { return _isFinished; }

 private:
  Ref<engine::SceneObject> _dialogParent, _nextDialogIndicator, _hintParent;
  Ref<engine::Label> _actorNameText, _actorTitleText, _actorDialogText;
  Ref<engine::Animator> _actorAnimator;
  Ref<engine::Animator> _animator;  // its "End" tells when it has finished; without one the line ends at once

  bool _hasDialogLine = true;
  Ref<LuiPopup> _luiPopup;
  bool _dialogIsEnding = false, _isFinished = false;

  void ShowLine(const DialogLineConfig& line);
  void ShowHint(const DialogLineConfig& line);
};

}  // namespace game
