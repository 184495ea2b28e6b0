#pragma once

#include <memory>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "engine/ordered_map.h"
#include "engine/random.h"
#include "game/core/engine_types.h"
#include "game/core/terms/run_modifier_type.h"
#include "game/core/terms/school.h"
#include "game/run/progression_loots_config.h"
#include "game/save/run_records.h"

// A run as it was made at its start, and how far it has come: areas, their sub-areas, and their rooms.

namespace game {

class AffixConfig;
class BossFightConfig;
class RoomSetupConfig;
class RunAreaCommonConfig;
class RunAreaConfig;
class RunBiomeConfig;
class RunBlueprintCommonConfig;
class RunBlueprintConfig;
class RunComponentsConfig;
class RunRandomUpgradesController;
class RunRoomGroupsConfig;
class RunSpecificConfig;
class RunSubAreaConfig;
class SkillCore;
class SubAreaConfig;
class SubBiomeConfig;

class RunRoomSetupController {
 public:
  explicit RunRoomSetupController(std::vector<Ref<RoomSetupConfig>> rewardsOptions)
      : RewardsOptions(std::move(rewardsOptions)) {}
  explicit RunRoomSetupController(const SerializableRoomSetupState& saved);
  SerializableRoomSetupState ToSerializable() const;

  std::vector<Ref<RoomSetupConfig>> RewardsOptions;  // one for each door that leads here
  Ref<RoomSetupConfig> SelectedOption;               // none until one of them is taken
  School RewardSchool = School::None;
  SerializableLoots ProgressionLoots;  // that its enemies carry
  int EnemiesLevel = 0;

  bool IsFightRoom() const;  // it can be one
};

class RunSubAreaSetupController {
 public:
  explicit RunSubAreaSetupController(const SubAreaConfig& config) : Config(&config) {}

  const SubAreaConfig* Config;
  std::vector<RunRoomSetupController> RoomSetups;  // a sub-area may have none
  int FightRoomsAmount() const;
};

class RunAreaSetupController {
 public:
  RunAreaSetupController(const RunAreaConfig& config, int originalIndex);
  SerializableAreaSetupState ToSerializable() const;

  const RunAreaConfig* Config;
  int OriginalIndex;            // in the blueprint: a run may skip areas
  std::vector<School> Schools;  // the first one matters most
  std::vector<RunSubAreaSetupController> SubAreas;

  School MajorSchool() const { return Schools.empty() ? School::None : Schools.front(); }
  std::vector<School> NotMajorSchools() const;
  RunRoomSetupController* FirstRoom();  // null when it has none
};

class RunSetupController {
 public:
  // An empty one, to be filled: see run_generation.h. It draws the modifiers that are left to chance.
  RunSetupController(const RunComponentsConfig& components,
                     const std::vector<RunModifierType>& addedModifiers,
                     Ref<ProgressionLootsConfig> progressionLootsOverride);
  // One that was saved. Throws when content has lost something that it can't go on without; anything else
  // that is gone is left out.
  explicit RunSetupController(const SerializableRunSetupState& saved);
  SerializableRunSetupState ToSerializable() const;

  Ref<RunBlueprintConfig> BlueprintConfig;
  Ref<RunSpecificConfig> SpecificConfig;
  Ref<ProgressionLootsConfig> ProgressionLoots;     // may be missing
  std::vector<Ref<RunBiomeConfig>> SelectedBiomes;  // one for each area
  bool RandomSeed = false;                          // nobody chose it
  int Seed = 0;
  engine::Random::State MainRandomState{};  // of the stream Generation, before the current room was built
  int DifficultyAscensionLevel = 0, RewardsAscensionLevel = 0;
  int CurrentAreaIndex = 0, CurrentSubAreaIndex = 0, CurrentRoomIndex = 0;
  int TotalFightRoomsCleared = 0;  // that the player has left
  engine::OrderedMap<std::string, int> UsedRevives;
  std::vector<RunAreaSetupController> AreasSetups;
  GeneratedLoots TreasureChestLoots, VictoryLoots;
  std::vector<Ref<SkillCore>> SkillsLootPool;  // these two are found anew when a run is resumed
  std::vector<Ref<AffixConfig>> AffixesLootPool;
  std::vector<std::string> UsedFightRoomModels;       // in the current area
  engine::OrderedMap<School, int> SchoolsAffinities;  // the strongest first, once something counts
  std::shared_ptr<RunRandomUpgradesController> RunRandomUpgrades;  // set by whoever draws them
  std::vector<RunModifierType> ActiveRunModifiers;

  const RunBlueprintCommonConfig& BlueprintCommonConfig() const;

  // Where the run is now.
  const RunAreaSetupController& CurrentAreaSetup() const { return AreasSetups.at(CurrentAreaIndex); }
  const RunAreaCommonConfig& CurrentAreaCommonConfig() const;
  const RunSubAreaSetupController& CurrentSubAreaSetup() const {
    return CurrentAreaSetup().SubAreas.at(CurrentSubAreaIndex);
  }
  const RunSubAreaConfig& CurrentSubAreaConfig() const;
  const RunRoomGroupsConfig& CurrentSubAreaRoomGroups() const;
  int CurrentSubAreaRoomsAmount() const { return static_cast<int>(CurrentSubAreaSetup().RoomSetups.size()); }
  RunRoomSetupController& CurrentRoom();
  const RunRoomSetupController& CurrentRoom() const {
    return const_cast<RunSetupController*>(this)->CurrentRoom();
  }
  const Ref<RunBiomeConfig>& CurrentBiomeConfig() const { return SelectedBiomes.at(CurrentAreaIndex); }
  const SubBiomeConfig& CurrentSubBiomeConfig() const;
  Ref<BossFightConfig> GetCurrentBiomeBossFightConfig() const;  // none when there is none
  bool IsStoryMode() const;

  // Where it goes. Sub-areas and areas without a room are stepped over.
  RunRoomSetupController* NextRoom();  // null in the last one
  bool CurrentRoomIsLastRoom() const { return !NextPosition(); }
  const RunAreaSetupController& NextRoomArea() const;
  void MoveToFirstRoom();  // throws when there is none
  void MoveToNextRoom();

  int CurrentFightRoomIndex() const;    // among the fights of the sub-area; -1 before the first
  int GetCurrentMerchantIndex() const;  // among those of the run
  int TotalFightRoomsAmount() const;

  // From the runes that the player wears now.
  void ComputeSchoolsAffinities();

 private:
  struct Position {
    int Area, SubArea, Room;
  };
  std::optional<Position> FirstRoomFrom(int area, int subArea) const;
  std::optional<Position> NextPosition() const;
  void MoveTo(const Position& position);
  void DropRoomsWithoutOptions();
};

}  // namespace game
