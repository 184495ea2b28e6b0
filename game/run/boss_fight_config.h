#pragma once

#include <vector>

#include "engine/assets.h"
#include "game/core/engine_types.h"

namespace game {

class CutsceneConfig;
class FightRoomEventsConfig;
class InventoryItemTrackerConfig;
class RunBiomeConfig;

// A fight against a boss, and what is told around it.
class BossFightConfig : public engine::Asset {
 public:
  AUTHORED(engine::Asset, _biome, _bossFightEvents, _harderBossFightEvents, _skipRoomEntranceCutscene,
           _hasBeforeFightFirstTimeCutscene, _beforeFightFirstTimeCutscene,
           _beforeFightFirstTimeCutsceneWatchedTracker, _beforeFightCutscene, _keepPlayerInSprintState,
           _afterFightCutscene, _instantiateRoomRewardBeforeCutscene, _playAfterFightCutsceneWhenResumingRun,
           _afterFightCutsceneWhenResumingRun, _afterFightCutsceneRequiresBossSpawn,
           _skipAfterFightCutsceneIfNoRewards)
  using Cutscene = engine::AssetRef<CutsceneConfig>;

  const Ref<RunBiomeConfig>& Biome() const { return _biome; }
  const Ref<FightRoomEventsConfig>& BossFightEvents() const { return _bossFightEvents; }  // and the music
  const Ref<FightRoomEventsConfig>& HarderBossFightEvents() const { return _harderBossFightEvents; }

  // Before the fight.
  bool SkipRoomEntranceCutscene() const { return _skipRoomEntranceCutscene; }
  bool HasBeforeFightFirstTimeCutscene() const { return _hasBeforeFightFirstTimeCutscene; }
  const Cutscene& BeforeFightFirstTimeCutscene() const { return _beforeFightFirstTimeCutscene; }
  const Ref<InventoryItemTrackerConfig>& BeforeFightFirstTimeCutsceneWatchedTracker() const {
    return _beforeFightFirstTimeCutsceneWatchedTracker;
  }
  const Cutscene& BeforeFightCutscene() const { return _beforeFightCutscene; }
  bool KeepPlayerInSprintState() const { return _keepPlayerInSprintState; }  // no weapon is drawn

  // After it.
  bool HasAfterFightCutscene() const { return _afterFightCutscene.HasKey(); }
  const Cutscene& AfterFightCutscene() const { return _afterFightCutscene; }
  bool InstantiateRoomRewardBeforeCutscene() const { return _instantiateRoomRewardBeforeCutscene; }
  bool SkipAfterFightCutsceneIfNoRewards() const { return _skipAfterFightCutsceneIfNoRewards; }

  // When a run is resumed after it.
  bool PlayAfterFightCutsceneWhenResumingRun() const { return _playAfterFightCutsceneWhenResumingRun; }
  const Cutscene& AfterFightCutsceneWhenResumingRun() const { return _afterFightCutsceneWhenResumingRun; }
  bool AfterFightCutsceneRequiresBossSpawn() const { return _afterFightCutsceneRequiresBossSpawn; }

  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override;

 private:
  Ref<RunBiomeConfig> _biome;
  Ref<FightRoomEventsConfig> _bossFightEvents, _harderBossFightEvents;
  bool _skipRoomEntranceCutscene = false, _hasBeforeFightFirstTimeCutscene = false;
  Cutscene _beforeFightFirstTimeCutscene;  // until its tracker is owned
  Ref<InventoryItemTrackerConfig> _beforeFightFirstTimeCutsceneWatchedTracker;
  Cutscene _beforeFightCutscene;
  bool _keepPlayerInSprintState = false;
  Cutscene _afterFightCutscene;
  bool _instantiateRoomRewardBeforeCutscene = false;
  bool _playAfterFightCutsceneWhenResumingRun = false;
  Cutscene _afterFightCutsceneWhenResumingRun;
  bool _afterFightCutsceneRequiresBossSpawn = false, _skipAfterFightCutsceneIfNoRewards = false;
};

class BossConfigsByBiome : public engine::Asset {
 public:
  AUTHORED(engine::Asset, _bossFightConfigs)
  Ref<BossFightConfig> GetBossFightConfig(const Ref<RunBiomeConfig>& biome) const;  // none when there is none

  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override;

 private:
  std::vector<Ref<BossFightConfig>> _bossFightConfigs;
};

}  // namespace game
