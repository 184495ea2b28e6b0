#pragma once

#include <span>

#include "engine/vec.h"

struct SDL_Renderer;
struct SDL_Vertex;

namespace engine {

class ScreenTexture;

// Draws on the screen, over the world, in the space of the element whose turn it is.
class Painter {
 public:
  explicit Painter(SDL_Renderer* renderer, Vec2 screenSize) : _renderer(renderer), _screen(screenSize) {}

  Transform Place;  // from that space to pixels, counted from the lower left corner of the screen
  float Scale = 1;  // pixels for one unit, as long as nothing is enlarged
  float Alpha = 1;

  struct Shade {  // from top to bottom
    Color Upper, Lower;
    Shade(Color color) : Upper(color), Lower(color) {}
    Shade(Color upper, Color lower) : Upper(upper), Lower(lower) {}
  };
  void Fill(const Rect& area, const Shade& shade) { Quad(nullptr, {}, area, shade); }
  // A part of a texture, in pixels from its upper left corner.
  void Draw(const ScreenTexture& texture, const Rect& part, const Rect& area, const Shade& shade) {
    Quad(&texture, part, area, shade);
  }
  // Only what a hand passes that turns clockwise from the top; the texture may be missing.
  void DrawSector(const ScreenTexture* texture, const Rect& part, const Rect& area, Color color, float turn);

  void Clip(const Rect& pixels);
  void StopClipping();

 private:
  SDL_Renderer* _renderer;
  Vec2 _screen;

  void Quad(const ScreenTexture* texture, const Rect& part, const Rect& area, const Shade& shade);
  Vec2 OnScreen(Vec2 point) const;  // y down, and whole pixels as long as nothing is turned
  SDL_Vertex Vertex(Vec2 point, Color color) const;
  void Triangles(const ScreenTexture* texture, const Rect& part, const Rect& area,
                 std::span<SDL_Vertex> corners);
};

}  // namespace engine
