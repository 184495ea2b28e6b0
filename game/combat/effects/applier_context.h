#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "game/core/engine_types.h"
#include "game/core/tables/unique_id.h"
#include "game/core/terms/school.h"
#include "game/core/texts/describable.h"
#include "game/fighters/fighter_team.h"

namespace engine {
class SceneObject;
}

namespace game {

class FighterEntity;

enum class CombatEffectsApplierType {
  Skill = 0,
  Affix = 1,
  Status = 2,
  MerchantConsumable = 3,
  BattlePet = 4
};

// Whatever acts in combat: a skill, an affix, a status, a battle pet.
class ICombatEffectsApplier : public IUniquelyIdentifiedObject,
                              public IDescribableItem,
                              public IDescribableFighterItem {
 public:
  virtual std::vector<School> Schools() const = 0;
};

// For whom an applier works, and how far it has grown.
class ICombatEffectsApplierContext : public IDescribableItem, public IDescribableFighterItem {
 public:
  virtual Ref<FighterEntity> Caster() const = 0;
  virtual const FighterIdentity& CasterIdentity() const = 0;  // also once it is gone
  virtual CombatEffectsApplierType ApplierType() const = 0;
  virtual Ref<ICombatEffectsApplier> Applier() const = 0;  // empty once it is gone
  virtual int ScalingLevel() const = 0;

  // Whose damage attributes raise its numbers; empty when nothing is known of that.
  virtual std::vector<School> ScalingSchools() const { return {}; }
};
using ContextPtr = std::shared_ptr<ICombatEffectsApplierContext>;

class CombatEffectsApplierContext : public ICombatEffectsApplierContext {
 public:
  CombatEffectsApplierContext(Ref<FighterEntity> caster, CombatEffectsApplierType applierType,
                              int scalingLevel);

  Ref<FighterEntity> Caster() const override { return _caster; }
  const FighterIdentity& CasterIdentity() const override { return _casterIdentity; }
  CombatEffectsApplierType ApplierType() const override { return _applierType; }
  int ScalingLevel() const override { return _scalingLevel; }
  void SetScalingLevel(int level) { _scalingLevel = level; }

  std::string Name() const override;
  Ref<engine::Sprite> Icon() const override;
  std::string AnalyticsName() const override;
  std::string Description() const override { return "NOT_USED"; }
  LootChoiceKind LootChoice() const override;
  std::string GetDescription(Ref<FighterEntity> fighter) const override;

 protected:
  // Where the tokens of its description stand.
  virtual Ref<engine::SceneObject> ApplierObject() const = 0;

 private:
  Ref<FighterEntity> _caster;
  FighterIdentity _casterIdentity;
  CombatEffectsApplierType _applierType;
  int _scalingLevel;
  mutable std::vector<DescriptionToken> _descriptionTokens;  // once somebody asked
};

}  // namespace game
