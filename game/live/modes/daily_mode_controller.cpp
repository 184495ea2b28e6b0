#include "game/live/modes/daily_mode_controller.h"

#include "engine/clock.h"
#include "engine/template.h"
#include "game/core/chance/random_picks.h"
#include "game/core/managers.h"
#include "game/core/time/time_utils.h"
#include "game/live/modes/mode_run.h"
#include "game/progression/item_kinds.h"
#include "game/progression/progression_manager.h"
#include "game/progression/schools_config.h"
#include "game/progression/unlockable_mechanic_config.h"
#include "game/run/run_biome_config.h"
#include "game/run/run_components_config.h"
#include "game/run/run_manager.h"

namespace game {

using namespace engine;

REGISTER_TYPE(DailyModeConfig);

void DailyModeConfig::FindMistakes(const FunctionRef<const std::string&>& tell) const {
  if (!EntranceTicket || !ExtraEntryGrantedTracker || EntriesPerDay <= 0) tell("it has no tickets");
  RunComponentsConfig(DailyModeBlueprint, DailyModeSpecifics, BiomesPool).FindMistakes(tell);
  if (SchoolsRotationOrder.empty()) tell("SchoolsRotationOrder has no school");
}

namespace {
int DayNumber() {
  return static_cast<int>(TimeUtils::AdjustedDate(GameClock.LocalNow()).Ticks() / Duration::PerDay);
}
}  // namespace

DailyModeController::DailyModeController()
    : Config(Assets::Current().Load<DailyModeConfig>("DailyMode_Config")) {
  Tickets = {Config->EntranceTicket, Config->ExtraEntryGrantedTracker, Config->EntriesPerDay,
             "AdReward_ExtraDailyModeEntry"};
  ResetEntryTicketsIfNecessary();
}

School DailyModeController::GetCurrentSchool() const {
  const auto& schools = Config->SchoolsRotationOrder;
  return schools.empty() ? School::None : schools[static_cast<size_t>(DayNumber()) % schools.size()];
}

std::shared_ptr<PresetRunBiomesPoolConfig> DailyModeController::GetCurrentBiomesPool() const {
  return PlaceOfSeed(*Config->BiomesPool, DayNumber());
}
Ref<RunBiomeConfig> DailyModeController::GetCurrentBiome() const {
  return GetCurrentBiomesPool()->Biomes().front();
}

bool DailyModeController::StartDailyRun(int difficultyLevel) {
  ResetEntryTicketsIfNecessary();
  auto place = GetCurrentBiomesPool();
  return StartPaidRun({Config->DailyModeBlueprint, Config->DailyModeSpecifics, place.get()},
                      {.DifficultyAscensionLevel = difficultyLevel,
                       .RewardsAscensionLevel = difficultyLevel,
                       .StabilizedSchool = GetCurrentSchool()},
                      {.Ticket = Config->EntranceTicket});
}

void DailyModeController::DevCheat_StartFreeRandomRun(int difficultyLevel) {
  auto place = PlaceOfSeed(*Config->BiomesPool, ClockSeed());
  StartPaidRun(
      {Config->DailyModeBlueprint, Config->DailyModeSpecifics, place.get()},
      {.DifficultyAscensionLevel = difficultyLevel,
       .RewardsAscensionLevel = difficultyLevel,
       .SkipEnterPortalCutscene = true,
       .StabilizedSchool = RandomElement(Managers::Progression->SchoolsConfig()->AvailableSchools())},
      {});
}

}  // namespace game
