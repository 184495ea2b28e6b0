#pragma once

#include <optional>
#include <vector>

#include "engine/scene_object.h"

namespace engine {

// What a camera follows: the average of all, by their weights. The heaviest, and among equals the one that
// wants most room, never leaves the picture.
struct CameraTarget {
  Ref<SceneObject> Object;
  float Weight = 1;
  float Radius = 0;  // the room that it wants around it
};

// Looks at the world in whole pixels: one of the art covers the same square of screen pixels everywhere.
class Camera : public Component {
 public:
  AUTHORED(Component, PixelsPerUnit, ReferenceHeight, Damping, Background, IsHdr, ShakeAmplitude,
           ShakeFrequency)

  int PixelsPerUnit = 16;     // twice as many bring everything twice as near
  int ReferenceHeight = 160;  // so many pixels are seen at least from top to bottom
  float Damping = 0.5f;       // seconds to come close to where the targets went
  engine::Color Background = {0.04f, 0.03f, 0.06f, 1};
  bool IsHdr = true;         // what glows shines on its surroundings
  float ShakeAmplitude = 0;  // in units
  float ShakeFrequency = 1;

  // A target that is there already gets the new weight and radius.
  void AddTarget(SceneObject& object, float weight = 1, float radius = 0);
  void RemoveTarget(const SceneObject& object);
  CameraTarget* FindTarget(const SceneObject& object);  // null when it is none

  void Confine(std::optional<Rect> box) { _box = box; }  // what is seen stays inside, as far as it has room
  void Snap() { _isSnapping = true; }                    // to its targets, without damping

  float OrthographicSize() const;        // half of the height that is seen, in units
  Rect View() const;                     // what is seen of the world
  Vec2 WorldToScreen(Vec2 point) const;  // in pixels from its lower left corner, as touches are
  Vec2 ScreenToWorld(Vec2 pixel) const;

  void OnEnabled() override;

 private:
  friend class Drawing;
  // The picture that is drawn, in the world's pixels, and how it comes to lie on the screen.
  struct Frame {
    int left, top, width, height;
    float scale;
    Vec2 corner;
  };

  std::vector<CameraTarget> _targets;
  std::optional<Rect> _box;
  bool _isSnapping = true;
  Vec2 _center;  // of the picture, in the world's pixels, y down
  Vec2 _lead;    // how far it is from the main target

  void Follow();
  void FindCenter(Vec2 shake);
  const CameraTarget* MainTarget() const;  // null without any
  Vec2 Seen() const;                       // half of the picture, in units
  Vec2 WithMain(Vec2 center) const;        // moved so far that the main target is well inside
  Vec2 Confined(Vec2 center) const;
  float PixelScale() const;
  Frame CurrentFrame() const;
};

}  // namespace engine
