#include "game/run/run_biomes_pool_config.h"

#include <algorithm>

#include "engine/log.h"
#include "engine/template.h"
#include "game/core/chance/random_picks.h"
#include "game/core/collections.h"
#include "game/progression/unlockable_mechanic_config.h"
#include "game/run/run_biome_config.h"

namespace game {

using namespace engine;
using BiomeList = ARunBiomesPoolConfig::BiomeList;
using Entries = std::vector<UnlockableBiomeConfig>;

REGISTER_TYPE(UnlockableBiomesConfig);
REGISTER_TYPE(PresetRunBiomesPoolConfig);
REGISTER_TYPE(RandomRunBiomesPoolConfig);
REGISTER_TYPE(SetSeedRunBiomesPoolConfig);

bool UnlockableBiomeConfig::IsUnlocked() const { return !_requiredUmc || _requiredUmc->IsUnlocked(); }

void PresetRunBiomesPoolConfig::InitializeBiomes(const BiomeList& biomes) {
  if (_biomes.empty()) _biomes = biomes;
}

Ref<RunBiomeConfig> PresetRunBiomesPoolConfig::GetNextBiomeConfig(int areaIndex,
                                                                  const std::vector<std::string>&,
                                                                  bool) const {
  if (_biomes.empty()) throw OperationInvalid(AssetName() + " has no biome");
  int last = static_cast<int>(_biomes.size()) - 1;
  if (areaIndex > last)
    Log::Error(fmt::format("There is no biome for area {} in {}", areaIndex, AssetName()));
  return _biomes[std::clamp(areaIndex, 0, last)];
}

BiomeList PresetRunBiomesPoolConfig::GetBiomeConfigs(int areasAmount, bool) const {
  return {_biomes.begin(),
          _biomes.begin() + std::clamp<int>(areasAmount, 0, static_cast<int>(_biomes.size()))};
}

namespace {

BiomeList BiomesOf(const Entries& entries, bool areForLastBoss) {
  BiomeList biomes;
  for (const auto& entry : entries)
    if (entry.IsLastBossBiome() == areForLastBoss) biomes.push_back(entry.Biome());
  return biomes;
}

}  // namespace

Entries RandomRunBiomesPoolConfig::GetUnlockedBiomes() const {
  Entries unlocked;
  std::ranges::copy_if(_unlockableBiomes->UnlockableBiomes(), std::back_inserter(unlocked),
                       &UnlockableBiomeConfig::IsUnlocked);
  return unlocked;
}

Ref<RunBiomeConfig> RandomRunBiomesPoolConfig::GetRandomUnlockedBiome(DeterministicRandom& stream) const {
  return RandomElement(BiomesOf(GetUnlockedBiomes(), false), &stream);
}

Ref<RunBiomeConfig> RandomRunBiomesPoolConfig::GetNextBiomeConfig(int,
                                                                  const std::vector<std::string>& alreadyUsed,
                                                                  bool isLastBossBiome) const {
  auto candidates = BiomesOf(GetUnlockedBiomes(), isLastBossBiome);
  if (!isLastBossBiome)
    std::erase_if(candidates, [&](auto& biome) { return Contains(alreadyUsed, biome->Id()); });
  auto drawn = RandomElement(candidates, &DeterministicRandom::Generation);
  return drawn ? drawn : AnyBiome();
}

// For an area that would have none: better a second time through the cellars than no room at all.
Ref<RunBiomeConfig> RandomRunBiomesPoolConfig::AnyBiome() const {
  Log::Error("No biome is left in " + AssetName());
  auto unlocked = BiomesOf(GetUnlockedBiomes(), false);
  return unlocked.empty() ? _unlockableBiomes->UnlockableBiomes().at(0).Biome() : unlocked.front();
}

BiomeList RandomRunBiomesPoolConfig::GetBiomeConfigs(int areasAmount, bool lastAreaIsBoss) const {
  BiomeList biomes;
  std::vector<std::string> used;
  for (int i = 0; i < areasAmount; ++i) {
    bool isLastBoss = lastAreaIsBoss && i == areasAmount - 1;
    biomes.push_back(RandomRunBiomesPoolConfig::GetNextBiomeConfig(i, used, isLastBoss));
    used.push_back(biomes.back()->Id());
  }
  return biomes;
}

Ref<RunBiomeConfig> SetSeedRunBiomesPoolConfig::GetNextBiomeConfig(int areaIndex,
                                                                   const std::vector<std::string>&,
                                                                   bool isLastBossBiome) const {
  auto biomes = GetBiomeConfigs(areaIndex + 1, isLastBossBiome);
  if (biomes.empty()) return AnyBiome();
  int last = static_cast<int>(biomes.size()) - 1;
  if (areaIndex > last)
    Log::Error(fmt::format("There is no biome for area {} in {}", areaIndex, AssetName()));
  return biomes[std::clamp(areaIndex, 0, last)];
}

BiomeList SetSeedRunBiomesPoolConfig::GetBiomeConfigs(int, bool) const {
  return GenerateBiomes(GetUnlockedBiomes(), _biomesAmount, _lastBiomeIsBoss);
}

BiomeList SetSeedRunBiomesPoolConfig::GenerateBiomes(const Entries& entries, int areasAmount,
                                                     bool lastAreaIsBoss) const {
  auto ordinary = BiomesOf(entries, false), forLastBoss = BiomesOf(entries, true), biomes = BiomeList();
  DeterministicRandom::Other.Initialize(_seed);  // whoever needs this stream seeds it first
  for (int i = 0; i < areasAmount; ++i) {
    auto& candidates = lastAreaIsBoss && i == areasAmount - 1 ? forLastBoss : ordinary;
    auto drawn = RandomElement(candidates, &DeterministicRandom::Other);
    biomes.push_back(drawn ? drawn : AnyBiome());
    std::erase(candidates, drawn);
  }
  return biomes;
}

}  // namespace game
