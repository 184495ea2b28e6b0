#include "game/app/offers/special_offers_pages.h"

#include <fmt/format.h>

#include <algorithm>
#include <tuple>

#include "engine/clock.h"
#include "engine/template.h"
#include "game/app/shop/cash_shop_manager.h"
#include "game/core/constants.h"
#include "game/core/managers.h"
#include "game/core/terms/color_themes.h"
#include "game/core/texts/localization_manager.h"
#include "game/core/time/time_utils.h"
#include "game/fighters/feedback/fx_manager.h"
#include "game/progression/character_progression_config.h"
#include "game/progression/guild_controller.h"
#include "game/progression/inventory_controller.h"
#include "game/progression/progression_manager.h"
#include "game/progression/unlockable_mechanic_config.h"
#include "game/ui/framework/global_ui_manager.h"
#include "game/ui/popups/character_details_ui_handler.h"
#include "game/ui/widgets/lui_button.h"
#include "game/ui/widgets/ui_utils.h"

namespace game {

using namespace engine;
using UiUtils::SetShown;

REGISTER_TYPE(CashShopSpecialOffersUiHandler);
REGISTER_TYPE(CashShopCharacterProductUiHandler);
REGISTER_TYPE(CashShopCharactersTabUiHandler);

void CashShopSpecialOffersUiHandler::Refresh() {
  RefreshPremiumMembershipDisplay();
  RefreshMonthlyPackDisplay();
}

Selectable* CashShopSpecialOffersUiHandler::FirstProduct() const {
  for (const auto& button : {_purchasePremiumMembershipButton, _purchaseMonthlyPackButton})
    if (button->Owner().IsActiveSelf()) return button->Button();
  return nullptr;
}

void CashShopSpecialOffersUiHandler::RefreshPremiumMembershipDisplay() {
  bool isMember = Managers::CashShop->HasPremiumMembership();
  SetShown(_purchasePremiumMembershipButton, !isMember);
  SetShown(_alreadyOwnedInfo, isMember);
  if (!isMember)
    _purchasePremiumMembershipButton->InitializeContentForCashShopItem(
        *Managers::CashShop->GetItemController(_premiumMembershipProduct), true);
}

void CashShopSpecialOffersUiHandler::RefreshMonthlyPackDisplay() {
  auto pack = Managers::CashShop->GetItemController(_monthlyPackProductConfig);
  bool isActive = pack->HasActiveRecurringRewards();
  _texts.Write(*_monthlyPackProductConfig);
  SetShown(_purchaseMonthlyPackButton, !isActive);
  SetShown(_packValueParent, !isActive);
  SetShown(_monthlyPackAlreadyOwnedGraphics, isActive);
  if (!isActive) {
    _purchaseMonthlyPackButton->InitializeContentForCashShopItem(*pack, true);
    _packValue->Text = fmt::format("{}%", pack->GetCostConfig().PercentValue());
    return;
  }
  _daysLeftLabel->Text = fmt::format("{} {}", pack->RemainingDaysOfActiveRecurringRewards(),
                                     TextOf(BasicCallToActions::DaysLeft));
  auto timeToReward = TimeUtils::TimeToNextDailyReset(GameClock.LocalNow());
  SetShown(_nextRewardLabel, pack->RemainingDaysOfActiveRecurringRewards() > 0);
  _nextRewardLabel->Text =
      _nextRewardLocale.Text() + " \n" + TimeUtils::ToStringWithShortIndicators(timeToReward);
}

void CashShopSpecialOffersUiHandler::OnPurchasePremiumMembership() {
  Managers::CashShop->InitiatePurchase(_premiumMembershipProduct,
                                       {this, &CashShopSpecialOffersUiHandler::OnMembershipProcessed});
}
void CashShopSpecialOffersUiHandler::OnMembershipProcessed(bool isPurchased) {
  if (isPurchased)
    Managers::Fx->DisplayFullscreenHighlightRarityFx(*_premiumMembershipFxContainer,
                                                     _premiumMembershipFxContainer->Position(),
                                                     RarityBaseEnum::Epic, true);
}

void CashShopSpecialOffersUiHandler::OnPurchaseMonthlyPack() {
  Managers::CashShop->InitiatePurchase(_monthlyPackProductConfig);
}

// Characters.

namespace {
bool IsPurchasable(const CharacterProgressionConfig& character) {
  return !character.PurchasableCharacterUmc || character.PurchasableCharacterUmc->IsUnlocked();
}
bool IsStillToGet(const CharacterProgressionConfig& character) {
  const auto& unlocker = character.UnlockerItem;
  return unlocker && !Managers::Progression->Inventory->HasTracker(unlocker->Id());
}
}  // namespace

void CashShopCharacterProductUiHandler::Initialize(const Ref<CharacterProgressionConfig>& character) {
  _character = character;
  bool isOwned = Managers::Progression->Guild->Characters.At(character->Id())->IsUnlocked();
  bool isPurchasable = IsPurchasable(*character);
  const auto& themes = Constants::ColorThemes();
  Color grey = themes.GetTextColor(TextColorsType::DarkGrey);

  _characterSplashArt->Sprite = character->SplashArt.Load();
  SetShown(_characterAlreadyOwnedGraphics, isOwned);
  SetShown(_lockedGraphicsParent, !isPurchasable);
  if (isPurchasable) {
    _characterName->Text = character->Name();
    _characterSplashArt->Color = _characterSplashArtBackground->Color =
        isOwned ? grey : themes.GetTextColor(TextColorsType::PrimaryWhite);
  } else {
    _characterName->Text = "???";
    _lockedGraphicsText->Text = character->PurchasableCharacterUmc->ObjectiveDescription();
    _characterSplashArt->Color = Color(0, 0, 0);
    _characterSplashArtBackground->Color = grey;
  }
}

void CashShopCharacterProductUiHandler::OnOpenCharacterDetails() {
  if (IsPurchasable(*_character)) Managers::GlobalUi->OpenCharacterDetailsPopup(_character);
}

void CashShopCharactersTabUiHandler::Refresh() {
  auto characters = _charactersToDisplay;
  std::ranges::stable_sort(characters, {}, [](const auto& character) {
    return std::tuple(!IsPurchasable(*character), !IsStillToGet(*character));
  });
  _characterProducts = UiUtils::EnsureChildrenElementsAmount<CashShopCharacterProductUiHandler>(
      *_characterProductsParent, _characterProductPrefabReference, static_cast<int>(characters.size()));
  for (size_t i = 0; i < characters.size(); ++i) _characterProducts[i]->Initialize(characters[i]);
}

Selectable* CashShopCharactersTabUiHandler::FirstProduct() const {
  return _characterProducts.empty() ? nullptr : _characterProducts.front()->Find<Selectable>();
}

}  // namespace game
