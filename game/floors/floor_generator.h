#pragma once

#include <memory>

#include "game/floors/room_controller.h"

namespace game {

// Leads a run from room to room.
class FloorGenerator {
 public:
  virtual ~FloorGenerator() = default;
  virtual const std::shared_ptr<ARoomController>& RoomController() const = 0;  // null between two rooms
};

}  // namespace game
