#include "game/live/modes/mode_run.h"

#include "game/core/chance/deterministic_random.h"
#include "game/core/managers.h"
#include "game/progression/inventory_controller.h"
#include "game/progression/progression_manager.h"
#include "game/run/run_biomes_pool_config.h"
#include "game/run/run_components_config.h"
#include "game/run/run_manager.h"

namespace game {

bool StartPaidRun(const RunComponentsConfig& run, const RunStart& start, const RunPrice& price) {
  auto& inventory = *Managers::Progression->Inventory;
  auto canPay = [&](const auto& item) { return !item || inventory.AmountOf(item->Id()) > 0; };
  auto stabilizer = start.StabilizedSchool == School::None ? Ref<AInventoryItemConfig>() : price.Stabilizer;
  bool hasBegun = Managers::Run->CurrentRunState() == CurrentRunState::InRun;
  if (hasBegun || !canPay(price.Ticket) || !canPay(stabilizer) || !Managers::Run->StartRun(run, start))
    return false;
  if (price.Ticket) inventory.UpdateItemAmount(price.Ticket->Id(), -1, false);
  if (stabilizer) inventory.UpdateItemAmount(stabilizer->Id(), -1, true, price.AnalyticsOrigin);
  return true;
}

std::shared_ptr<PresetRunBiomesPoolConfig> PlaceOfSeed(const RandomRunBiomesPoolConfig& places, int seed) {
  DeterministicRandom::Other.Initialize(seed);
  auto place = engine::MakeShared<PresetRunBiomesPoolConfig>();
  place->InitializeBiomes({places.GetRandomUnlockedBiome(DeterministicRandom::Other)});
  return place;
}

}  // namespace game
