#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/clock.h"
#include "engine/event.h"
#include "engine/text/localized_text.h"
#include "game/app/offers/popup_offers_controller.h"
#include "game/app/shop/cash_shop_item_controller.h"
#include "game/app/shop/store_orders.h"

namespace game {

struct SerializableCashShopState;

// Whoever belongs to the guild is spared the ads, among other things.
class PremiumMembershipConfig {
 public:
  AUTHORED(engine::None, _umc, _upgrades, _cashShopItem)
  const Ref<UnlockableMechanicConfig>& Umc() const { return _umc; }  // unlocked: a member
  const std::vector<GlobalUpgradePtr>& Upgrades() const { return _upgrades; }
  const Ref<CashShopItemConfig>& CashShopItem() const { return _cashShopItem; }

 private:
  Ref<UnlockableMechanicConfig> _umc;
  std::vector<GlobalUpgradePtr> _upgrades;
  Ref<CashShopItemConfig> _cashShopItem;
};

class CashShopConfig : public engine::Asset {
 public:
  AUTHORED(engine::Asset, _premiumMembershipConfig, _popupOffers, _monthlyPackItem, _recurringPopupsUmc,
           _percentChancesOfRecurringPopup)
  const game::PremiumMembershipConfig& PremiumMembershipConfig() const { return _premiumMembershipConfig; }
  const PopupOffersConfig& PopupOffers() const { return _popupOffers; }
  const Ref<CashShopItemConfig>& MonthlyPackItem() const { return _monthlyPackItem; }
  // Now and then, whoever comes home is reminded of what he could buy.
  const Ref<UnlockableMechanicConfig>& RecurringPopupsUmc() const { return _recurringPopupsUmc; }
  int PercentChancesOfRecurringPopup() const { return _percentChancesOfRecurringPopup; }

 private:
  game::PremiumMembershipConfig _premiumMembershipConfig;
  PopupOffersConfig _popupOffers;
  Ref<CashShopItemConfig> _monthlyPackItem;
  Ref<UnlockableMechanicConfig> _recurringPopupsUmc;
  int _percentChancesOfRecurringPopup = 0;
};

// Sells, for money, for what the player owns, and for a look at an ad.
class CashShopManager : public engine::Component {
 public:
  AUTHORED(engine::Component, _config, _monthlyPackPopup, _failedPaymentLocale, _pendingPaymentLocale,
           _crystalOffers)
  using ItemPtr = std::shared_ptr<CashShopItemController>;
  using Dates = std::vector<engine::DateTime>;

  // From the save; null: there is none yet. After that the store can be asked.
  void Initialize(const SerializableCashShopState* saved);
  void InitializeStore() { _orders.Connect(); }
  SerializableCashShopState ToSerializable() const;
  void BringPurchases(const PurchasesDates& givenUp);  // of a save that the player gives up for this one

  bool IsStateInitialized() const { return _isStateInitialized; }
  std::optional<bool> IsStoreInitialized() const { return _orders.IsConnected(); }  // nothing: not yet
  bool CanMakePurchases() const { return IsStoreInitialized() == true; }

  // Something was bought, is seen for the first time, or can be paid for in another way than before: whoever
  // shows goods shows them anew.
  engine::SafeAction<> OnCashShopStateUpdated;
  void TellUpdated();

  // Buying.

  // In the way that the player has seen, else as the item is paid for now. Nothing happens while the same
  // thing is being paid for.
  void InitiatePurchase(const Ref<CashShopItemConfig>& item,
                        const CashShopItemCostConfig* shownCost = nullptr);
  // Who would celebrate is told, once and maybe much later; whoever is gone by then isn't.
  void InitiatePurchase(const Ref<CashShopItemConfig>& item, engine::Handler<bool> onPurchaseProcessed);
  // That the player is about to pay.
  const CashShopItemCostConfig& CostOfPurchase(const Ref<CashShopItemConfig>& item);
  // Pays what the option costs in resources, grants and saves. False when it can't be bought, or not paid.
  bool ProcessPurchase(const Ref<CashShopItemConfig>& item, const CashShopItemCostConfig& cost, int amount);
  void RestorePurchasedProducts(bool showsResult);

