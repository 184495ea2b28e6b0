#pragma once

#include <array>

#include "game/core/terms/attribute_type.h"
#include "game/core/terms/rarity.h"
#include "game/core/terms/room_state.h"
#include "game/core/terms/run_modifier_type.h"
#include "game/core/terms/school.h"
#include "game/save/inventory_records.h"

// The run in progress, as it stood when its current room began. These records carry no version: a changed
// field needs a new version of the whole save, or older runs are misread.

namespace game {

// The numbers are stored.
enum class RunBonusType {
  AttributeBonus = 0,
  SchoolDamageBonus = 1,
  AddAffixSlot = 10,
  UpgradeAffixSlot = 11,
  UpgradeSkillSlot = 12,
  Heal = 20,
};

struct SerializableRunBonusState {
  RarityBaseEnum Rarity = RarityBaseEnum::Common;
  SAVED(Rarity)
};
struct SerializableRunBonusAttributeState : SerializableRunBonusState {
  AttributeTypeBaseEnum AttributeType = AttributeTypeBaseEnum::Hp;
  SAVED(Rarity, AttributeType)
};
struct SerializableRunBonusSchoolDamageState : SerializableRunBonusState {
  game::School School = game::School::Cosmos;
  SAVED(Rarity, School)
};
struct SerializableRunBonusAddAffixSlotState : SerializableRunBonusState {
  int32_t SkillIndex = 0;
  SAVED(Rarity, SkillIndex)
};
struct SerializableRunBonusAffixSlotUpgradeState : SerializableRunBonusState {
  int32_t SkillIndex = 0;
  int32_t AffixIndex = 0;
  SAVED(Rarity, SkillIndex, AffixIndex)
};
struct SerializableRunBonusSkillSlotUpgradeState : SerializableRunBonusState {
  int32_t SkillIndex = 0;
  SAVED(Rarity, SkillIndex)
};

// A bonus behind the code that tells its record.
struct SerializableOwnedRunBonus {
  using AnyBonus =
      std::variant<SerializableRunBonusState, SerializableRunBonusAttributeState,
                   SerializableRunBonusSchoolDamageState, SerializableRunBonusAddAffixSlotState,
                   SerializableRunBonusAffixSlotUpgradeState, SerializableRunBonusSkillSlotUpgradeState>;

  RunBonusType Type = RunBonusType::Heal;
  AnyBonus Bonus;

  static std::optional<AnyBonus> NewBonus(RunBonusType type);
  SAVED_BY_KIND(Type, Bonus, NewBonus)
};

// The current odds of one category of random upgrade.
struct SerializableRunRandomUpgradeCategoryState {
  int32_t CurrentOdds = 0;
  SAVED(CurrentOdds)
};
using SerializableRunRandomUpgradeCategories =
    engine::OrderedMap<int32_t, SerializableRunRandomUpgradeCategoryState>;

struct SerializableRunRandomUpgradeRewardTypeAffixState : SerializableRunRandomUpgradeCategoryState {
  SerializableRunRandomUpgradeCategories SchoolStates;
  SAVED(CurrentOdds, SchoolStates)
};
struct SerializableRunRandomUpgradeRewardTypePassiveState : SerializableRunRandomUpgradeCategoryState {
  SerializableRunRandomUpgradeCategories SchoolStates;
  SAVED(CurrentOdds, SchoolStates)
};
struct SerializableRunRandomUpgradeRunBonusState : SerializableRunRandomUpgradeCategoryState {
  SerializableRunRandomUpgradeCategoryState Attributes, SchoolDamages, SlotUpgrade, AddAffixSlot, Heal;
  SAVED(CurrentOdds, Attributes, SchoolDamages, SlotUpgrade, AddAffixSlot, Heal)
};

struct SerializableRunRandomUpgradesState {
  SerializableRunRandomUpgradeCategories SequenceElementRarities;  // by rarity
  SerializableRunRandomUpgradeCategories RunBonusRarities;
  SerializableRunRandomUpgradeCategoryState Skills;
  SerializableRunRandomUpgradeRewardTypeAffixState Affixes;
  SerializableRunRandomUpgradeRewardTypePassiveState Passives;
  SerializableRunRandomUpgradeCategoryState BiElems;
  SerializableRunRandomUpgradeRunBonusState RunBonuses;
  int32_t RemainingRerolls = 0;
  SAVED(SequenceElementRarities, RunBonusRarities, Skills, Affixes, Passives, BiElems, RunBonuses,
        RemainingRerolls)
};

// The skills in the player's hands. An empty slot has an empty id.
struct SerializableSequenceAffixSlotState {
  std::string AffixId;
  int32_t AffixLevel = 0;
  SAVED(AffixId, AffixLevel)
};
struct SerializableSequenceSkillSlotState {
  std::string SkillId;
  int32_t SkillLevel = 0;
  std::vector<SerializableSequenceAffixSlotState> AffixSlots;
  SAVED(SkillId, SkillLevel, AffixSlots)
};
struct SerializablePlayerSequenceState {
  std::vector<SerializableSequenceSkillSlotState> SerializableSkillSlots;
  std::vector<std::string> Passives;
  std::string BiElem;
  SAVED(SerializableSkillSlots, Passives, BiElem)
};

struct SerializableAttributesState {
  using Values = engine::OrderedMap<AttributeTypeBaseEnum, float>;
  Values PermanentAdditiveModifiers, PermanentMultiplicativeModifiers, CurrentAmounts;
  SAVED(PermanentAdditiveModifiers, PermanentMultiplicativeModifiers, CurrentAmounts)
};

// The state of the one generator of chance, stored as a small JSON text.
struct SerializableRandomState {
  std::array<uint32_t, 4> Words{};

