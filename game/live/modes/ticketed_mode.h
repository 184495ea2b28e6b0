#pragma once

#include <string>

#include "engine/event.h"
#include "game/core/engine_types.h"

namespace game {

class IStackableItemController;
class InventoryItemTrackerConfig;

// A way to play that is entered with tickets. Each day of the game brings the same number of them, and what
// is left of the day before goes. One more can be had each day.
class TicketedMode : public engine::Object {
 public:
  void ResetEntryTicketsIfNecessary() const;
  const IStackableItemController& GetEntryTickets() const;  // those of today
  bool HasEntryTicket() const;

  bool CanEarnExtraTicket() const;
  void EarnExtraEntry() const;

 protected:
  struct TicketRules {
    Ref<InventoryItemTrackerConfig> Ticket, ExtraTicketGranted;
    int EntriesPerDay = 0;
    std::string ExtraTicketOrigin;  // for analytics
  };
  TicketRules Tickets;
};

}  // namespace game
