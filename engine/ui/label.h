#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/drawing/font.h"
#include "engine/text/localized_text.h"
#include "engine/ui/image.h"

namespace engine {

// The asset "TextIcons": the pictures that texts name by their place in it, counted from 0.
class IconSheet : public Asset {
 public:
  AUTHORED(Asset, Icons)
  std::vector<Ref<Sprite>> Icons;
};

// A text. It may hold <color=#RRGGBB>...</color>, also with alpha and one in another, and <sprite index=3>.
// Lines break at spaces, but not at those that say otherwise.
class Label : public Graphic {
 public:
  AUTHORED(Graphic, Text, Localized, Font, TightFont, Size, Align, IsOneLine, LowerColor, OutlineColor)

  std::string Text;
  LocalizedText Localized;      // in place of the text, and always in the player's language
  Ref<engine::Font> Font;       // the asset "TextFont" if there is none
  Ref<engine::Font> TightFont;  // in place of it for a text that needs a second line; may be missing
  float Size = 0;               // of its letters, which are made of whole pixels; 0 is the font's own
  Alignment Align = Alignment::Center;
  bool IsOneLine = false;
  std::optional<engine::Color> LowerColor;  // letters fade to it from top to bottom
  engine::Color OutlineColor{0, 0, 0, 0};

  Label() { StopsTouches = false; }
  std::string PlainText() const;  // as it is read
  void OnEnabled() override;
  void OnDisabled() override;
  Vec2 TextSize();  // as it is set in its rectangle

 protected:
  float Preferred(int axis) override;
  void Draw(Painter& painter) override;

 private:
  // A letter, an icon or the end of a line. Lengths are in pixels of the art.
  struct Piece {
    engine::Font::Letter letter{};
    Ref<Sprite> icon{};
    std::optional<engine::Color> color{};
    float advance = 0;
    bool isSpace = false, endsLine = false;
    Vec2 corner{};  // its upper left one, from the beginning of its line and the top of the text
  };
  std::vector<Piece> _pieces;
  std::vector<float> _lines;  // how long they are
  float _lineHeight = 0, _longest = 0;
  int _zoom = 1;

  bool _isTight = false;

  // What was read and set, so that it is done again only when something changed.
  std::string _readText;
  const engine::Font *_readFont = nullptr, *_readFallback = nullptr;
  float _readSize = -1, _brokenWidth = -1;

  void Translate();
  engine::Font& UsedFont();
  bool IsRead();
  void Read();
  void Break(float width);
  void Set();
  void DrawPieces(Painter& painter, Vec2 shift, const engine::Color* outline);
};

}  // namespace engine
