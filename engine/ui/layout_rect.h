#pragma once

#include <vector>

#include "engine/component.h"
#include "engine/vec.h"

namespace engine {

class GroupFader;
class Mask;
class TemplateLoader;
class UiCanvas;
class UiPart;

enum class Alignment { BottomLeft, Bottom, BottomRight, Left, Center, Right, TopLeft, Top, TopRight };
// From the lower left corner, (0, 0), to the upper right one, (1, 1).
constexpr Vec2 PartOf(Alignment alignment) {
  int index = static_cast<int>(alignment);
  return {static_cast<float>(index % 3) / 2, static_cast<float>(index / 3) / 2};
}

// What of its parent a rectangle holds on to, and the point of it that is held. Content names an alignment;
// or "TopRow", "MiddleRow", "BottomRow", "LeftColumn", "CenterColumn", "RightColumn" and "Fill", which grow
// with the parent; or gives a record.
struct Anchor {
  AUTHORED(None, Min, Max, Pivot)
  Vec2 Min{0.5f, 0.5f}, Max{0.5f, 0.5f}, Pivot{0.5f, 0.5f};
};
void ReadAuthored(AuthoredValue value, Anchor& field, TemplateLoader& loader);

enum class FitsContent { None, Width, Height, Both };

// An element's place on a canvas. Its object stands where the pivot is, so moving, turning and scaling the
// object works as everywhere; on the screen's canvases the object's position is in pixels. Changed fields
// count from the next layout on, which comes before the frame is drawn: see Ui::Layout.
class LayoutRect : public Component {
 public:
  AUTHORED(Component, Anchor, Position, Size, Fits, Grow, IsFree)

  engine::Anchor Anchor;
  Vec2 Position;                         // of the pivot, from what it holds on to
  Vec2 Size;                             // beyond what lies between the anchors
  FitsContent Fits = FitsContent::None;  // takes its size from its text, picture, or row, column or grid
  float Grow = 0;                        // its share of the room that a row or column has left
  bool IsFree = false;                   // from the row, column or grid that it is in

  Vec2 CurrentSize() const { return _size; }
  void SetWidth(float width);  // whatever the anchors span; the height stays
  void SetHeight(float height);
  Rect Area() const;                           // in its own space, where the pivot is (0, 0)
  Rect AreaIn(const LayoutRect& other) const;  // the box around it in the other's space

  UiCanvas& Canvas() const;
  Vec2 ToScreen(Vec2 point) const;  // from its own space
  Vec2 FromScreen(Vec2 pixel) const;
  bool ContainsOnScreen(Vec2 pixel) const;
  bool IsUsable() const;  // active, and no group above forbids it

  static LayoutRect* Of(const SceneObject& object);
  LayoutRect* Parent() const;  // null for a canvas

  // How a control shows its state on what it carries.
  Vec2 ContentShift;
  float ContentAlpha = 1;

  void OnEnabled() override;
  void OnParentChanged() override;

 private:
  friend class LineLayout;
  friend class GridLayout;
  friend class ScrollView;
  friend class Ui;

  Vec2 _size, _preferred;
  Vec2 _corner;  // where a row, column or grid lets it begin, seen from the parent's lower left corner
  Vec2 _placed;  // where it put its object, so that it notices when others move that
  bool _isPlaced = false, _isDriven = false;

  std::vector<LayoutRect*> _children;  // active ones, only during a layout
  // Found once, since every frame needs them.
  mutable std::vector<UiPart*> _parts;
  mutable GroupFader* _group = nullptr;
  mutable Mask* _mask = nullptr;
  mutable size_t _knownComponents = 0;

  void FindParts() const;
  float Wanted(int axis) const;
  void Measure(int axis);
  void Settle(int axis, const LayoutRect* parent);
  void Drive(int axis, float start, float size);
  Vec2 Held(const LayoutRect& parent) const;
  void Put(const LayoutRect& parent);
};

// A component that shows something in its object's rectangle, or arranges what stands in it.
class UiPart : public Component {
 public:
  AUTHORED(Component)

  LayoutRect& OwnRect() const;

 protected:
  friend class LayoutRect;
  friend class Ui;

  // Axis 0 is the width, which is settled before the height is asked for.
  virtual float Preferred(int) { return 0; }
  virtual void Arrange(int) {}
  virtual void Draw(class Painter&) {}
  virtual bool StopsPointers(Vec2) { return false; }  // at a point in its own space
};

}  // namespace engine
