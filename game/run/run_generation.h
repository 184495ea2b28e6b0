#pragma once

#include "game/core/terms/school.h"

namespace game {

class ARunBiomesPoolConfig;
class ProgressionLootsConfig;
class RunSetupController;

// Decides all that a new run will meet. The dice are those of the stream Generation, so that the same seed
// gives the same run; only the rooms that a definition of type Other chooses from, and the last digit of
// loot, come from the global generator.
void GenerateRun(RunSetupController& run, const ARunBiomesPoolConfig& biomesPool, School stabilizedSchool);

// Its steps, in this order.
void GenerateBiomes(RunSetupController& run, const ARunBiomesPoolConfig& biomesPool);
void AssignSchoolsToAreas(RunSetupController& run, School stabilizedSchool);
void SetupRoomsOrder(RunSetupController& run);
void HandleRerollableSkillsRewards(RunSetupController& run);
void SetupProgressionLoot(RunSetupController& run, const ProgressionLootsConfig& config, int ascensionLevel);

}  // namespace game
