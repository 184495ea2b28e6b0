#include "engine/drawing/canvas.h"

#include <array>
#include <cmath>

#include "engine/drawing/shadows.h"

namespace engine {

namespace {
// A paint as whole numbers, 256 being one.
struct Mixer {
  explicit Mixer(const Paint& paint) : isLit(paint.IsLit) {
    auto whole = [](float value) { return static_cast<int>(std::lround(value * 256)); };
    const auto& [tint, flash] = std::pair(paint.Tint, paint.Flash);
    float kept = tint.a * (1 - flash.a);
    alpha = whole(tint.a);
    red = whole(tint.r * kept), green = whole(tint.g * kept), blue = whole(tint.b * kept);
    addedRed = whole((flash.r * flash.a + paint.Luminosity) * tint.a);
    addedGreen = whole((flash.g * flash.a + paint.Luminosity) * tint.a);
    addedBlue = whole((flash.b * flash.a + paint.Luminosity) * tint.a);
    isPlain =
        alpha == 256 && red == 256 && green == 256 && blue == 256 && !addedRed && !addedGreen && !addedBlue;
  }

  int alpha, red, green, blue, addedRed, addedGreen, addedBlue;
  bool isPlain, isLit;

  Pixel Mix(Pixel source) const {
    if (isPlain) return source;
    int own = source >> 24, mixed = own * alpha >> 8;
    auto channel = [&](int value, int factor, int added) {
      return static_cast<Pixel>(std::clamp((value * factor + own * added) >> 8, 0, mixed));
    };
    return static_cast<Pixel>(mixed) << 24 | channel(source >> 16 & 255, red, addedRed) << 16 |
           channel(source >> 8 & 255, green, addedGreen) << 8 | channel(source & 255, blue, addedBlue);
  }

