#include "engine/errors.h"
#include "engine/template.h"
#include "game/app/platform/platform_utilities.h"
#include "game/core/managers.h"
#include "game/core/time/coroutine_utils.h"
#include "game/story/cutscenes/cutscene_config.h"
#include "game/story/cutscenes/cutscenes_manager.h"
#include "game/story/dialogs/dialogs.h"
#include "game/ui/framework/global_ui_manager.h"

// Steps of cutscenes: speech and waiting.

namespace game {

using namespace engine;

class DialogCutsceneActionConfig : public ICutsceneActionConfig {
 public:
  AUTHORED(ICutsceneActionConfig, _dialogs)

  Routine ExecuteAction() override { return Managers::GlobalUi->StartDialogs(_dialogs, false); }
  void FindMistakes(const FunctionRef<const std::string&>& tell) const override {
    if (!_dialogs) tell("_dialogs is missing");
  }
  bool NeedsControls() const override { return _dialogs && _dialogs->NeedsControls(); }
  bool EndsWithWalking() const override { return _dialogs && _dialogs->EndsWithWalking(); }

 private:
  Ref<DialogSequenceConfig> _dialogs;
};
CUTSCENE_ACTION(Dialog, DialogCutsceneActionConfig);

class WaitCutsceneActionConfig : public ICutsceneActionConfig {
 public:
  AUTHORED(ICutsceneActionConfig, _waitTime, _waitForEndOfFrame)

  // In real time: an open menu may stop the game.
  Routine ExecuteAction() override { co_await (_waitForEndOfFrame ? NextFrame() : RealSeconds(_waitTime)); }

 private:
  float _waitTime = 1;
  bool _waitForEndOfFrame = false;
};
CUTSCENE_ACTION(Wait, WaitCutsceneActionConfig);

// Only the steps of the other scene count, not how it begins and ends.
class PlaySubCutsceneCutsceneActionConfig : public ICutsceneActionConfig {
 public:
  AUTHORED(ICutsceneActionConfig, _wait, _subCutscene)

  Routine ExecuteAction() override {
    auto steps = Managers::Cutscenes->HandleCutsceneActions(_subCutscene);
    if (_wait)
      co_await std::move(steps);
    else
      Managers::Cutscenes->StartRoutine(std::move(steps));
  }
  void FindMistakes(const FunctionRef<const std::string&>& tell) const override {
    if (!_subCutscene) tell("_subCutscene is missing");
  }

 private:
  bool _wait = true;
  Ref<CutsceneConfig> _subCutscene;
};
CUTSCENE_ACTION(PlaySubCutscene, PlaySubCutsceneCutsceneActionConfig);

namespace {
// Whoever leaves the scene before it was heard leaves nothing behind that would be called in the next one.
class ScriptEventListener {
 public:
  explicit ScriptEventListener(std::string eventName) : _eventName(std::move(eventName)) {
    Managers::GlobalUi->RegisterScriptEventCallback(_eventName, [this] { _isHeard = true; });
  }
  ~ScriptEventListener() { Managers::GlobalUi->UnregisterScriptEventCallback(_eventName); }
  ScriptEventListener(const ScriptEventListener&) = delete;

  bool IsHeard() const { return _isHeard; }

 private:
  std::string _eventName;
  bool _isHeard = false;
};
}  // namespace

class WaitForScriptEventCutsceneActionConfig : public ICutsceneActionConfig {
 public:
  AUTHORED(ICutsceneActionConfig, _scriptEventName)

  // Lets the player use the interface until he has done what is waited for. Whoever only read what a gift is
  // hasn't closed the gift.
  Routine ExecuteAction() override {
    ScriptEventListener listener(_scriptEventName);
    Managers::Cutscenes->HoldInputs(UiInputsState::Base);
    co_await Until([&] {
      return listener.IsHeard() && !(_scriptEventName == "Close" && Managers::GlobalUi->IsPopupOpen());
    });
    Managers::Cutscenes->HoldInputs(UiInputsState::NoInputs);
  }
  void FindMistakes(const FunctionRef<const std::string&>& tell) const override {
    if (_scriptEventName.empty()) tell("_scriptEventName is missing");
  }

 private:
  std::string _scriptEventName;
};
CUTSCENE_ACTION(WaitForScriptEvent, WaitForScriptEventCutsceneActionConfig);

// Asks for stars in the store, once the scene is as good as over.
class RequestReviewCutsceneActionConfig : public ICutsceneActionConfig {
 public:
  AUTHORED(ICutsceneActionConfig)

  Routine ExecuteAction() override {
    if (Managers::PlatformUtilities) CoroutineUtils::Instance()->StartRoutine(AskSoon());
    co_return;
  }

 private:
  static Routine AskSoon() {
    co_await Seconds(0.5);
    co_await Managers::PlatformUtilities->RequestReviewHandler();
  }
};
CUTSCENE_ACTION(RequestReview, RequestReviewCutsceneActionConfig);

}  // namespace game
