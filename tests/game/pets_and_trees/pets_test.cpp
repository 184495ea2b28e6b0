// Pets in the running game: what they give the player, and what is left of them after a restart.
#include "game/combat/statuses/status_core.h"
#include "game/core/time/time_utils.h"
#include "game/fighters/enemies/enemy_entity.h"
#include "game/fighters/fight/fighters_manager.h"
#include "game/fighters/fighter_entity.h"
#include "game/fighters/fighter_statuses_handler.h"
#include "game/live/game_metrics.h"
#include "game/pets_and_trees/pets_controller.h"
#include "game/player/pet_entity.h"
#include "game/player/player_entity.h"
#include "game/player/player_manager.h"
#include "game/progression/guild_controller.h"
#include "game/progression/progression_manager.h"
#include "game/save/full_save.h"
#include "tests/game/ui/screens_fixture.h"

namespace game {
namespace {

using namespace engine;

class PetsTest : public ScreensTest {
 protected:
  PetsTest() { Managers::Fighters->ClearEnemyFighters(); }

  ProgressionManager& progression = *Managers::Progression;
  FighterEntity& hero = *Managers::Player->Player()->Fighter();
  PetsController& Pets() { return *progression.Pets; }
  BattlePetController& Pet(const std::string& name) { return *Pets().BattlePets.At("Has" + name); }

  void Take(const std::string& name, int place = 0) {
    progression.Guild->CurrentCharacter()->EquipBattlePet(&Pet(name), place);
  }
  SerializableFullSaveState Stored() {
    SerializableFullSaveState save;
    progression.StoreIn(save);
    return save;
  }
  float Attribute(const AttributeType& type) { return hero.Attributes[type]; }

