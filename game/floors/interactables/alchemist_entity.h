#pragma once

#include "game/floors/interactables/action_button_interactable.h"

namespace game {

// Makes one place of the player's sequence better, or adds one for a rune.
class AlchemistEntity : public SingleUseActionButtonInteractable {
 public:
  AUTHORED(SingleUseActionButtonInteractable)
  void OnInteractedWith() override;
};

}  // namespace game
