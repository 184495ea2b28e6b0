#include "engine/animation/checks.h"

#include <fmt/format.h>

#include <algorithm>

namespace engine {

namespace {
bool CanCall(const SceneObject& animated, const std::string& path, const std::string& operation) {
  const auto* called = path.empty() ? &animated : animated.ChildAt(path);
  return called && std::ranges::any_of(called->Components(), [&](const auto& component) {
           auto operations = component->Type().Operations();
           return std::ranges::find(operations, operation) != operations.end();
         });
}
}  // namespace

std::vector<std::string> AnimationMistakes(SceneObject& animated, const AnimatorController& controller) {
  std::vector<std::string> mistakes;
  for (const auto& [name, state] : controller.Machine().States) {
    auto note = [&, &name = name](const std::string& mistake) {
      mistakes.push_back(
          fmt::format("{} of {}, state {}: {}", controller.AssetName(), animated.Name, name, mistake));
    };
    if (!state.OnExit.empty() && !CanCall(animated, "", state.OnExit))
      note(fmt::format("no component can '{}'", state.OnExit));
    auto clip = controller.ClipOf(state);
    if (!clip) {
      note("it has no clip");
      continue;
    }
    for (const auto& event : clip->Events)
      if (!CanCall(animated, event.Path, event.Operation))
        note(fmt::format("no component can '{}', as {} asks", event.Name(), clip->AssetName()));
    auto check = [&](const AnimationTracks& tracks) {
      for (const auto& track : tracks)
        if (!Pose::Has(animated, track))
          note(fmt::format("nothing at '{}' has the {} that {} moves", track.Path, NameOf(track.Property),
                           clip->AssetName()));
    };
    check(clip->Tracks);
    for (const auto& tracks : clip->Facing) check(tracks);
  }
  return mistakes;
}

void Animator::FindMistakes(const FunctionRef<const std::string&>& tell) const {
  if (!_controller) return;
  for (const auto& mistake : AnimationMistakes(Owner(), *_controller)) tell(mistake);
}

namespace {
bool Calls(const AnimatorController& controller, const AnimatorState& state, std::string_view operation) {
  auto clip = controller.ClipOf(state);
  return state.OnExit == operation ||
         (clip && std::ranges::count(clip->Events, operation, &AnimationEvent::Operation) > 0);
}
}  // namespace

bool StateCalls(const AnimatorController& controller, const std::string& name, std::string_view operation) {
  const auto& states = controller.Machine().States;
  std::vector<std::string> ways{name};
  for (size_t i = 0; i < ways.size(); ++i) {
    const auto* state = states.Find(ways[i]);
    if (!state) continue;
    if (Calls(controller, *state, operation)) return true;
    for (const auto& next : state->Next)
      if (next.To != states.begin()->first && !std::ranges::count(ways, next.To)) ways.push_back(next.To);
  }
  return false;
}

bool ClipsCall(const SceneObject& object, std::string_view operation) {
  for (auto* animator : object.FindAll<Animator>()) {
    if (!animator->HasController()) continue;
    const auto& controller = *animator->Controller();
    for (const auto& [name, state] : controller.Machine().States)
      if (Calls(controller, state, operation)) return true;
  }
  return false;
}

bool ClipsMove(const SceneObject& object, AnimatedProperty property) {
  auto* animator = object.Find<Animator>();
  if (!animator || !animator->HasController()) return false;
  const auto& controller = *animator->Controller();
  auto isMoved = [&](const AnimationTrack& track) {
    return track.Path.empty() && track.Property == property;
  };
  return std::ranges::any_of(controller.Machine().States, [&](const auto& state) {
    auto clip = controller.ClipOf(state.second);
    return clip && std::ranges::any_of(clip->Tracks, isMoved);
  });
}

}  // namespace engine
