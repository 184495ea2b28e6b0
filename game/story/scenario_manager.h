#pragma once

#include <vector>

#include "engine/component.h"
#include "game/run/run_components_config.h"
#include "game/story/dialogs/npc_dialogs.h"

namespace game {

struct SerializableScenarioState;

// What a tap on the start screen leads to.
struct TapToStartStep {
  AUTHORED(engine::None, Priority, RequiredTracker, CompletedTracker, StartsRun, RunComponentsConfig,
           SendTutorialStartAnalyticsEvent)
  int Priority = 0;                                                   // the highest wins
  Ref<InventoryItemTrackerConfig> RequiredTracker, CompletedTracker;  // from this one on, until that one
  bool StartsRun = false;                                             // else it leads to the hub
  game::RunComponentsConfig RunComponentsConfig;
  bool SendTutorialStartAnalyticsEvent = false;
};

class TapToStartConfig : public engine::Asset {
 public:
  AUTHORED(engine::Asset, TapToStartSteps)
  std::vector<TapToStartStep> TapToStartSteps;

  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override;
};

// What the hub's portal does.
struct PortalInteractionStep {
  AUTHORED(engine::None, Priority, RequiredTracker, OpenStartRunMenu, RunComponentsConfig)
  int Priority = 0;                                 // the highest wins
  Ref<InventoryItemTrackerConfig> RequiredTracker;  // from this one on
  bool OpenStartRunMenu = false;                    // else its run begins
  game::RunComponentsConfig RunComponentsConfig;
};

class PortalInteractionConfig : public engine::Asset {
 public:
  AUTHORED(engine::Asset, InteractionSteps)
  std::vector<PortalInteractionStep> InteractionSteps;

  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override;
};

// Where the story decides what comes next. What has happened is known from what the player owns, so it
// remembers nothing.
class ScenarioManager : public engine::Component {
 public:
  AUTHORED(engine::Component, _hubEntranceCutscenes)

  const TapToStartStep* GetCurrentTapToStartAction() const;  // null when none holds
  void HandleTapToStartAction();
  const PortalInteractionStep* GetCurrentPortalInteractionStep() const;  // null when none holds

  // What the hub tells the player now: on arrival, or when one of its menus was closed. None when there is
  // nothing.
  std::vector<UnlockableCutsceneConfig> GetPlayableHubCutscenes() const;
  Ref<InventoryItemCutsceneUnlockerConfig> GetCurrentCutsceneToPlayInHub() const;
  Ref<InventoryItemCutsceneUnlockerConfig> GetCurrentCutsceneToPlayOnHubMenuClosed() const;

  SerializableScenarioState ToSerializable() const;

  void OnCreated() override;

 private:
  std::vector<UnlockableCutsceneConfig> _hubEntranceCutscenes;
};

}  // namespace game
