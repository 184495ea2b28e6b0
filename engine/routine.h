#pragma once

#include <coroutine>
#include <cstdint>
#include <exception>
#include <functional>
#include <memory>
#include <utility>

#include "engine/clock.h"
#include "engine/object.h"

namespace engine {

class RoutineRun;

// Work that goes on over several frames. Write it as a member function that returns Routine and takes
// its arguments by value, never as a lambda with captures: the closure would be gone at the first wait.
//
//   Routine Door::OpenSlowly(float seconds) {
//     PlaySound(_creak);
//     co_await Seconds(seconds);
//     _collider->SetEnabled(false);
//   }
class [[nodiscard]] Routine {
 public:
  struct promise_type;
  using Frame = std::coroutine_handle<promise_type>;

  Routine(Routine&& other) noexcept : _frame(std::exchange(other._frame, {})) {}
  ~Routine() {
    if (_frame) _frame.destroy();
  }

 private:
  explicit Routine(Frame frame) : _frame(frame) {}
  Frame _frame;
  friend class RoutineRun;
  friend struct InlineRoutine;
};

// What a routine waits for, asked once at each visit of its phase. A wait for the frame phase is
// over in the next frame at the earliest.
enum class RoutinePhase { Frame, PhysicsStep, EndOfFrame };
struct Wait {
  RoutinePhase phase = RoutinePhase::Frame;
  std::function<bool()> isOver;
};

inline Wait NextFrame() { return {}; }
inline Wait PhysicsStep() { return {RoutinePhase::PhysicsStep, {}}; }
inline Wait EndOfFrame() { return {RoutinePhase::EndOfFrame, {}}; }
inline Wait Seconds(double seconds) {
  return {RoutinePhase::Frame, [end = GameClock.now + seconds] { return GameClock.now >= end; }};
}
inline Wait RealSeconds(double seconds) {
  return {RoutinePhase::Frame, [end = GameClock.realNow + seconds] { return GameClock.realNow >= end; }};
}
inline Wait Until(std::function<bool()> condition) { return {RoutinePhase::Frame, std::move(condition)}; }

// How a routine that runs on its own is waited for: it ends, fails or is stopped.
Wait Ended(std::weak_ptr<RoutineRun> routine);
// Waits for the condition, but no longer than the limit. It is tested at once, and not at all when the limit
// is 0.
Routine UntilOrSeconds(std::function<bool()> condition, double limit);
Routine UntilOrRealSeconds(std::function<bool()> condition, double limit);  // a frame counts 0.1 s at most

// One started routine with the routines it runs inline. Its owner keeps it; a handle may outlive it.
class RoutineRun {
 public:
  explicit RoutineRun(Routine routine);

  // Runs on to the next wait. An error ends the routine and reaches the caller.
  void Resume();
  void Stop();  // also from within its own step: that step then runs on to its next wait
  bool IsRunning() const { return !_stopped && !_ended; }
  void ResumeIfDue(RoutinePhase phase);  // an error of the condition ends the routine too

 private:
  void Free() { Routine finished = std::move(_routine); }

  Routine _routine;
  Routine::Frame _leaf;
  Wait _wait;
  uint64_t _waitingSince = 0, _waitingSincePass = 0;
  bool IsDue(RoutinePhase phase) const;
  bool _executing = false, _stopped = false, _ended = false;
  friend struct Routine::promise_type;
  friend struct InlineRoutine;
};
using RoutineHandle = std::weak_ptr<RoutineRun>;

struct InlineRoutine {  // co_await OtherRoutine(): runs it as part of this one
  Routine routine;
  Routine::Frame parent;
  bool await_ready() const { return false; }
  Routine::Frame await_suspend(Routine::Frame parent);
  void await_resume();
};

struct Routine::promise_type {
  RoutineRun* run = nullptr;
  Frame parent;
  std::exception_ptr error;
  ObjectId self;  // whose member function this is

  promise_type() = default;
  template <class Self, class... Args>
    requires std::is_base_of_v<Object, Self>
  explicit promise_type(Self& object, Args&...) : self(object.Object::Id()) {}
  void CheckSelf() const {
    if (self != ObjectId{} && !Object::IsAlive(self))
      throw std::logic_error(
          "a routine outlived its object: what must go on is a static function that holds Refs");
  }

  Routine get_return_object() { return Routine(Frame::from_promise(*this)); }
  std::suspend_always initial_suspend() noexcept { return {}; }
  auto final_suspend() noexcept {
    struct BackToParent {
      bool await_ready() noexcept { return false; }
      std::coroutine_handle<> await_suspend(Frame frame) noexcept {
        auto parent = frame.promise().parent;
        if (!parent) return std::noop_coroutine();
        frame.promise().run->_leaf = parent;
        return parent;
      }
      void await_resume() noexcept {}
    };
    return BackToParent{};
  }
  void return_void() {}
  void unhandled_exception() { error = std::current_exception(); }

  auto await_transform(Wait wait) {
    struct Suspend {
      promise_type* promise;
      RoutineRun* run;
      Wait wait;
      bool await_ready() { return false; }
      void await_suspend(Frame) {
        run->_wait = std::move(wait);
        run->_waitingSince = GameClock.frame;
        run->_waitingSincePass = GameClock.pass;
      }
      void await_resume() { promise->CheckSelf(); }
    };
    return Suspend{this, run, std::move(wait)};
  }
  InlineRoutine await_transform(Routine routine) { return {std::move(routine), {}}; }
};

}  // namespace engine
