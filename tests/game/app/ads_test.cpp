// Who gets the reward of an ad and when, however the ad goes.
#include "game/app/ads_manager.h"
#include "game/app/services/ads_services.h"
#include "game/core/managers.h"
#include "game/core/time/time_scale_manager.h"
#include "game/live/game_metrics_manager.h"
#include "game/pets_and_trees/global_upgrades.h"
#include "game/progression/progression_manager.h"
#include "game/ui/framework/global_ui_manager.h"
#include "tests/game/app/services_fixture.h"

namespace game {
namespace {

using engine::GameClock;

struct AdsTest : ServicesTest {
  void StartWith(const std::string& ads) {
    Start("{\"ads\": {" + ads + "}}");
    Managers::GameMetrics->RegisterMetricEventHandler(
        {&listener, [this](GameMetricType type, const auto&, const auto&) {
           watched += type == GameMetricType::WatchAds;
         }});
    Managers::Ads->InitializeAdsSdk([] {});
    Run(0.2);
  }
  void Watch() {
    asked = GameClock.realNow;
    Managers::Ads->ShowRewardedAd(
        AdsManager::InstantRevive, [this] { rewarded = GameClock.realNow - asked; },
        [this] { ended = GameClock.realNow - asked; });
  }
  static int Loads() {
    int count = 0;
    for (const auto& call : StandIn::CallsOf("ads")) count += call["call"] == "loadRewarded";
    return count;
  }

  double asked = 0, rewarded = -1, ended = -1;  // seconds after the question
  int watched = 0;
};

TEST_F(AdsTest, HoweverAnAdGoesWhoeverAskedHearsOfIt) {
  constexpr double Frame = 0.05, Ad = 1 + 2 * Frame;
  struct {
    const char* ads;
    double rewarded, ended;
    int watched;
  } cases[] = {
      {"", Ad + 0.5, -1, 1},
      {R"("showRewarded": {"answer": "closed"})", -1, Ad + 1, 0},
      {R"("showRewarded": {"fails": true})", 0.5 + Frame, -1, 1},
      {R"("loadRewarded": "never")", 0, -1, 0},  // there is none
      {R"("initialize": "never")", 0, -1, 0},
      {R"("showRewarded": "never")", -1, 10, 0},
  };
  for (const auto& [ads, whenRewarded, whenEnded, events] : cases) {
    SCOPED_TRACE(ads);
    rewarded = ended = -1;
    watched = 0;
    StartWith(ads);
    Managers::TimeScale->AddTimeScaleModification(1000, 0);  // whoever asks stands in a popup
    Watch();
    Run(12);
    EXPECT_NEAR(rewarded, whenRewarded, 2.5 * Frame);
    EXPECT_NEAR(ended, whenEnded, 2.5 * Frame);
    EXPECT_EQ(watched, events);
    EXPECT_FALSE(engine::Sound::Current().IsMuted());
    Quit();
  }
}

TEST_F(AdsTest, AnAdWhoseEndIsNeverToldIsFollowedByOthers) {
  StartWith(R"("showRewarded": "never")");
  Watch();
  Services::Current().Ads->Displayed.Invoke();
  Run(170);
  EXPECT_EQ(ended, -1) << "some are long";
  Run(15);
  EXPECT_GT(ended, 0);
  EXPECT_FALSE(engine::Sound::Current().IsMuted());
  EXPECT_TRUE(Managers::Ads->CanGetAd());
}

TEST_F(AdsTest, OneAdAtATimeAndNoneForWhoeverHasPaid) {
  StartWith("");
  int refused = 0;
  Watch();
  EXPECT_TRUE(engine::Sound::Current().IsMuted());
  Managers::Ads->ShowRewardedAd(AdsManager::RerollLootChoice, [] { FAIL(); }, [&] { ++refused; });
  EXPECT_EQ(refused, 1);
  Run(5);
  EXPECT_GT(rewarded, 0);

  Managers::Progression->GlobalUpgrades->PremiumPerks.HasAdRemoval = true;
  size_t calls = StandIn::CallsOf("ads").size();
  Watch();
  EXPECT_EQ(rewarded, 0);
  EXPECT_EQ(watched, 2);
  EXPECT_EQ(StandIn::CallsOf("ads").size(), calls);
}

TEST_F(AdsTest, WhoeverHasNoAdIsAskedAgainLaterAndLater) {
  StartWith(R"("loadRewarded": {"fails": 8})");
  std::string waits;
  double last = GameClock.now;
  for (int loads = Loads(); Loads() < 9 && GameClock.now < 500; app->Frame(0.05))
    if (Loads() > loads) {
      waits += std::to_string(std::lround(GameClock.now - last)) + " ";
      last = GameClock.now;
      loads = Loads();
    }
  EXPECT_EQ(waits, "2 4 8 16 32 64 64 ");
}

}  // namespace
}  // namespace game