  Ref<FighterEntity> Mite(Vec2 offset) {
    Ref<FighterEntity> mite;
    Managers::Fighters->SpawnEnemy(
        {.EnemyConfig = Assets::Current().Load<EnemyConfig>("GrubConfig"),
         .EnemyArchetype = {},
         .SpawnPosition = hero.Owner().Position() + offset},
        {.HasSpawnAnimation = false, .HasAggro = false, .ExtraSetup = [&](EnemyEntity& enemy) {
           mite = enemy.Fighter;
           mite->Attributes.OverrideAttributeValue(AttributeType::Hp, 1000);
           mite->Attributes.SetCurrentAmount(AttributeType::Hp, 1000);
         }});
    Run(0.1);
    return mite;
  }
};

TEST_F(PetsTest, APlaceGivesMoreWithEachLevelAndAllOfItsPriceBack) {
  Give("HasDarn", 1);
  Give("Marrow", 1000);
  Give("Bells", 9);
  auto& place = *Pets().BattlePetSlots[0];
  place.LevelUp();
  EXPECT_EQ(place.CurrentLevel, 0) << "nobody sits there";

  float strength = Attribute(AttributeType::PhysicalDamage);
  Take("Darn");
  EXPECT_FLOAT_EQ(Attribute(AttributeType::PhysicalDamage), strength + 10);
  place.MaxLevelUp();
  EXPECT_EQ(place.CurrentLevel, 7);  // five for a bell each, two for two
  EXPECT_EQ(Has("Marrow"), 800);
  EXPECT_EQ(Has("Bells"), 0);
  EXPECT_FLOAT_EQ(Attribute(AttributeType::PhysicalDamage), strength + 31);

  progression.Initialize(Stored());
  EXPECT_FLOAT_EQ(Attribute(AttributeType::PhysicalDamage), strength + 31);
  progression.Guild->CurrentCharacter()->UnequipBattlePet(0);
  EXPECT_FLOAT_EQ(Attribute(AttributeType::PhysicalDamage), strength);
  Pets().BattlePetSlots[0]->RefundUpgrades();
  Pets().BattlePetSlots[0]->RefundUpgrades();
  EXPECT_EQ(Pets().BattlePetSlots[0]->CurrentLevel, 0);
  EXPECT_EQ(Has("Marrow"), 1000);
  EXPECT_EQ(Has("Bells"), 9);
}

TEST_F(PetsTest, StarsArePaidInTreatsAndToldInOrder) {
  std::string told;
  Managers::GameMetrics->RegisterMetricEventHandler(
      {&listener, [&](GameMetricType type, auto& progress, auto*) {
         if (type == GameMetricType::PetStarUp || type == GameMetricType::UpdatedBattlePets)
           told +=
               std::to_string(static_cast<int>(type)) + ":" + std::to_string(progress.ProgressValue) + " ";
       }});
  Pets().OnPetSystemUpdated += {&listener, [&](PetsController&) { told += "changed "; }};
  auto& tick = Pet("Tick");
  Give("TickTreats", 35);
  EXPECT_EQ(tick.GetCurrentShardSurplus(), 35 - 220);
  tick.StarUp();
  tick.StarUp();
  tick.StarUp();  // too poor
  EXPECT_EQ(told, "66:1 68:1 changed 66:2 68:1 changed ");
  EXPECT_EQ(Has("TickTreats"), 5);
  EXPECT_EQ(
      tick.GetDescription(nullptr),
      "Your ability is back <color=#9184A3FF>6%/7%/</color><color=#8FE08AFF>8%</color>/9%/10%/11% sooner.");
  EXPECT_EQ(tick.GetShorterDescription(), "Your ability is back <color=#FFCF5CFF>8%</color> sooner.");
  tick.DevCheatMaxLevel();
  EXPECT_FALSE(tick.CanStarUp());
  EXPECT_EQ(tick.GetCurrentShardSurplus(), 5);
}

TEST_F(PetsTest, ASaveKeepsItsPlacesAndWhatIsNotReadYet) {
  SerializableFullSaveState save;
  save.Pets = {.CurrentCosmeticPet = "HasNobody",
               .PermanentBanner = {{{"Epic", 7}}, {{"HasHum", TimeUtils::UtcNow().Ticks()}}},
               .RotatingBanners = {},
               .PetStates = {{"HasHum", {99}}, {"HasNobody", {2}}},
               .BattlePetSlots = {{3}, {99}, {0}, {1}}};
  progression.Initialize(save);
  EXPECT_EQ(Pet("Hum").CurrentStarLevel(), 5) << "there are no more stars";
  EXPECT_EQ(Pets().BattlePetSlots[1]->CurrentLevel, 20);
  EXPECT_TRUE(Pet("Wick").IsUnlocked()) << "everybody has the candle";
  EXPECT_FALSE(Pets().CurrentPetSkin) << "but it waits for Pip";

  Give("BeatChapter1", 1);
  progression.Initialize(Stored());
  EXPECT_EQ(Pets().CurrentPetSkin, Pets().Config->DefaultPetSkin);
  auto stored = *Stored().Pets;
  EXPECT_EQ(stored.CurrentCosmeticPet, "HasWick");
  EXPECT_EQ(stored.BattlePetSlots.size(), 4u);
  EXPECT_EQ(stored.PetStates.size(), 6u);
  EXPECT_EQ(*stored.PermanentBanner.PullsSinceLastHitByTier.Find("Epic"), 7);
  EXPECT_EQ(stored.PermanentBanner.GachaHistory.at(0).Result, "HasHum");
}

TEST_F(PetsTest, EverySkinWalksBesideThePlayer) {
  for (const auto& skin : Pets().Config->PetSkins->Data()) {
    Give(skin->Id(), 1);
    Pets().EquipPetSkin(skin);
    Run(0.3);
    ASSERT_TRUE(Managers::Player->ActivePet) << skin->Id();
    EXPECT_EQ(Managers::Player->ActivePet->Config(), skin);
    EXPECT_TRUE(Managers::Player->ActivePet->Owner().FindInChildren<SpriteRenderer>()->Sprite);
    EXPECT_TRUE(Managers::Player->ActivePet->Owner().FindInChildren<Animator>()->State() != "");
  }
  EXPECT_EQ(Pets().GetUnlockedPetSkins().size(), 7u);
  EXPECT_TRUE(errors.empty()) << errors.front();
}

// What each of them is for, in a fight.

TEST_F(PetsTest, WickLightsTheFirstWhoIsStruckInEachRoom) {
  Take("Wick");
  Managers::Player->PlayerEnteredRoom();
  auto burn = Assets::Current().Load<StatusCore>("Burn");
  auto mite = Mite({0.8f, 0});
  Press(Control::Named("Keyboard/Space"));
  Run(0.5);
  EXPECT_EQ(mite->Statuses->GetStatusCurrentStacksAmount(*burn), 3);
  mite->Statuses->RemoveStatus(*burn);
  Press(Control::Named("Keyboard/Space"));
  Run(0.5);
  EXPECT_LT(mite->Attributes.GetCurrentAmount(AttributeType::Hp), 1000);
  EXPECT_FALSE(mite->Statuses->IsStatusApplied(*burn));
}

TEST_F(PetsTest, BungShieldsAndBubbleSoftensOneBlow) {
  Take("Bung");
  Managers::Player->PlayerEnteredRoom();
  EXPECT_FLOAT_EQ(hero.Attributes.GetCurrentAmount(AttributeType::Shield), hero.MaxHp() * 0.05f);

  hero.Attributes.SetCurrentAmount(AttributeType::Shield, 0);
  Take("Bubble");
  Run(1.2);
  auto wound = [&] {
    float before = hero.Attributes.GetCurrentAmount(AttributeType::Hp);
    Managers::Fighters->DealDamagesToFighter({.Target = &hero, .Amount = 20});
    return before - hero.Attributes.GetCurrentAmount(AttributeType::Hp);
  };
  EXPECT_FLOAT_EQ(wound(), 9);
  Run(2);
  EXPECT_GT(wound(), 15);
}

TEST_F(PetsTest, DarnFindsTheSpotTickHurriesAndHumStrikesAllRound) {
  float crits = Attribute(AttributeType::CritChance);
  Take("Darn", 0);
  Take("Tick", 1);
  Take("Hum", 2);
  EXPECT_FLOAT_EQ(Attribute(AttributeType::CritChance), crits + 8);
  Managers::Player->Player()->RefreshCharacterSkillCooldownAndCharges();
  EXPECT_FLOAT_EQ(Managers::Player->Player()->CharacterSkillCooldown, 8 * 0.94f);

  auto above = Mite({0, 1.2f}), below = Mite({0, -1.2f});
  Press(Control::Named("Keyboard/Left Shift"));
  Run(0.5);
  EXPECT_LT(above->Attributes.GetCurrentAmount(AttributeType::Hp), 1000);
  EXPECT_LT(below->Attributes.GetCurrentAmount(AttributeType::Hp), 1000);
}

}  // namespace
}  // namespace game
