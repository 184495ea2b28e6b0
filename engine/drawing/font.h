#pragma once

#include <map>
#include <memory>
#include <string>
#include <string_view>

#include "engine/assets.h"
#include "engine/drawing/canvas.h"

namespace engine {

class ScreenTexture;

// The next letter of a UTF-8 text, which loses it; what is none reads as a question mark.
char32_t TakeLetter(std::string_view& text);

// A font that the system has installed, at one size. Its letters are drawn once and kept on one picture.
class Font : public Asset {
 public:
  AUTHORED(Asset, File, Package, Size, Fallback)

  std::string File;     // wherever it lies in the system's folders for fonts
  std::string Package;  // that brings it, for whoever lacks it
  int Size = 16;        // in pixels
  Ref<Font> Fallback;   // for letters that this one lacks

  Font();
  ~Font() override;
  void OnLoaded() override;

  Vec2 MeasureText(std::string_view text) const;  // in pixels; it may have several lines
  // In the world: the place leads from the text's pixels to the canvas's.
  void DrawText(Canvas& canvas, std::string_view text, const Transform& place, const Paint& paint) const;
  int LineHeight() const { return _lineHeight; }

  // For whoever sets texts by himself: where a letter is on its font's texture, and how wide it stands.
  struct Letter {
    const engine::Font* Font;
    int X, Y, Width, Height;
    int Left, Top, Advance;  // from the pen and the upper edge of the line, and to the next letter
  };
  Letter Find(char32_t letter) const;
  float MiddleOfCapitals() const { return _middleOfCapitals; }  // from the upper edge of a line
  const ScreenTexture& Texture() const;                         // has all letters that were found so far

 private:
  struct Glyph {
    Picture image;
    int left = 0, advance = 0;  // from the pen to the image, and to the next letter
    int x = 0, y = 0;           // on the atlas
  };
  struct Face;  // as SDL opened it
  std::unique_ptr<Face> _face;
  int _lineHeight = 0;
  float _middleOfCapitals = 0;
  mutable std::map<char32_t, Glyph> _glyphs;
  mutable Picture _atlas;
  mutable int _nextX = 0, _nextY = 0, _rowHeight = 0;
  mutable std::unique_ptr<ScreenTexture> _texture;

  const Font& FontOf(char32_t letter) const;
  int DropOf(const Font& fallback) const;
  const Glyph& GlyphOf(char32_t letter) const;
  void PutOnAtlas(Glyph& glyph) const;
  // Calls with each letter's glyph and the place of its upper left corner.
  template <class Call>
  Vec2 Walk(std::string_view text, const Call& call) const;
};

}  // namespace engine
