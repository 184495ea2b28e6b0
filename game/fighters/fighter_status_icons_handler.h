#pragma once

#include "engine/component.h"
#include "game/combat/status_context.h"

namespace game {

// One icon for each status that a fighter has.
class FighterStatusIconsHandler : public engine::Component {
 public:
  AUTHORED(engine::Component)

  void AddStatusIcon(const StatusContextPtr& statusContext);
  void RemoveStatusIcon(const StatusCore& status);
  void RemoveAllIcons();
};

}  // namespace game
