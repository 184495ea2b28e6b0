#pragma once

#include <memory>
#include <string>
#include <vector>

#include "game/combat/school.h"

namespace game {

class AscensionController;
class GuildController;
class InventoryController;
class PremiumPerksController;

// All that the player has achieved, outside of a run.
class ProgressionManager {
 public:
  virtual ~ProgressionManager() = default;

  virtual int AdventurerLevel() const = 0;
  virtual std::vector<School> AvailableSchools() const = 0;  // at least one
  // Of the pet that follows, then of the current character's battle pets. Some may be blank.
  virtual std::vector<std::string> EquippedPetSoundBanks() const = 0;

  std::shared_ptr<AscensionController> Ascension;
  std::shared_ptr<GuildController> Guild;
  std::shared_ptr<InventoryController> Inventory;
  std::shared_ptr<PremiumPerksController> PremiumPerks;
};

}  // namespace game
