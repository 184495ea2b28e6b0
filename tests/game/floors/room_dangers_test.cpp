// What rooms do to those in them.
#include "engine/template.h"
#include "game/fighters/enemies/enemy_entity.h"
#include "game/fighters/fight/fighters_manager.h"
#include "game/fighters/fighter_statuses_handler.h"
#include "game/fighters/movement/fighter_movement_handler.h"
#include "tests/game/floors/room_fixture.h"

namespace game {
namespace {

using namespace engine;

class RoomDangersTest : public RoomTest {
 protected:
  SceneObject& Put(const char* thing, Vec2 place) {
    return World::Current().Instantiate(*Assets::Current().Load<SceneObject>(thing), place);
  }
};

TEST_F(RoomDangersTest, AKegWarnsAndThenHurtsWhoeverStillStandsThere) {
  Enter("FightForCoins");
  Vec2 place = Floor().Room->DefaultRewardSpawnPositions.front()->Position();
  Stand(place);
  auto hero = CurrentPlayerFighter();
  Ref<FighterEntity> mite;
  for (const auto& fighter : Managers::Fighters->Fighters())
    if (auto* enemy = fighter->Find<EnemyEntity>()) {
      enemy->SetAggro(false);
      enemy->Fighter->ActionsAuthorizer.AddAllActionBlockers(ActionBlockerOrigin::External);
      mite = fighter;
    }
  ASSERT_TRUE(mite);
  mite->Movement->TeleportToPosition(place + Vec2{1.5f, 0});
  Ref<FighterEntity> keg = &Put("PowderKegOnTheFloor", place + Vec2{0.8f, 0.6f}).Get<FighterEntity>();
  Run(0.2);
  float heroBefore = hero->CurrentHp(), miteBefore = mite->CurrentHp();

  Managers::Fighters->DealDamagesToFighter({.Caster = hero, .Target = keg, .Amount = 100});
  Run(0.7);
  EXPECT_EQ(hero->CurrentHp(), heroBefore) << "there is time to leave";
  Run(0.6);
  EXPECT_LT(hero->CurrentHp(), heroBefore);
  EXPECT_LT(mite->CurrentHp(), miteBefore);
}

TEST_F(RoomDangersTest, DeepWaterSlowsOnlyThoseWhoStandInIt) {
  Enter("FountainRoom");
  Assets::Current().AddJson("pool.json", R"({"SmallPool": {"template": "DeepWater", "with": [
      {"type": "TileMapRenderer", "Map": "CellarsASump", "Tile": "SumpWaterTile"}]}})");
  auto& pool = Put("SmallPool", {});
  auto speed = [] { return CurrentPlayerFighter()->Attributes[AttributeType::MovementSpeed]; };
  Vec2 wet = pool.Get<TileMapRenderer>().Map->MarkersNamed("water").back();
  float dry = speed();
  Stand(wet);
  EXPECT_LT(speed(), dry);
  Stand(wet + Vec2{0, -1});
  EXPECT_EQ(speed(), dry);
  Stand(wet);
  Destroy(pool);
  Run(0.1);
  EXPECT_EQ(speed(), dry) << "the next room is dry";
}

}  // namespace
}  // namespace game
