#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/animation/clip.h"
#include "engine/ordered_map.h"

namespace engine {

// Content gives a float's or a bool's first value, and "trigger" for what is set once and used up.
struct AnimatorParameter {
  enum Kind { Float, Bool, Trigger };
  Kind Is = Float;
  float Default = 0;
};
void ReadAuthored(AuthoredValue value, AnimatorParameter& field, TemplateLoader& loader);

struct AnimatorTransition {
  struct Condition {
    enum Test { Finished, Set, NotSet, Above, Below };
    Test Is = Set;
    std::string Parameter;
    float Limit = 0;
  };
  std::string To;
  std::vector<Condition> When;  // all of it
};
// Content names the states that may follow, and what leads there:
//
//   {"Idle": "finished", "Walk": "Speed > 0.05 and not Asleep"}
using AnimatorTransitions = std::vector<AnimatorTransition>;
void ReadAuthored(AuthoredValue value, AnimatorTransitions& field, TemplateLoader& loader);

struct AnimatorState {
  AUTHORED(None, Clip, Loop, Speed, Next, OnExit)
  Ref<AnimationClip> Clip;
  bool Loop = false;         // else it stays at its end
  std::string Speed;         // the parameter that its pace is multiplied by
  AnimatorTransitions Next;  // the first that holds
  std::string OnExit;        // an operation of the animated object's components
};

// What a figure can do, and what leads from one to the other.
class AnimatorController : public Asset {
 public:
  AUTHORED(Asset, Base, Clips, Sprites, Parameters, States, FromAny)

  Ref<AnimatorController> Base;                       // has the same states and parameters,
  OrderedMap<std::string, Ref<AnimationClip>> Clips;  // but these in place of its clips
  OrderedMap<std::string, std::string> Sprites;       // {"Hero": "Imp"} is ImpWalk where they have HeroWalk
  OrderedMap<std::string, AnimatorParameter> Parameters;
  OrderedMap<std::string, AnimatorState> States;  // the first is where it begins
  AnimatorTransitions FromAny;                    // come before those of the state

  void OnLoaded() override;
  const AnimatorController& Machine() const { return Base ? *Base : *this; }
  const AnimatorState* State(const std::string& name) const { return Machine().States.Find(name); }
  Ref<AnimationClip> ClipOf(const AnimatorState& state) const;

  // Null, and a line in the log the first time, when it has none of that kind.
  const AnimatorParameter* Parameter(const std::string& name, AnimatorParameter::Kind kind) const;

 private:
  mutable std::vector<std::string> _missing;
  std::vector<std::unique_ptr<AnimationClip>> _changedClips;

  void CheckClips() const;
  void ChangeSprites();
  void ChangeSprites(AnimationTracks& tracks) const;
  void CheckTransitions(const AnimatorTransitions& transitions) const;
};

}  // namespace engine
