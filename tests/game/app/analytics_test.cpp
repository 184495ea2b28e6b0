// What leaves the device, from which builds, and when.
#include "game/app/analytics_manager.h"
#include "game/app/services/ads_services.h"
#include "game/core/managers.h"
#include "game/core/settings_manager.h"
#include "game/progression/inventory_item_config.h"
#include "game/progression/progression_manager.h"
#include "game/progression/progression_state.h"
#include "game/run/run_biomes_pool_config.h"
#include "game/run/run_blueprint_config.h"
#include "game/run/run_components_config.h"
#include "game/run/run_manager.h"
#include "game/run/run_specific_config.h"
#include "tests/game/app/services_fixture.h"

namespace game {
namespace {

struct AnalyticsTest : ServicesTest {
  static AnalyticsManager& Analytics() { return *Managers::Analytics; }
  void StartBuild(const std::string& type, const std::string& script = "{}") {
    Build("BUILD_TYPE=" + type +
          "\nIOS_ATTRIBUTION_EVENTS=TutorialStart:start1 TenRunsFinished:ten010 SixRuns:six");
    Start(script);
    Managers::Settings->SetGatheredConsent();
  }
  void Initialize() {
    Managers::Settings->StartRoutine(Analytics().InitializeAnalyticsAsync());
    Run(0.5);
  }
  static std::vector<Json> Events() {
    std::vector<Json> events;
    for (const auto& call : StandIn::CallsOf("analytics"))
      if (call["call"] == "logEvent") events.push_back(call);
    return events;
  }
  static std::string NamesOf(const std::vector<Json>& events) {
    std::string names;
    for (const auto& event : events) names += event["name"].get<std::string>() + " ";
    return names;
  }
  void LoseARun() {
    auto& assets = engine::Assets::Current();
    RunComponentsConfig components(assets.Load<RunBlueprintConfig>("OneArea"),
                                   assets.Load<RunSpecificConfig>("Chapter1Run"),
                                   assets.Load<ARunBiomesPoolConfig>("CellarsOnly"));
    ASSERT_TRUE(Managers::Run->StartRun(components, {.Seed = 7, .SkipEnterPortalCutscene = true}));
    Run(3);
    Analytics().OnFightRoomStartEvent(RoomType::Fight);
    Managers::Run->RunStats.AreaDamageByEnemy["Grub"] = 12;
    Managers::Run->RunEndDefeat(false);
  }
};

TEST_F(AnalyticsTest, ARunIsToldWithItsPlacesFromPublishedBuildsOnly) {
  StartBuild("PROD");
  Initialize();
  LoseARun();
  auto events = Events();
  ASSERT_EQ(NamesOf(events), "level_start enemy_damage level_end ");
  EXPECT_EQ(events[0]["parameters"].dump(),
            R"({"level_name":"Chapter1_C00_A01_S01_R00","character":"Hob","current_runs_amount":0})");
  EXPECT_EQ(
      events[1]["parameters"].dump(),
      R"({"level_name":"Chapter1_C00_A01","content_type":"Grub","value":12,"character":"Hob","current_runs_amount":0})");
  EXPECT_EQ(events[2]["parameters"]["success"], 0.0);
  EXPECT_EQ(events[2]["parameters"]["level_name"], "Chapter1_C00_A01_S01_R00");
  Quit();

  StartBuild("DEV");
  Initialize();
  LoseARun();
  EXPECT_EQ(NamesOf(Events()), "");
}

TEST_F(AnalyticsTest, WhereNobodyAnswersTheGameHasItsOwnValues) {
  Start(R"({"analytics": {"checkDependencies": {"answer": "Missing"}}})");
  Initialize();
  EXPECT_NE(Services::Current().RemoteConfiguration->Text("fanarts"), "");
}

TEST_F(AnalyticsTest, NothingIsToldBeforeThePlayerWasAskedNorKeptForLater) {
  Start(R"({"analytics": {"checkDependencies": {"after": 2}}})");
  Initialize();
  Managers::Settings->SetGatheredConsent();
  Analytics().OnCutsceneStarted("early");
  Run(3);
  EXPECT_TRUE(Analytics().AnalyticsInitializationIsOver());
  Analytics().OnCutsceneStarted("told");
  engine::SettingsStore::Current().Delete("has-gathered-consent");
  Analytics().OnCutsceneStarted("unasked");
  ASSERT_EQ(Events().size(), 1);
  EXPECT_EQ(Events()[0]["parameters"].dump(), R"({"content_type":"told","current_runs_amount":0})");
  Quit();

  Start(R"({"analytics": {"checkDependencies": {"answer": "Missing"}}})");
  Managers::Settings->SetGatheredConsent();
  Initialize();
  EXPECT_TRUE(Analytics().AnalyticsInitializationIsOver());
  Analytics().OnCutsceneStarted("dropped");
  EXPECT_EQ(Events().size(), 0);
}

TEST_F(AnalyticsTest, MilestonesNeedATokenAndTheirNumberOfRuns) {
  StartBuild("PROD");
  Analytics().InitializeAttribution();
  Analytics().InitializeAttribution();  // the start screen may come again
  for (int runs = 1; runs <= 11; ++runs) {
    Managers::Progression->ProgressionState->AttemptedRunsCount = runs;
    Analytics().OnRunEnded();
  }
  Analytics().OnTutorialRunStarted();
  Analytics().OnTutorialRunEnded();
  EXPECT_EQ(CallsOf("attribution"), "sendPartnerOptions start track track");
  EXPECT_EQ(StandIn::CallsOf("attribution")[2]["token"], "ten010");
  EXPECT_EQ(StandIn::CallsOf("attribution")[3]["token"], "start1");
  EXPECT_EQ(StandIn::CallsOf("attribution")[1]["environment"], "production");
}

TEST_F(AnalyticsTest, WhereDataIsProtectedPartnersHearWhatThePlayerHasAllowed) {
  for (bool hasConsent : {false, true}) {
    Start(std::string(R"({"adsConsent": {"consentGeography": {"answer": 1}, "hasUserConsent": {"answer": )") +
          (hasConsent ? "true" : "false") + "}}}");
    Analytics().InitializeAttribution();
    EXPECT_EQ(StandIn::CallsOf("attribution")[0]["options"].dump(),
              hasConsent ? R"({"eea":"1","ad_personalization":"1","ad_user_data":"1"})"
                         : R"({"eea":"1","ad_personalization":"0","ad_user_data":"0"})");
    Quit();
  }
}

TEST_F(AnalyticsTest, ThePlayerIsAskedForAReviewEveryFifteenDays) {
  Start(R"({"platform": "android"})");
  auto now = engine::GameClock.LocalNow();
  auto ask = [&](double daysAgo, bool bypass) {
    Managers::Settings->SetLastReviewRequestDate(now.AddDays(-daysAgo));
    size_t before = StandIn::CallsOf("reviews").size();
    Analytics().RequestReviewFlow(bypass);
    Run(0.2);
    return StandIn::CallsOf("reviews").size() > before;
  };
  EXPECT_FALSE(ask(14, false));
  EXPECT_TRUE(ask(14, true));
  EXPECT_TRUE(ask(15, false));
  EXPECT_LT(Managers::Settings->TimeSinceLastReviewRequest().TotalDays(), 1);
}

}  // namespace
}  // namespace game
