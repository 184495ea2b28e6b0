/*
 * Calls a timeline's events as game time passes them. The player keeps one index into the events,
 * which works because loading has put them in order. An event may stop or replace the timeline, so
 * _round is compared after each call.
 */
#include "engine/animation/timeline.h"

#include "engine/clock.h"
#include "engine/template.h"

namespace engine {

REGISTER_TYPE(Timeline);
REGISTER_TYPE(TimelinePlayer);

void Timeline::OnLoaded() {
  float last = Arrange(Events, Length);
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
  const Timeline& timeline = *_timeline;
  uint32_t round = _round;
  while (true) {
    while (_nextEvent < timeline.Events.size() && timeline.Events[_nextEvent].Time <= _time) {
      // The index moves on before the call, as the event may set it back to 0.
      timeline.Events[_nextEvent++].Call(Owner());
      if (round != _round || Owner().IsDestroyed()) return;
    }
    if (_time < timeline.Length) return;
    if (!timeline.Loop || timeline.Length <= 0) return Stop();
    // Keeps what is left over: at 2.1 of a length of 2, the next round begins at 0.1 and calls its
    // events up to there at once.
    _time -= timeline.Length;
    _nextEvent = 0;
  }
}

}  // namespace engine
