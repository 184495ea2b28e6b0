#pragma once

#include <functional>

#include "engine/assets.h"
#include "engine/text/localized_text.h"
#include "engine/ui/label.h"
#include "game/core/engine_types.h"

// Treats and whistles that the player lacks, and treats that he has too many of.

namespace game {

class CashShopBasicTabUiHandler;
class CashShopItemCostConfig;
class DescribableItemIcon;
class LuiButton;

// Sells treats to pets that could still grow.
class PetShopUiHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, _weeklyShopTab, _neutralShardsShopTab, _convertShardSurplusButton,
           _conversionConfirmationPopup, _nobodyIsHungry)
  OPERATIONS(engine::Component, OnConvertShardSurplus)
  void OnConvertShardSurplus();
  void OnEnabled() override;

 private:
  Ref<CashShopBasicTabUiHandler> _weeklyShopTab, _neutralShardsShopTab;
  Ref<LuiButton> _convertShardSurplusButton;
  engine::AssetRef<engine::SceneObject> _conversionConfirmationPopup;
  Ref<engine::SceneObject> _nobodyIsHungry;
};

// What goes, and what it becomes.
class PetShardSurplusConversionPopup : public engine::Component {
 public:
  AUTHORED(engine::Component, _convertedItemsParent, _conversionReward, _convertedItemPrefabReference)
  OPERATIONS(engine::Component, OnConfirm)
  using Action = std::function<void()>;

  void Initialize(Action onConversionConfirmed);
  void OnConfirm();

 private:
  Ref<engine::SceneObject> _convertedItemsParent;
  Ref<DescribableItemIcon> _conversionReward;
  engine::AssetRef<engine::SceneObject> _convertedItemPrefabReference;
  Action _onConversionConfirmed;
};

// Sells the whistles that are missing for a call.
class PetCapsuleKeyRefillUiHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, _description, _descriptionLocale, _crystalsCost, _keysResult)
  OPERATIONS(engine::Component, OnConfirm)
  using OnConfirmRefill = std::function<void(int)>;

  void Initialize(int missingAmount, const CashShopItemCostConfig& price, OnConfirmRefill onConfirmRefill);
  void OnConfirm();

 private:
  Ref<engine::Label> _description;
  engine::LocalizedText _descriptionLocale;  // with {missingKeysAmount} and {crystalsCost}
  Ref<DescribableItemIcon> _crystalsCost, _keysResult;
  int _missingAmount = 0;
  OnConfirmRefill _onConfirmRefill;
};

}  // namespace game
