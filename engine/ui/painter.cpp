#include "engine/ui/painter.h"

#include <SDL2/SDL.h>

#include <array>
#include <cmath>

#include "engine/drawing/screen.h"

namespace engine {

namespace {
Uint8 ToByte(float value) { return static_cast<Uint8>(std::lround(std::clamp(value, 0.f, 1.f) * 255)); }
}  // namespace

Vec2 Painter::OnScreen(Vec2 point) const {
  Vec2 pixel = Place.Point(point);
  if (Place.right.y == 0 && Place.up.x == 0) {
    constexpr float Half = 0.51f;  // so that neighbours who meet at a half agree in spite of rounding errors
    pixel = {std::floor(pixel.x + Half), std::floor(pixel.y + Half)};
  }
  return {pixel.x, _screen.y - pixel.y};
}

SDL_Vertex Painter::Vertex(Vec2 point, Color color) const {
  Vec2 pixel = OnScreen(point);
  return {{pixel.x, pixel.y},
          {ToByte(color.r), ToByte(color.g), ToByte(color.b), ToByte(color.a * Alpha)},
          {point.x, point.y}};
}

// A fan around the first corner. Its texture coordinates come as places in the area.
void Painter::Triangles(const ScreenTexture* texture, const Rect& part, const Rect& area,
                        std::span<SDL_Vertex> corners) {
  SDL_Texture* drawn = texture ? texture->Get() : nullptr;
  int width = 1, height = 1;
  if (drawn) SDL_QueryTexture(drawn, nullptr, nullptr, &width, &height);
  Vec2 size = area.Size(), texels{static_cast<float>(width), static_cast<float>(height)};
  for (auto& corner : corners) {
    Vec2 place = (Vec2{corner.tex_coord.x, corner.tex_coord.y} - area.min) / size;
    Vec2 texel = (part.min + part.Size() * Vec2{place.x, 1 - place.y}) / texels;
    corner.tex_coord = {texel.x, texel.y};
  }
  static constexpr std::array Fan{0, 1, 2, 0, 2, 3, 0, 3, 4, 0, 4, 5, 0, 5, 6};
  SDL_SetRenderDrawBlendMode(_renderer, SDL_BLENDMODE_BLEND);
  SDL_RenderGeometry(_renderer, drawn, corners.data(), static_cast<int>(corners.size()), Fan.data(),
                     3 * (static_cast<int>(corners.size()) - 2));
}

void Painter::Quad(const ScreenTexture* texture, const Rect& part, const Rect& area, const Shade& shade) {
  bool isSeen = Alpha > 0 && (shade.Upper.a > 0 || shade.Lower.a > 0);
  if (!isSeen || area.max.x <= area.min.x || area.max.y <= area.min.y) return;
  std::array corners{Vertex({area.min.x, area.max.y}, shade.Upper), Vertex(area.max, shade.Upper),
                     Vertex({area.max.x, area.min.y}, shade.Lower), Vertex(area.min, shade.Lower)};
  Triangles(texture, part, area, corners);
}

void Painter::DrawSector(const ScreenTexture* texture, const Rect& part, const Rect& area, Color color,
                         float turn) {
  turn = std::min(turn, 1.f);
  if (Alpha * color.a <= 0 || turn <= 0) return;
  // The hand moves along the edge of a square that is stretched to the area.
  auto onEdge = [&](float part) {
    Vec2 hand = Vec2{0, 1}.Rotated(-360 * part);
    hand = hand / std::max(std::abs(hand.x), std::abs(hand.y));
    return area.Center() + hand * area.Size() / 2;
  };
  std::array<SDL_Vertex, 7> corners;
  size_t count = 0;
  corners[count++] = Vertex(area.Center(), color);
  corners[count++] = Vertex(onEdge(0), color);
  for (float corner : {0.125f, 0.375f, 0.625f, 0.875f})
    if (corner < turn) corners[count++] = Vertex(onEdge(corner), color);
  corners[count++] = Vertex(onEdge(turn), color);
  Triangles(texture, part, area, {corners.data(), count});
}

void Painter::Clip(const Rect& pixels) {
  auto whole = [](float value) { return static_cast<int>(std::lround(value)); };
  SDL_Rect clip{whole(pixels.min.x), whole(_screen.y - pixels.max.y), std::max(0, whole(pixels.Size().x)),
                std::max(0, whole(pixels.Size().y))};
  SDL_RenderSetClipRect(_renderer, &clip);
}

void Painter::StopClipping() { SDL_RenderSetClipRect(_renderer, nullptr); }

}  // namespace engine
