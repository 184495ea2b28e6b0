#pragma once

#include <string>

#include "engine/event.h"

namespace game {

// Something that the player owns.
class IInventoryItemController {
 public:
  virtual ~IInventoryItemController() = default;
  virtual const std::string& Id() const = 0;
  virtual int Amount() const = 0;
};

// All that the player owns and can have several of.
class InventoryController {
 public:
  virtual ~InventoryController() = default;

  virtual bool HasEnoughCurrency(const std::string& itemId, int amount) const = 0;
  virtual const IInventoryItemController* Find(const std::string& itemId) const = 0;  // null when not owned

  engine::SafeAction<const IInventoryItemController&, int> OnItemAmountUpdated;  // with the amount before
};

}  // namespace game
