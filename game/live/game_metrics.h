#pragma once

#include <memory>
#include <string>
#include <vector>

#include "game/core/engine_types.h"
#include "game/live/game_metrics_manager.h"

// What is told of each kind of progress. Nobody keeps it after the call.

namespace game {

class AffixContext;
class BattlePetController;
class BattlePetSlotController;
class EnemyArchetype;
class EnemyConfig;
class GearCapsuleConfig;
class IInventoryItemController;
class InventoryItemCutsceneUnlockerConfig;
class InventoryItemGearController;
class RunBlueprintConfig;
class SkillContext;
enum class InventoryType;
enum class PeriodType;
enum class RarityBaseEnum;
enum class School;

struct AGameMetricSpecifications {
  explicit AGameMetricSpecifications(int progressValue = 1) : ProgressValue(progressValue) {}
  virtual ~AGameMetricSpecifications() = default;
  const int ProgressValue;  // how much it counts
};

// The kind alone tells everything.
struct UsedCharacterSkillGameMetricSpecifications : AGameMetricSpecifications {};
struct ReviveGameMetricSpecifications : AGameMetricSpecifications {};
struct EquippedPassivesGameMetricSpecifications : AGameMetricSpecifications {};
struct EquippedBiElemGameMetricSpecifications : AGameMetricSpecifications {};
struct UseAlchemistGameMetricSpecifications : AGameMetricSpecifications {};
struct ReforgeGearGameMetricSpecifications : AGameMetricSpecifications {};
struct RerollGearSubstatGameMetricSpecifications : AGameMetricSpecifications {};
struct ClaimedIdleRewardsGameMetricSpecifications : AGameMetricSpecifications {};
struct UsedIdleRewardsBoostGameMetricSpecifications : AGameMetricSpecifications {};
struct WatchedAdGameMetricSpecifications : AGameMetricSpecifications {};

// How many, or up to which level.
struct CountedGameMetricSpecifications : AGameMetricSpecifications {
  explicit CountedGameMetricSpecifications(int progressValue) : AGameMetricSpecifications(progressValue) {}
};
struct ClearedFightRoomNumberGameMetricSpecifications : CountedGameMetricSpecifications {  // in this run
  using CountedGameMetricSpecifications::CountedGameMetricSpecifications;
};
struct RunWithGearsGameMetricSpecifications : CountedGameMetricSpecifications {
  using CountedGameMetricSpecifications::CountedGameMetricSpecifications;
};
struct PetOpenCapsuleGameMetricSpecifications : CountedGameMetricSpecifications {
  using CountedGameMetricSpecifications::CountedGameMetricSpecifications;
};
struct SalvageGearGameMetricSpecifications : CountedGameMetricSpecifications {
  using CountedGameMetricSpecifications::CountedGameMetricSpecifications;
};
struct LevelUpGearGameMetricSpecifications : CountedGameMetricSpecifications {  // levels gained
  using CountedGameMetricSpecifications::CountedGameMetricSpecifications;
};
struct MaxGearLevelUpMetricSpecifications : CountedGameMetricSpecifications {  // the level reached
  using CountedGameMetricSpecifications::CountedGameMetricSpecifications;
};
struct BattlePetSlotLevelUpGameMetricSpecifications : CountedGameMetricSpecifications {  // the level reached
  using CountedGameMetricSpecifications::CountedGameMetricSpecifications;
};

struct RunFinishedGameMetricSpecifications : AGameMetricSpecifications {
  RunFinishedGameMetricSpecifications(bool isVictory, int reachedAreaIndex, int reachedRoomIndex,
                                      float runTimer, Ref<RunBlueprintConfig> runBlueprint)
      : IsVictory(isVictory),
        ReachedAreaIndex(reachedAreaIndex),
        ReachedRoomIndex(reachedRoomIndex),
        RunTimer(runTimer),
        RunBlueprint(runBlueprint) {}
  const bool IsVictory;
  const int ReachedAreaIndex, ReachedRoomIndex;
  const float RunTimer;  // seconds
  const Ref<RunBlueprintConfig> RunBlueprint;
};

struct ReachedAreaGameMetricSpecifications : AGameMetricSpecifications {
  explicit ReachedAreaGameMetricSpecifications(int areaIndex) : AreaIndex(areaIndex) {}
  const int AreaIndex;
};

struct EnemyKilledGameMetricSpecifications : AGameMetricSpecifications {
  // Without an archetype it is the config's own.
  explicit EnemyKilledGameMetricSpecifications(Ref<game::EnemyConfig> config,
                                               Ref<game::EnemyArchetype> archetype = {});
  const Ref<game::EnemyConfig> EnemyConfig;
  const Ref<game::EnemyArchetype> EnemyArchetype;
};

struct SpentResourceMetricSpecifications : AGameMetricSpecifications {
  SpentResourceMetricSpecifications(const IInventoryItemController& resource, int amount)
      : AGameMetricSpecifications(amount), Resource(resource) {}
  const IInventoryItemController& Resource;
};

struct ObtainedResourceMetricSpecifications : AGameMetricSpecifications {
  ObtainedResourceMetricSpecifications(const IInventoryItemController& resource,
                                       game::InventoryType inventoryType, int amount)
      : AGameMetricSpecifications(amount), Resource(resource), InventoryType(inventoryType) {}
  const IInventoryItemController& Resource;
  const game::InventoryType InventoryType;
};

struct EquippedAffixGameMetricSpecifications : AGameMetricSpecifications {
  explicit EquippedAffixGameMetricSpecifications(const AffixContext& affix) : EquippedAffix(affix) {}
  const AffixContext& EquippedAffix;
};

struct EquippedSkillGameMetricSpecifications : AGameMetricSpecifications {
  explicit EquippedSkillGameMetricSpecifications(const SkillContext& skill) : EquippedSkill(skill) {}
  const SkillContext& EquippedSkill;
};

struct UsedAttributePillarGameMetricSpecifications : AGameMetricSpecifications {
  explicit UsedAttributePillarGameMetricSpecifications(School school) : SelectedSchool(school) {}
  const School SelectedSchool;
};

struct CharacterStarUpGameMetricSpecifications : AGameMetricSpecifications {
  CharacterStarUpGameMetricSpecifications(std::string characterId, int starLevel)
      : AGameMetricSpecifications(starLevel), CharacterId(std::move(characterId)) {}
  const std::string CharacterId;
};

struct OpenCapsuleMetricSpecifications : AGameMetricSpecifications {
  OpenCapsuleMetricSpecifications(Ref<GearCapsuleConfig> capsule, int amount)
      : AGameMetricSpecifications(amount), CapsuleConfig(capsule) {}
  const Ref<GearCapsuleConfig> CapsuleConfig;
};

struct PetStarUpGameMetricSpecifications : AGameMetricSpecifications {
  PetStarUpGameMetricSpecifications(const BattlePetController& pet, int starLevel)
      : AGameMetricSpecifications(starLevel), Pet(pet) {}
  const BattlePetController& Pet;
};

// What the current character wears now.
struct UpdatedGearMetricSpecifications : AGameMetricSpecifications {
  using Gears = std::vector<std::shared_ptr<InventoryItemGearController>>;
  explicit UpdatedGearMetricSpecifications(Gears currentGear) : CurrentGear(std::move(currentGear)) {}
  const Gears CurrentGear;
};

// The places of its team that hold a pet.
struct UpdatedBattlePetsMetricSpecifications : AGameMetricSpecifications {
  using Slots = std::vector<Ref<BattlePetSlotController>>;
  explicit UpdatedBattlePetsMetricSpecifications(Slots currentPetSlots)
      : CurrentPetSlots(std::move(currentPetSlots)) {}
  const Slots CurrentPetSlots;
};

struct WatchedNpcDialogCutsceneGameMetricSpecifications : AGameMetricSpecifications {
  explicit WatchedNpcDialogCutsceneGameMetricSpecifications(Ref<InventoryItemCutsceneUnlockerConfig> config)
      : Config(config) {}
  const Ref<InventoryItemCutsceneUnlockerConfig> Config;
};

struct SimultaneousGearsEquippedMetricSpecifications : AGameMetricSpecifications {
  SimultaneousGearsEquippedMetricSpecifications(int progressValue, std::vector<RarityBaseEnum> gearRarities)
      : AGameMetricSpecifications(progressValue), GearRarities(std::move(gearRarities)) {}
  const std::vector<RarityBaseEnum> GearRarities;
};

struct CompletePeriodicMissionGameMetricSpecifications : AGameMetricSpecifications {
  CompletePeriodicMissionGameMetricSpecifications(int progressValue, game::PeriodType periodType)
      : AGameMetricSpecifications(progressValue), PeriodType(periodType) {}
  game::PeriodType PeriodType;
};

}  // namespace game
