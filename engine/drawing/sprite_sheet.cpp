// Sprites are drawn as text, in files that end in .sprites:
//
//   palette Marrowgate                 the letters' colours; a point is nothing
//   pivot 8 15                         of all that follow, in pixels from the upper left corner
//   border 4 4 4 6                     what follows are frames, whose edges keep their size:
//                                      left, top, right, bottom, or one number for all; 0 ends it
//
//   [Coin]
//   .yy.  .yy.                         two frames, side by side: "Coin.1" and "Coin.2"
//   yooy  .oy.
//   .oo.  .oy.
//
//   [CoinTurnedAway] mirrors Coin
//
// An empty line begins more frames below. A sprite of one frame has the plain name. "#" begins a remark.

#include <fmt/format.h>

#include <algorithm>
#include <array>
#include <iterator>
#include <optional>
#include <sstream>

#include "engine/assets.h"
#include "engine/drawing/sprite.h"

namespace engine {

namespace {

using Grid = std::vector<std::string>;

struct Drawn {
  std::string name, mirrored;
  std::string palette;
  std::optional<Vec2> pivot;
  SpriteBorder border;
  std::vector<Grid> frames;
  int line = 0;
};

std::vector<std::string> Words(const std::string& line) {
  std::istringstream stream(line);
  return {std::istream_iterator<std::string>(stream), {}};
}

class SheetReader {
 public:
  SheetReader(const std::string& file, const std::string& text) {
    std::istringstream stream(text);
    std::string line;
    for (int number = 1; std::getline(stream, line); ++number)
      WithPlace(fmt::format("{}: line {}", file, number),
                [&] { Read(Words(line.substr(0, line.find('#'))), number); });
    for (auto& sprite : sprites)
      if (!sprite.mirrored.empty())
        WithPlace(fmt::format("{}: line {}", file, sprite.line), [&] { Mirror(sprite); });
  }

  std::vector<Drawn> sprites;

 private:
  std::string _palette;
  std::optional<Vec2> _pivot;
  SpriteBorder _border;
  size_t _besides = 0;  // so many frames stand side by side; 0 between them

  void Read(const std::vector<std::string>& words, int line) {
    size_t besides = std::exchange(_besides, 0);
    if (words.empty()) return;
    if (words[0].starts_with('[')) return Begin(words, line);
    if (words[0] == "palette" && words.size() == 2) {
      _palette = words[1];
    } else if (words[0] == "pivot" && words.size() == 3) {
      _pivot = Vec2{std::stof(words[1]), std::stof(words[2])};
    } else if (words[0] == "border" && words.size() == 5) {
      _border = {std::stoi(words[1]), std::stoi(words[2]), std::stoi(words[3]), std::stoi(words[4])};
    } else if (words[0] == "border" && words.size() == 2) {
      int all = std::stoi(words[1]);
      _border = {all, all, all, all};
    } else {
      if (sprites.empty()) throw ContentError("a sprite begins with its [Name]");
      AddRow(sprites.back().frames, words, besides);
      _besides = words.size();
    }
  }

  void Begin(const std::vector<std::string>& words, int line) {
    if (words[0].size() < 3 || !words[0].ends_with(']'))
      throw ContentError("a sprite begins with its [Name]");
    bool isMirrored = words.size() == 3 && words[1] == "mirrors";
    if (words.size() != 1 && !isMirrored) throw ContentError("only 'mirrors Other' can stand behind a name");
    sprites.push_back({words[0].substr(1, words[0].size() - 2),
                       isMirrored ? words[2] : "",
                       _palette,
                       _pivot,
                       _border,
                       {},
                       line});
  }

  static void AddRow(std::vector<Grid>& frames, const std::vector<std::string>& words, size_t besides) {
    if (besides == 0) frames.resize(frames.size() + words.size());
    if (besides != 0 && besides != words.size()) throw ContentError("the frames above end sooner or later");
    size_t width = frames[0].empty() ? words[0].size() : frames[0][0].size();
    for (size_t i = 0; i < words.size(); ++i) {
      if (words[i].size() != width)
        throw ContentError(fmt::format("all rows are {} pixels wide, but '{}'", width, words[i]));
      frames[frames.size() - words.size() + i].push_back(words[i]);
    }
  }

  void Mirror(Drawn& sprite) {
    for (const auto& other : sprites) {
      if (other.name != sprite.mirrored || !other.mirrored.empty()) continue;
      sprite.frames = other.frames;
      for (auto& frame : sprite.frames)
        for (auto& row : frame) std::reverse(row.begin(), row.end());
      if (other.pivot && !other.frames.empty())
        sprite.pivot = Vec2{static_cast<float>(other.frames[0][0].size()) - other.pivot->x, other.pivot->y};
      return;
    }
    throw ContentError(fmt::format("there is no '{}' to mirror", sprite.mirrored));
  }
};

// A letter of a palette.
struct Ink {
  Pixel pixel = 0;
  uint8_t replaceable = 0;
};

std::unique_ptr<Sprite> Paint(const Grid& frame, const Palette& palette, const Drawn& drawn) {
  Sprite::Replaceable replaceable;
  auto inkOf = [&](const std::string& letter) {
    const auto* color = palette.ColorOf(letter);
    if (!color) throw ContentError(fmt::format("the palette has no '{}'", letter));
    const auto* property = palette.PropertyOf(letter);
    return Ink{ToPixel(*color), property ? replaceable.NumberOf(*property) : uint8_t(0)};
  };
  std::array<std::optional<Ink>, 256> inks;
  inks['.'] = Ink();

  Picture picture(static_cast<int>(frame[0].size()), static_cast<int>(frame.size()));
  replaceable.Pixels.resize(picture.Pixels.size());
  for (size_t i = 0; i < picture.Pixels.size(); ++i) {
    char letter = frame[i / picture.Width][i % picture.Width];
    auto& ink = inks[static_cast<uint8_t>(letter)];
    if (!ink) ink = inkOf({letter});
    picture.Pixels[i] = ink->pixel;
    replaceable.Pixels[i] = ink->replaceable;
  }
  Vec2 middle = Vec2{static_cast<float>(picture.Width), static_cast<float>(picture.Height)} / 2;
  return std::make_unique<Sprite>(std::move(picture), drawn.pivot.value_or(middle),
                                  replaceable.Names.empty() ? Sprite::Replaceable() : std::move(replaceable),
                                  drawn.border);
}

void ReadSheet(Assets& assets, const std::string& file, const std::string& text) {
  auto sheet = std::make_shared<const SheetReader>(file, text);
  for (const auto& sprite : sheet->sprites) {
    WithPlace(fmt::format("{}: {}", file, sprite.name), [&] {
      size_t height = sprite.frames.empty() ? 0 : sprite.frames[0].size();
      if (height == 0) throw ContentError("nothing is drawn");
      for (const auto& frame : sprite.frames)
        if (frame.size() != height) throw ContentError("its frames have different heights");
      for (size_t i = 0; i < sprite.frames.size(); ++i) {
        auto make = [sheet, &sprite, &frame = sprite.frames[i]] {
          return Paint(frame, *Assets::Current().Load<Palette>(sprite.palette), sprite);
        };
        assets.Add(sprite.frames.size() == 1 ? sprite.name : fmt::format("{}.{}", sprite.name, i + 1), file,
                   make);
      }
    });
  }
}

const Assets::Extension Sheets(".sprites", &ReadSheet);

}  // namespace
}  // namespace engine
