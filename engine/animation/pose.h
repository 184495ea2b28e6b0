#pragma once

#include <vector>

#include "engine/animation/clip.h"

namespace engine {

// What a clip moves, and where all that was before.
class Pose {
 public:
  // What the new clip leaves alone goes back to where it was before the old one came.
  void Take(SceneObject& object, const Ref<AnimationClip>& clip, int facing);
  void Show(float time);

  // Whether the object has what the track moves.
  static bool Has(SceneObject& object, const AnimationTrack& track) { return !!Find(object, track).owner; }

 private:
  struct Moved {
    Ref<Object> owner;  // of the property: the object, or the component that shows the sprite or is enabled
    SceneObject* object = nullptr;
    Component* component = nullptr;
    void* field = nullptr;
    AnimatedProperty property = AnimatedProperty::Position;
    const AnimationTrack* track = nullptr;
    AnimatedValue rest;
    size_t shown = size_t(-1);  // the last key

    bool IsSame(const Moved& other) const { return owner == other.owner && property == other.property; }
    AnimatedValue Read() const;
    bool IsBareWithout() const;
    void Write(const AnimatedValue& value) const;
  };
  std::vector<Moved> _moved, _before;
  Ref<AnimationClip> _clip;  // whose tracks these are

  static Moved Find(SceneObject& object, const AnimationTrack& track);  // without an owner if there is none
  void TakeTracks(SceneObject& object, const AnimationTracks& tracks);
};

}  // namespace engine
