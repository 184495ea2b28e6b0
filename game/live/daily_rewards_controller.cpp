#include "game/live/daily_rewards_controller.h"

#include "engine/clock.h"
#include "engine/template.h"
#include "game/app/saves/save_manager.h"
#include "game/core/managers.h"
#include "game/core/sound/sound_manager.h"
#include "game/core/time/time_utils.h"
#include "game/progression/inventory_controller.h"
#include "game/progression/progression_manager.h"
#include "game/progression/unlockable_mechanic_config.h"
#include "game/ui/framework/global_ui_manager.h"
#include "game/ui/framework/lui_popup.h"

namespace game {

using namespace engine;

REGISTER_TYPE(DailyRewardsConfig);

void DailyRewardsConfig::FindMistakes(const FunctionRef<const std::string&>& tell) const {
  if (!DailyRewardsUmc) tell("DailyRewardsUmc is missing");
  if (CyclingRewards.empty()) tell("CyclingRewards has no reward");
  if (!OneTimeRewards.empty() && !FallbackIfAlreadyHasLastOneTimeReward.RewardItem())
    tell("FallbackIfAlreadyHasLastOneTimeReward is missing");
}

DailyRewardsController::DailyRewardsController(const SerializableDailyRewardsState* saved)
    : Config(Assets::Current().Load<DailyRewardsConfig>("DailyRewardsConfig")) {
  if (saved) {
    _currentProgress = saved->CurrentProgress;
    _hasObtainedOneTimeRewards = saved->HasObtainedOneTimeRewards;
    _lastClaimDate = DateTime::Clamped(saved->LastClaimTime);
    TimeUtils::NoteDayOfSave(_lastClaimDate);
  }
  if (Config->OneTimeRewards.empty()) _hasObtainedOneTimeRewards = true;
  // The lists may have become shorter.
  auto length = static_cast<int>(CurrentRewards().size());
  _currentProgress = length && _currentProgress > 0 ? _currentProgress % length : 0;
}

SerializableDailyRewardsState DailyRewardsController::ToSerializable() const {
  return {.CurrentProgress = _currentProgress,
          .HasObtainedOneTimeRewards = _hasObtainedOneTimeRewards,
          .LastClaimTime = _lastClaimDate.Ticks()};
}

const std::vector<RewardConfig>& DailyRewardsController::CurrentRewards() const {
  return _hasObtainedOneTimeRewards ? Config->CyclingRewards : Config->OneTimeRewards;
}

bool DailyRewardsController::IsNewDay() const { return TimeUtils::WasBeforeDailyReset(_lastClaimDate); }

bool DailyRewardsController::HasRewardToClaim() const {
  return Config->DailyRewardsUmc->IsUnlocked() && !CurrentRewards().empty() && IsNewDay();
}

bool DailyRewardsController::AlreadyHasLastOneTimeReward() const {
  const auto& rewards = Config->OneTimeRewards;
  return !rewards.empty() && Managers::Progression->Inventory->HasTracker(rewards.back().ItemId());
}

void DailyRewardsController::DisplayPopupIfRewardAvailable() const {
  if (!HasRewardToClaim()) return;
  const auto& popup = _hasObtainedOneTimeRewards ? Config->CyclingRewardsPopup : Config->OneTimeRewardsPopup;
  Managers::GlobalUi->OfferInThisScene([popup, gifts = Ref(this)] {
    if (!gifts || !gifts->HasRewardToClaim()) return;
    Managers::GlobalUi->InstantiatePopup(popup);
    Managers::SoundManager->PlayRewardObtainedSound();
  });
}

void DailyRewardsController::ClaimCurrentDayReward() {
  const auto& rewards = CurrentRewards();
  if (!IsNewDay() || rewards.empty()) return;
  auto index = static_cast<size_t>(_currentProgress);
  const auto* reward = &rewards[index];
  if (!_hasObtainedOneTimeRewards && index + 1 == rewards.size()) {
    if (AlreadyHasLastOneTimeReward()) reward = &Config->FallbackIfAlreadyHasLastOneTimeReward;
    _hasObtainedOneTimeRewards = true;
  }
  _currentProgress = static_cast<int>((index + 1) % rewards.size());
  _lastClaimDate = GameClock.LocalNow();
  Managers::Progression->ClaimReward(*reward, true, "DailyRewards");
  Managers::SaveManager->SaveCurrentProgressionInLocal();
}

}  // namespace game
