#pragma once

namespace engine {
class SceneObject;
}

namespace game {

// Whoever taps twice on what opens a screen means nothing that he hasn't seen yet. While the view of this control
// still fades in, it must neither spend anything nor begin a run.
bool IsViewStillComing(const engine::SceneObject& control);

}  // namespace game
