#pragma once

#include <vector>

#include "engine/animation/tween.h"
#include "engine/component.h"
#include "engine/event.h"
#include "engine/sound/sound.h"
#include "engine/ui/controls.h"
#include "engine/ui/ui_canvas.h"
#include "game/core/engine_types.h"
#include "game/ui/framework/lui_screen.h"
#include "game/ui/framework/time_stop.h"

namespace game {

// How a popup opens and closes.
enum class AnimationType { Instant = 0, Scale = 1, Fade = 2 };

// A panel that wants an answer before anything else. It opens whenever its object is enabled. For a moment it
// can't be closed, so that a tap meant for what lies below doesn't answer it.
class LuiPopup : public engine::Component, public ILuiScreen {
 public:
  AUTHORED(engine::Component, _container, _stopsTime, _animationType, _sendEventWhenClosing,
           _delayBeforeCanClose, _destroyWhenClosed, CloseWhenClickingOverlay, _buttonsClosingPopup,
           _canBeClosedWithBackButton, _defaultSelectedButton, _soundOnOpen, _soundOnClose)
  OPERATIONS(engine::Component, Close, OnOverlayClicked)

  bool CloseWhenClickingOverlay = false;
  engine::SafeAction<> OnPopupClosedCallback;  // once it is gone from the screen, whoever took it away

  bool CanClose() const override;  // answers count only then
  void Close();
  void CloseWhenAllowed();  // for who is done with it
  void TakeAway();          // at once, whatever it waits for
  void OnOverlayClicked() {
    if (CloseWhenClickingOverlay) Close();
  }
  void AddButtonClosingPopup(engine::Button& button) { button.Clicked += {this, &LuiPopup::Close}; }
  float DelayBeforeCanClose() const { return _delayBeforeCanClose; }
  bool StopsTime() const { return _stopsTime; }

  ScreenKind Kind() const override { return ScreenKind::Popup; }
  engine::SceneObject& ScreenObject() const override { return Owner(); }
  void SetInteractable(bool interactable) override { Group().IsInteractable = interactable; }
  void SelectDefaultButton() override;
  bool CanBeClosedWithBackButton() const override { return _canBeClosedWithBackButton; }
  void GoBack() override;

  void OnCreated() override;
  void OnEnabled() override;
  void OnDisabled() override;

 private:
  Ref<engine::SceneObject> _container;  // grows when the popup opens that way
  bool _stopsTime = false;
  AnimationType _animationType = AnimationType::Scale;
  bool _sendEventWhenClosing = false;
  float _delayBeforeCanClose = 0.66f;
  bool _destroyWhenClosed = true;
  std::vector<Ref<engine::Button>> _buttonsClosingPopup;
  bool _canBeClosedWithBackButton = true;
  Ref<engine::Selectable> _defaultSelectedButton;
  Ref<engine::SoundEvent> _soundOnOpen, _soundOnClose;

  bool _hasBeenClosed = false;
  double _closableFrom = 0;  // in real time
  TimeStop _timeStop;
  engine::Tween _currentTween;

  engine::GroupFader& Group() const { return Owner().FindOrAdd<engine::GroupFader>(); }
  void Appear();
};

}  // namespace game
