#pragma once

#include <vector>

#include "engine/single.h"
#include "engine/ui/layout_rect.h"
#include "engine/world.h"

namespace engine {

class Dispatcher;
class Selectable;

// All canvases: gives their elements a place in each frame, and draws them over the world. The same with and
// without a window.
class Ui : public Object, public Single<Ui> {
 public:
  Ui();

  void Layout();  // at once: sizes and places are right when it returns
  void Draw();

  // The elements at a pixel that stop pointers, topmost first. Pixels count from the lower left corner of the
  // screen, as touches do. The list lasts until the next call.
  const std::vector<SceneObject*>& HitTest(Vec2 pixel);

  // Every active element as it is seen, the lowest first. The list lasts until the next call.
  struct Shown {
    LayoutRect* Element;
    Transform ToScreen;  // from the world
    float Scale;         // pixels for one unit of its canvas
    float Alpha;
    bool BlocksInput;
    Rect Clip;  // the part of the screen where it shows
  };
  const std::vector<Shown>& Look();

  Dispatcher* ActiveDispatcher();  // the latest one that is enabled; null without any
  std::vector<Selectable*> Selectables();

  // Called when these begin to run.
  void Add(UiCanvas& canvas);
  void Add(Dispatcher& dispatcher);
  void Add(Selectable& selectable);

 private:
  HookList _canvases, _dispatchers, _selectables;
  std::vector<UiCanvas*> _sorted;
  std::vector<LayoutRect*> _rects;  // of the canvas that is being laid out, parents first
  std::vector<Shown> _shown;
  std::vector<SceneObject*> _hits;

  const std::vector<UiCanvas*>& Canvases();  // in the order in which they are drawn
  void Collect(LayoutRect& rect);
  void Look(LayoutRect& rect, Shown seen);
  void Step();
  void LetGo();
};

}  // namespace engine
