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
class GearSetConfig;
class InventoryItemGearController;
class SkillCore;
class StatusCore;
struct SerializableCharacterState;

// A character that the player can be, with its stars and what it wears.
class CharacterProgressionController : public engine::Object {
 public:
  using GearPtr = std::shared_ptr<InventoryItemGearController>;

  Ref<CharacterProgressionConfig> Config;
  int CurrentStarLevel = 0;
  engine::OrderedMap<std::string, GearPtr> GearState;       // by gear slot; null where nothing is worn
  std::vector<Ref<BattlePetController>> CurrentBattlePets;  // by place; empty where there is none

  // Only of the character that is played.
  Ref<CharacterInGameElements> InGameElements;
  std::vector<Ref<SkillCore>> LootableSkills;  // that runs may offer
  Ref<SkillCore> CharacterSkill;

  virtual const std::string& Id() const = 0;
  virtual bool IsUnlocked() const = 0;
  virtual const std::string& SoundBank() const = 0;
  virtual Ref<engine::SoundEvent> CriticalHitSound() const = 0;

  virtual bool CanStarUp() const = 0;
  virtual void StarUp() = 0;

  virtual std::vector<GearPtr> EquippedGears() const = 0;
  virtual bool IsGearEquipped(const GearPtr& gear) const = 0;
  virtual void EquipGear(const GearPtr& gear, bool playSound) = 0;
  virtual void UnequipGear(const GearPtr& gear) = 0;
  virtual int GetCurrentEquippedGearsOfSetAmount(const GearSetConfig& set) const = 0;
  virtual void EquipBattlePet(const Ref<BattlePetController>& pet, int index) = 0;
  virtual void UnequipBattlePet(int index) = 0;

  // What the player's attributes are built from.
  virtual AttributeBonuses GetCurrentGearMainAttributes() const = 0;                          // flat
  virtual AttributeBonuses GetCurrentGearSecondaryPolishAttributes() const = 0;               // percents
  virtual std::vector<std::pair<Ref<StatusCore>, int>> GetCurrentGearSetBonuses() const = 0;  // with levels
  virtual int CharacterSkillLevel() const = 0;
  virtual float GetCurrentCharacterSkillCooldown() const = 0;
  virtual int GetCurrentCharacterSkillCharges() const = 0;

  virtual void EquipCharacter() = 0;    // loads what playing it needs
  virtual void UnequipCharacter() = 0;  // and lets go of it
  virtual SerializableCharacterState ToSerializable() const = 0;
};
using CharacterPtr = std::shared_ptr<CharacterProgressionController>;

}  // namespace game
