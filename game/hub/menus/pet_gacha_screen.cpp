#include "game/hub/menus/pet_gacha_screen.h"

#include <fmt/format.h>

#include <algorithm>

#include "engine/clock.h"
#include "engine/template.h"
#include "game/app/ads_manager.h"
#include "game/app/shop/cash_shop_manager.h"
#include "game/app/shop/cash_shop_screens.h"
#include "game/combat/texts/description_utils.h"
#include "game/core/managers.h"
#include "game/core/terms/color_themes.h"
#include "game/core/texts/localization_manager.h"
#include "game/core/time/time_utils.h"
#include "game/hub/menus/pet_pull_ui_manager.h"
#include "game/hub/menus/pet_shop.h"
#include "game/pets_and_trees/battle_pet_config.h"
#include "game/pets_and_trees/pets_controller.h"
#include "game/progression/inventory_controller.h"
#include "game/progression/progression_manager.h"
#include "game/story/cutscenes/cutscenes_manager.h"
#include "game/ui/controls/focus.h"
#include "game/ui/framework/global_ui_manager.h"
#include "game/ui/framework/lui_tabs_view.h"
#include "game/ui/items/describable_item_icon.h"
#include "game/ui/widgets/lui_button.h"
#include "game/ui/widgets/ui_utils.h"

