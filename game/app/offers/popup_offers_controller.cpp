#include "game/app/offers/popup_offers_controller.h"

#include <algorithm>
#include <optional>

#include "engine/clock.h"
#include "engine/errors.h"
#include "engine/template.h"
#include "game/app/offers/offer_popups.h"
#include "game/app/shop/cash_shop_item_controller.h"
#include "game/app/shop/cash_shop_manager.h"
#include "game/core/chance/deterministic_random.h"
#include "game/core/managers.h"
#include "game/progression/unlockable_mechanic_config.h"
#include "game/save/cash_shop_records.h"
#include "game/ui/framework/global_ui_manager.h"
#include "game/ui/framework/lui_popup.h"

namespace game {

using namespace engine;

REGISTER_TYPE(PopupOfferCategoryConfig);

namespace {
double HoursSince(DateTime time) { return (GameClock.LocalNow() - time).TotalHours(); }

// Whoever has paid more before is offered more.
int TierBySpending() {
  auto highest = Managers::CashShop->GetHighestPurchase();
  auto hasPaidFor = [highest](size_t refill) {
    auto& shop = *Managers::CashShop;
    auto product = shop.GetStoreProduct(*shop.GetItemController(shop.CrystalOffers().at(refill)));
    return product && highest >= product->LocalizedPrice;
  };
  if (hasPaidFor(4)) return 2;
  if (hasPaidFor(3)) return RandomRange(1, 3);
  if (hasPaidFor(2)) return 1;
  if (hasPaidFor(1)) return RandomRange(0, 2);
  return 0;
}
}  // namespace

void PopupOfferCategoryConfig::FindMistakes(const FunctionRef<const std::string&>& tell) const {
  if (Offers.empty()) tell("Offers is empty");
  for (const auto& offer : Offers)
    if (!offer.FirstOptionConfig || !offer.SecondOptionConfig) tell("an offer lacks one of its two goods");
  if (!PopupReference.HasKey())
    tell("PopupReference is missing");
  else if (!PopupReference->FindInChildren<LimitedDualOfferPopup>())
    tell("PopupReference has no LimitedDualOfferPopup");
}

PopupOfferCategoryController::PopupOfferCategoryController(Ref<PopupOfferCategoryConfig> config,
                                                           const SerializablePopupOfferCategoryState* saved)
    : Config(std::move(config)),
      LastOfferDate(std::min(DateTime::Clamped(saved ? saved->LastOfferDate : 0), GameClock.LocalNow())) {}

SerializablePopupOfferCategoryState PopupOfferCategoryController::ToSerializable() const {
  return {.LastOfferDate = LastOfferDate.Ticks()};
}

DateTime PopupOfferCategoryController::LastPurchaseDate() const {
  DateTime latest;
  for (const auto& offer : Config->Offers)
    for (const auto& item : {offer.FirstOptionConfig, offer.SecondOptionConfig})
      latest = std::max(latest, Managers::CashShop->GetItemController(item)->LastPurchaseDate);
  return latest;
}

const PopupOfferConfig& PopupOfferCategoryController::GetConfigForProgress(int tier) const {
  const auto& offers = Config->Offers;
  return tier >= 0 && tier < std::ssize(offers) ? offers[static_cast<size_t>(tier)] : offers.back();
}

void PopupOfferCategoryController::DisplayPopup(int tier, bool updateLastOfferDate, bool usePopupQueue) {
  if (updateLastOfferDate) LastOfferDate = GameClock.LocalNow();
  if (!usePopupQueue) {
    OpenPopup(tier);
    return;
  }
  Managers::GlobalUi->OfferInThisScene([category = Ref(this), tier] {
    if (category) category->OpenPopup(tier);  // else another save was loaded
  });
}

Ref<SceneObject> PopupOfferCategoryController::OpenPopup(int tier) {
  auto& popup = Managers::GlobalUi->InstantiatePopup(Config->PopupReference);
  popup.GetInChildren<LimitedDualOfferPopup>().Initialize(*this, GetConfigForProgress(tier));
  return &popup;
}

PopupOffersController::PopupOffersController(const PopupOffersConfig& config,
                                             const SerializablePopupOffersState* saved)
    : Config(config), LatestOfferProgress(saved ? saved->LatestOfferProgress : 0) {
  for (const auto& category : Config.CategoriesConfig)
    _categories.push_back(std::make_unique<PopupOfferCategoryController>(
        category, saved ? saved->Categories.Find(category->Id()) : nullptr));
}

SerializablePopupOffersState PopupOffersController::ToSerializable() const {
  SerializablePopupOffersState state{.LatestOfferProgress = LatestOfferProgress, .Categories = {}};
  for (const auto& category : _categories)
    state.Categories.Set(category->Config->Id(), category->ToSerializable());
  return state;
}

PopupOfferCategoryController& PopupOffersController::CategoryOf(
    const PopupOfferCategoryConfig& config) const {
  auto found = std::ranges::find(_categories, config.Id(), [](auto& each) { return each->Config->Id(); });
  if (found == _categories.end()) throw ArgumentInvalid("no offers are known of '" + config.Id() + "'");
  return **found;
}

PopupOfferCategoryController& PopupOffersController::LatestOffered() const {
  return **std::ranges::max_element(_categories, {}, [](auto& each) { return each->LastOfferDate; });
}

bool PopupOffersController::CanDisplayOffer(const PopupOfferCategoryConfig& config) const {
  const auto& category = CategoryOf(config);
  return Managers::CashShop->CanMakePurchases() && Config.PopupOffersUmc->IsUnlocked() &&
         HoursSince(category.LastOfferDate) > Config.HoursCooldownForSameOffer &&
         HoursSince(category.LastPurchaseDate()) > Config.HoursCooldownAfterPurchase &&
         HoursSince(LatestOffered().LastOfferDate) > Config.HoursBetweenTwoOffers;
}

void PopupOffersController::DisplayOffer(const PopupOfferCategoryConfig& config) {
  auto& category = CategoryOf(config);
  LatestOfferProgress = TierBySpending();
  category.DisplayPopup(LatestOfferProgress, true, true);
  ShowOfferInHub(category);
}

PopupOfferCategoryController* PopupOffersController::GetActiveOfferCategory() const {
  if (_categories.empty()) return nullptr;
  auto& latest = LatestOffered();
  bool isActive = HoursSince(latest.LastOfferDate) < Config.HoursOfOfferAvailability &&
                  latest.LastOfferDate > latest.LastPurchaseDate();
  return isActive ? &latest : nullptr;
}

Duration PopupOffersController::RemainingTime(const PopupOfferCategoryController& category) const {
  auto elapsed = std::max(GameClock.LocalNow() - category.LastOfferDate, Duration());  // clocks are set back
  return Duration::OfHours(Config.HoursOfOfferAvailability) - elapsed;
}

}  // namespace game
