#include "engine/template.h"
#include "game/combat/effects/value_scaling.h"

namespace game {

// Numbers that a description shows and no effect holds.
class DescriptionTokenField : public engine::Component {
 public:
  AUTHORED(engine::Component, scalingInt, ScalingFloat)
  SelectableScalingInt scalingInt;
  SelectableScalingFloat ScalingFloat;
};
REGISTER_TYPE(DescriptionTokenField);

}  // namespace game
