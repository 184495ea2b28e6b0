#pragma once

#include <vector>

#include "engine/component.h"
#include "engine/layers.h"
#include "game/combat/floating_text_types.h"
#include "game/combat/target_selection.h"

namespace game {

// What is to be built with the floors. Until then the slot is empty, and every reader tests for that.
class FloorGenerator;

// Where somebody or something may come to stand.
struct ArrivalLayerToMask {
  AUTHORED(engine::None, ArrivalLayer, CheckRequiredLayers, RequiredLayers, CheckUnauthorizedLayers,
           UnauthorizedLayers)
  ArrivalLayers ArrivalLayer = ArrivalLayers::FloorNoHolesNoWall;
  bool CheckRequiredLayers = false;
  std::vector<std::string> RequiredLayers;  // one of them has to be there
  bool CheckUnauthorizedLayers = false;
  std::vector<std::string> UnauthorizedLayers;
};

// The floor that is played on.
class FloorManager : public engine::Component {
 public:
  AUTHORED(engine::Component)

  struct ArrivalRule {
    bool ChecksRequired = false, ChecksUnauthorized = false;
    engine::LayerMask Required, Unauthorized;
  };
  const ArrivalRule* GetArrivalLayerToMask(ArrivalLayers arrivalLayers);  // null, and a line in the log

  engine::SceneObject* FloatingTextsParent(FloatingTextSize size) const;
  const Ref<engine::SceneObject>& LootableEntitiesParent() const { return _lootableEntitiesParent; }

 private:
  Ref<engine::SceneObject> _lootableEntitiesParent;
};

}  // namespace game
