#include "engine/ui/ui_canvas.h"

#include <algorithm>
#include <cmath>

#include "engine/drawing/camera.h"
#include "engine/drawing/drawing.h"
#include "engine/drawing/screen.h"
#include "engine/template.h"
#include "engine/ui/ui.h"

namespace engine {

REGISTER_TYPE(UiCanvas);
REGISTER_TYPE(SafeArea);
REGISTER_TYPE(GroupFader);
REGISTER_TYPE(Mask);

namespace {
constexpr Vec2 SmallestScreen{1920, 1080};
constexpr float UnitsPerTile = 96;

float ScreenScale() {
  Vec2 fitting = Screen::CurrentSize() / SmallestScreen * UnitsPerPixel;
  float pixel = std::min(fitting.x, fitting.y);
  // On the smallest screens, letters that can be read are worth more than even pixels.
  return (pixel >= 2 ? std::floor(pixel) : pixel) / UnitsPerPixel;
}
}  // namespace

void UiCanvas::OnEnabled() {
  if (!Ui::Exists()) return;
  Ui::Current().Add(*this);
  Fit();
}

void UiCanvas::Fit() {
  LayoutRect& rect = OwnRect();
  if (IsInWorld) {
    auto* parent = Owner().Parent();
    Vec2 above = parent ? parent->Place().Scale() : Vec2{1, 1};
    if (above.x != 0 && above.y != 0) Owner().SetLocalScale(Vec2{1, 1} / UnitsPerTile / above);
    Owner().SetRotation(0);
  } else {
    float scale = ScreenScale();
    rect.Size = Screen::CurrentSize() / scale;
    Owner().SetPosition(Screen::CurrentSize() / 2);
    Owner().SetLocalScale({scale, scale});
  }
}

float UiCanvas::Scale() const { return (ToScreen() * Owner().Place()).right.Length(); }

Transform UiCanvas::ToScreen() const {
  if (!IsInWorld) return {};
  auto* camera = Drawing::Exists() ? Drawing::Current().MainCamera() : nullptr;
  if (!camera) return {};
  Vec2 origin = camera->WorldToScreen({});
  return {camera->WorldToScreen({1, 0}) - origin, camera->WorldToScreen({0, 1}) - origin, origin};
}

void SafeArea::OnLateUpdate() {
  Vec2 screen = Screen::CurrentSize();
  constexpr float LongScreen = 1.9f, Notch = 84;
  float sides = screen.x > screen.y * LongScreen ? Notch : Margin;
  OwnRect().Size = Vec2{std::max(sides, Margin), Margin} * -2;
}

}  // namespace engine
