// The fallen hero decides once.
#include "engine/clock.h"
#include "engine/input/input.h"
#include "game/app/shop/cash_shop_manager.h"
#include "game/fighters/enemies/ai_state_machine.h"
#include "game/fighters/enemies/enemy_entity.h"
#include "game/fighters/fight/fighters_manager.h"
#include "game/floors/fights/fight_room_controller.h"
#include "game/floors/interactables/room_reward.h"
#include "game/player/player_loot_handler.h"
#include "game/progression/inventory_controller.h"
#include "game/progression/progression_manager.h"
#include "game/progression/progression_state.h"
#include "game/story/cutscenes/cutscenes_manager.h"
#include "game/ui/widgets/lui_button.h"
#include "tests/game/app/test_ads.h"
#include "tests/game/floors/room_fixture.h"

namespace game {
namespace {

class ReviveTest : public RoomTest {
 protected:
  static InventoryController& Purse() { return *Managers::Progression->Inventory; }
  static const engine::SceneObject& Button(const char* name) {
    return *Ui().GetSceneView(LuiViewType::Revive).Owner().ChildAt(std::string("safe/buttons/") + name);
  }
  static void LoseAllHealth() {
    CurrentPlayerFighter()->Attributes.SetCurrentAmount(AttributeType::Hp, 0);
    Managers::Fighters->FighterDied(*CurrentPlayerFighter());
  }
  void Fall(int crystals, bool isHalfway = false) {
    Purse().SetItemAmount("Crystals", crystals, false);
    Enter("FightForCoins");
    auto& run = *Managers::Run->RunSetup;
    if (isHalfway) run.TotalFightRoomsCleared = run.TotalFightRoomsAmount() / 2;
    LoseAllHealth();
    Run(4);
    ASSERT_EQ(Screen(), "Revive");
  }
  static int AttackingEnemies() {
    auto& fight = dynamic_cast<AFightRoomController&>(*CurrentRoomController());
    return static_cast<int>(std::ranges::count_if(
        fight.AliveEnemies, [](const auto& enemy) { return enemy && enemy->AiStateMachine->HasAggro; }));
  }
  static bool IsMusicLow() { return engine::Sound::Current().Parameter("PlayerHit") > 0; }
  void AnswerStore(const char* answer) {
    Run(1);
    Tap(std::string("buttons/") + answer);
    Run(1);
  }
  // Others see the offer only now and then.
  void BecomePayingPlayer() {
    Purse().UpdateItemAmount("BeatChapter1", 1, false);
    Managers::CashShop->InitiatePurchase(engine::Assets::Current().Load<CashShopItemConfig>("SoapBox"));
    AnswerStore("yes");
    ASSERT_TRUE(Managers::CashShop->IsPayingPlayer());
    Tap("buttons/okay");
  }
  static std::string SecondsLeft() {
    return Ui()
        .GetSceneView(LuiViewType::Revive)
        .Owner()
        .ChildAt("safe/time/seconds")
        ->Get<engine::Label>()
        .Text;
  }
};

TEST_F(ReviveTest, CrystalsRaiseTheHeroAndArePaidOnce) {
  Fall(70);
  EXPECT_TRUE(IsMusicLow());
  int attacking = AttackingEnemies();
  Tap(Button("crystals"));
  Tap(Button("home"));  // while it fades
  Tap(Button("crystals"));
  EXPECT_EQ(AttackingEnemies(), 0) << "until he stands";
  Run(6);
  EXPECT_GE(AttackingEnemies(), std::max(attacking, 1));
  EXPECT_FALSE(CurrentPlayerFighter()->IsDead());
  EXPECT_EQ(Purse().AmountOf("Crystals"), 40);
  EXPECT_EQ(Managers::Run->CurrentRunState(), CurrentRunState::InRun);
  EXPECT_EQ(Screen(), "Hud");
  EXPECT_FALSE(IsMusicLow());
  EXPECT_TRUE(errors.empty()) << errors.front();
}

TEST_F(ReviveTest, WhoeverStillStrikesBuysNothing) {
  Purse().SetItemAmount("Crystals", 70, false);
  Enter("FightForCoins");
  auto thumb = MiddleOf(*Ui().GetSceneView(LuiViewType::Hud).Owner().ChildAt("safe/fight/attack"));
  thumb.y -= 30;
  LoseAllHealth();
  for (int strike = 0; strike < 35; ++strike) {
    Touch(engine::TouchPhase::Began, thumb);
    Touch(engine::TouchPhase::Ended, thumb);
    Run(0.2);
  }
  EXPECT_EQ(Screen(), "Revive");
  EXPECT_EQ(Purse().AmountOf("Crystals"), 70);
}

// Where the walking thumb goes, lie the way home and "Get up"; keys that walk lead from one to the other.
TEST_F(ReviveTest, WhoeverStillFightsChoosesNothingAndLosesNoTime) {
  auto stroke = [this](engine::Vec2 from, double held) {
    Touch(engine::TouchPhase::Began, from);
    Touch(engine::TouchPhase::Moved, from + engine::Vec2{50, 5});
    Run(held);
    Touch(engine::TouchPhase::Ended, from + engine::Vec2{50, 5});
    Run(0.2);
  };
  std::function<void()> habits[] = {
      [&] { stroke(MiddleOf(Button("home")), 0.1); },
      [&] { stroke(MiddleOf(Button("home")), 0.9); },
      [&] { stroke(MiddleOf(Button("crystals")), 0); },
      [&] {
        Press(engine::Control::Named("Keyboard/A"), 0.1);
        Press(engine::Control::Named("Keyboard/Space"));
        Run(0.2);
      },
  };
  for (const auto& fight : habits) {
    Purse().SetItemAmount("Crystals", 70, false);
    Enter("FightForCoins");
    LoseAllHealth();
    for (int wait = 0; wait < 40 && Screen() != "Revive"; ++wait) Run(0.1);
    for (double end = engine::GameClock.realNow + 6; engine::GameClock.realNow < end;) fight();
    ASSERT_EQ(Screen(), "Revive");
    EXPECT_EQ(SecondsLeft(), "10");
    ASSERT_FALSE(CurrentPlayer()->IsReviving());
    Run(0.6);
    Tap(Button("crystals"));
    ASSERT_TRUE(CurrentPlayer()->IsReviving()) << "now he means it";
    Run(6);
    EXPECT_EQ(Purse().AmountOf("Crystals"), 40);
  }
}

TEST_F(ReviveTest, WhoeverLeavesTheWalkingThumbOnTheScreenIsHeard) {
  Purse().SetItemAmount("Crystals", 30, false);
  Enter("FightForCoins");
  engine::Input::Current().SetTouch(2, engine::TouchPhase::Began, {200, 150});
  LoseAllHealth();
  Run(6);
  Tap(Button("crystals"));
  EXPECT_TRUE(CurrentPlayer()->IsReviving());
}

TEST_F(ReviveTest, WhoeverPlaysWithKeysIsLedToTheFreeWay) {
  TestAds ads;
  Enter("FightForCoins");
  LoseAllHealth();
  for (int strike = 0; strike < 20; ++strike) {
    Press(engine::Control::Named("Keyboard/Space"));
    Run(0.2);
  }
  EXPECT_EQ(ads.Shown, 0);
  Run(0.6);
  Press(engine::Control::Named("Keyboard/Space"));
  Run(0.1);
  ASSERT_EQ(ads.Shown, 1);
  ads.Reward();
  EXPECT_TRUE(CurrentPlayer()->IsReviving());
}

TEST_F(ReviveTest, NewcomersAreNotAskedYet) {
  Enter("FightForCoins");
  Purse().StackableItems.Remove("BeatIntroduction");
  LoseAllHealth();
  Run(2.2);
  EXPECT_NE(Managers::Run->CurrentRunState(), CurrentRunState::InRun);
}

TEST_F(ReviveTest, HisTimeDoesNotRunWhileSomebodyTalks) {
  Enter("FightForCoins");
  LoseAllHealth();
  engine::Assets::Current().AddJson("chat.json", R"({"Chat": {"type": "CutsceneConfig", "_cutsceneActions": [
      {"_actionType": "Wait", "_waitTime": 15}]}})");
  Managers::Cutscenes->PlayCutscene(engine::Assets::Current().Load<CutsceneConfig>("Chat"), [] {});
  Run(13);
  EXPECT_EQ(Screen(), "Hud");
  Run(4);
  EXPECT_EQ(Screen(), "Revive");
  auto place = CurrentPlayerFighter()->Owner().Position();
  CurrentPlayer()->MoveInDirection({1, 0});
  Run(0.5);
  EXPECT_LT(CurrentPlayerFighter()->Owner().Position().x, place.x + 0.1)
      << "he has fallen, whatever the scene permitted, though mites may push him";
}

