#include "game/save/save_file.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "tests/game/save/hex.h"
#include "tests/game/save/old_saves.h"

namespace game {
namespace {

const SaveKey Key("0123456789abcdef0123456789ABCDEF");
const engine::DateTime Now(2024, 5, 31);

// Version 4.3.0 and 21 absent records, enciphered elsewhere.
const std::string EncipheredEmptySave =
    "09454e43525950544544"
    "000102030405060708090a0b0c0d0e0f"
    "8794f80a5e69f93251fb9f0caa13b8307ef0e0e3cde5737ab178971214ab7b11";

// Fields of one type have values of their own, so that none can take the place of another.
SerializableFullSaveState FilledSave() {
  SerializableFullSaveState save;
  save.Progression = {.AttemptedRunsCount = 1,
                      .FinishedRunsCount = 2,
                      .AttemptedRoomsCount = 3,
                      .RunExplorationProgressionState = {{{"mage", 4, 5}}},
                      .OpenedCapsulesAmountStates = {{"capsule", 6}},
                      .HaveAdsBeenInitialized = true};
  save.StoryMode = {.Chapters = {{{{7, true}}}}, .NightmareChapters = {{{{8, false}, {9, true}}}}};
  save.FractureMode = {{{{{"mission", {1, false}}}}}};
  save.Inventory = {{{TechnicalInventoryItemType::Resource, SerializableInventoryItemState{"gold", 120}},
                     {TechnicalInventoryItemType::Tracker, SerializableTrackerState{{"seen", 1}, Now}},
                     {TechnicalInventoryItemType::RechargingResource,
                      SerializableRechargingInventoryItemState{{"energy", 4}, Now}},
                     {TechnicalInventoryItemType::CutsceneUnlocker,
                      SerializableCutsceneUnlockerState{{"intro", 1}, true}}}};
  save.Gear = {{{{"ring", 1}, "instance", "rare", 11, {1, 2}, {3}, true}}, {{"finger", 4}}, "set"};
  save.Scenario.emplace();
  save.Guild = {"mage", {{"mage", {{{"finger", "instance"}}, {"", "cat"}, 2}}}};
  save.Pets = {.CurrentCosmeticPet = "skin",
               .PermanentBanner = {{{"rare", 3}}, {{"cat", 5}}},
               .RotatingBanners = {{{"epic", 6}}, {}},
               .PetStates = {{"cat", {1}}},
               .BattlePetSlots = {{2}}};
  save.Loadouts = {{{.Id = "id", .Name = "Näme", .GearIds = {"instance"}, .BattlePetIds = {""}}}};
  save.Affixes = {{{"fire"}}};
  save.BeginnerJourney = {{{"step", {1, true}}}};
  save.PeriodicMissions = {{{0,
                             {.GenerationTime = Now,
                              .XpMissions = {{"xp", {1, false}}},
                              .RewardMissions = {{"reward", {2, true}}}}}}};
  save.IdleRewards = {.LastClaimTime = 1,
                      .UsedRewardBoostsAmount = 2,
                      .LastRewardBoostUseTime = 3,
                      .RewardTypes = {{"gold", {4}}}};
  save.BattlePass = {2, {{.FreeRewards = {{true}}, .PremiumRewards = {{false}}}}};
  save.CashShop = {.CashShopItems = {{.ItemId = "offer",
                                      .LastResetDate = 1,
                                      .LastPurchaseDate = 2,
                                      .PurchasesDuringCurrentPeriod = 3,
                                      .HasBeenSeen = true}},
                   .PurchasesDates = {{"offer", {5, 6}}},
                   .PopupOffers = {{1, {{"category", {7}}}}}};
  save.BiWeeklyEvent = {9, {{{true, {{"goal", {3}}}}}}};
  save.CurrentEventMode = {{{"mission", {1, false}}}, {}};
  save.SkillTree = {{"skill"}};
  save.Achievements = {{{false, {{"kills", {30}}}}}};
  save.HiddenMissions = {{{"secret", {0, false}}}};
  save.DailyRewards = {6, true, 7};
  return save;
}

SerializableOngoingRunState FilledRun() {
  SerializableOngoingRunState run;
  run.RunSetup = {.RunBlueprintId = "blueprint",
                  .SpecificConfigId = "special",
                  .ProgressionLootsConfigId = "loots",
                  .SelectedBiomesIds = {"forest"},
                  .RandomSeed = true,
                  .Seed = 1,
                  .MainRandomState = {{1, 2, 3, 4}},
                  .DifficultyAscensionLevel = 2,
                  .RewardsAscensionLevel = 3,
                  .CurrentAreaIndex = 4,
                  .CurrentSubAreaIndex = 5,
                  .CurrentRoomIndex = 6,
                  .TotalFightRoomsCleared = 7,
                  .UsedRevives = {{"revive", 8}},
                  .AreaSetups = {{1,
                                  {School::Cosmos, School::Sharpness},
                                  {{{{{"gold", "skill"}, "gold", 12, School::None, {{"shard", 2}}}}}}}},
                  .TreasureChestLoots = {{"chest", 9}},
                  .VictoryLoots = {{"victory", 10}},
                  .UsedFightRoomsModels = {"room"},
                  .SchoolsAffinities = {{School::Sharpness, 1}, {School::Cosmos, 2}},
                  .RunRandomUpgrades = {.SequenceElementRarities = {{0, {70}}, {6, {1}}},
                                        .RunBonusRarities = {{1, {11}}},
                                        .Skills = {12},
                                        .Affixes = {{13}, {{0, {14}}}},
                                        .Passives = {{15}, {{2, {16}}}},
                                        .BiElems = {17},
                                        .RunBonuses = {{18}, {19}, {20}, {21}, {22}, {23}},
                                        .RemainingRerolls = 24},
                  .ActiveRunModifiers = {RunModifierType(25)}};
  run.FloorState = {RoomState::Cleared};
  run.Inventory.StackableItems = {
      {TechnicalInventoryItemType::Resource, SerializableInventoryItemState{"gold", 120}}};
  run.Gear.PreferredGearSet = "set";
  run.RunBonusStates = {{RunBonusType::SchoolDamageBonus,
                         SerializableRunBonusSchoolDamageState{{RarityBaseEnum::Epic}, School::Sharpness}},
                        {RunBonusType::UpgradeAffixSlot,
                         SerializableRunBonusAffixSlotUpgradeState{{RarityBaseEnum::Rare}, 2, 1}},
                        {RunBonusType::Heal, SerializableRunBonusState{RarityBaseEnum::Epic}}};
  run.SequenceState = {{{"bolt", 3, {{"", 0}, {"chain", 1}}}}, {"passive"}, "both"};
  run.PlayerAttributes = {.PermanentAdditiveModifiers = {{AttributeTypeBaseEnum::PhysicalDamage, 0.5f}},
                          .PermanentMultiplicativeModifiers = {{AttributeTypeBaseEnum::CritChance, 1.5f}},
                          .CurrentAmounts = {{AttributeTypeBaseEnum::Hp, 81.5f}}};
  run.RecentlyDiscardedSkills = {"discarded"};
  run.RunTimer = 12.25f;
  return run;
}

bool IsUnreadable(std::span<const uint8_t> file) {
  return std::holds_alternative<UnreadableSave>(DecodeFullSave(file, Key, Now));
}

TEST(SaveFile, AFullSaveComesBackAsItWasWritten) {
  auto file = EncodeFullSave(FilledSave(), Key);
  EXPECT_TRUE(IsEncrypted(file));
  EXPECT_NE(file, EncodeFullSave(FilledSave(), Key)) << "each file has an initialisation vector of its own";

  auto loaded = DecodeFullSave(file, Key, Now);
  ASSERT_TRUE(std::holds_alternative<LoadedSave>(loaded)) << std::get<UnreadableSave>(loaded).Place;
  EXPECT_EQ(HexOf(std::get<LoadedSave>(loaded).FullSave), HexOf(FilledSave()));
  EXPECT_TRUE(std::get<LoadedSave>(loaded).VersionUpgradeExtraData.empty());

  auto plain = DecodeFullSave(*DecryptData(file, Key), Key, Now);
  EXPECT_TRUE(std::holds_alternative<LoadedSave>(plain));
}

// Records have no names in their bytes: a field that moves misreads every file that players have.
TEST(SaveFile, RecordsHaveTheFormOfStoredFiles) {
  struct {
    std::string Name;
    Bytes Today;
    const char* Advice;
  } files[] = {
      {std::string(CurrentSaveVersion), *DecryptData(EncodeFullSave(FilledSave(), Key), Key),
       "A record of the save has changed: it needs a version of its own. docs/code.md tells how."},
      {"run", EncodeOngoingRun(FilledRun()),
       "A record of the ongoing run has changed: with this update, players lose the run they are in. "
       "If it must be, remove the stored one and run this test again."}};
  for (const auto& [name, today, advice] : files) {
    auto path = "tests/fuzz/save_seeds/" + name;
    Bytes stored;
    ASSERT_EQ(engine::ReadWhole(path, stored), "");
    if (stored.empty()) {
      ASSERT_EQ(engine::WriteWhole(path, today), "");
      ADD_FAILURE() << "Later versions will have to read " << path
                    << ", which has just been written: commit it.";
    } else {
      EXPECT_TRUE(today == stored) << advice;
    }
  }
}

TEST(SaveFile, TheCipherIsTheOneOfStoredFiles) {
  auto file = BytesOfHex(EncipheredEmptySave);
  ASSERT_TRUE(std::holds_alternative<LoadedSave>(DecodeFullSave(file, Key, Now)));
  EXPECT_TRUE(std::holds_alternative<UnreadableSave>(
      DecodeFullSave(file, SaveKey("another key of thirty-two signs."), Now)));

  for (size_t length = 0; length < file.size(); ++length)
    EXPECT_TRUE(IsUnreadable(std::span(file).first(length))) << length;
  // One changed byte in 256 passes the cipher, and is caught by the records.
  for (int change = 1; change < 256; ++change) {
    auto damaged = file;
    damaged.back() ^= change;
    EXPECT_TRUE(IsUnreadable(damaged)) << change;
  }
  EXPECT_EQ(EncryptData(Bytes(32), Key).size(), 26u + 48u);
}

TEST(SaveFile, DamagedBodiesAreUnreadable) {
  auto body = *DecryptData(EncodeFullSave(FilledSave(), Key), Key);
  for (size_t length = 0; length < body.size(); ++length)
    EXPECT_TRUE(IsUnreadable(std::span(body).first(length))) << length;
  body.push_back(0);
  EXPECT_TRUE(IsUnreadable(body));

  auto run = EncodeOngoingRun(FilledRun());
  for (size_t length = 0; length < run.size(); ++length)
    EXPECT_TRUE(std::holds_alternative<UnreadableSave>(DecodeOngoingRun(std::span(run).first(length))))
        << length;

  auto unknownItem = BytesOf(CurrentSaveVersion, false, false, false, true, 1, 6);
  auto result = DecodeFullSave(unknownItem, Key, Now);
  EXPECT_EQ(std::get<UnreadableSave>(result).Place,
            fmt::format("Inventory.StackableItems[0] (byte {})", unknownItem.size()));
  EXPECT_EQ(std::get<UnreadableSave>(result).Reason, "Type 6 is unknown");
}

TEST(SaveFile, AnOldSaveIsKeptAsItWasBeforeEachStep) {
  // 4.1.0 holds 20 absent records; the rest of its history is told beside the version chain.
  auto old = BytesOfHex("05342e312e30" + std::string(40, '0'));
  auto result = DecodeFullSave(old, Key, Now);
  auto& loaded = std::get<LoadedSave>(result);
  EXPECT_EQ(loaded.Version, "4.1.0");
  EXPECT_TRUE(loaded.VersionUpgradeExtraData.Contains("4.2.0_upgraded"));
  ASSERT_GE(loaded.Backups.size(), 2u);
  EXPECT_EQ(loaded.Backups[0].Body, old);
  EXPECT_EQ(loaded.Backups[1].Version, "4.2.0");

  old.pop_back();
  auto damaged = DecodeFullSave(old, Key, Now);
  ASSERT_EQ(std::get<UnreadableSave>(damaged).Backups.size(), 1u);
  EXPECT_EQ(std::get<UnreadableSave>(damaged).Backups[0].Body, old);
}

TEST(SaveFile, ASaveOfANewerGameIsLeftAlone) {
  auto result = DecodeFullSave(BytesOf("99.0.0"), Key, Now);
  EXPECT_EQ(std::get<NewerSave>(result).Version, "99.0.0");
}

TEST(SaveFile, ARunComesBackAsItWasWritten) {
  auto run = DecodeOngoingRun(EncodeOngoingRun(FilledRun()));
  ASSERT_TRUE(std::holds_alternative<SerializableOngoingRunState>(run));
  EXPECT_EQ(HexOf(std::get<SerializableOngoingRunState>(run)), HexOf(FilledRun()));
}

class SaveFolder : public testing::Test {
 protected:
  ~SaveFolder() override { std::filesystem::remove_all(_folder); }

