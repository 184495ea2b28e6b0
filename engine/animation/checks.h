#pragma once

#include <string>
#include <vector>

#include "engine/animation/animator.h"

namespace engine {

// For the content checker: what the controller's states and clips ask for and the animated object doesn't
// have.
std::vector<std::string> AnimationMistakes(SceneObject& animated, const AnimatorController& controller);
// The same for every animator of a template that has a controller.
std::vector<std::string> AnimationMistakes(const SceneObject& original);

}  // namespace engine
