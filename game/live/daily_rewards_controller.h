#pragma once

#include <vector>

#include "engine/assets.h"
#include "engine/date_time.h"
#include "game/core/engine_types.h"
#include "game/progression/rewards.h"
#include "game/save/progression_records.h"

namespace game {

class UnlockableMechanicConfig;

// The asset "DailyRewardsConfig". One for each day, first those that are given once, then the others in turn.
class DailyRewardsConfig : public engine::Asset {
 public:
  AUTHORED(engine::Asset, DailyRewardsUmc, OneTimeRewards, OneTimeRewardsPopup,
           FallbackIfAlreadyHasLastOneTimeReward, CyclingRewards, CyclingRewardsPopup)

  Ref<UnlockableMechanicConfig> DailyRewardsUmc;
  std::vector<RewardConfig> OneTimeRewards, CyclingRewards;
  engine::AssetRef<engine::SceneObject> OneTimeRewardsPopup, CyclingRewardsPopup;
  RewardConfig FallbackIfAlreadyHasLastOneTimeReward;

  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override;
};

// A gift for each day on which the player comes. A day that is missed costs nothing.
class DailyRewardsController : public engine::Object {
 public:
  explicit DailyRewardsController(const SerializableDailyRewardsState* saved);
  SerializableDailyRewardsState ToSerializable() const;

  const Ref<DailyRewardsConfig> Config;

  int CurrentProgress() const { return _currentProgress; }  // the next one in the current list
  bool HasObtainedOneTimeRewards() const { return _hasObtainedOneTimeRewards; }
  const std::vector<RewardConfig>& CurrentRewards() const;
  bool HasRewardToClaim() const;
  bool AlreadyHasLastOneTimeReward() const;

  void DisplayPopupIfRewardAvailable() const;  // after those that wait already
  void ClaimCurrentDayReward();                // nothing when today's was claimed

 private:
  int _currentProgress = 0;
  bool _hasObtainedOneTimeRewards = false;
  engine::DateTime _lastClaimDate;

  bool IsNewDay() const;
};

}  // namespace game
