#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/event.h"
#include "engine/file_writer.h"
#include "engine/text/localized_text.h"
#include "game/app/offers/popup_offers_controller.h"
#include "game/app/services/store_services.h"
#include "game/app/shop/cash_shop_item_controller.h"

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

// Sells, for money, for what the player owns, and for a look at an ad. What was paid with money is granted
// once, whenever the store tells of it and however often: an order is confirmed only after the save on the
// disk holds the goods and, beside them, the order's number.
class CashShopManager : public engine::Component {
 public:
  AUTHORED(engine::Component, _config, _monthlyPackPopup, _failedPaymentLocale, _pendingPaymentLocale,
           _crystalOffers)
  using ItemPtr = std::shared_ptr<CashShopItemController>;

  // From the save; null: there is none yet. After that the store can be asked.
  void Initialize(const SerializableCashShopState* saved);
  void InitializeStore();
  SerializableCashShopState ToSerializable() const;

  bool IsStateInitialized() const { return _isStateInitialized; }
  std::optional<bool> IsStoreInitialized() const { return _isStoreInitialized; }  // nothing: not yet
  bool CanMakePurchases() const { return _isStoreInitialized == true; }

  // Buying.

  // In whatever way the item is paid for now. The answer comes once, and maybe much later; whoever is gone by
  // then isn't asked. Nothing happens while the same item is being paid for.
  void InitiatePurchase(const Ref<CashShopItemConfig>& item) { InitiatePurchase(item, std::nullopt); }
  void InitiatePurchase(const Ref<CashShopItemConfig>& item, engine::Handler<bool> onPurchaseProcessed) {
    InitiatePurchase(item, std::optional(std::move(onPurchaseProcessed)));
  }
  // Pays what the option costs in resources, grants and saves. False when it can't be bought, or not paid.
  bool ProcessPurchase(const Ref<CashShopItemConfig>& item, const CashShopItemCostConfig& cost, int amount);
  void RestorePurchasedProducts(bool showsResult);

  // Days and popups.

  void GrantActiveRecurringItemRewards();  // today's, of what pays every day
  void GrantInitialRecurringItemRewards(CashShopItemController& item);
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
  using Dates = std::vector<engine::DateTime>;
  const engine::OrderedMap<std::string, Dates>& ItemPurchasesDates() const { return _itemPurchasesDates; }
  bool IsPayingPlayer() const { return !_itemPurchasesDates.empty(); }
  double GetTotalSpending() const;
  double GetHighestPurchase() const;
  bool HasPremiumMembership() const;

  engine::SafeAction<> OnCashShopStateUpdated;  // something was bought, or is seen for the first time

  void OnCreated() override;
  void OnUpdate() override;

 private:
  Ref<CashShopConfig> _config;
  engine::AssetRef<engine::SceneObject> _monthlyPackPopup;
  engine::LocalizedText _failedPaymentLocale, _pendingPaymentLocale;
  std::vector<Ref<CashShopItemConfig>> _crystalOffers;

  engine::OrderedMap<std::string, ItemPtr> _cashShopItems;
  engine::OrderedMap<std::string, Dates> _itemPurchasesDates;
  engine::OrderedMap<std::string, engine::DateTime> _grantedOrders;  // the newest, by transaction
  std::unique_ptr<PopupOffersController> _popupOffers;
  bool _isStateInitialized = false;

  // The store, and what it has told.
  std::optional<bool> _isStoreInitialized;
  bool _followsStore = false;
  std::vector<Ref<CashShopItemConfig>> _itemsToRestore;
  std::vector<StoreOrder> _paidOrders;       // still to be granted
  std::vector<StoreOrder> _ordersToConfirm;  // as soon as _ordersSave has succeeded
  engine::WriteTicket _ordersSave;
  double _nextOrdersSave = 0;  // in real time

  std::vector<std::string> _purchasesUnderWay;                                  // items
  double _askedForPayment = 0;                                                  // in real time
  engine::OrderedMap<std::string, engine::Handler<bool>> _onPurchaseProcessed;  // by item

  void RememberPurchases(const SerializableCashShopState& saved);
  void ApplyPerks() const;
  double PriceOfBought(const std::string& itemId) const;

  void OnConnected();
  void OnProductsFetched();
  void OnPurchasesFetched(const std::vector<StoreOrder>& orders);
  void OnOrderPending(const StoreOrder& order);
  void OnDisconnected(const std::string& message);
  void OnProductsFetchFailed(const std::string& reason, const std::vector<std::string>& ids);
  void OnPurchasesFetchFailed(const std::string& reason, const std::string& message);
  void OnPurchaseFailed(const StoreOrder& order, const std::string& reason);

  bool CanGrant() const;
  void RestoreItems();
  void GrantPaidOrders();
  bool GrantOrder(const StoreOrder& order);
  void RememberOrder(const std::string& transactionId);
  void ConfirmOrders();

  void InitiatePurchase(const Ref<CashShopItemConfig>& item,
                        std::optional<engine::Handler<bool>> onPurchaseProcessed);
  void AskForPayment(const Ref<CashShopItemConfig>& item, const CashShopItemCostConfig& cost);
  void ShowAd(const Ref<CashShopItemConfig>& item, const CashShopItemCostConfig& cost);
  void Grant(CashShopItemController& item, const CashShopItemCostConfig& cost, int amount);
  void ClaimRewards(CashShopItemController& item, const std::vector<RewardConfig>& bonus, int amount);
  void EndPurchase(const std::string& itemId, bool isPurchased);
  void TellPurchased(const Ref<CashShopItemConfig>& item);

  Ref<CashShopItemConfig> DrawRecurringPopup() const;
};

}  // namespace game
