#pragma once

#include <functional>
#include <vector>

#include "engine/assets.h"
#include "engine/text/localized_text.h"
#include "engine/ui/image.h"
#include "engine/ui/label.h"
#include "game/core/engine_types.h"
#include "game/live/battle_pass_controller.h"

// The season book, page by page.

namespace game {

class DescribableItemIcon;
class LuiButton;
class LuiProgressBar;

// A page: what is free, and what belongs to the bought half.
class BattlePassLevelUiHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, _levelLabel, _levelValue, _background, _freeRewardsParent,
           _premiumRewardsParent, _rewardIconReference, _normalBackground, _highlightedBackground,
           _normalHeaderColor, _highlightedHeaderColor)

  void Initialize(int levelIndex, const BattlePassLevelController& level, bool isHighlighted);
  void SelectDefaultButton();

 private:
  Ref<engine::Label> _levelLabel, _levelValue;
  Ref<engine::Image> _background;
  Ref<engine::SceneObject> _freeRewardsParent, _premiumRewardsParent;
  engine::AssetRef<engine::SceneObject> _rewardIconReference;
  engine::AssetRef<engine::Sprite> _normalBackground, _highlightedBackground;
  engine::Color _normalHeaderColor, _highlightedHeaderColor;

  void ShowRewards(engine::SceneObject& parent, const BattlePassRewards& rewards);
  static void OnRewardClicked(const BattlePassRewardPtr& reward, DescribableItemIcon& icon);
};

class BattlePassUiHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, _levelsParent, _levelReference, _premiumLockIcon, _claimAllButton,
           _unlockPremiumButton, _packValueText, _purchaseFxContainer, premiumBattlePassProduct,
           confirmPurchasePopup)
  OPERATIONS(engine::Component, ClaimAll, OnPurchasePremium)

  void RefreshButtons(BattlePassController& pass);
  void RefreshBattlePassLevels(BattlePassController& pass);
  void ClaimAll();
  void OnPurchasePremium();
  void InitiateBattlePassPurchase();
  void SelectDefaultButton();

  void OnCreated() override;
  void OnEnabled() override;
  void OnDisabled() override;

 private:
  Ref<engine::SceneObject> _levelsParent;
  engine::AssetRef<engine::SceneObject> _levelReference;
  Ref<engine::SceneObject> _premiumLockIcon;
  Ref<LuiButton> _claimAllButton, _unlockPremiumButton;
  Ref<engine::Label> _packValueText;
  Ref<engine::SceneObject> _purchaseFxContainer;
  Ref<CashShopItemConfig> premiumBattlePassProduct;
  engine::AssetRef<engine::SceneObject> confirmPurchasePopup;

  int _shownSeason = 0;
  bool _isShownAsPremium = false;

  void OnStateUpdated(BattlePassController& pass);
  void OnPremiumPurchased(bool isPurchased);
};

// How far the player is in the book, and how long it is still open.
class BattlePassExperienceStatusUiHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, _currentLevelText, _progressBar, _remainingTimeText)

  void UpdateToNewExperience(BattlePassController& pass);
  void UpdateRemainingTime();

  void OnCreated() override;
  void OnEnabled() override;

 private:
  Ref<engine::Label> _currentLevelText;
  Ref<LuiProgressBar> _progressBar;
  Ref<engine::Label> _remainingTimeText;
};

// For whoever would buy much that there is hardly time for.
class BattlePassConfirmPurchaseUiHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, _message, messageLocale)
  OPERATIONS(engine::Component, OnConfirm)

  void Initialize(engine::Handler<> onConfirm) { _onConfirm = std::move(onConfirm); }
  void OnConfirm();
  void OnCreated() override;

 private:
  Ref<engine::Label> _message;
  engine::LocalizedText messageLocale;
  std::optional<engine::Handler<>> _onConfirm;
};

}  // namespace game
