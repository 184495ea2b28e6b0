// The pet beside the player: when it follows, what it fetches, and what it does when nothing happens.
#include "engine/animation/tween.h"
#include "engine/navigation/navigation.h"
#include "engine/template.h"
#include "game/core/pools/pooled_entities_manager.h"
#include "game/fighters/fight/fighters_manager.h"
#include "game/pets_and_trees/pet_skin_config.h"
#include "game/player/lootable_inventory_item_entity.h"
#include "game/player/pet_entity.h"
#include "game/player/player_manager.h"
#include "tests/game/fighters/fighter_fixture.h"

using namespace engine;
using namespace game;

namespace {

using enum PetActionType;

class PetTest : public FighterTest {
 protected:
  PetTest() {
    Add<PooledEntitiesManager>();
    assets.AddJson("pets", R"({
      "Master": {"components": [{"type": "FighterEntity", "Team": "Player"}, {"type": "PlayerEntity"}, {"type": "PlayerManager", "_player": "."}]},
      "Perch": {"components": [{"type": "PetActionTrigger"}]}})");
    assets.AddFolder("tests/game/training_room");
    world.Instantiate(*assets.Load<SceneObject>("TrainingGround"), Vec2{-12, -6});
    for (auto* object : {"FightFloor", "Fight"}) world.Instantiate(*assets.Load<SceneObject>(object));
    player = &world.Instantiate(*assets.Load<SceneObject>("Master"), Vec2{-9, -2});
    Managers::Player->EquipFollowerPet(assets.Load<PetSkinConfig>("WickSkin"), {}, false);
    pet = Managers::Player->ActivePet;
  }

  float DistanceToPlayer() const { return Distance(pet->Owner().Position(), player->Position()); }
  std::string Shown() const { return pet->Owner().FindInChildren<Animator>()->State(); }

  Navigation navigation;
  Tweens tweens;
  Ref<SceneObject> player;
  Ref<PetEntity> pet;
};

TEST_F(PetTest, FollowsAndFallsAsleepOnlyNowAndThen) {
  player->SetPosition({-3, -2});
  RunFor(4);
  EXPECT_NEAR(DistanceToPlayer(), 2, 0.1);
  RunFor(10);
  EXPECT_EQ(pet->CurrentAction(), FollowPlayer);
  RunFor(6);
  ASSERT_EQ(pet->CurrentAction(), IdleSpecial);
  EXPECT_EQ(Shown(), "IdleSpecial_Loop");

  player->SetPosition({-8, -2});
  RunFor(0.8);
  EXPECT_EQ(pet->CurrentAction(), IdleSpecial) << "it needs a moment to wake up";
  RunFor(0.5);
  EXPECT_EQ(pet->CurrentAction(), FollowPlayer);
  RunFor(20);
  EXPECT_EQ(pet->CurrentAction(), FollowPlayer) << "it has slept enough";
  RunFor(12);
  EXPECT_EQ(pet->CurrentAction(), IdleSpecial);
}

TEST_F(PetTest, KeepsALooseDistanceInFights) {
  pet->StartAction(Combat);
  pet->TeleportToPosition({-6, -2});
  RunFor(3);
  EXPECT_NEAR(DistanceToPlayer(), 3, 0.1) << "near enough, and out of the way";
  for (float distance : {0.5f, 11.0f}) {
    pet->TeleportToPosition({-9 + distance, -2});
    RunFor(6);
    EXPECT_GT(DistanceToPlayer(), 2);
    EXPECT_LT(DistanceToPlayer(), 8);
  }

  pet->TeleportToPosition({2, -2});
  RunFor(0.2);
  pet->Owner().SetActive(false);
  pet->Owner().SetActive(true);
  RunFor(6);
  EXPECT_LT(DistanceToPlayer(), 8) << "it was hidden on its way";
}

TEST_F(PetTest, FetchesWhatLiesOnTheFloor) {
  auto& coin = *world.Instantiate(*assets.Load<SceneObject>("DroppedLoot"), Vec2{-3, -2})
                    .Find<LootableInventoryItemEntity>();
  coin.Initialize("gold", 1, 0, 0);
  pet->StartAction(Combat);
  RunFor(1.5);
  EXPECT_EQ(Managers::Player->FloorItemsToLoot.size(), 1u);
  RunFor(3);
  EXPECT_TRUE(Managers::Player->FloorItemsToLoot.empty());
  RunFor(5);
  EXPECT_EQ(pet->CurrentAction(), Combat);

  Managers::Fighters->DropLoot({-4, 2}, "gold", 1, 150, 200);
  RunFor(1.5);
  EXPECT_EQ(Managers::Player->FloorItemsToLoot.size(), 1u);
  RunFor(6);
  EXPECT_TRUE(Managers::Player->FloorItemsToLoot.empty()) << "who dropped it floated above the hole";
}

