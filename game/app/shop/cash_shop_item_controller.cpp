#include "game/app/shop/cash_shop_item_controller.h"

#include <algorithm>
#include <utility>

#include "engine/clock.h"
#include "engine/number_text.h"
#include "game/app/ads_manager.h"
#include "game/app/shop/cash_shop_manager.h"
#include "game/core/managers.h"
#include "game/core/texts/localization_manager.h"
#include "game/core/time/time_utils.h"
#include "game/live/period_config.h"
#include "game/progression/item_kinds.h"
#include "game/progression/progression_manager.h"
#include "game/progression/unlockable_mechanic_config.h"
#include "game/save/cash_shop_records.h"

namespace game {

using namespace engine;

namespace {
InventoryItemTrackerController* Owned(const Ref<InventoryItemTrackerConfig>& tracker) {
  return dynamic_cast<InventoryItemTrackerController*>(Managers::Progression->Inventory->Find(tracker->Id()));
}
}  // namespace

CashShopItemController::CashShopItemController(Ref<CashShopItemConfig> config,
                                               const SerializableCashShopItemState* saved)
    : Config(std::move(config)), LastResetDate(GameClock.LocalNow()) {
  if (!saved) return;
  LastResetDate = TimeUtils::Corrected(DateTime::Clamped(saved->LastResetDate));
  LastPurchaseDate = TimeUtils::Corrected(DateTime::Clamped(saved->LastPurchaseDate));
  PurchasesDuringCurrentPeriod = saved->PurchasesDuringCurrentPeriod;
  _hasBeenSeen = saved->HasBeenSeen;
  HasBeenPushedAsPopup = saved->HasBeenPushedAsPopup;
  Refresh();
}

SerializableCashShopItemState CashShopItemController::ToSerializable() const {
  return {.ItemId = Config->Id(),
          .LastResetDate = LastResetDate.Ticks(),
          .LastPurchaseDate = LastPurchaseDate.Ticks(),
          .PurchasesDuringCurrentPeriod = PurchasesDuringCurrentPeriod,
          .HasBeenSeen = _hasBeenSeen,
          .HasBeenPushedAsPopup = HasBeenPushedAsPopup};
}

void CashShopItemController::SetHasBeenSeen(bool hasBeenSeen) {
  bool isFirstTime = hasBeenSeen && !_hasBeenSeen;
  _hasBeenSeen = hasBeenSeen;
  if (isFirstTime) Managers::CashShop->OnCashShopStateUpdated.Invoke();
}

// How often it was bought.

void CashShopItemController::Refresh() {
  auto hasEnded = [this](const CashShopItemCostConfig& cost) {
    return cost.HasTimedLimitation() && cost.PeriodConfig()->WasBeforePeriodReset(LastResetDate);
  };
  if (!std::ranges::any_of(Config->CostConfig(), hasEnded)) return;
  PurchasesDuringCurrentPeriod = 0;
  LastResetDate = GameClock.LocalNow();
}

void CashShopItemController::HasBeenPurchased(int times) {
  Refresh();
  PurchasesDuringCurrentPeriod = Saturated(int64_t{PurchasesDuringCurrentPeriod} + times);
  LastPurchaseDate = TimeUtils::BelievedNow();
}

// What it costs.

const CashShopItemCostConfig& CashShopItemController::GetCostConfig() const {
  auto applies = [this](const CashShopItemCostConfig& cost) {
    if (!cost.HasTimedLimitation()) return true;
    if (PurchasesDuringCurrentPeriod >= cost.PurchasesPerPeriod()) return false;
    if (cost.PurchaseMethod() == PurchaseMethod::WatchAd) return Managers::Ads->CanAccessAdButton();
    return cost.PurchaseMethod() != PurchaseMethod::RealCurrency || Managers::CashShop->CanMakePurchases();
  };
  const auto& costs = Config->CostConfig();
  auto first = std::ranges::find_if(costs, applies);
  return first == costs.end() ? costs.back() : *first;
}

std::string CashShopItemController::GetPurchaseCostString() const {
  const auto& cost = GetCostConfig();
  switch (cost.PurchaseMethod()) {
    case PurchaseMethod::WatchAd:
      return TextOf(BasicCallToActions::Free);
    case PurchaseMethod::InGameCurrency:
      return GroupedText(cost.PurchaseCost(), 0);
    case PurchaseMethod::RealCurrency: {
      auto product = Managers::CashShop->GetStoreProduct(*this);
      return product ? product->LocalizedPriceText : TextOf(BasicCallToActions::Unavailable);
    }
    default:
      return "";
  }
}

// Whether it can be bought.

bool CashShopItemController::IsSoldOut() {
  Refresh();
  if (Config->CanOnlyOwnOne() && Config->AlreadyOwnedTracker() &&
      Managers::Progression->Inventory->HasTracker(Config->AlreadyOwnedTracker()->Id()))
    return true;
  int64_t most = 0;
  for (const auto& cost : Config->CostConfig()) {
    if (!cost.HasTimedLimitation()) return false;
    most += cost.PurchasesPerPeriod();
  }
  return PurchasesDuringCurrentPeriod >= most;
}

bool CashShopItemController::IsAvailableToPurchase() {
  return (!Config->RequiresUmcToPurchase() || Config->RequiredUmc()->IsUnlocked()) && !IsSoldOut() &&
         !HasActiveRecurringRewards();
}

bool CashShopItemController::IsDisplayable() {
  Refresh();
  return !Config->RequiresUmcToPurchase() || !Config->HideIfUmcNotUnlocked() ||
         Config->RequiredUmc()->IsUnlocked();
}

bool CashShopItemController::HasNotSeenNotification() {
  return Config->ShowNotificationWhenUnlocked() && !_hasBeenSeen && IsDisplayable();
}

bool CashShopItemController::HasFreePurchaseNotification() {
  return IsAvailableToPurchase() && GetCostConfig().PurchaseMethod() == PurchaseMethod::WatchAd &&
         Managers::Ads->CanAccessAdButton();
}

// What comes with it.

bool CashShopItemController::HasAvailableFirstTimePurchaseBonusRewards() const {
  return Config->HasBonusRewards() && !Config->FirstPurchaseBonusRewards().empty() &&
         LastPurchaseDate == DateTime();
}

const std::vector<RewardConfig>& CashShopItemController::GetBonusRewards() const {
  return HasAvailableFirstTimePurchaseBonusRewards() ? Config->FirstPurchaseBonusRewards()
                                                     : Config->BonusRewards();
}

// What comes every day. The purchase counts with its time of day, today as a whole.

Duration CashShopItemController::TimeToLastRecurringReward() const {
  auto lastDay = (LastPurchaseDate + Duration::OfDays(Config->ActivePeriodInDays()) - Duration{1}).Date();
  return lastDay - TimeUtils::AdjustedDate(GameClock.LocalNow());
}

bool CashShopItemController::HasActiveRecurringRewards() const {
  return Config->HasRecurringRewards() && TimeToLastRecurringReward() >= Duration();
}

int CashShopItemController::RemainingDaysOfActiveRecurringRewards() const {
  if (!HasActiveRecurringRewards()) return 0;
  return std::min(TimeToLastRecurringReward().Days(), Config->ActivePeriodInDays());
}

int CashShopItemController::UnpaidRecurringRewards() const {
  return RemainingDaysOfActiveRecurringRewards() + HasRecurringRewardToGrant();
}

bool CashShopItemController::HasRecurringRewardToGrant() const {
  if (!HasActiveRecurringRewards()) return false;
  auto* granted = Owned(Config->RecurringRewardGrantedTracker());
  return !granted || TimeUtils::WasBeforeDailyReset(granted->ObtainingTime());
}

void CashShopItemController::UpdateRecurringRewardGrantedTracker() {
  const auto& tracker = Config->RecurringRewardGrantedTracker();
  if (auto* granted = Owned(tracker))
    granted->RefreshObtainingTime();
  else
    Managers::Progression->Inventory->UpdateItemAmount(tracker->Id(), 1, false);
}

}  // namespace game
