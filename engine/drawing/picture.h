#pragma once

#include <algorithm>
#include <cstdint>
#include <vector>

#include "engine/vec.h"

namespace engine {

// World units and the pixels of the art: a tile is one unit.
constexpr int PixelsPerUnit = 16;

// 0xAARRGGBB, the colours already multiplied by alpha.
using Pixel = uint32_t;
inline Pixel ToPixel(Color color) {
  auto byte = [](float value) { return static_cast<Pixel>(std::clamp(value, 0.f, 1.f) * 255 + 0.5f); };
  float alpha = std::clamp(color.a, 0.f, 1.f);
  return byte(alpha) << 24 | byte(color.r * alpha) << 16 | byte(color.g * alpha) << 8 | byte(color.b * alpha);
}

// Rows of pixels, the upper one first.
struct Picture {
  int Width = 0, Height = 0;
  std::vector<Pixel> Pixels;

  Picture() = default;
  Picture(int width, int height) : Width(width), Height(height), Pixels(size_t(width) * height) {}

  Pixel* Row(int y) { return Pixels.data() + size_t(y) * Width; }
  const Pixel* Row(int y) const { return Pixels.data() + size_t(y) * Width; }
  bool Contains(int x, int y) const { return x >= 0 && y >= 0 && x < Width && y < Height; }
  Pixel At(int x, int y) const { return Contains(x, y) ? Row(y)[x] : 0; }  // nothing outside
};

}  // namespace engine
