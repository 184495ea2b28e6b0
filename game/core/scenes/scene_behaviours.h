#pragma once

#include <string>
#include <vector>

#include "engine/animation/animator.h"
#include "game/core/engine_types.h"

namespace game {

// Tells the animator on its object where a node looks: against its up vector.
class UpdateAnimatorDirection : public engine::Component {
 public:
  AUTHORED(engine::Component, _rotationReference, _setReferenceRotationToZero)
  void OnUpdate() override;

 private:
  Ref<engine::SceneObject> _rotationReference;
  bool _setReferenceRotationToZero = true;
};

// Keeps things of one kind from all looking alike.
class AnimatorUtils : public engine::Component {
 public:
  AUTHORED(engine::Component, _randomizeAnimatorOnStart, _randomAnimators, _randomizeMirroringOnStart,
           _triggerRandomAnimationOverTime, _triggerName, _minStartTime, _maxStartTime, _minTime, _maxTime)
  void OnCreated() override;
  void OnUpdate() override;

 private:
  bool _randomizeAnimatorOnStart = false;
  std::vector<Ref<engine::AnimatorController>> _randomAnimators;
  bool _randomizeMirroringOnStart = false;
  bool _triggerRandomAnimationOverTime = false;
  std::string _triggerName;
  float _minStartTime = 0, _maxStartTime = 0, _minTime = 0, _maxTime = 0;

  float _nextTriggerTime = 0, _elapsed = 0;
};

// Removes its object after a while, or as soon as it is disabled.
class DestroyAfterTime : public engine::Component {
 public:
  AUTHORED(engine::Component, _delay, _useScaledTime)
  void OnStarted() override;
  void OnDisabled() override;

 private:
  float _delay = 0;
  bool _useScaledTime = false;
  void Destroy();
};

// Lets a particle system emit over the whole screen.
class ParticlesUtils : public engine::Component {
 public:
  AUTHORED(engine::Component, _emissionShapeFitScreenSize)
  void OnStarted() override;

 private:
  bool _emissionShapeFitScreenSize = false;
};

}  // namespace game
