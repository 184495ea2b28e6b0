#include "game/app/ads_manager.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/clock.h"
#include "engine/log.h"
#include "engine/template.h"
#include "engine/world.h"
#include "game/app/analytics_manager.h"
#include "game/app/env.h"
#include "game/app/platform/platform_utilities.h"
#include "game/app/services/ads_services.h"
#include "game/app/services/services.h"
#include "game/core/managers.h"
#include "game/core/sound/sound_manager.h"
#include "game/live/game_metrics.h"
#include "game/live/game_metrics_manager.h"
#include "game/pets_and_trees/global_upgrades.h"
#include "game/progression/progression_manager.h"
#include "game/ui/framework/global_ui_manager.h"

namespace game {

using namespace engine;

REGISTER_TYPE(AdsManager);

namespace {

// Real seconds.
constexpr double BeforeNextAd = 2, BeforeReward = 0.25;
constexpr float LongestWaitForAd = 9, LongestAd = 180, LongestWaitForReward = 1;

IRewardedAds& Service() { return *Services::Current().Ads; }
std::string Unit() { return Managers::PlatformUtilities->AdUnitID(); }

bool HasAdRemoval() {
  const auto& progression = Managers::Progression;
  return progression && progression->GlobalUpgrades && progression->GlobalUpgrades->PremiumPerks.HasAdRemoval;
}

void TellWatched() {
  Managers::GameMetrics->HandleEvent(GameMetricType::WatchAds, WatchedAdGameMetricSpecifications());
}

}  // namespace

void AdsManager::OnCreated() { Managers::Ads = this; }

// The service.

void AdsManager::InitializeAdsSdk(Action onInitialized) {
  if (_isInitialized || _isInitializing) return onInitialized();
  _isInitializing = true;
  _onInitialized = std::move(onInitialized);
  Service().Initialized += {this, &AdsManager::OnSdkInitialized};
  Service().Initialize();
}

void AdsManager::OnSdkInitialized() {
  if (std::exchange(_isInitialized, true)) return;
  _isInitializing = false;
  auto& ads = Service();
  ads.Loaded += {this, &AdsManager::OnLoaded};
  ads.LoadFailed += {this, &AdsManager::OnLoadFailed};
  ads.Displayed += {this, &AdsManager::OnDisplayed};
  ads.RevenuePaid += {this, &AdsManager::OnRevenuePaid};
  ads.Hidden += {this, &AdsManager::OnHidden};
  ads.DisplayFailed += {this, &AdsManager::OnDisplayFailed};
  ads.RewardReceived += {this, &AdsManager::OnRewardReceived};
  LoadRewardedAd();
  std::exchange(_onInitialized, nullptr)();
}

void AdsManager::OnLoaded() {
  _retryAttempt = 0;
  OnAvailabilityUpdated.Invoke();
}

void AdsManager::LoadRewardedAd() { Service().LoadRewarded(Unit()); }

void AdsManager::OnLoadFailed() {
  constexpr int MostDoublings = 6;
  StartRoutine(LoadAfter(std::exp2f(static_cast<float>(std::min(MostDoublings, ++_retryAttempt)))));
}
Routine AdsManager::LoadAfter(float seconds) {
  co_await Seconds(seconds);
  LoadRewardedAd();
}
Routine AdsManager::LoadNextAd() {
  co_await NextFrame();
  co_await RealSeconds(BeforeNextAd);
  LoadRewardedAd();
}

bool AdsManager::CanGetAd() const { return _isInitialized && Service().IsRewardedReady(Unit()); }
bool AdsManager::CanAccessAdButton() const { return HasAdRemoval() || CanGetAd(); }

// One ad.

void AdsManager::ShowRewardedAd(const std::string& placement, Action onRewarded,
                                Action onEndedWithoutReward) {
  if (_isWatchingAd || _isGranting) {  // its reward belongs to whoever asked for it
    if (onEndedWithoutReward) onEndedWithoutReward();
    return;
  }
  _adStatus = AdStatus::None;
  if (HasAdRemoval()) {
    TellWatched();
    return onRewarded();
  }
  if (!CanGetAd()) {
    if (!_isInitialized) Log::Info("There are no ads yet");
    Managers::GlobalUi->OpenSimplePopup(_adCannotBeShownLocalizedText.Text());
    return onRewarded();
  }
  Managers::SoundManager->SetMute(true);
  _onRewarded = std::move(onRewarded);
  _onEndedWithoutReward = std::move(onEndedWithoutReward);
  _isWatchingAd = true;
  _inputs.Set(UiInputsState::NoInputs);
  _isHidden = false;
  _patience = LongestWaitForAd;
  Service().ShowRewarded(Unit(), placement);
  OnAvailabilityUpdated.Invoke();
}

void AdsManager::OnDisplayed() { _patience = LongestAd; }

void AdsManager::OnRevenuePaid(const AdRevenue& revenue) {
  bool isTestVersion = EnvUtils::GetCurrentBuildType() != BuildType::Prod.InternalName;
  if (!isTestVersion) Managers::Analytics->OnRewardedAdCompletelyWatched(revenue);
}

// The reward may be told a moment later.
void AdsManager::OnHidden() {
  _isHidden = true;
  _patience = LongestWaitForReward;
  StartRoutine(LoadNextAd());
}

void AdsManager::OnDisplayFailed() {
  _adStatus = AdStatus::ShowFailed;
  StartRoutine(LoadNextAd());
}

void AdsManager::OnUpdate() {
  if (!_isWatchingAd) return;
  _patience -= std::min(GameClock.realDelta, Clock::LongestDelta);  // the game may rest below an ad
  if (_adStatus != AdStatus::None) {
    _isWatchingAd = false;
    _isGranting = true;
    StartRoutine(Grant(std::exchange(_adStatus, AdStatus::None)));
  } else if (_patience <= 0) {
    _isHidden ? EndWithoutReward() : OnHidden();  // some services never tell of the end
  }
}

Routine AdsManager::Grant(AdStatus status) {
  co_await NextFrame();
  co_await RealSeconds(BeforeReward);
  Managers::SoundManager->SetMute(false);
  Guarded(this, "telling of an ad", [status] {  // what was earned is given all the same
    TellWatched();
    if (status == AdStatus::ShowFailed) Managers::Analytics->OnRewardedAdShowFailedRewardGranted();
  });
  co_await RealSeconds(BeforeReward);
  _isGranting = false;
  _inputs.Release();
  _onEndedWithoutReward = nullptr;
  if (auto onRewarded = std::exchange(_onRewarded, nullptr)) onRewarded();
  co_await RealSeconds(BeforeReward);
  if (!_isWatchingAd) Managers::SoundManager->SetMute(false);  // some ads give the sound back late
}

void AdsManager::EndWithoutReward() {
  _isWatchingAd = false;
  _inputs.Release();
  _onRewarded = nullptr;
  Managers::SoundManager->SetMute(false);
  if (auto onEnded = std::exchange(_onEndedWithoutReward, nullptr)) onEnded();
}

}  // namespace game
