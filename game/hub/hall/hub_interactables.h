#pragma once

#include <string>
#include <vector>

#include "engine/animation/animator.h"
#include "game/floors/interactables/action_button_interactable.h"
#include "game/ui/framework/lui_view.h"

namespace game {

class UnlockableMechanicConfig;

// Something in the hub that opens a menu.
class HubInteractableElement : public ActionButtonInteractable {
 public:
  AUTHORED(ActionButtonInteractable, _requiredUmcForInteraction, _viewToDisplay, _hasInteractionAnimation,
           _animators)

  bool CanBeInteractedWith() const override;
  void OnInteractedWith() override;

  void PlayInteractionAnimation();
  void TriggerAnimation(const std::string& trigger);
  void PlayAnimation(const std::string& animation);

 private:
  Ref<UnlockableMechanicConfig> _requiredUmcForInteraction;
  LuiViewType _viewToDisplay = LuiViewType::None;  // without one there is nothing to do here
  bool _hasInteractionAnimation = false;           // when the menu is closed
  std::vector<Ref<engine::Animator>> _animators;
};

// The way down into a run.
class PortalInteractableElement : public HubInteractableElement {
 public:
  AUTHORED(HubInteractableElement)
  void OnInteractedWith() override;
};

}  // namespace game
