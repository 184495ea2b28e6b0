#include <fmt/format.h>

#include <nlohmann/json.hpp>

#include "engine/app/state_report.h"
#include "engine/enum_names.h"
#include "game/core/managers.h"
#include "game/live/achievements_controller.h"
#include "game/live/beginner_journey_controller.h"
#include "game/live/hidden_missions_controller.h"
#include "game/live/periodic_missions_controller.h"
#include "game/live/story_mode_controller.h"
#include "game/progression/progression_manager.h"

namespace game {

using namespace engine;

static Json ShowMissions(const std::string&) {
  Json shown = Json::object();
  auto show = [&](const Missions& missions) {
    for (const auto& mission : missions)
      shown[mission->Id()] =
          fmt::format("{} {}/{} {}", mission->GenerateDescription(), mission->CurrentProgress(),
                      mission->Config->ValueRequired(), NameOf(mission->GetRewardState()));
  };
  const auto& progression = *Managers::Progression;
  for (const auto* chapters : {&progression.StoryMode->Chapters, &progression.StoryMode->NightmareChapters})
    for (const auto& chapter : *chapters) show(chapter->RewardMissions);
  show(progression.BeginnerJourney->Missions);
  for (const auto& [period, board] : progression.PeriodicMissionsGlobal->PeriodicMissions) {
    show(board->XpMissions);
    show(board->RewardMissions);
  }
  show(progression.Achievements->AllMissions());
  show(progression.HiddenMissions->Missions);
  return shown;
}
static const StateReport missions("missions", "what there is to do, how far it is, and what can be claimed",
                                  &ShowMissions);

}  // namespace game
