#include <gtest/gtest.h>

#include "game/save/full_save.h"
#include "game/save/run_records.h"
#include "tests/game/save/hex.h"

namespace game {
namespace {

std::string Zeros(size_t bytes) { return std::string(2 * bytes, '0'); }

TEST(SaveRecords, SmallRecordsHaveTheirKnownBytes) {
  SerializableCharacterState character;
  character.StarLevel = 2;
  EXPECT_EQ(HexOf(character), "000000000000000002000000");
  EXPECT_EQ(HexOf(SerializableMissionState{7, true}), "0700000001");
  EXPECT_EQ(HexOf(SerializableCashShopItemState{"abc", 0, 0, 2, true, false}),
            "03616263" + Zeros(16) + "020000000100");
  EXPECT_EQ(HexOf(SerializableLoadoutState()), Zeros(10));
  EXPECT_EQ(HexOf(SerializablePetsState()), Zeros(25));
  EXPECT_EQ(HexOf(SerializableIdleRewardsState()), Zeros(24));
  EXPECT_EQ(HexOf(SerializableStoryModeState()), Zeros(8));
  EXPECT_EQ(HexOf(SerializableCashShopState()), Zeros(9));
  EXPECT_EQ(HexOf(SerializableFullSaveState()), Zeros(21));
  EXPECT_EQ(HexOf(std::optional<SerializableScenarioState>(std::in_place)), "01");
  EXPECT_EQ(HexOf(std::optional<SerializableFloorState>()), "00");
  EXPECT_EQ(
      HexOf(SerializableOwnedRunBonus{RunBonusType::Heal, SerializableRunBonusState{RarityBaseEnum::Epic}}),
      "1400000002000000");
  EXPECT_EQ(HexOf(SerializableOwnedRunBonus{
                RunBonusType::UpgradeAffixSlot,
                SerializableRunBonusAffixSlotUpgradeState{{RarityBaseEnum::Rare}, 2, 1}}),
            "0b000000010000000200000001000000");
  EXPECT_EQ(HexOf(SerializableSequenceSkillSlotState()), Zeros(9));
}

// Fields whose order on disk is easily mistaken.
TEST(SaveRecords, FieldsKeepTheirOrder) {
  SerializablePeriodicMissionsState period{engine::DateTime(5), {{"x", {1, false}}}, {}};
  EXPECT_EQ(HexOf(period),
            "0500000000000000"
            "01000000"
            "0178"
            "0100000000"
            "00000000");
  SerializableStackableItem tracker{TechnicalInventoryItemType::Tracker,
                                    SerializableTrackerState{{"t", 9}, engine::DateTime(5)}};
  EXPECT_EQ(HexOf(tracker),
            "03000000"
            "0174"
            "09000000"
            "0500000000000000");
  SerializableGearState gear{{"c", 1}, "i", "r", 11, {2}, {3}, true};
  EXPECT_EQ(HexOf(gear),
            "0163"
            "01000000"
            "0169"
            "0172"
            "0b000000"
            "0100000002000000"
            "0100000003000000"
            "01");
}

TEST(SaveRecords, KindsDecideTheRecordThatIsRead) {
  auto item = FromHex<SerializableStackableItem>(
      "050000000175"
      "01000000"
      "01");
  EXPECT_TRUE(std::get<SerializableCutsceneUnlockerState>(item.Item).HasWatchedCutscene);
  for (const char* unknown : {"02000000", "06000000", "64000000", "ffffffff"})
    EXPECT_THROW(FromHex<SerializableStackableItem>(unknown + Zeros(32)), ReadError) << unknown;
  EXPECT_THROW(FromHex<SerializableOwnedRunBonus>("02000000" + Zeros(32)), ReadError);
}

TEST(SaveRecords, TheGeneratorIsStoredAsText) {
  SerializableRandomState state{{1, 2, 3, 0xffffffff}};
  EXPECT_EQ(state.ToJson(), R"({"s0":1,"s1":2,"s2":3,"s3":4294967295})");
  EXPECT_EQ(FromHex<SerializableRandomState>(HexOf(state)).Words, state.Words);
  EXPECT_EQ(SerializableRandomState::FromJson(R"({ "s0": 1, "s1": 2, "s2": 3, "s3": -1 })")->Words,
            state.Words);
  for (const char* malformed :
       {"", "[]", "7", R"({"s0":1,"s1":2,"s2":3})", R"({"s0":1,"s1":2,"s2":3,"s3":4294967296})",
        R"({"s0":1,"s1":2,"s2":3,"s3":"4"})"})
    EXPECT_FALSE(SerializableRandomState::FromJson(malformed)) << malformed;
}

TEST(SaveRecords, AffixesMergeTheTreesOfAllSchools) {
  SerializableTechTreeState trees[] = {{{"a", "b"}}, {{"b", "c"}}};
  EXPECT_EQ(SerializableAffixesState::Merge(trees).TechTree.PurchasedUpgrades,
            (std::vector<std::string>{"a", "b", "c"}));
}

}  // namespace
}  // namespace game
