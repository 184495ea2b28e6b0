#pragma once

#include "game/combat/effects/applier_context.h"

namespace game {

class BattlePetConfig;

// A battle pet. It also exists while the player doesn't have it.
class BattlePetController : public engine::Object, public ICombatEffectsApplier {
 public:
  virtual const Ref<BattlePetConfig>& Config() const = 0;
  virtual bool IsUnlocked() const = 0;
  virtual int CurrentStarLevel() const = 0;
  virtual int MaxStarLevel() const = 0;
  virtual bool CanStarUp() const = 0;
  virtual void StarUp() = 0;
  virtual int GetCurrentShardSurplus() const = 0;  // negative while it needs more

  virtual void ApplyPetSpecificBonus() = 0;  // to the player
  virtual void RemovePetSpecificBonus() = 0;
  virtual std::string GetShorterDescription() const = 0;
};

}  // namespace game
