#include "game/story/scenario_manager.h"

#include <algorithm>

#include "engine/log.h"
#include "engine/template.h"
#include "game/app/analytics_manager.h"
#include "game/core/managers.h"
#include "game/core/scenes/scene_load_manager.h"
#include "game/progression/inventory_controller.h"
#include "game/progression/item_kinds.h"
#include "game/progression/progression_manager.h"
#include "game/progression/unlockable_mechanic_config.h"
#include "game/run/run_manager.h"
#include "game/save/story_records.h"
#include "game/ui/framework/global_ui_manager.h"

namespace game {

using namespace engine;

REGISTER_TYPE(TapToStartConfig);
REGISTER_TYPE(PortalInteractionConfig);
REGISTER_TYPE(ScenarioManager);

namespace {

bool IsOwned(const Ref<InventoryItemTrackerConfig>& tracker) {
  return Managers::Progression->Inventory->HasTracker(tracker->Id());
}

// The first one of the highest priority among those that hold now; null when none does.
template <class Step, class Condition>
const Step* Current(const std::vector<Step>& steps, Condition holds) {
  const Step* best = nullptr;
  for (const auto& step : steps)
    if (holds(step) && (!best || step.Priority > best->Priority)) best = &step;
  return best;
}

}  // namespace

void TapToStartConfig::FindMistakes(const FunctionRef<const std::string&>& tell) const {
  for (const auto& step : TapToStartSteps)
    if (step.StartsRun) step.RunComponentsConfig.FindMistakes(tell);
  // Whoever reaches the last one has nothing else left.
  bool isAlwaysOne = std::ranges::any_of(TapToStartSteps, [&](const TapToStartStep& step) {
    return !step.CompletedTracker &&
           (!step.RequiredTracker ||
            std::ranges::count(TapToStartSteps, step.RequiredTracker, &TapToStartStep::CompletedTracker));
  });
  if (!isAlwaysOne) tell("there must always be a step that holds");
}

void PortalInteractionConfig::FindMistakes(const FunctionRef<const std::string&>& tell) const {
  for (const auto& step : InteractionSteps) {
    if (!step.RequiredTracker) tell("a step of the portal needs its RequiredTracker");
    if (!step.OpenStartRunMenu) step.RunComponentsConfig.FindMistakes(tell);
  }
}

void ScenarioManager::OnCreated() { Managers::Scenario = this; }

std::vector<UnlockableCutsceneConfig> ScenarioManager::GetPlayableHubCutscenes() const {
  std::vector<UnlockableCutsceneConfig> playable;
  std::ranges::copy_if(_hubEntranceCutscenes, std::back_inserter(playable), &UnlockableCutsceneConfig::IsNew);
  return playable;
}
Ref<InventoryItemCutsceneUnlockerConfig> ScenarioManager::GetCurrentCutsceneToPlayInHub() const {
  return MostImportantOf(_hubEntranceCutscenes, &UnlockableCutsceneConfig::IsNew);
}
Ref<InventoryItemCutsceneUnlockerConfig> ScenarioManager::GetCurrentCutsceneToPlayOnHubMenuClosed() const {
  return MostImportantOf(_hubEntranceCutscenes,
                         [](const auto& cutscene) { return cutscene.IsNew() && cutscene.PlayOnMenuClosed; });
}

SerializableScenarioState ScenarioManager::ToSerializable() const { return {}; }

const TapToStartStep* ScenarioManager::GetCurrentTapToStartAction() const {
  auto config = Assets::Current().Load<TapToStartConfig>("TapToStartConfig");
  return Current(config->TapToStartSteps, [](const TapToStartStep& step) {
    return (!step.RequiredTracker || IsOwned(step.RequiredTracker)) &&
           (!step.CompletedTracker || !IsOwned(step.CompletedTracker));
  });
}

void ScenarioManager::HandleTapToStartAction() {
  const auto* step = GetCurrentTapToStartAction();
  if (!step) Log::Warning("no step of TapToStartConfig holds: the tap leads to the hub");
  Managers::GlobalUi->FadeToBlack();
  if (step && step->StartsRun && step->SendTutorialStartAnalyticsEvent)
    Managers::Analytics->OnTutorialRunStarted();
  // Where its run can't begin, there is still the hub.
  if (!step || !step->StartsRun ||
      !Managers::Run->StartRun(step->RunComponentsConfig, {.SkipEnterPortalCutscene = true}))
    Managers::SceneLoad->LoadSceneAsync("Hub", true);
}

const PortalInteractionStep* ScenarioManager::GetCurrentPortalInteractionStep() const {
  auto config = Assets::Current().Load<PortalInteractionConfig>("PortalInteractionConfig");
  return Current(config->InteractionSteps,
                 [](const PortalInteractionStep& step) { return IsOwned(step.RequiredTracker); });
}

}  // namespace game
