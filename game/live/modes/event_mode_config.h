#pragma once

#include <string>
#include <vector>

#include "engine/date_time.h"
#include "engine/text/localized_text.h"
#include "game/core/tables/data_table.h"
#include "game/core/tables/identified_config.h"
#include "game/live/missions/mission_controller.h"
#include "game/run/run_components_config.h"

namespace game {

class AchievementsConfig;
class CashShopItemConfig;
class InventoryItemResourceConfig;
class InventoryItemTrackerConfig;
class UnlockableMechanicConfig;

// A way to play that is there for some days only, and all that comes with it.
class EventModeConfig : public IdentifiedConfig {
 public:
  AUTHORED(IdentifiedConfig, Umc, Name, Description, TechnicalName, StartingDate, EndingDate, EventCurrency,
           EventBank, EntryTickets, ExtraTicketGrantedTracker, EntriesPerDay, StartScreenButtonGraphics,
           StartScreenShowcasePopup, EventMenu, RunComponents, MinCorruptionLevel, EventProgressionMissions,
           FinalRewardBackup, FinalRewardBackupExplanation, EventAchievements, EventShopItems, EventPacks)
  using ShopItems = std::vector<Ref<CashShopItemConfig>>;

  Ref<UnlockableMechanicConfig> Umc;  // none: for everybody
  engine::LocalizedText Name, Description;
  std::string TechnicalName;             // what the hub's decorations and the remote configuration call it
  std::string StartingDate, EndingDate;  // unless the remote configuration has others
  Ref<InventoryItemResourceConfig> EventCurrency;
  std::string EventBank;  // of sounds
  Ref<InventoryItemTrackerConfig> EntryTickets, ExtraTicketGrantedTracker;
  int EntriesPerDay = 0;
  engine::AssetRef<engine::SceneObject> StartScreenButtonGraphics, StartScreenShowcasePopup, EventMenu;
  RunComponentsConfig RunComponents;
  int MinCorruptionLevel = 0;
  MissionConfigs EventProgressionMissions;  // steps of one bar, each further than the last
  RewardConfig FinalRewardBackup;           // for who has the reward of the last step already
  engine::LocalizedText FinalRewardBackupExplanation;
  Ref<AchievementsConfig> EventAchievements;
  ShopItems EventShopItems, EventPacks;

  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override;
};

struct EventDates {
  std::string EventName;  // its TechnicalName
  engine::DateTime StartingDate, EndingDate;

  bool Contain(engine::DateTime time) const { return StartingDate <= time && time <= EndingDate; }
  bool AreClose(engine::DateTime time) const;  // a week before and after still counts
};

class EventModesDataTable : public DataTable<EventModeConfig> {
 public:
  Ref<EventModeConfig> GetByTechnicalName(const std::string& technicalName) const;  // none: empty
  // When each event is on. Asked once: what is dated anew while the game runs comes with its next start.
  const std::vector<EventDates>& ConsolidatedDates() const;

 private:
  mutable std::optional<std::vector<EventDates>> _consolidatedDates;
};

}  // namespace game
