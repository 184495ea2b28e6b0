#pragma once

#include "game/pets_and_trees/battle_pet_controller.h"

namespace game {

// A battle pet at one of its star levels, which decides the numbers in its description. It works for the
// player.
class BattlePetContext : public ICombatEffectsApplierContext {
 public:
  BattlePetContext(Ref<BattlePetController> applier, int scalingLevel);

  Ref<FighterEntity> Caster() const override;
  const FighterIdentity& CasterIdentity() const override { return _casterIdentity; }
  CombatEffectsApplierType ApplierType() const override { return CombatEffectsApplierType::BattlePet; }
  Ref<ICombatEffectsApplier> Applier() const override { return _applier; }
  int ScalingLevel() const override { return _scalingLevel; }

  std::string GetDescription(Ref<FighterEntity>) const override { return Description(); }
  Ref<engine::Sprite> Icon() const override { return _applier->Icon(); }
  std::string AnalyticsName() const override { return _applier->AnalyticsName(); }
  std::string Description() const override { return _applier->GetDescription(nullptr); }
  RarityBaseEnum Rarity() const override { return _applier->Rarity(); }
  std::string Name() const override { return _applier->Name(); }

 private:
  Ref<BattlePetController> _applier;
  int _scalingLevel;
  FighterIdentity _casterIdentity;
};

}  // namespace game
