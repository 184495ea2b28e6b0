#pragma once

namespace game {

// Whose skill, affix or status it is, and how far it has grown.
class ICombatEffectsApplierContext {
 public:
  virtual ~ICombatEffectsApplierContext() = default;
  virtual int ScalingLevel() const = 0;
};

}  // namespace game
