// Gear in the running game: found, worn, merged, levelled and taken apart.
#include <set>

#include "game/combat/statuses/status_core.h"
#include "game/combat/texts/description_utils.h"
#include "game/core/tables/data_tables_manager.h"
#include "game/fighters/fighter_entity.h"
#include "game/fighters/fighter_statuses_handler.h"
#include "game/player/player_entity.h"
#include "game/player/player_manager.h"
#include "game/progression/character_progression_config.h"
#include "game/progression/gear_capsule_config.h"
#include "game/progression/gear_system_controller.h"
#include "game/progression/guild_controller.h"
#include "game/progression/item_generators.h"
#include "game/progression/progression_manager.h"
#include "game/save/full_save.h"
#include "game/save/guild_records.h"
#include "tests/game/ui/screens_fixture.h"

namespace game {
namespace {

using namespace engine;

class GearTest : public ScreensTest {
 protected:
  ProgressionManager& progression = *Managers::Progression;
  GearSystemController& gear = *progression.Gear;
  CharacterProgressionController& hob = *progression.Guild->CurrentCharacter();
  FighterEntity& hero = *Managers::Player->Player()->Fighter();

  template <class T>
  Ref<T> Load(const std::string& key) {
    return Assets::Current().Load<T>(key);
  }
  GearPtr Find(const std::string& rarity, const std::string& model) {
    return gear.LootGear(Load<GearRarityConfig>(rarity + "Gear"), Load<InventoryItemGearConfig>(model));
  }
};

TEST_F(GearTest, TheFirstBundlesHoldOnePieceForEachPlace) {
  auto bundle = Load<GearCapsuleConfig>("Bundle");
  Give("Soap", 7);
  gear.OpenCapsules(bundle, bundle->PrimaryOpeningCost(), 8, true);  // too many
  EXPECT_EQ(Has("Soap"), 7);
  gear.OpenCapsules(bundle, bundle->PrimaryOpeningCost(), 6, true);
  OrderedMap<std::string, int> places;
  for (const auto& [id, piece] : gear.Gears) ++places[piece->Slot()->Id()];
  EXPECT_EQ(places.size(), 6u);
  gear.OpenCapsules(bundle, bundle->PrimaryOpeningCost(), 1, true);
  EXPECT_EQ(gear.Gears.size(), 7u);
  EXPECT_EQ(Has("Soap"), 0);
}

TEST_F(GearTest, WhatIsWornIsFelt) {
  float health = hero.MaxHp(), strength = hero.Attributes[AttributeType::PhysicalDamage];
  Give("Marrow", 100);
  Give("Cloth", 3);
  auto hat = Find("Rare", "ConjurerHat"), gloves = Find("Rare", "ConjurerGloves");
  hob.EquipGear(hat, false);
  EXPECT_FLOAT_EQ(
      hero.MaxHp(),
      health + 14 + (hat->SecondaryAttributes[0] == AttributeTypeBaseEnum::Hp ? 0.04f * (health + 14) : 0));
  gear.UpgradeGearSlotLevelMax(hat->Slot());
  EXPECT_EQ(hat->CurrentLevel(), 3);  // as far as there is cloth
  EXPECT_EQ(Has("Marrow"), 70);
  EXPECT_GE(hero.MaxHp(), health + 11);

  auto set = Load<StatusCore>("ConjurerSet");
  EXPECT_FALSE(hero.Statuses->IsStatusApplied(*set));
  hob.EquipGear(gloves, false);
  EXPECT_TRUE(hero.Statuses->IsStatusApplied(*set));
  EXPECT_GT(hero.Attributes[AttributeType::PhysicalDamage], strength);

  // The same after a restart.
  float before = hero.MaxHp();
  SerializableFullSaveState save;
  progression.StoreIn(save);
  progression.Initialize(save);
  EXPECT_FLOAT_EQ(hero.MaxHp(), before);
  EXPECT_TRUE(hero.Statuses->IsStatusApplied(*set));
  progression.Gear->RecycleGear({*progression.Gear->Gears.Find(hat->InstanceId)});
  EXPECT_FALSE(hero.Statuses->IsStatusApplied(*set));
}

TEST_F(GearTest, APlaceGrowsAsFarAsThePlayerCanPay) {
  auto hats = Load<GearSlotConfig>("HatSlot");
  const auto& costs = *gear.Config->GearLevelUpCostConfig;
  auto [marrow, cloth] = costs.GetTotalCostForLevel(3);
  Give("Marrow", marrow + 1);
  Give("Cloth", cloth);
  gear.UpgradeGearSlotLevelMax(hats);
  EXPECT_EQ(gear.LevelOf(*hats), 3);
  EXPECT_EQ(gear.GetCurrentUpgradeGearSlotCost(*hats), std::pair(marrow, cloth));
  EXPECT_EQ(Has("Marrow"), 1);
  EXPECT_EQ(Has("Cloth"), 0);
  gear.UpgradeGearSlotLevelMax(hats);
  gear.UpgradeGearSlotLevelOnce(hats, false);
  EXPECT_EQ(gear.LevelOf(*hats), 3);

  gear.CheatLevelUpGearSlots();
  for (const char* item : {"Marrow", "Cloth"}) Give(item, 99999);
  EXPECT_FALSE(gear.CanGearSlotBeUpgraded(*hats));
  gear.UpgradeGearSlotLevelMax(hats);
  EXPECT_EQ(gear.LevelOf(*hats), gear.GetGearSlotMaxLevel());
}

TEST_F(GearTest, ASetTellsWhatTwoAndFourPiecesGive) {
  auto conjurer = Load<StatusCore>("ConjurerSet");
  EXPECT_EQ(DescriptionUtils::InsertGearSetEffects(conjurer->GetDescription(&hero),
                                                   conjurer->DescriptionSubTokens(&hero), *conjurer, 4),
            "Skills whose runes are all of one school deal <color=#9184A3FF>8%</color>/"
            "<color=#8FE08AFF>20%</color> more rune damage.");
}

TEST_F(GearTest, ThreeOfAKindBecomeABetterOne) {
  for (int i = 0; i < 9; ++i) Find("Common", "ConvergerHat");
  Find("Common", "ConvergerCoat");
  gear.AutoMergeGear(RarityBaseEnum::Rare, true);
  Run(1);
  EXPECT_EQ(Screen(), "ObtainedItemsPopup");  // with those that were merged again, too
  EXPECT_EQ(gear.Gears.size(), 2u);
  int epics = 0;
  for (const auto& [id, piece] : gear.Gears)
    if (piece->Rarity() == RarityBaseEnum::Epic) {
      ++epics;
      EXPECT_EQ(piece->SecondaryAttributes.size(), 2u);
      EXPECT_NE(piece->SecondaryAttributes[0], piece->SecondaryAttributes[1]);
    }
  EXPECT_EQ(epics, 1);
}

TEST_F(GearTest, WhatSomebodyWearsIsTheOneThatBecomesBetter) {
  for (int i = 0; i < 2; ++i) Find("Common", "ConvergerHat");
  auto worn = Find("Common", "ConvergerHat");
  hob.EquipGear(worn, false);
  gear.AutoMergeGear(RarityBaseEnum::Common, false);
  EXPECT_EQ(gear.Gears.size(), 1u);
  EXPECT_TRUE(hob.IsGearEquipped(worn));
  EXPECT_EQ(worn->Rarity(), RarityBaseEnum::Rare);
}

TEST_F(GearTest, WhatIsGoneIsNotPaidForAgainAndARerollAlwaysChangesSomething) {
  auto hat = Find("Epic", "MasterHat"), coat = Find("Common", "MasterCoat");
  gear.RecycleGear({coat, coat});
  gear.RecycleGear({coat});
  EXPECT_EQ(Has("Patches"), 1);

  Give("Patches", 14 + 15 * 20);
  for (int i = 0; i < 21; ++i) {
    auto before = hat->SecondaryAttributes;
    hat->RerollSingleSecondaryAttribute(1);
    EXPECT_EQ(hat->SecondaryAttributes[0], before[0]);
    EXPECT_NE(hat->SecondaryAttributes[1], before[1]);
    EXPECT_NE(hat->SecondaryAttributes[1], before[0]);
  }
  EXPECT_EQ(Has("Patches"), 0);
  auto last = hat->SecondaryAttributes;
  hat->RerollSingleSecondaryAttribute(0);  // too poor
  hat->RerollSingleSecondaryAttribute(7);  // there is none
  EXPECT_EQ(hat->SecondaryAttributes, last);
}

TEST_F(GearTest, AGeneratorMakesAnyOfItsModelsInItsRarity) {
  Assets::Current().AddJson("prize",
                            R"({"Prize": {"type": "InventoryItemRandomGearGeneratorConfig", "_id": "Prize",
    "_rarity": "EpicGear", "_generableGear": ["MasterHat", "MasterCoat"]}})");
  const auto& prize = *Load<InventoryItemRandomGearGeneratorConfig>("Prize");
  std::set<std::string> made;
  for (int i = 0; i < 30; ++i) {
    auto piece = prize.GetGeneratedGear();
    EXPECT_EQ(piece->Rarity(), RarityBaseEnum::Epic);
    EXPECT_EQ(piece->SecondaryAttributes.size(), 2u);
    made.insert(piece->Slot()->Id());
  }
  EXPECT_EQ(made, (std::set<std::string>{"Hat", "Coat"}));
  EXPECT_TRUE(gear.Gears.empty()) << "nobody owns them yet";
}

