/*
 * Changes values over time by telling each step what part of its way is done. Copies of a handle
 * share one Run, which is made at first need and listed in Tweens; Tweens::Step then advances the
 * list. Append and Join move the steps of one run into another with later starts and leave the
 * first one empty and inactive. All of this has to happen before the first Advance, after which a
 * run refuses changes. The functions at the end supply the steps, and these read where they start
 * from only when first shown.
 */
#include "engine/animation/tween.h"

#include <algorithm>
#include <optional>

#include "engine/clock.h"
#include "engine/errors.h"
#include "engine/world.h"

namespace engine {

namespace {
constexpr float Pi = 3.14159265f;

// A quarter of a circle, steep at first: 0.5 gives about 0.87. The max keeps the root from a
// negative number.
float Circular(float part) { return std::sqrt(std::max(0.f, 1 - (1 - part) * (1 - part))); }
// At 0.5 it is about -0.09; it still ends at 1, the difference of the two factors.
float Back(float part) { return part * part * (2.70158f * part - 1.70158f); }  // a tenth beyond
// The second half of the way mirrors the first.
template <class Out>
float InOut(float part, Out out) {
  // With the quadratic one, 0.25 gives (1 - 0.75) / 2 = 0.125 and 0.75 gives 0.875.
  return part < 0.5f ? (1 - out(1 - 2 * part)) / 2 : (1 + out(2 * part - 1)) / 2;
}
}  // namespace

float Eased(Ease ease, float part) {
  auto quadratic = [](float part) { return part * (2 - part); };
  switch (ease) {
    case Ease::Linear:
      return part;
    case Ease::QuadOut:
      return quadratic(part);
    case Ease::QuadInOut:
      return InOut(part, quadratic);
    case Ease::SineInOut:
      return (1 - std::cos(Pi * part)) / 2;
    case Ease::CircularOut:
      return Circular(part);
    case Ease::CircularInOut:
      return InOut(part, Circular);
    case Ease::BackIn:
      return Back(part);
    case Ease::BackOut:
      return 1 - Back(1 - part);
  }
  return part;
}

struct Tween::Run {
  struct Step {
    ObjectId target;
    const SceneObject* place;  // of the target, if it stands in the world
    float start, seconds;
    Ease ease;
    Show show;
    bool isDone = false;

    // The order matters: place is a bare pointer and is read only while the target lives.
    bool IsTargetGone() const { return !Object::IsAlive(target) || (place && place->IsDestroyed()); }
  };
  std::vector<Step> steps;
  std::vector<Handler<>> done;
  float time = 0, end = 0, lastAppended = 0;
  uint64_t begunInFrame = GameClock.frame;
  bool isOnRealTime = false, isActive = true, isUnderWay = false;

  void CheckIsNew() const {
    if (isUnderWay) throw OperationInvalid("a tween that is under way keeps its steps");
  }

