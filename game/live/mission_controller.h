#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/text/localized_text.h"
#include "game/core/tables/identified_config.h"
#include "game/live/game_metrics_manager.h"
#include "game/progression/rewards.h"
#include "game/save/mission_records.h"

namespace game {

enum class MissionGoalProgressType {
  Accumulative = 0,  // what is counted adds up
  KeepHighest = 1
};
enum class RewardState { Locked = 0, Claimable = 1, Claimed = 2, Display = 3 };

class MissionConfig : public IdentifiedConfig {};

// Something to do, counted until it is done, and its reward.
class MissionController : public engine::Object {
 public:
  // The event is raised after every change. Without a record it begins anew.
  MissionController(Ref<MissionConfig> config, const SerializableMissionState* saved,
                    engine::SafeAction<>* onMissionUpdated = nullptr, bool autoClaimRewards = false);
  SerializableMissionState ToSerializable() const;

  Ref<MissionConfig> Config;
  const std::string& Id() const;
  int CurrentProgress() const;
  float CurrentProgressPercentage() const;  // up to 1
  bool IsValidated() const;                 // done
  bool CanRewardsBeClaimed() const;
  RewardState GetRewardState() const;
  std::string GenerateDescription() const;

  void HandleGameMetricEvent(GameMetricType type, const AGameMetricSpecifications& specifications,
                             const GameMetricContext* context);
  void ClaimRewards(const std::string& analyticsItemOrigin, bool showObtainedItemsPopup,
                    bool showRarityFxInPopup);
  void SetClaimed(bool areRewardsClaimed);  // gives nothing
  void ResetMission();
  void DevCheatValidateMission();
  void ForceValidateMissionAndSetAsClaimed();  // gives nothing
  void DevCheatValidateAndClaimRewards(bool claimAnyway);
};
using MissionPtr = std::shared_ptr<MissionController>;

}  // namespace game
