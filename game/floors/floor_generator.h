#pragma once

#include <memory>

#include "game/floors/room_controller.h"
#include "game/floors/single_room_config.h"
#include "game/save/run_records.h"

namespace game {

// Leads a run from room to room.
class FloorGenerator {
 public:
  virtual ~FloorGenerator() = default;
  virtual const std::shared_ptr<ARoomController>& RoomController() const = 0;  // null between two rooms
  virtual Ref<SingleRoomConfig> Room() const = 0;                              // the same
  virtual SerializableFloorState ToSerializable() const = 0;
};

}  // namespace game