TEST_F(GearTest, WhatIsUsedUpGivesAllItsRewardsForEachOfIt) {
  Assets::Current().AddJson("hamper", R"({"Hamper": {"type": "InventoryItemConsumableConfig", "_id": "Hamper",
    "_analyticsName": "Hamper", "_rewards": [{"_rewardItem": "MarrowItem", "_rewardAmount": 5},
                                             {"_rewardItem": "SoapItem", "_rewardAmount": 1}]}})");
  InventoryItemConsumableController hamper(Load<InventoryItemConsumableConfig>("Hamper"), 3);
  int marrow = Has("Marrow"), soap = Has("Soap");
  hamper.UseConsumables(3);
  EXPECT_EQ(Has("Marrow"), marrow + 15);
  EXPECT_EQ(Has("Soap"), soap + 3);
}

TEST_F(GearTest, StarsComeBackWithEachStart) {
  Give("Spoons", 15);
  float strength = hero.Attributes[AttributeType::PhysicalDamage];
  hob.StarUp(progression.Guild->Config->StarUpCosts);
  hob.StarUp(progression.Guild->Config->StarUpCosts);
  hob.StarUp(progression.Guild->Config->StarUpCosts);  // too poor
  EXPECT_EQ(hob.CurrentStarLevel, 2);
  EXPECT_EQ(hob.GetCurrentCharacterSkillCooldown(), 6);
  SerializableFullSaveState save;
  progression.StoreIn(save);
  progression.Initialize(save);
  progression.Initialize(save);
  EXPECT_FLOAT_EQ(hero.Attributes[AttributeType::PhysicalDamage], strength + 15);
  EXPECT_EQ(progression.Guild->CurrentCharacter()->GetCurrentCharacterSkillCooldown(), 6);
}

}  // namespace
}  // namespace game
