#pragma once

#include <vector>

#include "game/app/offers/offer_popups.h"
#include "game/app/shop/cash_shop_screens.h"

// The shop's pages for what one buys once, or once a month.

namespace game {

class CharacterProgressionConfig;

// The membership, and the monthly pack.
class CashShopSpecialOffersUiHandler : public CashShopTab {
 public:
  AUTHORED(CashShopTab, _premiumMembershipProduct, _purchasePremiumMembershipButton, _alreadyOwnedInfo,
           _premiumMembershipFxContainer, _monthlyPackProductConfig, _texts, _purchaseMonthlyPackButton,
           _packValueParent, _packValue, _monthlyPackAlreadyOwnedGraphics, _daysLeftLabel, _nextRewardLabel,
           _nextRewardLocale)
  OPERATIONS(CashShopTab, OnPurchasePremiumMembership, OnPurchaseMonthlyPack)

  void RefreshPremiumMembershipDisplay();
  void RefreshMonthlyPackDisplay();
  void OnPurchasePremiumMembership();
  void OnPurchaseMonthlyPack();

 protected:
  void Refresh() override;
  engine::Selectable* FirstProduct() const override;

 private:
  Ref<CashShopItemConfig> _premiumMembershipProduct;
  Ref<LuiButton> _purchasePremiumMembershipButton;
  Ref<engine::SceneObject> _alreadyOwnedInfo, _premiumMembershipFxContainer;

  Ref<CashShopItemConfig> _monthlyPackProductConfig;
  MonthlyPackTexts _texts;
  Ref<LuiButton> _purchaseMonthlyPackButton;
  Ref<engine::SceneObject> _packValueParent;
  Ref<engine::Label> _packValue;
  Ref<engine::SceneObject> _monthlyPackAlreadyOwnedGraphics;
  Ref<engine::Label> _daysLeftLabel, _nextRewardLabel;
  engine::LocalizedText _nextRewardLocale;

  void OnMembershipProcessed(bool isPurchased);
};

// Somebody who could join, or has. Who can't yet is only a shape.
class CashShopCharacterProductUiHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, _characterName, _characterSplashArt, _characterSplashArtBackground,
           _characterAlreadyOwnedGraphics, _lockedGraphicsParent, _lockedGraphicsText)
  OPERATIONS(engine::Component, OnOpenCharacterDetails)

  void Initialize(const Ref<CharacterProgressionConfig>& character);
  void OnOpenCharacterDetails();

 private:
  Ref<engine::Label> _characterName;
  Ref<engine::Image> _characterSplashArt, _characterSplashArtBackground;
  Ref<engine::SceneObject> _characterAlreadyOwnedGraphics, _lockedGraphicsParent;
  Ref<engine::Label> _lockedGraphicsText;

  Ref<CharacterProgressionConfig> _character;
};

// Whom one can buy comes first.
class CashShopCharactersTabUiHandler : public CashShopTab {
 public:
  AUTHORED(CashShopTab, _characterProductsParent, _characterProductPrefabReference, _charactersToDisplay)

 protected:
  void Refresh() override;
  engine::Selectable* FirstProduct() const override;

 private:
  Ref<engine::SceneObject> _characterProductsParent;
  engine::AssetRef<engine::SceneObject> _characterProductPrefabReference;
  std::vector<Ref<CharacterProgressionConfig>> _charactersToDisplay;
  std::vector<CashShopCharacterProductUiHandler*> _characterProducts;
};

}  // namespace game
