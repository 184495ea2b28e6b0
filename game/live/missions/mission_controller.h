#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/event.h"
#include "engine/text/localized_text.h"
#include "game/core/tables/identified_config.h"
#include "game/live/game_metric_filters.h"
#include "game/progression/rewards.h"
#include "game/save/mission_records.h"

namespace game {

enum class MissionGoalProgressType {
  Accumulative = 0,  // what is counted adds up
  KeepHighest = 1
};
enum class RewardState { Locked = 0, Claimable = 1, Claimed = 2, Display = 3 };

class MissionConfig : public IdentifiedConfig {
 public:
  AUTHORED(IdentifiedConfig, localizedDescription, metricType, typeSpecificationsFilter, contextFilter,
           valueRequired, progressType, rewards)

  const engine::LocalizedText& Description() const { return localizedDescription; }  // with tokens
  GameMetricType MetricType() const { return metricType; }
  const IGameMetricTypeSpecificationsFilter& TypeFilter() const { return *typeSpecificationsFilter; }
  const GameMetricContextFilter& ContextFilter() const { return contextFilter; }
  int ValueRequired() const { return valueRequired; }
  MissionGoalProgressType ProgressType() const { return progressType; }
  const std::vector<RewardConfig>& Rewards() const { return rewards; }

  void OnLoaded() override;
  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override;

 private:
  engine::LocalizedText localizedDescription;
  GameMetricType metricType{};
  GameMetricFilterPtr typeSpecificationsFilter;  // none in content: all of the type
  GameMetricContextFilter contextFilter;
  int valueRequired = 1;
  MissionGoalProgressType progressType{};
  std::vector<RewardConfig> rewards;
};
using MissionConfigs = std::vector<Ref<MissionConfig>>;

// Something to do, counted until it is done, and its reward. Hold it as MakeShared gives it: what it pays may
// replace it.
class MissionController : public engine::Object {
 public:
  using OnMissionUpdated = std::optional<engine::Handler<>>;  // after every change

  // Without a record it begins anew.
  explicit MissionController(Ref<MissionConfig> config, const SerializableMissionState* saved = nullptr,
                             OnMissionUpdated onMissionUpdated = {}, bool autoClaimRewards = false);
  SerializableMissionState ToSerializable() const { return {_currentProgress, _areRewardsClaimed}; }

  const Ref<MissionConfig> Config;
  const std::string& Id() const { return Config->Id(); }
  int CurrentProgress() const { return _currentProgress; }
  float CurrentProgressPercentage() const;                                          // up to 1
  bool IsValidated() const { return _currentProgress >= Config->ValueRequired(); }  // done
  bool AreRewardsClaimed() const { return _areRewardsClaimed; }
  bool CanRewardsBeClaimed() const { return IsValidated() && !_areRewardsClaimed; }
  RewardState GetRewardState() const;
  std::string GenerateDescription() const;

  void HandleGameMetricEvent(GameMetricType type, const AGameMetricSpecifications& specifications,
                             const GameMetricContext* context);
  // Once, and only when it is done.
  void ClaimRewards(const std::string& analyticsItemOrigin, bool showObtainedItemsPopup,
                    bool showRarityFxInPopup);
  void SetClaimed(bool areRewardsClaimed);  // gives nothing
  void ResetMission();
  void DevCheatValidateMission();              // done without doing it
  void ForceValidateMissionAndSetAsClaimed();  // gives nothing
  void DevCheatValidateAndClaimRewards(bool claimAnyway);

 private:
  int _currentProgress = 0;
  bool _areRewardsClaimed = false;
  OnMissionUpdated _onMissionUpdated;
  bool _autoClaimRewards;

  bool Counts(GameMetricType type, const AGameMetricSpecifications& specifications,
              const GameMetricContext* context) const;
  void TellUpdated() const;
};
using MissionPtr = std::shared_ptr<MissionController>;
using Missions = std::vector<MissionPtr>;

// What all holders of missions do with theirs. Saves know most of them by their ids.
Missions BuildMissions(const MissionConfigs& configs, const SerializableMissionsById* saved = nullptr,
                       bool autoClaimRewards = false,
                       const MissionController::OnMissionUpdated& onMissionUpdated = {});
SerializableMissionsById StatesOf(const Missions& missions);
void Tell(const Missions& missions, GameMetricType type, const AGameMetricSpecifications& specifications,
          const GameMetricContext* context);
Missions MissionsToClaim(const Missions& missions);
bool HasMissionToClaim(const Missions& missions);
MissionPtr FirstUnclaimed(const Missions& missions);  // else the last one; null when there is none
// At once, and shown together. They must be there to be claimed.
void ClaimRewardsOf(const Missions& missions, const std::string& analyticsItemOrigin,
                    bool showObtainedItemsPopup, bool showRarityFxInPopup);

}  // namespace game
