#pragma once

#include "engine/text/localized_text.h"
#include "game/core/engine_types.h"

namespace game {

class CorruptionLevelSelectorUiHandler;
class LuiButton;
class LuiResourceCostDisplayer;
class SchoolStabilizationUiHandler;
class TicketedMode;

// Where a run begins that costs a ticket. One more ticket can be had for an ad.
class TicketedStartUiHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, _levelSelector, _startButton, _extraTicketButton, _earnExtraTicketText)
  OPERATIONS(engine::Component, OnStartRun, OnGetExtraTicket)

  virtual void OnStartRun() = 0;
  void OnGetExtraTicket();
  void SelectDefaultButton();

  void OnEnabled() override;
  void OnDisabled() override;

 protected:
  Ref<CorruptionLevelSelectorUiHandler> _levelSelector;
  Ref<LuiButton> _startButton;

  virtual TicketedMode& Mode() const = 0;
  virtual const char* ExtraTicketPlacement() const = 0;
  void OfferLevels(int minimum);  // up to the deepest that was won
  void RefreshStartButton();
  virtual void ShowPrice();  // on the start button
  virtual bool CanPayMore() const { return true; }

 private:
  Ref<LuiButton> _extraTicketButton;
  engine::LocalizedText _earnExtraTicketText;

  void RefreshExtraTicketButton();
  void FollowAds();
};

// One whose first school can be chosen.
class StabilizedStartUiHandler : public TicketedStartUiHandler {
 public:
  AUTHORED(TicketedStartUiHandler, _schoolStabilization, _stabilizerCost)

  void OnCreated() override;

 protected:
  Ref<SchoolStabilizationUiHandler> _schoolStabilization;

  bool CanPayMore() const override;

 private:
  Ref<LuiResourceCostDisplayer> _stabilizerCost;

  void OnStabilizationUpdated();
};

}  // namespace game
