#pragma once

#include "engine/component.h"
#include "engine/sound/sound.h"
#include "engine/ui/keeps_selection.h"
#include "engine/ui/selectable.h"
#include "engine/ui/ui_canvas.h"
#include "game/core/engine_types.h"
#include "game/ui/framework/lui_screen.h"

namespace game {

// A small panel beside what was pressed. Whoever uses keys is led to it, and back.
class LuiTooltip : public engine::Component, public ILuiScreen, public engine::KeepsSelection {
 public:
  AUTHORED(engine::Component, _showSound, _hideSound, _restingPlace)
  OPERATIONS(engine::Component, Hide)

  // On the side that has more room, or right over the pressed element.
  void Display(const engine::SceneObject* pressPosition, bool placeOnTransformPosition = false);
  void Hide();
  engine::SafeAction<> OnHiding;   // while what is on it can still be seen
  Ref<engine::Selectable> Opener;  // gets the selection back, unless a listener leads it elsewhere

  engine::Selectable* RestingPlace() const override { return _restingPlace.Get(); }

  ScreenKind Kind() const override { return ScreenKind::Tooltip; }
  engine::SceneObject& ScreenObject() const override { return Owner(); }
  void SetInteractable(bool interactable) override {
    Owner().FindOrAdd<engine::GroupFader>().IsInteractable = interactable;
  }
  void SelectDefaultButton() override {}
  bool CanBeClosedWithBackButton() const override { return true; }
  bool CanClose() const override { return true; }
  void GoBack() override { Hide(); }

  void OnCreated() override;
  void OnDisabled() override;

 private:
  Ref<engine::SoundEvent> _showSound, _hideSound;
  Ref<engine::Selectable> _restingPlace;  // where a press does nothing
  bool _hasBeenDisplayed = false;

  void Place(Vec2 pivot, Vec2 position);
  void AdjustTooltipPosition(Vec2 pressed);
};

// Somebody's speech.
class LuiBubbleTooltip : public engine::Component {
 public:
  AUTHORED(engine::Component)
  OPERATIONS(engine::Component, OnClose)
  void OnClose() { Owner().SetActive(false); }
};

}  // namespace game
