#include "game/story/dialogs/npc_dialogs.h"

#include <algorithm>

#include "engine/random.h"
#include "engine/template.h"
#include "game/core/managers.h"
#include "game/progression/inventory_controller.h"
#include "game/progression/item_kinds.h"
#include "game/progression/progression_manager.h"
#include "game/progression/unlockable_mechanic_config.h"
#include "game/story/dialogs/dialogs.h"

namespace game {

using namespace engine;

REGISTER_TYPE(NpcUnlockableDialogsConfig);

bool UnlockableCutsceneConfig::IsUnlocked() const { return DialogUmc->IsUnlocked(); }
bool UnlockableCutsceneConfig::IsWatched() const {
  return Managers::Progression->Inventory->HasWatchedCutscene(*DialogCutscene);
}

Ref<InventoryItemCutsceneUnlockerConfig> MostImportantOf(
    const std::vector<UnlockableCutsceneConfig>& cutscenes,
    const std::function<bool(const UnlockableCutsceneConfig&)>& isWanted) {
  Ref<InventoryItemCutsceneUnlockerConfig> best;
  for (auto& cutscene : cutscenes)
    if (isWanted(cutscene) && (!best || cutscene.DialogCutscene->Priority() > best->Priority()))
      best = cutscene.DialogCutscene;
  return best;
}

Ref<InventoryItemCutsceneUnlockerConfig> NpcUnlockableDialogsConfig::GetLoreDialogToPlay() const {
  return MostImportantOf(_unlockableDialogs, [](const UnlockableCutsceneConfig& dialog) {
    bool isRepeated = dialog.UmcToBeOver && !dialog.UmcToBeOver->IsUnlocked();
    return dialog.IsUnlocked() && (!dialog.IsWatched() || isRepeated);
  });
}

Ref<DialogSequenceConfig> NpcUnlockableDialogsConfig::GetFluffDialog(int dialogIndex) const {
  auto& steps = _fluffDialogs.DialogSteps;
  auto step = std::ranges::find_if(steps, [](const FluffDialogStep& reached) {
    return Managers::Progression->Inventory->HasTracker(reached.TrackerRequiredForInteraction->Id());
  });
  if (step == steps.end()) return nullptr;
  if (dialogIndex < static_cast<int>(step->Dialogs.size())) return step->Dialogs[dialogIndex];
  auto& ends = _fluffDialogs.DialogsWhenFluffDialogsEnded;
  return ends[Random::Range(0, static_cast<int>(ends.size()))];
}

void NpcUnlockableDialogsConfig::FindMistakes(const FunctionRef<const std::string&>& tell) const {
  for (auto& dialog : _unlockableDialogs)
    if (!dialog.DialogUmc || !dialog.DialogCutscene || !dialog.DialogCutscene->Cutscene().HasKey())
      tell("_unlockableDialogs: each needs a DialogUmc, and a DialogCutscene with its scene");
  if (!_unlockableDialogs.empty() && !PortalBlockingCutscene.HasKey())
    tell("PortalBlockingCutscene is missing, which keeps the player until everything is told");
  for (auto& step : _fluffDialogs.DialogSteps)
    if (!step.TrackerRequiredForInteraction) tell("_fluffDialogs: TrackerRequiredForInteraction is missing");
  if (HasFluffDialogs() && _fluffDialogs.DialogsWhenFluffDialogsEnded.empty())
    tell("_fluffDialogs: DialogsWhenFluffDialogsEnded is missing, for whoever goes on asking");
}

}  // namespace game
