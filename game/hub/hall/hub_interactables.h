#pragma once

#include <string>
#include <vector>

#include "engine/animation/animator.h"
#include "game/core/terms/cutscene_actor.h"
#include "game/floors/interactables/action_button_interactable.h"
#include "game/ui/framework/lui_view.h"

namespace game {

class CutsceneConfig;
class NameTitleUi;
class NpcUnlockableDialogsConfig;
class UnlockableMechanicConfig;

// Something in the hub that opens a menu.
class HubInteractableElement : public ActionButtonInteractable {
 public:
  AUTHORED(ActionButtonInteractable, _requiredUmcForInteraction, _viewToDisplay, _hasInteractionAnimation,
           _animators, _nameTitleUi)

  bool CanBeInteractedWith() const override;
  void OnInteractedWith() override;
  void OnPlayerEnterInteractRange() override;
  void OnPlayerExitInteractRange() override;

  void PlayInteractionAnimation();
  void TriggerAnimation(const std::string& trigger);
  void PlayAnimation(const std::string& animation);

 private:
  Ref<UnlockableMechanicConfig> _requiredUmcForInteraction;
  LuiViewType _viewToDisplay = LuiViewType::None;  // without one there is nothing to do here
  bool _hasInteractionAnimation = false;           // when the menu is closed
  std::vector<Ref<engine::Animator>> _animators;
  Ref<NameTitleUi> _nameTitleUi;  // while the player is near

  void UpdateNameTitleUi(bool isDisplayed);
};

// Somebody who has something to tell, a menu to show, or time to chat.
class HubNpcElement : public HubInteractableElement {
 public:
  AUTHORED(HubInteractableElement, _npc, _availableDialogHint)

  bool CanBeInteractedWith() const override;
  void OnInteractedWith() override;
  void OnStarted() override { UpdateNotification(); }

 private:
  CutsceneActor _npc{};
  Ref<engine::SceneObject> _availableDialogHint;
  int _dialogCount = 0;  // of this visit to the hub

  Ref<NpcUnlockableDialogsConfig> Dialogs() const;  // may be none
  void UpdateNotification();
};

// The way down into a run. Who has something to tell first holds the player back.
class PortalInteractableElement : public HubInteractableElement {
 public:
  AUTHORED(HubInteractableElement, _missionsToClaimCutscene)
  void OnInteractedWith() override;

 private:
  Ref<CutsceneConfig> _missionsToClaimCutscene;  // none: nobody minds

  bool IsPlayerHeldBack() const;
};

// The gallery of what players have drawn.
class HubFanartsInteractableElement : public HubInteractableElement {
 public:
  AUTHORED(HubInteractableElement, _redNotification)
  void OnInteractedWith() override;
  void OnStarted() override;

 private:
  Ref<engine::SceneObject> _redNotification;
};

// Tells something whenever it is used.
class CutsceneInteractableElement : public HubInteractableElement {
 public:
  AUTHORED(HubInteractableElement, _cutscene)
  void OnInteractedWith() override;

 private:
  Ref<CutsceneConfig> _cutscene;
};

}  // namespace game
