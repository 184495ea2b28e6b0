#include "engine/ui/ui.h"

#include <algorithm>
#include <tuple>

#include "engine/drawing/drawing.h"
#include "engine/drawing/screen.h"
#include "engine/ui/dispatcher.h"
#include "engine/ui/image.h"
#include "engine/ui/painter.h"
#include "engine/ui/selectable.h"
#include "engine/ui/ui_canvas.h"

namespace engine {

Ui::Ui() {
  auto& world = World::Current();
  world.At(FramePhase::Input) += {this, &Ui::Step};
  world.FocusLost += {this, &Ui::LetGo};
  world.Paused += {this, [this](bool) { LetGo(); }};
  world.At(FramePhase::Layout) += {this, &Ui::Layout};
  world.At(FramePhase::Drawing) += {this, &Ui::Draw};
}

void Ui::Add(UiCanvas& canvas) { _canvases.Add(canvas); }
void Ui::Add(Dispatcher& dispatcher) { _dispatchers.Add(dispatcher); }
void Ui::Add(Selectable& selectable) { _selectables.Add(selectable); }

void Ui::Step() {
  if (auto* dispatcher = ActiveDispatcher()) dispatcher->Step();
}

// Who turns away with a finger on a button doesn't mean to press it.
void Ui::LetGo() {
  if (auto* dispatcher = ActiveDispatcher()) dispatcher->CancelPresses();
}

Dispatcher* Ui::ActiveDispatcher() {
  Dispatcher* latest = nullptr;
  _dispatchers.Walk([&](Component& dispatcher) { latest = static_cast<Dispatcher*>(&dispatcher); });
  return latest;
}

std::vector<Selectable*> Ui::Selectables() {
  std::vector<Selectable*> running;
  _selectables.Walk([&](Component& selectable) { running.push_back(static_cast<Selectable*>(&selectable)); });
  return running;
}

const std::vector<UiCanvas*>& Ui::Canvases() {
  _sorted.clear();
  _canvases.Walk([this](Component& canvas) { _sorted.push_back(static_cast<UiCanvas*>(&canvas)); });
  auto isBehind = [](const UiCanvas* a, const UiCanvas* b) {
    auto depth = [](const UiCanvas* canvas) {
      float y = canvas->IsInWorld ? -canvas->Owner().Position().y : 0;
      return std::tuple(!canvas->IsInWorld, canvas->Order, y);
    };
    return depth(a) < depth(b);
  };
  for (size_t i = 1; i < _sorted.size(); ++i)  // they are few, nearly always in order, and equal ones stay so
    for (size_t j = i; j > 0 && isBehind(_sorted[j], _sorted[j - 1]); --j)
      std::swap(_sorted[j], _sorted[j - 1]);
  return _sorted;
}

void Ui::Collect(LayoutRect& rect) {
  rect.FindParts();
  rect._isDriven = false;
  _rects.push_back(&rect);
  for (auto& child : rect.Owner().Children())
    if (child->IsActiveSelf())
      if (auto* below = LayoutRect::Of(*child)) {
        rect._children.push_back(below);
        Collect(*below);
      }
}

void Ui::Layout() {
  for (auto* canvas : Canvases()) {
    canvas->Fit();
    _rects.clear();
    Collect(canvas->OwnRect());
    for (int axis : {0, 1}) {
      for (size_t i = _rects.size(); i-- > 0;) _rects[i]->Measure(axis);
      _rects[0]->Settle(axis, nullptr);
      for (auto* rect : _rects)
        for (auto* child : rect->_children) child->Settle(axis, rect);
    }
    for (auto* rect : _rects) {
      for (auto* child : rect->_children) child->Put(*rect);
      rect->_children.clear();  // they may be gone by the next time
    }
  }
}

const std::vector<Ui::Shown>& Ui::Look() {
  _shown.clear();
  for (auto* canvas : Canvases())
    Look(canvas->OwnRect(),
         {nullptr, canvas->ToScreen(), canvas->Scale(), 1, true, {{}, Screen::CurrentSize()}});
  return _shown;
}

void Ui::Look(LayoutRect& rect, Shown seen) {
  rect.FindParts();
  if (auto* group = rect._group; group && group->IsEnabled()) {
    seen.Alpha *= group->Alpha;
    seen.BlocksInput &= group->BlocksInput;
  }
  seen.Element = &rect;
  _shown.push_back(seen);
  if (rect._mask && rect._mask->IsEnabled()) {
    Rect area = rect.Area();
    Vec2 corner = seen.ToScreen.Point(rect.Owner().Place().Point(area.min)),
         opposite = seen.ToScreen.Point(rect.Owner().Place().Point(area.max));
    seen.Clip = seen.Clip.Shared({Min(corner, opposite), Max(corner, opposite)});
  }
  seen.Alpha *= rect.ContentAlpha;
  for (auto& child : rect.Owner().Children())
    if (child->IsActiveSelf())
      if (auto* below = LayoutRect::Of(*child)) Look(*below, seen);
}

void Ui::Draw() {
  bool isSeen = !Drawing::Exists() || Drawing::Current().DrawsEachFrame;
  if (!Screen::Exists() || !isSeen) return;
  Painter painter(Screen::Current().Renderer(), Screen::CurrentSize());
  Rect clip{{}, Screen::CurrentSize()};
  for (auto& shown : Look()) {
    if (shown.Alpha <= 0 || shown.Clip.max.x <= shown.Clip.min.x || shown.Clip.max.y <= shown.Clip.min.y)
      continue;
    if (shown.Clip != clip) painter.Clip(clip = shown.Clip);
    painter.Place = shown.ToScreen * shown.Element->Owner().Place();
    painter.Scale = shown.Scale;
    painter.Alpha = shown.Alpha;
    for (auto* part : shown.Element->_parts)
      if (part->IsEnabled()) Guarded(part, "Draw", [&] { part->Draw(painter); });
  }
  painter.StopClipping();
}

const std::vector<SceneObject*>& Ui::HitTest(Vec2 pixel) {
  _hits.clear();
  for (auto& shown : Look()) {
    if (!shown.BlocksInput || !shown.Clip.Contains(pixel)) continue;
    auto& object = shown.Element->Owner();
    Vec2 point = object.Place().InversePoint(shown.ToScreen.InversePoint(pixel));
    for (auto* part : shown.Element->_parts)
      if (part->IsEnabled() && part->StopsPointers(point)) {
        _hits.push_back(&object);
        break;
      }
  }
  std::reverse(_hits.begin(), _hits.end());
  return _hits;
}

}  // namespace engine
