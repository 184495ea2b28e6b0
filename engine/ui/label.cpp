#include "engine/ui/label.h"

#include <algorithm>
#include <charconv>
#include <cmath>

#include "engine/template.h"
#include "engine/text/languages.h"
#include "engine/ui/painter.h"
#include "engine/ui/ui_canvas.h"

namespace engine {

REGISTER_TYPE(IconSheet);
REGISTER_TYPE(Label);

namespace {
// What stands between the two, which the text then loses together with them.
std::optional<std::string_view> TakeTag(std::string_view& text, std::string_view begin) {
  if (!text.starts_with(begin)) return {};
  size_t end = text.find('>');
  if (end == text.npos) return {};
  auto value = text.substr(begin.size(), end - begin.size());
  text.remove_prefix(end + 1);
  return value;
}

Color ColorOf(std::string_view digits, Color otherwise) {
  uint32_t value = 0;
  auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), value, 16);
  if (error != std::errc() || end != digits.data() + digits.size()) return otherwise;
  if (digits.size() == 6) value = value << 8 | 255;
  auto part = [&](int shift) { return static_cast<float>(value >> shift & 255) / 255; };
  return {part(24), part(16), part(8), part(0)};
}

// Calls with letters, and with null and the number for an icon.
template <class Letter, class Icon>
void ReadRichText(std::string_view text, const Letter& onLetter, const Icon& onIcon) {
  std::vector<std::optional<Color>> colors{std::nullopt};
  while (!text.empty()) {
    if (auto color = TakeTag(text, "<color=#")) {
      colors.push_back(ColorOf(*color, colors.back().value_or(Color())));
    } else if (TakeTag(text, "</color")) {
      if (colors.size() > 1) colors.pop_back();
    } else if (auto icon = TakeTag(text, "<sprite index=")) {
      size_t index = 0;
      std::from_chars(icon->data(), icon->data() + icon->size(), index);
      onIcon(index);
    } else {
      onLetter(TakeLetter(text), colors.back());
    }
  }
}
}  // namespace

std::string Label::PlainText() const {
  std::string plain;
  std::string_view rest = Text;
  while (!rest.empty()) {
    if (TakeTag(rest, "<color=#") || TakeTag(rest, "</color") || TakeTag(rest, "<sprite index=")) continue;
    plain += rest[0];
    rest.remove_prefix(1);
  }
  return plain;
}

void Label::OnEnabled() {
  if (!Localized.IsSet()) return;
  Translate();
  LanguageTable::Current().Changed += {this, &Label::Translate};
}
void Label::OnDisabled() {
  if (Localized.IsSet()) LanguageTable::Current().Changed -= {this, &Label::Translate};
}
void Label::Translate() { Text = Localized.Text(); }

engine::Font& Label::UsedFont() {
  if (!Font) Font = Assets::Current().Load<engine::Font>("TextFont");
  return _isTight ? *TightFont : *Font;
}

bool Label::IsRead() {
  auto& font = UsedFont();
  return _readText == Text && _readFont == &font && _readFallback == font.Fallback.Get() && _readSize == Size;
}

void Label::Read() {
  if (IsRead()) return;
  auto& font = UsedFont();
  _readText = Text;
  _readFont = &font;
  _readFallback = font.Fallback.Get();
  _readSize = Size;
  _brokenWidth = -1;

  float own = static_cast<float>(font.Size) * UnitsPerPixel;
  _zoom = Size > 0 ? std::max(1, static_cast<int>(std::lround(Size / own))) : 1;
  _lineHeight = static_cast<float>(font.LineHeight() * _zoom);
  _pieces.clear();
  _longest = 0;
  float length = 0;
  auto add = [&](Piece piece) {
    length = piece.endsLine ? 0 : length + piece.advance;
    _longest = std::max(_longest, length);
    _pieces.push_back(std::move(piece));
  };
  auto addLetter = [&](char32_t letter, std::optional<engine::Color> color) {
    constexpr char32_t NoBreak = 0xA0, NarrowNoBreak = 0x202F;
    Piece piece{.color = color, .isSpace = letter == U' ', .endsLine = letter == U'\n'};
    if (letter == NoBreak || letter == NarrowNoBreak) letter = U' ';
    if (!piece.endsLine) piece.letter = font.Find(letter);
    piece.advance = static_cast<float>(piece.letter.Advance * _zoom);
    add(std::move(piece));
  };
  auto addIcon = [&](size_t index) {
    auto& icons = Assets::Current().Load<IconSheet>("TextIcons")->Icons;
    if (index >= icons.size()) return;
    constexpr int Gap = 1;
    add({.icon = icons[index], .advance = static_cast<float>((icons[index]->Image().Width + Gap) * _zoom)});
  };
  ReadRichText(Text, addLetter, addIcon);
}

