// From the candle to the first room, as a player goes it.
#include "game/app/saves/save_manager.h"
#include "game/core/managers.h"
#include "game/core/settings_manager.h"
#include "game/live/modes/bi_weekly_events_controller.h"
#include "game/progression/progression_manager.h"
#include "game/run/run_manager.h"
#include "game/run/run_setup.h"
#include "game/run/run_specific_config.h"
#include "game/ui/widgets/lui_button.h"
#include "tests/game/app/start_fixture.h"

namespace game {
namespace {

TEST_F(StartTest, ANewcomerIsAskedOnceAndLedIntoTheIntroduction) {
  StartGame();
  EXPECT_LT(Wait(IsAsked, 10), 6);
  EXPECT_FALSE(CanEnter());
  Tap("buttons/continue");
  EXPECT_LT(Wait(CanEnter, 10), 3);
  Touch({600, 400});  // anywhere, and twice
  Touch({600, 400});
  EXPECT_LT(Wait(IsInRoom, 10), 6);
  EXPECT_EQ(Managers::Run->RunSetup->SpecificConfig->AssetName(), "IntroductionRun");

  StartGame();
  EXPECT_LT(Wait(CanEnter, 10), 6);
  EXPECT_EQ(errors, 0) << log;
}

TEST_F(StartTest, NoServiceKeepsThePlayerOut) {
  for (const char* script : {R"({"all": "never"})", R"({"all": {"initialize": {"fails": true}}})",
                             R"({"platform": "android", "all": "never"})"}) {
    SCOPED_TRACE(script);
    StartGame(script);
    Wait([] { return IsAsked() || CanEnter(); }, 20);
    if (IsAsked()) Tap("buttons/continue");
    EXPECT_LT(Wait(CanEnter, 40), 32);
  }
}

TEST_F(StartTest, ABrokenReminderKeepsNobodyOut) {
  Build("");
  std::ofstream(content / "app/notifications.json")
      << R"({"PushNotifications": {"components": [{"type": "PushNotificationsManager"}]}})";
  StartGame();
  Wait(IsAsked, 10);
  Tap("buttons/continue");
  EXPECT_LT(Wait(CanEnter, 10), 3);
  EXPECT_TRUE(HasLogged("reminders")) << log;
}

TEST_F(StartTest, AGamepadReachesTheButtonsBesideTheWayIn) {
  StartGame();
  Wait(IsAsked, 10);
  Tap("buttons/continue");
  Wait(CanEnter, 10);
  auto* settings =
      Managers::GlobalUi->ButtonOf("enterGame")->Button()->Neighbour(engine::MoveDirection::Right);
  ASSERT_TRUE(settings);
  EXPECT_EQ(settings->Owner().Name, "settings");
  EXPECT_EQ(settings->Neighbour(engine::MoveDirection::Left)->Owner().Name, "news");
  EXPECT_EQ(settings->Neighbour(engine::MoveDirection::Up)->Owner().Name, "enter");
}

// Nothing is new to a newcomer.
TEST_F(StartTest, NewsIsShownOnceAndToWhoFollowsALink) {
  auto isNewsOpen = [] { return Managers::GlobalUi && IsThere("buttons/okay"); };
  struct {
    const char* script;
    bool isUpdated, showsNews;
  } starts[] = {{"{}", false, false},
                {"{}", true, true},
                {"{}", false, false},
                {R"({"links": {"launchLink": {"answer": "marrowgate://wnp"}}})", false, true}};
  for (const auto& [script, isUpdated, showsNews] : starts) {
    SCOPED_TRACE(script);
    if (isUpdated) Managers::Settings->SetHasSeenLatestWhatsNewPopup(false);
    if (app) Quit();
    Start(script, "phone", "");
    Wait([&] { return IsAsked() || isNewsOpen() || CanEnter(); }, 20);
    if (IsAsked()) Tap("buttons/continue");
    Run(4);
    EXPECT_EQ(isNewsOpen(), showsNews);
    EXPECT_EQ(CanEnter(), !showsNews);
    if (showsNews) Tap("buttons/okay");
    EXPECT_LT(Wait(CanEnter, 10), 2);
  }
  EXPECT_EQ(errors, 0) << log;
}

TEST_F(StartTest, ARunThatWasLeftGoesOnAndABrokenOneIsSetAside) {
  StartGame();
  Wait(IsAsked, 10);
  Tap("buttons/continue");
  Wait(CanEnter, 10);
  Touch({600, 400});
  Wait(IsInRoom, 10);
  Run(2);
  auto room = Scene();

  StartGame();
  Wait(CanEnter, 10);
  Touch({600, 400});
  EXPECT_LT(Wait(IsInRoom, 10), 6);
  EXPECT_EQ(Scene(), room);

  StartGame();
  Wait(CanEnter, 10);
  for (const char* key : {"Return", "Right", "Return"}) Press(key);  // there are settings, behind the dark
  EXPECT_LT(Wait(IsInRoom, 10), 6);
  EXPECT_EQ(errors, 0) << log;

  Quit();
  std::ofstream(folder / "phone" / "run.udf", std::ios::trunc) << "nonsense";
  StartGame();
  Wait(CanEnter, 10);
  Touch({600, 400});
  EXPECT_LT(Wait(IsInRoom, 10), 6) << "the introduction begins anew";
}

// Its postcards came back with the first frame, and there is nowhere else that they are kept.
TEST_F(StartTest, WhoeverIsKilledAtTheTitleKeepsTheExpeditionThatAWrongClockHadEnded) {
  auto visit = [this](engine::DateTime date, int postcards) {
    now = date;
    Start();
    Managers::Progression->BiWeeklyEvent->GetCurrentEventConfig();
    Give("Postcards", postcards);
    Quit();
  };
  auto today = now;
  visit(today, 200);
  visit(today.AddDays(14), 0);
  visit(today, 0);

  now = today.AddDays(1);  // from which on the clock is believed
  StartGame();
  ASSERT_LT(Wait(IsAsked, 10), 10);
  Managers::SaveManager->FinishWriting();
  std::filesystem::copy(folder / "phone", folder / "killed");
  Quit();
  Start("{}", "killed");
  EXPECT_EQ(Has("Postcards"), 200);
}

// "Tap to" and half a word were left beside a guest's three buttons.
TEST_F(StartTest, TheButtonsLeaveTheInvitationReadable) {
  StartGame(R"({"cloud": {"folder": ")" + (folder / "cloud").string() + R"("}})");
  Wait(IsAsked, 10);
  Tap("buttons/continue");
  Wait(CanEnter, 10);
  auto edge = [](const char* element, float side) {
    auto report = engine::StateReport::Of("element", element);
    return report.at("position")[1].get<float>() + side * report.at("size")[1].get<float>() / 2;
  };
  for (const char* button : {"buttons/news", "buttons/cloud", "buttons/settings"})
    EXPECT_GE(edge("safe/tap", -1), edge(button, 1)) << button;
}

// The server answers while he is elsewhere.
TEST_F(StartTest, WhoeverSignsInHasHisProgressComparedWhereverHeIs) {
  std::string cloud = R"({"cloud": {"folder": ")" + (folder / "cloud").string() +
                      R"(", "signInWithAccountToken": {"after": 3}}})";
  for (const char* elsewhere : {"buttons/settings", "start/enter"}) {
    SCOPED_TRACE(elsewhere);
    StartGame(cloud);
    Wait(IsAsked, 10);
    Tap("buttons/continue");
    Wait(CanEnter, 10);
    Tap("buttons/cloud");
    Tap("account");
    Tap(elsewhere);
    Run(6);
    EXPECT_NE(CallsOf("cloud").find("loadFile"), std::string::npos);
    Quit();
    std::filesystem::remove_all(folder / "phone");
  }
}

