#pragma once

#include <memory>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "engine/event.h"
#include "engine/ordered_map.h"
#include "game/fighters/attribute_bonuses.h"
#include "game/pets_and_trees/battle_pet_controller.h"
#include "game/progression/rewards.h"

namespace game {

class PetSkinConfig;
struct SerializablePetsState;

// A place in the team. Its level stays, whoever sits in it.
class BattlePetSlotController : public engine::Object, public IDescribableItem {
 public:
  int SlotIndex = 0, CurrentLevel = 0;

  virtual int MaxLevel() const = 0;
  virtual Ref<BattlePetController> EquippedBattlePet() const = 0;  // of the current character; may be empty
  virtual std::pair<AttributeTypeBaseEnum, float> GetCurrentLevelAttributeBonus() const = 0;
  virtual std::vector<ResourcesCostConfig> GetCostForNextLevel() const = 0;
  virtual bool CanLevelUp() const = 0;
  virtual void LevelUp() = 0;
  virtual void MaxLevelUp() = 0;
  virtual void RefundUpgrades() = 0;
};

// All pets, the places of the team, and the pet that follows the player.
class PetsController : public engine::Object {
 public:
  engine::OrderedMap<std::string, std::shared_ptr<BattlePetController>> BattlePets;  // locked ones, too
  std::vector<std::shared_ptr<BattlePetSlotController>> BattlePetSlots;
  Ref<PetSkinConfig> CurrentPetSkin;  // there may be none
  engine::SafeAction<PetsController&> OnPetSystemUpdated;

  virtual int MaxAmountOfPetsInTeam() const = 0;
  virtual std::vector<Ref<BattlePetSlotController>> CurrentlyFilledBattlePetSlots() const = 0;
  virtual std::vector<Ref<BattlePetController>> GetUnlockedBattlePets() const = 0;
  virtual AttributeBonuses GetBattlePetsAttributeBonuses() const = 0;

  virtual bool IsPetSkinUnlocked(const PetSkinConfig& skin) const = 0;
  virtual std::vector<Ref<PetSkinConfig>> GetUnlockedPetSkins() const = 0;
  virtual void EquipPetSkin(const Ref<PetSkinConfig>& skin, std::optional<Vec2> distanceFromPlayer = {}) = 0;

  virtual SerializablePetsState ToSerializable() const = 0;
};

}  // namespace game
