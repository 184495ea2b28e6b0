#pragma once

#include <functional>
#include <memory>

#include "engine/assets.h"
#include "engine/text/localized_text.h"
#include "engine/ui/image.h"
#include "engine/ui/label.h"
#include "game/core/engine_types.h"

// Popups through which offers reach the player outside the shop.

namespace game {

class CashShopItemConfig;
class CashShopItemController;
class LuiButton;
class PopupOfferCategoryController;
struct PopupOfferConfig;
using CashShopItemPtr = std::shared_ptr<CashShopItemController>;

// What is in it, how much better it is than usual, and its price.
class PopupOfferOptionUiHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, _percentValue, _rewardsParent, _rewardPrefab, _purchaseButton, _title)
  OPERATIONS(engine::Component, OnPurchase)
  using OnPurchaseClick = std::function<void(const CashShopItemPtr&)>;

  void Initialize(const CashShopItemPtr& product, OnPurchaseClick onPurchase);
  void OnPurchase() { _onPurchase(_product); }

 private:
  Ref<engine::Label> _percentValue;
  Ref<engine::SceneObject> _rewardsParent;
  engine::AssetRef<engine::SceneObject> _rewardPrefab;
  Ref<LuiButton> _purchaseButton;
  Ref<engine::Label> _title;

  CashShopItemPtr _product;
  OnPurchaseClick _onPurchase;

  void ShowPrice();
};

// Two goods, for as long as the offer runs.
class LimitedDualOfferPopup : public engine::Component {
 public:
  AUTHORED(engine::Component, _firstOption, _secondOption, _remainingTime)

  void Initialize(const PopupOfferCategoryController& category, const PopupOfferConfig& offer);
  void OnPurchase(const CashShopItemPtr& product);

 private:
  Ref<PopupOfferOptionUiHandler> _firstOption, _secondOption;
  Ref<engine::Label> _remainingTime;
};

// Something new in the shop.
class ProductPushPopup : public engine::Component {
 public:
  AUTHORED(engine::Component, _option)

  void Initialize(const CashShopItemPtr& product);
  void OnPurchase(const CashShopItemPtr& product);

 private:
  Ref<PopupOfferOptionUiHandler> _option;
};

// One product that its popup was made for.
class AFixedPopupOffer : public engine::Component {
 public:
  AUTHORED(engine::Component, _purchaseButton, _packValueText, _fxParent)
  OPERATIONS(engine::Component, OnPurchase)

  void OnPurchase();
  void OnCreated() override;

 protected:
  virtual const Ref<CashShopItemConfig>& Product() const = 0;
  virtual bool IsBought() const;
  virtual float Celebrate();  // for so many seconds

 private:
  Ref<LuiButton> _purchaseButton;
  Ref<engine::Label> _packValueText;  // not every one has it
  Ref<engine::SceneObject> _fxParent;

  float _timeToCelebrate = 0;

  void OnPurchaseProcessed(bool isPurchased);
  void CloseOnceBought();
};

class BattlePassPopupOfferUiHandler : public AFixedPopupOffer {
 public:
  AUTHORED(AFixedPopupOffer, premiumBattlePassConfig)

 private:
  Ref<CashShopItemConfig> premiumBattlePassConfig;
  const Ref<CashShopItemConfig>& Product() const override { return premiumBattlePassConfig; }
  bool IsBought() const override;
};

class PremiumMembershipPopupOfferUiHandler : public AFixedPopupOffer {
 public:
  AUTHORED(AFixedPopupOffer, premiumMembershipConfig)

 private:
  Ref<CashShopItemConfig> premiumMembershipConfig;
  const Ref<CashShopItemConfig>& Product() const override { return premiumMembershipConfig; }
};

// What the monthly pack gives at once, and then each day.
struct MonthlyPackTexts {
  AUTHORED(engine::None, _instantCrystalsRewardText, _instantCrystalsRewardLocalizedString,
           _dailyCrystalsRewardText, _dailyCrystalsRewardLocalizedString)

  void Write(const CashShopItemConfig& monthlyPack) const;

 private:
  Ref<engine::Label> _instantCrystalsRewardText, _dailyCrystalsRewardText;
  engine::LocalizedText _instantCrystalsRewardLocalizedString, _dailyCrystalsRewardLocalizedString;
};

class MonthlyPackPopupOfferUiHandler : public AFixedPopupOffer {
 public:
  AUTHORED(AFixedPopupOffer, monthlyPackConfig, _texts)
  void OnCreated() override;

 private:
  Ref<CashShopItemConfig> monthlyPackConfig;
  MonthlyPackTexts _texts;
  const Ref<CashShopItemConfig>& Product() const override { return monthlyPackConfig; }
  float Celebrate() override { return 0; }  // the pack's own popup does
};

// What the monthly pack brings today.
class MonthlyPackRewardPopupUiHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, _rewardsParent, _rewardPrefab, _daysLeft)

  void Initialize(const CashShopItemPtr& monthlyPack, bool showsInstantReward);

 private:
  Ref<engine::SceneObject> _rewardsParent;
  engine::AssetRef<engine::SceneObject> _rewardPrefab;
  Ref<engine::Label> _daysLeft;
};

}  // namespace game
