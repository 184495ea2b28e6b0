#include "game/hub/start_run/ticketed_start.h"

#include <algorithm>

#include "engine/template.h"
#include "game/app/ads_manager.h"
#include "game/core/managers.h"
#include "game/core/texts/localization_manager.h"
#include "game/hub/start_run/school_stabilization_ui_handler.h"
#include "game/live/modes/ticketed_mode.h"
#include "game/progression/inventory_controller.h"
#include "game/progression/progression_manager.h"
#include "game/ui/framework/global_ui_manager.h"
#include "game/ui/items/level_widgets.h"
#include "game/ui/widgets/lui_button.h"
#include "game/ui/widgets/lui_resource_cost_displayer.h"
#include "game/ui/widgets/ui_utils.h"

namespace game {

using namespace engine;

void TicketedStartUiHandler::OnEnabled() {
  RefreshStartButton();
  RefreshExtraTicketButton();
  SelectDefaultButton();
  Managers::Ads->OnAvailabilityUpdated += {this, &TicketedStartUiHandler::FollowAds};
  Managers::GlobalUi->RegisterSelectDefaultButtonOverride(
      *this, {this, &TicketedStartUiHandler::SelectDefaultButton});
}

void TicketedStartUiHandler::OnDisabled() {
  Managers::Ads->OnAvailabilityUpdated -= {this, &TicketedStartUiHandler::FollowAds};
  Managers::GlobalUi->UnregisterSelectDefaultButtonOverride(
      {this, &TicketedStartUiHandler::SelectDefaultButton});
}

void TicketedStartUiHandler::SelectDefaultButton() { _startButton->Button()->Select(); }

void TicketedStartUiHandler::OfferLevels(int minimum) {
  int best = Managers::Progression->MaxAscensionBeaten();
  _levelSelector->Initialize(std::max({0, minimum, best}), minimum, best);
}

void TicketedStartUiHandler::RefreshStartButton() {
  ShowPrice();
  _startButton->SetUsable(CanPayMore());
}

void TicketedStartUiHandler::ShowPrice() {
  _startButton->InitializeContentWithTextAndCurrency(TextOf(BasicCallToActions::Start),
                                                     Mode().GetEntryTickets().Id(), 1, true, false);
}

// One more ticket.

void TicketedStartUiHandler::RefreshExtraTicketButton() {
  bool isOffered = Managers::Ads->CanAccessAdButton() && Mode().CanEarnExtraTicket();
  UiUtils::SetShown(_extraTicketButton, isOffered);
  if (isOffered) _extraTicketButton->InitializeWatchAdsButton(_earnExtraTicketText.Text(), true);
}

// Until the next one is there the button stays in its place: else the focus would go to what begins the run.
void TicketedStartUiHandler::FollowAds() {
  bool isThere = Managers::Ads->CanAccessAdButton();
  if (isThere) RefreshExtraTicketButton();
  _extraTicketButton->SetUsable(isThere);
}

void TicketedStartUiHandler::OnGetExtraTicket() {
  Managers::Ads->ShowRewardedAd(ExtraTicketPlacement(), [mode = Ref(&Mode()), self = Ref(this)] {
    if (mode) mode->EarnExtraEntry();
    if (!self) return;
    self->RefreshExtraTicketButton();
    self->RefreshStartButton();
  });
}

// The first school.

void StabilizedStartUiHandler::OnCreated() {
  _schoolStabilization->OnStabilizationUpdated += {this, &StabilizedStartUiHandler::OnStabilizationUpdated};
  _stabilizerCost->Initialize(_schoolStabilization->StabilizerCurrency(), 1);
}

void StabilizedStartUiHandler::OnStabilizationUpdated() {
  UiUtils::SetShown(_stabilizerCost, _schoolStabilization->HasStabilized());
  RefreshStartButton();
}

bool StabilizedStartUiHandler::CanPayMore() const {
  return !_schoolStabilization->HasStabilized() || Managers::Progression->Inventory->HasEnoughCurrency(
                                                       _schoolStabilization->StabilizerCurrency()->Id(), 1);
}

}  // namespace game