TEST_F(StartTest, ASessionThatNobodyCanReadKeepsNobodyOut) {
  std::string cloud = R"({"cloud": {"folder": ")" + (folder / "cloud").string() + R"("}})";
  StartGame(cloud);
  Managers::Settings->SetLoginType(LoginType::HalcyonAccount);
  Quit();
  std::filesystem::create_directories(folder / "phone" / "services");
  std::ofstream(folder / "phone" / "services" / "cloud.json") << R"({"player": 5})";
  StartGame(cloud);
  Wait(IsAsked, 10);
  Tap("buttons/continue");
  EXPECT_LT(Wait(CanEnter, 10), 3);
}

TEST_F(StartTest, WhatBecameOfASaveIsStillToBeReadAtTheTitle) {
  StartGame();
  Wait(IsAsked, 10);
  Tap("buttons/continue");
  Wait(CanEnter, 10);
  for (const char* service : {"{}", R"({"analytics": {"checkDependencies": {"after": 4}}})"}) {
    SCOPED_TRACE(service);  // a slow one lets the candle burn down first
    Quit();
    std::ofstream(folder / "phone" / "progress.udf", std::ios::trunc) << "nonsense";
    StartGame(service);
    auto isTold = [] { return Managers::GlobalUi && IsThere("buttons/okay"); };
    Wait(isTold, 15);
    Run(6);
    ASSERT_TRUE(isTold());
    Tap("buttons/okay");
    EXPECT_LT(Wait(CanEnter, 10), 6);
  }
}

// He wants into the game, and not away from his save.
TEST_F(StartTest, WhoeverTapsOnKeepsTheSaveOfANewerGame) {
  StartGame();
  Wait(IsAsked, 10);
  Tap("buttons/continue");
  Wait(CanEnter, 10);
  StartGame();  // there is an earlier save from now on
  Wait(CanEnter, 10);
  Quit();
  std::ofstream(folder / "phone" / "progress.udf", std::ios::trunc) << "\00699.0.0";
  StartGame(R"({"analytics": {"checkDependencies": {"after": 4}}})");
  auto isTold = [] { return Managers::GlobalUi->CurrentScreenName() == "Popup - SaveIsNewer"; };
  Wait(isTold, 10);
  Run(0.5);  // it grows
  auto place = engine::StateReport::Of("element", "buttons/earlier").at("position");
  for (int i = 0; i < 8; ++i) {
    Touch({place[0], place[1]});
    Run(1);
  }
  ASSERT_TRUE(isTold());
  Run(1);
  Tap("buttons/earlier");
  EXPECT_LT(Wait(CanEnter, 10), 6);
}

}  // namespace
}  // namespace game
