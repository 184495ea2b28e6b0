#pragma once

#include <string>
#include <vector>

#include "engine/assets.h"
#include "engine/drawing/sprite.h"
#include "engine/text/localized_text.h"
#include "game/core/engine_types.h"
#include "game/core/tables/complete_data_table.h"
#include "game/core/tables/identified_config.h"
#include "game/pets_and_trees/global_upgrades.h"
#include "game/progression/rewards.h"

namespace game {

class InventoryItemTrackerConfig;
class PeriodConfig;
class UnlockableMechanicConfig;

// How a purchase shows what it gives.
enum class CashShopItemRewardsPopupStyle {
  None = 0,
  AllRewards = 1,
  BonusRewardsOnly = 2,
  RecurringRewardsItem = 3,  // the first of many days
  AllRewardsNoFx = 4
};

enum class CashShopItemPriceRange { Shrimp = 0, Minnow = 1, Dolphin = 2, Whale = 3, None = 100 };

// One way to pay. Only what its method needs is authored.
class CashShopItemCostConfig {
 public:
  AUTHORED(engine::None, _purchaseMethod, _productId, _priceRange, _percentValue, _purchaseCurrency,
           _purchaseCost, _adPlacement, _canBePurchasedInBulk, _hasTimedLimitation, _periodConfig,
           _purchasesPerPeriod)

  game::PurchaseMethod PurchaseMethod() const { return _purchaseMethod; }
  const std::string& ProductId() const { return _productId; }  // in the store's catalogue
  CashShopItemPriceRange PriceRange() const { return _priceRange; }
  int PercentValue() const { return _percentValue; }  // of what the same things cost one by one

  const Ref<InventoryItemResourceConfig>& PurchaseCurrency() const { return _purchaseCurrency; }
  int PurchaseCost() const { return _purchaseCost; }  // of one
  bool CanBePurchasedInBulk() const { return _canBePurchasedInBulk; }
  const std::string& AdPlacement() const { return _adPlacement; }

  bool HasTimedLimitation() const { return _hasTimedLimitation; }
  const Ref<game::PeriodConfig>& PeriodConfig() const { return _periodConfig; }
  int PurchasesPerPeriod() const { return _purchasesPerPeriod; }

 private:
  game::PurchaseMethod _purchaseMethod = game::PurchaseMethod::None;
  std::string _productId;
  CashShopItemPriceRange _priceRange = CashShopItemPriceRange::None;
  int _percentValue = 0;
  Ref<InventoryItemResourceConfig> _purchaseCurrency;
  int _purchaseCost = 0;
  std::string _adPlacement;
  bool _canBePurchasedInBulk = false;
  bool _hasTimedLimitation = false;
  Ref<game::PeriodConfig> _periodConfig;
  int _purchasesPerPeriod = 0;
};

// Something that the shop sells.
class CashShopItemConfig : public IdentifiedConfig {
 public:
  AUTHORED(IdentifiedConfig, _analyticsName, _rewardsPopupStyle, _hasCompositeIcon, _compositeIcon,
           _iconReference, _useMainRewardName, _name, _generationText, _packIndex, _backgroundReference,
           _hasBonusRewards, _hasSpecificDetailsPopup, _detailsPopupReference, _costConfig, _canOnlyOwnOne,
           _alreadyOwnedTracker, _requiresUmcToPurchase, _hideIfUmcNotUnlocked, _requiredUmc, _rewards,
           _hiddenRewards, _bonusRewards, _firstPurchaseBonusRewards, _hasRecurringRewards,
           _recurringRewardGrantedTracker, _activePeriodInDays, _recurringReward, _rewardsWhileActive,
           _showNotificationWhenUnlocked, _pushAsPopupWhenUnlocked, _popupPrefabReference)
  using Template = engine::AssetRef<engine::SceneObject>;

  const std::string& AnalyticsName() const { return _analyticsName.empty() ? Id() : _analyticsName; }
  CashShopItemRewardsPopupStyle RewardsPopupStyle() const { return _rewardsPopupStyle; }

