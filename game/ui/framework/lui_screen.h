#pragma once

namespace engine {
class SceneObject;
}

namespace game {

enum class ScreenKind { View, Popup, Tooltip };  // each lies in front of those before it

// Something that lies over the game and takes the player's input: a view, a popup or a tooltip.
class ILuiScreen {
 public:
  virtual ~ILuiScreen() = default;
  virtual ScreenKind Kind() const = 0;
  virtual engine::SceneObject& ScreenObject() const = 0;
  virtual void SetInteractable(bool interactable) = 0;
  virtual void SelectDefaultButton() = 0;

  virtual bool CanBeClosedWithBackButton() const = 0;
  virtual bool CanClose() const = 0;  // at this moment
  virtual void GoBack() = 0;          // closes it, and tells scripts that the player went back
};

}  // namespace game
