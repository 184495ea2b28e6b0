#pragma once

#include "game/save/bytes.h"

namespace game {

// A past pull: the battle pet that came, and when, in ticks of universal time.
struct SerializablePetsGachaHistoryEntryState {
  std::string Result;
  int64_t Date = 0;
  SAVED(Result, Date)
};

struct SerializablePetsBannerState {
  engine::OrderedMap<std::string, int32_t> PullsSinceLastHitByTier;
  std::vector<SerializablePetsGachaHistoryEntryState> GachaHistory;
  SAVED(PullsSinceLastHitByTier, GachaHistory)
};

struct SerializableBattlePetState {
  int32_t CurrentStarLevel = 0;
  SAVED(CurrentStarLevel)
};

struct SerializableBattlePetSlotState {
  int32_t CurrentLevel = 0;
  SAVED(CurrentLevel)
};

struct SerializablePetsState {
  // The unlocker item of the skin that follows the player; empty when none does.
  std::string CurrentCosmeticPet;
  SerializablePetsBannerState PermanentBanner;
  SerializablePetsBannerState RotatingBanners;                            // they share their counters
  engine::OrderedMap<std::string, SerializableBattlePetState> PetStates;  // locked pets too
  std::vector<SerializableBattlePetSlotState> BattlePetSlots;
  SAVED(CurrentCosmeticPet, PermanentBanner, RotatingBanners, PetStates, BattlePetSlots)
};

}  // namespace game
