#pragma once

#include <string>
#include <vector>

#include "engine/animation/animator.h"

namespace engine {

// For the content checker, also where a controller is set only at run time: what the controller's states and
// clips ask for and the animated object doesn't have.
std::vector<std::string> AnimationMistakes(SceneObject& animated, const AnimatorController& controller);

}  // namespace engine
