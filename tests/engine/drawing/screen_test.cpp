#include "engine/drawing/screen.h"

#include <SDL2/SDL.h>
#include <SDL2/SDL_image.h>
#include <gtest/gtest.h>

using namespace engine;

namespace {

// The colour in the middle of a picture that shows one, as 0xRRGGBB.
int Middle(const std::filesystem::path& path) {
  std::unique_ptr<SDL_Surface, decltype(&SDL_FreeSurface)> picture(IMG_Load(path.c_str()), &SDL_FreeSurface);
  if (!picture) return -1;
  auto* pixel = static_cast<Uint8*>(picture->pixels) + picture->h / 2 * picture->pitch + picture->w / 2 * 3;
  return pixel[0] << 16 | pixel[1] << 8 | pixel[2];
}

TEST(ScreenTest, SavesTheLastFrameAlsoAfterItWasShown) {
  // Without a display, SDL's dummy driver opens a window that nobody sees.
  setenv("SDL_VIDEODRIVER", "dummy", 1);
  auto path = std::filesystem::temp_directory_path() / ("frame" + std::to_string(getpid()) + ".png");
  for (bool hasWindow : {false, true}) {
    Screen screen({.HasWindow = hasWindow, .Width = 32, .Height = 16, .Title = "test"});
    EXPECT_EQ(screen.Size(), (Vec2{32, 16}));
    SDL_SetRenderDrawColor(screen.Renderer(), 200, 100, 50, 255);
    SDL_RenderClear(screen.Renderer());
    screen.SavePicture(path);
    EXPECT_EQ(Middle(path), 0xC86432);
    screen.Present();
    screen.SavePicture(path);
    EXPECT_EQ(Middle(path), 0xC86432);
    EXPECT_THROW(screen.SavePicture(path / "no" / "folder.png"), std::runtime_error);

    screen.SetSize(16, 8);  // less work for a slow device
    EXPECT_EQ(screen.Size(), (Vec2{16, 8}));
    EXPECT_EQ(screen.OutputSize(), (Vec2{32, 16}));
    screen.Present();
    EXPECT_EQ(screen.Size(), (Vec2{16, 8}));
  }
  std::filesystem::remove(path);
}

}  // namespace
