#include "game/hub/hall/hub_one_time_gift.h"

#include "engine/errors.h"
#include "engine/template.h"
#include "game/core/managers.h"
#include "game/core/time/coroutine_utils.h"
#include "game/pets_and_trees/pet_skin_config.h"
#include "game/player/player_manager.h"
#include "game/progression/inventory_controller.h"
#include "game/progression/item_kinds.h"
#include "game/progression/progression_manager.h"
#include "game/ui/framework/global_ui_manager.h"

namespace game {

using namespace engine;

REGISTER_TYPE(HubInteractableOneTimeGift);

namespace {
constexpr Vec2 PetPlace{-1, -1};
}

bool HubInteractableOneTimeGift::IsClaimed() const {
  return Managers::Progression->Inventory->HasTracker(_giftClaimedTracker->Id());
}

bool HubInteractableOneTimeGift::CanBeInteractedWith() const {
  if (!ActionButtonInteractable::CanBeInteractedWith()) return false;
  switch (_giftInteractionType) {
    case GiftInteractionType::None:
      return !IsClaimed();
    case GiftInteractionType::Animation:
    case GiftInteractionType::EquipPet:
      return !_hasBeenInteractedWith;
  }
  throw ArgumentOutOfRange("_giftInteractionType", _giftInteractionType);
}

void HubInteractableOneTimeGift::OnInteractedWith() {
  if (!CanBeInteractedWith()) return;
  IsClaimed() ? Interact() : Claim();
}

void HubInteractableOneTimeGift::Claim() {
  std::string origin = "seasonal_event_" + _analyticsEventName;
  auto& progression = *Managers::Progression;
  // First what says that it is his: whatever fails afterwards, nobody gets it twice.
  progression.Inventory->UpdateItemAmount(_giftClaimedTracker->Id(), 1, true, origin);
  progression.ClaimRewards(_rewards, true, origin, false);
  Managers::GlobalUi->OpenObtainedItemsPopup(
      _rewards, [gift = Ref<HubInteractableOneTimeGift>(this)] { gift->OnPopupClosed(); }, true,
      _popupText.Text());
  Withdraw();
}

void HubInteractableOneTimeGift::OnPopupClosed() {
  UpdateRedNotification();
  Interact();
}

void HubInteractableOneTimeGift::Interact() {
  if (_giftInteractionType == GiftInteractionType::None) return;
  PlayAnimation();
  if (_giftInteractionType == GiftInteractionType::EquipPet)
    Managers::Player->EquipFollowerPet(_petToEquip, PetPlace, true);
}

void HubInteractableOneTimeGift::PlayAnimation() {
  _animator->SetTrigger("Interaction");
  _hasBeenInteractedWith = true;
  Withdraw();
  if (_animationHasCooldown)
    StartRoutine(
        CoroutineUtils::DoAfterDelay([this] { _hasBeenInteractedWith = false; }, _animationCooldown));
}

void HubInteractableOneTimeGift::UpdateRedNotification() { _redNotification->SetActive(!IsClaimed()); }

}  // namespace game
