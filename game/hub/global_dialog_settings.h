#pragma once

#include <optional>
#include <string>

#include "game/hub/cutscene_actor.h"

namespace game {

// Who can speak, and how they are shown.
class GlobalDialogSettings {
 public:
  virtual ~GlobalDialogSettings() = default;
  virtual std::optional<std::string> NameOf(CutsceneActor actor) const = 0;  // nothing for who never speaks
};

}  // namespace game
