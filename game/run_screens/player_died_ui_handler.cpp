#include "game/run_screens/player_died_ui_handler.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/clock.h"
#include "engine/random.h"
#include "engine/template.h"
#include "game/app/ads_manager.h"
#include "game/app/analytics_manager.h"
#include "game/app/shop/cash_shop_manager.h"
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
#include "game/ui/controls/focus.h"
#include "game/ui/controls/stray_taps.h"
#include "game/ui/framework/global_ui_manager.h"
#include "game/ui/framework/lui_views_controller.h"
#include "game/ui/items/describable_item_icon.h"

namespace game {

using namespace engine;

REGISTER_TYPE(PlayerDiedUiHandler);

namespace {
constexpr int CRYSTALS_PRICE = 30;
constexpr double REVIVE_TIME = 10;         // seconds
constexpr double Rest = 0.6;               // whoever fights is quicker
constexpr float LongestUnrest = 10;        // then his time runs all the same
constexpr float LongestFrame = 0.1f;       // whoever comes back from elsewhere still has the time he had
constexpr float DelayBeforeDefeat = 1;     // seconds
constexpr float LongestWaitForStore = 15;  // then there are other ways out again, though it may still answer
}  // namespace

void PlayerDiedUiHandler::OnEnabled() {
  _isDecided = _stopTimer = _isWatching = _isPaying = _hasRested = false;
  _useCurrenciesButton->InitializeContentWithTextAndCurrency(_getUp.Text(), _crystalsCurrency->Id(),
                                                             CRYSTALS_PRICE, true, false);
  bool canPay = Managers::Progression->Inventory->HasEnoughCurrency(_crystalsCurrency->Id(), CRYSTALS_PRICE);
  _homeButton->Look = canPay ? _plainLook : _mainLook;
  _watchAdButton->Owner().SetActive(true);
  _watchAdButton->InitializeWatchAdsButton(TextOf(BasicCallToActions::Free), true);
  ShowSpecialOffer();
  UpdateButtons();
  StartRoutine(AwaitRest());
  StartRoutine(HandleTimer());
}

Routine PlayerDiedUiHandler::AwaitRest() {
  co_await HandsAtRest(Rest);
  _hasRested = true;
  UpdateButtons();
  for (auto* button : Owner().FindAll<LuiButton>()) button->MustBeMeant = false;  // now he does
  if (ShowsFocus()) ViewOf(*this).SelectDefaultButton();
}

Routine PlayerDiedUiHandler::HandleTimer() {
  Sound::PlayOnce(_countdownSound);
  float unrest = 0;
  for (double left = REVIVE_TIME;;) {
    _timerFill->FillAmount = static_cast<float>(left / REVIVE_TIME);
    int seconds = static_cast<int>(std::floor(left));
    if (seconds < _timerValue) Sound::PlayOnce(_countdownSound);
    _timerValue = seconds;
    _timerCountdown->Text = std::to_string(seconds);
    co_await NextFrame();
    if (_isDecided) co_return;
    float frame = std::min(GameClock.realDelta, LongestFrame);
    if (!_hasRested && unrest < LongestUnrest) {
      unrest += frame;
    } else if (_isPaying) {
      _waitForStore -= frame;
      UpdateButtons();
    } else if (!_stopTimer && !Managers::GlobalUi->IsPopupOpen()) {
      left -= frame;  // somebody may still read what the offer holds
    }
    if (left <= 0) {
      if (Decide()) GiveUp();
      co_return;
    }
  }
}

bool PlayerDiedUiHandler::CanChoose() const {
  return _hasRested && !_isDecided && !_isWatching && !(_isPaying && _waitForStore > 0);
}

void PlayerDiedUiHandler::UpdateButtons() {
  _useCurrenciesButton->SetUsable(CanChoose());
  _watchAdButton->SetUsable(CanChoose());
  _homeButton->Get<LuiButton>().SetUsable(CanChoose());
  if (_specialOfferContainer->IsActiveSelf()) _specialOfferButton->SetUsable(CanChoose() && !_isPaying);
}

bool PlayerDiedUiHandler::Decide() {
  if (std::exchange(_isDecided, true)) return false;
  UpdateButtons();
  return true;
}

void PlayerDiedUiHandler::Revive(const std::string& currency, int cost, std::function<void()> pay) {
  const auto* revive = Managers::Player->GetCurrentReviveConfig();
  if (!revive) return GiveUp();
  CurrentPlayer()->RevivePlayer(*revive, 0, std::move(pay));
  Managers::Analytics->OnReviveUsedEvent(currency, cost);
}

void PlayerDiedUiHandler::GiveUp() {
  ViewOf(*this).Close();
  Managers::Player->InputsWhileFallen.TakeOver();  // nothing is left to do
  Managers::Run->RunEndDefeat(DelayBeforeDefeat, false);
}

void PlayerDiedUiHandler::BuyReviveWithCrystals() {
  if (!CanChoose() ||
      !Managers::Progression->Inventory->HasEnoughCurrency(_crystalsCurrency->Id(), CRYSTALS_PRICE))
    return;
  Decide();
  Revive(_crystalsCurrency->Id(), CRYSTALS_PRICE, [crystals = _crystalsCurrency] {
    Managers::Progression->Inventory->UpdateItemAmount(crystals->Id(), -CRYSTALS_PRICE, false);
  });
}

void PlayerDiedUiHandler::BuyReviveWithAds() {
  if (!CanChoose()) return;
  _stopTimer = _isWatching = true;  // without a reward there is no hurry any more
  UpdateButtons();
  Managers::Ads->ShowRewardedAd(
      AdsManager::InstantRevive,
      [self = Ref(this)] {
        if (self && self->Decide()) self->Revive("Ad", 1, {});
      },
      [self = Ref(this)] {
        if (!self) return;
        self->_isWatching = false;
        self->UpdateButtons();
      });
}

// From the middle of the run on: to those who have paid before, and now and then to others.
void PlayerDiedUiHandler::ShowSpecialOffer() {
  _specialOfferContainer->SetActive(false);
  if (!_specialOfferUmc->IsUnlocked()) return;
  auto& shop = *Managers::CashShop;
  auto product = shop.GetStoreProduct(*shop.GetItemController(_reviveSpecialOfferItem));
  const auto& run = *Managers::Run->RunSetup;
  if (!product || run.TotalFightRoomsCleared < run.TotalFightRoomsAmount() / 2) return;
  constexpr int ChancesAgainst = 75;
  if (!shop.IsPayingPlayer() && Random::Range(0, 100) <= ChancesAgainst) return;
  _specialOfferContainer->SetActive(true);
  _specialOfferButton->InitializeContentWithText(product->LocalizedPriceText, true);
  const auto& rewards = _reviveSpecialOfferItem->Rewards();
  _crystalsRewards->Owner().SetActive(!rewards.empty());
  if (!rewards.empty())
    _crystalsRewards->Initialize(rewards.front().RewardItem(), rewards.front().RewardAmount());
}

void PlayerDiedUiHandler::OnSpecialOfferTapped() {
  if (!CanChoose() || std::exchange(_isPaying, true)) return;
  _waitForStore = LongestWaitForStore;
  UpdateButtons();
  Managers::CashShop->InitiatePurchase(_reviveSpecialOfferItem,
                                       {this, &PlayerDiedUiHandler::OnSpecialOfferProcessed});
}

void PlayerDiedUiHandler::OnSpecialOfferProcessed(bool isPurchased) {
  _isPaying = false;
  if (!isPurchased) return UpdateButtons();
  const auto* revive = Managers::Player->GetCurrentReviveConfig();
  if (!revive || !Decide()) return;
  auto asGoodAsNew = *revive;
  asGoodAsNew.SetRegeneratedHealthPercentage(100);
  CurrentPlayer()->RevivePlayer(asGoodAsNew, 0, {});
}

void PlayerDiedUiHandler::OnClose() {
  if (CanChoose() && Decide()) GiveUp();
}

}  // namespace game
