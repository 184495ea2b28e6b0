#include "game/run_screens/player_died_ui_handler.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/clock.h"
#include "engine/random.h"
#include "engine/template.h"
#include "game/app/ads_manager.h"
#include "game/app/analytics_manager.h"
#include "game/app/cash_shop_manager.h"
#include "game/core/managers.h"
#include "game/core/texts/localization_manager.h"
#include "game/player/player_entity.h"
#include "game/player/player_inputs_manager.h"
#include "game/player/player_manager.h"
#include "game/progression/inventory_controller.h"
#include "game/progression/progression_manager.h"
#include "game/progression/unlockable_mechanic_config.h"
#include "game/run/run_manager.h"
#include "game/run/run_setup.h"
#include "game/ui/framework/global_ui_manager.h"
#include "game/ui/framework/lui_views_controller.h"
#include "game/ui/items/describable_item_icon.h"

namespace game {

using namespace engine;

REGISTER_TYPE(PlayerDiedUiHandler);

namespace {
constexpr int CRYSTALS_PRICE = 30;
constexpr double REVIVE_TIME = 10;      // seconds
constexpr float LongestFrame = 0.1f;    // whoever comes back from elsewhere still has the time he had
constexpr float DelayBeforeDefeat = 1;  // seconds
}  // namespace

void PlayerDiedUiHandler::OnEnabled() {
  Managers::PlayerInputs->SwitchUiInputState(UiInputsState::Base);
  _isDecided = _stopTimer = _isPaying = false;
  _useCurrenciesButton->InitializeContentWithTextAndCurrency(_getUp.Text(), _crystalsCurrency->Id(),
                                                             CRYSTALS_PRICE, true, false);
  bool canWatch = static_cast<bool>(Managers::Ads);
  _watchAdButton->Owner().SetActive(canWatch);
  if (canWatch) _watchAdButton->InitializeWatchAdsButton(TextOf(BasicCallToActions::Free), true);
  ShowSpecialOffer();
  StartRoutine(HandleTimer());
}

Routine PlayerDiedUiHandler::HandleTimer() {
  Sound::PlayOnce(_countdownSound);
  for (double left = REVIVE_TIME;;) {
    _timerFill->FillAmount = static_cast<float>(left / REVIVE_TIME);
    int seconds = static_cast<int>(std::floor(left));
    if (seconds < _timerValue) Sound::PlayOnce(_countdownSound);
    _timerValue = seconds;
    _timerCountdown->Text = std::to_string(seconds);
    co_await NextFrame();
    if (_isDecided) co_return;
    if (!_stopTimer && !_isPaying) left -= std::min(GameClock.realDelta, LongestFrame);
    if (left <= 0) {
      if (Decide()) GiveUp();
      co_return;
    }
  }
}

void PlayerDiedUiHandler::SetButtonsUsable(bool usable) {
  _useCurrenciesButton->SetUsable(usable);
  _watchAdButton->SetUsable(usable);
}

bool PlayerDiedUiHandler::Decide() {
  if (std::exchange(_isDecided, true)) return false;
  SetButtonsUsable(false);
  return true;
}

void PlayerDiedUiHandler::Revive(const std::string& currency, int cost, std::function<void()> pay) {
  const auto* revive = Managers::Player->GetCurrentReviveConfig();
  if (!revive) return GiveUp();
  CurrentPlayer()->RevivePlayer(*revive, 0, std::move(pay));
  if (Managers::Analytics) Managers::Analytics->OnReviveUsedEvent(currency, cost);
}

void PlayerDiedUiHandler::GiveUp() {
  Managers::GlobalUi->CurrentSceneController()->CloseCurrentViews(1);
  Managers::Run->RunEndDefeat(DelayBeforeDefeat, false);
}

void PlayerDiedUiHandler::BuyReviveWithCrystals() {
  if (_stopTimer ||
      !Managers::Progression->Inventory->HasEnoughCurrency(_crystalsCurrency->Id(), CRYSTALS_PRICE))
    return;
  if (!Decide()) return;
  Revive(_crystalsCurrency->Id(), CRYSTALS_PRICE, [crystals = _crystalsCurrency] {
    Managers::Progression->Inventory->UpdateItemAmount(crystals->Id(), -CRYSTALS_PRICE, false);
  });
}

void PlayerDiedUiHandler::BuyReviveWithAds() {
  if (_isDecided || std::exchange(_stopTimer, true)) return;
  SetButtonsUsable(false);
  Managers::Ads->ShowRewardedAd(
      AdsManager::InstantRevive,
      [self = Ref(this)] {
        if (self && self->Decide()) self->Revive("Ad", 1, {});
      },
      [self = Ref(this)] {
        if (!self || self->_isDecided) return;
        self->_stopTimer = false;
        self->SetButtonsUsable(true);
      });
}

// From the middle of the run on: to those who have paid before, and now and then to others.
void PlayerDiedUiHandler::ShowSpecialOffer() {
  _specialOfferContainer->SetActive(false);
  if (!Managers::CashShop || !_specialOfferUmc->IsUnlocked()) return;
  auto& shop = *Managers::CashShop;
  auto product = shop.GetStoreProduct(*shop.GetItemController(_reviveSpecialOfferItem));
  const auto& run = *Managers::Run->RunSetup;
  if (!product || run.TotalFightRoomsCleared < run.TotalFightRoomsAmount() / 2) return;
  constexpr int ChancesAgainst = 75;
  if (!shop.IsPayingPlayer() && Random::Range(0, 100) <= ChancesAgainst) return;
  _specialOfferContainer->SetActive(true);
  _specialOfferButton->InitializeContentWithText(product->LocalizedPriceText, true);
  const auto& reward = _reviveSpecialOfferItem->Rewards().front();
  _crystalsRewards->Initialize(reward.RewardItem(), reward.RewardAmount());
}

void PlayerDiedUiHandler::OnSpecialOfferTapped() {
  if (_isDecided || _stopTimer || std::exchange(_isPaying, true)) return;
  _specialOfferButton->SetUsable(false);
  Managers::CashShop->InitiatePurchase(_reviveSpecialOfferItem,
                                       {this, &PlayerDiedUiHandler::OnSpecialOfferProcessed});
}

void PlayerDiedUiHandler::OnSpecialOfferProcessed(bool isPurchased) {
  _isPaying = false;
  if (!isPurchased) return _specialOfferButton->SetUsable(true);
  const auto* revive = Managers::Player->GetCurrentReviveConfig();
  if (!revive || !Decide()) return;
  auto asGoodAsNew = *revive;
  asGoodAsNew.SetRegeneratedHealthPercentage(100);
  CurrentPlayer()->RevivePlayer(asGoodAsNew, 0, {});
}

void PlayerDiedUiHandler::OnClose() {
  if (!_stopTimer && Decide()) GiveUp();
}

}  // namespace game
