#pragma once

#include <memory>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "engine/event.h"
#include "engine/ordered_map.h"
#include "game/fighters/attribute_bonuses.h"
#include "game/pets_and_trees/battle_pet_config.h"
#include "game/pets_and_trees/battle_pet_controller.h"
#include "game/pets_and_trees/pet_banner_controller.h"
#include "game/progression/rewards.h"
#include "game/save/pet_records.h"

namespace game {

// A place in the team. Its level stays, whoever sits in it.
class BattlePetSlotController : public engine::Object, public IDescribableItem {
 public:
  BattlePetSlotController(Ref<PetsConfig> rules, int slotIndex, int level);
  SerializableBattlePetSlotState ToSerializable() const { return {CurrentLevel}; }

  const int SlotIndex;
  int CurrentLevel;

  int MaxLevel() const;
  Ref<BattlePetController> EquippedBattlePet() const;  // of the current character; may be empty
  std::pair<AttributeTypeBaseEnum, float> GetCurrentLevelAttributeBonus() const;  // needs a pet

  std::vector<ResourcesCostConfig> GetCostForNextLevel() const;
  bool CanLevelUp() const;  // needs a pet, too
  void LevelUp();
  void MaxLevelUp();
  void RefundUpgrades();
  void DevCheatMaxLevel() { CurrentLevel = MaxLevel(); }

  // Those of its pet.
  Ref<engine::Sprite> Icon() const override;
  std::string AnalyticsName() const override;
  std::string Description() const override;
  RarityBaseEnum Rarity() const override;
  std::string Name() const override;

 private:
  Ref<PetsConfig> _rules;
};

// All pets, the places of the team, and the pet that follows the player.
class PetsController : public engine::Object {
 public:
  explicit PetsController(const SerializablePetsState* saved = nullptr);
  SerializablePetsState ToSerializable() const;

  Ref<PetsConfig> Config;
  engine::OrderedMap<std::string, std::shared_ptr<BattlePetController>> BattlePets;  // locked ones, too
  std::vector<std::shared_ptr<BattlePetSlotController>> BattlePetSlots;
  Ref<PetSkinConfig> CurrentPetSkin;  // there may be none
  engine::SafeAction<PetsController&> OnPetSystemUpdated;

  int MaxAmountOfPetsInTeam() const { return Config->MaxAmountOfPetsInTeam; }
  std::vector<Ref<BattlePetSlotController>> CurrentlyFilledBattlePetSlots() const;
  std::vector<Ref<BattlePetController>> GetUnlockedBattlePets() const;
  bool CanEmptySlotBeFilled() const;  // somebody could still come along
  AttributeBonuses GetBattlePetsAttributeBonuses() const;
  void TellOfChange();  // of a pet or a place

  bool IsPetSkinUnlocked(const PetSkinConfig& skin) const { return skin.IsUnlocked(); }
  std::vector<Ref<PetSkinConfig>> GetUnlockedPetSkins() const;
  void EquipPetSkin(const Ref<PetSkinConfig>& skin, std::optional<Vec2> distanceFromPlayer = {});

  // Calling pets. What comes is the player's and saved before anybody shows it. Gives none, and takes
  // nothing, where the player can't pay.
  std::shared_ptr<PetBannerController> PermanentBanner, RotatingBanner;
  std::optional<PetPullResultState> OpenOneCapsule(bool isFreeCapsule, PetBannerController& banner);
  std::optional<PetPullResultState> OpenMultipleCapsules(int amount, PetBannerController& banner);
  bool IsFreeCapsuleDue() const;                                 // one a week, for an ad
  bool HasAvailableFreeCapsule() const;                          // now: not during a cutscene
  IStackableItemController* GetPetCapsuleKeyController() const;  // null when there never was one
  std::vector<DescriptionToken> GetGachaRulesTokens(const PetBannerController& banner) const;

  // Treats that a pet no longer needs become crumbs, which feed any of them.
  std::vector<Ref<BattlePetController>> GetPetsWithShardSurplus() const;
  int GetNeutralShardsForSurplus() const;
  void ConvertShardSurplus();

 private:
  PetPullResultState PullPets(int amount, PetBannerController& banner);
};

}  // namespace game
