#include "game/live/missions/achievements_controller.h"

#include <algorithm>

#include "engine/template.h"
#include "game/core/managers.h"
#include "game/progression/unlockable_mechanic_config.h"

namespace game {

using namespace engine;

REGISTER_TYPE(AchievementsConfig);

namespace {
// Saves hold a mission as a list of goals, of which it has one. They know it by that.
const SerializableMissionState_Old* Saved(const SerializableAchievementsState& saved, const std::string& id) {
  auto found = std::ranges::find_if(saved.Missions, [&](const auto& mission) {
    return !mission.Goals.empty() && mission.Goals.begin()->first == id;
  });
  return found == saved.Missions.end() ? nullptr : &*found;
}
}  // namespace

AchievementsController::AchievementsController(const SerializableAchievementsState* saved,
                                               Ref<AchievementsConfig> config)
    : Config(std::move(config)) {
  Handler<> onMissionUpdated(this, [this] { OnAchievementsUpdated.Invoke(); });
  for (const auto& [type, configs] : Config->MissionsByType()) {
    Missions ladder;
    for (const auto& mission : configs) {
      SerializableMissionState state;
      if (const auto* old = saved ? Saved(*saved, mission->Id()) : nullptr)
        state = {old->Goals.begin()->second.CurrentProgress, old->AreRewardsClaimed};
      ladder.push_back(MakeShared<MissionController>(mission, &state, onMissionUpdated));
    }
    std::ranges::stable_sort(ladder, {},
                             [](const auto& mission) { return mission->Config->ValueRequired(); });
    MissionsByType.Set(type, std::move(ladder));
  }
  Managers::GameMetrics->RegisterMetricEventHandler({this, &AchievementsController::GameMetricsEventHandler});
}

void AchievementsController::Dispose() {
  Managers::GameMetrics->UnregisterMetricEventHandler(
      {this, &AchievementsController::GameMetricsEventHandler});
}

SerializableAchievementsState AchievementsController::ToSerializable() const {
  SerializableAchievementsState state;
  for (const auto& mission : AllMissions())
    state.Missions.push_back({mission->AreRewardsClaimed(), {{mission->Id(), {mission->CurrentProgress()}}}});
  return state;
}

Missions AchievementsController::AllMissions() const {
  Missions all;
  for (const auto& [type, ladder] : MissionsByType) std::ranges::copy(ladder, std::back_inserter(all));
  return all;
}

bool AchievementsController::IsUnlocked() const {
  return !Config->UnlockedUmc() || Config->UnlockedUmc()->IsUnlocked();
}

void AchievementsController::GameMetricsEventHandler(GameMetricType type,
                                                     const AGameMetricSpecifications& specifications,
                                                     const GameMetricContext* context) {
  if (!IsUnlocked()) return;
  for (const auto& [group, ladder] : MissionsByType) Tell(ladder, type, specifications, context);
}

bool AchievementsController::HasRewardsToClaim() const {
  return IsUnlocked() && HasMissionToClaim(AllMissions());
}

void AchievementsController::ClaimMission(const MissionPtr& mission) {
  mission->ClaimRewards("Achievements", true, false);
}
void AchievementsController::ClaimMissions(const Missions& missions) {
  ClaimRewardsOf(missions, "Achievements", true, true);
}

}  // namespace game
