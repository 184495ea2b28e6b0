#include "engine/animation/clip.h"

#include <fmt/format.h>

#include <algorithm>

#include "engine/log.h"
#include "engine/template.h"
#include "engine/world.h"

namespace engine {

REGISTER_TYPE(AnimationClip);

void AnimationEvent::Call(const SceneObject& object) const {
  const SceneObject* called = Path.empty() ? &object : object.ChildAt(Path);
  bool isKnown = false;
  for (size_t i = 0; called && i < called->Components().size(); ++i) {  // what is called may add others
    Component& component = *called->Components()[i];
    bool isCalled = true;  // also if it fails
    Guarded(&component, Operation, [&] { isCalled = component.Call(Operation, Argument); });
    isKnown |= isCalled;
  }
  if (!isKnown) Log::Warning(fmt::format("no component can '{}'", Name()), object.Name);
}

void ReadAuthored(AuthoredValue value, AnimationEvent& field, TemplateLoader& loader) {
  if (!value.IsList() || value.Size() < 2 || value.Size() > 3)
    throw ContentError("expected [time, \"Operation\"], and its argument if it has one");
  field.Time = static_cast<float>(value.At(0).Number());
  const std::string& text = value.At(1).Text();
  size_t dot = text.rfind('.');
  if (dot != text.npos) field.Path = text.substr(0, dot);
  field.Operation = text.substr(dot + 1);  // npos + 1 is 0
  if (value.Size() == 3) ReadAuthored(value.At(2), field.Argument, loader);
}

namespace {
constexpr float FramesPerSecond = 8;  // of clips that say nothing of their length

void ReadValue(AuthoredValue value, AnimatedProperty property, AnimatedValue& field, TemplateLoader& loader) {
  auto set = [&](std::initializer_list<float> numbers) { std::ranges::copy(numbers, field.Numbers); };
  switch (property) {
    case AnimatedProperty::Position:
    case AnimatedProperty::Scale: {
      Vec2 pair;
      ReadAuthored(value, pair, loader);
      return set({pair.x, pair.y});
    }
    case AnimatedProperty::Rotation:
      return set({static_cast<float>(value.Number())});
    case AnimatedProperty::Color: {
      Color color;
      ReadAuthored(value, color, loader);
      return set({color.r, color.g, color.b, color.a});
    }
    case AnimatedProperty::Sprite:
      return ReadAuthored(value, field.Sprite, loader);
    case AnimatedProperty::Active:
    case AnimatedProperty::Enabled:
      return set({value.Bool() ? 1.f : 0.f});
  }
}

// The keys of a sprite's frames: its plain name, if it has but one.
void AddFrames(const std::string& sprite, std::vector<std::string>& keys) {
  const auto& assets = Assets::Current();
  auto frame = [&](int number) { return fmt::format("{}.{}", sprite, number); };
  if (!assets.Has(frame(1))) return keys.push_back(sprite);
  for (int i = 1; assets.Has(frame(i)); ++i) keys.push_back(frame(i));
}

void ReadFrames(AuthoredValue value, AnimationTrack& track, TemplateLoader& loader) {
  std::vector<std::string> keys;
  if (value.IsText()) AddFrames(value.Text(), keys);
  for (size_t i = 0; value.IsList() && i < value.Size(); ++i) AddFrames(value.At(i).Text(), keys);
  if (keys.empty()) throw ContentError("expected sprites");
  track.IsSpread = true;
  track.Keys.resize(keys.size());
  for (size_t i = 0; i < keys.size(); ++i)
    loader.Later([&sprite = track.Keys[i].Value.Sprite, key = keys[i]] {
      sprite = Assets::Current().Load<Sprite>(key);
    });
}

void ReadTrack(AuthoredValue value, AnimationTrack& track, TemplateLoader& loader) {
  bool isTimed = value.IsList() && value.Size() > 0 && value.At(0).IsList();
  if (track.Property == AnimatedProperty::Sprite && !isTimed && !value.IsNull())
    return ReadFrames(value, track, loader);
  track.Keys.resize(isTimed ? value.Size() : 1);
  if (!isTimed) return ReadValue(value, track.Property, track.Keys[0].Value, loader);
  for (size_t i = 0; i < value.Size(); ++i)
    loader.Inside(std::to_string(i + 1), [&] {
      auto key = value.At(i);
      if (!key.IsList() || key.Size() != 2) throw ContentError("expected [time, value]");
      track.Keys[i].Time = static_cast<float>(key.At(0).Number());
      if (i > 0 && track.Keys[i].Time < track.Keys[i - 1].Time)
        throw ContentError("is earlier than the last");
      ReadValue(key.At(1), track.Property, track.Keys[i].Value, loader);
    });
}

void ReadTracks(AuthoredValue object, const std::string& path, AnimationTracks& tracks,
                TemplateLoader& loader) {
  if (!object.IsRecord()) throw ContentError("expected a record of properties and children");
  for (size_t i = 0; i < object.Size(); ++i) {
    const std::string& name = object.KeyAt(i);
    loader.Inside(name, [&] {
      auto value = object.At(i);
      if (value.IsRecord()) return ReadTracks(value, path.empty() ? name : path + "/" + name, tracks, loader);
      auto property = ValueNamed<AnimatedProperty>(name).value_or(AnimatedProperty::Enabled);
      if (property == AnimatedProperty::Active && path.empty())
        throw ContentError("an object that a clip deactivates would never come back");
      auto& track = tracks.emplace_back(AnimationTrack{path, property, "", {}});
      if (property == AnimatedProperty::Enabled) track.Component = AuthoredType::Named(name).Name;
      ReadTrack(value, track, loader);
    });
  }
}
}  // namespace

void ReadAuthored(AuthoredValue value, AnimationTracks& field, TemplateLoader& loader) {
  field.clear();
  ReadTracks(value, "", field, loader);
}

float Arrange(std::vector<AnimationEvent>& events, float length) {
  std::ranges::stable_sort(events, {}, &AnimationEvent::Time);
  float last = events.empty() ? 0 : events.back().Time;
  if (length > 0 && last > length)
    throw ContentError(fmt::format("'{}' comes after the end", events.back().Operation));
  return last;
}

void AnimationClip::OnLoaded() {
  float lastEvent = Arrange(Events, Length);
  std::vector<AnimationTrack*> tracks;
  for (auto& track : Tracks) tracks.push_back(&track);
  for (auto& facing : Facing)
    for (auto& track : facing) tracks.push_back(&track);
  if (Length <= 0) {
    Length = lastEvent;
    for (const auto* track : tracks)
      Length = std::max(Length, track->IsSpread && track->Keys.size() > 1
                                    ? static_cast<float>(track->Keys.size()) / FramesPerSecond
                                    : track->Keys.back().Time);
  }
  for (auto* track : tracks)
    for (size_t i = 0; track->IsSpread && i < track->Keys.size(); ++i)
      track->Keys[i].Time = Length * static_cast<float>(i) / static_cast<float>(track->Keys.size());
}

}  // namespace engine
