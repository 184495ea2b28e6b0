#include "game/hub/hall/hub_interactables.h"

#include "engine/log.h"
#include "engine/template.h"
#include "game/core/managers.h"
#include "game/fighters/fighter_entity.h"
#include "game/fighters/movement/fighter_movement_handler.h"
#include "game/hub/scenario_manager.h"
#include "game/player/player_entity.h"
#include "game/player/player_inputs_manager.h"
#include "game/player/player_manager.h"
#include "game/progression/unlockable_mechanic_config.h"
#include "game/run/run_manager.h"
#include "game/ui/framework/global_ui_manager.h"

namespace game {

using namespace engine;

REGISTER_TYPE(HubInteractableElement);
REGISTER_TYPE(PortalInteractableElement);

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
  CurrentPlayer()->Fighter()->Movement->StopMovement();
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

// The portal.

void PortalInteractableElement::OnInteractedWith() {
  const auto* step = Managers::Scenario->GetCurrentPortalInteractionStep();
  if (!step) Log::Warning("no step of PortalInteractionConfig holds: the portal opens its menu");
  if (!step || step->OpenStartRunMenu)
    HubInteractableElement::OnInteractedWith();
  else
    Managers::Run->StartRun(step->RunComponentsConfig, {});
}

}  // namespace game
