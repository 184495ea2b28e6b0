#pragma once

#include <string>
#include <vector>

#include "engine/animation/animator.h"

namespace engine {

// For the content checker.

// Whether some clip of an animator on the object, or below it, calls the operation.
bool ClipsCall(const SceneObject& object, std::string_view operation);
// The same for one state and for what follows it by itself, up to where the controller begins. False when
// there is no state of that name.
bool StateCalls(const AnimatorController& controller, const std::string& state, std::string_view operation);
// Whether some clip of the object's own animator changes this of it.
bool ClipsMove(const SceneObject& object, AnimatedProperty property);

// What the controller's states and clips ask for and the animated object doesn't have, also where it is set
// only at run time.
std::vector<std::string> AnimationMistakes(SceneObject& animated, const AnimatorController& controller);

}  // namespace engine
