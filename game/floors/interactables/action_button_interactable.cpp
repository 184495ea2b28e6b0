#include "game/floors/interactables/action_button_interactable.h"

#include "engine/template.h"
#include "game/core/managers.h"
#include "game/fighters/feedback/cameras_manager.h"
#include "game/player/player_entity.h"
#include "game/player/player_manager.h"
#include "game/ui/framework/global_ui_manager.h"

namespace game {

using namespace engine;

REGISTER_TYPE(SimplePopupActionInteractable);

namespace {
constexpr float CameraEaseTime = 0.5f;
constexpr float RemarkTime = 2.5f;

bool IsOfPlayer(const Collider& collider) {
  return collider.Owner().FindInParents<PlayerEntity>() != nullptr;
}
}  // namespace

void ActionButtonInteractable::OnTriggerEnter(Collider& collider) {
  if (!IsOfPlayer(collider)) return;
  if (_cameraGroupMember)
    Managers::Cameras->EaseInMemberToTargetGroup(*_cameraGroupMember, CameraEaseTime, 0.5f, 1);
  OnPlayerEnterInteractRange();
}

void ActionButtonInteractable::OnTriggerExit(Collider& collider) {
  if (!IsOfPlayer(collider)) return;
  if (_cameraGroupMember && Managers::Cameras)
    Managers::Cameras->EaseOutMemberFromTargetGroup(*_cameraGroupMember, CameraEaseTime);
  OnPlayerExitInteractRange();
}

void ActionButtonInteractable::OnPlayerEnterInteractRange() {
  if (CanBeInteractedWith())
    CurrentPlayer()->RegisterNewInteractAction({this, &ActionButtonInteractable::OnInteractedWith},
                                               _interactionType);
}

void ActionButtonInteractable::OnPlayerExitInteractRange() {
  if (CanBeInteractedWith()) Withdraw();
}

void ActionButtonInteractable::Withdraw() {
  CurrentPlayer()->RemoveSimilarInteractActions({this, &ActionButtonInteractable::OnInteractedWith}, true);
}

void ActionButtonInteractable::DisplaySpeechBubble(std::string text) {
  StartRoutine(DisplaySpeechBubble(std::move(text), RemarkTime));
}

Routine ActionButtonInteractable::DisplaySpeechBubble(std::string text, float seconds) {
  _speechBubble->SetActive(true);
  _speechBubbleText->Text = text;
  co_await Seconds(seconds);
  _speechBubble->SetActive(false);
}

void SingleUseActionButtonInteractable::OnAlreadyUsed() {
  if (DisplaySpeechTextIfAlreadyUsed) DisplaySpeechBubble(_alreadyUsedSpeechBubbleText.Text());
}

void SingleUseActionButtonInteractable::InitializeWithUsedState(bool isUsed) {
  IsUsed = isUsed;
  Trigger(isUsed ? "SpawnUsed" : "SpawnUnused");
}

void SingleUseActionButtonInteractable::Trigger(const std::string& trigger) {
  for (const auto& animator : _animators) animator->SetTrigger(trigger);
}

void SingleUseActionButtonInteractable::FindMistakes(const FunctionRef<const std::string&>& tell) const {
  if (DisplaySpeechTextIfAlreadyUsed && !CanSpeak()) tell("it has something to say, but no speech bubble");
}

void SimplePopupActionInteractable::OnInteractedWith() {
  Managers::GlobalUi->InstantiatePopup(_uiPopupPrefab);
}

}  // namespace game
