#pragma once

#include "engine/ui/layout_rect.h"

namespace engine {

// Room along the inner edges. Content writes one number for all, [sideways, above and below], or [left, top,
// right, bottom].
struct Padding {
  float Left = 0, Top = 0, Right = 0, Bottom = 0;
};
void ReadAuthored(AuthoredValue value, Padding& field, TemplateLoader& loader);

// Gives the active elements below it their places.
class LayoutGroup : public UiPart {
 public:
  AUTHORED(UiPart, Padding, Align)

  engine::Padding Padding;
  Alignment Align = Alignment::Center;  // of what has room to spare

 protected:
  float Begin(int axis) const { return axis == 0 ? Padding.Left : Padding.Bottom; }
  float Edges(int axis) const {
    return axis == 0 ? Padding.Left + Padding.Right : Padding.Top + Padding.Bottom;
  }
};

// One after the other. They keep their size, except for those that grow.
class LineLayout : public LayoutGroup {
 public:
  AUTHORED(LayoutGroup, Spacing, Stretches)

  float Spacing = 0;
  bool Stretches = false;  // them to the row's whole height, or the column's whole width

 protected:
  virtual int Along() const = 0;
  float Preferred(int axis) override;
  void Arrange(int axis) override;
};

class RowLayout : public LineLayout {  // from left to right
 public:
  AUTHORED(LineLayout)

 protected:
  int Along() const override { return 0; }
};

class ColumnLayout : public LineLayout {  // from top to bottom
 public:
  AUTHORED(LineLayout)

 protected:
  int Along() const override { return 1; }
};

// In cells of one size, line by line from the top; or column by column from the left.
class GridLayout : public LayoutGroup {
 public:
  AUTHORED(LayoutGroup, CellSize, Spacing, PerLine, FillsColumns)

  Vec2 CellSize{96, 96}, Spacing;
  int PerLine = 0;  // as many as fit
  bool FillsColumns = false;

  int CellsPerLine() const;
  Rect CellArea(int index) const;  // in its own space

  // Of a list that has only some of its elements: how many come before them, and how many there are in all.
  int Skipped = 0, Total = 0;

 protected:
  float Preferred(int axis) override;
  void Arrange(int axis) override;

 private:
  int _present = 0;  // elements that take a cell

  void CountElements();
  int Lines() const;
  float Length(int axis) const;                // of all cells
  float CellStart(int axis, int index) const;  // from the lower left corner
};

}  // namespace engine
