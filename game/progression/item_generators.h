#pragma once

#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "game/progression/item_kinds.h"

// Rewards that never lie in an inventory themselves.

namespace game {

class GearRarityConfig;
class InventoryItemGearConfig;
class InventoryItemGearController;
class UnlockableMechanicConfig;

class AItemGeneratorConfig : public AItemOfRarityConfig {
 public:
  AUTHORED(AItemOfRarityConfig)
  TechnicalInventoryItemType TechnicalItemType() const override { return TechnicalInventoryItemType::None; }
};

// Gives other items by chance.
class InventoryItemRandomItemGeneratorConfig : public AItemGeneratorConfig {
 public:
  AUTHORED(AItemGeneratorConfig, _amountOfItemsGenerated, _forceEvenDistribution, _generableItems)

  // How many of which, in the order in which they were first drawn.
  engine::OrderedMap<std::string, int> GetGeneratedItems(int amount) const;
  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override;

 private:
  int _amountOfItemsGenerated = 1;      // by each draw
  bool _forceEvenDistribution = false;  // none comes again before all have come
  std::vector<Ref<AInventoryItemConfig>> _generableItems;
};

// Gives what some hours of idling would bring.
class InventoryItemIdleRewardsGeneratorConfig : public AItemGeneratorConfig {
 public:
  AUTHORED(AItemGeneratorConfig, _itemToGenerate, _hoursOfGeneration, _idleRewardsUmc,
           _nameIfIdleRewardsNotUnlocked, _descriptionIfIdleRewardsNotUnlocked)

  float HoursOfGeneration() const { return _hoursOfGeneration; }
  bool IsIdleRewardsUnlocked() const;
  std::pair<std::string, int> GetGeneratedItem() const;  // no id when idling doesn't bring it

  std::string Name() const override;
  std::string Description() const override;

 private:
  Ref<AInventoryItemConfig> _itemToGenerate;
  float _hoursOfGeneration = 0;
  Ref<UnlockableMechanicConfig> _idleRewardsUmc;
  engine::LocalizedText _nameIfIdleRewardsNotUnlocked, _descriptionIfIdleRewardsNotUnlocked;
};

// Makes a new piece of gear, of any of its models. Nobody owns it yet.
class InventoryItemRandomGearGeneratorConfig : public AInventoryItemConfig {
 public:
  AUTHORED(AInventoryItemConfig, _rarity, _generableGear)
  TechnicalInventoryItemType TechnicalItemType() const override { return TechnicalInventoryItemType::None; }
  RarityBaseEnum Rarity() const override;
  bool CanBeGranted() const override { return false; }
  std::shared_ptr<InventoryItemGearController> GetGeneratedGear() const;
  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override;

 private:
  Ref<GearRarityConfig> _rarity;
  std::vector<Ref<InventoryItemGearConfig>> _generableGear;
};

// Stands in a run's loot for the currency of the event that is on.
class InventoryItemCurrentEventCurrencyGeneratorConfig : public AItemGeneratorConfig {
 public:
  AUTHORED(AItemGeneratorConfig)
  bool CanBeGranted() const override { return false; }
  Ref<AInventoryItemConfig> GetCurrentEventCurrency() const;  // none without an event
};

// A package that the player opens. No inventory holds one yet.
class InventoryItemConsumableConfig : public AItemOfRarityConfig {
 public:
  AUTHORED(AItemOfRarityConfig, _rewards)
  TechnicalInventoryItemType TechnicalItemType() const override {
    return TechnicalInventoryItemType::Consumable;
  }
  bool CanBeGranted() const override { return false; }
  const std::vector<RewardConfig>& Rewards() const { return _rewards; }

 private:
  std::vector<RewardConfig> _rewards;
};

class InventoryItemConsumableController : public StackableItemController<InventoryItemConsumableConfig> {
 public:
  using StackableItemController::StackableItemController;
  void UseConsumables(int amount) const;  // they are still there afterwards
};

}  // namespace game
