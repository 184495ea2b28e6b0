#pragma once

#include <functional>
#include <vector>

#include "engine/assets.h"
#include "game/core/engine_types.h"

namespace game {

class CutsceneConfig;
class DialogSequenceConfig;
class InventoryItemCutsceneUnlockerConfig;
class InventoryItemTrackerConfig;
class UnlockableMechanicConfig;

// A scene that waits until the player has come so far, and is told once.
struct UnlockableCutsceneConfig {
  AUTHORED(engine::None, DialogUmc, DialogCutscene, PlayOnMenuClosed, UmcToBeOver)
  Ref<UnlockableMechanicConfig> DialogUmc;
  Ref<InventoryItemCutsceneUnlockerConfig> DialogCutscene;
  bool PlayOnMenuClosed = false;              // of the hub's own scenes: not only when the player arrives
  Ref<UnlockableMechanicConfig> UmcToBeOver;  // of what people tell: it is told again until this opens

  bool IsUnlocked() const;
  bool IsWatched() const;
  bool IsNew() const { return IsUnlocked() && !IsWatched(); }
};

// The first of those with the highest priority, or none.
Ref<InventoryItemCutsceneUnlockerConfig> MostImportantOf(
    const std::vector<UnlockableCutsceneConfig>& cutscenes,
    const std::function<bool(const UnlockableCutsceneConfig&)>& isWanted);

// What somebody chats about from one point of the story on.
struct FluffDialogStep {
  AUTHORED(engine::None, TrackerRequiredForInteraction, Dialogs)
  Ref<InventoryItemTrackerConfig> TrackerRequiredForInteraction;
  std::vector<Ref<DialogSequenceConfig>> Dialogs;  // one after the other
};

// The first step that the player has reached counts, so the latest one stands first.
class FluffDialogsConfig {
 public:
  AUTHORED(engine::None, DialogSteps, DialogsWhenFluffDialogsEnded)
  std::vector<FluffDialogStep> DialogSteps;
  std::vector<Ref<DialogSequenceConfig>> DialogsWhenFluffDialogsEnded;  // any of them
};

// What somebody in the hub has to say.
class NpcUnlockableDialogsConfig : public engine::Asset {
 public:
  AUTHORED(engine::Asset, _unlockableDialogs, PortalBlockingCutscene, _fluffDialogs)

  // What the player should hear now: until then nobody leaves for a run.
  Ref<InventoryItemCutsceneUnlockerConfig> GetLoreDialogToPlay() const;
  engine::AssetRef<CutsceneConfig> PortalBlockingCutscene;

  bool HasFluffDialogs() const { return !_fluffDialogs.DialogSteps.empty(); }
  // Of this visit to the hub, counted from 0. None when the story isn't so far.
  Ref<DialogSequenceConfig> GetFluffDialog(int dialogIndex) const;

  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override;

 private:
  std::vector<UnlockableCutsceneConfig> _unlockableDialogs;
  FluffDialogsConfig _fluffDialogs;
};

}  // namespace game
