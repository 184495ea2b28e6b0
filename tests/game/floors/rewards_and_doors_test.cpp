// What a cleared room gives, and the way out of it.
#include "game/floors/fights/fight_room_controller.h"
#include "game/floors/interactables/room_reward.h"
#include "game/progression/inventory_controller.h"
#include "game/run/run_biome_config.h"
#include "tests/game/floors/room_fixture.h"

namespace game {
namespace {

using namespace engine;

class RewardsAndDoorsTest : public RoomTest {
 protected:
  static SceneObject& Reward(size_t index = 0) {
    return Floor().RoomRewardControllers.at(index)->Interactable->Owner();
  }
  static bool IsOpen(size_t door) {
    return Floor().Room->ExitDoors.at(door)->Owner().Get<Collider>().IsEnabled();
  }
};

TEST_F(RewardsAndDoorsTest, OneStepsAsideTakesWhatIsThereAndGoesOneRoomOn) {
  Enter("FightForCoins");
  EXPECT_TRUE(Floor().RoomRewardControllers.empty()) << "nothing before the fight is won";
  CurrentPlayerFighter()->HarmAuthorizer.GrantTotalImmunity();
  dynamic_cast<AFightRoomController&>(*Floor().RoomController).ClearRoom();
  Run(0.3);
  Stand(Reward().Position());
  EXPECT_FALSE(IsUseOffered()) << "it is still on its way";
  Run(3);
  EXPECT_TRUE(IsUseOffered()) << "without a step";
  EXPECT_FALSE(IsOpen(0));

  const auto& coins = *Managers::Player->InRunInventory;
  int before = coins.AmountOf("Coins");
  CurrentPlayer()->UseInteract();
  CurrentPlayer()->UseInteract();
  Run(2.5);
  EXPECT_EQ(coins.AmountOf("Coins"), before + Made().CurrentAreaCommonConfig().MerchantGoldRewardAmount());
  EXPECT_FALSE(IsUseOffered());
  ASSERT_TRUE(IsOpen(0));

  int room = Made().CurrentRoomIndex;
  auto behind = Floor().Room->ExitDoors.front()->LinkedRoomSetup;
  Stand(Floor().Room->ExitDoors.front()->Owner().Position() + Vec2{0, -1.3f});
  for (int i = 0; i < 60; ++i) {  // somebody who can't wait
    CurrentPlayer()->UseInteract();
    Run(0.1);
  }
  EXPECT_EQ(Made().CurrentRoomIndex, room + 1);
  EXPECT_EQ(Made().CurrentRoom().SelectedOption, behind);
  EXPECT_TRUE(errors.empty()) << errors.front();
}

TEST_F(RewardsAndDoorsTest, AChestStandsOnItsPedestalAndThrowsOutWhatIsInIt) {
  Enter("ChestRoom");
  auto* pedestal = Floor().Room->Owner().FindInChildren<LootCapsulePedestal>();
  ASSERT_TRUE(pedestal);
  EXPECT_EQ(pedestal->Owner().Position(), Reward().Position());
  Use(Reward());
  Run(6);
  EXPECT_TRUE(IsOpen(0));
  EXPECT_TRUE(errors.empty()) << errors.front();
}

}  // namespace
}  // namespace game
