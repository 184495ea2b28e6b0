#include "game/live/game_metrics_manager.h"

#include <algorithm>
#include <optional>

#include "engine/template.h"
#include "engine/world.h"
#include "game/core/managers.h"
#include "game/fighters/enemies/enemy_config.h"
#include "game/live/game_metrics.h"
#include "game/progression/guild_controller.h"
#include "game/progression/progression_manager.h"
#include "game/run/run_manager.h"
#include "game/run/run_setup.h"
#include "game/run/run_specific_config.h"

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

namespace {
// A run counts until the player has left it, also after its end.
std::optional<GameMetricContext> ContextOfTheRun() {
  const auto& run = Managers::Run;
  if (!run || run->CurrentRunState() == CurrentRunState::None || !run->RunSetup) return {};
  const auto& setup = *run->RunSetup;
  const auto& guild = Managers::Progression->Guild;
  return GameMetricContext{.Character = guild ? guild->CurrentCharacter() : nullptr,
                           .AreaIndex = setup.CurrentAreaIndex,
                           .RandomSeed = setup.RandomSeed,
                           .Seed = setup.Seed,
                           .AscensionLevel = setup.DifficultyAscensionLevel,
                           .GameMode = setup.SpecificConfig->GameMode(),
                           .SpecificConfig = setup.SpecificConfig};
}
}  // namespace

void GameMetricsManager::HandleEvent(GameMetricType type, const AGameMetricSpecifications& specifications,
                                     const GameMetricContext* context) {
  auto ofTheRun = context ? std::nullopt : ContextOfTheRun();
  if (ofTheRun) context = &*ofTheRun;
  // Who comes or goes meanwhile counts from the next event on.
  for (const auto& handler : std::vector(_metricEventHandlers))
    if (!handler.IsDead())
      Guarded(this, "counting progress", [&] { handler(type, specifications, context); });
}

EnemyKilledGameMetricSpecifications::EnemyKilledGameMetricSpecifications(Ref<game::EnemyConfig> config,
                                                                         Ref<game::EnemyArchetype> archetype)
    : EnemyConfig(config), EnemyArchetype(archetype ? archetype : config->Archetype()) {}

}  // namespace game
