#pragma once

#include "engine/world.h"

namespace game {

// Deactivated, they are gone at once; otherwise they are seen until the frame ends.
inline void ClearChildren(engine::SceneObject& parent, bool setActiveFalseBeforeDestroy) {
  while (!parent.Children().empty()) {
    auto& child = *parent.Children().front();
    if (setActiveFalseBeforeDestroy) child.SetActive(false);
    engine::Destroy(child);
  }
}

}  // namespace game