  void Put(Pixel source, Pixel& target) const {
    Pixel alpha = source >> 24;
    if (isLit) source &= 0xFFFFFF;
    if (alpha == 255) {
      target = source;
    } else {
      Pixel left = 256 - alpha - (alpha >> 7);
      target = source + ((target & 0xFF00FF) * left >> 8 & 0xFF00FF) +
               ((target >> 8 & 0xFF00FF) * left & 0xFF00FF00);
    }
  }
};

int FloorDivided(int value, int divisor) { return value / divisor - (value % divisor < 0); }
}  // namespace

Transform ToPixels(const Transform& place) {
  Vec2 origin = Vec2{place.origin.x, -place.origin.y} * PixelsPerUnit + Vec2{0.5f, 0.5f};
  return {{place.right.x, -place.right.y},
          {-place.up.x, place.up.y},
          {std::floor(origin.x), std::floor(origin.y)}};
}

void Canvas::Begin(int left, int top, int width, int height, Color background) {
  // Cells lie still in the world, or light would shimmer whenever the camera moves.
  _left = left, _top = top;
  _cellLeft = FloorDivided(left, CellSize) * CellSize, _cellTop = FloorDivided(top, CellSize) * CellSize;
  if (_image.Width != width || _image.Height != height) {
    _image = Picture(width, height);
    _columns = width / CellSize + 3, _rows = height / CellSize + 3;
    _lights.resize(size_t(_columns) * _rows);
    _glow.resize(_lights.size());
    _blurred.resize(_lights.size());
  }
  std::fill(_image.Pixels.begin(), _image.Pixels.end(), ToPixel(background) & 0xFFFFFF);
  if (_hasGlow) std::fill(_glow.begin(), _glow.end(), Light());
  std::fill(_lights.begin(), _lights.end(), Light{1, 1, 1});
  _isDark = _hasGlow = false;
}

// The sample gives the source's pixel for one of the world's.
template <class Sample>
void Canvas::PaintArea(int x, int y, int width, int height, const Paint& paint, const Sample& sample) {
  int left = std::max(x, _left), right = std::min(x + width, _left + _image.Width);
  int top = std::max({y, _top, _highest}), bottom = std::min(y + height, _top + _image.Height);
  if (left >= right || top >= bottom) return;
  Mixer mixer(paint);
  for (int row = top; row < bottom; ++row) {
    Pixel* target = _image.Row(row - _top);
    for (int column = left; column < right; ++column) {
      Pixel source = sample(column, row);
      if (source >> 24) mixer.Put(mixer.Mix(source), target[column - _left]);
    }
  }
  if (!paint.Glows) return;
  _hasGlow = true;
  for (int row = top; row < bottom; ++row) {
    Light* cells = &_glow[size_t((row - _cellTop + CellSize / 2) / CellSize) * _columns];
    for (int column = left; column < right; ++column) {
      Pixel source = sample(column, row);
      if (source >> 24 == 0) continue;
      source = mixer.Mix(source);
      constexpr float Part = 1.f / (255 * CellSize * CellSize);
      Light& cell = cells[(column - _cellLeft + CellSize / 2) / CellSize];
      cell.r += (source >> 16 & 255) * Part;
      cell.g += (source >> 8 & 255) * Part;
      cell.b += (source & 255) * Part;
    }
  }
}

void Canvas::DrawUpright(const Picture& picture, int x, int y, const Paint& paint) {
  const Pixel* pixels = picture.Pixels.data();
  int stepX = paint.FlipX ? -1 : 1, stepY = paint.FlipY ? -picture.Width : picture.Width;
  if (paint.FlipX) pixels += picture.Width - 1;
  if (paint.FlipY) pixels += size_t(picture.Height - 1) * picture.Width;
  PaintArea(x, y, picture.Width, picture.Height, paint,
            [=](int column, int row) { return pixels[(row - y) * stepY + (column - x) * stepX]; });
}

// Also keeps what has no sane place from being counted in whole pixels.
bool Canvas::Sees(Vec2 min, Vec2 max) const {
  return min.x < static_cast<float>(_left + _image.Width) && max.x > static_cast<float>(_left) &&
         min.y < static_cast<float>(_top + _image.Height) && max.y > static_cast<float>(_top);
}

void Canvas::Draw(const Picture& picture, const Transform& place, const Paint& paint) {
  if (picture.Pixels.empty() || Cross(place.right, place.up) == 0) return;
  float width = static_cast<float>(picture.Width), height = static_cast<float>(picture.Height);
  Vec2 min = place.origin, max = min;
  for (Vec2 corner : {Vec2{width, 0}, Vec2{0, height}, Vec2{width, height}}) {
    Vec2 point = place.Point(corner);
    min = {std::min(min.x, point.x), std::min(min.y, point.y)};
    max = {std::max(max.x, point.x), std::max(max.y, point.y)};
  }
  if (!Sees(min, max)) return;
  if (place.right.y == 0 && place.up.x == 0 && std::abs(place.right.x) == 1 && std::abs(place.up.y) == 1) {
    Paint flipped = paint;
    flipped.FlipX ^= place.right.x < 0;
    flipped.FlipY ^= place.up.y < 0;
    return DrawUpright(picture, static_cast<int>(std::floor(min.x + 0.5f)),
                       static_cast<int>(std::floor(min.y + 0.5f)), flipped);
  }

  Rect seen = {{_left - 1.f, _top - 1.f}, {_left + _image.Width + 1.f, _top + _image.Height + 1.f}};
  int x = static_cast<int>(std::floor(std::max(min.x, seen.min.x)));
  int y = static_cast<int>(std::floor(std::max(min.y, seen.min.y)));
  int right = static_cast<int>(std::ceil(std::min(max.x, seen.max.x)));
  int bottom = static_cast<int>(std::ceil(std::min(max.y, seen.max.y)));

  // The middle of each pixel, led back into the picture.
  Vec2 start = place.InversePoint({x + 0.5f, y + 0.5f});
  Vec2 stepX = place.InverseDirection({1, 0}), stepY = place.InverseDirection({0, 1});
  if (paint.FlipX) start.x = width - start.x, stepX.x = -stepX.x, stepY.x = -stepY.x;
  if (paint.FlipY) start.y = height - start.y, stepX.y = -stepX.y, stepY.y = -stepY.y;
  PaintArea(x, y, right - x, bottom - y, paint, [&](int column, int row) -> Pixel {
    Vec2 point = start + stepX * static_cast<float>(column - x) + stepY * static_cast<float>(row - y);
    bool isInside = point.x >= 0 && point.y >= 0 && point.x < width && point.y < height;
    return !isInside ? 0 : picture.Row(static_cast<int>(point.y))[static_cast<int>(point.x)];
  });
}

void Canvas::Fill(Vec2 corner, int size, const Paint& paint) {
  if (!Sees(corner, corner + Vec2{1, 1} * static_cast<float>(size))) return;
  PaintArea(static_cast<int>(std::floor(corner.x)), static_cast<int>(std::floor(corner.y)), size, size, paint,
            [](int, int) { return 0xFFFFFFFF; });
}

void Canvas::SetAmbientLight(Color color) {
  std::fill(_lights.begin(), _lights.end(), Light{color.r, color.g, color.b});
  _isDark = true;
}

void Canvas::AddLight(Vec2 center, float radius, Color color) {
  if (!center.IsFinite()) return;
  float x = (center.x - _cellLeft) / CellSize, y = (center.y - _cellTop) / CellSize,
        reach = radius / CellSize;
  int left = std::max(0, static_cast<int>(std::ceil(std::max(x - reach, 0.f))));
  int top = std::max(0, static_cast<int>(std::ceil(std::max(y - reach, 0.f))));
  int right = static_cast<int>(std::min(x + reach, _columns - 1.f));
  int bottom = static_cast<int>(std::min(y + reach, _rows - 1.f));
  if (left > right || top > bottom) return;
  static_assert(CellSize == Shadows::CellSize);
  Shadows* shadows = Shadows::Exists() ? &Shadows::Current() : nullptr;
  if (shadows) shadows->Follow(center / CellSize, static_cast<int>(std::ceil(reach)));
  for (int row = top; row <= bottom; ++row)
    for (int column = left; column <= right; ++column) {
      float part = 1 - Vec2{column - x, row - y}.SquaredLength() / (reach * reach);
      if (part <= 0) continue;
      part *= part;
      if (shadows) part *= shadows->Reached(column + _cellLeft / CellSize, row + _cellTop / CellSize);
      Light& cell = _lights[size_t(row) * _columns + column];
      cell.r += color.r * part;
      cell.g += color.g * part;
      cell.b += color.b * part;
    }
}

void Canvas::SpreadGlow() {
  auto blur = [&](const std::vector<Light>& from, std::vector<Light>& to, int step, int length, int lines,
                  int nextLine) {
    constexpr int Reach = 4;
    constexpr float Weights[Reach + 1] = {0.20f, 0.17f, 0.12f, 0.07f, 0.04f};
    for (int line = 0; line < lines; ++line)
      for (int i = 0; i < length; ++i) {
        Light sum{};
        for (int offset = -std::min(Reach, i), end = std::min(Reach, length - 1 - i); offset <= end;
             ++offset) {
          const Light& light = from[size_t(line) * nextLine + size_t(i + offset) * step];
          float weight = Weights[std::abs(offset)];
          sum.r += light.r * weight, sum.g += light.g * weight, sum.b += light.b * weight;
        }
        to[size_t(line) * nextLine + size_t(i) * step] = sum;
      }
  };
  blur(_glow, _blurred, 1, _columns, _rows, _columns);
  blur(_blurred, _glow, _columns, _rows, _columns, 1);
}

// What the cells say for each pixel of one row, four numbers for each, as many times as wanted.
void Canvas::FillLine(std::vector<uint16_t>& line, const std::vector<Light>& cells, int y,
                      float times) const {
  int down = y + _top - _cellTop;
  float below = static_cast<float>(down % CellSize) / CellSize;
  const Light *upper = &cells[size_t(down / CellSize) * _columns], *lower = upper + _columns;
  auto at = [&](int column) {
    const Light &a = upper[column], &b = lower[column];
    std::array values{Lerp(a.b, b.b, below), Lerp(a.g, b.g, below), Lerp(a.r, b.r, below)};
    for (float& value : values) value = std::clamp(value * times, 0.f, 255.f);
    return values;
  };
  auto here = at(0);
  for (int column = 0; column + 1 < _columns; ++column) {
    auto next = at(column + 1);
    uint16_t* out = &line[size_t(column) * CellSize * 4];
    for (int i = 0; i < CellSize; ++i)
      for (int channel = 0; channel < 3; ++channel)
        out[i * 4 + channel] =
            static_cast<uint16_t>(here[channel] + (next[channel] - here[channel]) * i / CellSize);
    here = next;
  }
}

void Canvas::ApplyLight(bool withGlow) {
  constexpr float LitByGlow = 1.5f, Halo = 0.5f;  // of what glows: on what is lit, and over everything
  constexpr int One = 128;                        // light doubles a colour at most
  bool hasHalo = _hasGlow && withGlow;
  if (!_isDark && !hasHalo) return;
  if (hasHalo) {
    SpreadGlow();
    for (size_t i = 0; i < _lights.size(); ++i) {
      _lights[i].r += _glow[i].r * LitByGlow;
      _lights[i].g += _glow[i].g * LitByGlow;
      _lights[i].b += _glow[i].b * LitByGlow;
    }
  }
  _factors.resize(size_t(_columns) * CellSize * 4);
  _halos.assign(_factors.size(), 0);
  int offset = (_left - _cellLeft) * 4;
  uint16_t *factors = _factors.data() + offset, *halos = _halos.data() + offset;
  for (int y = 0; y < _image.Height; ++y) {
    FillLine(_factors, _lights, y, One);
    if (hasHalo) FillLine(_halos, _glow, y, Halo * 255);
    Pixel* pixels = _image.Row(y);
    for (int x = 0; x < _image.Width; ++x)
      if (int unlit = pixels[x] >> 24)
        for (int i = x * 4; i < x * 4 + 3; ++i)
          factors[i] = static_cast<uint16_t>(factors[i] + (One - factors[i]) * unlit / 255);
    auto* bytes = reinterpret_cast<uint8_t*>(pixels);
    for (int i = 0; i < _image.Width * 4; ++i)
      bytes[i] = static_cast<uint8_t>(std::min(bytes[i] * factors[i] / One + halos[i], 255));
  }
}

}  // namespace engine
