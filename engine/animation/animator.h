#pragma once

#include <map>
#include <string>
#include <vector>

#include "engine/animation/controller.h"
#include "engine/animation/pose.h"
#include "engine/single.h"
#include "engine/world.h"

namespace engine {

// Moves its object and what stands below it as a controller says. What begins in a frame is shown in it, and
// moves on with game time from the next. Deactivating the object ends its state; what is set or played
// meanwhile holds afterwards.
class Animator : public Component {
 public:
  AUTHORED(Component, _controller)
  OPERATIONS(Component, Play)

  void Play(const std::string& state);       // from its start; triggers that nothing waited for are forgotten
  void SetTrigger(const std::string& name);  // lost on an inactive object
  void SetBool(const std::string& name, bool value);
  void SetFloat(const std::string& name, float value);

  const Ref<AnimatorController>& Controller() const { return _controller; }
  bool HasController() const { return static_cast<bool>(_controller); }
  void SetController(Ref<AnimatorController> controller);  // begins anew; bools and floats stay
  // For what is played from now on, until there is another controller.
  void OverrideClip(const std::string& clip, Ref<AnimationClip> replacement);

  std::string State() const;  // empty where there is none
  float StateLength() const;  // in seconds, at its present pace

  void Rebind();             // as if it had just been made; only overridden clips stay
  void Step(float seconds);  // by hand; 0 shows what was played

  void OnEnabled() override;
  void OnDisabled() override;
  void FindMistakes(const FunctionRef<const std::string&>& tell) const override;

 private:
  friend class Animation;

  Ref<AnimatorController> _controller;
  std::map<std::string, Ref<AnimationClip>> _overrides;
  std::map<std::string, float> _values;  // bools and floats that were set
  std::vector<std::string> _triggers;

  const AnimatorState* _state = nullptr;
  Ref<AnimationClip> _clip;
  double _time = 0;       // in the clip
  size_t _nextEvent = 0;  // of the clip
  uint32_t _round = 0;    // counts what begins and ends, so that a step notices when it is overtaken
  uint64_t _begunInFrame = 0;

  Pose _pose;
  uint32_t _shownRound = 0;
  int _shownFacing = 0;

  float Value(const std::string& parameter) const;
  bool IsTriggered(const std::string& name) const;
  float Pace() const;
  bool Holds(const AnimatorTransition& transition, bool isFinished) const;
  const AnimatorState* NextState(bool isFinished);
  void Begin(const AnimatorState& state);
  void BeginIfIdle();
  void ShowSoon();
  void TellExit(const AnimatorState& state);
  void End();
  bool CallDueEvents();
  bool IsOvertaken(uint32_t round) const;
  void Show();
};

// Moves all animators, after the updates and routines of a frame.
class Animation : public Object, public Single<Animation> {
 public:
  Animation();

 private:
  friend class Animator;
  HookList _animators;
  std::vector<Ref<Animator>> _begun;  // in this frame
  void Step();
  void ShowBegun();
};

}  // namespace engine
