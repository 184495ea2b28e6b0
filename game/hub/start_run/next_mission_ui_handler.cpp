#include "game/hub/start_run/next_mission_ui_handler.h"

#include <algorithm>

#include "engine/template.h"
#include "game/live/missions/mission_widgets.h"
#include "game/ui/widgets/ui_utils.h"

namespace game {

using namespace engine;

REGISTER_TYPE(NextMissionUiHandler);

void NextMissionUiHandler::Initialize(std::vector<Entry> missions, std::string analyticsItemOrigin) {
  _missions = std::move(missions);
  _analyticsItemOrigin = std::move(analyticsItemOrigin);
  Refresh();
}

const NextMissionUiHandler::Entry* NextMissionUiHandler::Next() const {
  for (auto isLeft : {+[](const Entry& entry) { return !entry.Mission->AreRewardsClaimed(); },
                      +[](const Entry& entry) { return !entry.Mission->IsValidated(); }})
    if (auto next = std::ranges::find_if(_missions, isLeft); next != _missions.end()) return &*next;
  return nullptr;
}

void NextMissionUiHandler::Refresh() {
  const auto* next = Next();
  _allCleared->SetActive(!next);
  UiUtils::SetShown(_mission, next != nullptr);
  UiUtils::SetShown(_caption, next != nullptr);
  if (!next) return;
  _caption->Text = next->Caption;
  _mission->Initialize(
      next->Mission,
      [self = Ref(this)](const MissionPtr& mission) {
        if (self) self->ClaimAvailableRewards(*mission);
      },
      false, false);
}

void NextMissionUiHandler::ClaimAvailableRewards(MissionController& mission) {
  mission.ClaimRewards(_analyticsItemOrigin, true, true);
  Refresh();
}

}  // namespace game
