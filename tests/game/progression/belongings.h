#pragma once

#include <functional>
#include <string>

#include "game/core/managers.h"
#include "game/core/time/time_utils.h"
#include "game/progression/inventory_controller.h"
#include "game/progression/item_kinds.h"
#include "game/progression/progression_manager.h"
#include "game/save/full_save.h"

// What the player of the running game owns.
namespace game {

inline InventoryController& Inventory() { return *Managers::Progression->Inventory; }
inline void Give(const std::string& item, int amount = 1) {
  Inventory().UpdateItemAmount(item, amount, false);
}
inline void Watch(const std::string& scene) {  // it has been told
  Inventory().SetCutsceneAsWatched(
      *engine::Assets::Current().Load<InventoryItemCutsceneUnlockerConfig>(scene));
}
inline int Has(const std::string& item) { return Inventory().AmountOf(item); }

// As when the game is left and begun again, maybe with a save that was changed meanwhile.
inline void Restart(const std::function<void(SerializableFullSaveState&)>& change = {}) {
  SerializableFullSaveState save;
  Managers::Progression->StoreIn(save);
  if (change) change(save);
  TimeUtils::NoteToday();
  Managers::Progression->Initialize(save);
}

}  // namespace game
