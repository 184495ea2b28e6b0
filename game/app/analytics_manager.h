#pragma once

#include <string>

namespace game {

class AInventoryItemConfig;
class GearCapsuleConfig;
class InventoryItemGearController;

// Tells the makers of the game how it is played.
class AnalyticsManager {
 public:
  virtual ~AnalyticsManager() = default;

  virtual void OnItemAcquired(const AInventoryItemConfig& item, int amount, const std::string& origin) = 0;
  virtual void OnItemUsed(const AInventoryItemConfig& item, int amount, const std::string& origin) = 0;
  virtual void OnCapsuleOpened(const GearCapsuleConfig& capsule, const InventoryItemGearController& gear) = 0;
  virtual void OnUpgradePurchased(const std::string& vendor, int step, const std::string& upgradeId,
                                  const std::string& currencyAnalyticsName, int cost) = 0;
};

}  // namespace game
