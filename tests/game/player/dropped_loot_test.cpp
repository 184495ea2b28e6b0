// Coins as they fall, lie and are collected in a room.
#include "engine/animation/animator.h"
#include "engine/animation/tween.h"
#include "engine/physics/physics.h"
#include "engine/template.h"
#include "game/core/pools/entity_pool_handler.h"
#include "game/core/scenes/scene_load_manager.h"
#include "game/core/tables/data_tables_manager.h"
#include "game/player/lootable_inventory_item_entity.h"
#include "game/player/player_entity.h"
#include "game/player/player_loot_handler.h"
#include "game/player/player_manager.h"
#include "game/player/sequence_modifiers.h"
#include "game/progression/inventory_item_config.h"
#include "tests/game/core/game_fixture.h"

using namespace engine;
using namespace game;

namespace {

class Purse : public PlayerLootHandler {
 public:
  AUTHORED(PlayerLootHandler)
  std::vector<std::pair<std::string, int>> Got;

  void ObtainInventoryItemWithLootIndicator(const std::string& itemId, int amount, std::function<void()>,
                                            bool, const std::string&) override {
    Got.emplace_back(itemId, amount);
  }
};
REGISTER_TYPE(Purse);

class DroppedLootTest : public GameTest {
 protected:
  DroppedLootTest() {
    assets.AddFolder("content");
    assets.AddJson("test.json", R"({
      "Room": {"children": [{"name": "floor"}]},
      "Helmet": {"type": "InventoryItemGearConfig", "_id": "helmet", "_icon": "Shadow"},
      "Helmets": {"type": "GearsDataTable", "_data": ["Helmet"]},
      "Tables": {"survives": true, "components": [{"type": "DataTablesManager", "Gears": "Helmets"}]},
      "TestHero": {"survives": true, "components": [{"type": "Purse"}, {"type": "PlayerEntity"}, {"type": "PlayerManager", "_player": "."}], "children": [{"name": "body", "layer": "Player",
        "components": [{"type": "CircleCollider"}, {"type": "Body", "Type": "Kinematic"}]}]}})");
    world.Instantiate(*assets.Load<SceneObject>("Tables"));
    hero = world.Instantiate(*assets.Load<SceneObject>("TestHero"), Vec2{20, 0}).Find<Purse>();
    EnterRoom();
  }
  void EnterRoom() {
    scenes.LoadSceneAsync("Room", false);
    RunFor(0.1);
    handle = pools.RegisterPoolHandle<LootableInventoryItemEntity>(
        {{PooledEntityClearCondition::None, 1, 2}, AssetRef<SceneObject>("DroppedLoot")});
  }
  Ref<LootableInventoryItemEntity> Drop(const std::string& item, int amount, Vec2 position = {3, 4}) {
    auto& loot = handle.Checkout(*world.Objects().back(), position);
    loot.Initialize(item, amount, 150, 200);
    return &loot;
  }
  void GoTo(const Ref<LootableInventoryItemEntity>& loot) {
    hero->Owner().SetPosition(loot->Owner().Position());
  }

  Physics physics;
  Tweens tweens;
  Animation animation;
  SceneLoadManager& scenes = Add<SceneLoadManager>();
  PooledEntitiesManager& pools = Add<PooledEntitiesManager>();
  EntityPoolHandler<LootableInventoryItemEntity> handle;
  Ref<Purse> hero;
  using Items = std::vector<std::pair<std::string, int>>;
};

TEST_F(DroppedLootTest, ACoinIsFlungOutAndCollectedOnceAfterASecond) {
  auto coin = Drop("gold", 7);
  GoTo(coin);
  RunFor(0.9, 0.02);
  float way = Distance(coin->Owner().Position(), {3, 4});
  EXPECT_GT(way, 0.5f);
  EXPECT_LT(way, 2);
  EXPECT_TRUE(Managers::Player->FloorItemsToLoot.empty());
  GoTo(coin);
  RunFor(0.2, 0.02);
  EXPECT_TRUE(Managers::Player->FloorItemsToLoot.empty());  // on its way already
  EXPECT_EQ(hero->Got, Items{});
  RunFor(0.3, 0.02);
  EXPECT_EQ(hero->Got, (Items{{"gold", 7}}));
  EXPECT_FALSE(coin->Owner().IsActive());
}

TEST_F(DroppedLootTest, WhatIsLeftOnTheFloorIsLostAndWhatWasPickedUpIsNot) {
  Drop("gold", 1, {8, 8});
  auto taken = Drop("gold", 2);
  RunFor(1.1, 0.02);
  EXPECT_EQ(Managers::Player->FloorItemsToLoot.size(), 2u);
  GoTo(taken);
  while (Managers::Player->FloorItemsToLoot.size() == 2) RunFor(0.02, 0.02);
  EnterRoom();
  EXPECT_EQ(hero->Got, (Items{{"gold", 2}}));
  EXPECT_TRUE(Managers::Player->FloorItemsToLoot.empty());
}

TEST_F(DroppedLootTest, ARecycledItemLeavesTheFloor) {
  auto first = Drop("gold", 1);
  Drop("gold", 2);
  RunFor(1.1, 0.02);
  auto helmet = Drop("helmet", 1);
  EXPECT_EQ(helmet, first);
  EXPECT_EQ(Managers::Player->FloorItemsToLoot.size(), 1u);
  EXPECT_EQ(helmet->Owner().ChildAt("icon")->Find<SpriteRenderer>()->Sprite, assets.Load<Sprite>("Shadow"));
  while (!Managers::Player->FloorItemsToLoot.empty())
    Managers::Player->FloorItemsToLoot.front()->ReleaseEntity();
  EXPECT_EQ(hero->Got, Items{});
  helmet->ReleaseEntity();
  EXPECT_EQ(Drop("gold", 1)->Owner().ChildAt("icon")->Find<SpriteRenderer>()->Sprite,
            assets.Load<Sprite>("Coin"));
}

}  // namespace
