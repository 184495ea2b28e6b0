#pragma once

#include "game/app/saves/save_manager.h"
#include "game/core/managers.h"

namespace game {

// Between paying and giving nothing is written: the file holds both or neither.
class WholePurchase {
 public:
  WholePurchase() {
    if (Managers::SaveManager) Managers::SaveManager->BlockSaving(SaveBlock::Purchase);
  }
  ~WholePurchase() {
    if (Managers::SaveManager) Managers::SaveManager->AllowSaving(SaveBlock::Purchase);
  }
  WholePurchase(const WholePurchase&) = delete;
};

}  // namespace game
