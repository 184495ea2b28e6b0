#pragma once

#include <memory>
#include <vector>

#include "engine/assets.h"
#include "game/core/terms/school.h"
#include "game/live/modes/ticketed_mode.h"
#include "game/run/run_biomes_pool_config.h"

namespace game {

class InventoryItemTrackerConfig;
class RunBiomeConfig;
class RunBlueprintConfig;
class RunSpecificConfig;
class UnlockableMechanicConfig;

class DailyModeConfig : public engine::Asset {
 public:
  AUTHORED(engine::Asset, DailyModeUmc, EntranceTicket, EntriesPerDay, ExtraEntryGrantedTracker,
           DailyModeBlueprint, DailyModeSpecifics, BiomesPool, SchoolsRotationOrder)
  Ref<UnlockableMechanicConfig> DailyModeUmc;  // the card that leads here looks at it
  Ref<InventoryItemTrackerConfig> EntranceTicket, ExtraEntryGrantedTracker;
  int EntriesPerDay = 0;
  Ref<RunBlueprintConfig> DailyModeBlueprint;
  Ref<RunSpecificConfig> DailyModeSpecifics;
  Ref<RandomRunBiomesPoolConfig> BiomesPool;
  std::vector<School> SchoolsRotationOrder;

  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override;
};

// A run through the place of the day, with the school of the day first. They are the same for everybody.
class DailyModeController : public TicketedMode {
 public:
  DailyModeController();

  const Ref<DailyModeConfig> Config;

  School GetCurrentSchool() const;
  std::shared_ptr<PresetRunBiomesPoolConfig> GetCurrentBiomesPool() const;
  Ref<RunBiomeConfig> GetCurrentBiome() const;

  // False when it didn't begin; then nothing was taken.
  bool StartDailyRun(int difficultyLevel);
  void DevCheat_StartFreeRandomRun(int difficultyLevel);
};

}  // namespace game
