#pragma once

#include <string>
#include <vector>

#include "engine/assets.h"
#include "game/core/engine_types.h"

namespace game {

class DeterministicRandom;
class RunBiomeConfig;
class UnlockableMechanicConfig;

class UnlockableBiomeConfig {
 public:
  AUTHORED(engine::None, _requiredUmc, _biome, _isLastBossBiome)
  bool IsUnlocked() const;
  const Ref<RunBiomeConfig>& Biome() const { return _biome; }
  bool IsLastBossBiome() const { return _isLastBossBiome; }  // for the last boss, and for nothing else

 private:
  Ref<UnlockableMechanicConfig> _requiredUmc;
  Ref<RunBiomeConfig> _biome;
  bool _isLastBossBiome = false;
};

class UnlockableBiomesConfig : public engine::Asset {
 public:
  AUTHORED(engine::Asset, _unlockableBiomes)
  const std::vector<UnlockableBiomeConfig>& UnlockableBiomes() const { return _unlockableBiomes; }

 private:
  std::vector<UnlockableBiomeConfig> _unlockableBiomes;
};

// Says where each area of a run lies.
class ARunBiomesPoolConfig : public engine::Asset {
 public:
  AUTHORED(engine::Asset)
  using BiomeList = std::vector<Ref<RunBiomeConfig>>;

  // Areas are counted as the blueprint has them, also past those that this run skips.
  virtual Ref<RunBiomeConfig> GetNextBiomeConfig(int areaIndex,
                                                 const std::vector<std::string>& alreadyUsedBiomesIds,
                                                 bool isLastBossBiome) const = 0;
  virtual BiomeList GetBiomeConfigs(int areasAmount,
                                    bool lastAreaIsBoss) const = 0;  // of a whole run, to show
};

// Always the same ones.
class PresetRunBiomesPoolConfig : public ARunBiomesPoolConfig {
 public:
  AUTHORED(ARunBiomesPoolConfig, _biomes)
  const BiomeList& Biomes() const { return _biomes; }
  void InitializeBiomes(const BiomeList& biomes);  // of one that is made for a single run

  Ref<RunBiomeConfig> GetNextBiomeConfig(int areaIndex, const std::vector<std::string>& alreadyUsedBiomesIds,
                                         bool isLastBossBiome) const override;
  BiomeList GetBiomeConfigs(int areasAmount, bool lastAreaIsBoss) const override;

 private:
  BiomeList _biomes;  // by area
};

// Any of those that the player has reached, none of them twice.
class RandomRunBiomesPoolConfig : public ARunBiomesPoolConfig {
 public:
  AUTHORED(ARunBiomesPoolConfig, _unlockableBiomes)
  std::vector<UnlockableBiomeConfig> GetUnlockedBiomes() const;
  Ref<RunBiomeConfig> GetRandomUnlockedBiome(DeterministicRandom& stream) const;

  Ref<RunBiomeConfig> GetNextBiomeConfig(int areaIndex, const std::vector<std::string>& alreadyUsedBiomesIds,
                                         bool isLastBossBiome) const override;
  BiomeList GetBiomeConfigs(int areasAmount, bool lastAreaIsBoss) const override;

 protected:
  Ref<UnlockableBiomesConfig> _unlockableBiomes;
  Ref<RunBiomeConfig> AnyBiome() const;
};

// Draws biomes by a seed of its own: whoever has reached the same ones gets the same run.
class SetSeedRunBiomesPoolConfig : public RandomRunBiomesPoolConfig {
 public:
  AUTHORED(RandomRunBiomesPoolConfig, _seed, _biomesAmount, _lastBiomeIsBoss)
  int BiomesAmount() const { return _biomesAmount; }
  bool LastBiomeIsBoss() const { return _lastBiomeIsBoss; }

  Ref<RunBiomeConfig> GetNextBiomeConfig(int areaIndex, const std::vector<std::string>& alreadyUsedBiomesIds,
                                         bool isLastBossBiome) const override;
  BiomeList GetBiomeConfigs(int areasAmount, bool lastAreaIsBoss) const override;
  BiomeList GenerateBiomes(const std::vector<UnlockableBiomeConfig>& entries, int areasAmount,
                           bool lastAreaIsBoss) const;

 private:
  int _seed = 0, _biomesAmount = 0;
  bool _lastBiomeIsBoss = true;
};

}  // namespace game
