#pragma once

#include <algorithm>

#include "engine/component.h"
#include "engine/event.h"
#include "game/combat/skills/skill_context.h"
#include "game/core/engine_types.h"
#include "game/player/player_sequence_handler.h"

namespace game {

class FighterEntity;
class PlayerLootHandler;

// The player's character.
class PlayerEntity : public engine::Component {
 public:
  AUTHORED(engine::Component)

  const Ref<FighterEntity>& Fighter() const { return _fighter; }
  const Ref<PlayerLootHandler>& Loot() const { return _loot; }

  std::shared_ptr<PlayerSequenceHandler> Sequence;  // what the player fights with
  SkillContextPtr CharacterSkill;                   // there may be none
  engine::SafeAction<> OnCharacterSkillEquipped;
  float CharacterSkillCurrentCooldown = 0;  // seconds until it can be used again
  void ReduceCharacterSkillCurrentCooldown(float seconds) {
    CharacterSkillCurrentCooldown = std::max(0.0f, CharacterSkillCurrentCooldown - seconds);
  }

  void OnCreated() override;

 private:
  Ref<FighterEntity> _fighter;
  Ref<PlayerLootHandler> _loot;
};

}  // namespace game