  // What it changes may end it, or begin others.
  void Advance() {
    isUnderWay = true;
    if (begunInFrame != GameClock.frame)  // what begins in a frame is shown in it, and moves from the next on
      time += isOnRealTime ? std::min(GameClock.realDelta, Clock::LongestDelta) : GameClock.delta;
    // One living target keeps the run going, even if its step is done. A run of pauses alone has
    // no targets and must count as having one, or it would end without its callbacks.
    bool hasTarget = steps.empty();
    for (size_t i = 0; i < steps.size() && isActive; ++i) {
      auto& step = steps[i];
      if (step.IsTargetGone()) continue;
      hasTarget = true;
      if (step.isDone || time < step.start) continue;
      // A step without duration is done at once, without dividing by zero.
      float part = step.seconds > 0 ? std::min((time - step.start) / step.seconds, 1.f) : 1;
      step.isDone = part == 1;
      // Both ends are passed on as they are, so a step gets exactly 0 and 1 without the rounding
      // of the easing.
      if (part > 0 && part < 1)
        step.show(Eased(step.ease, part));
      else
        step.show(part);
    }
    if (!hasTarget) isActive = false;
    if (!isActive || time < end) return;
    // Comes before the handlers, so IsActive() is already false in them. A run that was killed or
    // lost its targets has returned above and calls none.
    isActive = false;
    for (auto& handler : done)
      if (!handler.IsDead()) handler();
  }
};

// A component's tween also ends with the object it sits on. A target that is neither component nor
// scene object has no place, and only its id counts.
Tween::Tween(const Object& target, float seconds, Ease ease, Show show) {
  auto* component = dynamic_cast<const Component*>(&target);
  auto* place = component ? &component->Owner() : dynamic_cast<const SceneObject*>(&target);
  auto& run = Own();
  run.steps.push_back({target.Id(), place, 0, seconds, ease, std::move(show)});
  run.end = seconds;
}

// Every change to a handle's own run comes through here, so none escapes the check. Without a
// Tweens object the run is made but not listed, and nothing advances it.
Tween::Run& Tween::Own() {
  if (!_run) {
    _run = std::make_shared<Run>();
    if (Tweens::Exists()) Tweens::Current()._running.push_back(_run);
  }
  _run->CheckIsNew();
  return *_run;
}

void Tween::Take(const Tween& other, float start) {
  if (!other._run) return;
  auto& run = Own();
  other._run->CheckIsNew();
  if (!other._run->done.empty()) throw OperationInvalid("only the whole sequence tells of its end");
  // The steps are moved, not copied, and the emptied run is ended; otherwise both runs would show
  // them.
  auto taken = std::exchange(other._run->steps, {});
  other._run->isActive = false;
  for (auto& step : taken) {
    step.start += start;
    run.steps.push_back(std::move(step));
  }
  run.end = std::max(run.end, start + other._run->end);
  // Where Join begins. If 0.2 seconds are appended to 0.3, they start at 0.3 and the end is 0.5; a
  // Join after that starts at 0.3 too. Before any Append it starts at 0.
  run.lastAppended = start;
}

Tween& Tween::Append(const Tween& next) {
  Take(next, Own().end);
  return *this;
}

Tween& Tween::Join(const Tween& other) {
  Take(other, Own().lastAppended);
  return *this;
}

Tween& Tween::AppendPause(float seconds) {
  Own().end += seconds;
  return *this;
}

Tween& Tween::OnRealTime() {
  Own().isOnRealTime = true;
  return *this;
}

Tween& Tween::OnComplete(Handler<> done) {
  Own().done.push_back(std::move(done));
  return *this;
}

bool Tween::IsActive() const { return _run && _run->isActive; }

void Tween::Kill() {
  if (_run) _run->isActive = false;
}

Tweens::Tweens() { World::Current().At(FramePhase::Tweens) += {this, &Tweens::Step}; }

// Only marks the runs, so a step may call it while Step goes through the list; they are erased
// after that loop.
void Tweens::KillOf(const Object& target) {
  for (auto& run : _running)
    for (auto& step : run->steps)
      if (step.target == target.Id()) run->isActive = false;
}

void Tweens::Step() {
  bool hasEnded = false;
  // What is begun during the loop waits for the next Step. The copied pointer below keeps the run
  // alive when the list grows and moves.
  for (size_t i = 0, count = _running.size(); i < count; ++i) {
    auto run = _running[i];  // a step may begin others
    // Stays false for an active run whose Advance throws, and that run is then ended instead of
    // failing again in each frame.
    bool isWell = !run->isActive;
    Guarded(nullptr, "a tween", [&] {
      if (run->isActive) run->Advance();
      isWell = true;
    });
    run->isActive &= isWell;
    hasEnded |= !run->isActive;
  }
  if (!hasEnded) return;
  std::erase_if(_running, [](const auto& run) {
    if (run->isActive) return false;
    run->steps.clear();  // a handle that is kept holds on to nothing else
    run->done.clear();
    return true;
  });
}

Tween MoveTo(SceneObject& object, Vec2 position, float seconds, Ease ease) {
  return TweenTo(
      object, [&object] { return object.Position(); }, [&object](Vec2 now) { object.SetPosition(now); },
      position, seconds, ease);
}

namespace {
// Where one is who has gone so far along two points at least.
Vec2 PointAlong(const std::vector<Vec2>& points, float distance) {
  // Takes off the length of each way until the rest lies within one. Along (0, 0), (3, 0), (3, 4),
  // a distance of 5 leaves 2 on the second way: (3, 2). Two equal points have no way between them,
  // and the second is returned rather than dividing by zero.
  for (size_t next = 1;; ++next) {
    Vec2 from = points[next - 1], to = points[next];
    float way = Distance(from, to);
    if (distance <= way || next + 1 == points.size()) return way > 0 ? Lerp(from, to, distance / way) : to;
    distance -= way;
  }
}
}  // namespace

Tween MoveLocalAlong(SceneObject& object, std::vector<Vec2> points, float seconds, Ease ease) {
  return {object, seconds, ease, [&object, points = std::move(points), length = -1.f](float part) mutable {
            // A negative length means not yet begun. The first call puts the object's place at
            // that moment in front, so an appended path starts from where the earlier steps have
            // left it.
            if (length < 0) {
              points.insert(points.begin(), object.LocalPosition());
              length = 0;
              for (size_t i = 1; i < points.size(); ++i) length += Distance(points[i - 1], points[i]);
            }
            // An empty list leaves only the starting point, and PointAlong needs two.
            if (points.size() > 1) object.SetLocalPosition(PointAlong(points, length * part));
          }};
}

Tween ScaleTo(SceneObject& object, Vec2 scale, float seconds, Ease ease) {
  return TweenTo(
      object, [&object] { return object.LocalScale(); }, [&object](Vec2 now) { object.SetLocalScale(now); },
      scale, seconds, ease);
}

Tween PunchScale(SceneObject& object, Vec2 strength, float seconds, int vibrato, float elasticity) {
  // Linear, as the swing has its own fading. Each of the swings is half a sine wave, every second
  // one to the other side. With a vibrato of 2, a quarter of the time gives 0.75 of the strength
  // and three quarters give -0.25, times the elasticity. At the end the swing is exactly 0, which
  // restores the scale read at the first call.
  return {object, seconds, Ease::Linear,
          [&object, strength, elasticity, swings = std::max(1, vibrato),
           rest = std::optional<Vec2>()](float part) mutable {
            if (!rest) rest = object.LocalScale();
            float swing = part < 1 ? std::sin(Pi * static_cast<float>(swings) * part) * (1 - part) : 0;
            object.SetLocalScale(*rest + strength * (swing < 0 ? swing * elasticity : swing));
          }};
}

}  // namespace engine
