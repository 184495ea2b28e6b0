#pragma once

#include <filesystem>
#include <string>

#include "engine/drawing/picture.h"
#include "engine/object.h"
#include "engine/single.h"
#include "engine/vec.h"

struct SDL_Renderer;
struct SDL_Surface;
struct SDL_Texture;
struct SDL_Window;

namespace engine {

class Screen;

// A picture as the screen's renderer takes it, to be drawn with SDL_RenderCopy.
class ScreenTexture {
 public:
  explicit ScreenTexture(const Picture& picture);
  ~ScreenTexture();
  ScreenTexture(const ScreenTexture&) = delete;
  ScreenTexture& operator=(const ScreenTexture&) = delete;

  SDL_Texture* Get() const { return _screen ? _texture : nullptr; }  // null once its screen is gone

 private:
  Ref<Screen> _screen;
  SDL_Texture* _texture;
};

// What is drawn on: a window, or a picture in memory where nobody looks. The systems draw in
// FramePhase::Drawing, and whoever runs the frames presents what they drew.
class Screen : public Object, public Single<Screen> {
 public:
  struct Options {
    bool HasWindow = true;
    int Width = 1280, Height = 720;
    std::string Title = "";
  };
  explicit Screen(const Options& options);  // throws where there is no display
  ~Screen() override;

  Vec2 Size() const;          // in pixels, of what is drawn; it may change at any time
  static Vec2 CurrentSize();  // the current one's; without any, that of a usual one
  Vec2 OutputSize() const;    // of the window: what is drawn is as large, unless somebody chose
  // Draws so many pixels and stretches them over the window. Fewer are less work.
  void SetSize(int width, int height);
  SDL_Renderer* Renderer() const { return _renderer; }

  // A picture without transparency, enlarged, with its upper left corner there.
  void Show(const Picture& picture, Vec2 corner, float scale);
  void Clear();
  void Present();
  void SavePicture(const std::filesystem::path& path) const;  // a PNG of the last frame, presented or not

 private:
  SDL_Window* _window = nullptr;
  SDL_Surface* _picture = nullptr;  // in place of the window
  SDL_Renderer* _renderer = nullptr;
  SDL_Texture* _frame = nullptr;  // a window's own picture is gone once it is shown
  SDL_Texture* _shown = nullptr;
  bool _isSizeChosen = false;

  void Open(const Options& options);
  void MakeFrame(Vec2 size);
  void Close();
};

}  // namespace engine
