#include "engine/drawing/sprite.h"

#include <algorithm>

#include "engine/drawing/material.h"
#include "engine/drawing/screen.h"
#include "engine/template.h"

namespace engine {

REGISTER_TYPE(Palette);

const Color* Palette::ColorOf(const std::string& letter) const {
  const auto* own = Colors.Find(letter);
  return own || !Base.HasKey() ? own : Base->ColorOf(letter);
}

const std::string* Palette::PropertyOf(const std::string& letter) const {
  const auto* own = Replaceable.Find(letter);
  return own || !Base.HasKey() ? own : Base->PropertyOf(letter);
}

uint8_t Sprite::Replaceable::NumberOf(const std::string& name) {
  auto found = std::ranges::find(Names, name);
  if (found == Names.end()) found = Names.insert(found, name);
  return static_cast<uint8_t>(found - Names.begin() + 1);
}

Sprite::Sprite(Picture image, Vec2 pivot, Replaceable replaceable, SpriteBorder border)
    : _image(std::move(image)), _pivot(pivot), _replaceable(std::move(replaceable)), _border(border) {}
Sprite::~Sprite() = default;

const ScreenTexture& Sprite::Texture() const {
  if (!_texture || !_texture->Get()) _texture = std::make_unique<ScreenTexture>(_image);
  return *_texture;
}

std::unique_ptr<Sprite> Sprite::SewnFrom(const std::array<const Sprite*, 4>& quarters) const {
  Picture picture(_image.Width, _image.Height);
  Replaceable replaceable;
  int middleX = static_cast<int>(_pivot.x), middleY = static_cast<int>(_pivot.y);
  for (int y = 0; y < picture.Height; ++y)
    for (int x = 0; x < picture.Width; ++x) {
      const Sprite& quarter = *quarters[(y < middleY ? 0 : 2) + (x < middleX ? 0 : 1)];
      picture.Row(y)[x] = quarter._image.At(x, y);
      const auto& [names, pixels] = quarter._replaceable;
      int number =
          pixels.empty() || !quarter._image.Contains(x, y) ? 0 : pixels[y * quarter._image.Width + x];
      replaceable.Pixels.push_back(number == 0 ? 0 : replaceable.NumberOf(names[number - 1]));
    }
  if (replaceable.Names.empty()) replaceable = {};
  return std::make_unique<Sprite>(std::move(picture), _pivot, std::move(replaceable));
}

const Picture& Sprite::Recolored(int recoloring) const {
  if (recoloring == 0 || _replaceable.Pixels.empty()) return _image;
  auto [entry, isNew] = _recolored.try_emplace(recoloring);
  Picture& picture = entry->second;
  if (!isNew) return picture;

  std::vector<std::optional<Pixel>> colors{std::nullopt};
  for (const auto& name : _replaceable.Names) {
    const Color* color = Material::ColorsOf(recoloring).Find(name);
    colors.push_back(color ? std::optional(ToPixel(*color)) : std::nullopt);
  }
  picture = _image;
  for (size_t i = 0; i < picture.Pixels.size(); ++i)
    if (auto color = colors[_replaceable.Pixels[i]]) picture.Pixels[i] = *color;
  return picture;
}

const Picture& Sprite::Rim() const {
  if (!_rim.Pixels.empty()) return _rim;
  _rim = Picture(_image.Width + 2, _image.Height + 2);
  auto isFilled = [&](int x, int y) { return _image.At(x, y) >> 24 > 127; };
  for (int y = -1; y <= _image.Height; ++y)
    for (int x = -1; x <= _image.Width; ++x)
      if (!isFilled(x, y) &&
          (isFilled(x - 1, y) || isFilled(x + 1, y) || isFilled(x, y - 1) || isFilled(x, y + 1)))
        _rim.Row(y + 1)[x + 1] = 0xFFFFFFFF;
  return _rim;
}

}  // namespace engine
