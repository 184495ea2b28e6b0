#include "game/ui/framework/lui_popup.h"

#include "engine/errors.h"
#include "engine/template.h"
#include "engine/world.h"
#include "game/core/managers.h"
#include "game/core/time/coroutine_utils.h"
#include "game/ui/framework/global_ui_manager.h"
#include "game/ui/widgets/lui_button.h"

namespace game {

using namespace engine;

REGISTER_TYPE(LuiPopup);

// A LuiButton waits for its own moment, and has its listeners called before the popup goes.
void LuiPopup::OnCreated() {
  for (auto& button : _buttonsClosingPopup) {
    auto* ours = button->Find<LuiButton>();
    (ours ? ours->OnClick : button->Clicked) += {this, &LuiPopup::Close};
  }
}

void LuiPopup::SelectDefaultButton() {
  if (_defaultSelectedButton) _defaultSelectedButton->Select();
}

void LuiPopup::OnEnabled() {
  _hasBeenClosed = false;
  if (auto* rect = LayoutRect::Of(Owner())) rect->Position = {};
  SetInteractable(true);
  _timeStop.Set(_stopsTime);
  Sound::PlayOnce(_soundOnOpen);
  _closableFrom = _animationType == AnimationType::Instant ? 0 : GameClock.realNow + _delayBeforeCanClose;
  SelectDefaultButton();
  Appear();
}

void LuiPopup::Appear() {
  _currentTween.Kill();
  auto fade = [this](float seconds) { return TweenTo(Group(), &GroupFader::Alpha, 1.f, seconds); };
  switch (_animationType) {
    case AnimationType::Instant:
      Group().Alpha = 1;
      break;
    case AnimationType::Scale:
      Group().Alpha = 0;
      _currentTween = fade(0.25f);
      if (_container) {
        _container->SetLocalScale({});
        _currentTween.Join(ScaleTo(*_container, 1.2f, 0.25f).Append(ScaleTo(*_container, 1, 0.1f)));
      }
      _currentTween.OnRealTime();
      break;
    case AnimationType::Fade:
      Group().Alpha = 0;
      _currentTween = fade(0.2f);
      _currentTween.OnRealTime();
      break;
    default:
      throw ArgumentOutOfRange("_animationType", _animationType);
  }
}

bool LuiPopup::CanClose() const {
  return !_hasBeenClosed && IsActiveAndEnabled() && GameClock.realNow >= _closableFrom;
}

void LuiPopup::Close() {
  if (!CanClose()) return;
  _hasBeenClosed = true;
  SetInteractable(false);
  Managers::GlobalUi->PopupClosed(*this);
  if (_sendEventWhenClosing) Managers::GlobalUi->TriggerScriptEvent("Close");
  Sound::PlayOnce(_soundOnClose);
  if (_animationType == AnimationType::Instant) return TakeAway();
  _currentTween.Kill();
  _currentTween = TweenTo(Group(), &GroupFader::Alpha, 0.f, 0.25f);
  _currentTween.OnRealTime().OnComplete({this, &LuiPopup::TakeAway});
}

void LuiPopup::GoBack() {
  Close();
  if (!_sendEventWhenClosing) Managers::GlobalUi->TriggerScriptEvent("Close");
}

void LuiPopup::CloseWhenAllowed() {
  StartRoutine(CoroutineUtils::DoAfterCondition([this] { Close(); }, [this] { return CanClose(); }));
}

void LuiPopup::TakeAway() {
  Owner().SetActive(false);
  if (_destroyWhenClosed) Destroy(Owner());
}

// Also when somebody else takes it away: neither the game nor the next popup must wait for one that nobody
// sees.
void LuiPopup::OnDisabled() {
  _timeStop.Set(false);
  _currentTween.Kill();
  if (!std::exchange(_hasBeenClosed, true)) Managers::GlobalUi->PopupClosed(*this);
  Guarded(this, "what waits for a closed popup", [this] { OnPopupClosedCallback.Invoke(); });
}

}  // namespace game