  std::string ToJson() const;
  static std::optional<SerializableRandomState> FromJson(const std::string& json);

  template <class Self, class Visitor>
  static void Fields(Self& self, Visitor& visit) {
    std::string json = self.ToJson();
    visit("Json", json);
    if constexpr (IsReader<Visitor>) {
      auto state = FromJson(json);
      if (!state) visit.Fail("the state of the generator is malformed");
      self = *state;
    }
  }
};

// An item config and how many of it.
using SerializableLoots = std::vector<std::pair<std::string, int32_t>>;

struct SerializableRoomSetupState {
  std::vector<std::string> RewardsOptions;
  std::string SelectedOption;  // empty while none is chosen
  int32_t EnemiesLevel = 0;
  School RewardSchool = School::None;
  SerializableLoots ProgressionLoots;
  SAVED(RewardsOptions, SelectedOption, EnemiesLevel, RewardSchool, ProgressionLoots)
};
struct SerializableSubAreaSetupState {
  std::vector<SerializableRoomSetupState> RoomSetups;
  SAVED(RoomSetups)
};
struct SerializableAreaSetupState {
  int32_t OriginalIndex = 0;  // in the run's blueprint
  std::vector<School> Schools;
  std::vector<SerializableSubAreaSetupState> SubAreaSetups;
  SAVED(OriginalIndex, Schools, SubAreaSetups)
};

struct SerializableRunSetupState {
  std::string RunBlueprintId;
  std::string SpecificConfigId;  // empty when there is none, like the next
  std::string ProgressionLootsConfigId;
  std::vector<std::string> SelectedBiomesIds;  // one for each area
  bool RandomSeed = false;                     // whether the seed was drawn
  int32_t Seed = 0;
  SerializableRandomState MainRandomState;
  int32_t DifficultyAscensionLevel = 0;
  int32_t RewardsAscensionLevel = 0;
  int32_t CurrentAreaIndex = 0;
  int32_t CurrentSubAreaIndex = 0;
  int32_t CurrentRoomIndex = 0;
  int32_t TotalFightRoomsCleared = 0;
  engine::OrderedMap<std::string, int32_t> UsedRevives;
  std::vector<SerializableAreaSetupState> AreaSetups;
  SerializableLoots TreasureChestLoots;
  SerializableLoots VictoryLoots;
  std::vector<std::string> UsedFightRoomsModels;
  engine::OrderedMap<School, int32_t> SchoolsAffinities;
  SerializableRunRandomUpgradesState RunRandomUpgrades;
  std::vector<RunModifierType> ActiveRunModifiers;
  SAVED(RunBlueprintId, SpecificConfigId, ProgressionLootsConfigId, SelectedBiomesIds, RandomSeed, Seed,
        MainRandomState, DifficultyAscensionLevel, RewardsAscensionLevel, CurrentAreaIndex,
        CurrentSubAreaIndex, CurrentRoomIndex, TotalFightRoomsCleared, UsedRevives, AreaSetups,
        TreasureChestLoots, VictoryLoots, UsedFightRoomsModels, SchoolsAffinities, RunRandomUpgrades,
        ActiveRunModifiers)
};

struct SerializableFloorState {
  game::RoomState RoomState = game::RoomState::Ongoing;
  SAVED(RoomState)
};

struct SerializableOngoingRunState {
  SerializableRunSetupState RunSetup;
  std::optional<SerializableFloorState> FloorState;  // absent when no floor was loaded
  SerializableInventoryState Inventory;
  SerializableGearSystemState Gear;
  std::vector<SerializableOwnedRunBonus> RunBonusStates;
  SerializablePlayerSequenceState SequenceState;
  SerializableAttributesState PlayerAttributes;
  std::vector<std::string> RecentlyDiscardedSkills;
  float RunTimer = 0;                   // seconds
  std::vector<int32_t> RerolledOffers;  // behind the others, and only when there are any: see save_file.cpp
  SAVED(RunSetup, FloorState, Inventory, Gear, RunBonusStates, SequenceState, PlayerAttributes,
        RecentlyDiscardedSkills, RunTimer)
};

}  // namespace game
