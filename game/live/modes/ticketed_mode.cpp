#include "game/live/modes/ticketed_mode.h"

#include "game/app/saves/save_manager.h"
#include "game/core/managers.h"
#include "game/core/time/time_utils.h"
#include "game/progression/item_kinds.h"
#include "game/progression/progression_manager.h"

namespace game {

namespace {
InventoryController& Inventory() { return *Managers::Progression->Inventory; }

// Trackers remember when their amount last changed.
bool HasChangedToday(const InventoryItemTrackerConfig& tracker) {
  const auto* owned = dynamic_cast<InventoryItemTrackerController*>(Inventory().Find(tracker.Id()));
  return owned && !TimeUtils::WasBeforeDailyReset(owned->ObtainingTime());
}
}  // namespace

// Before each change of their amount, too: it would pass for that of today.
void TicketedMode::ResetEntryTicketsIfNecessary() const {
  if (!HasChangedToday(*Tickets.Ticket))
    Inventory().SetItemAmount(Tickets.Ticket->Id(), Tickets.EntriesPerDay, false);
}

const IStackableItemController& TicketedMode::GetEntryTickets() const {
  ResetEntryTicketsIfNecessary();
  return *Inventory().Find(Tickets.Ticket->Id());
}

bool TicketedMode::HasEntryTicket() const { return GetEntryTickets().Amount() > 0; }

bool TicketedMode::CanEarnExtraTicket() const { return !HasChangedToday(*Tickets.ExtraTicketGranted); }

void TicketedMode::EarnExtraEntry() const {
  if (!CanEarnExtraTicket()) return;
  ResetEntryTicketsIfNecessary();
  Inventory().UpdateItemAmount(Tickets.ExtraTicketGranted->Id(), 1, false);  // first: a ticket is an event
  Managers::Progression->ClaimReward(Tickets.Ticket, 1, true, Tickets.ExtraTicketOrigin);
  SaveCurrentProgression();
}

}  // namespace game
