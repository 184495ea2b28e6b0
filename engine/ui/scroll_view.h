#pragma once

#include <vector>

#include "engine/ui/controls.h"
#include "engine/ui/layout_groups.h"

namespace engine {

enum class ScrollMovement { Unrestricted, Elastic, Clamped };

// Lets a finger, the wheel or its bar move what is larger than itself. Whatever else listens on its object
// hears the same drags and turns of the wheel.
class ScrollView : public UiPart, public DragListener, public WheelListener {
 public:
  AUTHORED(UiPart, Content, Viewport, IsHorizontal, IsVertical, Movement, VerticalBar, MaxHeight)

  Ref<LayoutRect> Content, Viewport;  // without a viewport it is its own
  bool IsHorizontal = false, IsVertical = true;
  ScrollMovement Movement = ScrollMovement::Elastic;
  Ref<Slider> VerticalBar;  // seen while there is something to scroll
  float MaxHeight = 0;      // of one that fits its content
  Vec2 Velocity;            // of the content, in units a second

  // From 0, where the left or lower end is seen, to 1.
  Vec2 NormalizedPosition() const;
  void SetHorizontalPosition(float part);
  void SetVerticalPosition(float part);
  void MoveBy(Vec2 way);                  // at once, and as far as it likes
  void GlideBy(Vec2 way, float seconds);  // until somebody drags or turns the wheel
  void Stop();
  const LayoutRect& View() const { return Viewport ? *Viewport : OwnRect(); }

  void OnBeginDrag(PointerEvent& event) override;
  void OnDrag(PointerEvent& event) override;
  void OnEndDrag(PointerEvent& event) override;
  void OnWheel(Vec2 turned) override;
  void OnEnabled() override;
  void OnLateUpdate() override;
  void OnDisabled() override;

 protected:
  Vec2 Freedom() const { return {IsHorizontal ? 1.f : 0, IsVertical ? 1.f : 0}; }
  Vec2 Outside() const;
  float Preferred(int axis) override;

 private:
  bool _isDragged = false;
  Vec2 _before;  // where the content was in the last frame
  Vec2 _glide;
  float _glideTime = 0;

  void MoveOn(float seconds);
  void ShowBar();
  void MoveVertically(float part) { SetVerticalPosition(part); }
};

// Where a list takes its cells from, and gives them back to.
struct CellSource {
  virtual SceneObject& GetObject(int index) = 0;
  virtual void ReturnObject(SceneObject& cell) = 0;
  virtual ~CellSource() = default;
};
struct CellDataSource {
  virtual void ProvideData(SceneObject& cell, int index) = 0;
  virtual ~CellDataSource() = default;
};

// Thousands of things, of which only those have a cell that can be seen. Its content has a GridLayout and
// takes its size from it; one cell a line makes it a plain list.
class RecyclingList : public ScrollView {
 public:
  AUTHORED(ScrollView)

  Ref<CellSource> Cells;
  Ref<CellDataSource> Data;

  int Total() const { return _total; }
  void SetTotal(int total);
  void RefillFrom(int index, float offset = 0);  // with new cells, that one's line being the first
  void RefreshCells();                           // the same cells get their data again
  void ScrollToCell(int index, float seconds, float margin = 0);  // only as far as it takes to see all of it
  SceneObject* CellAt(int index) const;                           // null when it can't be seen

  void OnLateUpdate() override;
  void OnDestroyed() override { ReturnAll(); }

 private:
  int _total = 0, _first = 0;  // the first one that has a cell
  std::vector<Ref<SceneObject>> _cells;

  GridLayout& Grid() const;
  void Fill();
  void ReturnAll();
  void Return(size_t place);
};

}  // namespace engine
