#pragma once

#include <memory>
#include <vector>

#include "engine/component.h"
#include "engine/event.h"
#include "game/core/engine_types.h"

namespace game {

class CharacterProgressionController;
class RunSpecificConfig;
enum class GameMode;
struct AGameMetricSpecifications;

// What missions can count. Their configs hold the numbers. The payload of each stands in game_metrics.h.
enum class GameMetricType {
  RunFinished = 0,
  ReachedArea = 1,
  ClearedFightRoomNumber = 2,
  EnemyKilled = 3,
  UsedCharacterSkill = 4,
  RunWithGears = 5,
  Revive = 6,
  SpentResource = 21,
  ObtainedResource = 22,
  EquippedAffix = 30,
  EquippedSkill = 31,
  UsedAttributePillar = 32,
  UseAlchemist = 33,
  EquippedPassive = 34,
  EquippedBiElem = 35,
  StarUpCharacter = 41,
  OpenCapsule = 50,
  PetOpenCapsule = 51,
  SimultaneousGearsEquipped = 60,  // nobody tells this one
  GearMaxLevelUp = 61,
  ReforgeGear = 62,
  SalvageGear = 63,
  LevelUpGear = 64,
  BattlePetSlotLevelUp = 65,
  PetStarUp = 66,
  UpdatedGear = 67,
  UpdatedBattlePets = 68,
  RerollGearSubstat = 69,
  CompletePeriodicMission = 70,  // nor this
  WatchedNpcDialogCutscene = 80,
  ClaimedIdleRewards = 90,
  UsedIdleRewardsBoosts = 91,
  WatchAds = 100
};

// The run in which something happened.
struct GameMetricContext {
  std::shared_ptr<CharacterProgressionController> Character;
  int AreaIndex = 0;
  bool RandomSeed = false;  // nobody chose it
  int Seed = 0;
  int AscensionLevel = 0;
  game::GameMode GameMode{};
  Ref<RunSpecificConfig> SpecificConfig;
};

// Tells the missions what the player does, in the order in which they came. A mission that fails keeps
// nothing from the others, nor from whoever told it.
class GameMetricsManager : public engine::Component {
 public:
  AUTHORED(engine::Component)
  // There is no context outside of runs.
  using GameMetricEventHandler =
      engine::Handler<GameMetricType, const AGameMetricSpecifications&, const GameMetricContext*>;

  void RegisterMetricEventHandler(const GameMetricEventHandler& handler);
  void UnregisterMetricEventHandler(const GameMetricEventHandler& handler);  // the last that is equal

  // Without a context it is that of the run that is on.
  void HandleEvent(GameMetricType type, const AGameMetricSpecifications& specifications,
                   const GameMetricContext* context = nullptr);

  void OnCreated() override;

 private:
  std::vector<GameMetricEventHandler> _metricEventHandlers;
};

}  // namespace game
