#pragma once

#include <vector>

#include "engine/component.h"
#include "engine/ui/image.h"
#include "game/core/engine_types.h"
#include "game/core/terms/settings.h"
#include "game/player/player_interaction.h"

namespace game {

class LuiButton;
class OnScreenStick;

struct ActionIconPerInteractionType {
  AUTHORED(engine::None, InteractionType, Icon)
  PlayerInteractionType InteractionType = PlayerInteractionType::Generic;
  Ref<engine::Sprite> Icon;
};

// What the player needs everywhere: the stick that walks, and the button for whatever stands near.
class PlayerBasicInputsUiHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, _movementStick, _interactButton, _interactButtonImage, _interactHint,
           _interactHintImage, _actionIcons)
  OPERATIONS(engine::Component, OnUseInteract)

  void SetCurrentStickStyle(StickStyle style);
  void ToggleInteractButton(bool toggle, PlayerInteractionType interactionType);
  void Show(bool isShown) { Owner().SetActive(isShown); }
  void OnUseInteract();

  void OnCreated() override;
  void OnStarted() override;

 private:
  Ref<OnScreenStick> _movementStick;
  Ref<LuiButton> _interactButton;
  Ref<engine::SceneObject> _interactHint;  // the same for who has no finger on the screen
  Ref<engine::Image> _interactButtonImage, _interactHintImage;
  std::vector<ActionIconPerInteractionType> _actionIcons;
};

}  // namespace game
