#pragma once

#include <vector>

#include "game/progression/inventory_controller.h"

// What an inventory can hold: resources, some of which come back with time, and signs of what has happened.

namespace game {

class CutsceneConfig;

// Says that something has happened, by being owned.
class InventoryItemTrackerConfig : public AItemOfRarityConfig {
 public:
  AUTHORED(AItemOfRarityConfig)
  TechnicalInventoryItemType TechnicalItemType() const override {
    return TechnicalInventoryItemType::Tracker;
  }
};

class InventoryItemTrackerController : public StackableItemController<InventoryItemTrackerConfig> {
 public:
  InventoryItemTrackerController(Ref<InventoryItemTrackerConfig> config, int amount,
                                 engine::DateTime obtainingTime)
      : StackableItemController(std::move(config), amount), _obtainingTime(obtainingTime) {}

  engine::DateTime ObtainingTime() const { return _obtainingTime; }  // the last time
  void SetObtainingTime(engine::DateTime time) { _obtainingTime = time; }
  void RefreshObtainingTime();

  RarityBaseEnum Rarity() const override { return RarityBaseEnum::None; }
  void UpdateAmount(int delta) override;
  SerializableStackableItem::AnyItem ToSerializable() const override;

 private:
  engine::DateTime _obtainingTime;
};

struct TrackerMaxAmountBonus {
  AUTHORED(engine::None, _tracker, _maxAmountBonus)
  Ref<InventoryItemTrackerConfig> _tracker;
  int _maxAmountBonus = 0;
};

// Currencies and shards.
class InventoryItemResourceConfig : public AItemOfRarityConfig {
 public:
  AUTHORED(AItemOfRarityConfig, _isRechargingResource, _baseMaxAmount, _minutesPerRecharge, _trackerBonuses)
  TechnicalInventoryItemType TechnicalItemType() const override {
    return _isRechargingResource ? TechnicalInventoryItemType::RechargingResource
                                 : TechnicalInventoryItemType::Resource;
  }

  bool IsRechargingResource() const { return _isRechargingResource; }
  int MaxAmount() const;  // of one that recharges, with the bonuses that the player has now
  int MaxAmountBonusOf(const AInventoryItemConfig& tracker) const;
  int MinutesPerRecharge() const { return _minutesPerRecharge; }

  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override;

 private:
  bool _isRechargingResource = false;
  int _baseMaxAmount = 0, _minutesPerRecharge = 0;
  std::vector<TrackerMaxAmountBonus> _trackerBonuses;
};

using InventoryItemResourceController = StackableItemController<InventoryItemResourceConfig>;

// Comes back by itself, one at a time, until it is full; also while the game is closed. Rewards may bring
// more than that.
class InventoryItemRechargingResourceController
    : public StackableItemController<InventoryItemResourceConfig> {
 public:
  InventoryItemRechargingResourceController(Ref<InventoryItemResourceConfig> config, int amount,
                                            engine::DateTime lastRechargeTime)
      : StackableItemController(std::move(config), amount), _lastRechargeTime(lastRechargeTime) {}

  int MaxAmount() const { return Config->MaxAmount(); }
  engine::DateTime LastRechargeTime() const { return _lastRechargeTime; }
  void RechargeResourceIfNecessary();  // catches up, and goes on by itself
  void OnItemObtained(const AInventoryItemConfig& item);

  void UpdateAmount(int delta) override;
  SerializableStackableItem::AnyItem ToSerializable() const override;

 private:
  engine::DateTime _lastRechargeTime;
  bool _isWaiting = false;

  void BeginToRecharge();
  void WaitForRecharge();
  void OnTimePassed();
  engine::Duration RechargeTime(int64_t periods) const;
};

// A cutscene that the player may see, and whether that has happened.
class InventoryItemCutsceneUnlockerConfig : public AInventoryItemConfig {
 public:
  AUTHORED(AInventoryItemConfig, _cutscene, _priority, _overriddenCutscenesTrackers)
  TechnicalInventoryItemType TechnicalItemType() const override {
    return TechnicalInventoryItemType::CutsceneUnlocker;
  }
  RarityBaseEnum Rarity() const override { return RarityBaseEnum::None; }

  const engine::AssetRef<CutsceneConfig>& Cutscene() const { return _cutscene; }
  int Priority() const { return _priority; }  // the highest is played first
  using Cutscenes = std::vector<Ref<InventoryItemCutsceneUnlockerConfig>>;
  const Cutscenes& OverriddenCutscenesTrackers() const { return _overriddenCutscenesTrackers; }

 private:
  engine::AssetRef<CutsceneConfig> _cutscene;
  int _priority = 0;
  Cutscenes _overriddenCutscenesTrackers;  // whoever has watched this one needs them no more
};

class InventoryItemCutsceneUnlockerController
    : public StackableItemController<InventoryItemCutsceneUnlockerConfig> {
 public:
  InventoryItemCutsceneUnlockerController(Ref<InventoryItemCutsceneUnlockerConfig> config, int amount,
                                          bool hasWatchedCutscene)
      : StackableItemController(std::move(config), amount), _hasWatchedCutscene(hasWatchedCutscene) {}

  bool HasWatchedCutscene() const { return _hasWatchedCutscene; }
  void WatchedCutscene();  // and all that it overrides

  SerializableStackableItem::AnyItem ToSerializable() const override;

 private:
  bool _hasWatchedCutscene;
  void Watch(std::vector<std::string>& watched);
};

}  // namespace game
