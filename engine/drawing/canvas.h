#pragma once

#include <cmath>
#include <limits>
#include <vector>

#include "engine/drawing/picture.h"

namespace engine {

// A place in the world as one in the world's own pixels, y down. Objects stand on whole ones, so that nothing
// wavers as they move.
Transform ToPixels(const Transform& place);

// How a picture is put on the canvas.
struct Paint {
  Color Tint;
  Color Flash = {1, 1, 1, 0};  // takes the place of the picture's colours as far as its alpha says
  float Luminosity = 0;        // added to them
  bool IsLit = true;           // by the room's lights
  bool Glows = false;          // shines on what is around it
  bool FlipX = false, FlipY = false;
};

// The part of the world that the camera sees, one pixel for each pixel of the art. That is so small that the
// processor paints it, and every machine shows the same picture.
class Canvas {
 public:
  void Begin(int left, int top, int width, int height, Color background);

  // The place leads from the picture's pixels to the world's.
  void Draw(const Picture& picture, const Transform& place, const Paint& paint);

  // A square of the tint, with its upper left corner there.
  void Fill(Vec2 corner, int size, const Paint& paint);

  // What is drawn from now on shows only below this line of the world's pixels, until that is everywhere
  // again.
  void ShowBelow(float y) { _highest = static_cast<int>(std::floor(y)); }
  void ShowEverywhere() { _highest = std::numeric_limits<int>::min(); }

  // Once everything is drawn: the room's own light, then what shines in it.
  void SetAmbientLight(Color color);
  void AddLight(Vec2 center, float radius, Color color);
  void ApplyLight(bool withGlow);

  const Picture& Image() const { return _image; }

 private:
  // Light changes slowly: one cell holds it for several pixels.
  struct Light {
    float r, g, b;
  };
  static constexpr int CellSize = 4;

  Picture _image;  // the highest byte tells how little of the room's light a pixel needs
  int _left = 0, _top = 0;
  int _highest = std::numeric_limits<int>::min();
  int _cellLeft = 0, _cellTop = 0, _columns = 0, _rows = 0;
  std::vector<Light> _lights, _glow, _blurred;
  std::vector<uint16_t> _factors, _halos;  // of one row, four for each pixel
  bool _isDark = false, _hasGlow = false;

  bool Sees(Vec2 min, Vec2 max) const;
  void DrawUpright(const Picture& picture, int x, int y, const Paint& paint);
  template <class Sample>
  void PaintArea(int x, int y, int width, int height, const Paint& paint, const Sample& sample);
  void SpreadGlow();
  void FillLine(std::vector<uint16_t>& line, const std::vector<Light>& cells, int y, float times) const;
};

}  // namespace engine
