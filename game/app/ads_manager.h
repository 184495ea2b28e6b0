#pragma once

#include <functional>
#include <string>

#include "engine/component.h"
#include "engine/event.h"
#include "engine/text/localized_text.h"
#include "game/core/engine_types.h"
#include "game/ui/framework/inputs_hold.h"

namespace game {

struct AdRevenue;

// Shows advertisements for a reward. There is one at a time.
class AdsManager : public engine::Component {
 public:
  AUTHORED(engine::Component, _adCannotBeShownLocalizedText)
  using Action = std::function<void()>;

  // What each is shown for, as reports know it. The shop's goods name their own.
  static constexpr auto RerollLootChoice = "RerollLootChoice", InstantRevive = "InstantRevive",
                        RunRewardsMultiplier = "RunRewardsMultiplier", UnlockFountain = "UnlockFountain",
                        CommonCapsule = "CommonCapsule", RareCapsule = "RareCapsule",
                        PetStandardCapsule = "PetStandardCapsule",
                        GetExtraDailyModeTicket = "GetExtraDailyModeTicket",
                        GetExtraEventModeTicket = "GetExtraEventModeTicket",
                        GetExtraBiWeeklyEventModeTicket = "GetExtraBiWeeklyEventModeTicket";

  // Only the first call begins something; later ones are answered at once.
  void InitializeAdsSdk(Action onInitialized);
  bool IsInitialized() const { return _isInitialized; }

  virtual bool CanGetAd() const;   // one is ready to be shown
  bool CanAccessAdButton() const;  // or needn't be
  engine::SafeAction<> OnAvailabilityUpdated;

  // Calls one of the two in the end, maybe at once: whoever asked can give his buttons back. Where no ad can
  // be shown, the reward is given all the same.
  virtual void ShowRewardedAd(const std::string& placement, Action onRewarded,
                              Action onEndedWithoutReward = {});

  void OnCreated() override;
  void OnUpdate() override;

 private:
  enum class AdStatus { None = 0, Watched = 1, ShowFailed = 2 };

  engine::LocalizedText _adCannotBeShownLocalizedText;
  bool _isInitialized = false, _isInitializing = false;
  bool _isWatchingAd = false, _isGranting = false;
  InputsHold _inputs;  // from the ad to its reward
  AdStatus _adStatus = AdStatus::None;
  Action _onInitialized, _onRewarded, _onEndedWithoutReward;
  bool _isHidden = false;  // the ad is over
  float _patience = 0;     // with what the service tells next, in real seconds
  int _retryAttempt = 0;

  void OnSdkInitialized();
  void LoadRewardedAd();
  Routine LoadAfter(float seconds);
  Routine LoadNextAd();
  Routine Grant(AdStatus status);
  void EndWithoutReward();

  void OnLoaded();
  void OnLoadFailed();
  void OnDisplayed();
  void OnRevenuePaid(const AdRevenue& revenue);
  void OnHidden();
  void OnDisplayFailed();
  void OnRewardReceived() { _adStatus = AdStatus::Watched; }
};

}  // namespace game
