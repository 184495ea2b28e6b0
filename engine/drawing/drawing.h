#pragma once

#include <memory>
#include <vector>

#include "engine/drawing/canvas.h"
#include "engine/drawing/shadows.h"
#include "engine/world.h"

namespace engine {

class Camera;
class Renderer;
class RoomLight;
class ShadowCaster;

// Draws the world as its camera sees it, on the current Screen if there is one. Made before the UI's system,
// which draws over it and asks the camera where things are.
class Drawing : public Object, public Single<Drawing> {
 public:
  Drawing();

  // The latest camera that is enabled; null without any, and nothing is drawn.
  Camera* MainCamera();

  bool DrawsEachFrame = true;  // the driver does without, and draws when it is asked for a picture
  void Draw();
  const Picture& Image() const { return _canvas.Image(); }  // the last one, in pixels of the art

  // Called when these begin to run.
  void Add(Renderer& renderer);
  void Add(RoomLight& light);
  void Add(ShadowCaster& caster);
  void Add(Camera& camera);

 private:
  struct Item {
    int64_t layerAndOrder;
    float y;
    int number;
    const Renderer* renderer;
  };

  HookList _renderers, _lights, _casters, _cameras;
  std::vector<Item> _items;
  Canvas _canvas;
  Shadows _shadows;
  std::vector<std::vector<Vec2>> _outlines;  // of this frame

  void MoveCameras();
  void DrawFrame();
  void ApplyLights(bool withGlow);
};

}  // namespace engine
