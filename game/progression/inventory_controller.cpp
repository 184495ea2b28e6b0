#include "game/progression/inventory_controller.h"

#include <fmt/format.h>

#include <nlohmann/json.hpp>
#include <utility>

#include "engine/app/state_report.h"
#include "engine/errors.h"
#include "engine/log.h"
#include "engine/world.h"
#include "game/app/analytics_manager.h"
#include "game/core/managers.h"
#include "game/core/tables/data_tables_manager.h"
#include "game/core/texts/string_extensions.h"
#include "game/live/game_metrics.h"
#include "game/progression/item_generators.h"
#include "game/progression/progression_manager.h"

namespace game {

using namespace engine;

namespace {

using AnyItem = SerializableStackableItem::AnyItem;

const SerializableInventoryItemState& BaseOf(const AnyItem& saved) {
  return std::visit([](const auto& item) -> const SerializableInventoryItemState& { return item; }, saved);
}

// Something can have become another kind of item since it was saved: what its record doesn't tell begins now.
template <class Record, class Value>
Value Told(const AnyItem& saved, Value Record::* field, Value otherwise) {
  const auto* record = std::get_if<Record>(&saved);
  return record ? record->*field : otherwise;
}

StackableItemPtr Build(AInventoryItemConfig* config, int amount, const AnyItem& saved) {
  DateTime now = GameClock.LocalNow();
  if (auto* resource = dynamic_cast<InventoryItemResourceConfig*>(config)) {
    if (!resource->IsRechargingResource())
      return MakeShared<InventoryItemResourceController>(resource, amount);
    return MakeShared<InventoryItemRechargingResourceController>(
        resource, amount, Told(saved, &SerializableRechargingInventoryItemState::LastRechargeTime, now));
  }
  if (auto* tracker = dynamic_cast<InventoryItemTrackerConfig*>(config))
    return MakeShared<InventoryItemTrackerController>(
        tracker, amount, Told(saved, &SerializableTrackerState::ObtainingTime, now));
  if (auto* unlocker = dynamic_cast<InventoryItemCutsceneUnlockerConfig*>(config))
    return MakeShared<InventoryItemCutsceneUnlockerController>(
        unlocker, amount, Told(saved, &SerializableCutsceneUnlockerState::HasWatchedCutscene, false));
  throw ArgumentOutOfRange("itemConfig", config ? config->AssetName() : "none", "can't lie in an inventory");
}

Ref<AInventoryItemConfig> ConfigOf(const std::string& itemId) {
  return Managers::DataTables->InventoryItems->GetDataById(itemId);
}

const InventoryItemRandomItemGeneratorConfig* GeneratorOf(const std::string& itemId) {
  return dynamic_cast<InventoryItemRandomItemGeneratorConfig*>(ConfigOf(itemId).Get());
}

const StateReport report("inventory", "what the player owns outside of runs, and how much of it", [](auto&) {
  Json amounts = Json::object();
  for (const auto& [id, item] : Managers::Progression->Inventory->StackableItems)
    amounts[id] = item->Amount();
  return amounts;
});

}  // namespace

StackableItemPtr InventoryController::BuildInventoryItem(const Ref<AInventoryItemConfig>& itemConfig,
                                                         int amount) {
  auto item = Build(itemConfig.Get(), amount, {});
  if (auto* recharging = dynamic_cast<InventoryItemRechargingResourceController*>(item.get()))
    recharging->RechargeResourceIfNecessary();
  return item;
}

StackableItemPtr InventoryController::BuildInventoryItem(const AnyItem& saved) {
  const auto& base = BaseOf(saved);
  return Build(ConfigOf(base.ConfigId).Get(), base.Amount, saved);
}

// What the game doesn't know any more is left out, and so is whatever comes twice.
InventoryController::InventoryController(const SerializableInventoryState* saved, InventoryType type)
    : _inventoryType(type) {
  if (!saved) return;
  for (const auto& entry : saved->StackableItems) {
    const std::string& id = BaseOf(entry.Item).ConfigId;
    if (IsBlank(id) || !ConfigOf(id) || StackableItems.Contains(id)) continue;
    Guarded(nullptr, "the saved item " + id, [&] { StackableItems.Set(id, BuildInventoryItem(entry.Item)); });
  }
}

SerializableInventoryState InventoryController::ToSerializable() const {
  SerializableInventoryState state;
  for (const auto& [id, item] : StackableItems)
    state.StackableItems.push_back({item->TechnicalItemType(), item->ToSerializable()});
  return state;
}

IStackableItemController* InventoryController::Find(const std::string& itemId) const {
  const auto* item = StackableItems.Find(itemId);
  return item ? item->get() : nullptr;
}

int InventoryController::AmountOf(const std::string& itemId) const {
  const auto* item = Find(itemId);
  return item ? item->Amount() : 0;
}

void InventoryController::UpdateItemAmount(const std::string& itemId, int amount, bool sendAnalyticsEvent,
                                           const std::string& analyticsItemOrigin) {
  if (const auto* generator = GeneratorOf(itemId)) {
    for (const auto& [generated, count] : generator->GetGeneratedItems(amount))
      UpdateItemAmount(generated, count, sendAnalyticsEvent, analyticsItemOrigin);
    return;
  }
  bool wasOwned = Find(itemId);
  int previousAmount = AmountOf(itemId);
  auto item = Change(itemId, amount);
  bool wasTracked = wasOwned && item->TechnicalItemType() == TechnicalInventoryItemType::Tracker;
  if (!wasOwned) TellRechargingItems(*item->GetConfig());

  // Whoever only listens must not keep the player from what was paid for.
  Guarded(nullptr, "telling a new amount", [&] { OnItemAmountUpdated.Invoke(*item, previousAmount); });
  if (sendAnalyticsEvent && !analyticsItemOrigin.empty()) {
    if (amount < 0)
      Managers::Analytics->OnItemUsed(*item->GetConfig(), Saturated(-int64_t{amount}), analyticsItemOrigin);
    else if (amount > 0 && !wasTracked)
      Managers::Analytics->OnItemAcquired(*item->GetConfig(), amount, analyticsItemOrigin);
  }
  if (amount < 0)
    Managers::GameMetrics->HandleEvent(GameMetricType::SpentResource,
                                       SpentResourceMetricSpecifications(*item, Saturated(-int64_t{amount})));
  else
    Managers::GameMetrics->HandleEvent(GameMetricType::ObtainedResource,
                                       ObtainedResourceMetricSpecifications(*item, _inventoryType, amount));
}

void InventoryController::AddSilently(const std::string& itemId, int amount) {
  if (const auto* generator = GeneratorOf(itemId))
    for (const auto& [generated, count] : generator->GetGeneratedItems(amount)) AddSilently(generated, count);
  else
    Change(itemId, amount);
}

StackableItemPtr InventoryController::Change(const std::string& itemId, int amount) {
  if (const auto* owned = StackableItems.Find(itemId)) {
    (*owned)->UpdateAmount(amount);
    return *owned;
  }
  auto config = ConfigOf(itemId);
  if (!config) throw ArgumentInvalid(fmt::format("there is no item '{}'", itemId));
  return StackableItems.Set(itemId, BuildInventoryItem(config, amount));
}

// A new tracker may let more of them recharge than before.
void InventoryController::TellRechargingItems(const AInventoryItemConfig& newcomer) {
  if (_inventoryType != InventoryType::Normal) return;
  for (const auto& [id, item] : StackableItems)
    if (auto* recharging = dynamic_cast<InventoryItemRechargingResourceController*>(item.get()))
      recharging->OnItemObtained(newcomer);
}

void InventoryController::SetItemAmount(const std::string& itemId, int target, bool sendAnalyticsEvent,
                                        const std::string& analyticsItemOrigin) {
  UpdateItemAmount(itemId, Saturated(int64_t{target} - AmountOf(itemId)), sendAnalyticsEvent,
                   analyticsItemOrigin);
}

void InventoryController::UpdateItemAmount(const ResourcesCostConfig& cost, int times,
                                           bool sendAnalyticsEvent, const std::string& analyticsItemOrigin) {
  UpdateItemAmount(cost.Resource()->Id(), Saturated(-int64_t{times} * cost.Cost()), sendAnalyticsEvent,
                   analyticsItemOrigin);
}

void InventoryController::UpdateItemsAmount(const std::vector<ResourcesCostConfig>& costs,
                                            bool sendAnalyticsEvent, const std::string& analyticsItemOrigin) {
  for (const auto& cost : costs) UpdateItemAmount(cost, sendAnalyticsEvent, analyticsItemOrigin);
}

bool InventoryController::HasEnoughCurrency(const std::string& itemId, int amount) const {
  const auto* item = Find(itemId);
  return item && amount >= 0 && item->Amount() >= amount;
}

bool InventoryController::HasEnoughCurrency(const ResourcesCostConfig& cost, int times) const {
  const auto* item = Find(cost.Resource()->Id());
  int64_t price = int64_t{times} * cost.Cost();
  return item && price >= 0 && item->Amount() >= price;
}

bool InventoryController::HasEnoughCurrencies(const std::vector<ResourcesCostConfig>& costs) const {
  return std::ranges::all_of(costs, [&](const auto& cost) { return HasEnoughCurrency(cost); });
}

bool InventoryController::HasTracker(const std::string& trackerId) const {
  return !IsBlank(trackerId) && StackableItems.Contains(trackerId);
}

// Cutscenes.

InventoryController::CutsceneUnlocker InventoryController::GetCutsceneUnlocker(const std::string& id) const {
  const auto* item = StackableItems.Find(id);
  return item ? std::dynamic_pointer_cast<InventoryItemCutsceneUnlockerController>(*item) : nullptr;
}

std::vector<InventoryController::CutsceneUnlocker> InventoryController::CutsceneUnlockers() const {
  std::vector<CutsceneUnlocker> unlockers;
  for (const auto& [id, item] : StackableItems)
    if (auto unlocker = GetCutsceneUnlocker(id)) unlockers.push_back(std::move(unlocker));
  return unlockers;
}

bool InventoryController::HasWatchedCutscene(const InventoryItemCutsceneUnlockerConfig& cutscene) const {
  auto unlocker = GetCutsceneUnlocker(cutscene.Id());
  return unlocker && unlocker->HasWatchedCutscene();
}

void InventoryController::SetCutsceneAsWatched(const InventoryItemCutsceneUnlockerConfig& cutscene) {
  if (!Find(cutscene.Id())) UpdateItemAmount(cutscene.Id(), 1, true);
  GetCutsceneUnlocker(cutscene.Id())->WatchedCutscene();
}

}  // namespace game
