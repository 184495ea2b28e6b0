#pragma once

#include <string>

#include "game/progression/inventory_item_config.h"

namespace game {

class InventoryItemResourceConfig;

class RewardConfig {
 public:
  AUTHORED(engine::None, _rewardItem, _rewardAmount)
  RewardConfig() = default;
  RewardConfig(Ref<IRewardItem> rewardItem, int rewardAmount)
      : _rewardItem(std::move(rewardItem)), _rewardAmount(rewardAmount) {}

  const Ref<IRewardItem>& RewardItem() const { return _rewardItem; }
  const std::string& ItemId() const { return _rewardItem->Id(); }
  int RewardAmount() const { return _rewardAmount; }

 private:
  Ref<IRewardItem> _rewardItem;
  int _rewardAmount = 1;
};

// A price in one resource.
class ResourcesCostConfig {
 public:
  AUTHORED(engine::None, _resource, _cost)
  ResourcesCostConfig() = default;
  ResourcesCostConfig(Ref<InventoryItemResourceConfig> resource, int cost)
      : _resource(std::move(resource)), _cost(cost) {}

  const Ref<InventoryItemResourceConfig>& Resource() const { return _resource; }
  int Cost() const { return _cost; }

 private:
  Ref<InventoryItemResourceConfig> _resource;
  int _cost = 0;
};

enum class PurchaseMethod { RealCurrency = 0, InGameCurrency = 1, WatchAd = 2, None = 100 };

// A way to pay. Only what its method needs is authored.
class CostConfig {
 public:
  AUTHORED(engine::None, _purchaseMethod, _productId, _resourcesCost, _adPlacement)

  game::PurchaseMethod PurchaseMethod() const { return _purchaseMethod; }
  const std::string& ProductId() const { return _productId; }  // in the store
  const ResourcesCostConfig& ResourcesCost() const { return _resourcesCost; }
  const std::string& AdPlacement() const { return _adPlacement; }

 private:
  game::PurchaseMethod _purchaseMethod = game::PurchaseMethod::None;
  std::string _productId;
  ResourcesCostConfig _resourcesCost;
  std::string _adPlacement;
};

}  // namespace game
