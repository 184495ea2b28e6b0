// The stand-ins answer as real services do: later than they were asked, maybe badly, maybe never.
#include "game/app/services/ads_services.h"
#include "game/app/services/analytics_services.h"
#include "game/app/services/cloud_services.h"
#include "game/app/services/phone_services.h"
#include "game/app/services/store_services.h"
#include "tests/game/app/services_fixture.h"

namespace game {
namespace {

using engine::GameClock;

struct StandInTest : ServicesTest {
  // Seconds until the answer, rounded up to frames; -1 when none comes.
  double Ask() {
    double asked = GameClock.realNow, answered = -1;
    Services::Current().Analytics->CheckDependencies([&](auto) { answered = GameClock.realNow - asked; });
    EXPECT_EQ(answered, -1) << "within the call";
    Run(3);
    return answered;
  }
};

TEST_F(StandInTest, TheFileTellsWhenAnAnswerComes) {
  struct {
    const char* script;
    double seconds;
  } cases[] = {
      {"{}", 0.05},
      {R"({"analytics": {"checkDependencies": {"after": 2}}})", 2},
      {R"({"analytics": {"all": {"after": 1}}})", 1},
      {R"({"analytics": {"checkDependencies": "never"}})", -1},
      {R"({"analytics": "never"})", -1},
      {R"({"all": "never"})", -1},
      {R"({"all": "never", "analytics": {}})", 0.05},
  };
  for (const auto& [script, seconds] : cases) {
    Start(script);
    EXPECT_NEAR(Ask(), seconds, 0.01) << script;
    EXPECT_EQ(CallsOf("analytics"), "checkDependencies");
    Quit();
  }
}

TEST_F(StandInTest, AnAdIsWatchedClosedEarlyOrNotEvenLoaded) {
  struct {
    const char *script, *events;
  } cases[] = {
      {"{}", "loaded displayed paid rewarded hidden "},
      {R"({"ads": {"showRewarded": {"answer": "closed"}}})", "loaded displayed hidden "},
      {R"({"ads": {"showRewarded": {"fails": true}}})", "loaded failed "},
      {R"({"ads": {"loadRewarded": {"fails": 2}}})",
       "missing missing loaded displayed paid rewarded hidden "},
  };
  for (const auto& [script, expected] : cases) {
    Start(script);
    auto& ads = *Services::Current().Ads;
    std::string events;
    auto hear = [&](auto& event, std::string name) {
      event += {&listener, [&events, name] { events += name + " "; }};
    };
    hear(ads.Loaded, "loaded");
    hear(ads.LoadFailed, "missing");
    hear(ads.Displayed, "displayed");
    hear(ads.RewardReceived, "rewarded");
    hear(ads.Hidden, "hidden");
    hear(ads.DisplayFailed, "failed");
    ads.RevenuePaid += {&listener, [&events](const AdRevenue&) { events += "paid "; }};
    while (!ads.IsRewardedReady("unit")) {
      ads.LoadRewarded("unit");
      Run(0.1);
    }
    ads.ShowRewarded("unit", "InstantRevive");
    Run(1.5);
    EXPECT_EQ(events, expected) << script;
    Quit();
  }
}

TEST_F(StandInTest, FetchedValuesLieOverTheDefaults) {
  Start(R"({"remoteConfiguration": {"values": {"oldest": "2.0.0"}}})");
  auto& remote = *Services::Current().RemoteConfiguration;
  remote.SetDefaults({{"oldest", "1.0.0"}, {"amount", int64_t{3}}, {"strict", true}}, [] {});
  EXPECT_EQ(remote.Text("oldest"), "1.0.0");
  remote.FetchAndActivate([](bool) {});
  Run(0.1);
  EXPECT_EQ(remote.Text("oldest"), "2.0.0");
  EXPECT_EQ(remote.Int64("amount"), 3);
  EXPECT_TRUE(remote.Flag("strict"));
  EXPECT_EQ(remote.Text("amount"), "");
}

TEST_F(StandInTest, WhatItRemembersMayHaveAnyShape) {
  auto memory = folder / "phone" / "services";
  std::filesystem::create_directories(memory);
  for (const char* text :
       {"{}", "[{}]", "[7, null]", "null", "nonsense", R"([{"transaction": 1, "id": "x"}])"}) {
    SCOPED_TRACE(text);
    for (const char* service : {"store", "adsConsent", "notifications"})
      std::ofstream(memory / (std::string(service) + ".json")) << text;
    Start();
    Services::Current().Store->FetchPurchases();
    Services::Current().Notifications->Cancel(1);
    EXPECT_FALSE(Services::Current().AdsConsent->HasUserConsent());
    Run(0.2);
    EXPECT_EQ(errors, 0) << log;
    Services::Current().AdsConsent->SetUserConsent(true);
    EXPECT_TRUE(Services::Current().AdsConsent->HasUserConsent());
    Quit();
  }
}

TEST_F(StandInTest, OnlyPagesOfTheWebAreOpened) {
  Start();
  for (const char* address :
       {"file:///etc/passwd", "--version", "javascript:alert(1)", "https://example.com/a b;ls"})
    Services::Current().Links->Open(address);
  EXPECT_EQ(CallsOf("links"), "open");
  EXPECT_EQ(errors, 3);
}

}  // namespace
}  // namespace game
