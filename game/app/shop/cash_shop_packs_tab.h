#pragma once

#include <memory>
#include <utility>
#include <vector>

#include "game/app/shop/cash_shop_screens.h"

namespace game {

// A card with a pack: what is in it, and what it costs.
class PackUiHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, _name, _illustrationParent, _illustration, _valueParent, _percentValue,
           _rewardsParent, _rewardsPrefabReference, _purchaseLimitParent, _purchaseLimitValue,
           _purchaseButton, _soldOutGraphics, _unavailableGraphics, _notification)
  OPERATIONS(engine::Component, OnPurchase)

  void Initialize(const std::shared_ptr<CashShopItemController>& pack, int authoredIndex);
  void RefreshState();
  void OnPurchase();
  const Ref<LuiButton>& PurchaseButton() const { return _purchaseButton; }

 private:
  Ref<engine::Label> _name;
  Ref<engine::SceneObject> _illustrationParent;
  Ref<engine::Image> _illustration;
  Ref<engine::SceneObject> _valueParent;
  Ref<engine::Label> _percentValue;
  Ref<engine::SceneObject> _rewardsParent;
  engine::AssetRef<engine::SceneObject> _rewardsPrefabReference;
  Ref<engine::SceneObject> _purchaseLimitParent;
  Ref<engine::Label> _purchaseLimitValue;
  Ref<LuiButton> _purchaseButton;
  Ref<engine::SceneObject> _soldOutGraphics, _unavailableGraphics, _notification;

  std::shared_ptr<CashShopItemController> _pack;
  const CashShopItemCostConfig* _cost = nullptr;

  void ShowIllustration();
  void ShowRewards();
};

// A page of the shop with packs. What can be bought comes first.
class CashShopPacksTab : public CashShopTab {
 public:
  AUTHORED(CashShopTab, _packsToDisplay, _packsParent, _packPrefabReference, _noPacksGraphics)

  void InitializePacks(const std::vector<Ref<CashShopItemConfig>>& packs);
  bool HasPurchasablePacks() const;

 protected:
  void Refresh() override;
  void Update() override;
  engine::Selectable* FirstProduct() const override;

 private:
  std::vector<Ref<CashShopItemConfig>> _packsToDisplay;
  Ref<engine::SceneObject> _packsParent;
  engine::AssetRef<engine::SceneObject> _packPrefabReference;
  Ref<engine::SceneObject> _noPacksGraphics;
  std::vector<Ref<PackUiHandler>> _packUiHandlers;

  using IndexedPack = std::pair<std::shared_ptr<CashShopItemController>, int>;  // and its authored index
  std::vector<IndexedPack> ValidPacks() const;
};

}  // namespace game
