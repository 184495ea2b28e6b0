#include "game/live/battle_pass_ui_handler.h"

#include <fmt/format.h>

#include <utility>

#include "engine/template.h"
#include "game/app/shop/cash_shop_manager.h"
#include "game/core/managers.h"
#include "game/core/texts/localization_manager.h"
#include "game/core/time/time_utils.h"
#include "game/fighters/feedback/fx_manager.h"
#include "game/live/missions/mission_controller.h"
#include "game/progression/progression_manager.h"
#include "game/ui/framework/global_ui_manager.h"
#include "game/ui/framework/lui_popup.h"
#include "game/ui/items/describable_item_icon.h"
#include "game/ui/widgets/lui_button.h"
#include "game/ui/widgets/lui_progress_bar.h"
#include "game/ui/widgets/lui_scroll_navigation.h"
#include "game/ui/widgets/ui_utils.h"

namespace game {

using namespace engine;
using UiUtils::SetShown;

REGISTER_TYPE(BattlePassLevelUiHandler);
REGISTER_TYPE(BattlePassUiHandler);
REGISTER_TYPE(BattlePassExperienceStatusUiHandler);
REGISTER_TYPE(BattlePassConfirmPurchaseUiHandler);

namespace {
// Whoever has so many pages before him, and so little time, is asked once more.
constexpr int ManyLevels = 5;
constexpr auto LittleTime = Duration::OfDays(2);

BattlePassController& Pass() { return *Managers::Progression->CurrentBattlePass; }
std::string TimeLeft() {
  return TimeUtils::ToStringWithShortIndicators(Pass().Config->TimeLeftForCurrentSeason());
}
}  // namespace

// A page.

void BattlePassLevelUiHandler::Initialize(int levelIndex, const BattlePassLevelController& level,
                                          bool isHighlighted) {
  _levelValue->Text = std::to_string(levelIndex + 1);
  _levelLabel->Color = _levelValue->Color = isHighlighted ? _highlightedHeaderColor : _normalHeaderColor;
  _background->Sprite = (isHighlighted ? _highlightedBackground : _normalBackground).Load();
  ShowRewards(*_freeRewardsParent, level.FreeRewards);
  ShowRewards(*_premiumRewardsParent, level.PremiumRewards);
}

void BattlePassLevelUiHandler::ShowRewards(SceneObject& parent, const BattlePassRewards& rewards) {
  auto icons = UiUtils::EnsureChildrenElementsAmount<DescribableItemIcon>(parent, _rewardIconReference,
                                                                          static_cast<int>(rewards.size()));
  for (size_t i = 0; i < icons.size(); ++i) {
    const auto& reward = rewards[i];
    icons[i]->InitializeWithReward(
        reward->Config, reward->GetCurrentRewardState(Pass()),
        [reward](DescribableItemIcon& icon) { OnRewardClicked(reward, icon); }, true);
    icons[i]->Owner().FindOrAdd<LuiScrollRectCellNavigation>().OverriddenCellObject = LayoutRect::Of(Owner());
  }
}

void BattlePassLevelUiHandler::OnRewardClicked(const BattlePassRewardPtr& reward, DescribableItemIcon& icon) {
  if (reward->GetCurrentRewardState(Pass()) != RewardState::Claimable)
    return Managers::GlobalUi->OpenItemDescription(reward->Config);
  icon.UpdateRewardState(RewardState::Claimed);  // first: with a new season all pages are filled anew
  Pass().ClaimLevelReward(reward);
}

void BattlePassLevelUiHandler::SelectDefaultButton() {
  if (auto* icon = _freeRewardsParent->FindInChildren<DescribableItemIcon>()) icon->Get<Button>().Select();
}

// The book.

void BattlePassUiHandler::OnCreated() {
  Pass().OnBattlePassStateUpdated += {this, &BattlePassUiHandler::OnStateUpdated};
}

void BattlePassUiHandler::OnEnabled() {
  Pass().CheckIfNewSeason();
  auto item = Managers::CashShop->GetItemController(premiumBattlePassProduct);
  _unlockPremiumButton->InitializeContentForCashShopItem(*item, true, TextOf(BasicCallToActions::Unlock));
  RefreshButtons(Pass());
  RefreshBattlePassLevels(Pass());
  SelectDefaultButton();
  Managers::GlobalUi->RegisterSelectDefaultButtonOverride(*this,
                                                          {this, &BattlePassUiHandler::SelectDefaultButton});
}
void BattlePassUiHandler::OnDisabled() {
  Managers::GlobalUi->UnregisterSelectDefaultButtonOverride(
      {this, &BattlePassUiHandler::SelectDefaultButton});
}

void BattlePassUiHandler::OnStateUpdated(BattlePassController& pass) {
  RefreshButtons(pass);
  if (_shownSeason == pass.Season() && _isShownAsPremium == pass.HasBoughtPremium()) return;
  RefreshBattlePassLevels(pass);
  if (IsActiveAndEnabled()) SelectDefaultButton();
}

void BattlePassUiHandler::RefreshButtons(BattlePassController& pass) {
  bool isPremium = pass.HasBoughtPremium();
  SetShown(_unlockPremiumButton, !isPremium);
  SetShown(_premiumLockIcon, !isPremium);
  auto item = Managers::CashShop->GetItemController(premiumBattlePassProduct);
  _packValueText->Text = fmt::format("{}%", item->GetCostConfig().PercentValue());
  SetShown(_claimAllButton, pass.HasLevelRewardsToClaim());
}

void BattlePassUiHandler::RefreshBattlePassLevels(BattlePassController& pass) {
  _shownSeason = pass.Season();
  _isShownAsPremium = pass.HasBoughtPremium();
  const auto& levels = pass.Levels;
  auto pages = UiUtils::EnsureChildrenElementsAmount<BattlePassLevelUiHandler>(
      *_levelsParent, _levelReference, static_cast<int>(levels.size()));
  for (size_t i = 0; i < levels.size(); ++i)
    pages[i]->Initialize(static_cast<int>(i), levels[i], i + 1 == levels.size());
}

void BattlePassUiHandler::ClaimAll() {
  Pass().ClaimAllAvailableLevelRewards();
  RefreshBattlePassLevels(Pass());
}

void BattlePassUiHandler::OnPurchasePremium() {
  int levelsLeft = static_cast<int>(Pass().Levels.size()) - Pass().CurrentLevel();
  if (levelsLeft <= ManyLevels || Pass().Config->TimeLeftForCurrentSeason() >= LittleTime)
    return InitiateBattlePassPurchase();
  Managers::GlobalUi->InstantiatePopup(confirmPurchasePopup)
      .FindInChildren<BattlePassConfirmPurchaseUiHandler>()
      ->Initialize({this, &BattlePassUiHandler::InitiateBattlePassPurchase});
}

void BattlePassUiHandler::InitiateBattlePassPurchase() {
  if (Pass().HasBoughtPremium()) return;  // while he was asked
  Managers::CashShop->InitiatePurchase(Pass().Config->PremiumCashShopProduct,
                                       {this, &BattlePassUiHandler::OnPremiumPurchased});
}

void BattlePassUiHandler::OnPremiumPurchased(bool isPurchased) {
  if (isPurchased)
    Managers::Fx->DisplayFullscreenHighlightRarityFx(*_purchaseFxContainer, {}, RarityBaseEnum::Epic, true);
}

void BattlePassUiHandler::SelectDefaultButton() {
  if (auto* page = _levelsParent->FindInChildren<BattlePassLevelUiHandler>()) page->SelectDefaultButton();
}

// How far it is.

void BattlePassExperienceStatusUiHandler::OnCreated() {
  Pass().OnBattlePassStateUpdated += {this, &BattlePassExperienceStatusUiHandler::UpdateToNewExperience};
}
void BattlePassExperienceStatusUiHandler::OnEnabled() {
  UpdateToNewExperience(Pass());
  UpdateRemainingTime();
}

void BattlePassExperienceStatusUiHandler::UpdateToNewExperience(BattlePassController& pass) {
  _currentLevelText->Text = std::to_string(pass.CurrentLevel());
  _progressBar->UpdateProgressBar(pass.CurrentLevelProgression(), pass.XpPerLevel(), true);
}
void BattlePassExperienceStatusUiHandler::UpdateRemainingTime() { _remainingTimeText->Text = TimeLeft(); }

// Before it is bought.

void BattlePassConfirmPurchaseUiHandler::OnCreated() {
  _message->Text = messageLocale.Text({{"remainingTime", TimeLeft()}});
}

// Not before the popup takes answers, and once.
void BattlePassConfirmPurchaseUiHandler::OnConfirm() {
  if (!Owner().FindInParents<LuiPopup>()->CanClose()) return;
  if (auto confirm = std::exchange(_onConfirm, std::nullopt); confirm && !confirm->IsDead()) (*confirm)();
}

}  // namespace game
