#include "engine/drawing/screen.h"

#include <SDL2/SDL.h>
#include <SDL2/SDL_image.h>
#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <memory>
#include <stdexcept>
#include <string_view>

namespace engine {

namespace {
[[noreturn]] void Fail(const char* what) {
  throw std::runtime_error(fmt::format("{}: {}", what, SDL_GetError()));
}
}  // namespace

ScreenTexture::ScreenTexture(const Picture& picture) : _screen(&Screen::Current()) {
  _texture = SDL_CreateTexture(_screen->Renderer(), SDL_PIXELFORMAT_ARGB8888, SDL_TEXTUREACCESS_STATIC,
                               picture.Width, picture.Height);
  if (!_texture) Fail("there is no room for a picture");
  auto pixels = picture.Pixels;  // the software renderer blends only colours that are not yet multiplied
  for (Pixel& pixel : pixels) {
    Pixel alpha = pixel >> 24;
    if (alpha == 0 || alpha == 255) continue;
    auto divided = [&](int shift) {
      return std::min<Pixel>((pixel >> shift & 255) * 255 / alpha, 255) << shift;
    };
    pixel = alpha << 24 | divided(16) | divided(8) | divided(0);
  }
  SDL_UpdateTexture(_texture, nullptr, pixels.data(), picture.Width * 4);
  SDL_SetTextureBlendMode(_texture, SDL_BLENDMODE_BLEND);
}

ScreenTexture::~ScreenTexture() {
  if (_screen) SDL_DestroyTexture(_texture);
}

Screen::Screen(const Options& options) {
  try {
    Open(options);
  } catch (...) {
    Close();
    throw;
  }
}

Screen::~Screen() { Close(); }

void Screen::Open(const Options& options) {
  if (!options.HasWindow) {
    _picture = SDL_CreateRGBSurfaceWithFormat(0, options.Width, options.Height, 32, SDL_PIXELFORMAT_ARGB8888);
    if (_picture) _renderer = SDL_CreateSoftwareRenderer(_picture);
    if (!_renderer) Fail("there is no room for a picture");
    return;
  }
  if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) Fail("there is no display to open a window on");
  // Without a display SDL quietly draws where nobody looks.
  if (!std::getenv("SDL_VIDEODRIVER") && std::string_view(SDL_GetCurrentVideoDriver()) == "offscreen") {
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
    throw std::runtime_error("there is no display to open a window on");
  }
  int width = options.Width, height = options.Height;
  if (SDL_Rect room; SDL_GetDisplayUsableBounds(0, &room) == 0) {
    constexpr int TitleBar = 40;  // which the window doesn't count
    width = std::min(width, room.w);
    height = std::min(height, room.h - 2 * TitleBar);  // it stands in the middle
  }
  _window = SDL_CreateWindow(options.Title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, width,
                             height, SDL_WINDOW_RESIZABLE);
  if (!_window) Fail("no window could be opened");
  for (auto kind : {SDL_RENDERER_ACCELERATED | SDL_RENDERER_PRESENTVSYNC, SDL_RENDERER_SOFTWARE + 0})
    if (!_renderer) _renderer = SDL_CreateRenderer(_window, -1, kind | SDL_RENDERER_TARGETTEXTURE);
  if (!_renderer) Fail("nothing can be drawn in the window");
  MakeFrame(OutputSize());
}

void Screen::Close() {
  if (_frame) SDL_DestroyTexture(_frame);         // SDL leaks when it must let go of what is being drawn on
  if (_renderer) SDL_DestroyRenderer(_renderer);  // with all other textures
  if (_picture) SDL_FreeSurface(_picture);
  if (!_window) return;
  SDL_DestroyWindow(_window);
  SDL_QuitSubSystem(SDL_INIT_VIDEO);
}

void Screen::MakeFrame(Vec2 size) {
  SDL_SetRenderTarget(_renderer, nullptr);
  if (_frame) SDL_DestroyTexture(_frame);
  size = Max(size, {1, 1});  // a window may be folded up
  _frame = SDL_CreateTexture(_renderer, SDL_PIXELFORMAT_ARGB8888, SDL_TEXTUREACCESS_TARGET,
                             static_cast<int>(size.x), static_cast<int>(size.y));
  if (!_frame || SDL_SetRenderTarget(_renderer, _frame) != 0) Fail("there is no room for a frame");
  SDL_SetTextureScaleMode(_frame, SDL_ScaleModeLinear);
}