namespace game {

using namespace engine;
using UiUtils::SetShown;

REGISTER_TYPE(PetGachaUiHandler);
REGISTER_TYPE(PetBannerUiHandler);
REGISTER_TYPE(PetGachaRulesText);
REGISTER_TYPE(PetGachaHistoryUiHandler);
REGISTER_TYPE(PetGachaHistoryEntryUiHandler);

namespace {
constexpr int ManyAtOnce = 10;

PetsController& Pets() { return *Managers::Progression->Pets; }
const std::string& KeyId() { return Pets().Config->PetCapsuleKey->Id(); }
int OwnedKeys() { return Managers::Progression->Inventory->AmountOf(KeyId()); }
std::string SummonText(int amount) {
  return fmt::format("{} x{}", TextOf(BasicCallToActions::Summon), amount);
}
}  // namespace

// The screen.

void PetGachaUiHandler::OnEnabled() {
  _results.clear();
  ShowBanners(true);
  ShowWhatSceneIsAbout();
}

// The first whistle brings somebody certain, and the free one is there, too.
void PetGachaUiHandler::ShowWhatSceneIsAbout() {
  constexpr int PermanentTab = 1;
  if (IsCutsceneRunning()) _bannersAndTabsParent->Get<BasicLuiTabsView>().ShowTab(PermanentTab);
}

void PetGachaUiHandler::OnCreated() {
  NameTabs();
  for (auto& banner : {Pets().RotatingBanner, Pets().PermanentBanner})
    Instantiate(*banner->Config()->BannerComponent.Load(), _bannersParent.Get())
        .Get<PetBannerUiHandler>()
        .Initialize(*banner, *this);
}

void PetGachaUiHandler::NameTabs() {
  auto tabs = UiUtils::EnsureChildrenElementsAmount<LuiTabButton>(*_tabButtonsParent, _tabButtonReference, 2);
  tabs[0]->InitializeLabel(Pets().RotatingBanner->Config()->Name());
  tabs[1]->InitializeLabel(Pets().PermanentBanner->Config()->Name());
}

void PetGachaUiHandler::ShowBanners(bool areShown) {
  _bannersAndTabsParent->SetDisplayed(areShown);
  for (auto& object : _hideDuringPullSequence) object->SetActive(areShown);
  Get<BasicLuiTabsView>().SetEnabled(areShown);  // its shortcuts need no buttons
  StartRoutine(BlockBackNavigation(!areShown));
}

// Of this screen, whatever lies over it.
Routine PetGachaUiHandler::BlockBackNavigation(bool isBlocked) {
  auto& ui = *Managers::GlobalUi;
  while (&ui.CurrentDisplayedScreen().Screen->ScreenObject() != &Owner()) co_await NextFrame();
  ui.CurrentDisplayedScreen().BlockBackNavigation = isBlocked;
}

void PetGachaUiHandler::ShowPullResult(const PetPullResultState& result) {
  if (!_pullUi->Owner().IsActive()) return;  // they are the player's, seen or not
  _results.push_back(result);
  if (_results.size() > 1) return;  // an ad ends when it likes
  ShowBanners(false);
  Reveal();
}

void PetGachaUiHandler::Reveal() {
  _pullUi->StartRoutine(_pullUi->PlayReveal(_results.front(), [screen = Ref(this)] {
    if (screen && screen->Owner().IsActive()) screen->StartRoutine(screen->GoOnSoon());
  }));
}

Routine PetGachaUiHandler::GoOnSoon() {
  co_await Seconds(0.5);
  _results.pop_front();
  _results.empty() ? ShowBanners(true) : Reveal();
}

void PetGachaUiHandler::DisplayRules(const PetBannerController& banner) {
  auto tokens = Pets().GetGachaRulesTokens(banner);
  for (auto* text : Managers::GlobalUi->InstantiatePopup(_rulesPopup).FindAll<PetGachaRulesText>())
    text->Fill(tokens);
}

void PetGachaUiHandler::DisplayHistory(const PetBannerController& banner) {
  Managers::GlobalUi->InstantiatePopup(_historyPopup)
      .GetInChildren<PetGachaHistoryUiHandler>()
      .Initialize(banner);
}

// The shop sells only so many a week.
void PetGachaUiHandler::OpenCapsuleKeyRefillPopup(int requiredAmount) {
  int missing = requiredAmount - OwnedKeys();
  auto offer = Managers::CashShop->GetItemController(_capsuleKeyCashShopItem);
  bool isForSale = offer->IsAvailableToPurchase();
  const auto& price = offer->GetCostConfig();
  if (price.HasTimedLimitation())
    isForSale &= offer->PurchasesDuringCurrentPeriod + missing <= price.PurchasesPerPeriod();
  if (isForSale)
    Managers::GlobalUi->InstantiatePopup(_capsuleKeyRefillPopup)
        .GetInChildren<PetCapsuleKeyRefillUiHandler>()
        .Initialize(missing, price,
                    [screen = Ref(this)](int amount) { screen->OnConfirmCapsuleKeyRefill(amount); });
  else
    Managers::GlobalUi->OpenSimplePopup(
        _missingKeys.Text({{"missingKeysAmount", DescriptionUtils::UseTextColor(
                                                     std::to_string(missing), TextColorsType::AccentGold)}}));
}

void PetGachaUiHandler::OnConfirmCapsuleKeyRefill(int amountToRefill) {
  const auto& price = Managers::CashShop->GetItemController(_capsuleKeyCashShopItem)->GetCostConfig();
  if (Managers::Progression->Inventory->HasEnoughCurrency({price.PurchaseCurrency(), price.PurchaseCost()},
                                                          amountToRefill))
    Managers::CashShop->ProcessPurchase(_capsuleKeyCashShopItem, price, amountToRefill);
  else if (auto* shop = CashShopUiHandler::InCurrentScene())
    shop->OpenTab(CashShopUiHandler::CrystalsTab);
}

// A banner.

void PetBannerUiHandler::Initialize(PetBannerController& banner, PetGachaUiHandler& gachaUiHandler) {
  _bannerController = &banner;
  _gachaUiHandler = &gachaUiHandler;
  ShowBanner();
  Refresh();
}

void PetBannerUiHandler::ShowBanner() {
  auto config = _bannerController->Config();
  _gachaUiHandler->NameTabs();
  if (_bannerName) _bannerName->Text = config->Name();
  if (_bannerDescription) _bannerDescription->Text = config->Description();
  if (_bannerSubname) _bannerSubname->Text = config->Subname();
  auto featured = _bannerController->GetValidPetsForRarity(RarityBaseEnum::Legendary);
  auto icons = UiUtils::EnsureChildrenElementsAmount<DescribableItemIcon>(
      *_featuredLegendaryPetsParent, _petIconReference, static_cast<int>(featured.size()));
  for (size_t i = 0; i < icons.size(); ++i) icons[i]->InitializeWithBattlePet(*featured[i]);
}

void PetBannerUiHandler::Refresh() {
  if (_remainingTime)
    _remainingTime->Text =
        TimeUtils::ToStringWithShortIndicators(Pets().RotatingBanner->GetRemainingTimeOnCurrentBanner());

  SetShown(_openCapsuleWithAdButton, Managers::Ads->CanAccessAdButton() && Pets().HasAvailableFreeCapsule());
  _openCapsuleWithAdButton->InitializeWatchAdsButton(SummonText(1), true);
  // Whoever can't pay hears what is missing.
  _openOneCapsuleButton->InitializeContentWithTextAndCurrency(SummonText(1), KeyId(), 1, true, true);
  _openMultipleCapsulesButton->InitializeContentWithTextAndCurrency(SummonText(ManyAtOnce), KeyId(),
                                                                    ManyAtOnce, true, true);
  ShowPity(RarityBaseEnum::Epic, *_pullsUntilEpicPityLabel, *_pullsUntilEpicPity);
  ShowPity(RarityBaseEnum::Legendary, *_pullsUntilLegendaryPityLabel, *_pullsUntilLegendaryPity);
}

void PetBannerUiHandler::ShowPity(RarityBaseEnum rarity, Label& label, Label& pulls) const {
  label.Text = _pityText.Text({{"rarity", Managers::Localization->LocalizeRarityWithColor(rarity)}});
  pulls.Text = std::to_string(_bannerController->PullsLeftBeforePity(rarity) + 1);
}

void PetBannerUiHandler::SelectDefaultButton() { _openOneCapsuleButton->Button()->Select(); }

// By now it may be another week.
void PetBannerUiHandler::OnEnabled() {
  if (_bannerController) {
    ShowBanner();
    Refresh();
  }
  if (IsCutsceneRunning()) StartRoutine(RefreshAfterScene());
  SelectDefaultButton();
  Managers::GlobalUi->RegisterSelectDefaultButtonOverride({this, &PetBannerUiHandler::SelectDefaultButton});
}
void PetBannerUiHandler::OnDisabled() {
  Managers::GlobalUi->UnregisterSelectDefaultButtonOverride({this, &PetBannerUiHandler::SelectDefaultButton});
}

// Nobody is called for an ad during a scene, but that may only have shown the way here.
Routine PetBannerUiHandler::RefreshAfterScene() {
  co_await Until([] { return !IsCutsceneRunning(); });
  Refresh();
}

void PetBannerUiHandler::OnRules() { _gachaUiHandler->DisplayRules(*_bannerController); }
void PetBannerUiHandler::OnHistory() { _gachaUiHandler->DisplayHistory(*_bannerController); }

void PetBannerUiHandler::OnOpenCapsuleWithAd() {
  SetShown(_openCapsuleWithAdButton, false);
  if (!Managers::Ads->CanAccessAdButton() || !Pets().HasAvailableFreeCapsule()) return;
  Managers::Ads->ShowRewardedAd(
      AdsManager::PetStandardCapsule,
      [screen = Ref(this), banner = _bannerController] {
        auto result = Pets().OpenOneCapsule(true, *banner);
        if (screen) screen->ShowResult(result);
      },
      [screen = Ref(this)] {
        if (screen) screen->Refresh();
      });
}

// Keys and gamepads stand on this button without having been led there: a stray press costs nothing.
void PetBannerUiHandler::OnOpenOneCapsule() {
  if (OwnedKeys() < 1) return _gachaUiHandler->OpenCapsuleKeyRefillPopup(1);
  if (!ShowsFocus() || IsCutsceneRunning()) return OpenOneCapsule();
  Managers::GlobalUi->OpenYesNoPopup(_question.Text(),
                                     [banner = Ref(this)] {
                                       if (banner) banner->OpenOneCapsule();
                                     },
                                     {});
}
void PetBannerUiHandler::OpenOneCapsule() { ShowResult(Pets().OpenOneCapsule(false, *_bannerController)); }
void PetBannerUiHandler::OnOpenMultipleCapsules() {
  if (OwnedKeys() < ManyAtOnce) return _gachaUiHandler->OpenCapsuleKeyRefillPopup(ManyAtOnce);
  ShowResult(Pets().OpenMultipleCapsules(ManyAtOnce, *_bannerController));
}

void PetBannerUiHandler::ShowResult(const std::optional<PetPullResultState>& result) {
  if (result) _gachaUiHandler->ShowPullResult(*result);
  Refresh();
}

// Its rules.

void PetGachaRulesText::Fill(const std::vector<DescriptionToken>& tokens) {
  Get<Label>().Text = DescriptionUtils::InsertTokens(_localizedText.Text(), tokens);
}

// Its past.

void PetGachaHistoryUiHandler::Initialize(const PetBannerController& petBanner) {
  _petBanner = &petBanner;
  ShowPage(0);
}

void PetGachaHistoryUiHandler::ShowPage(int page) {
  const auto& history = _petBanner->GachaHistory;
  int count = static_cast<int>(history.size()), first = page * _maxEntriesPerPage;
  _currentPage = page;
  auto entries = UiUtils::EnsureChildrenElementsAmount<PetGachaHistoryEntryUiHandler>(
      *_entriesParent, _entryComponent, std::min(_maxEntriesPerPage, count - first));
  for (size_t i = 0; i < entries.size(); ++i) entries[i]->Initialize(history[first + i]);

  SetShown(_emptyMessage, history.empty());
  SetShown(_previousPageButton, page > 0);
  SetShown(_nextPageButton, first + _maxEntriesPerPage < count);
  SetShown(_pageCounter, !history.empty());
  int pages = (count + _maxEntriesPerPage - 1) / _maxEntriesPerPage;
  _pageCounter->Text = fmt::format("{} / {}", page + 1, pages);
}

void PetGachaHistoryEntryUiHandler::Initialize(const PetsGachaHistoryEntryState& entry) {
  _result->Text = DescriptionUtils::UseRarityColor(entry.Result->Name(), entry.Result->Rarity());
  auto date = entry.Date + (GameClock.LocalNow() - TimeUtils::UtcNow());
  auto twoDigits = [](int number) { return fmt::format("{:02}", number); };
  _date->Text = _dateFormat.Text({{"day", twoDigits(date.Day())},
                                  {"month", twoDigits(date.Month())},
                                  {"year", std::to_string(date.Year())},
                                  {"time", twoDigits(date.Hour()) + ":" + twoDigits(date.Minute())}});
}

}  // namespace game
