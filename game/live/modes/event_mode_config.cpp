#include "game/live/modes/event_mode_config.h"

#include <algorithm>
#include <nlohmann/json.hpp>

#include "engine/log.h"
#include "engine/template.h"
#include "game/app/services/analytics_services.h"
#include "game/app/services/services.h"
#include "game/app/shop/cash_shop_item_config.h"
#include "game/core/time/authored_dates.h"
#include "game/live/missions/achievements_controller.h"
#include "game/progression/item_kinds.h"
#include "game/progression/unlockable_mechanic_config.h"

namespace game {

using namespace engine;

REGISTER_TYPE(EventModeConfig);
REGISTER_TYPE(EventModesDataTable);

void EventModeConfig::FindMistakes(const FunctionRef<const std::string&>& tell) const {
  if (TechnicalName.empty()) tell("TechnicalName is missing");
  CheckDate(StartingDate, tell);
  CheckDate(EndingDate, tell);
  if (!EventCurrency || !EventAchievements) tell("EventCurrency or EventAchievements is missing");
  if (!EntryTickets || !ExtraTicketGrantedTracker || EntriesPerDay <= 0) tell("it has no tickets");
  RunComponents.FindMistakes(tell);
  int reached = 0;
  for (const auto& step : EventProgressionMissions) {
    if (step->ValueRequired() <= reached) tell(step->AssetName() + " isn't further than the step before it");
    reached = step->ValueRequired();
  }
  if (EventProgressionMissions.empty()) tell("EventProgressionMissions has no step");
}

bool EventDates::AreClose(DateTime time) const {
  constexpr double Days = 7;
  return (StartingDate - time).TotalDays() <= Days && (time - EndingDate).TotalDays() <= Days;
}

Ref<EventModeConfig> EventModesDataTable::GetByTechnicalName(const std::string& technicalName) const {
  for (const auto& event : Data())
    if (event && event->TechnicalName == technicalName) return event;
  return {};
}

namespace {

EventDates MakeDates(const std::string& event, const std::string& start, const std::string& end) {
  EventDates dates{event, DateTime::Parse(start), DateTime::Parse(end)};
  if (dates.EndingDate < dates.StartingDate) throw ArgumentInvalid("it ends before it starts");
  return dates;
}

// They come from outside: what can't be read there leaves the dates as they are.
std::vector<EventDates> RemoteDates() {
  std::vector<EventDates> dates;
  auto text = Services::Current().RemoteConfiguration->Text("events_configuration");
  if (IsBlank(text)) return dates;
  auto entries = Json::parse(text, nullptr, false);
  if (!entries.is_array()) {
    Log::Warning("the remote dates of events are no list");
    return dates;
  }
  for (const auto& entry : entries) try {
      dates.push_back(MakeDates(entry.at("EventName"), entry.at("StartingDate"), entry.at("EndingDate")));
    } catch (const std::exception& error) {
      Log::Warning(std::string("the remote dates of an event can't be read: ") + error.what());
    }
  return dates;
}

}  // namespace

const std::vector<EventDates>& EventModesDataTable::ConsolidatedDates() const {
  if (_consolidatedDates) return *_consolidatedDates;
  auto remote = RemoteDates();
  auto& all = _consolidatedDates.emplace();
  for (const auto& event : Data()) {
    if (!event) continue;
    auto moved = std::ranges::find(remote, event->TechnicalName, &EventDates::EventName);
    all.push_back(moved != remote.end()
                      ? *moved
                      : MakeDates(event->TechnicalName, event->StartingDate, event->EndingDate));
  }
  return all;
}

}  // namespace game
