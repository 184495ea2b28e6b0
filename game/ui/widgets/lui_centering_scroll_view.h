#pragma once

#include <vector>

#include "engine/ui/scroll_view.h"
#include "game/core/engine_types.h"

namespace game {

enum class ScrollAxis { Horizontal = 0, Vertical = 1 };

// Has the scroll view on its object come to rest with one child in the middle. Children are those that are
// active.
class LuiCenteringScrollView : public engine::Component,
                               public engine::DragListener,
                               public engine::WheelListener {
 public:
  AUTHORED(engine::Component, _axis, _snapDuration, _snapVelocityThreshold, _moveToOtherElementThreshold,
           _snapOnEnable, _initialCenteredIndex, _autoAdjustEdgePadding)

  engine::SafeAction<> DragBegun, SnapEnded;
  engine::SafeAction<int> DragEnded;  // with the index of the child that it moves to

  void CenterOnIndex(int index, bool animated);
  void InitializeScrollPosition(int initialCenteredIndex);  // once the new content has its places
  int CurrentCenteredIndex() const { return _currentCenteredIndex; }

  void OnBeginDrag(engine::PointerEvent& event) override;
  void OnEndDrag(engine::PointerEvent& event) override;
  void OnWheel(Vec2 turned) override;  // leads to the neighbour

  void OnCreated() override;
  void OnEnabled() override;
  void OnDisabled() override;

 private:
  ScrollAxis _axis = ScrollAxis::Horizontal;
  float _snapDuration = 0.2f;
  float _snapVelocityThreshold = 1000;  // units a second: faster than this, it goes on after a drag
  // How much of the way to its neighbour the child in the middle has to be dragged before that takes its
  // place.
  float _moveToOtherElementThreshold = 0.5f;
  bool _snapOnEnable = false;
  int _initialCenteredIndex = 0;
  bool _autoAdjustEdgePadding = true;  // so that the first and the last child can get to the middle, too

  Ref<engine::ScrollView> _scrollRect;
  Ref<engine::LineLayout> _layoutGroup;  // of the content, if it is a row or column along the axis
  engine::Padding _initialPadding;
  Ref<engine::LayoutRect> _currentCenteredChild;
  int _currentCenteredIndex = -1;
  engine::RoutineHandle _snap, _waitForVelocity;

  float Along(Vec2 value) const { return _axis == ScrollAxis::Horizontal ? value.x : value.y; }
  std::vector<engine::LayoutRect*> ActiveChildren() const;
  float FromMiddle(const engine::LayoutRect& child) const;
  float Hidden() const;  // how much longer the content is than what is seen of it
  float Position() const { return Along(_scrollRect->NormalizedPosition()); }
  void SetPosition(float part);

  void RefreshEdgePadding();
  void CenterOnChild(engine::LayoutRect& child, int index, bool animated);
  void Rest(const Ref<engine::LayoutRect>& child, int index);
  int DragTarget() const;
  Routine CenterAtEndOfFrame(int index);
  Routine SnapTo(float target, float duration, Ref<engine::LayoutRect> child, int index);
  Routine WaitForVelocityThenSnap();
};

}  // namespace game
