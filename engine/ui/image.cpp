#include "engine/ui/image.h"

#include <algorithm>
#include <cmath>

#include "engine/template.h"
#include "engine/ui/painter.h"
#include "engine/ui/ui_canvas.h"

namespace engine {

REGISTER_TYPE(Image);
REGISTER_TYPE(Spotlight);

namespace {
Vec2 PixelsOf(const Sprite& sprite) {
  return {static_cast<float>(sprite.Image().Width), static_cast<float>(sprite.Image().Height)};
}
}  // namespace

float Image::Preferred(int axis) {
  Vec2 size = Sprite ? PixelsOf(*Sprite) * UnitsPerPixel : Vec2();
  return axis == 0 ? size.x : size.y;
}

Rect Image::Shown(const Rect& area) const {
  Rect shown = area;
  Vec2 part = area.Size() * std::clamp(FillAmount, 0.f, 1.f);
  if (Fill == ImageFill::FromLeft) shown.max.x = area.min.x + part.x;
  if (Fill == ImageFill::FromRight) shown.min.x = area.max.x - part.x;
  if (Fill == ImageFill::FromBottom) shown.max.y = area.min.y + part.y;
  if (Fill == ImageFill::FromTop) shown.min.y = area.max.y - part.y;
  return shown;
}

void Image::Draw(Painter& painter) {
  Rect area = OwnRect().Area();
  if (!Sprite) {
    if (Fill == ImageFill::Clockwise) return painter.DrawSector(nullptr, {}, area, Color, FillAmount);
    return painter.Fill(Shown(area), Color);
  }
  Vec2 pixels = PixelsOf(*Sprite);
  if (Sprite->Border()) return DrawFrame(painter, area, Shown(area));
  if (!IsStretched) {
    Vec2 fitting = area.Size() * painter.Scale / pixels;
    float times = std::min(fitting.x, fitting.y);
    if (times >= 2) times = std::floor(times + 0.01f);  // below, whole pixels would cost too much of its size
    Vec2 half = pixels * times / painter.Scale / 2;
    area = {area.Center() - half, area.Center() + half};
  }
  if (Fill == ImageFill::Clockwise)
    return painter.DrawSector(&Sprite->Texture(), {{}, pixels}, area, Color, FillAmount);
  Rect shown = Shown(area);
  Vec2 from = (shown.min - area.min) / area.Size(), to = (shown.max - area.min) / area.Size();
  painter.Draw(Sprite->Texture(),
               {{pixels.x * from.x, pixels.y * (1 - to.y)}, {pixels.x * to.x, pixels.y * (1 - from.y)}},
               shown, Color);
}

void Image::DrawFrame(Painter& painter, const Rect& area, const Rect& shown) const {
  auto [left, top, right, bottom] = Sprite->Border();
  Vec2 pixels = PixelsOf(*Sprite);
  // Where the nine parts begin and end, on the sprite and on the canvas; a frame that is too small has
  // thinner edges.
  auto cuts = [](float size, int first, int last, float length, float begin, float(&on)[4], float(&at)[4]) {
    auto a = static_cast<float>(first), b = static_cast<float>(last);
    float thick = std::min(UnitsPerPixel, length / std::max(1.f, a + b));
    on[0] = 0, on[1] = a, on[2] = size - b, on[3] = size;
    at[0] = begin, at[1] = begin + a * thick, at[2] = begin + length - b * thick, at[3] = begin + length;
  };
  float onX[4], onY[4], atX[4], atY[4];
  cuts(pixels.x, left, right, area.Size().x, area.min.x, onX, atX);
  cuts(pixels.y, bottom, top, area.Size().y, area.min.y, onY, atY);
  auto isEmpty = [&](int column, int row) {  // the middle of a rim may be as large as the screen
    for (int y = static_cast<int>(pixels.y - onY[row + 1]); y < static_cast<int>(pixels.y - onY[row]); ++y)
      for (int x = static_cast<int>(onX[column]); x < static_cast<int>(onX[column + 1]); ++x)
        if (Sprite->Image().At(x, y) >> 24) return false;
    return true;
  };
  for (int row = 0; row < 3; ++row)
    for (int column = 0; column < 3; ++column) {
      if (isEmpty(column, row)) continue;
      Rect at{{atX[column], atY[row]}, {atX[column + 1], atY[row + 1]}}, seen = at.Shared(shown);
      if (seen.max.x <= seen.min.x || seen.max.y <= seen.min.y) continue;
      Vec2 from = (seen.min - at.min) / at.Size(), to = (seen.max - at.min) / at.Size();
      auto on = [](const float(&cut)[4], int index, float part) {
        return Lerp(cut[index], cut[index + 1], part);
      };
      painter.Draw(Sprite->Texture(),
                   {{on(onX, column, from.x), pixels.y - on(onY, row, to.y)},
                    {on(onX, column, to.x), pixels.y - on(onY, row, from.y)}},
                   seen, Color);
    }
}

Rect Spotlight::Hole() const {
  if (!Target) return {};
  Rect hole = Target->AreaIn(OwnRect());
  return {hole.min - Vec2{Margin, Margin}, hole.max + Vec2{Margin, Margin}};
}

void Spotlight::Draw(Painter& painter) {
  Rect area = OwnRect().Area(), hole = Hole().Shared(area);
  if (!Target) return painter.Fill(area, Color);
  painter.Fill({area.min, {area.max.x, hole.min.y}}, Color);
  painter.Fill({{area.min.x, hole.max.y}, area.max}, Color);
  painter.Fill({{area.min.x, hole.min.y}, {hole.min.x, hole.max.y}}, Color);
  painter.Fill({{hole.max.x, hole.min.y}, {area.max.x, hole.max.y}}, Color);
}

bool Spotlight::StopsPointers(Vec2 point) { return Graphic::StopsPointers(point) && !Hole().Contains(point); }

}  // namespace engine
