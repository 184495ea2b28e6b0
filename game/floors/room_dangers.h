#pragma once

#include <vector>

#include "engine/component.h"
#include "game/combat/statuses/status_picker.h"
#include "game/core/engine_types.h"
#include "game/fighters/attributes.h"

// What a room does to those in it, by itself.

namespace game {

// A thing that acts through its statuses, and is as strong as the enemies of its room.
class RoomDanger : public engine::Component {
 public:
  AUTHORED(engine::Component, _attributes, _statuses)
  void OnStarted() override;

 private:
  Ref<Attributes> _attributes;
  std::vector<StatusPicker> _statuses;
};

// Tiles that give a status to whoever stands on them, and only so long.
class DeepWater : public engine::Component {
 public:
  AUTHORED(engine::Component, _status)
  void OnPhysicsStep() override;
  void OnDisabled() override;

 private:
  StatusPicker _status;

  void Wade(const Ref<FighterEntity>& fighter, bool isInWater) const;
};

}  // namespace game
