#pragma once

#include "game/save/bytes.h"

namespace game {

// What an item is technically. The numbers are stored.
enum class TechnicalInventoryItemType {
  Capsule = 0,
  Resource = 1,
  Gear = 2,
  Tracker = 3,
  RechargingResource = 4,
  CutsceneUnlocker = 5,
  Consumable = 6,
  None = 100,
};

struct SerializableInventoryItemState {
  std::string ConfigId;
  int32_t Amount = 0;
  SAVED(ConfigId, Amount)
};

struct SerializableTrackerState : SerializableInventoryItemState {
  engine::DateTime ObtainingTime;
  SAVED(ConfigId, Amount, ObtainingTime)
};

struct SerializableRechargingInventoryItemState : SerializableInventoryItemState {
  engine::DateTime LastRechargeTime;
  SAVED(ConfigId, Amount, LastRechargeTime)
};

struct SerializableCutsceneUnlockerState : SerializableInventoryItemState {
  bool HasWatchedCutscene = false;
  SAVED(ConfigId, Amount, HasWatchedCutscene)
};

// An item behind the code that tells its record.
struct SerializableStackableItem {
  using AnyItem = std::variant<SerializableInventoryItemState, SerializableTrackerState,
                               SerializableRechargingInventoryItemState, SerializableCutsceneUnlockerState>;

  TechnicalInventoryItemType Type = TechnicalInventoryItemType::Resource;
  AnyItem Item;

  static std::optional<AnyItem> NewItem(TechnicalInventoryItemType type);
  SAVED_BY_KIND(Type, Item, NewItem)
};

struct SerializableInventoryState {
  std::vector<SerializableStackableItem> StackableItems;
  SAVED(StackableItems)
};

// One piece of gear. Attributes are the base values of their types.
struct SerializableGearState : SerializableInventoryItemState {
  std::string InstanceId;
  std::string GearRarityId;
  int32_t MainAttribute = 0;
  std::vector<int32_t> SecondaryAttributes;
  std::vector<int32_t> PolishAttributes;
  bool IsLocked = false;
  SAVED(ConfigId, Amount, InstanceId, GearRarityId, MainAttribute, SecondaryAttributes, PolishAttributes,
        IsLocked)
};

struct SerializableGearSystemState {
  std::vector<SerializableGearState> Gears;
  engine::OrderedMap<std::string, int32_t> GearLevelBySlot;
  std::string PreferredGearSet;  // empty when none is chosen
  SAVED(Gears, GearLevelBySlot, PreferredGearSet)
};

}  // namespace game
