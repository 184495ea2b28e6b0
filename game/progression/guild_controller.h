#pragma once

#include <string>
#include <vector>

#include "engine/assets.h"
#include "game/progression/character_progression_controller.h"
#include "game/progression/item_kinds.h"

namespace game {

struct SerializableGuildState;

// One price for each star, the same for all characters.
class CharacterStarUpCosts {
 public:
  AUTHORED(engine::None, StarUpResource, AmountPerStar)
  Ref<InventoryItemResourceConfig> StarUpResource;
  std::vector<int> AmountPerStar;
};

class GuildConfig : public engine::Asset {
 public:
  AUTHORED(engine::Asset, DefaultCharacter, StarUpCosts)
  Ref<CharacterProgressionConfig> DefaultCharacter;
  CharacterStarUpCosts StarUpCosts;

  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override;
};

// The characters that the player can be.
class GuildController : public engine::Object {
 public:
  explicit GuildController(const SerializableGuildState* saved = nullptr);
  SerializableGuildState ToSerializable() const;
  void Dispose() { _currentCharacter->UnequipCharacter(); }

  Ref<GuildConfig> Config;
  engine::OrderedMap<std::string, CharacterPtr> Characters;  // by the id of their config

  // A run can be played by one that isn't among these.
  const CharacterPtr& CurrentCharacter() const { return _currentCharacter; }
  void EquipCharacter(const CharacterPtr& character, bool isTemporary);
  void RestoreCharacter();  // the player's own choice, after a temporary one

  bool CanStarUpCurrentCharacter() const { return _currentCharacter->CanStarUp(Config->StarUpCosts); }
  int GetEstimatedCurrentCharacterPower() const;
  void DevCheatFullLevelUp();

 private:
  CharacterPtr _currentCharacter, _stashedCharacter;
};

}  // namespace game
