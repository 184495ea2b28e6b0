#include "game/story/cutscenes/cutscenes_manager.h"

#include <fmt/format.h>

#include <nlohmann/json.hpp>

#include "engine/app/state_report.h"
#include "engine/crash_log.h"
#include "engine/errors.h"
#include "engine/log.h"
#include "engine/template.h"
#include "engine/world.h"
#include "game/app/analytics_manager.h"
#include "game/app/saves/save_manager.h"
#include "game/core/managers.h"
#include "game/core/sound/sound_manager.h"
#include "game/fighters/granted_immunity.h"
#include "game/fighters/movement/fighter_movement_handler.h"
#include "game/player/player_entity.h"
#include "game/player/player_manager.h"
#include "game/progression/character_progression_config.h"
#include "game/progression/inventory_controller.h"
#include "game/progression/item_kinds.h"
#include "game/progression/progression_manager.h"
#include "game/story/cutscenes/cutscene_config.h"
#include "game/ui/framework/global_ui_manager.h"
#include "game/ui/framework/lui_view.h"
#include "game/ui/framework/lui_views_controller.h"

// How a cutscene is played. Who takes part in it: see cutscene_actors.cpp.

namespace game {

using namespace engine;

REGISTER_TYPE(RunCutscenesManager);
REGISTER_TYPE(HubCutscenesManager);

static const StateReport report("cutscene", "whether one is played",
                                [](auto&) { return Json(game::IsCutsceneRunning()); });

void CutscenesManager::OnCreated() { Managers::Cutscenes = this; }

void CutscenesManager::PlayCutscene(const Ref<CutsceneConfig>& cutscene, Action onCutsceneOver) {
  StartRoutine(HandleCutscene(cutscene, nullptr, std::move(onCutsceneOver)));
}

void CutscenesManager::PlayCutscene(const Ref<InventoryItemCutsceneUnlockerConfig>& unlocker,
                                    Action onCutsceneOver) {
  StartRoutine(HandleCutscene(unlocker->Cutscene().Load(), unlocker, std::move(onCutsceneOver)));
}

Routine CutscenesManager::HandleCutscene(Ref<CutsceneConfig> cutscene,
                                         Ref<InventoryItemCutsceneUnlockerConfig> unlocker,
                                         Action onCutsceneOver) {
  auto immunity = std::make_shared<GrantedImmunity>(*CurrentPlayerFighter(), AllHarms);
  _running.push_back({cutscene, immunity});
  while (_running.front().Immunity != immunity) co_await NextFrame();
  CrashLog::SetKey("Last started cutscene", cutscene->AssetName());
  try {
    co_await OnCutsceneStart(cutscene);
  } catch (...) {
    ReportError(this, "the beginning of a cutscene");  // the player must get out of it all the same
  }
  co_await HandleCutsceneActions(cutscene);
  if (unlocker)
    Guarded(this, "a watched cutscene",
            [&] { Managers::Progression->Inventory->SetCutsceneAsWatched(*unlocker); });
  co_await OnCutsceneEnd(cutscene);
  if (onCutsceneOver) onCutsceneOver();
}

Routine CutscenesManager::OnCutsceneStart(Ref<CutsceneConfig> cutscene) {
  auto player = CurrentPlayer();
  // The player may still read something. While he isn't heard he couldn't close it, and nobody waits for
  // that.
  while (Managers::GlobalUi->IsPopupOpen() &&
         Managers::GlobalUi->CurrentUiInputsState != UiInputsState::NoInputs)
    co_await NextFrame();
  if (cutscene->HideButtonsAndHud()) ToggleHudAndButtons(false);
  _inputs.TakeOver();
  co_await player->StopPlayerActions();
  player->Fighter()->ActionsAuthorizer.ResetAllActionBlockers(ActionBlockerOrigin::All);

  auto& saves = *Managers::SaveManager;
  if (cutscene->SaveBeforeStartingCutscene()) {
    saves.SaveCurrentProgressionInLocal();
    saves.SaveOngoingRunState();
  }
  if (cutscene->PlayCutsceneMusic()) Managers::SoundManager->PlayMusic(cutscene->CutsceneMusic());
  saves.BlockSaving(SaveBlock::Cutscene);
  if (cutscene->ShowCutsceneBorders()) Managers::GlobalUi->ToggleCutsceneBorders(true);
  if (cutscene->ForcePlayerCharacter())
    co_await player->SwapPlayerAnimator(cutscene->CharacterToForce().Load(),
                                        !cutscene->DisableSwapAnimation());
  Managers::Analytics->OnCutsceneStarted(cutscene->AssetName());
}

Routine CutscenesManager::HandleCutsceneActions(Ref<CutsceneConfig> cutscene) {
  for (const auto& action : cutscene->CutsceneActions()) {
    try {
      co_await action.ActionConfig().ExecuteAction();
    } catch (const std::exception& error) {
      Log::Error(fmt::format("Error on executing cutscene action.\nAction type : {}\n{}",
                             NameOf(action.ActionType()), error.what()),
                 cutscene->AssetName());
      // A later step would have taken these away.
      Managers::GlobalUi->FadeFromBlack();
      Managers::GlobalUi->HideForegroundText();
      Managers::SoundManager->StopAllLoopSounds();
      break;
    }
  }
}

Routine CutscenesManager::OnCutsceneEnd(Ref<CutsceneConfig> cutscene) {
  try {
    StopMovements();
    if (cutscene->ForcePlayerCharacter() && cutscene->RevertCharacterOnCutsceneEnd())
      co_await CurrentPlayer()->ResetPlayerAnimator(!cutscene->DisableRevertAnimation());
  } catch (...) {
    ReportError(this, "the player's own shape");  // all the rest is given back
  }
  if (cutscene->ShowCutsceneBorders()) Managers::GlobalUi->ToggleCutsceneBorders(false);
  if (cutscene->HideButtonsAndHud()) ToggleHudAndButtons(true);
  if (cutscene->StopMusicOnCutsceneEnd()) Managers::SoundManager->StopCurrentMusic();

  _running.erase(_running.begin());
  Managers::SaveManager->AllowSaving(SaveBlock::Cutscene);
  Managers::SaveManager->SaveCurrentProgressionInLocal();
  _inputs.Release();
  Managers::Analytics->OnCutsceneWatched(cutscene->AssetName());
}

// What a cutscene took from the player outlasts the scene, and nothing else would give it back.
void CutscenesManager::OnDestroyed() {
  if (!IsCutsceneRunning()) return;
  Managers::SaveManager->AllowSaving(SaveBlock::Cutscene);
  auto player = CurrentPlayer();
  if (!player) return;  // the game ends
  StopMovements();
  Managers::GlobalUi->HideForegroundText();
  Managers::SoundManager->StopAllLoopSounds();
  for (const auto& [cutscene, immunity] : std::exchange(_running, {})) {
    if (cutscene->ShowCutsceneBorders()) Managers::GlobalUi->ToggleCutsceneBorders(false);
    if (cutscene->ForcePlayerCharacter() && cutscene->RevertCharacterOnCutsceneEnd())
      player->StartRoutine(player->ResetPlayerAnimator(false));
  }
}

void CutscenesManager::HoldInputs(UiInputsState state, CharacterActions permitted) {
  if (IsCutsceneRunning()) _inputs.Set(state, permitted);
}

void CutscenesManager::ToggleHudAndButtons(bool show) {
  Managers::Player->ToggleButtons(show);
  // A menu that the cutscene has opened shows it again when it is closed.
  bool isHidden = _hudView && _hudView->Controller && _hudView->Controller->IsHiddenByOthers(*_hudView);
  if (_hudView) _hudView->SetDisplayed(show && !isHidden, true);
}

// For the rooms and the hub.

Routine PlayCutsceneToItsEnd(Ref<CutsceneConfig> cutscene) {
  if (!cutscene || !Managers::Cutscenes) co_return;
  auto isOver = std::make_shared<bool>(false);
  Managers::Cutscenes->PlayCutscene(cutscene, [isOver] { *isOver = true; });
  co_await Until([isOver] { return *isOver; });
}

bool IsCutsceneRunning() { return Managers::Cutscenes && Managers::Cutscenes->IsCutsceneRunning(); }

}  // namespace game
