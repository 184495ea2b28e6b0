#include "game/save/inventory_records.h"

namespace game {

std::optional<SerializableStackableItem::AnyItem> SerializableStackableItem::NewItem(
    TechnicalInventoryItemType type) {
  switch (type) {
    case TechnicalInventoryItemType::Capsule:
    case TechnicalInventoryItemType::Resource:
      return SerializableInventoryItemState();
    case TechnicalInventoryItemType::Tracker:
      return SerializableTrackerState();
    case TechnicalInventoryItemType::RechargingResource:
      return SerializableRechargingInventoryItemState();
    case TechnicalInventoryItemType::CutsceneUnlocker:
      return SerializableCutsceneUnlockerState();
    default:
      return std::nullopt;  // gear has records of its own, consumables are never owned
  }
}

}  // namespace game
