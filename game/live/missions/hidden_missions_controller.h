#pragma once

#include "engine/event.h"
#include "game/live/missions/mission_controller.h"

namespace game {

class HiddenMissionsConfig : public engine::Asset {
 public:
  AUTHORED(engine::Asset, hiddenMissions)
  const MissionConfigs& HiddenMissions() const { return hiddenMissions; }

 private:
  MissionConfigs hiddenMissions;
};

// Missions that nobody sees. They pay by themselves.
class HiddenMissionsController : public engine::Object {
 public:
  explicit HiddenMissionsController(const SerializableHiddenMissionsState* saved);
  void Dispose();
  SerializableHiddenMissionsState ToSerializable() const { return {StatesOf(Missions)}; }

  const Ref<HiddenMissionsConfig> Config;
  const game::Missions Missions;
  MissionPtr CurrentMission() const { return FirstUnclaimed(Missions); }

 private:
  void GameMetricsEventHandler(GameMetricType type, const AGameMetricSpecifications& specifications,
                               const GameMetricContext* context) {
    Tell(Missions, type, specifications, context);
  }
};

}  // namespace game