  // What the store tells of.

  bool IsBeingPaidFor(const CashShopItemConfig& item) const;
  // Once for each date of a purchase, whatever has become of the goods meanwhile.
  void GrantPaid(const Ref<CashShopItemConfig>& item, const Dates& dates = {engine::GameClock.LocalNow()});
  void EndPurchase(const Ref<CashShopItemConfig>& item, bool isPurchased);
  void OnPaymentFailed(Ref<CashShopItemConfig> item);  // null: of something

  // Days and popups.

  void GrantActiveRecurringItemRewards();  // today's, of what pays every day
  void PushPopupOfferIfAvailable();
  void SetAllProductsAsPushedAsPopup();

  // What there is.

  ItemPtr GetItemController(const Ref<CashShopItemConfig>& item);
  const engine::OrderedMap<std::string, ItemPtr>& CashShopItems() const { return _cashShopItems; }
  std::optional<StoreProduct> GetStoreProduct(const CashShopItemController& item) const;
  std::optional<StoreProduct> GetStoreProduct(const CashShopItemConfig& item) const;  // that money buys
  const Ref<CashShopConfig>& Config() const { return _config; }
  PopupOffersController* PopupOffers() const { return _popupOffers.get(); }  // null before Initialize
  const std::vector<Ref<CashShopItemConfig>>& CrystalOffers() const { return _crystalOffers; }

  // Of purchases with money, by item.
  const engine::OrderedMap<std::string, Dates>& ItemPurchasesDates() const { return _itemPurchasesDates; }
  bool IsPayingPlayer() const { return !_itemPurchasesDates.empty(); }
  double GetTotalSpending() const;
  double GetHighestPurchase() const;
  bool HasPremiumMembership() const;

  void OnCreated() override;
  void OnUpdate() override { _orders.Step(); }

 private:
  Ref<CashShopConfig> _config;
  engine::AssetRef<engine::SceneObject> _monthlyPackPopup;
  engine::LocalizedText _failedPaymentLocale, _pendingPaymentLocale;
  std::vector<Ref<CashShopItemConfig>> _crystalOffers;

  engine::OrderedMap<std::string, ItemPtr> _cashShopItems;
  engine::OrderedMap<std::string, Dates> _itemPurchasesDates;
  std::unique_ptr<PopupOffersController> _popupOffers;
  bool _isStateInitialized = false;
  StoreOrders _orders{*this};

  // From the press to its answer.
  struct Purchase {
    Ref<CashShopItemConfig> Item;
    const CashShopItemCostConfig* Cost;
    std::optional<engine::Handler<bool>> OnProcessed = {};
    double AskedAt = engine::GameClock.realNow;

    bool IsUnderWay() const;  // the player can't take it back any more
  };
  std::vector<Purchase> _purchases;

  void ApplyPerks() const;
  double PriceOfBought(const std::string& itemId) const;

  void Begin(Purchase purchase);
  void TellThatItIsBeingPaidFor(const Purchase& purchase) const;
  void AskForPayment(const Ref<CashShopItemConfig>& item, const CashShopItemCostConfig& cost);
  void Grant(const Ref<CashShopItemConfig>& config, int amount);
  void ClaimRewards(const CashShopItemConfig& item, const std::vector<RewardConfig>& bonus, int amount);
  void GrantInitialRecurringItemRewards(CashShopItemController& item, int amount, int unpaidDays);

  void ShowMonthlyPack(const Ref<CashShopItemConfig>& item, bool isNew);
  Ref<CashShopItemConfig> DrawRecurringPopup() const;
};

}  // namespace game
