#pragma once

#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "engine/event.h"
#include "engine/ordered_map.h"
#include "engine/sound/sound.h"
#include "game/core/engine_types.h"
#include "game/fighters/attribute_bonuses.h"

namespace game {

class BattlePetController;
class CharacterInGameElements;
class CharacterProgressionConfig;
class CharacterStarUpCosts;
class GearSetConfig;
class InventoryItemGearController;
class ResourcesCostConfig;
class SkillCore;
class StatusCore;
struct SerializableCharacterState;

// A character that the player can be, with its stars and what it wears. What changes here is saved with the
// next save.
class CharacterProgressionController : public engine::Object {
 public:
  using GearPtr = std::shared_ptr<InventoryItemGearController>;

  explicit CharacterProgressionController(Ref<CharacterProgressionConfig> config,
                                          const SerializableCharacterState* saved = nullptr);
  SerializableCharacterState ToSerializable() const;

  Ref<CharacterProgressionConfig> Config;
  int CurrentStarLevel = 0;
  engine::OrderedMap<std::string, GearPtr> GearState;       // by gear slot; null where nothing is worn
  std::vector<Ref<BattlePetController>> CurrentBattlePets;  // by place; empty where there is none

  // Only of the character that is played.
  Ref<CharacterInGameElements> InGameElements;
  std::vector<Ref<SkillCore>> LootableSkills;  // that runs may offer
  Ref<SkillCore> CharacterSkill;               // a template

  const std::string& Id() const;
  bool IsUnlocked() const;
  void UnlockCharacter();
  const std::string& SoundBank() const;
  Ref<engine::SoundEvent> CriticalHitSound() const;

  ResourcesCostConfig StarUpCost(const CharacterStarUpCosts& costs) const;  // below the last star
  bool CanStarUp(const CharacterStarUpCosts& costs) const;
  void StarUp(const CharacterStarUpCosts& costs);
  void DevCheatFullStarUp();

  std::vector<GearPtr> EquippedGears() const;
  bool IsGearEquipped(const GearPtr& gear) const;
  void EquipGear(const GearPtr& gear, bool playSound);
  void UnequipGear(const GearPtr& gear);
  int GetCurrentEquippedGearsOfSetAmount(const GearSetConfig& set) const;
  void EquipBattlePet(const Ref<BattlePetController>& pet, int index);
  void UnequipBattlePet(int index);

  // What the player's attributes are built from.
  AttributeBonuses GetCurrentGearMainAttributes() const;                          // flat
  AttributeBonuses GetCurrentGearSecondaryPolishAttributes() const;               // percents
  std::vector<std::pair<Ref<StatusCore>, int>> GetCurrentGearSetBonuses() const;  // with levels
  int CharacterSkillLevel() const;
  float GetCurrentCharacterSkillCooldown() const;
  int GetCurrentCharacterSkillCharges() const;

  void EquipCharacter();    // loads what playing it needs
  void UnequipCharacter();  // and lets go of it

 private:
  void TellGear();
  void TellBattlePets();
};
using CharacterPtr = std::shared_ptr<CharacterProgressionController>;

}  // namespace game
