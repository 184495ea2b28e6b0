#pragma once

#include "engine/event.h"
#include "game/core/engine_types.h"

namespace game {

class EventModeConfig;
class InventoryItemResourceConfig;
struct SerializableEventModeState;

// A run that can be played for some days only.
class EventModeController : public engine::Object {
 public:
  virtual bool IsActive() const = 0;
  virtual Ref<EventModeConfig> Config() const = 0;  // none when no event is near
  virtual Ref<InventoryItemResourceConfig> EventCurrency() const = 0;
  virtual SerializableEventModeState ToSerializable() const = 0;
};

}  // namespace game
