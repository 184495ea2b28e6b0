#pragma once

#include <string>
#include <vector>

#include "engine/ui/label.h"
#include "game/core/engine_types.h"
#include "game/live/missions/mission_controller.h"

namespace game {

class MissionUiHandler;

// Of many missions, the first that still has something to give.
class NextMissionUiHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, _mission, _caption, _allCleared)
  struct Entry {
    MissionPtr Mission;
    std::string Caption;  // where it belongs
  };

  void Initialize(std::vector<Entry> missions, std::string analyticsItemOrigin);

 private:
  Ref<MissionUiHandler> _mission;
  Ref<engine::Label> _caption;
  Ref<engine::SceneObject> _allCleared;  // in place of both, when none is left
  std::vector<Entry> _missions;
  std::string _analyticsItemOrigin;

  const Entry* Next() const;  // null for none
  void Refresh();
  void ClaimAvailableRewards(MissionController& mission);
};

}  // namespace game
