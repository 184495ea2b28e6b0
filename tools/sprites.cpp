// Draws the content's sprites on one picture, enlarged, to judge them by eye:
//   sprites CONTENT_FOLDER PICTURE.png [BEGINNING_OF_NAME]
#include <SDL2/SDL.h>
#include <fmt/format.h>

#include "engine/assets.h"
#include "engine/drawing/screen.h"
#include "engine/drawing/sprite.h"

using namespace engine;

// The try covers the whole body. Reaching its end returns 0, as main does without a return, while
// wrong usage gives 2 and an exception 1.
int main(int count, char** arguments) try {
  if (count < 3) {
    fmt::print(stderr, "usage: sprites CONTENT_FOLDER PICTURE.png [BEGINNING_OF_NAME]\n");
    return 2;
  }
  Assets assets;
  assets.AddFolder(arguments[1]);
  // An empty beginning fits every key, so without the third argument all sprites are drawn.
  std::string beginning = count > 3 ? arguments[3] : "";

  constexpr int Width = 1200, Scale = 8, Gap = 12;
  struct Placed {
    const Sprite* sprite;
    int x, y;
  };
  std::vector<Placed> placed;
  // The corner of the next sprite, and the height of the tallest one in the current row.
  int x = Gap, y = Gap, height = 0;
  for (const auto& key : assets.Keys()) {
    // The name is tested first so that other objects aren't loaded. Those that are no sprites
    // become null and are skipped.
    auto* sprite = key.starts_with(beginning) ? dynamic_cast<Sprite*>(&assets.LoadObject(key)) : nullptr;
    if (!sprite) continue;
    int width = sprite->Image().Width * Scale;
    // A key that ends in ".1" starts a new row, as does a sprite that would pass the right edge.
    // Sprites 16 pixels wide take 128 and stand at 12, 152 and so on. The ninth would reach from
    // 1132 to 1260, so eight fit.
    if (x + width > Width || key.ends_with(".1")) x = Gap, y += height + Gap, height = 0;
    placed.push_back({sprite, x, y});
    x += width + Gap;
    height = std::max(height, sprite->Image().Height * Scale);
  }

  // Made after the layout, because the picture's height is known only then.
  Screen screen({.HasWindow = false, .Width = Width, .Height = y + height + Gap});
  SDL_SetRenderDrawColor(screen.Renderer(), 84, 68, 100, 255);
  SDL_RenderClear(screen.Renderer());
  for (const auto& [sprite, left, top] : placed) {
    ScreenTexture texture(sprite->Image());
    SDL_Rect place{left, top, sprite->Image().Width * Scale, sprite->Image().Height * Scale};
    SDL_RenderCopy(screen.Renderer(), texture.Get(), nullptr, &place);
    // SDL may queue the copy, so it is carried out here while the texture still exists.
    SDL_RenderFlush(screen.Renderer());
  }
  screen.SavePicture(arguments[2]);
} catch (const std::exception& error) {
  fmt::print(stderr, "{}\n", error.what());
  return 1;
}
