/*
 * Moves objects as a clip's tracks say and puts them back when another clip comes. Take looks up
 * each track's target once and notes its value at rest; Show then writes the values for a given
 * time without searching again. What was found points into the tracks of the clip, so _clip has to
 * be held as long as _moved is used. Setting a value can run hooks that call Take again, and both
 * loops that write have to allow for that.
 */
#include "engine/animation/pose.h"

#include <fmt/format.h>

#include <algorithm>

#include "engine/log.h"

namespace engine {

// Gives values in the form that Write takes, so a rest can be written back as it is: on is 1, off
// is 0. The casts rely on Find having stored a field of the type that belongs to the property.
AnimatedValue Pose::Moved::Read() const {
  switch (property) {
    case AnimatedProperty::Position:
      return {{object->LocalPosition().x, object->LocalPosition().y}, {}};
    case AnimatedProperty::Rotation:
      return {{object->LocalRotation()}, {}};
    case AnimatedProperty::Scale:
      return {{object->LocalScale().x, object->LocalScale().y}, {}};
    case AnimatedProperty::Color: {
      auto& color = *static_cast<Color*>(field);
      return {{color.r, color.g, color.b, color.a}, {}};
    }
    case AnimatedProperty::Sprite:
      return {{}, *static_cast<Ref<Sprite>*>(field)};
    case AnimatedProperty::Active:
      return {{object->IsActiveSelf() ? 1.f : 0.f}, {}};
    case AnimatedProperty::Enabled:
      return {{component->IsEnabled() ? 1.f : 0.f}, {}};
  }
  return {};
}

void Pose::Moved::Write(const AnimatedValue& value) const {
  const auto& [x, y, z, w] = value.Numbers;
  // The bare pointers below are used only while there is an owner.
  if (!owner) return;
  switch (property) {
    case AnimatedProperty::Position:
      return object->SetLocalPosition({x, y});
    case AnimatedProperty::Rotation:
      return object->SetLocalRotation(x);
    case AnimatedProperty::Scale:
      return object->SetLocalScale({x, y});
    case AnimatedProperty::Color:
      *static_cast<Color*>(field) = {x, y, z, w};
      return;
    case AnimatedProperty::Sprite:
      *static_cast<Ref<Sprite>*>(field) = value.Sprite;
      return;
    case AnimatedProperty::Active:
      return object->SetActive(x > 0);
    case AnimatedProperty::Enabled:
      return component->SetEnabled(x > 0);
  }
}

// An image without a picture of its own would become a plain square: it keeps the last one.
bool Pose::Moved::IsBareWithout() const {
  return property == AnimatedProperty::Sprite && !rest.Sprite && component &&
         component->TypeName() == "Image";
}

namespace {
// What the track moves of a component, or null.
const void* FieldOf(const Component& component, const AnimationTrack& track) {
  switch (track.Property) {
    case AnimatedProperty::Color:
      return component.Field<Color>("Color");
    case AnimatedProperty::Sprite:
      return component.Field<Ref<Sprite>>("Sprite");
    // Only Enabled comes here, as Find deals with the object's own properties before. The
    // component itself stands for "found"; Read and Write do not use it as a field.
    default:
      return component.TypeName() == track.Component ? &component : nullptr;
  }
}
}  // namespace

Pose::Moved Pose::Find(SceneObject& root, const AnimationTrack& track) {
  Moved found;
  found.property = track.Property;
  found.track = &track;
  found.object = track.Path.empty() ? &root : root.ChildAt(track.Path);
  if (!found.object) return found;
  // Relies on the order of AnimatedProperty: up to Active they belong to the object, after it to a
  // component. The first component that fits is taken.
  if (track.Property <= AnimatedProperty::Active) {
    found.owner = found.object;
    return found;
  }
  for (const auto& component : found.object->Components())
    if (const void* field = FieldOf(*component, track)) {
      found.owner = found.component = component.get();
      found.field = const_cast<void*>(field);
      break;
    }
  return found;
}

void Pose::TakeTracks(SceneObject& root, const AnimationTracks& tracks) {
  for (const auto& track : tracks) {
    Moved moved = Find(root, track);
    if (!moved.owner) {
      // The mark is on the track, so all poses that share the clip log it once between them.
      if (!std::exchange(track.IsMissing, true))
        Log::Warning(fmt::format("'{}' of {} moves nothing at '{}'", NameOf(track.Property),
                                 _clip->AssetName(), track.Path),
                     root.Name);
      continue;
    }
    // If the old clip moved this too, its present value is not its rest. An object lifted from 0
    // to 0.5 by the old clip keeps 0 as its rest, however many clips follow that move it.
    auto before = std::ranges::find_if(_before, [&](const Moved& other) { return other.IsSame(moved); });
    moved.rest = before == _before.end() ? moved.Read() : before->rest;
    _moved.push_back(std::move(moved));
  }
}

// With a null clip nothing is moved any more, so what the old one moved goes back to rest. Facing
// is held within the list: with two entries, 5 takes the second and -1 the first. Its tracks come
// after the common ones, so Show reaches them later.
void Pose::Take(SceneObject& object, const Ref<AnimationClip>& clip, int facing) {
  std::swap(_moved, _before);
  _moved.clear();
  _clip = clip;
  if (clip) {
    TakeTracks(object, clip->Tracks);
    int last = static_cast<int>(clip->Facing.size()) - 1;
    if (last >= 0) TakeTracks(object, clip->Facing[std::clamp(facing, 0, last)]);
  }
  // What is switched on or off here has hooks, which may take another clip.
  for (size_t i = 0; i < _before.size(); ++i) {
    // A Take from a hook swaps and clears both vectors, hence the index and the size that is read
    // anew each round.
    auto isStillMoved = [&](const Moved& moved) { return moved.IsSame(_before[i]); };
    if (std::ranges::none_of(_moved, isStillMoved) && !_before[i].IsBareWithout())
      _before[i].Write(_before[i].rest);
  }
  _before.clear();
}

void Pose::Show(float time) {
  if (!_clip) return;
  for (size_t i = 0; i < _moved.size(); ++i) {
    Moved& moved = _moved[i];
    const auto& keys = moved.track->Keys;
    // The first key after the time; the one before it holds now, even if its time is exactly this.
    // Before the first key, that one is shown already, and after the last key that one stays.
    auto next = std::ranges::upper_bound(keys, time, {}, &AnimationTrack::Key::Time);
    auto last = next == keys.begin() ? next : next - 1;
    bool isBetween = moved.track->IsSmooth() && next != last && next != keys.end();
    auto key = static_cast<size_t>(last - keys.begin());
    // A held key is written once, when it is reached. While between keys, shown is -1, so the key
    // that follows is written even if it was shown before.
    if (!isBetween && moved.shown == key) continue;  // whoever changes it meanwhile is left alone
    moved.shown = isBetween ? size_t(-1) : key;
    AnimatedValue value = last->Value;
    if (isBetween) {
      // Never divides by zero: last is not after the time and next is. With keys of 0 at 0 and 0.5
      // at 0.2, a time of 0.1 gives half the way, 0.25.
      float part = (time - last->Time) / (next->Time - last->Time);
      for (size_t n = 0; n < 4; ++n) value.Numbers[n] = Lerp(value.Numbers[n], next->Value.Numbers[n], part);
    }
    moved.Write(value);
  }
}

}  // namespace engine
