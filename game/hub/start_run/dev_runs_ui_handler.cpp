#include <algorithm>

#include "engine/template.h"
#include "engine/ui/controls.h"
#include "game/core/managers.h"
#include "game/core/texts/number_in_text.h"
#include "game/progression/ascension_controller.h"
#include "game/progression/progression_manager.h"
#include "game/progression/progression_state.h"
#include "game/run/run_components_config.h"
#include "game/run/run_manager.h"

namespace game {

using namespace engine;

// For whoever works on the game: any run, as deep as one likes, and the same one again.
class DevRunsUiHandler : public Component {
 public:
  AUTHORED(Component, _seedInput, _ascensionInput, _devRuns)
  OPERATIONS(Component, OnStartRunButtonClicked)

  void OnEnabled() override {
    auto& progression = *Managers::Progression;
    int next = progression.GetCurrentCharacterExplorationProgression().MaxAscensionBeaten + 1;
    _ascensionInput->Text = std::to_string(std::min(next, progression.Ascension->AscensionLevelsAmount()));
  }

  void OnStartRunButtonClicked(int runIndex) {
    int ascension = NumberIn(_ascensionInput->Text).value_or(0);
    Managers::Run->StartRun(_devRuns.at(runIndex), {.DifficultyAscensionLevel = ascension,
                                                    .RewardsAscensionLevel = ascension,
                                                    .Seed = NumberIn(_seedInput->Text),
                                                    .SkipEnterPortalCutscene = true});
  }

 private:
  Ref<TextInput> _seedInput, _ascensionInput;
  std::vector<RunComponentsConfig> _devRuns;
};
REGISTER_TYPE(DevRunsUiHandler);

}  // namespace game
