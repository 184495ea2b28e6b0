#pragma once

#include "engine/assets.h"
#include "game/run/room_type.h"

namespace game {

// A room that a run can offer.
class RoomSetupConfig : public engine::Asset {
 public:
  virtual game::RoomType RoomType() const = 0;
  virtual bool HasCutsceneWithOwnMusic() const = 0;
};

}  // namespace game
