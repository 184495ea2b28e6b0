#pragma once

#include "engine/component.h"
#include "game/core/engine_types.h"
#include "game/fighters/attributes.h"

namespace game {

class CurrencyLootDropHandler;
class FighterEntity;

// A crate or an urn: it breaks like an enemy, and doesn't mind.
class DestructibleEntity : public engine::Component {
 public:
  AUTHORED(engine::Component, InitialAttributes, Id)

  Ref<Attributes> InitialAttributes;
  int Id = 0;  // that its room knows it by
  Ref<FighterEntity> Fighter;
  Ref<game::CurrencyLootDropHandler> CurrencyLootDropHandler;

  void InitializeDestructibleEntity();

  void OnCreated() override;
};

}  // namespace game
