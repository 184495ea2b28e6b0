#pragma once

#include <cmath>
#include <functional>
#include <memory>
#include <type_traits>
#include <vector>

#include "engine/event.h"
#include "engine/scene_object.h"
#include "engine/single.h"

namespace engine {

enum class Ease { Linear, QuadOut, QuadInOut, SineInOut, CircularOut, CircularInOut, BackIn, BackOut };
float Eased(Ease ease, float part);  // the back ones swing beyond 0 or 1

// A change that takes its time: one value on its way, or several in sequence. It begins by itself and dies
// with what it changes, without its callback. Keep the handle to end it early; an empty one does nothing.
//
//   ScaleTo(icon, 1.1f, 0.3f).Append(ScaleTo(icon, 1, 0.2f)).OnRealTime().OnComplete({this, &Card::Shown});
class Tween {
 public:
  // Sets what part of the change is done; called with its begin first.
  using Show = std::function<void(float part)>;

  Tween() = default;
  Tween(const Object& target, float seconds, Ease ease, Show show);

  Tween& Append(const Tween& next);   // after everything that is here
  Tween& Join(const Tween& other);    // together with what was appended last
  Tween& AppendPause(float seconds);  // before what is appended next
  Tween& OnRealTime();
  Tween& OnComplete(Handler<> done);

  bool IsActive() const;
  void Kill();  // stays as it is now

 private:
  friend class Tweens;
  struct Run;
  std::shared_ptr<Run> _run;

  Run& Own();
  void Take(const Tween& other, float start);
};

// All tweens that are under way.
class Tweens : public Object, public Single<Tweens> {
 public:
  Tweens();
  void KillOf(const Object& target);  // also whatever else they change

 private:
  friend class Tween;
  std::vector<std::shared_ptr<Tween::Run>> _running;
  void Step();
};

inline void KillTweens(const Object& target) {
  if (Tweens::Exists()) Tweens::Current().KillOf(target);
}

// Changes what the getter reads and the setter writes: a number, a place or a colour. The target is whose
// death ends it.
template <class Value, class Get, class Set>
Tween TweenTo(const Object& target, Get get, Set set, Value end, float seconds, Ease ease = Ease::QuadOut) {
  return {target, seconds, ease, [=, begin = Value(), hasBegun = false](float part) mutable {
            if (!std::exchange(hasBegun, true)) begin = get();
            if constexpr (std::is_integral_v<Value>)
              set(static_cast<Value>(std::llround(begin + (static_cast<double>(end) - begin) * part)));
            else
              set(Lerp(begin, end, part));
          }};
}

// The same for a public field: TweenTo(*renderer, &SpriteRenderer::Color, Color(0, 0, 0, 1), 0.15f).
template <class T, class Owner, class Value>
  requires std::is_base_of_v<Owner, T>
Tween TweenTo(T& target, Value Owner::* field, std::type_identity_t<Value> end, float seconds,
              Ease ease = Ease::QuadOut) {
  return TweenTo(
      target, [&target, field] { return target.*field; },
      [&target, field](Value now) { target.*field = now; }, end, seconds, ease);
}

Tween MoveTo(SceneObject& object, Vec2 position, float seconds, Ease ease = Ease::QuadOut);
// Straight from point to point, in the parent's space, as fast on each way.
Tween MoveLocalAlong(SceneObject& object, std::vector<Vec2> points, float seconds, Ease ease = Ease::QuadOut);
Tween ScaleTo(SceneObject& object, Vec2 scale, float seconds, Ease ease = Ease::QuadOut);
inline Tween ScaleTo(SceneObject& object, float scale, float seconds, Ease ease = Ease::QuadOut) {
  return ScaleTo(object, Vec2{scale, scale}, seconds, ease);
}
// Swings out by the strength and back, ever less, as often as vibrato says. Elasticity from 0 to 1 is how far
// it also swings to the other side.
Tween PunchScale(SceneObject& object, Vec2 strength, float seconds, int vibrato, float elasticity);

}  // namespace engine
