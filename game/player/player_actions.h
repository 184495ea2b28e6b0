#pragma once

#include "game/core/engine_types.h"

namespace game {

enum class SkillTargetingType;

// What the player's hands can have the character do. Without a direction it acts where it looks.
class IPlayerActions {
 public:
  virtual ~IPlayerActions() = default;

  virtual void MoveInDirection(Vec2 direction) = 0;
  virtual Vec2 CurrentDirection() const = 0;  // where it looks
  virtual SkillTargetingType TargetingType() const = 0;

  virtual void UseCurrentSkill(Vec2 direction) = 0;  // later, if it can't be cast now
  virtual void UseCurrentSkill(Vec2 direction, SkillTargetingType targetingType) = 0;
  virtual bool TryUseCurrentSkill(Vec2 direction) = 0;  // now or not at all
  virtual void UseCharacterSkill(Vec2 direction) = 0;
  virtual void UseBiElemSkill(Vec2 direction) = 0;
  virtual void UseInteract() = 0;
};

}  // namespace game
