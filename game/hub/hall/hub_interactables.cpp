#include "game/hub/hall/hub_interactables.h"

#include "engine/log.h"
#include "engine/template.h"
#include "game/core/managers.h"
#include "game/fighters/fighter_entity.h"
#include "game/fighters/movement/fighter_movement_handler.h"
#include "game/hub/fanarts_manager.h"
#include "game/live/game_metrics.h"
#include "game/live/missions/beginner_journey_controller.h"
#include "game/player/player_entity.h"
#include "game/player/player_inputs_manager.h"
#include "game/player/player_manager.h"
#include "game/progression/item_kinds.h"
#include "game/progression/progression_manager.h"
#include "game/progression/unlockable_mechanic_config.h"
#include "game/run/run_manager.h"
#include "game/story/cutscenes/cutscene_config.h"
#include "game/story/cutscenes/cutscenes_manager.h"
#include "game/story/dialogs/dialogs.h"
#include "game/story/dialogs/name_title_ui.h"
#include "game/story/dialogs/npc_dialogs.h"
#include "game/story/scenario_manager.h"
#include "game/ui/framework/global_ui_manager.h"

namespace game {

using namespace engine;

REGISTER_TYPE(HubInteractableElement);
REGISTER_TYPE(HubNpcElement);
REGISTER_TYPE(PortalInteractableElement);
REGISTER_TYPE(HubFanartsInteractableElement);
REGISTER_TYPE(CutsceneInteractableElement);

// A menu.

bool HubInteractableElement::CanBeInteractedWith() const {
  return ActionButtonInteractable::CanBeInteractedWith() && _viewToDisplay != LuiViewType::None &&
         (!_requiredUmcForInteraction || _requiredUmcForInteraction->IsUnlocked());
}

void HubInteractableElement::OnInteractedWith() {
  if (_viewToDisplay == LuiViewType::None) return;
  Managers::GlobalUi->ShowSceneView(_viewToDisplay, [element = Ref<HubInteractableElement>(this)] {
    if (element) element->PlayInteractionAnimation();
  });
  Managers::PlayerInputs->CancelActionButtonsUsage();
  CurrentPlayerFighter()->Movement->StopMovement();
}

void HubInteractableElement::PlayInteractionAnimation() {
  if (_hasInteractionAnimation) TriggerAnimation("Interaction");
}
void HubInteractableElement::TriggerAnimation(const std::string& trigger) {
  for (const auto& animator : _animators) animator->SetTrigger(trigger);
}
void HubInteractableElement::PlayAnimation(const std::string& animation) {
  for (const auto& animator : _animators) animator->Play(animation);
}

void HubInteractableElement::OnPlayerEnterInteractRange() {
  ActionButtonInteractable::OnPlayerEnterInteractRange();
  UpdateNameTitleUi(true);
}
void HubInteractableElement::OnPlayerExitInteractRange() {
  ActionButtonInteractable::OnPlayerExitInteractRange();
  UpdateNameTitleUi(false);
}
void HubInteractableElement::UpdateNameTitleUi(bool isDisplayed) {
  if (_nameTitleUi) _nameTitleUi->Owner().SetActive(isDisplayed);
}

// People.

Ref<NpcUnlockableDialogsConfig> HubNpcElement::Dialogs() const {
  const auto* actor = Managers::GlobalUi->DialogSettings->GetNpcConfig(_npc);
  return actor ? actor->Dialogs() : nullptr;
}

void HubNpcElement::UpdateNotification() {
  if (!_availableDialogHint) return;
  auto dialogs = Dialogs();
  _availableDialogHint->SetActive(dialogs && dialogs->GetLoreDialogToPlay());
}

bool HubNpcElement::CanBeInteractedWith() const {
  if (HubInteractableElement::CanBeInteractedWith()) return true;
  auto dialogs = Dialogs();
  return dialogs && (dialogs->HasFluffDialogs() || dialogs->GetLoreDialogToPlay());
}

void HubNpcElement::OnInteractedWith() {
  auto dialogs = Dialogs();
  if (auto lore = dialogs ? dialogs->GetLoreDialogToPlay() : nullptr) {
    if (_availableDialogHint) _availableDialogHint->SetActive(false);
    Managers::Cutscenes->PlayCutscene(lore, [npc = Ref<HubNpcElement>(this), lore] {
      Managers::GameMetrics->HandleEvent(GameMetricType::WatchedNpcDialogCutscene,
                                         WatchedNpcDialogCutsceneGameMetricSpecifications(lore));
      if (npc) npc->UpdateNotification();
    });
  } else if (HubInteractableElement::CanBeInteractedWith()) {
    HubInteractableElement::OnInteractedWith();
  } else if (auto chat = dialogs ? dialogs->GetFluffDialog(_dialogCount) : nullptr) {
    ++_dialogCount;
    StartRoutine(Managers::GlobalUi->StartDialogs(chat, true));
  }
}

// The portal.

void PortalInteractableElement::OnInteractedWith() {
  if (IsPlayerHeldBack()) return;
  const auto* step = Managers::Scenario->GetCurrentPortalInteractionStep();
  if (!step) Log::Warning("no step of PortalInteractionConfig holds: the portal opens its menu");
  if (!step || step->OpenStartRunMenu)
    HubInteractableElement::OnInteractedWith();
  else
    Managers::Run->StartRun(step->RunComponentsConfig, {});
}

bool PortalInteractableElement::IsPlayerHeldBack() const {
  Ref<CutsceneConfig> reason;
  const auto& journey = Managers::Progression->BeginnerJourney;
  if (_missionsToClaimCutscene && journey && journey->HasRewardsToClaim())
    reason = _missionsToClaimCutscene;
  else if (const auto* npc = Managers::GlobalUi->DialogSettings->GetNpcWithDialogToPlay())
    reason = npc->Dialogs()->PortalBlockingCutscene.Load();
  if (reason) Managers::Cutscenes->PlayCutscene(reason);
  return static_cast<bool>(reason);
}

// Pictures.

void HubFanartsInteractableElement::OnStarted() {
  _redNotification->SetActive(Managers::Fanarts && Managers::Fanarts->HasNewFanarts());
  if (Managers::Fanarts) Managers::Fanarts->RefreshFanarts();
}

void HubFanartsInteractableElement::OnInteractedWith() {
  HubInteractableElement::OnInteractedWith();
  if (Managers::Fanarts) Managers::Fanarts->OnFanartsDisplayed();
  _redNotification->SetActive(false);
}

// Scenes.

void CutsceneInteractableElement::OnInteractedWith() { Managers::Cutscenes->PlayCutscene(_cutscene); }

}  // namespace game
