#pragma once

#include <vector>

#include "engine/animation/clip.h"

namespace engine {

// What happens when: signals to the components beside the player, [0.5, "OnZoomInSignal"], and states of the
// figures below it, [1, "pet.Play", "ExitPortal"].
class Timeline : public Asset {
 public:
  AUTHORED(Asset, Length, Loop, Events)
  float Length = 0;  // if nothing is said, until the last event
  bool Loop = false;
  std::vector<AnimationEvent> Events;

  void OnLoaded() override;
};

// Plays one timeline at a time, on game time.
class TimelinePlayer : public Component {
 public:
  AUTHORED(Component)

  void Play(Ref<Timeline> timeline);  // from its start
  void Stop();
  bool IsPlaying() const { return static_cast<bool>(_timeline); }

  void OnUpdate() override;
  void OnDisabled() override { Stop(); }

 private:
  Ref<Timeline> _timeline;
  double _time = 0;
  size_t _nextEvent = 0;
  uint32_t _round = 0;  // counts what is played and stopped
  uint64_t _begunInFrame = 0;
};

}  // namespace engine
