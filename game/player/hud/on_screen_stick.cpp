#include "game/player/hud/on_screen_stick.h"

#include <algorithm>
#include <cmath>

#include "engine/clock.h"
#include "engine/template.h"
#include "engine/ui/ui.h"
#include "engine/ui/ui_canvas.h"
#include "game/core/managers.h"
#include "game/player/player_inputs_manager.h"
#include "game/ui/widgets/ui_utils.h"

namespace game {

using namespace engine;

REGISTER_TYPE(OnScreenStick);

namespace {
constexpr double TimeToTouchAgain = 0.1;
constexpr float FollowSpeed = 1000, FollowSlack = 20;  // units of the canvas
}  // namespace

void OnScreenStick::OnCreated() {
  if (_purpose == StickPurpose::Movement) Managers::PlayerInputs->CurrentJoystick = this;
}
void OnScreenStick::OnEnabled() {
  if (_purpose == StickPurpose::SkillAim) EndAim();
}
void OnScreenStick::OnDisabled() {
  if (IsCurrentlyUsingStick()) CancelUsage(true);
}

float OnScreenStick::Radius() const {
  return (StickBackground->CurrentSize().x - StickCenter->CurrentSize().x) / 2;
}
Vec2 OnScreenStick::Offset(Vec2 screenPosition) const { return StickBackground->FromScreen(screenPosition); }

void OnScreenStick::PlaceRing(Vec2 screenPosition) {
  auto* parent = StickBackground->Parent();
  Rect area = parent->Area();
  StickBackground->Position = parent->FromScreen(screenPosition) - area.Center();
  StickCenter->Position = {};
  Ui::Current().Layout();
}
void OnScreenStick::Show(bool isShown) { StickBackground->Owner().SetActive(isShown); }

void OnScreenStick::Initialize(StickStyle style) {
  _stickStyle = style;
  Show(true);
  Ui::Current().Layout();
  PlaceRing(_anchoredStickPosition->ToScreen({}));
  Show(style == StickStyle::Anchored);
}

// Walking.

void OnScreenStick::OnUpdate() {
  if (!Managers::PlayerInputs->HearsMovement()) return CancelUsage(true);
  if (_purpose == StickPurpose::SkillAim) return;
  if (!_currentTouchId && !TryRegisterTouch(true)) return;
  const auto* touch = FindTouch();
  if (!touch) return CancelUsage(false);
  if (touch->Phase == TouchPhase::Moved) MoveKnob(touch->Position);
  if (touch->Phase >= TouchPhase::Ended && !TryRegisterTouch(false)) CancelUsage(false);
  if (_stickStyle == StickStyle::Floating) FollowFinger(touch->Position);
}

const ScreenTouch* OnScreenStick::FindTouch() const {
  auto touches = Input::Current().Touches();
  auto own = std::ranges::find_if(touches, [&](const auto& touch) { return touch.Id == _currentTouchId; });
  return own == touches.end() ? nullptr : &*own;
}

bool OnScreenStick::TouchEndedRecently() const { return GameClock.now < _touchEndedTime + TimeToTouchAgain; }

// Whoever kept his thumb there while he might not walk, or lifted it for a moment, goes on at once.
bool OnScreenStick::TryRegisterTouch(bool placesRing) {
  for (const auto& touch : Input::Current().Touches()) {
    if (touch.Phase >= TouchPhase::Ended || !IsOnStick(touch.Start)) continue;
    _currentTouchId = touch.Id;
    if (placesRing && _stickStyle != StickStyle::Anchored) {
      Show(true);
      const auto& last = Managers::PlayerInputs->StickRing;
      if (!TouchEndedRecently()) PlaceRing(last.Touch == touch.Id ? last.Middle : touch.Start);
    }
    if (_stickStyle == StickStyle::Anchored || touch.Phase != TouchPhase::Began || TouchEndedRecently())
      MoveKnob(touch.Position);
    return true;
  }
  return false;
}

bool OnScreenStick::IsOnStick(Vec2 screenPosition) const {
  if (!LayoutRect::Of(Owner())->ContainsOnScreen(screenPosition)) return false;
  const auto& hits = Ui::Current().HitTest(screenPosition);
  if (hits.empty()) return false;
  auto* top = hits.front();
  return top == &Owner() || top == &StickBackground->Owner() || top == &StickCenter->Owner();
}

void OnScreenStick::MoveKnob(Vec2 screenPosition) {
  StickCenter->Position = Offset(screenPosition).Shortened(Radius());
  _direction = Radius() > 0 ? StickCenter->Position / Radius() : Vec2();
}

void OnScreenStick::FollowFinger(Vec2 screenPosition) {
  Vec2 offset = Offset(screenPosition);
  float beyond = offset.Length() - (StickBackground->CurrentSize().x / 2 + FollowSlack);
  if (beyond <= 0) return;
  float scale = StickBackground->Canvas().Scale();
  float pixels = std::min(static_cast<float>(GameClock.delta) * FollowSpeed * scale, beyond);
  StickBackground->Position = StickBackground->Position + offset.Shortened(pixels) / scale;
}

void OnScreenStick::CancelUsage(bool cancelledFromOutside) {
  if (_purpose == StickPurpose::SkillAim) return EndAim();
  _direction = {};
  if (!_currentTouchId) return;
  Managers::PlayerInputs->StickRing = {*_currentTouchId,
                                       StickBackground->ToScreen(StickBackground->Area().Center())};
  if (_stickStyle == StickStyle::Anchored)
    StickCenter->Position = {};
  else
    Show(false);
  _currentTouchId.reset();
  if (!cancelledFromOutside) _touchEndedTime = GameClock.now;
}

// Aiming.

void OnScreenStick::BeginAim(Vec2 screenPosition) {
  _direction = {};
  Show(true);
  PlaceRing(_anchoredStickPosition->ToScreen({}));
  UpdateAim(screenPosition);
}

void OnScreenStick::UpdateAim(Vec2 screenPosition) {
  Vec2 offset = Offset(screenPosition);
  PointKnob(offset.Shortened(Radius()));
  _direction = offset.Length() > Radius() * _skillAimDeadZone ? offset.Normalized() : Vec2();
  UiUtils::SetShown(_pointer, _direction != Vec2());
}

void OnScreenStick::EndAim() {
  _direction = {};
  PointKnob({});
  Show(false);
}

// It is drawn as it looks to the left.
void OnScreenStick::PointKnob(Vec2 offset) {
  StickCenter->Position = offset;
  StickCenter->Owner().SetLocalRotation(offset == Vec2() ? 0 : std::atan2(-offset.y, -offset.x) * Degrees);
}

}  // namespace game
