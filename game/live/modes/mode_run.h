#pragma once

#include <memory>
#include <string>

#include "game/core/engine_types.h"

// Runs beside the story: what they cost, and where they lead.

namespace game {

class AInventoryItemConfig;
class PresetRunBiomesPoolConfig;
class RandomRunBiomesPoolConfig;
class RunComponentsConfig;
struct RunStart;

// One of each. Either may be none.
struct RunPrice {
  Ref<AInventoryItemConfig> Ticket{};
  Ref<AInventoryItemConfig> Stabilizer{};  // only for a run with a stabilized school
  std::string AnalyticsOrigin{};           // of the stabilizer
};

// Takes the price once the run has begun. False when it doesn't, because something is missing, because there
// can be no such run, or because a run has begun already: then nothing has changed.
bool StartPaidRun(const RunComponentsConfig& run, const RunStart& start, const RunPrice& price);

// Holds one place. For one seed it is the same for everybody who has reached the same places.
std::shared_ptr<PresetRunBiomesPoolConfig> PlaceOfSeed(const RandomRunBiomesPoolConfig& places, int seed);

}  // namespace game
