#pragma once

#include <optional>

#include "engine/component.h"
#include "engine/input/input.h"
#include "engine/ui/layout_rect.h"
#include "game/core/engine_types.h"
#include "game/core/terms/settings.h"

namespace game {

// A stick under the player's thumb, as the player's inputs use it. Positions are pixels of the screen.
class IPlayerStick {
 public:
  virtual ~IPlayerStick() = default;

  virtual Vec2 Direction() const = 0;  // where the player wants to go, or to strike
  virtual void CancelUsage(bool cancelledFromOutside) = 0;

  // One that aims is moved by the button it belongs to.
  virtual void BeginAim(Vec2 screenPosition) = 0;
  virtual void UpdateAim(Vec2 screenPosition) = 0;
  virtual void EndAim() = 0;
};

// A ring with a knob. One moves the character: it takes the touch that lands on its area. The other one aims.
class OnScreenStick : public engine::Component, public IPlayerStick {
 public:
  enum class StickPurpose { Movement = 0, SkillAim = 1 };
  AUTHORED(engine::Component, _purpose, StickBackground, StickCenter, _anchoredStickPosition,
           _skillAimDeadZone, _pointer)

  Ref<engine::LayoutRect> StickBackground, StickCenter;  // the knob hangs in the middle of the ring

  void Initialize(StickStyle style);
  bool IsCurrentlyUsingStick() const { return _currentTouchId.has_value(); }

  Vec2 Direction() const override { return _direction; }
  void CancelUsage(bool cancelledFromOutside) override;
  void BeginAim(Vec2 screenPosition) override;
  void UpdateAim(Vec2 screenPosition) override;
  void EndAim() override;

  void OnCreated() override;
  void OnEnabled() override;
  void OnUpdate() override;
  void OnDisabled() override;

 private:
  StickPurpose _purpose = StickPurpose::Movement;
  Ref<engine::LayoutRect> _anchoredStickPosition;  // where it rests, or is shown while it aims
  float _skillAimDeadZone = 0.1f;                  // a part of its radius
  Ref<engine::SceneObject> _pointer;               // on the knob, while it has a direction; may be missing

  StickStyle _stickStyle = StickStyle::Basic;
  std::optional<int> _currentTouchId;
  double _touchEndedTime = -1;
  Vec2 _direction;

  float Radius() const;
  Vec2 Offset(Vec2 screenPosition) const;  // from the middle of the ring, in units of the canvas
  void PlaceRing(Vec2 screenPosition);
  void Show(bool isShown);
  bool TouchEndedRecently() const;
  const engine::ScreenTouch* FindTouch() const;
  bool TryRegisterTouch(bool placesRing);
  bool IsOnStick(Vec2 screenPosition) const;
  void MoveKnob(Vec2 screenPosition);
  void FollowFinger(Vec2 screenPosition);
  void PointKnob(Vec2 offset);
};

}  // namespace game