void Label::Break(float width) {
  if (_brokenWidth == width) return;
  _brokenWidth = width;
  _lines.clear();
  constexpr size_t None = -1;
  size_t lastSpace = None;
  Vec2 pen;
  auto endLine = [&](float length) {
    _lines.push_back(length);
    pen = {0, pen.y + _lineHeight};
    lastSpace = None;
  };
  auto put = [&](size_t i) {
    if (_pieces[i].isSpace) lastSpace = i;
    _pieces[i].corner = pen;
    pen.x += _pieces[i].advance;
  };
  for (size_t i = 0; i < _pieces.size(); ++i) {
    if (_pieces[i].endsLine) {
      endLine(pen.x);
      continue;
    }
    bool isFull = !IsOneLine && pen.x > 0 && pen.x + _pieces[i].advance > width && !_pieces[i].isSpace;
    if (isFull) {
      size_t next = lastSpace == None ? i : lastSpace + 1, end = next;
      while (end > 0 && _pieces[end - 1].isSpace) --end;
      endLine(end == i ? pen.x : _pieces[end].corner.x);
      for (size_t j = next; j < i; ++j) put(j);  // the word that has begun comes along
    }
    put(i);
  }
  endLine(pen.x);
}

void Label::Set() {
  constexpr float Tolerance = 0.01f;
  float width = OwnRect().CurrentSize().x / UnitsPerPixel + Tolerance;
  if (!IsRead() || _brokenWidth != width) _isTight = false;
  Read();
  Break(width);
  if (!TightFont || _isTight || _lines.size() < 2) return;
  _isTight = true;
  Read();
  Break(width);
}

float Label::Preferred(int axis) {
  if (axis == 1) return TextSize().y;
  Read();
  return _longest * UnitsPerPixel;
}

Vec2 Label::TextSize() {
  Set();
  return Vec2{_lines.empty() ? 0 : *std::ranges::max_element(_lines),
              static_cast<float>(_lines.size()) * _lineHeight} *
         UnitsPerPixel;
}

void Label::Draw(Painter& painter) {
  Set();
  if (OutlineColor.a > 0) {
    engine::Color outline = OutlineColor.WithAlpha(OutlineColor.a * Color.a);
    for (Vec2 shift : {Vec2{-1, 0}, Vec2{1, 0}, Vec2{0, -1}, Vec2{0, 1}})
      DrawPieces(painter, shift, &outline);
  }
  DrawPieces(painter, {}, nullptr);
}

void Label::DrawPieces(Painter& painter, Vec2 shift, const engine::Color* outline) {
  Rect area = OwnRect().Area();
  Vec2 part = PartOf(Align), room = area.Size() / UnitsPerPixel;
  float height = static_cast<float>(_lines.size()) * _lineHeight;
  // In the middle stand the capitals, not the room that lines have for accents and tails.
  float lowered =
      part.y == 0.5f ? _lineHeight / 2 - UsedFont().MiddleOfCapitals() * static_cast<float>(_zoom) : 0;
  float top = std::floor((room.y - height) * (1 - part.y) + lowered + 0.5f);
  for (auto& piece : _pieces) {
    auto line = static_cast<size_t>(piece.corner.y / _lineHeight + 0.5f);
    Vec2 corner = piece.corner + shift + Vec2{std::floor((room.x - _lines[line]) * part.x), top};
    auto draw = [&](const ScreenTexture& texture, const Rect& source, Vec2 at, const Painter::Shade& shade) {
      Vec2 size = source.Size() * static_cast<float>(_zoom);
      Vec2 begin{area.min.x + at.x * UnitsPerPixel, area.max.y - (at.y + size.y) * UnitsPerPixel};
      painter.Draw(texture, source, {begin, begin + size * UnitsPerPixel}, shade);
    };
    if (piece.icon) {
      auto& image = piece.icon->Image();
      Vec2 size{static_cast<float>(image.Width), static_cast<float>(image.Height)};
      corner.y += std::floor((_lineHeight - size.y * static_cast<float>(_zoom)) / 2);
      if (!outline) draw(piece.icon->Texture(), {{}, size}, corner, engine::Color{1, 1, 1, Color.a});
    } else if (piece.letter.Width > 0) {
      auto& letter = piece.letter;
      Vec2 source{static_cast<float>(letter.X), static_cast<float>(letter.Y)};
      Vec2 size{static_cast<float>(letter.Width), static_cast<float>(letter.Height)};
      corner += Vec2{static_cast<float>(letter.Left * _zoom), static_cast<float>(letter.Top * _zoom)};
      engine::Color upper = outline       ? *outline
                            : piece.color ? *piece.color * engine::Color{1, 1, 1, Color.a}
                                          : Color;
      bool isFading = LowerColor && !outline && !piece.color;
      draw(letter.Font->Texture(), {source, source + size}, corner, {upper, isFading ? *LowerColor : upper});
    }
  }
}

}  // namespace engine
