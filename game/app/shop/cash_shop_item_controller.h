#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/date_time.h"
#include "game/app/shop/cash_shop_item_config.h"

namespace game {

struct SerializableCashShopItemState;

// What the shop remembers of an item, and answers to whoever shows it. All cost options share one count,
// which begins anew with the period that limits them.
class CashShopItemController : public engine::Object {
 public:
  explicit CashShopItemController(Ref<CashShopItemConfig> config,
                                  const SerializableCashShopItemState* saved = nullptr);

  Ref<CashShopItemConfig> Config;
  engine::DateTime LastResetDate, LastPurchaseDate;  // the very first moment: it was never bought
  int PurchasesDuringCurrentPeriod = 0;
  bool HasBeenPushedAsPopup = false;

  bool HasBeenSeen() const { return _hasBeenSeen; }
  void SetHasBeenSeen(bool hasBeenSeen);  // the shop tells it the first time

  void Refresh();
  void HasBeenPurchased(int times);
  void SetPurchaseDate(engine::DateTime date) { LastPurchaseDate = date; }
  void SetLastPurchasedDate(engine::DateTime date) { LastPurchaseDate = date; }
  void ResetPurchasesDuringCurrentPeriod() { PurchasesDuringCurrentPeriod = 0; }

  const CashShopItemCostConfig& GetCostConfig() const;  // that applies now
  std::string GetPurchaseCostString() const;

  bool IsSoldOut();
  bool IsAvailableToPurchase();
  bool IsDisplayable();
  bool HasNotSeenNotification();
  bool HasFreePurchaseNotification();

  bool HasAvailableFirstTimePurchaseBonusRewards() const;
  const std::vector<RewardConfig>& GetBonusRewards() const;

  bool HasActiveRecurringRewards() const;
  bool HasRecurringRewardToGrant() const;  // today's
  void UpdateRecurringRewardGrantedTracker();
  int RemainingDaysOfActiveRecurringRewards() const;  // after today
  int UnpaidRecurringRewards() const;

  SerializableCashShopItemState ToSerializable() const;

 private:
  bool _hasBeenSeen = false;

  engine::Duration TimeToLastRecurringReward() const;
};

}  // namespace game
