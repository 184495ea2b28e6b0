#pragma once

#include <optional>

#include "engine/component.h"
#include "engine/ui/events.h"
#include "game/core/engine_types.h"

namespace game {

class LuiButton;

// The button that strikes: as long as it is held, or where the finger that holds it points.
class MainSkillButtonInput : public engine::Component,
                             public engine::PressListener,
                             public engine::DragListener {
 public:
  AUTHORED(engine::Component, _button)

  void OnPointerDown(engine::PointerEvent& event) override;
  void OnPointerUp(engine::PointerEvent& event) override;
  void OnDragPrepared(engine::PointerEvent& event) override { event.HasThreshold = false; }
  void OnDrag(engine::PointerEvent& event) override;

  void OnUpdate() override;
  void OnDisabled() override { CancelPointer(); }

 private:
  Ref<LuiButton> _button;
  std::optional<int> _pointerId;

  bool CanUseButton() const;
  bool IsHeldBy(const engine::PointerEvent& event) const;
  void LetGoIfEnded();
  void CancelPointer();
};

}  // namespace game
