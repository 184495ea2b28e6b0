#pragma once

#include <array>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "engine/assets.h"
#include "engine/drawing/picture.h"
#include "engine/ordered_map.h"

namespace engine {

class ScreenTexture;

// The letters that sheets of sprites are drawn with. A letter in Replaceable names a property: materials that
// have a colour of this name put it in the letter's place.
class Palette : public Asset {
 public:
  AUTHORED(Asset, Base, Colors, Replaceable)
  AssetRef<Palette> Base;  // has the letters that this one lacks
  OrderedMap<std::string, Color> Colors;
  OrderedMap<std::string, std::string> Replaceable;

  const Color* ColorOf(const std::string& letter) const;  // or null, like the next one
  const std::string* PropertyOf(const std::string& letter) const;
};

// Pixels along the edges that keep their size when a sprite becomes the frame of something larger.
struct SpriteBorder {
  int Left = 0, Top = 0, Right = 0, Bottom = 0;
  explicit operator bool() const { return Left || Top || Right || Bottom; }
};

// A small picture and the point of it that stands where its object is. Content draws sprites as text: see
// sprite_sheet.cpp.
class Sprite : public Asset {
 public:
  // The pixels that materials replace: for each pixel 0, or the place of the property's name in the list.
  struct Replaceable {
    std::vector<std::string> Names;
    std::vector<uint8_t> Pixels;
    uint8_t NumberOf(const std::string& name);  // new names join the list
  };

  Sprite(Picture image, Vec2 pivot, Replaceable replaceable = {}, SpriteBorder border = {});
  ~Sprite() override;
  const Picture& Image() const { return _image; }
  Vec2 Pivot() const { return _pivot; }  // in pixels from the upper left corner
  const SpriteBorder& Border() const { return _border; }
  const ScreenTexture& Texture() const;  // for what is drawn on the screen itself, not in the world
  // A new one of this size, each quarter from another; they meet at the pivot.
  std::unique_ptr<Sprite> SewnFrom(const std::array<const Sprite*, 4>& quarters) const;

  // Made once, when first drawn. The references last until the next frame.
  const Picture& Recolored(int recoloring) const;  // see Material
  const Picture& Rim() const;                      // a white line around it, one pixel larger on each side

 private:
  Picture _image;
  Vec2 _pivot;
  Replaceable _replaceable;
  SpriteBorder _border;
  mutable std::map<int, Picture> _recolored;
  mutable Picture _rim;
  mutable std::unique_ptr<ScreenTexture> _texture;
};

}  // namespace engine
