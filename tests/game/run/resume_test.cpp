// Whoever leaves in the middle of a run finds it where he left it.
#include <cmath>

#include "game/app/saves/save_manager.h"
#include "game/fighters/enemies/enemy_entity.h"
#include "game/fighters/fight/fighters_manager.h"
#include "game/floors/fights/fight_room_controller.h"
#include "game/floors/interactables/merchant_entity.h"
#include "game/floors/interactables/room_reward.h"
#include "game/player/lootable_inventory_item_entity.h"
#include "game/run/run_biome_config.h"
#include "game/run/upgrades/run_random_upgrades_controller.h"
#include "game/run_screens/loot_choices_ui_handler.h"
#include "game/save/run_records.h"
#include "game/story/cutscenes/cutscenes_manager.h"
#include "game/ui/framework/lui_view.h"
#include "tests/game/app/test_ads.h"
#include "tests/game/floors/room_fixture.h"

namespace game {
namespace {

using engine::Assets;

class ResumeTest : public RoomTest {
 protected:
  void BeginIn(const char* room) {
    auto& assets = Assets::Current();
    RunComponentsConfig components(assets.Load<RunBlueprintConfig>("OneArea"),
                                   assets.Load<RunSpecificConfig>("Chapter1Run"),
                                   assets.Load<ARunBiomesPoolConfig>("CellarsOnly"));
    ASSERT_TRUE(Managers::Run->StartRun(components, {.Seed = 7, .SkipEnterPortalCutscene = true}));
    Made().CurrentRoom().SelectedOption = assets.Load<RoomSetupConfig>(room);
    for (int i = 0; i < 200 && !Managers::Run->CurrentRoomStartTime; ++i) Run(0.1);  // over the map
    ASSERT_TRUE(Managers::Run->CurrentRoomStartTime);
    Run(1);
  }
  // From what lies on the disk.
  void Resume() {
    app.GoToBackground();
    app.ComeBack();
    auto saved = Managers::SaveManager->GetOngoingRunData();
    ASSERT_TRUE(saved);
    ASSERT_TRUE(Managers::Run->ResumeRun(*saved));
    Run(6);
    EXPECT_FALSE(Ui().Owner().ChildAt("layers/black")->Get<LuiView>().IsDisplayed());
    EXPECT_TRUE(errors.empty()) << errors.front();
  }

