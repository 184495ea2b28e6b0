#pragma once

namespace game {

// Something that lies over the game and takes the player's input: a view, a popup or a tooltip.
class ILuiScreen {
 public:
  virtual ~ILuiScreen() = default;
  virtual void SetInteractable(bool interactable) = 0;
  virtual void SelectDefaultButton() = 0;
  virtual bool CanBeClosedWithBackButton() const = 0;
};

}  // namespace game