TEST_F(PetTest, LeavesWhatItCantGetTo) {
  auto& coin = *world.Instantiate(*assets.Load<SceneObject>("DroppedLoot"), Vec2{-5, 2})
                    .Find<LootableInventoryItemEntity>();  // over the hole
  coin.Initialize("gold", 1, 0, 0);
  RunFor(3);
  player->SetPosition({3, -2});
  RunFor(6);
  EXPECT_NEAR(DistanceToPlayer(), 2, 0.1);
}

TEST_F(PetTest, AFightThatBeginsEndsItsCelebration) {
  player->SetPosition({-3, -2});
  pet->StartAction(Celebrate);
  RunFor(0.3);
  EXPECT_FLOAT_EQ(pet->Speed(), 200.0f / 33);
  pet->StartAction(Combat);
  EXPECT_FLOAT_EQ(pet->Speed(), 100.0f / 33);
  RunFor(10);
  EXPECT_EQ(pet->CurrentAction(), Combat);

  pet->StartAction(Celebrate);
  RunFor(10);
  EXPECT_EQ(pet->CurrentAction(), FollowPlayer) << "undisturbed, it comes to its end";
}

TEST_F(PetTest, CelebratesAlsoWhereItCantReachThePlayer) {
  player->SetPosition({-5, 2});  // in the midst of a leap over the hole
  pet->StartAction(Celebrate);
  RunFor(10);
  EXPECT_EQ(pet->CurrentAction(), FollowPlayer);
}

TEST_F(PetTest, GoesOnAfterItWasHiddenInItsJoy) {
  pet->StartAction(Celebrate);
  RunFor(0.3);
  pet->Owner().SetActive(false);
  pet->Owner().SetActive(true);
  EXPECT_EQ(pet->CurrentAction(), FollowPlayer);

  Vec2 cushion{-5, 2};  // where nobody can walk
  pet->TeleportToPosition(cushion);
  EXPECT_EQ(pet->Owner().Position(), cushion);
}

TEST_F(PetTest, VisitsAPlaceWhileThePlayerIsNear) {
  auto& perch = world.Instantiate(*assets.Load<SceneObject>("Perch"), Vec2{-6, -2});
  RunFor(4);
  EXPECT_EQ(pet->CurrentAction(), Interact);
  EXPECT_LT(Distance(pet->Owner().Position(), perch.Position()), 0.01f);
  player->SetPosition({3, -2});
  RunFor(3);
  EXPECT_EQ(pet->CurrentAction(), FollowPlayer);

  player->SetPosition({-9, -2});
  RunFor(0.1);
  EXPECT_EQ(pet->CurrentAction(), Interact);
  player->SetPosition({3, -2});
  RunFor(0.3);
  EXPECT_EQ(pet->CurrentAction(), FollowPlayer) << "it gives up before it arrives";
  player->SetPosition({-9, -2});
  RunFor(0.1);
  Destroy(perch);
  RunFor(0.3);
  EXPECT_EQ(pet->CurrentAction(), FollowPlayer);
}

TEST_F(PetTest, TakesThePlaceOfTheLastOne) {
  pet->TeleportToPosition({-5, -2});
  Managers::Player->EquipFollowerPet(pet->Config(), {}, false);
  RunFor(0.1);
  EXPECT_FALSE(pet);
  EXPECT_NEAR(Managers::Player->ActivePet->Owner().Position().x, -5, 0.5);
  Managers::Player->UnequipFollowerPet();
  EXPECT_FALSE(Managers::Player->ActivePet);

  player->SetPosition({6.7f, -2});
  Managers::Player->EquipFollowerPet(assets.Load<PetSkinConfig>("WickSkin"), {}, false);
  EXPECT_TRUE(Managers::Player->ActivePet->NavMeshAgent()->IsOnSurface()) << "at the player's side is a wall";
}

}  // namespace
