#pragma once

#include <cstdint>

#include "engine/input/input_action.h"
#include "game/core/engine_types.h"
#include "game/story/dialogs/dialogs.h"
#include "game/ui/framework/inputs_hold.h"

namespace game {

class LuiButton;

// Plays dialogs, a line at a time. For as long as somebody speaks, the player's inputs belong to it: what a
// line waits for is set here, and taken back here as soon as the line ends, however that happens.
class DialogPlayer : public engine::Component {
 public:
  AUTHORED(engine::Component, _popupCanvas, _skipButton, _skipDialogAction, _talkAction)
  OPERATIONS(engine::Component, SkipDialog)

  // The caller runs the routine, which ends with the last line, or at once while somebody else speaks.
  Routine Play(Ref<DialogSequenceConfig> sequence, bool activateInputsAfterDialog);
  void SkipDialog();
  void Stop();  // at once, and gives the inputs back

  void OnCreated() override;
  void OnUpdate() override;

 private:
  Ref<engine::SceneObject> _popupCanvas;
  Ref<LuiButton> _skipButton;
  Ref<engine::InputAction> _skipDialogAction;
  Ref<engine::InputAction> _talkAction;  // who began a talk with it goes on with it

  InputsHold _inputs;
  engine::RoutineHandle _sequence;
  bool _isSpeaking = false, _isStory = false;
  Ref<DialogUi> _currentDialogUi;
  DialogButtonToClick _nextDialogButton = DialogButtonToClick::Anywhere;
  uint64_t _shownInFrame = 0, _listensSince = 0;
  double _isReadAt = 0;
  bool _hasStood = false;  // since it listens
  bool _currentDialogIsSkipped = false;
  std::string _missingButton;  // that a line waits for

  Routine Speak(Ref<DialogSequenceConfig> sequence, bool activateInputsAfterDialog);
  void Show(const DialogLineConfig& line);
  bool IsLineHeard() const;
  void ListenFor(const DialogLineConfig& line);
  void EndLine();
  void HearTalk(const engine::InputContext& context);
  void HoldInputs(UiInputsState state, CharacterActions permitted);
  bool BelongsToCutscene() const;
  void HearNothing();
  void ForgetListeners();
  void End();

  void ToggleSkipping(bool canBeSkipped);
  bool CanBeSkipped() const;
};

}  // namespace game
