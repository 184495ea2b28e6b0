#pragma once

#include <vector>

#include "engine/ui/scroll_view.h"
#include "game/core/engine_types.h"
#include "game/core/misc_math.h"
#include "game/ui/widgets/ui_utils.h"

namespace game {

// Has the scroll view on its object begin at its start, and hold still when there is nothing to scroll.
class LuiScrollViewAligner : public engine::Component {
 public:
  AUTHORED(engine::Component, _alignOnEveryEnable)
  void OnCreated() override;
  void OnEnabled() override;

 private:
  bool _alignOnEveryEnable = true;
  bool _initialHorizontal = false, _initialVertical = false;
  bool _wasAligned = false;
  Routine Align();
};

// A shadow at one edge of the scroll view above it, which fades as the content comes to its end there.
class LuiScrollViewEndGradient : public engine::Component {
 public:
  AUTHORED(engine::Component)
  void OnLateUpdate() override;
};

// Elements in rows, each in the middle. Its first child is the first row.
class LuiCenteredMultilineDisplay : public engine::Component {
 public:
  AUTHORED(engine::Component, _elementsBeforeAddingLine, _maxLinesAmount, _elementSize)

  template <class Element>
  std::vector<Element*> Initialize(const engine::AssetRef<engine::SceneObject>& element, int elementsAmount) {
    int lines = std::min(_maxLinesAmount,
                         (elementsAmount + _elementsBeforeAddingLine - 1) / _elementsBeforeAddingLine);
    auto rows = UiUtils::EnsureChildrenElementsAmount<engine::RowLayout>(Owner(), lines);
    auto amounts = MiscMath::SplitWithoutBalancing(elementsAmount, lines);
    std::vector<Element*> elements;
    for (size_t i = 0; i < rows.size(); ++i) {
      for (auto* added :
           UiUtils::EnsureChildrenElementsAmount<Element>(rows[i]->Owner(), element, amounts[i])) {
        engine::LayoutRect::Of(added->Owner())->Size = _elementSize;
        elements.push_back(added);
      }
    }
    return elements;
  }

 private:
  int _elementsBeforeAddingLine = 4;
  int _maxLinesAmount = 2;
  Vec2 _elementSize{108, 108};
};

}  // namespace game