TEST_F(ReviveTest, AMenuOpenedAsHeFallsDoesNotHoldTheGame) {
  Enter("FightForCoins");
  Ui().ShowSceneView(LuiViewType::Status);
  LoseAllHealth();
  Run(4);
  EXPECT_EQ(Screen(), "Revive");
}

TEST_F(ReviveTest, TheRoomWaitsWithItsRewardsForWhomItTookAlong) {
  Fall(30);
  auto& fight = dynamic_cast<AFightRoomController&>(*CurrentRoomController());
  for (int wave = 0; wave < 30 && fight.Stage() == RoomStage::Ongoing; ++wave) {
    for (const auto& enemy : std::vector(fight.AliveEnemies))
      if (enemy) Managers::Fighters->FighterDied(*enemy->Fighter);
    Run(0.2);
  }
  ASSERT_EQ(fight.Stage(), RoomStage::Won);
  EXPECT_EQ(fight.RoomState(), RoomState::Ongoing);
  EXPECT_TRUE(Floor().RoomRewardControllers.empty());
  Tap(Button("crystals"));
  Run(10);
  EXPECT_EQ(fight.RoomState(), RoomState::Cleared);
  EXPECT_EQ(Floor().RoomRewardControllers.size(), 1u);
  EXPECT_EQ(Screen(), "Hud");
  EXPECT_TRUE(CurrentPlayerFighter()->ActionsAuthorizer.CanPerform(FighterActionType::Move));
  EXPECT_TRUE(errors.empty()) << errors.front();
}

