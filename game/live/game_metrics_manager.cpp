#include "game/live/game_metrics_manager.h"

#include <algorithm>

#include "engine/template.h"
#include "engine/world.h"
#include "game/core/managers.h"
#include "game/fighters/enemies/enemy_config.h"
#include "game/live/game_metrics.h"

namespace game {

using namespace engine;

REGISTER_TYPE(GameMetricsManager);

void GameMetricsManager::OnCreated() { Managers::GameMetrics = this; }

void GameMetricsManager::RegisterMetricEventHandler(const GameMetricEventHandler& handler) {
  _metricEventHandlers.push_back(handler);
}

void GameMetricsManager::UnregisterMetricEventHandler(const GameMetricEventHandler& handler) {
  auto last = std::find(_metricEventHandlers.rbegin(), _metricEventHandlers.rend(), handler);
  if (last != _metricEventHandlers.rend()) _metricEventHandlers.erase(std::next(last).base());
}

void GameMetricsManager::HandleEvent(GameMetricType type, const AGameMetricSpecifications& specifications,
                                     const GameMetricContext* context) {
  // Who comes or goes meanwhile counts from the next event on.
  for (const auto& handler : std::vector(_metricEventHandlers))
    if (!handler.IsDead())
      Guarded(this, "counting progress", [&] { handler(type, specifications, context); });
}

EnemyKilledGameMetricSpecifications::EnemyKilledGameMetricSpecifications(Ref<game::EnemyConfig> config,
                                                                         Ref<game::EnemyArchetype> archetype)
    : EnemyConfig(config), EnemyArchetype(archetype ? archetype : config->Archetype()) {}

}  // namespace game
