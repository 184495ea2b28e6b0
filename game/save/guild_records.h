#pragma once

#include "game/save/bytes.h"

// What the player bought in the upgrade trees, and how the guild's characters stand.

namespace game {

struct SerializableTechTreeState {
  std::vector<std::string> PurchasedUpgrades;
  SAVED(PurchasedUpgrades)
};

// The purchases of every school's tree in one.
struct SerializableAffixesState {
  SerializableTechTreeState TechTree;
  SAVED(TechTree)

  static SerializableAffixesState Merge(std::span<const SerializableTechTreeState> trees);
};

struct SerializableSkillTreeProgressionState {
  std::vector<std::string> PurchasedUpgrades;
  SAVED(PurchasedUpgrades)
};

struct SerializableCharacterState {
  // Gear instances by gear slot; empty slots are left out.
  engine::OrderedMap<std::string, std::string> CurrentGear;
  std::vector<std::string> CurrentBattlePets;  // an empty slot is an empty text
  int32_t StarLevel = 0;
  SAVED(CurrentGear, CurrentBattlePets, StarLevel)
};

struct SerializableGuildState {
  std::string CurrentlyEquippedCharacter;
  engine::OrderedMap<std::string, SerializableCharacterState> Characters;
  SAVED(CurrentlyEquippedCharacter, Characters)
};

}  // namespace game
