#pragma once

#include <string>
#include <vector>

#include "engine/ordered_map.h"
#include "engine/ui/image.h"
#include "engine/ui/label.h"
#include "game/app/shop/cash_shop_item_config.h"
#include "game/progression/item_kinds.h"

namespace game {

class LuiButton;

// How much the player has of one currency; there may be a button that buys more.
class CurrencyDisplayerUiHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, _currencyIcon, _currentAmount, _refillButton)
  OPERATIONS(engine::Component, OnRefillItem)

  void InitializeDisplayer(const AInventoryItemConfig& currency, int currentAmount,
                           const Ref<CashShopItemConfig>& refillItem);
  void UpdateCurrencyAmount(const AInventoryItemConfig& currency, int currentAmount);
  void OnRefillItem();

 private:
  Ref<engine::Image> _currencyIcon;
  Ref<engine::Label> _currentAmount;
  Ref<LuiButton> _refillButton;  // may be missing
  Ref<CashShopItemConfig> _refillerCashShopItem;

  void UpdateRefillButton();
};

enum class CurrenciesToTrackType { Progression = 0, InRun = 1 };

struct RefillableCurrency {
  AUTHORED(engine::None, Currency, RefillCashShopItem)
  Ref<InventoryItemResourceConfig> Currency;
  Ref<CashShopItemConfig> RefillCashShopItem;
};

// The row of currencies in a menu's header: what the player owns, or what a run has brought so far.
class CurrenciesUiHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, _currenciesToTrackType, _currenciesToDisplay, _refillableCurrenciesToDisplay,
           _currenciesToDisplayIfObtained, _showCurrentlyEquippedClassCurrency, _currenciesListParent,
           _currencyDisplayerPrefab, _frame)

  void OnEnabled() override;
  void OnUpdate() override;
  void OnDisabled() override { Bind(nullptr); }

 private:
  using Currencies = std::vector<Ref<InventoryItemResourceConfig>>;

  CurrenciesToTrackType _currenciesToTrackType = CurrenciesToTrackType::Progression;
  Currencies _currenciesToDisplay, _currenciesToDisplayIfObtained;
  std::vector<RefillableCurrency> _refillableCurrenciesToDisplay;
  bool _showCurrentlyEquippedClassCurrency = false;  // what stars of characters cost
  Ref<engine::SceneObject> _currenciesListParent;
  engine::AssetRef<engine::SceneObject> _currencyDisplayerPrefab;
  Ref<engine::Image> _frame;  // around all of them; may be missing

  Ref<InventoryController> _inventory;
  engine::OrderedMap<std::string, Ref<CurrencyDisplayerUiHandler>> _displayers;  // by the id of the currency

  InventoryController* CurrentInventory() const;
  void Bind(InventoryController* inventory);
  void Rebuild();
  void ShowProgression();
  void ShowRun();
  void InitializeCurrency(const std::string& currencyId, const Ref<CashShopItemConfig>& refillItem = {});
  void OnItemAmountUpdated(const IInventoryItemController& item, int oldAmount);
};

}  // namespace game
