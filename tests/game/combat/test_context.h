#pragma once

#include "game/combat/effects/applier_context.h"
#include "game/core/terms/rarity.h"

namespace game {

// An applier without a body, for what only asks how far it has grown.
class TestContext : public CombatEffectsApplierContext {
 public:
  explicit TestContext(int level, std::vector<School> schools = {})
      : CombatEffectsApplierContext({}, CombatEffectsApplierType::Skill, level),
        _schools(std::move(schools)) {}
  Ref<ICombatEffectsApplier> Applier() const override { return {}; }
  RarityBaseEnum Rarity() const override { return RarityBaseEnum::None; }
  std::vector<School> ScalingSchools() const override { return _schools; }

 protected:
  Ref<engine::SceneObject> ApplierObject() const override { return {}; }

 private:
  std::vector<School> _schools;
};

}  // namespace game
