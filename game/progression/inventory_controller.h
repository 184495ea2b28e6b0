#pragma once

#include <algorithm>
#include <cstdint>
#include <limits>
#include <memory>
#include <string>
#include <vector>

#include "engine/event.h"
#include "engine/ordered_map.h"
#include "game/progression/inventory_item_config.h"
#include "game/progression/rewards.h"
#include "game/save/inventory_records.h"

namespace game {

class InventoryItemCutsceneUnlockerConfig;
class InventoryItemCutsceneUnlockerController;

enum class InventoryType {
  Normal = 0,  // what the player keeps
  InRun = 1    // what a run has brought so far
};

// Sums of amounts are reckoned in 64 bits: what no int can hold becomes the nearest one.
inline int Saturated(int64_t amount) {
  using Int = std::numeric_limits<int>;
  return static_cast<int>(std::clamp<int64_t>(amount, Int::min(), Int::max()));
}

// Something that the player owns.
class IInventoryItemController : public IDescribableItem, public IUniquelyIdentifiedObject {
 public:
  virtual int Amount() const = 0;
  virtual Ref<engine::Sprite> Background() const = 0;
  virtual Ref<AInventoryItemConfig> GetConfig() const = 0;
  TechnicalInventoryItemType TechnicalItemType() const { return GetConfig()->TechnicalItemType(); }
};

// What the owned things of one kind of config share.
template <class TConfig, class Interface = IInventoryItemController>
class AInventoryItemController : public engine::Object, public Interface {
 public:
  AInventoryItemController(Ref<TConfig> config, int amount) : Config(std::move(config)), _amount(amount) {}
  Ref<TConfig> Config;

  const std::string& Id() const override { return Config->Id(); }
  void SetId(std::string id) override { Config->SetId(std::move(id)); }
  std::string Name() const override { return Config->Name(); }
  std::string Description() const override { return Config->Description(); }
  std::string AnalyticsName() const override { return Config->AnalyticsName(); }
  Ref<engine::Sprite> Icon() const override { return Config->Icon(); }
  Ref<engine::Sprite> Background() const override { return Config->CustomBackground(); }
  RarityBaseEnum Rarity() const override { return Config->Rarity(); }
  Ref<AInventoryItemConfig> GetConfig() const override { return Config; }
  int Amount() const override { return _amount; }

 protected:
  int _amount;
};

// What the player can have several of. It stays once it was owned, also at amount 0.
class IStackableItemController : public IInventoryItemController {
 public:
  virtual void UpdateAmount(int delta) = 0;
  virtual SerializableStackableItem::AnyItem ToSerializable() const = 0;
};
using StackableItemPtr = std::shared_ptr<IStackableItemController>;

template <class TConfig>
class StackableItemController : public AInventoryItemController<TConfig, IStackableItemController> {
 public:
  using AInventoryItemController<TConfig, IStackableItemController>::AInventoryItemController;
  void UpdateAmount(int delta) override { this->_amount = Saturated(int64_t{this->_amount} + delta); }
  SerializableStackableItem::AnyItem ToSerializable() const override { return Base(); }

 protected:
  SerializableInventoryItemState Base() const { return {this->Config->Id(), this->_amount}; }
};

// All that the player owns and can have several of. Amounts change only here. Whoever pays asks first whether
// there is enough: nothing stops an amount from falling below 0.
class InventoryController : public engine::Object {
 public:
  explicit InventoryController(const SerializableInventoryState* saved = nullptr,
                               InventoryType type = InventoryType::Normal);
  SerializableInventoryState ToSerializable() const;

  engine::OrderedMap<std::string, StackableItemPtr> StackableItems;  // by the id of their config
  IStackableItemController* Find(const std::string& itemId) const;   // null when it was never owned
  int AmountOf(const std::string& itemId) const;                     // 0 then

  engine::SafeAction<const IInventoryItemController&, int> OnItemAmountUpdated;  // with the amount before

  // Adds what may be negative. A generator gives what it generates. Analytics hear of it only with an origin.
  void UpdateItemAmount(const std::string& itemId, int amount, bool sendAnalyticsEvent,
                        const std::string& analyticsItemOrigin = "");
  void AddSilently(const std::string& itemId, int amount);  // the same, and nobody hears of it
  void SetItemAmount(const std::string& itemId, int target, bool sendAnalyticsEvent,
                     const std::string& analyticsItemOrigin = "");

  // Pays.
  void UpdateItemAmount(const ResourcesCostConfig& cost, bool sendAnalyticsEvent,
                        const std::string& analyticsItemOrigin = "") {
    UpdateItemAmount(cost, 1, sendAnalyticsEvent, analyticsItemOrigin);
  }
  void UpdateItemAmount(const ResourcesCostConfig& cost, int times, bool sendAnalyticsEvent,
                        const std::string& analyticsItemOrigin);
  void UpdateItemsAmount(const std::vector<ResourcesCostConfig>& costs, bool sendAnalyticsEvent,
                         const std::string& analyticsItemOrigin = "");

  // What was never owned is not enough, even of 0. A negative price can't be paid.
  bool HasEnoughCurrency(const std::string& itemId, int amount) const;
  bool HasEnoughCurrency(const ResourcesCostConfig& cost, int times = 1) const;
  bool HasEnoughCurrencies(const std::vector<ResourcesCostConfig>& costs) const;  // each taken alone

  bool HasTracker(const std::string& trackerId) const;  // whatever its amount

  using CutsceneUnlocker = std::shared_ptr<InventoryItemCutsceneUnlockerController>;
  std::vector<CutsceneUnlocker> CutsceneUnlockers() const;
  CutsceneUnlocker GetCutsceneUnlocker(const std::string& id) const;  // null when there is none
  bool HasWatchedCutscene(const InventoryItemCutsceneUnlockerConfig& cutscene) const;
  void SetCutsceneAsWatched(const InventoryItemCutsceneUnlockerConfig& cutscene);

  // Throws for what an inventory can't hold: gear, consumables and generators.
  static StackableItemPtr BuildInventoryItem(const Ref<AInventoryItemConfig>& itemConfig, int amount);
  static StackableItemPtr BuildInventoryItem(const SerializableStackableItem::AnyItem& saved);

 private:
  InventoryType _inventoryType;
  StackableItemPtr Change(const std::string& itemId, int amount);
  void TellRechargingItems(const AInventoryItemConfig& newcomer);
};

}  // namespace game
