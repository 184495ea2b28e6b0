#include "game/ui/framework/lui_view.h"

#include <fmt/format.h>

#include "engine/errors.h"
#include "engine/template.h"
#include "game/core/managers.h"
#include "game/ui/controls/focus.h"
#include "game/ui/framework/global_ui_manager.h"
#include "game/ui/framework/lui_views_controller.h"

namespace game {

using namespace engine;

namespace {
constexpr float ShowingTime = 0.3f, HidingTime = 0.5f;
}  // namespace

REGISTER_TYPE(LuiView);

void LuiView::OnCreated() {
  if (_isDisplayed) return;  // that is what created it
  Group().Alpha = 0;
  Owner().SetActive(false);
}

void LuiView::SelectDefaultButton() {
  if (_defaultSelectedButton) _defaultSelectedButton->Select();
}

// Its buttons stay selected for as long as it fades, and must not hear the keys that are meant for the next
// screen.
void LuiView::SetInteractable(bool interactable) {
  _isInteractable = interactable;
  Group().IsInteractable = _isInteractable && _isDisplayed;
}

bool LuiView::CanClose() const { return Controller && !Controller->HasOnlyDefaultView(); }
void LuiView::GoBack() {
  Managers::GlobalUi->TriggerScriptEvent("Back");
  Close();
}

void LuiView::Close() {
  if (Controller) Controller->CloseView(*this);
}
void LuiView::StartFlow(Routine flow) { Controller->StartRoutine(std::move(flow)); }

void LuiView::OnDestroyed() {
  if (Controller) Controller->ForgetView(*this);
}

void LuiView::SetDisplayed(bool isDisplayed, std::optional<bool> instant, std::optional<bool> useRealTime) {
  bool isInstant = instant.value_or(_instant), isRealTime = useRealTime.value_or(_useRealTime);
  isDisplayed ? Show(isInstant, isRealTime) : Hide(isInstant, isRealTime);
}

void LuiView::Show(bool instant, bool useRealTime) {
  if (_isDisplayed && Owner().IsActiveSelf() && !(instant && _isChangingState)) return;  // it comes already
  _currentTween.Kill();
  _isChangingState = false;
  _isDisplayed = true;
  SetInteractable(_isInteractable);

  Group().Alpha = instant ? 1 : 0;
  Group().BlocksInput = true;
  if (auto* rect = LayoutRect::Of(Owner())) rect->Position = {};
  Owner().SetActive(true);
  Sound::PlayOnce(_soundOnShow);
  if (instant)
    SelectDefaultButton();
  else
    Fade(1, ShowingTime, useRealTime, &LuiView::EndShowing);
}

void LuiView::Hide(bool instant, bool useRealTime) {
  if (!Owner().IsActiveSelf() && !_isChangingState) return;
  if (!_isDisplayed && _isChangingState && !instant) return;  // it goes already
  _currentTween.Kill();
  _isChangingState = false;
  _isDisplayed = false;
  SetInteractable(_isInteractable);

  Group().BlocksInput = false;
  Sound::PlayOnce(_soundOnHide);
  if (instant) {
    Group().Alpha = 0;
    Owner().SetActive(false);
  } else {
    Fade(0, HidingTime, useRealTime, &LuiView::EndHiding);
  }
}

void LuiView::Fade(float alpha, float seconds, bool useRealTime, void (LuiView::*onEnd)()) {
  _isChangingState = true;
  _currentTween = TweenTo(Group(), &GroupFader::Alpha, alpha, seconds);
  if (useRealTime) _currentTween.OnRealTime();
  _currentTween.OnComplete({this, onEnd});
}

void LuiView::EndShowing() {
  _isChangingState = false;
  if (!HasFocus(Owner())) SelectDefaultButton();  // the player may have moved on meanwhile
}

void LuiView::EndHiding() {
  _isChangingState = false;
  Owner().SetActive(false);
}

LuiView& ViewOf(const Component& content) {
  auto* view = content.Owner().FindInParents<LuiView>();
  if (!view) throw OperationInvalid(fmt::format("'{}' stands on no view", content.Name()));
  return *view;
}

bool IsViewStillComing(const SceneObject& control) {
  for (auto* node = &control; node; node = node->Parent()) {
    auto* fader = node->Find<LuiView>() ? node->Find<GroupFader>() : nullptr;
    if (fader && fader->Alpha < 1) return true;
  }
  return false;
}

}  // namespace game
