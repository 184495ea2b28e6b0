#pragma once

#include <memory>
#include <string>
#include <vector>

#include "game/combat/applier_context.h"
#include "game/combat/school.h"

namespace game {

// A status that fighters can have.
class StatusCore {
 public:
  virtual ~StatusCore() = default;

  virtual std::string Name() const = 0;  // in the player's language
  virtual std::vector<School> Schools() const = 0;
  virtual int DescriptionSpriteIndex() const = 0;  // of its icon among those that stand in texts

  // As if the player's fighter had it: for descriptions, which only read values from it.
  virtual std::shared_ptr<ICombatEffectsApplierContext> DescribedOnPlayer(int scalingLevel) const = 0;
};

}  // namespace game
