#pragma once

#include "engine/ui/scroll_view.h"
#include "game/core/engine_types.h"

// Keys and gamepads in what scrolls.

namespace game {

// Leads from line to line of the recycling list on its object, also to cells that do not exist yet.
class LuiLoopScrollRectNavigation : public engine::Component {
 public:
  AUTHORED(engine::Component, _scrollDuration, _viewportPadding, _selectableBeforeStart, _selectableAfterEnd)

  void OnMove(int currentIndex, engine::MoveDirection direction);
  void SelectCell(int index);  // once it can be seen
  void OnCellSelected(int index);
  void LeadBeforeStart(const Ref<engine::Selectable>& selectable) { _selectableBeforeStart = selectable; }

  void OnDisabled() override { CancelSelection(); }

 private:
  float _scrollDuration = 0.08f;
  float _viewportPadding = 8;
  // Where the focus goes beyond either end.
  Ref<engine::Selectable> _selectableBeforeStart, _selectableAfterEnd;

  engine::RoutineHandle _selectCell;
  int _pendingIndex = -1;  // waits until it can be seen

  engine::RecyclingList& List() const { return Get<engine::RecyclingList>(); }
  bool SelectIfVisible(int index) const;
  Routine SelectCellWhenVisible(int index);
  void CancelSelection();
};

// Beside the button of each cell. The list's data source tells it which one it is.
class LuiLoopScrollRectCellNavigation : public engine::Component,
                                        public engine::MoveListener,
                                        public engine::SelectListener {
 public:
  AUTHORED(engine::Component)
  int Index = -1;

  void OnMove(engine::MoveEvent& event) override;
  void OnSelect() override;

 private:
  LuiLoopScrollRectNavigation* Navigation() const {
    return Owner().FindInParents<LuiLoopScrollRectNavigation>();
  }
};

// Scrolls so far that what is selected can be seen whole.
class LuiScrollRectNavigation : public engine::Component {
 public:
  AUTHORED(engine::Component, _scrollDuration, _viewportPadding)
  void OnCellSelected(const engine::LayoutRect& cell);

 private:
  float _scrollDuration = 0.08f;
  float _viewportPadding = 8;
};

// On each control in such a view.
class LuiScrollRectCellNavigation : public engine::Component, public engine::SelectListener {
 public:
  AUTHORED(engine::Component, OverriddenCellObject)
  Ref<engine::LayoutRect> OverriddenCellObject;  // to be seen in place of its own

  void OnSelect() override;
};

}  // namespace game
