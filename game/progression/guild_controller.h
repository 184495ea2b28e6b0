#pragma once

#include <string>

#include "game/progression/character_progression_controller.h"

namespace game {

struct SerializableGuildState;

// The characters that the player can be.
class GuildController : public engine::Object {
 public:
  engine::OrderedMap<std::string, CharacterPtr> Characters;  // by the id of their config

  // A run can be played by one that isn't among these.
  virtual CharacterPtr CurrentCharacter() const = 0;
  virtual void EquipCharacter(const CharacterPtr& character, bool isTemporary) = 0;
  virtual void RestoreCharacter() = 0;  // the player's own choice, after a temporary one

  virtual bool CanStarUpCurrentCharacter() const = 0;
  virtual int GetEstimatedCurrentCharacterPower() const = 0;

  virtual SerializableGuildState ToSerializable() const = 0;
};

}  // namespace game
