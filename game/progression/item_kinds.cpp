#include "game/progression/item_kinds.h"

#include <algorithm>

#include "engine/clock.h"
#include "engine/template.h"
#include "game/core/collections.h"
#include "game/core/managers.h"
#include "game/core/time/time_utils.h"
#include "game/core/time/timed_events_manager.h"
#include "game/progression/progression_manager.h"

namespace game {

using namespace engine;

REGISTER_TYPE(InventoryItemTrackerConfig);
REGISTER_TYPE(InventoryItemResourceConfig);
REGISTER_TYPE(InventoryItemCutsceneUnlockerConfig);

// Trackers.

void InventoryItemTrackerController::RefreshObtainingTime() { _obtainingTime = GameClock.LocalNow(); }

void InventoryItemTrackerController::UpdateAmount(int delta) {
  StackableItemController::UpdateAmount(delta);
  RefreshObtainingTime();
}

SerializableStackableItem::AnyItem InventoryItemTrackerController::ToSerializable() const {
  return SerializableTrackerState{Base(), _obtainingTime};
}

// Resources that recharge.

int InventoryItemResourceConfig::MaxAmount() const {
  int amount = _baseMaxAmount;
  for (const auto& bonus : _trackerBonuses)
    if (Managers::Progression->Inventory->HasTracker(bonus._tracker->Id())) amount += bonus._maxAmountBonus;
  return amount;
}

int InventoryItemResourceConfig::MaxAmountBonusOf(const AInventoryItemConfig& tracker) const {
  int amount = 0;
  for (const auto& bonus : _trackerBonuses)
    if (bonus._tracker.Get() == &tracker) amount += bonus._maxAmountBonus;
  return amount;
}

void InventoryItemResourceConfig::FindMistakes(const FunctionRef<const std::string&>& tell) const {
  AItemOfRarityConfig::FindMistakes(tell);
  if (!Icon()) tell("it has no _icon");
  if (_isRechargingResource && _minutesPerRecharge <= 0)
    tell("it never recharges: _minutesPerRecharge is missing");
  if (_isRechargingResource && _baseMaxAmount <= 0) tell("it never recharges: _baseMaxAmount is missing");
}

// Every whole period since the last time counts, and those that the maximum cut off are gone. What has begun
// of the next one stays.
void InventoryItemRechargingResourceController::RechargeResourceIfNecessary() {
  _lastRechargeTime = TimeUtils::Corrected(_lastRechargeTime);
  int64_t minutes = (GameClock.LocalNow() - _lastRechargeTime).Ticks / Duration::PerMinute;
  int64_t periods = Config->MinutesPerRecharge() > 0 ? minutes / Config->MinutesPerRecharge() : 0;
  if (periods >= 1 && _amount < MaxAmount()) {
    _amount = static_cast<int>(std::min<int64_t>(MaxAmount(), _amount + periods));
    _lastRechargeTime = _lastRechargeTime + RechargeTime(periods);
  }
  WaitForRecharge();
}

void InventoryItemRechargingResourceController::UpdateAmount(int delta) {
  bool wasFull = _amount >= MaxAmount();
  StackableItemController::UpdateAmount(delta);
  if (wasFull) BeginToRecharge();
}

void InventoryItemRechargingResourceController::OnItemObtained(const AInventoryItemConfig& item) {
  int bonus = Config->MaxAmountBonusOf(item);
  if (bonus > 0 && _amount >= MaxAmount() - bonus) BeginToRecharge();
}

void InventoryItemRechargingResourceController::BeginToRecharge() {
  if (_amount >= MaxAmount()) return;
  _lastRechargeTime = GameClock.LocalNow();
  WaitForRecharge();
}

// One wait at a time: an old one that ends too early begins the next. None is longer than a period, whatever
// the clock showed before.
void InventoryItemRechargingResourceController::WaitForRecharge() {
  if (_isWaiting || _amount >= MaxAmount() || Config->MinutesPerRecharge() <= 0) return;
  _isWaiting = true;
  auto start = std::min(_lastRechargeTime, GameClock.LocalNow());
  auto next = DateTime::Clamped(start.Ticks() + RechargeTime(1).Ticks);
  Managers::TimedEvents->RegisterTimedEvent(next,
                                            {this, &InventoryItemRechargingResourceController::OnTimePassed});
}

void InventoryItemRechargingResourceController::OnTimePassed() {
  _isWaiting = false;
  RechargeResourceIfNecessary();
}

Duration InventoryItemRechargingResourceController::RechargeTime(int64_t periods) const {
  return {periods * Config->MinutesPerRecharge() * Duration::PerMinute};
}

SerializableStackableItem::AnyItem InventoryItemRechargingResourceController::ToSerializable() const {
  return SerializableRechargingInventoryItemState{Base(), _lastRechargeTime};
}

// Cutscenes.

void InventoryItemCutsceneUnlockerController::WatchedCutscene() {
  std::vector<std::string> watched;
  Watch(watched);
}

// Cutscenes may override each other in a circle.
void InventoryItemCutsceneUnlockerController::Watch(std::vector<std::string>& watched) {
  _hasWatchedCutscene = true;
  watched.push_back(Id());
  auto& inventory = *Managers::Progression->Inventory;
  for (const auto& overridden : Config->OverriddenCutscenesTrackers()) {
    const std::string& id = overridden->Id();
    if (Contains(watched, id)) continue;
    if (!inventory.Find(id)) inventory.UpdateItemAmount(id, 1, false);
    inventory.GetCutsceneUnlocker(id)->Watch(watched);
  }
}

SerializableStackableItem::AnyItem InventoryItemCutsceneUnlockerController::ToSerializable() const {
  return SerializableCutsceneUnlockerState{Base(), _hasWatchedCutscene};
}

}  // namespace game
