#include "engine/drawing/font.h"

#include <SDL2/SDL.h>
#include <SDL2/SDL_ttf.h>
#include <fmt/format.h>

#include <filesystem>

#include "engine/drawing/screen.h"
#include "engine/template.h"

namespace engine {

REGISTER_TYPE(Font);

namespace {
namespace fs = std::filesystem;

std::vector<fs::path> FontFolders() {
  std::vector<fs::path> folders{"/usr/share/fonts", "/usr/local/share/fonts", "/system/fonts"};
  if (const char* home = std::getenv("HOME")) {
    folders.push_back(fs::path(home) / ".local/share/fonts");
    folders.push_back(fs::path(home) / ".fonts");
  }
  return folders;
}

fs::path FindFont(const std::string& file) {
  std::error_code ignored;  // a folder that can't be read holds no fonts for us
  for (const auto& folder : FontFolders()) {
    fs::recursive_directory_iterator entry(folder, fs::directory_options::skip_permission_denied, ignored),
        end;
    for (; !ignored && entry != end; entry.increment(ignored))
      if (entry->path().filename() == file) return entry->path();
  }
  return {};
}

TTF_Font* Open(const fs::path& path, int size) {
  if (path.extension() != ".otb") return TTF_OpenFont(path.c_str(), size);
  // A font of ready pixels comes in certain sizes, which SDL counts from 0.
  for (int index = 0, height = 0;; ++index) {
    TTF_Font* font = TTF_OpenFont(path.c_str(), index);
    if (!font || TTF_FontHeight(font) == size) return font;
    bool isLast = TTF_FontHeight(font) == std::exchange(height, TTF_FontHeight(font));
    TTF_CloseFont(font);
    if (isLast) return TTF_SetError("it has no letters of %d pixels", size), nullptr;
  }
}
}  // namespace

char32_t TakeLetter(std::string_view& text) {
  auto first = static_cast<uint8_t>(text[0]);
  size_t length = first < 0x80 ? 1 : first >> 5 == 6 ? 2 : first >> 4 == 14 ? 3 : first >> 3 == 30 ? 4 : 0;
  char32_t letter = length == 1 ? first : first & (0x7F >> length);
  bool isWhole = length != 0 && length <= text.size();
  for (size_t i = 1; isWhole && i < length; ++i) {
    auto next = static_cast<uint8_t>(text[i]);
    isWhole = next >> 6 == 2;
    letter = letter << 6 | (next & 63);
  }
  text.remove_prefix(isWhole ? length : 1);
  return isWhole ? letter : U'?';
}

struct Font::Face {
  TTF_Font* Opened;
  ~Face() {
    TTF_CloseFont(Opened);
    TTF_Quit();
  }
  operator TTF_Font*() const { return Opened; }
};

Font::Font() = default;
Font::~Font() = default;

void Font::OnLoaded() {
  auto path = FindFont(File);
  if (path.empty())
    throw ContentError(
        fmt::format("the font '{}' is not installed; the package '{}' brings it", File, Package));
  if (TTF_Init() != 0) throw std::runtime_error(TTF_GetError());
  TTF_Font* font = Open(path, Size);
  if (!font) {
    TTF_Quit();
    throw ContentError(fmt::format("the font '{}' can't be read: {}", path.string(), TTF_GetError()));
  }
  _face.reset(new Face{font});
  _lineHeight = TTF_FontLineSkip(*_face);
  int bottom = 0, top = 0;
  TTF_GlyphMetrics32(*_face, U'H', nullptr, nullptr, &bottom, &top, nullptr);
  _middleOfCapitals = static_cast<float>(TTF_FontAscent(*_face)) - static_cast<float>(bottom + top) / 2;
}

namespace {
constexpr int Gap = 1;  // between letters

bool IsDigit(char32_t letter) { return letter >= U'0' && letter <= U'9'; }

// Where a letter's pixels begin and end from left to right. Equal without any.
std::pair<int, int> InkOf(const SDL_Surface& surface) {
  int left = surface.w, right = 0;
  for (int y = 0; y < surface.h; ++y) {
    auto* row = reinterpret_cast<const Pixel*>(static_cast<const char*>(surface.pixels) + y * surface.pitch);
    for (int x = 0; x < surface.w; ++x)
      if (row[x] >> 24) left = std::min(left, x), right = std::max(right, x + 1);
  }
  return {std::min(left, right), right};
}

void CutHook(Picture& seven) {  // which hangs at the left, from the bar
  for (int y = 0; y < seven.Height; ++y) {
    int x = seven.Width;
    while (x > 0 && !seven.Row(y)[x - 1]) --x;
    while (x > 0 && seven.Row(y)[x - 1]) --x;
    std::fill_n(seven.Row(y), x, 0);
  }
}
}  // namespace

// The fonts are those of consoles, where each letter fills a cell. Here it is as wide as it is drawn. Only
// digits share one width, so that numbers don't jump as they count; and the zero has no stroke that would
// make it an 8 from afar, the seven no hook that would make it a question mark.
const Font::Glyph& Font::GlyphOf(char32_t letter) const {
  auto [entry, isNew] = _glyphs.try_emplace(letter);
  Glyph& glyph = entry->second;
  if (!isNew) return glyph;
  char32_t drawn = letter == U'0' ? U'O' : letter;
  TTF_GlyphMetrics32(*_face, drawn, nullptr, nullptr, nullptr, nullptr, &glyph.advance);
  std::unique_ptr<SDL_Surface, decltype(&SDL_FreeSurface)> surface(
      TTF_RenderGlyph32_Blended(*_face, drawn, {255, 255, 255, 255}), &SDL_FreeSurface);
  auto [left, right] = surface ? InkOf(*surface) : std::pair(0, 0);
  if (left == right) {  // a space
    glyph.advance = glyph.advance / 2 + Gap;
    return glyph;
  }
  int room = IsDigit(letter) && letter != U'0' ? GlyphOf(U'0').advance - Gap : right - left;
  glyph.left = (room - (right - left)) / 2;
  glyph.advance = room + Gap;
  glyph.image = Picture(right - left, surface->h);
  for (int y = 0; y < surface->h; ++y) {
    auto* row =
        reinterpret_cast<const Pixel*>(static_cast<const char*>(surface->pixels) + y * surface->pitch);
    for (int x = left; x < right; ++x) glyph.image.Row(y)[x - left] = (row[x] >> 24) * 0x01010101u;
  }
  if (letter == U'7') CutHook(glyph.image);
  PutOnAtlas(glyph);
  return glyph;
}

void Font::PutOnAtlas(Glyph& glyph) const {
  constexpr int Width = 512;
  if (_nextX + glyph.image.Width > Width) _nextX = 0, _nextY += std::exchange(_rowHeight, 0);
  _rowHeight = std::max(_rowHeight, glyph.image.Height);
  if (_nextY + _rowHeight > _atlas.Height) {
    _atlas.Width = Width;
    _atlas.Height = std::max(2 * _atlas.Height, _nextY + _rowHeight);
    _atlas.Pixels.resize(size_t(_atlas.Width) * _atlas.Height);
  }
  glyph.x = _nextX, glyph.y = _nextY;
  _nextX += glyph.image.Width;
  for (int y = 0; y < glyph.image.Height; ++y)
    std::copy_n(glyph.image.Row(y), glyph.image.Width, _atlas.Row(glyph.y + y) + glyph.x);
  _texture.reset();
}

const ScreenTexture& Font::Texture() const {
  if (!_texture || !_texture->Get()) _texture = std::make_unique<ScreenTexture>(_atlas);
  return *_texture;
}

const Font& Font::FontOf(char32_t letter) const {
  const Font* font = this;
  while (font->Fallback && !TTF_GlyphIsProvided32(*font->_face, letter)) font = font->Fallback.Get();
  return *font;
}

// All letters stand on one line.
int Font::DropOf(const Font& fallback) const {
  return TTF_FontAscent(*_face) - TTF_FontAscent(*fallback._face);
}

Font::Letter Font::Find(char32_t letter) const {
  const Font& font = FontOf(letter);
  const Glyph& glyph = font.GlyphOf(letter);
  return {&font,      glyph.x,      glyph.y,      glyph.image.Width, glyph.image.Height,
          glyph.left, DropOf(font), glyph.advance};
}

template <class Call>
Vec2 Font::Walk(std::string_view text, const Call& call) const {
  int x = 0, y = 0, width = 0;
  while (!text.empty()) {
    char32_t letter = TakeLetter(text);
    if (letter == U'\n') {
      x = 0, y += _lineHeight;
      continue;
    }
    const Font& font = FontOf(letter);
    const Glyph& glyph = font.GlyphOf(letter);
    call(glyph, x + glyph.left, y + DropOf(font));
    x += glyph.advance;
    width = std::max(width, x);
  }
  return {static_cast<float>(width), static_cast<float>(y + _lineHeight)};
}

Vec2 Font::MeasureText(std::string_view text) const {
  return Walk(text, [](const Glyph&, int, int) {});
}

void Font::DrawText(Canvas& canvas, std::string_view text, const Transform& place, const Paint& paint) const {
  Walk(text, [&](const Glyph& glyph, int x, int y) {
    Vec2 corner{static_cast<float>(x), static_cast<float>(y)};
    canvas.Draw(glyph.image, {place.right, place.up, place.Point(corner)}, paint);
  });
}

}  // namespace engine
