#include "engine/drawing/picture_file.h"

#include <SDL2/SDL.h>
#include <SDL2/SDL_image.h>

#include <algorithm>
#include <memory>

namespace engine {

namespace {

struct Sides {
  size_t Width = 0, Height = 0;
};

size_t Number(std::span<const uint8_t> bytes) {
  size_t number = 0;
  for (uint8_t byte : bytes) number = number << 8 | byte;
  return number;
}

std::optional<Sides> SidesOfPng(std::span<const uint8_t> file) {
  constexpr uint8_t Signature[] = {0x89, 'P', 'N', 'G', '\r', '\n', 0x1a, '\n'};
  if (file.size() < 24 || !std::ranges::equal(file.first(8), Signature)) return {};
  return Sides{Number(file.subspan(16, 4)), Number(file.subspan(20, 4))};
}

// They stand in the segment that begins the frame; other segments may come before it.
std::optional<Sides> SidesOfJpeg(std::span<const uint8_t> file) {
  if (file.size() < 4 || file[0] != 0xff || file[1] != 0xd8) return {};
  for (size_t at = 2; at + 9 <= file.size() && file[at] == 0xff;) {
    uint8_t kind = file[at + 1];
    bool beginsFrame = kind >= 0xc0 && kind <= 0xcf && kind != 0xc4 && kind != 0xc8 && kind != 0xcc;
    if (beginsFrame) return Sides{Number(file.subspan(at + 7, 2)), Number(file.subspan(at + 5, 2))};
    at += 2 + Number(file.subspan(at + 2, 2));
  }
  return {};
}

struct FreeSurface {
  void operator()(SDL_Surface* surface) const { SDL_FreeSurface(surface); }
};
using Surface = std::unique_ptr<SDL_Surface, FreeSurface>;

}  // namespace

std::optional<Picture> ReadPicture(std::span<const uint8_t> file, size_t mostPixels) {
  auto png = SidesOfPng(file);
  auto sides = png ? png : SidesOfJpeg(file);
  if (!sides || sides->Width == 0 || sides->Height == 0 || sides->Width > mostPixels / sides->Height)
    return {};

  auto* source = SDL_RWFromConstMem(file.data(), static_cast<int>(file.size()));
  Surface read(source ? IMG_LoadTyped_RW(source, 1, png ? "PNG" : "JPG") : nullptr);
  Surface pixels(read ? SDL_ConvertSurfaceFormat(read.get(), SDL_PIXELFORMAT_ARGB8888, 0) : nullptr);
  if (!pixels || size_t(pixels->w) * pixels->h > mostPixels) return {};

  Picture picture(pixels->w, pixels->h);
  for (int y = 0; y < picture.Height; ++y) {
    const auto* row = reinterpret_cast<const Pixel*>(static_cast<const uint8_t*>(pixels->pixels) +
                                                     size_t(y) * pixels->pitch);
    std::ranges::transform(row, row + picture.Width, picture.Row(y), [](Pixel pixel) {
      auto part = [&](int shift) { return (pixel >> shift & 0xff) / 255.f; };
      return ToPixel({part(16), part(8), part(0), part(24)});
    });
  }
  return picture;
}

}  // namespace engine
