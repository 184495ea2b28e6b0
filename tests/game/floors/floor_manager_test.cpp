// What a floor knows of itself, and what lies on it.
#include "game/floors/floor_manager.h"

#include "engine/animation/animator.h"
#include "engine/physics/physics.h"
#include "game/core/pools/pooled_entities_manager.h"
#include "game/fighters/fight/fighters_manager.h"
#include "game/player/lootable_inventory_item_entity.h"
#include "tests/game/core/game_fixture.h"

using namespace engine;
using namespace game;

namespace {

TEST_F(GameTest, TheLastRuleOfAKindHolds) {
  assets.AddFolder("content");
  assets.AddJson("floor", R"({"Floor": {"components": [{"type": "FloorManager", "ArrivalLayersToMask": [
    {"ArrivalLayer": "Walls", "CheckRequiredLayers": true, "RequiredLayers": ["Floor"]},
    {"ArrivalLayer": "Walls", "CheckRequiredLayers": true, "RequiredLayers": ["Walls", "Holes"]}]}]}})");
  auto& floor = *world.Instantiate(*assets.Load<SceneObject>("Floor")).Find<FloorManager>();
  auto* rule = floor.GetArrivalLayerToMask(ArrivalLayers::Walls);
  ASSERT_TRUE(rule);
  EXPECT_EQ(rule->Required, LayerMask::Of({"Walls", "Holes"}));
  EXPECT_FALSE(rule->ChecksUnauthorized);
  EXPECT_EQ(floor.GetArrivalLayerToMask(ArrivalLayers::NoFighter), nullptr);
  EXPECT_EQ(Logged("No arrival layer mask configured for NoFighter"), 1);
}

TEST_F(GameTest, LootFallsOnTheFloor) {
  assets.AddFolder("content");
  Physics physics;
  Animation animation;
  Add<PooledEntitiesManager>();
  auto& floor = world.Instantiate(*assets.Load<SceneObject>("FightFloor"));
  auto& fights = *world.Instantiate(*assets.Load<SceneObject>("Fight")).Find<FightersManager>();
  fights.DropLoot({3, 4}, "gold", 7, 150, 200);
  auto* coin = floor.ChildAt("loot")->FindInChildren<LootableInventoryItemEntity>();
  ASSERT_TRUE(coin);
  EXPECT_EQ(coin->Owner().Position(), (Vec2{3, 4}));
  EXPECT_EQ(coin->Amount(), 7);
}

}  // namespace
