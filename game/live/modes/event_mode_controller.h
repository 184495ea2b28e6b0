#pragma once

#include <optional>
#include <vector>

#include "engine/date_time.h"
#include "engine/event.h"
#include "game/core/terms/school.h"
#include "game/live/missions/achievements_controller.h"
#include "game/live/modes/event_mode_config.h"
#include "game/live/modes/ticketed_mode.h"
#include "game/save/game_mode_records.h"

namespace game {

class IInventoryItemController;

// The event that is on, or the one next to it. Ask first whether it is active.
class EventModeController : public TicketedMode {
 public:
  explicit EventModeController(const SerializableEventModeState* saved);
  void Dispose();
  // Without an event near, what was saved of the last one.
  std::optional<SerializableEventModeState> ToSerializable() const;

  static const std::vector<EventDates>& GetConsolidatedEventDates();
  static std::optional<EventDates> TryGetCloseEvent();  // the one that is on before those that are only near

  Ref<EventModeConfig> Config;  // none when no event is near
  engine::SafeAction<EventModeController&> OnEventModeUpdated;
  Missions EventProgressionMissions;
  std::shared_ptr<AchievementsController> EventAchievements;

  bool IsActive() const { return _isActive; }  // until the game is started anew, also past its end
  engine::DateTime EndingDate() const { return _dates.value().EndingDate; }

  // False when it didn't begin; then nothing was taken.
  bool StartEventModeRun(int corruptionLevel, School stabilizedSchool = School::None,
                         const Ref<AInventoryItemConfig>& stabilizer = {});

  const MissionPtr& FinalProgressionMission() const { return EventProgressionMissions.back(); }
  bool HasProgressionMissionToClaim() const { return HasMissionToClaim(EventProgressionMissions); }
  void ClaimEventProgressionRewards();  // of all steps that are reached
  bool AlreadyHasFinalProgressionReward() const;

 private:
  std::optional<EventDates> _dates;
  std::optional<SerializableEventModeState> _savedOfLastEvent;
  bool _isActive = false;

  bool IsUnlocked() const;
  void ActivateEvent();
  void CheckIfUmcIsUnlocked(const IInventoryItemController& item, int previousAmount);
  void GameMetricsEventHandler(GameMetricType type, const AGameMetricSpecifications& specifications,
                               const GameMetricContext* context);
  void TellUpdated() { OnEventModeUpdated.Invoke(*this); }
};

}  // namespace game
