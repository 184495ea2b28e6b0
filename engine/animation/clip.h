#pragma once

#include <string>
#include <vector>

#include "engine/assets.h"
#include "engine/drawing/sprite.h"

namespace engine {

class TemplateLoader;

// Calls an operation of an object's components: [0.4, "OnStartBehaviour", 1]. "door/glow.Play" calls one of
// an object below.
struct AnimationEvent {
  float Time = 0;
  std::string Path;  // empty is the object itself
  std::string Operation;
  OperationArgument Argument;

  std::string Name() const { return Path.empty() ? Operation : Path + "." + Operation; }
  void Call(const SceneObject& object) const;  // what goes wrong is logged
};
void ReadAuthored(AuthoredValue value, AnimationEvent& field, TemplateLoader& loader);
// Puts them in the order of their times and returns the last one. None may come after the length, if that is
// known.
float Arrange(std::vector<AnimationEvent>& events, float length);

enum class AnimatedProperty {
  Position,
  Rotation,
  Scale,
  Active,
  Color,  // of the first component that has one; so too the sprite
  Sprite,
  Enabled,
};

struct AnimatedValue {
  float Numbers[4]{};  // as many as the property has; 1 for what is on
  Ref<engine::Sprite> Sprite;
};

// How one property of an object changes: from value to value, or in steps where there is nothing between
// them.
struct AnimationTrack {
  struct Key {
    float Time = 0;
    AnimatedValue Value;
  };

  std::string Path;  // empty is the animated object itself
  AnimatedProperty Property;
  std::string Component;           // the type that is enabled
  std::vector<Key> Keys;           // at least one
  bool IsSpread = false;           // over the whole clip, however long that is
  mutable bool IsMissing = false;  // somewhere, and the log knows
  bool IsSmooth() const { return Property <= AnimatedProperty::Scale || Property == AnimatedProperty::Color; }
};

// Content writes an object's tracks by their properties, and below them, by name, those of its children. A
// value stands for all the time, a list of [time, value] for what happens. Sprites can also be frames that
// share the clip's length: a name stands for all of its frames.
//
//   {"Sprite": "ImpBite", "Position": [[0, [0, 0]], [0.2, [0, 0.5]]],
//    "shadow": {"Active": false}, "teeth": {"CircleCollider": [[0, false], [0.2, true]]}}
using AnimationTracks = std::vector<AnimationTrack>;
void ReadAuthored(AuthoredValue value, AnimationTracks& field, TemplateLoader& loader);

// A movement of an object and of what stands below it, and what happens on the way.
class AnimationClip : public Asset {
 public:
  AUTHORED(Asset, Length, Tracks, Facing, Events)

  float Length = 0;  // in seconds; if nothing is said, until the last thing has happened
  AnimationTracks Tracks;
  std::vector<AnimationTracks> Facing;  // further ones, for each value of the animator's "Direction"
  std::vector<AnimationEvent> Events;

  void OnLoaded() override;
};

}  // namespace engine
