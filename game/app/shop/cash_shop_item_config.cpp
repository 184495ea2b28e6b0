#include "game/app/shop/cash_shop_item_config.h"

#include <fmt/format.h>

#include <algorithm>

#include "engine/template.h"
#include "game/app/shop/cash_shop_catalogue.h"
#include "game/live/period_config.h"
#include "game/progression/item_kinds.h"
#include "game/progression/unlockable_mechanic_config.h"

namespace game {

using namespace engine;

REGISTER_TYPE(CashShopItemConfig);
REGISTER_TYPE(CashShopItemsDataTable);

std::string CashShopItemConfig::Name(int fractureLevel) const {
  if (_useMainRewardName && !_rewards.empty()) return _rewards.front().RewardItem()->Name();
  return _name.Text(
      {{"packIndex", fmt::format("{:02}", _packIndex)}, {"fractureLevel", std::to_string(fractureLevel)}});
}

Ref<Sprite> CashShopItemConfig::Icon() const {
  if (_iconReference.HasKey()) return _iconReference.Load();
  return _rewards.empty() ? Ref<Sprite>() : _rewards.front().RewardItem()->Icon();
}

const CashShopItemCostConfig* CashShopItemConfig::RealCurrencyCost() const {
  auto cost =
      std::ranges::find(_costConfig, PurchaseMethod::RealCurrency, &CashShopItemCostConfig::PurchaseMethod);
  return cost == _costConfig.end() ? nullptr : &*cost;
}

// The store tells of it at each start, and each time it would be given again.
bool CashShopItemConfig::IsSoldOutAfterOnePurchase() const {
  auto grantsTracker = [this](const RewardConfig& reward) {
    return reward.RewardItem() && reward.ItemId() == _alreadyOwnedTracker->Id();
  };
  if (_canOnlyOwnOne && _alreadyOwnedTracker &&
      (std::ranges::any_of(_rewards, grantsTracker) || std::ranges::any_of(_hiddenRewards, grantsTracker)))
    return true;
  return _costConfig.size() == 1 && _costConfig[0].HasTimedLimitation() && _costConfig[0].PeriodConfig() &&
         _costConfig[0].PeriodConfig()->PeriodType() == PeriodType::Lifetime &&
         _costConfig[0].PurchasesPerPeriod() == 1;
}

void CashShopItemConfig::FindMistakes(const FunctionRef<const std::string&>& tell) const {
  if (_costConfig.empty()) tell("there is no way to pay for it");
  if (_useMainRewardName ? _rewards.empty() : _name.Text().empty()) tell("it has no name");
  if (_canOnlyOwnOne && !_alreadyOwnedTracker) tell("nothing tells that it is owned");
  if (_requiresUmcToPurchase && !_requiredUmc) tell("no mechanic is required for it");
  if (_hasRecurringRewards &&
      (_recurringReward.empty() || !_recurringRewardGrantedTracker || _activePeriodInDays <= 0))
    tell(
        "what comes every day needs a _recurringReward, a _recurringRewardGrantedTracker and "
        "_activePeriodInDays");
  if (_pushAsPopupWhenUnlocked && !_popupPrefabReference.HasKey()) tell("there is no popup to push it with");
  for (const auto& cost : _costConfig) {
    if (cost.HasTimedLimitation() && (!cost.PeriodConfig() || cost.PurchasesPerPeriod() <= 0))
      tell("a limit needs a _periodConfig and _purchasesPerPeriod");
    switch (cost.PurchaseMethod()) {
      case PurchaseMethod::RealCurrency:
        if (auto* product = FindInCatalogue(cost.ProductId()); !product)
          tell("no store knows a product '" + cost.ProductId() + "'");
        else if (product->Type == ProductType::NonConsumable && !IsSoldOutAfterOnePurchase())
          tell("a product that is owned for good can be bought once only");
        break;
      case PurchaseMethod::InGameCurrency:
        if (!cost.PurchaseCurrency() || cost.PurchaseCost() <= 0)
          tell("a price needs a currency, and can't be 0");
        break;
      case PurchaseMethod::WatchAd:
        if (cost.AdPlacement().empty()) tell("an ad needs an _adPlacement");
        break;
      default:
        tell("a way to pay needs a _purchaseMethod");
    }
  }
}

void CashShopItemsDataTable::FindMistakes(const FunctionRef<const std::string&>& tell) const {
  CompleteDataTable::FindMistakes(tell);
  for (const auto& item : Data())
    if (auto* cost = item ? item->RealCurrencyCost() : nullptr;
        cost && GetByProductId(cost->ProductId()) != item)
      tell(cost->ProductId() + " is sold twice");
}

Ref<CashShopItemConfig> CashShopItemsDataTable::GetByProductId(const std::string& productId) const {
  for (const auto& item : Data())
    if (auto* cost = item ? item->RealCurrencyCost() : nullptr; cost && cost->ProductId() == productId)
      return item;
  return {};
}

}  // namespace game
