#pragma once

#include <string>
#include <vector>

#include "engine/animation/animator.h"
#include "engine/assets.h"
#include "engine/component.h"
#include "engine/physics/collider.h"
#include "engine/text/localized_text.h"
#include "engine/ui/label.h"
#include "game/core/engine_types.h"
#include "game/player/player_interaction.h"

namespace engine {
class Label;
}

namespace game {

// Something that the player can use when standing near it: the interact button shows its sign.
class ActionButtonInteractable : public engine::Component {
 public:
  AUTHORED(engine::Component, _interactionType, _speechBubble, _speechBubbleText, _cameraGroupMember)

  virtual bool CanBeInteractedWith() const { return _interactionType != PlayerInteractionType::None; }
  virtual void OnInteractedWith() = 0;
  virtual void OnPlayerEnterInteractRange();
  virtual void OnPlayerExitInteractRange();

  void DisplaySpeechBubble(std::string text);
  Routine DisplaySpeechBubble(std::string text, float seconds);

  void OnTriggerEnter(engine::Collider& collider) override;
  void OnTriggerExit(engine::Collider& collider) override;

 protected:
  PlayerInteractionType _interactionType = PlayerInteractionType::Generic;
  bool CanSpeak() const { return _speechBubble && _speechBubbleText; }
  void Withdraw();  // what was offered to the player

 private:
  Ref<engine::SceneObject> _speechBubble;  // inactive unless it speaks
  Ref<engine::Label> _speechBubbleText;
  Ref<engine::SceneObject> _cameraGroupMember;  // the camera looks there too while the player is near
};

// Gives what it has once.
class SingleUseActionButtonInteractable : public ActionButtonInteractable {
 public:
  AUTHORED(ActionButtonInteractable, _animators, DisplaySpeechTextIfAlreadyUsed, _alreadyUsedSpeechBubbleText)

  bool IsUsed = false;
  bool DisplaySpeechTextIfAlreadyUsed = false;

  virtual void Initialize() {}
  virtual void OnAlreadyUsed();
  virtual void InitializeWithUsedState(bool isUsed);

  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override;

 protected:
  std::vector<Ref<engine::Animator>> _animators;
  void Trigger(const std::string& trigger);  // "SpawnUsed", "SpawnUnused", "Use" or "Deactivated", on all

 private:
  engine::LocalizedText _alreadyUsedSpeechBubbleText;
};

// Opens a popup.
class SimplePopupActionInteractable : public ActionButtonInteractable {
 public:
  AUTHORED(ActionButtonInteractable, _uiPopupPrefab)
  void OnInteractedWith() override;

 private:
  engine::AssetRef<engine::SceneObject> _uiPopupPrefab;
};

}  // namespace game
