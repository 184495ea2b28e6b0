#pragma once

#include <functional>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "engine/assets.h"
#include "engine/date_time.h"
#include "engine/event.h"
#include "engine/ordered_map.h"
#include "game/core/engine_types.h"
#include "game/core/tables/values_with_ranges_config.h"
#include "game/progression/rewards.h"
#include "game/save/game_mode_records.h"

namespace game {

class IInventoryItemController;
class UnlockableMechanicConfig;

struct IdleRewardsRewardAmountConfig {
  AUTHORED(engine::None, AmountPerHour, ScalesWithLevels, PercentIncreasePerLevel)
  float AmountPerHour = 0;
  bool ScalesWithLevels = false;
  int PercentIncreasePerLevel = 0;  // counted from where its range starts
};

struct IdleRewardsRewardTypeConfig {
  AUTHORED(engine::None, RewardItem, RewardTypeUmc, AmountPerHourRanges)
  Ref<AInventoryItemConfig> RewardItem;
  Ref<UnlockableMechanicConfig> RewardTypeUmc;                                // none: it comes from the start
  ValuesWithRangesConfig<IdleRewardsRewardAmountConfig> AmountPerHourRanges;  // by guild rank
};

// The asset "IdleRewardsConfig".
class IdleRewardsConfig : public engine::Asset {
 public:
  AUTHORED(engine::Asset, RequiredUmc, MaxGenerationTime, MinDelayBetweenTwoClaims, RewardTypes,
           RewardsBoostTime, RewardBoostsConfig)
  Ref<UnlockableMechanicConfig> RequiredUmc;
  int MaxGenerationTime = 0, MinDelayBetweenTwoClaims = 0, RewardsBoostTime = 0;  // in minutes
  std::vector<IdleRewardsRewardTypeConfig> RewardTypes;
  std::vector<CostConfig> RewardBoostsConfig;  // of the first boost of a day, of the second, and so on

  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override;
};

// One of the items that come by themselves.
class IdleRewardsRewardTypeController : public engine::Object {
 public:
  IdleRewardsRewardTypeController(IdleRewardsRewardTypeConfig config,
                                  const SerializableIdleRewardsRewardTypeState* saved);
  SerializableIdleRewardsRewardTypeState ToSerializable() const { return {LastClaimTime.Ticks()}; }

  const IdleRewardsRewardTypeConfig Config;
  engine::DateTime LastClaimTime;  // what came since then was not claimed yet

  bool IsUnlocked() const;
  float GetAmountPerHour() const;
  int GetRewardsAmountForTime(engine::Duration time) const;
  int GetRewardsAmountSinceLastClaim(engine::DateTime now, engine::Duration cap) const;
  // Everything whole was claimed. What has begun goes on.
  void UpdateLastClaimTime(engine::DateTime now);

 private:
  double WholeUnitsIn(engine::Duration time) const;
  void BeginOnceUnlocked(const IInventoryItemController&, int);
};

// The Pot: what comes to the player while nobody plays. It holds what some hours bring, and a few times a day
// it can be brought to the boil.
class IdleRewardsController : public engine::Object {
 public:
  explicit IdleRewardsController(const SerializableIdleRewardsState* saved);
  SerializableIdleRewardsState ToSerializable() const;

  const Ref<IdleRewardsConfig> Config;
  engine::DateTime LastClaimTime;
  engine::OrderedMap<std::string, std::shared_ptr<IdleRewardsRewardTypeController>> RewardTypes;  // by item
  engine::SafeAction<> OnIdleRewardsUpdated;

  int MaxGenerationTime() const;  // in minutes, with upgrades, as is the next
  int RewardsBoostTime() const;
  engine::Duration TimeSinceLastClaim() const;
  engine::Duration CurrentGenerationTime() const;
  bool IdleRewardsFullyCharged() const { return TimeSinceLastClaim() >= Cap(); }
  int GetShardsGenerationPerHour() const;

  using Rewards = std::vector<std::pair<Ref<IRewardItem>, int>>;
  Rewards GetPendingRewards() const;
  Rewards GetRewardsForTime(int minutes) const;
  void ClaimRewardsForTime(int minutes, bool showObtainedItemsPopup) const;
  void ClaimPendingRewards();

  // Null when there is none left today. An advertisement that can't be shown is passed over.
  const CostConfig* GetNextBoostCost();
  int GetRemainingBoostsAmount();
  void UseRewardBoost(const std::function<void()>& onBoosted);

 private:
  int _usedRewardBoostsAmount = 0;  // since the last daily reset
  engine::DateTime _lastRewardBoostUseTime;

  engine::Duration Cap() const { return engine::Duration::OfMinutes(MaxGenerationTime()); }
  void BeginOnceUnlocked(const IInventoryItemController&, int);
  void ResetBoostsIfNecessary();
  void ClaimBoostRewards();
  void OnClaimed();
};

}  // namespace game