  static AFightRoomController& Fight() {
    return dynamic_cast<AFightRoomController&>(*CurrentRoomController());
  }
  void Win() {
    CurrentPlayerFighter()->HarmAuthorizer.GrantTotalImmunity();
    for (int wave = 0; wave < 30 && Fight().RoomState() == RoomState::Ongoing; ++wave) {
      for (const auto& enemy : std::vector(Fight().AliveEnemies))
        if (enemy) Managers::Fighters->FighterDied(*enemy->Fighter);
      Run(0.5);
    }
    ASSERT_EQ(Fight().RoomState(), RoomState::Cleared);
    Run(5);
  }
  bool CanWalk() {
    auto canMove = [] {
      return CurrentPlayerFighter()->ActionsAuthorizer.CanPerform(FighterActionType::Move);
    };
    for (int i = 0; i < 20 && !canMove(); ++i) Run(0.1);  // a blow may have thrown him
    return canMove();
  }
};

TEST_F(ResumeTest, AFightBeginsAnewInTheSameRoom) {
  BeginIn("FightForCoins");
  auto room = Floor().RoomVariant->Id();
  Managers::Fighters->FighterDied(*Fight().AliveEnemies.front()->Fighter);
  Resume();
  EXPECT_EQ(Floor().RoomVariant->Id(), room);
  EXPECT_EQ(Fight().RoomState(), RoomState::Ongoing);
  EXPECT_FALSE(Fight().AliveEnemies.empty());
  EXPECT_TRUE(CanWalk());
  Win();
  EXPECT_EQ(Floor().RoomRewardControllers.size(), 1u);
}

TEST_F(ResumeTest, AClearedRoomOffersItsRewardAgain) {
  BeginIn("FightForCoins");
  Win();
  Resume();
  EXPECT_EQ(Fight().RoomState(), RoomState::Cleared);
  EXPECT_TRUE(Fight().AliveEnemies.empty());
  EXPECT_EQ(Floor().RoomRewardControllers.size(), 1u);
  EXPECT_TRUE(CanWalk());
}

TEST_F(ResumeTest, NothingIsLostInAWonFightAndNothingHurtsThere) {
  BeginIn("FightForPotion");
  Win();
  int coins = Managers::Player->InRunInventory->AmountOf("Coins");
  for (const auto& item : Managers::Player->FloorItemsToLoot)
    if (item->ItemId() == "Coins") coins += item->Amount();
  ASSERT_GT(coins, 0);
  Resume();
  EXPECT_EQ(Managers::Player->InRunInventory->AmountOf("Coins"), coins);
  EXPECT_TRUE(Managers::Player->FloorItemsToLoot.empty());
  EXPECT_FALSE(CurrentPlayerFighter()->HarmAuthorizer.CanReceive(FighterHarmType::Damage));
}

TEST_F(ResumeTest, CardsThatAnAdHasBroughtAreThereAgain) {
  Give("BeatChapter2");
  TestAds ads;
  BeginIn("FightForUpgrade");
  Win();
  auto view = [] { return Ref(&Ui().GetSceneView(LuiViewType::LootChoices).Owner()); };
  auto cards = [&] {
    std::string names;
    for (auto* card : view()->FindAll<LootChoiceUiHandler>()) names += card->Item()->AnalyticsName() + " ";
    return names;
  };
  auto open = [&] {
    Use(Floor().RoomRewardControllers.front()->Interactable->Owner());
    Run(6);
    return cards();
  };
  auto first = open();
  Tap("others");
  ads.Reward();
  auto saved = Managers::SaveManager->GetOngoingRunData();
  EXPECT_EQ(saved->RerolledOffers.size(), 1u) << "also if the game is killed now";
  Run(3);
  auto second = cards();
  EXPECT_NE(second, first);

  Resume();
  EXPECT_EQ(open(), second);
  EXPECT_FALSE(view()->ChildAt("safe/others")->IsActive());
  auto& upgrades = *Made().RunRandomUpgrades;
  EXPECT_EQ(upgrades.RemainingRerolls, upgrades.Config().RerollAmount() - 1);
}

TEST_F(ResumeTest, WhatWasBoughtAfterTheSaveIsForSaleAgain) {
  Give("SawNib");
  BeginIn("MerchantRoom");
  auto merchant = [] { return Ref(&Floor().Room->Owner().GetInChildren<MerchantEntity>()); };
  auto& purse = *Managers::Player->InRunInventory;
  purse.UpdateItemAmount("Coins", 500, false);
  Managers::SaveManager->SaveOngoingRunState();
  auto name = merchant()->Choices[2]->Item->AnalyticsName();
  Use(merchant()->Owner().FindAll<MerchantChoiceStand>()[2]->Owner());
  ASSERT_FALSE(merchant()->Choices[2]->Available);
  Run(2);
  Resume();
  EXPECT_EQ(Managers::Player->InRunInventory->AmountOf("Coins"), 500);
  EXPECT_TRUE(merchant()->Choices[2]->Available);
  EXPECT_EQ(merchant()->Choices[2]->Item->AnalyticsName(), name);
  EXPECT_TRUE(CurrentPlayer()->CurrentRunBonuses.empty());
}

TEST_F(ResumeTest, ABeatenBossStillHasItsStoryToTell) {
  for (const char* room : {"BossRoom", "LastBossRoom"}) {
    Give("SawWarden");
    BeginIn(room);
    Win();
    Resume();
    EXPECT_EQ(Fight().RoomState(), RoomState::Cleared);
    EXPECT_TRUE(IsCutsceneRunning());
    for (int line = 0; line < 60 && IsCutsceneRunning(); ++line) {
      Press(engine::Control::Named("Keyboard/Return"));
      Run(0.3);
    }
    EXPECT_FALSE(IsCutsceneRunning());
    Run(2);
    EXPECT_EQ(Floor().RoomRewardControllers.empty(), Made().CurrentRoom().SelectedOption->Rewards().empty());
    EXPECT_TRUE(CanWalk());
  }
}

TEST_F(ResumeTest, NumbersThatTheGameDoesNotKnowKeepNobodyOut) {
  BeginIn("FountainRoom");
  auto saved = *Managers::SaveManager->GetOngoingRunData();
  auto& amounts = saved.PlayerAttributes.CurrentAmounts;
  amounts[static_cast<AttributeTypeBaseEnum>(999)] = 5;
  amounts[AttributeTypeBaseEnum::Hp] = NAN;
  ASSERT_TRUE(Managers::Run->ResumeRun(saved));
  Run(6);
  auto fighter = CurrentPlayerFighter();
  EXPECT_EQ(fighter->CurrentHp(), fighter->MaxHp());
  EXPECT_TRUE(CanWalk());
}

TEST_F(ResumeTest, WhoeverHadFallenIsAskedAgain) {
  BeginIn("FightForCoins");
  CurrentPlayerFighter()->Attributes.SetCurrentAmount(AttributeType::Hp, 0);
  Managers::Fighters->FighterDied(*CurrentPlayerFighter());
  Run(1);
  Resume();
  EXPECT_EQ(Screen(), "Revive");
}

}  // namespace
}  // namespace game
