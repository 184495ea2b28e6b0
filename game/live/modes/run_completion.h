#pragma once

#include <string>

#include "engine/function_ref.h"
#include "game/core/engine_types.h"

namespace game {

class RunSpecificConfig;

// The first completion reward of a chapter or a crack is a tracker: whoever owns it has won there.
bool WasWonOnce(const RunSpecificConfig& run);
void FindMistakesOfCompletion(const RunSpecificConfig& run,
                              const engine::FunctionRef<const std::string&>& tell);

}  // namespace game
