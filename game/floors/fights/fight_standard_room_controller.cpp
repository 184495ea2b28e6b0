#include "game/floors/fights/fight_standard_room_controller.h"

#include <algorithm>
#include <cmath>

#include "engine/log.h"
#include "engine/rounding.h"
#include "game/core/chance/random_picks.h"
#include "game/core/managers.h"
#include "game/core/misc_math.h"
#include "game/fighters/enemies/enemy_waves.h"
#include "game/floors/floor_generator.h"
#include "game/progression/ascension_controller.h"
#include "game/progression/item_kinds.h"
#include "game/progression/progression_manager.h"
#include "game/run/run_biome_config.h"
#include "game/run/run_blueprint_config.h"
#include "game/run/run_setup.h"

namespace game {

using namespace engine;

namespace {

struct Budget {
  int Total = 0, Wave = 0, BeforeRespawn = 0;
};

struct ArchetypeToPick {
  Ref<EnemyArchetype> Archetype;
  int StartingRatio = RoundHalfEven(Archetype->Ratio);
  int CurrentRatio = StartingRatio;  // how often it may still come
  void ResetCurrentRatio() { CurrentRatio = StartingRatio; }
};

int WeightOf(const EnemyArchetype& archetype) { return std::max(1, archetype.Weight); }
int WeightOf(const EnemyConfiguration& enemy) { return WeightOf(*enemy.EnemyArchetype); }
int WeightOf(const std::vector<EnemyConfiguration>& enemies) {
  int weight = 0;
  for (const auto& enemy : enemies) weight += WeightOf(enemy);
  return weight;
}

Budget BudgetOf(const RunSetupController& runSetup) {
  const auto& config = runSetup.CurrentSubAreaConfig();
  Budget budget{config.EnemiesTotalWeightPerRoom().GenerateWeightConfig(runSetup.CurrentFightRoomIndex()),
                config.EnemiesWavesWeight(), config.EnemiesWeightBeforeRespawn()};
  const auto& ascension = *Managers::Progression->Ascension;
  int level = runSetup.DifficultyAscensionLevel;
  auto scale = [](int& weight, float factor) { weight = RoundHalfEven(static_cast<float>(weight) * factor); };
  scale(budget.Total, ascension.GetEnemyTotalWeightScaling(level));
  scale(budget.Wave, ascension.GetEnemyWaveWeightScaling(level));
  scale(budget.BeforeRespawn, ascension.GetEnemyWeightBeforeRespawnScaling(level));
  budget.Wave = std::max(1, budget.Wave);
  return budget;
}

std::vector<ArchetypeToPick> Candidates(const RunSetupController& runSetup) {
  auto isAllowed = [&](const Ref<EnemyArchetype>& archetype) {
    return std::ranges::any_of(runSetup.CurrentSubAreaConfig().AllowedEnemyTypes(),
                               [&](const AllowedEnemyType& allowed) {
                                 return allowed.EnemyType() == archetype->EnemyType() &&
                                        allowed.StartingRoomIndex() <= runSetup.CurrentFightRoomIndex();
                               });
  };
  std::vector<ArchetypeToPick> candidates;
  for (const auto* archetypes : {&runSetup.CurrentBiomeConfig()->BiomeEnemies(),
                                 &runSetup.BlueprintCommonConfig().GlobalEnemyArchetypes()})
    for (const auto& archetype : *archetypes)
      if (isAllowed(archetype)) candidates.push_back({archetype});
  return candidates;
}

// In passes, in each of which nobody comes more often than its ratio, until nobody fits any more.
std::vector<Ref<EnemyArchetype>> DrawArchetypes(std::vector<ArchetypeToPick> candidates,
                                                int remainingWeight) {
  std::vector<Ref<EnemyArchetype>> drawn;
  for (bool hasDrawn = true; hasDrawn;) {
    hasDrawn = false;
    while (true) {
      std::vector<ArchetypeToPick*> fitting;
      for (auto& candidate : candidates)
        if (candidate.CurrentRatio > 0 && WeightOf(*candidate.Archetype) <= remainingWeight)
          fitting.push_back(&candidate);
      if (fitting.empty()) break;
      auto* pick = RandomElementByWeight(fitting, [](auto* candidate) { return candidate->CurrentRatio; });
      --pick->CurrentRatio;
      drawn.push_back(pick->Archetype);
      remainingWeight -= WeightOf(*pick->Archetype);
      hasDrawn = true;
    }
    for (auto& candidate : candidates) candidate.ResetCurrentRatio();
  }
  return drawn;
}

std::vector<EnemyConfiguration> Arm(const std::vector<Ref<EnemyArchetype>>& archetypes,
                                    const RunSetupController& runSetup) {
  auto schools = Shuffled(runSetup.CurrentAreaSetup().Schools);
  std::vector<EnemyConfiguration> enemies;
  for (size_t i = 0; i < archetypes.size(); ++i) {
    School school = schools.empty() ? School::None : schools[i % schools.size()];
    if (auto config = archetypes[i]->GetEnemyConfig(school, static_cast<int>(i)))
      enemies.push_back({config,
                         archetypes[i],
                         runSetup.CurrentRoom().EnemiesLevel,
                         runSetup.DifficultyAscensionLevel,
                         {},
                         {}});
    else
      Log::Error(fmt::format("{} has nobody of {}", archetypes[i]->AssetName(), NameOf(school)));
  }
  return enemies;
}

int CountWaves(const Budget& budget) {
  float waves = static_cast<float>(budget.Total) / static_cast<float>(budget.Wave);
  bool isRestTooSmall = budget.Total % budget.Wave < budget.BeforeRespawn;
  return std::max(1, static_cast<int>(isRestTooSmall ? std::floor(waves) : std::ceil(waves)));
}

// As many as the weight of a wave allows, by chance.
std::vector<EnemyConfiguration> TakeWave(std::vector<EnemyConfiguration>& pool, int weight) {
  std::vector<EnemyConfiguration> wave;
  while (weight > 0) {
    std::vector<size_t> fitting;
    for (size_t i = 0; i < pool.size(); ++i)
      if (WeightOf(pool[i]) <= weight) fitting.push_back(i);
    if (fitting.empty()) break;
    size_t chosen = RandomElement(fitting);
    weight -= WeightOf(pool[chosen]);
    wave.push_back(pool[chosen]);
    pool.erase(pool.begin() + static_cast<ptrdiff_t>(chosen));
  }
  return wave;
}

std::vector<EnemyWave> CutIntoWaves(std::vector<EnemyConfiguration> pool, const Budget& budget) {
  std::vector<EnemyWave> waves;
  for (int left = CountWaves(budget); left > 0 && !pool.empty(); --left) {
    auto enemies = TakeWave(pool, budget.Wave);
    if (!enemies.empty())
      waves.push_back({std::move(enemies), budget.BeforeRespawn + std::max(0, budget.Wave - WeightOf(pool))});
  }
  if (pool.empty()) return waves;
  Shuffle(pool, &DeterministicRandom::Generation);
  if (waves.empty()) waves.push_back({{}, budget.BeforeRespawn});
  for (size_t i = 0; i < pool.size(); ++i) waves[i % waves.size()].Enemies.push_back(pool[i]);
  return waves;
}

// No place is taken twice before all of them are. Homes come first, and their own appear there: in place of
// somebody heavier, the wave would be too light.
void Place(EnemyWave& wave, const std::vector<Ref<EnemySpawn>>& spawns) {
  std::vector<Ref<EnemySpawn>> free;
  for (auto& enemy : wave.Enemies) {
    if (free.empty()) {
      free = Shuffled(spawns);
      std::ranges::partition(free, [](const auto& spawn) { return !spawn->OverrideSpawnedEnemy; });
    }
    auto place = std::find_if(free.rbegin(), free.rend(), [&](const auto& spawn) {
      return !spawn->OverrideSpawnedEnemy || spawn->ForcedEnemy->Weight() >= WeightOf(enemy);
    });
    if (place == free.rend()) place = free.rbegin();
    const auto& spawn = **place;
    enemy.SpawnPosition = spawn.Owner().Position();
    if (spawn.OverrideSpawnedEnemy) {
      enemy.EnemyConfig = spawn.ForcedEnemy;
      enemy.EnemyArchetype = spawn.ForcedEnemy->Archetype();
    }
    free.erase(std::next(place).base());
  }
}

}  // namespace

void FightStandardRoomController::Initialize(FloorGenerator& floorGenerator, RunSetupController& runSetup,
                                             SingleRoomConfig& roomConfig) {
  _floorGenerator = &floorGenerator;
  auto budget = BudgetOf(runSetup);
  auto enemies = Arm(DrawArchetypes(Candidates(runSetup), budget.Total), runSetup);
  if (enemies.empty() || roomConfig.EnemySpawns.empty())
    return Log::Error("Nobody lives here, or has a place", roomConfig.Name());

  EnemyWaves = CutIntoWaves(std::move(enemies), budget);
  for (auto& wave : EnemyWaves) Place(wave, roomConfig.EnemySpawns);
  AssignLootToEnemies(runSetup);
}

void FightStandardRoomController::AssignLootToEnemies(const RunSetupController& runSetup) {
  std::vector<EnemyConfiguration*> enemies;
  for (auto& wave : EnemyWaves)
    for (auto& enemy : wave.Enemies) enemies.push_back(&enemy);
  for (const auto& loot : runSetup.CurrentSubAreaConfig().EnemiesLootConfig()) {
    int amount = loot.RewardAmount().RandomInBetween(&DeterministicRandom::Generation);
    auto parts = MiscMath::Split(amount, std::min(amount / 2, static_cast<int>(enemies.size())));
    Shuffle(enemies, &DeterministicRandom::Generation);
    for (size_t i = 0; i < parts.size(); ++i)
      enemies[i]->ItemsToLoot.push_back({loot.RewardConfig()->Id(), parts[i]});
  }
  AssignProgressionLootToEnemies(runSetup);
}

}  // namespace game
