#pragma once

#include <vector>

#include "engine/assets.h"
#include "game/live/missions/mission_controller.h"
#include "game/run/run_components_config.h"

namespace game {

class UnlockableMechanicConfig;

// A crack in the story's way: a kind of run, as deep as it always is.
class FractureLevelConfig : public engine::Asset {
 public:
  AUTHORED(engine::Asset, FractureDifficulty, RecommendedPowerLevel, RunSpecifics, Biomes, Missions,
           UnlockLevelUmc)
  int FractureDifficulty = 0;           // its ascension level
  int RecommendedPowerLevel = 0;        // for whoever tunes it
  Ref<RunSpecificConfig> RunSpecifics;  // its first completion reward says that it was won
  Ref<ARunBiomesPoolConfig> Biomes;
  MissionConfigs Missions;
  Ref<UnlockableMechanicConfig> UnlockLevelUmc;  // none: always open
};

class FractureModeConfig : public engine::Asset {
 public:
  AUTHORED(engine::Asset, RunBlueprint, FractureLevels)
  Ref<RunBlueprintConfig> RunBlueprint;                  // of every run there
  std::vector<Ref<FractureLevelConfig>> FractureLevels;  // saves know them by their places

  RunComponentsConfig RunOf(const FractureLevelConfig& level) const {
    return {RunBlueprint, level.RunSpecifics, level.Biomes};
  }

  // For whoever authors them.
  Ref<FractureLevelConfig> GetFractureLevelConfig(int corruptionLevel) const;  // the first; may be missing
  void OrderFractureLevelsByCorruptionLevel();
  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override;
};

}  // namespace game