  static std::filesystem::path NewFolder() {
    std::string name = std::filesystem::temp_directory_path() / "saveXXXXXX";
    return mkdtemp(name.data());
  }

  std::filesystem::path _folder = NewFolder(), _save = _folder / "my.udf.saves.udf",
                        _metadata = _folder / "meta.udf";
};

TEST_F(SaveFolder, ASaveIsWrittenWithItsPlayTime) {
  EXPECT_TRUE(GetLocalSaveFile(_save, _metadata).Data.empty());
  Bytes data{1, 2, 3};
  ASSERT_EQ(WriteLocalSaveFile(_save, _metadata, data, {engine::Duration::OfSeconds(90)}), "");

  Bytes metadata;
  ASSERT_EQ(engine::ReadWhole(_metadata, metadata), "");
  EXPECT_EQ(Hex(metadata), "807f3d3600000000");
  auto local = GetLocalSaveFile(_save, _metadata);
  EXPECT_EQ(local.Data, data);
  EXPECT_EQ(local.Metadata.PlayTime, engine::Duration::OfSeconds(91));

  for (const char* invalid : {"", "010203", "ffffffffffffffff"}) {
    ASSERT_EQ(engine::WriteWhole(_metadata, BytesOfHex(invalid)), "");
    EXPECT_EQ(GetLocalSaveFile(_save, _metadata).MetadataError, "Invalid metadata file");
    EXPECT_EQ(GetLocalSaveFile(_save, _metadata).Metadata.PlayTime, engine::Duration());
  }
}

TEST_F(SaveFolder, AFailedWriteLeavesTheOldFilesAndNoOther) {
  ASSERT_EQ(WriteLocalSaveFile(_save, _metadata, Bytes{1}, {}), "");
  std::filesystem::create_directory(_save.string() + ".new");  // stands in the way of the new file
  EXPECT_THAT(WriteLocalSaveFile(_save, _metadata, Bytes{2}, {engine::Duration::OfHours(9)}),
              testing::StartsWith("cannot write"));
  auto local = GetLocalSaveFile(_save, _metadata);
  EXPECT_EQ(local.Data, Bytes{1});
  EXPECT_EQ(local.Metadata.PlayTime, engine::Duration::OfSeconds(1));

  EXPECT_NE(engine::WriteWhole(_folder, Bytes{1}), "");
  EXPECT_NE(GetLocalSaveFile(_folder, _metadata).DataError, "");
}

TEST(SaveFile, BackupsStandBesideTheirFile) {
  EXPECT_EQ(GetBackupPath("my.udf/save.udf", "4.2.0"), "my.udf/save-backup-4.2.0.udf");
}

}  // namespace
}  // namespace game