TEST_F(ReviveTest, WhatHeWasChoosingIsStillThere) {
  Purse().SetItemAmount("Crystals", 30, false);
  Enter("LandingRoom");
  Run(2);
  Use(Floor().RoomRewardControllers.front()->Interactable->Owner());
  Run(3);
  ASSERT_EQ(Screen(), "LootChoices");
  LoseAllHealth();
  Run(4);
  Tap(Button("crystals"));
  Run(5);
  EXPECT_EQ(Screen(), "LootChoices") << "or no door would ever open";
  EXPECT_EQ(Ui().CurrentUiInputsState, UiInputsState::Base);
}

TEST_F(ReviveTest, WhatIsStillShownAsHeFallsClosesItselfAndNotTheQuestion) {
  Purse().SetItemAmount("Crystals", 30, false);
  Enter("FightForCoins");
  CurrentPlayer()->Loot()->ObtainPassive([] {});
  Run(0.8);
  ASSERT_EQ(Screen(), "PassiveLoot");
  LoseAllHealth();
  Run(4);
  EXPECT_EQ(Screen(), "Revive");
  Tap(Button("crystals"));
  Run(5);
  EXPECT_EQ(Screen(), "Hud");
}

TEST_F(ReviveTest, WhoeverPaysGetsUpAsGoodAsNewWithCrystalsInHand) {
  BecomePayingPlayer();
  Fall(0, true);
  Tap(Ui().ButtonOf("reviveOffer")->Owner());
  AnswerStore("yes");
  auto& hero = *CurrentPlayerFighter();
  for (int i = 0; i < 60 && hero.IsDead(); ++i) Run(0.1);
  EXPECT_EQ(Purse().AmountOf("Crystals"), 60);
  EXPECT_EQ(hero.Attributes.GetCurrentAmount(AttributeType::Hp), hero.MaxHp());
  EXPECT_EQ(Screen(), "Hud");
  EXPECT_TRUE(errors.empty()) << errors.front();
}

TEST_F(ReviveTest, WhoeverReadsWhatTheOfferHoldsHasAllHisTime) {
  BecomePayingPlayer();
  Fall(0, true);
  Tap(*Ui().GetSceneView(LuiViewType::Revive).Owner().ChildAt("safe/offer/crystals"));
  Run(15);
  EXPECT_EQ(Screen(), "ItemDescriptionPopup");
  Press(Escape());
  Run(1);
  EXPECT_EQ(Screen(), "Revive");
  EXPECT_EQ(Managers::Run->CurrentRunState(), CurrentRunState::InRun);
}

TEST_F(ReviveTest, NobodyPaysTwiceAndARefusalGivesTheOtherWaysBack) {
  BecomePayingPlayer();
  Fall(30, true);
  Tap(Ui().ButtonOf("reviveOffer")->Owner());
  Tap(Button("crystals"));
  Tap(Button("home"));
  auto left = SecondsLeft();
  Run(5);
  EXPECT_EQ(SecondsLeft(), left) << "the store takes its time, not the hero's";
  AnswerStore("no");
  Tap("buttons/okay");
  Run(1);
  EXPECT_TRUE(CurrentPlayerFighter()->IsDead());
  EXPECT_EQ(Purse().AmountOf("Crystals"), 30);
  EXPECT_NE(SecondsLeft(), left);
  Tap(Button("crystals"));
  Run(6);
  EXPECT_FALSE(CurrentPlayerFighter()->IsDead());
  EXPECT_EQ(Purse().AmountOf("Crystals"), 0);
}

TEST_F(ReviveTest, AnAdWithoutRewardLeavesTimeToChoose) {
  TestAds ads;
  Fall(30);
  Tap(Button("film"));
  Tap(Button("crystals"));
  Run(12);
  ads.End();
  Run(12);
  ASSERT_EQ(Screen(), "Revive");
  Tap(Button("film"));
  ads.Reward();
  ads.Reward();
  Run(6);
  EXPECT_EQ(ads.Shown, 2);
  EXPECT_FALSE(CurrentPlayerFighter()->IsDead());
  EXPECT_EQ(Purse().AmountOf("Crystals"), 30);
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

TEST_F(ReviveTest, WhoeverGivesUpTwiceGoesHomeOnce) {
  Fall(0);
  int runs = Managers::Progression->ProgressionState->AttemptedRunsCount;
  Tap(Button("home"));
  Run(0.2);
  Managers::Run->AbandonRun();  // from the menu, before he is carried up
  Run(5);
  EXPECT_EQ(engine::World::Current().CurrentScene(), "Hub");
  EXPECT_EQ(Managers::Progression->ProgressionState->AttemptedRunsCount, runs + 1);
  EXPECT_TRUE(errors.empty()) << errors.front();
}

}  // namespace
}  // namespace game
