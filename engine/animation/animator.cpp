#include "engine/animation/animator.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>

#include "engine/clock.h"
#include "engine/log.h"
#include "engine/template.h"

namespace engine {

REGISTER_TYPE(Animator);

void Animator::Play(const std::string& name) {
  auto find = [&] { return _controller ? _controller->State(name) : nullptr; };
  if (!find()) return Log::Warning(fmt::format("the animator has no state '{}'", name), Name());
  _triggers.clear();
  const auto* left = std::exchange(_state, nullptr);
  if (left && left != find()) TellExit(*left);  // whoever hears it may play something else: this still comes
  if (const auto* state = find()) Begin(*state);
  ShowSoon();
}

void Animator::SetTrigger(const std::string& name) {
  if (!_controller || !_controller->Parameter(name, AnimatorParameter::Trigger) || !IsActiveAndEnabled())
    return;
  if (!IsTriggered(name)) _triggers.push_back(name);
}

void Animator::SetBool(const std::string& name, bool value) {
  if (!_controller || _controller->Parameter(name, AnimatorParameter::Bool))
    _values[name] = value ? 1.f : 0.f;
}

void Animator::SetFloat(const std::string& name, float value) {
  if (!_controller || _controller->Parameter(name, AnimatorParameter::Float)) _values[name] = value;
}

void Animator::SetController(Ref<AnimatorController> controller) {
  const auto* left = std::exchange(_state, nullptr);
  if (left) TellExit(*left);
  End();
  _controller = controller;
  _overrides.clear();
  BeginIfIdle();
}

void Animator::OverrideClip(const std::string& clip, Ref<AnimationClip> replacement) {
  _overrides[clip] = replacement;
}

std::string Animator::State() const {
  if (_controller)
    for (const auto& [name, state] : _controller->Machine().States)
      if (&state == _state) return name;
  return "";
}

float Animator::StateLength() const {
  float length = _clip ? _clip->Length : 0, pace = Pace();
  return pace > 0 ? length / pace : length;
}

void Animator::Rebind() {
  End();
  _values.clear();
  BeginIfIdle();
}

void Animator::OnEnabled() {
  if (Animation::Exists()) Animation::Current()._animators.Add(*this);
  BeginIfIdle();
}

void Animator::OnDisabled() {
  if (!Owner().IsActive()) End();  // else it only stands still
}

float Animator::Value(const std::string& parameter) const {
  if (auto set = _values.find(parameter); set != _values.end()) return set->second;
  const auto* declared = _controller->Machine().Parameters.Find(parameter);
  return declared ? declared->Default : 0;
}

bool Animator::IsTriggered(const std::string& name) const {
  return std::ranges::find(_triggers, name) != _triggers.end();
}

float Animator::Pace() const {
  bool isDriven = _controller && _state && !_state->Speed.empty();
  return isDriven ? std::max(0.f, Value(_state->Speed)) : 1;
}

bool Animator::Holds(const AnimatorTransition& transition, bool isFinished) const {
  using Condition = AnimatorTransition::Condition;
  return std::ranges::all_of(transition.When, [&](const Condition& condition) {
    const std::string& name = condition.Parameter;
    switch (condition.Is) {
      case Condition::Finished:
        return isFinished;
      case Condition::Set:
        return IsTriggered(name) || Value(name) > 0;
      case Condition::NotSet:
        return !IsTriggered(name) && Value(name) <= 0;
      case Condition::Above:
        return Value(name) > condition.Limit;
      case Condition::Below:
        return Value(name) < condition.Limit;
    }
    return false;
  });
}

// The state that is due, if any; the triggers that led there are used up.
const AnimatorState* Animator::NextState(bool isFinished) {
  const auto& machine = _controller->Machine();
  for (const auto* transitions : {&machine.FromAny, &_state->Next})
    for (const auto& transition : *transitions) {
      if (!Holds(transition, isFinished)) continue;
      const auto* next = machine.States.Find(transition.To);
      auto uses = [&](const std::string& trigger) {
        return std::ranges::any_of(transition.When,
                                   [&](const auto& condition) { return condition.Parameter == trigger; });
      };
      bool isTriggered = std::erase_if(_triggers, uses) > 0;
      if (next != _state || isTriggered || transitions == &_state->Next) return next;
    }
  return nullptr;
}

void Animator::Begin(const AnimatorState& state) {
  _state = &state;
  auto clip = _controller->ClipOf(state);
  auto replacement = clip ? _overrides.find(clip->AssetName()) : _overrides.end();
  _clip = replacement == _overrides.end() ? clip : replacement->second;
  _time = 0;
  _nextEvent = 0;
  ++_round;
}

void Animator::BeginIfIdle() {
  if (!IsActiveAndEnabled()) return;
  if (!_state && _controller && !_controller->Machine().States.empty())
    Begin(_controller->Machine().States.begin()->second);
  ShowSoon();
}

void Animator::ShowSoon() {
  _begunInFrame = GameClock.frame;
  if (IsActiveAndEnabled() && Animation::Exists()) Animation::Current()._begun.push_back(this);
}

void Animator::End() {
  _state = nullptr;
  _clip = nullptr;
  _triggers.clear();
  ++_round;
  _pose.Take(Owner(), nullptr, 0);
}

void Animator::TellExit(const AnimatorState& state) {
  if (!state.OnExit.empty()) AnimationEvent{0, "", state.OnExit, {}}.Call(Owner());
}

bool Animator::IsOvertaken(uint32_t round) const {
  return round != _round || !IsActiveAndEnabled() || Owner().IsDestroyed();
}

// False when one of them made an end to all this.
bool Animator::CallDueEvents() {
  uint32_t round = _round;
  while (_clip && _nextEvent < _clip->Events.size() && _clip->Events[_nextEvent].Time <= _time) {
    _clip->Events[_nextEvent++].Call(Owner());
    if (IsOvertaken(round)) return false;
  }
  return true;
}

// A long step may pass the ends of several states or rounds; each event on the way is called.
void Animator::Step(float seconds) {
  constexpr int MostRounds = 100;  // states without a length may lead to each other in a circle
  if (!_state || !_controller || IsOvertaken(_round)) return;
  double left = seconds;
  for (int i = 0; i < MostRounds; ++i) {
    double pace = Pace(), length = _clip ? _clip->Length : 0, reached = _time + left * pace;
    bool isFinished = reached >= length;
    left = isFinished && pace > 0 ? (reached - length) / pace : 0;
    _time = std::min(reached, length);
    if (!CallDueEvents()) return;

    if (const auto* next = NextState(isFinished)) {
      const auto* before = _state;
      Begin(*next);
      uint32_t round = _round;
      TellExit(*before);
      if (IsOvertaken(round)) return;
    } else if (isFinished && _state->Loop && length > 0) {
      _time = 0;
      _nextEvent = 0;
    } else {
      break;
    }
  }
  Show();
}

void Animator::Show() {
  static const std::string Direction = "Direction";
  int facing = _clip && !_clip->Facing.empty() ? static_cast<int>(std::lround(Value(Direction))) : 0;
  if (_shownRound != _round || _shownFacing != facing) {
    _shownRound = _round;
    _shownFacing = facing;
    _pose.Take(Owner(), _clip, facing);
  }
  _pose.Show(static_cast<float>(_time));
}

Animation::Animation() {
  World::Current().At(FramePhase::Animation) += {this, &Animation::Step};
  World::Current().At(FramePhase::Layout) += {this, &Animation::ShowBegun};
}

void Animation::Step() {
  if (GameClock.delta <= 0) return;
  _animators.Walk([](Component& component) {
    auto& animator = static_cast<Animator&>(component);
    if (animator._begunInFrame != GameClock.frame)
      Guarded(&animator, "an animation", [&] { animator.Step(GameClock.delta); });
  });
}

void Animation::ShowBegun() {
  for (size_t i = 0; i < _begun.size(); ++i)  // what is shown may begin others
    if (auto animator = _begun[i]; animator && animator->IsActiveAndEnabled())
      Guarded(animator.Get(), "an animation", [&] { animator->Show(); });
  _begun.clear();
}

}  // namespace engine
