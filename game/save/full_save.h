#pragma once

#include "game/save/cash_shop_records.h"
#include "game/save/game_mode_records.h"
#include "game/save/guild_records.h"
#include "game/save/inventory_records.h"
#include "game/save/loadout_records.h"
#include "game/save/mission_records.h"
#include "game/save/pet_records.h"
#include "game/save/progression_records.h"
#include "game/save/story_records.h"

namespace game {

// Everything a player keeps between runs: one record for each owner, absent until the owner first saves.
struct SerializableFullSaveState {
  std::optional<SerializableProgressionState> Progression;
  std::optional<SerializableStoryModeState> StoryMode;
  std::optional<SerializableFractureModeState> FractureMode;
  std::optional<SerializableInventoryState> Inventory;
  std::optional<SerializableGearSystemState> Gear;
  std::optional<SerializableScenarioState> Scenario;
  std::optional<SerializableGuildState> Guild;
  std::optional<SerializablePetsState> Pets;
  std::optional<SerializableLoadoutsState> Loadouts;
  std::optional<SerializableAffixesState> Affixes;
  std::optional<SerializableBeginnerJourneyState> BeginnerJourney;
  std::optional<SerializablePeriodicMissionsGlobalState> PeriodicMissions;
  std::optional<SerializableIdleRewardsState> IdleRewards;
  std::optional<SerializableBattlePassState> BattlePass;
  std::optional<SerializableCashShopState> CashShop;
  std::optional<SerializableBiWeeklyEventState> BiWeeklyEvent;
  std::optional<SerializableEventModeState> CurrentEventMode;
  std::optional<SerializableSkillTreeProgressionState> SkillTree;
  std::optional<SerializableAchievementsState> Achievements;
  std::optional<SerializableHiddenMissionsState> HiddenMissions;
  std::optional<SerializableDailyRewardsState> DailyRewards;
  SAVED(Progression, StoryMode, FractureMode, Inventory, Gear, Scenario, Guild, Pets, Loadouts, Affixes,
        BeginnerJourney, PeriodicMissions, IdleRewards, BattlePass, CashShop, BiWeeklyEvent, CurrentEventMode,
        SkillTree, Achievements, HiddenMissions, DailyRewards)
};

}  // namespace game
