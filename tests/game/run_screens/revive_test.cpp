// The fallen hero decides once.
#include "game/fighters/enemies/enemy_entity.h"
#include "game/fighters/fight/fighters_manager.h"
#include "game/floors/fights/fight_room_controller.h"
#include "game/progression/inventory_controller.h"
#include "game/progression/progression_manager.h"
#include "game/progression/progression_state.h"
#include "tests/game/floors/room_fixture.h"

namespace game {
namespace {

class ReviveTest : public RoomTest {
 protected:
  static InventoryController& Purse() { return *Managers::Progression->Inventory; }
  static const engine::SceneObject& Button(const char* name) {
    return *Ui().GetSceneView(LuiViewType::Revive).Owner().ChildAt(std::string("safe/buttons/") + name);
  }
  void Fall(int crystals) {
    Purse().SetItemAmount("Crystals", crystals, false);
    Enter("FightForCoins");
    CurrentPlayerFighter()->Attributes.SetCurrentAmount(AttributeType::Hp, 0);
    Managers::Fighters->FighterDied(*CurrentPlayerFighter());
    Run(4);
    ASSERT_EQ(Screen(), "Revive");
  }
};

TEST_F(ReviveTest, CrystalsRaiseTheHeroAndArePaidOnce) {
  Fall(70);
  Tap(Button("crystals"));
  Tap(Button("home"));  // while it fades
  Tap(Button("crystals"));
  Run(6);
  EXPECT_FALSE(CurrentPlayerFighter()->IsDead());
  EXPECT_EQ(Purse().AmountOf("Crystals"), 40);
  EXPECT_EQ(Managers::Run->CurrentRunState(), CurrentRunState::InRun);
  EXPECT_EQ(Screen(), "Hud");
  EXPECT_TRUE(errors.empty()) << errors.front();
}

TEST_F(ReviveTest, TheRoomWaitsWithItsRewardsForWhomItTookAlong) {
  Fall(30);
  auto& fight = dynamic_cast<AFightRoomController&>(*CurrentRoomController());
  for (int wave = 0; wave < 30 && fight.RemainingEnemiesCount > 0; ++wave) {
    for (const auto& enemy : std::vector(fight.AliveEnemies))
      if (enemy) Managers::Fighters->FighterDied(*enemy->Fighter);
    Run(0.2);
  }
  ASSERT_EQ(fight.RemainingEnemiesCount, 0);
  EXPECT_EQ(fight.RoomState, RoomState::Ongoing);
  EXPECT_TRUE(Floor().RoomRewardControllers.empty());
  Tap(Button("crystals"));
  Run(10);
  EXPECT_EQ(fight.RoomState, RoomState::Cleared);
  EXPECT_EQ(Floor().RoomRewardControllers.size(), 1u);
  EXPECT_EQ(Screen(), "Hud");
  EXPECT_TRUE(CurrentPlayerFighter()->ActionsAuthorizer.CanPerform(FighterActionType::Move));
  EXPECT_TRUE(errors.empty()) << errors.front();
}

TEST_F(ReviveTest, WhoeverWaitsTooLongGoesHomeOnce) {
  Fall(0);
  Tap(Button("crystals"));  // there are none
  Run(7);
  EXPECT_EQ(Managers::Run->CurrentRunState(), CurrentRunState::InRun) << "he has ten seconds";
  int runs = Managers::Progression->ProgressionState->AttemptedRunsCount;
  Run(6);
  EXPECT_EQ(Managers::Run->CurrentRunState(), CurrentRunState::None);
  EXPECT_EQ(Managers::Progression->ProgressionState->AttemptedRunsCount, runs + 1);
  EXPECT_TRUE(errors.empty()) << errors.front();
}

}  // namespace
}  // namespace game
