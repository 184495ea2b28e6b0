#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/animation/animator.h"
#include "game/floors/interactables/action_button_interactable.h"
#include "game/progression/rewards.h"

namespace game {

class InventoryItemTrackerConfig;
class PetSkinConfig;

// What a gift does when it is used again.
enum class GiftInteractionType { None = 0, Animation = 1, EquipPet = 2 };

// Gives something once; afterwards it is there to be played with.
class HubInteractableOneTimeGift : public ActionButtonInteractable {
 public:
  AUTHORED(ActionButtonInteractable, _analyticsEventName, _giftClaimedTracker, _rewards, _redNotification,
           _popupText, _giftInteractionType, _animator, _animationHasCooldown, _animationCooldown,
           _petToEquip)

  bool CanBeInteractedWith() const override;
  void OnInteractedWith() override;
  void OnStarted() override { UpdateRedNotification(); }

 private:
  std::string _analyticsEventName;
  Ref<InventoryItemTrackerConfig> _giftClaimedTracker;
  std::vector<RewardConfig> _rewards;
  Ref<engine::SceneObject> _redNotification;  // until it is claimed
  engine::LocalizedText _popupText;
  GiftInteractionType _giftInteractionType = GiftInteractionType::None;
  Ref<engine::Animator> _animator;
  bool _animationHasCooldown = true;  // else it moves once in a visit
  float _animationCooldown = 0;       // seconds
  Ref<PetSkinConfig> _petToEquip;
  bool _hasBeenInteractedWith = false;

  bool IsClaimed() const;
  void Claim();
  void OnPopupClosed();
  void Interact();
  void PlayAnimation();
  void UpdateRedNotification();
};

}  // namespace game
