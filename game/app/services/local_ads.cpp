// Instead of an ad, a panel that lies over everything for a second.
#include <nlohmann/json.hpp>

#include "engine/assets.h"
#include "engine/world.h"
#include "game/app/services/ads_services.h"
#include "game/app/services/local_services.h"
#include "game/app/services/stand_in.h"

namespace game {

namespace {

using engine::Ref;

class LocalRewardedAds : public StandIn, public IRewardedAds {
 public:
  LocalRewardedAds() : StandIn("ads") {}

  void Initialize() override {
    Note("initialize");
    Answer("initialize", [this] { Initialized.Invoke(); });
  }

  void LoadRewarded(const std::string& unitId) override {
    Note("loadRewarded", {{"unit", unitId}});
    bool fails = Fails("loadRewarded");
    Answer("loadRewarded", [this, fails] {
      _isReady = !fails;
      (fails ? LoadFailed : Loaded).Invoke();
    });
  }

  bool IsRewardedReady(const std::string&) const override { return _isReady; }

  // The file may have it closed early: {"ads": {"showRewarded": {"answer": "closed"}}}.
  void ShowRewarded(const std::string& unitId, const std::string& placement) override {
    Note("showRewarded", {{"unit", unitId}, {"placement", placement}});
    _isReady = false;
    if (Fails("showRewarded")) return Answer("showRewarded", [this] { DisplayFailed.Invoke(); });
    bool isWatched = AnswerOf("showRewarded", "watched") == "watched";
    Answer("showRewarded", [=, this] {
      _panel = &engine::Instantiate(*engine::Assets::Current().Load<engine::SceneObject>("LocalAd"));
      Displayed.Invoke();
      Later(Length, [=, this] { End(isWatched, unitId, placement); });
    });
  }

 private:
  static constexpr double Length = 1;
  bool _isReady = false;
  Ref<engine::SceneObject> _panel;

  void End(bool isWatched, const std::string& unitId, const std::string& placement) {
    if (_panel) engine::Destroy(*_panel);
    if (isWatched) {
      RevenuePaid.Invoke({"local", placement, unitId, "REWARDED", 0.01});
      RewardReceived.Invoke();
    }
    Hidden.Invoke();
  }
};

// What the player has said is kept; before that the file tells it.
class LocalAdsConsent : public StandIn, public IAdsConsent {
 public:
  LocalAdsConsent() : StandIn("adsConsent") {}

  bool HasUserConsent() const override {
    auto answers = RememberedRecords({{"hasUserConsent", false}});
    return answers.empty() ? AnswerOf("hasUserConsent", false) : answers.back()["hasUserConsent"];
  }
  game::ConsentGeography ConsentGeography() const override {
    return AnswerOf("consentGeography", game::ConsentGeography::Elsewhere);
  }
  void SetUserConsent(bool consent) override {
    Note("setUserConsent", {{"consent", consent}});
    Remember({{"hasUserConsent", consent}});
  }
};

}  // namespace

void LocalServices::AddAds(Services& services) {
  services.Ads = std::make_shared<LocalRewardedAds>();
  services.AdsConsent = std::make_shared<LocalAdsConsent>();
}

}  // namespace game
