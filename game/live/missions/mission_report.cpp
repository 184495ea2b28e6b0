/*
 * Takes two JSON snapshots of the running game from the controllers behind Managers::Progression
 * and registers each as a StateReport under its own name. One walks the holders of missions and
 * turns each mission into a line of text; the other gathers what the event, the daily mode and the
 * bi-weekly event offer now. Both read the live controllers at the moment they are called and keep
 * nothing between calls, so those controllers must exist by then. Registering takes just the
 * functions' addresses.
 */
#include <fmt/format.h>

#include <nlohmann/json.hpp>

#include "engine/app/state_report.h"
#include "engine/clock.h"
#include "engine/enum_names.h"
#include "game/core/managers.h"
#include "game/live/missions/achievements_controller.h"
#include "game/live/missions/beginner_journey_controller.h"
#include "game/live/missions/hidden_missions_controller.h"
#include "game/live/missions/periodic_missions_controller.h"
#include "game/live/modes/bi_weekly_events_controller.h"
#include "game/live/modes/daily_mode_controller.h"
#include "game/live/modes/event_mode_controller.h"
#include "game/live/modes/story_mode_controller.h"
#include "game/progression/inventory_controller.h"
#include "game/progression/progression_manager.h"
#include "game/run/run_biome_config.h"

namespace game {

using namespace engine;

static Json ShowMissions(const std::string&) {
  Json shown = Json::object();
  // Entries are keyed by mission id, so of two missions with the same id the later one shown wins.
  // Progress of 3 towards 10 reads "3/10" between the description and the name of the reward
  // state.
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
  show(progression.EventMode->EventProgressionMissions);
  // EventAchievements is followed only when there is a Config; the progression missions above are
  // a plain list and can be walked without one.
  if (progression.EventMode->Config) show(progression.EventMode->EventAchievements->AllMissions());
  show(progression.BiWeeklyEvent->Missions->AllMissions());
  return shown;
}
static const StateReport missions("missions", "what there is to do, how far it is, and what can be claimed",
                                  &ShowMissions);

static Json ShowModes(const std::string&) {
  const auto& progression = *Managers::Progression;
  auto& event = *progression.EventMode;
  auto& errands = *progression.DailyMode;
  auto& expeditions = *progression.BiWeeklyEvent;
  Json shown;
  // Without an event the key is left out altogether, so a reader must allow for its absence.
  if (event.Config)
    shown["event"] = {{"name", event.Config->TechnicalName},
                      {"isActive", event.IsActive()},
                      {"ends", event.EndingDate().ToString()},
                      {"tickets", event.GetEntryTickets().Amount()}};
  shown["errand"] = {{"place", errands.GetCurrentBiome()->Id()},
                     {"school", NameOf(errands.GetCurrentSchool())},
                     {"tickets", errands.GetEntryTickets().Amount()}};
  // The end is the local clock plus the time left: at 14:00 with three hours to go it shows 17:00.
  // The place and the modifier are the first of their lists, which must not be empty.
  shown["expedition"] = {
      {"name", expeditions.GetCurrentEventConfig().RunComponents.Specifics()->Id()},
      {"place", expeditions.GetCurrentEventBiome()->Biomes().front()->Id()},
      {"modifier", NameOf(expeditions.GetCurrentEventModifiers().front())},
      {"ends", (GameClock.LocalNow() + expeditions.GetRemainingTimeForCurrentEvent()).ToString()},
      {"tickets", expeditions.GetEntryTickets().Amount()}};
  return shown;
}
static const StateReport modes("modes", "what can be played beside the story today", &ShowModes);

}  // namespace game
