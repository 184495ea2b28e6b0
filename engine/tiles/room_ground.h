#pragma once

#include "engine/component.h"
#include "engine/tiles/room_map.h"

namespace engine {

class BoxCollider;

// Hands the map of a room to all that shows it, holds feet or leads them: whatever stands on its object or
// below and has no map of its own.
class RoomGround : public Component {
 public:
  AUTHORED(Component, Map, View, AroundFloor)

  Ref<RoomMap> Map;
  Ref<BoxCollider> View;  // gets the size that a camera may look at; may be missing
  float AroundFloor = 4;  // tiles that it may look past the floor

  void OnCreated() override;
  void FindMistakes(const FunctionRef<const std::string&>& tell) const override;

 private:
  Rect FloorArea() const;  // with its holes, in its own space
};

}  // namespace engine