  // What it looks like.
  bool HasCompositeIcon() const { return _hasCompositeIcon; }
  const Template& CompositeIcon() const { return _compositeIcon; }  // in place of the icon
  const engine::AssetRef<engine::Sprite>& IconReference() const { return _iconReference; }
  Ref<engine::Sprite> Icon() const;  // that of the first thing in it when it has none
  const engine::AssetRef<engine::Sprite>& BackgroundReference() const { return _backgroundReference; }
  std::string Name() const { return Name(_packIndex); }
  std::string Name(int fractureLevel) const;
  const engine::LocalizedText& NameReference() const { return _name; }
  const engine::LocalizedText& GenerationText() const { return _generationText; }  // below the name
  int PackIndex() const { return _packIndex; }                                     // in its name
  bool HasSpecificDetailsPopup() const { return _hasSpecificDetailsPopup; }
  const Template& DetailsPopupReference() const { return _detailsPopupReference; }  // before it is bought

  // Who may buy it, how often and for what.
  const std::vector<CashShopItemCostConfig>& CostConfig() const { return _costConfig; }  // the first that can
  const CashShopItemCostConfig* RealCurrencyCost() const;  // the first; null when money can't buy it
  bool CanOnlyOwnOne() const { return _canOnlyOwnOne; }
  bool IsSoldOutAfterOnePurchase() const;  // for good
  const Ref<InventoryItemTrackerConfig>& AlreadyOwnedTracker() const { return _alreadyOwnedTracker; }
  bool RequiresUmcToPurchase() const { return _requiresUmcToPurchase; }
  bool HideIfUmcNotUnlocked() const { return _hideIfUmcNotUnlocked; }
  const Ref<UnlockableMechanicConfig>& RequiredUmc() const { return _requiredUmc; }

  // What it brings.
  const std::vector<RewardConfig>& Rewards() const { return _rewards; }
  const std::vector<RewardConfig>& HiddenRewards() const { return _hiddenRewards; }  // signs and the like
  bool HasBonusRewards() const { return _hasBonusRewards; }
  const std::vector<RewardConfig>& BonusRewards() const { return _bonusRewards; }
  const std::vector<RewardConfig>& FirstPurchaseBonusRewards() const { return _firstPurchaseBonusRewards; }

  // And for some days more, once each day.
  bool HasRecurringRewards() const { return _hasRecurringRewards; }
  const Ref<InventoryItemTrackerConfig>& RecurringRewardGrantedTracker() const {
    return _recurringRewardGrantedTracker;
  }
  int ActivePeriodInDays() const { return _activePeriodInDays; }
  const std::vector<RewardConfig>& RecurringRewards() const { return _recurringReward; }  // only the first
  const std::vector<GlobalUpgradePtr>& RewardsWhileActive() const { return _rewardsWhileActive; }

  // How the player hears of it.
  bool ShowNotificationWhenUnlocked() const { return _showNotificationWhenUnlocked; }
  bool PushAsPopupWhenUnlocked() const { return _pushAsPopupWhenUnlocked; }
  const Template& PopupPrefabReference() const { return _popupPrefabReference; }

  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override;

 private:
  std::string _analyticsName;  // its id, if it has none
  CashShopItemRewardsPopupStyle _rewardsPopupStyle = CashShopItemRewardsPopupStyle::AllRewards;
  bool _hasCompositeIcon = false;
  Template _compositeIcon;
  engine::AssetRef<engine::Sprite> _iconReference;
  bool _useMainRewardName = false;
  engine::LocalizedText _name, _generationText;
  int _packIndex = 0;
  engine::AssetRef<engine::Sprite> _backgroundReference{"InsetFrame"};
  bool _hasBonusRewards = false;
  bool _hasSpecificDetailsPopup = false;
  Template _detailsPopupReference;
  std::vector<CashShopItemCostConfig> _costConfig;
  bool _canOnlyOwnOne = false;
  Ref<InventoryItemTrackerConfig> _alreadyOwnedTracker;
  bool _requiresUmcToPurchase = false, _hideIfUmcNotUnlocked = false;
  Ref<UnlockableMechanicConfig> _requiredUmc;
  std::vector<RewardConfig> _rewards, _hiddenRewards, _bonusRewards, _firstPurchaseBonusRewards;
  bool _hasRecurringRewards = false;
  Ref<InventoryItemTrackerConfig> _recurringRewardGrantedTracker;
  int _activePeriodInDays = 0;
  std::vector<RewardConfig> _recurringReward;
  std::vector<GlobalUpgradePtr> _rewardsWhileActive;
  bool _showNotificationWhenUnlocked = false, _pushAsPopupWhenUnlocked = false;
  Template _popupPrefabReference;
};

class CashShopItemsDataTable : public CompleteDataTable<CashShopItemConfig> {
 public:
  Ref<CashShopItemConfig> GetByProductId(const std::string& productId) const;  // empty: nobody sells it
  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override;
};

}  // namespace game
