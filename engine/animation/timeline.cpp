#include "engine/animation/timeline.h"

#include <tuple>

#include "engine/clock.h"
#include "engine/template.h"

namespace engine {

REGISTER_TYPE(Timeline);
REGISTER_TYPE(TimelinePlayer);

void Timeline::OnLoaded() {
  float last = Arrange(Events, Length, AssetName());
  if (Length <= 0) Length = last;
}

void TimelinePlayer::Play(Ref<Timeline> timeline) {
  Stop();
  _timeline = timeline;
  _begunInFrame = GameClock.frame;
}

void TimelinePlayer::Stop() {
  _timeline = nullptr;
  _time = 0;
  _nextEvent = 0;
  ++_round;
}

void TimelinePlayer::OnUpdate() {
  if (!_timeline || _begunInFrame == GameClock.frame) return;
  _time += GameClock.delta;
  uint32_t round = _round;
  while (true) {
    const auto& [length, loops, events] = std::tie(_timeline->Length, _timeline->Loop, _timeline->Events);
    while (_nextEvent < events.size() && events[_nextEvent].Time <= _time) {
      events[_nextEvent++].Call(Owner());
      if (round != _round || Owner().IsDestroyed()) return;
    }
    if (_time < length) return;
    if (!loops || length <= 0) return Stop();
    _time -= length;
    _nextEvent = 0;
  }
}

}  // namespace engine
