#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <vector>

#include "engine/assets.h"
#include "engine/ui/controls.h"
#include "engine/ui/image.h"
#include "engine/ui/label.h"
#include "game/app/shop/cash_shop_item_controller.h"

// What the player sees of the shop, apart from its packs and special offers.

namespace game {

class BasicLuiTabsView;
class InventoryItemResourceConfig;
class LuiButton;
class LuiSlider;

// The shop. What costs no money is sold also while the store doesn't answer.
class CashShopUiHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, _tabsView, _shopUnavailableMessage)
  static constexpr int CrystalsTab = 5;
  static CashShopUiHandler* InCurrentScene();  // null where nothing is sold

  const Ref<BasicLuiTabsView>& TabsView() const { return _tabsView; }
  void OpenTab(int index);
  void OnEnabled() override;

 private:
  Ref<BasicLuiTabsView> _tabsView;
  engine::LocalizedText _shopUnavailableMessage;

  Routine TellThatTillIsStuck();
};

// A page of the shop. It is filled whenever it comes up or something is bought; its first product is what a
// gamepad begins with.
class CashShopTab : public engine::Component {
 public:
  AUTHORED(engine::Component)
  void OnCreated() override;
  void OnEnabled() override;
  void OnDisabled() override;

 protected:
  virtual void Refresh() = 0;
  virtual void Update() { Refresh(); }                   // while the player looks at it
  virtual engine::Selectable* FirstProduct() const = 0;  // null: there is none
  void RefreshIfShown() { Draw(&CashShopTab::Refresh); }

 private:
  bool _isDrawing = false;  // what is seen for the first time is news to the shop

  void Draw(void (CashShopTab::*draw)());
  void UpdateIfShown() { Draw(&CashShopTab::Update); }
  void SelectFirstProduct();
};

enum class CashShopProductDisplayMode { CashShopGrid = 0, ConfirmPurchase = 1 };

// How many may still be bought: "2/4". Nothing without a limit.
std::string PurchaseLimitText(const CashShopItemController& item, const CashShopItemCostConfig& cost);

// A card with a product and its price.
class CashShopProductUiHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, _itemBackground, _itemIcon, _itemName, _generationInfo, _bonusText,
           _firstPurchaseBonusText, _purchaseCostAmount, _purchaseLimitValue, _bonusAreaParent,
           _firstPurchaseBonusAreaParent, _adIcon, _adBlockedIcon, _adText, _unavailableText,
           _purchaseLimitParent, _soldOutGraphics, _notificationGraphics, _purchaseCurrencyIcon, _button,
           _noAdText)
  OPERATIONS(engine::Component, OnClick)
  using ItemPtr = std::shared_ptr<CashShopItemController>;
  using OnProductClick = std::function<void(const ItemPtr&, const CashShopItemCostConfig& shownCost)>;

  void Initialize(const ItemPtr& item, OnProductClick onClick, CashShopProductDisplayMode mode);
  void ApplyMultiplier(int multiplier);
  void ToggleNotification(bool isShown);
  void OnClick();
  engine::Selectable* Button() const;

 private:
  Ref<engine::Image> _itemBackground, _itemIcon;
  Ref<engine::Label> _itemName, _generationInfo, _bonusText, _firstPurchaseBonusText, _purchaseCostAmount,
      _purchaseLimitValue;  // a card that only tells what it is has no price
  Ref<engine::SceneObject> _bonusAreaParent, _firstPurchaseBonusAreaParent, _adIcon, _adBlockedIcon, _adText,
      _unavailableText, _purchaseLimitParent, _soldOutGraphics, _notificationGraphics, _noAdText;
  Ref<engine::Image> _purchaseCurrencyIcon;
  Ref<LuiButton> _button;

  ItemPtr _item;
  const CashShopItemCostConfig* _cost = nullptr;
  OnProductClick _onClick;
  bool _isSoldOut = false;
  std::optional<engine::Color> _costColor;  // as authored

  void ShowName(int multiplier);
  void ShowBonus();
  void ShowPrice(CashShopProductDisplayMode mode);
  void ShowAdPrice();
  void WriteCost(const std::string& cost, bool isTooHigh);
};

// Cards of some products.
class CashShopGridUiHandler : public CashShopTab {
 public:
  AUTHORED(CashShopTab, _contentParent, _productPrefabReference)
  virtual void RefreshGrid() = 0;

 protected:
  using Items = std::vector<Ref<CashShopItemConfig>>;
  void Display(const Items& items);
  void Refresh() override { RefreshGrid(); }
  engine::Selectable* FirstProduct() const override;

 private:
  Ref<engine::SceneObject> _contentParent;
  engine::AssetRef<engine::SceneObject> _productPrefabReference;
  std::vector<Ref<CashShopProductUiHandler>> _gridItems;
};

class CashShopBasicTabUiHandler : public CashShopGridUiHandler {
 public:
  AUTHORED(CashShopGridUiHandler, _itemsToDisplay)
  void InitializeItemsToDisplay(const Items& items);
  void RefreshGrid() override;

 private:
  Items _itemsToDisplay;
};

// Asks before something is paid for with what the player owns, and how much of it he wants.
class CashShopConfirmPurchasePopup : public engine::Component {
 public:
  AUTHORED(engine::Component, _productDescription, _purchaseButton, _crystals, _purchaseCrystalText,
           _quantitySlider)
  OPERATIONS(engine::Component, OnPurchase)

  void Initialize(const std::shared_ptr<CashShopItemController>& item);
  void OnSliderChanged(int amount);
  void OnPurchase();

 private:
  Ref<CashShopProductUiHandler> _productDescription;
  Ref<LuiButton> _purchaseButton;
  Ref<InventoryItemResourceConfig> _crystals;
  engine::LocalizedText _purchaseCrystalText;
  Ref<LuiSlider> _quantitySlider;

  std::shared_ptr<CashShopItemController> _itemToPurchase;
  const CashShopItemCostConfig* _costConfig = nullptr;
  int _currentPurchaseAmount = 1;

  int MostToPurchase() const;
  bool HasEnoughForOne() const;
  bool LacksCrystals() const;  // and could buy some
  void ShowPrice();
};

}  // namespace game