Vec2 Screen::Size() const {
  int width = 0, height = 0;
  if (_frame)
    SDL_QueryTexture(_frame, nullptr, nullptr, &width, &height);
  else
    SDL_GetRendererOutputSize(_renderer, &width, &height);
  return {static_cast<float>(width), static_cast<float>(height)};
}

Vec2 Screen::CurrentSize() { return Exists() ? Current().Size() : Vec2{1280, 720}; }

Vec2 Screen::OutputSize() const {  // SDL gives that of the frame while it is drawn on
  int width = _picture ? _picture->w : 0, height = _picture ? _picture->h : 0;
  if (_window) SDL_GetWindowSizeInPixels(_window, &width, &height);
  return {static_cast<float>(width), static_cast<float>(height)};
}

void Screen::SetSize(int width, int height) {
  _isSizeChosen = true;
  Vec2 size{static_cast<float>(width), static_cast<float>(height)};
  if (size != Size()) MakeFrame(size);
}

void Screen::Show(const Picture& picture, Vec2 corner, float scale) {
  int width = 0, height = 0;
  if (_shown) SDL_QueryTexture(_shown, nullptr, nullptr, &width, &height);
  if (width != picture.Width || height != picture.Height) {
    if (_shown) SDL_DestroyTexture(_shown);
    _shown = SDL_CreateTexture(_renderer, SDL_PIXELFORMAT_ARGB8888, SDL_TEXTUREACCESS_STREAMING,
                               picture.Width, picture.Height);
    if (!_shown) Fail("there is no room for a picture");
    SDL_SetTextureBlendMode(_shown, SDL_BLENDMODE_NONE);
  }
  SDL_UpdateTexture(_shown, nullptr, picture.Pixels.data(), picture.Width * 4);
  SDL_Rect place{static_cast<int>(corner.x), static_cast<int>(corner.y),
                 static_cast<int>(std::ceil(static_cast<float>(picture.Width) * scale)),
                 static_cast<int>(std::ceil(static_cast<float>(picture.Height) * scale))};
  SDL_RenderCopy(_renderer, _shown, nullptr, &place);
}

void Screen::Clear() {
  SDL_SetRenderDrawColor(_renderer, 0, 0, 0, 255);
  SDL_RenderClear(_renderer);
}

void Screen::Present() {
  if (!_frame) return SDL_RenderPresent(_renderer);
  Vec2 size = Size(), output = OutputSize();
  SDL_SetRenderTarget(_renderer, nullptr);
  SDL_Rect unstretched{0, 0, static_cast<int>(size.x), static_cast<int>(size.y)};
  bool fits = (size - output).SquaredLength() <= 2;  // a pixel too much is cut off, which nobody sees
  SDL_RenderCopy(_renderer, _frame, nullptr, fits ? &unstretched : nullptr);
  SDL_RenderPresent(_renderer);
  bool isHidden = output.x == 0 || output.y == 0;
  if (isHidden || _isSizeChosen || size == output)
    SDL_SetRenderTarget(_renderer, _frame);
  else
    MakeFrame(output);
}

void Screen::SavePicture(const std::filesystem::path& path) const {
  auto [width, height] = Size();
  std::unique_ptr<SDL_Surface, decltype(&SDL_FreeSurface)> picture(
      SDL_CreateRGBSurfaceWithFormat(0, static_cast<int>(width), static_cast<int>(height), 24,
                                     SDL_PIXELFORMAT_RGB24),
      &SDL_FreeSurface);
  if (!picture ||
      SDL_RenderReadPixels(_renderer, nullptr, SDL_PIXELFORMAT_RGB24, picture->pixels, picture->pitch) != 0)
    Fail("the frame could not be read");
  if (IMG_SavePNG(picture.get(), path.c_str()) != 0) Fail("the picture could not be saved");
}

}  // namespace engine
