#include "game/app/offers/popup_offer_placement.h"

#include "engine/errors.h"
#include "engine/template.h"
#include "engine/world.h"
#include "game/app/offers/popup_offers_controller.h"
#include "game/app/services/analytics_services.h"
#include "game/app/services/services.h"
#include "game/app/shop/cash_shop_manager.h"
#include "game/core/chance/random_picks.h"
#include "game/core/managers.h"
#include "game/story/cutscenes/cutscenes_manager.h"
#include "game/ui/framework/lui_views_controller.h"

namespace game {

using namespace engine;

REGISTER_TYPE(PopupOfferPlacement);

bool IPopupOfferPlacementDataProvider::IsStrict() {
  return Services::Current().RemoteConfiguration->Flag("popup_offers_strict_mode");
}

void PopupOfferPlacement::OnCreated() {
  for (auto& option : _options) {
    option.DataProvider = option.DataProviderParent->Find<IPopupOfferPlacementDataProvider>();
    if (!option.DataProvider)
      throw OperationInvalid("'" + option.DataProviderParent->Name +
                             "' can't tell whether to offer anything");
  }
}

// Not when another screen covers it, nor when the whole scene goes.
bool PopupOfferPlacement::IsClosedByPlayer() const {
  if (Owner().IsActiveSelf() || Owner().IsDestroyed() || World::Current().IsQuitting()) return false;
  const auto& view = Get<LuiView>();
  return !view.Controller || !view.Controller->IsOpen(view);
}

void PopupOfferPlacement::OnDisabled() {
  if (!Managers::CashShop->PopupOffers() || !IsClosedByPlayer()) return;
  auto& offers = *Managers::CashShop->PopupOffers();
  std::vector<Ref<PopupOfferCategoryConfig>> fitting;
  for (const auto& option : _options) {
    bool isCalledFor = option.DataProvider->CanDisplayPopupOffer();  // each is asked, and forgets
    if (isCalledFor && offers.CanDisplayOffer(*option.OfferCategory)) fitting.push_back(option.OfferCategory);
  }
  if (fitting.empty() || (Managers::Cutscenes && Managers::Cutscenes->IsCutsceneRunning())) return;
  offers.DisplayOffer(*RandomElement(fitting));
}

}  // namespace game
