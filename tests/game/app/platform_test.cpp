// The same questions to both kinds of phones, while store and cloud answer as the services file wants.
#include "game/app/app_version.h"
#include "game/app/cloud/halcyon_services_manager.h"
#include "game/app/platform/platform_utilities.h"
#include "game/app/platform/update_game_popup.h"
#include "game/app/services/analytics_services.h"
#include "game/app/services/cloud_services.h"
#include "game/core/managers.h"
#include "game/core/settings_manager.h"
#include "game/progression/inventory_item_config.h"
#include "game/ui/framework/global_ui_manager.h"
#include "tests/game/app/services_fixture.h"

namespace game {
namespace {

using engine::DateTime;
using engine::Duration;

struct PlatformTest : ServicesTest {
  void StartOn(const std::string& platform, std::string more = "") {
    if (!more.empty()) more = ", " + more;
    Start("{\"platform\": \"" + platform + "\"" + more + "}");
  }
  static IPlatformUtilities& Phone() { return *Managers::PlatformUtilities; }
  static std::string Screen() { return Managers::GlobalUi->CurrentScreenName(); }
  static UpdateGamePopup* Question() {
    for (const auto& object : Managers::GlobalUi->PopupCanvas()->Children())
      if (auto* popup = object->FindInChildren<UpdateGamePopup>(); popup && object->IsActive()) return popup;
    return nullptr;
  }
  engine::RoutineHandle Begin(Routine routine, double seconds) {
    auto run = Managers::Settings->StartRoutine(std::move(routine));
    Run(seconds);
    return run;
  }
  static bool IsRunning(const engine::RoutineHandle& run) {
    return !run.expired() && run.lock()->IsRunning();
  }
};

TEST_F(PlatformTest, AnUpdateIsForcedOfferedOrAbsent) {
  enum Outcome { None, Offered, Forced };
  struct {
    const char *least, *latest;
    Outcome android, ios;  // the first one's store knows itself whether there is one
  } cases[] = {
      {"1.0.0", "1.0.0", Offered, None},    {"4.3.0", "4.3.0", Offered, None},
      {"1.0.0", "4.3.1", Offered, Offered}, {"4.3.0.1", "5.0", Forced, Forced},
      {"", "5.0", Offered, Offered},        {"4.x", "newest", Offered, None},
  };
  ASSERT_EQ(AppVersion(), "4.3.0");
  for (std::string platform : {"android", "ios"}) {
    StartOn(platform, R"("updates": {"requestUpdateInfo": {"answer": true}})");
    for (const auto& [least, latest, android, ios] : cases) {
      SCOPED_TRACE(platform + " " + least + " " + latest);
      Services::Current().RemoteConfiguration->SetDefaults(
          {{"min_required_game_version", least}, {"latest_game_version", latest}}, [] {});
      auto check = Begin(Phone().CheckForUpdates(), 1);
      Outcome expected = platform == "ios" ? ios : android;
      EXPECT_EQ(Question() != nullptr, expected != None);
      EXPECT_EQ(IsRunning(check), expected != None);
      if (Question()) {
        EXPECT_EQ(Question()->Owner().ChildAt("buttons/later")->IsActive(), expected == Offered);
        Question()->OnStartUpdate();
        Run(1.5);
        if (platform == "android") {
          EXPECT_EQ(Screen() == "Popup - UpdateRequired", expected == Forced);
          EXPECT_EQ(LastCallOf("updates")["call"], "startImmediateUpdate");
        } else {
          EXPECT_EQ(Question() != nullptr, expected == Forced);  // its only button leads to the store again
        }
      }
      Managers::GlobalUi->CloseAllPopups();
      Run(0.5);
    }
    Quit();
  }
}

TEST_F(PlatformTest, AStoreThatNeverAnswersHoldsNobodyUp) {
  StartOn("android", R"("updates": "never")");
  auto check = Begin(Phone().CheckForUpdates(), 4.8);
  EXPECT_TRUE(IsRunning(check));
  Run(0.4);
  EXPECT_FALSE(IsRunning(check));
}

TEST_F(PlatformTest, TheCloudComesBeforeSavedGamesOfThePhone) {
  const std::string cloud = "\"cloud\": {\"folder\": \"" + (folder / "cloud").string() + "\"}";
  StartOn("android", cloud + R"(, "gameServices": {"signIn": {"answer": "Success"}})");
  RemoteSaveFile file;
  auto writeAndRead = [&] {
    file = {};
    Phone().WriteRemoteSaveFile("save", {1, 2}, Duration::OfSeconds(3));
    Run(0.5);
    Phone().GetRemoteSaveFile("save", [&](RemoteSaveFile loaded) { file = std::move(loaded); });
    Run(0.5);
  };
  writeAndRead();
  EXPECT_EQ(file.State, RemoteSaveFile::Presence::Unknown);  // nobody is signed in
  Begin(Phone().Authenticate(), 0.5);
  EXPECT_TRUE(Phone().IsAuthenticated());
  writeAndRead();
  EXPECT_TRUE(file.IsValid());
  EXPECT_EQ(CallsOf("gameServices"),
            "enableDebugLog activate signIn openSavedGame commitSavedGame openSavedGame readSavedGame");
  EXPECT_EQ(CallsOf("cloud"), "");

  Begin(Managers::HalcyonServices->InitializeHalcyonServices(), 0.5);
  Services::Current().CloudSession->SignInWithAccountToken("player");
  Run(0.5);
  writeAndRead();
  EXPECT_TRUE(file.IsValid());
  EXPECT_EQ(CallsOf("cloud"), "initialize signInWithAccountToken store loadFile loadInt64");
  EXPECT_EQ(LastCallOf("gameServices")["call"], "readSavedGame");
}

TEST_F(PlatformTest, WhoeverIsNotSignedInIsToldAndPlaysOn) {
  StartOn("android");
  auto signIn = Begin(Phone().Authenticate(), 2);
  EXPECT_TRUE(IsRunning(signIn));
  Managers::GlobalUi->CloseCurrentScreen();  // by whatever button
  Run(0.5);
  EXPECT_FALSE(IsRunning(signIn));
  Quit();
  StartOn("ios");
  EXPECT_FALSE(IsRunning(Begin(Phone().Authenticate(), 0.1)));
  EXPECT_EQ(Screen(), "Hud");
}

TEST_F(PlatformTest, TheBuildBringsTheTokensOfEachPhone) {
  Build("IOS_ATTRIBUTION_EVENTS=TutorialStart:abc123 TutorialEnd:def456\nANDROID_AD_UNIT_ID=00ff");
  StartOn("ios");
  EXPECT_EQ(Phone().GetAttributionEventByType(AttributionEvents::TutorialEnd), "def456");
  EXPECT_EQ(Phone().GetAttributionEventByType(AttributionEvents::None), "");
  EXPECT_THROW(Phone().GetAttributionEventByType(AttributionEvents(21)), engine::ArgumentOutOfRange);
  Quit();
  StartOn("android");
  EXPECT_EQ(Phone().AdUnitID(), "00ff");
}

TEST_F(PlatformTest, ALaterNotificationTakesThePlaceOfTheOneWithItsId) {
  StartOn("android", R"("notifications": {"lastOpenedId": {"answer": 1100}})");
  Phone().InitializeNotificationCenter();
  for (int hour : {8, 9}) Phone().ScheduleNotification(7, "Soup", "It is ready", DateTime(2024, 5, 9, hour));
  std::ifstream file(folder / "phone/services/notifications.json");
  auto pending = Json::parse(file);
  ASSERT_EQ(pending.size(), 1);
  EXPECT_EQ(pending[0]["at"], "2024-05-09 09:00");
  std::optional<int> opened;
  Begin(Phone().QueryLastRespondedNotification([&](std::optional<int> id) { opened = id; }), 0.1);
  EXPECT_EQ(opened, 1100);
}

}  // namespace
}  // namespace game
