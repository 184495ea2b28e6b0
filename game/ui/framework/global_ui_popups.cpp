#include "engine/template.h"
#include "game/app/shop/cash_shop_manager.h"
#include "game/app/shop/cash_shop_screens.h"
#include "game/core/managers.h"
#include "game/fighters/fight/fight_floor.h"
#include "game/fighters/fight/fight_rules.h"
#include "game/fighters/fighter_entity.h"
#include "game/player/player_entity.h"
#include "game/player/player_manager.h"
#include "game/progression/gear_capsule_config.h"
#include "game/run_screens/school_selection_ui_handler.h"
#include "game/run_screens/sequence_modification_ui_handler.h"
#include "game/story/cutscenes/cutscenes_manager.h"
#include "game/ui/framework/global_ui_manager.h"
#include "game/ui/framework/lui_popup.h"
#include "game/ui/framework/lui_views_controller.h"
#include "game/ui/framework/popup_queue.h"
#include "game/ui/popups/character_details_ui_handler.h"
#include "game/ui/popups/item_popups.h"
#include "game/ui/popups/simple_popups.h"

// When popups open, and the ones that many screens need.

namespace game {

using namespace engine;

void GlobalUiManager::AddPopupOpenerToQueue(Action popupOpener) {
  Get<PopupQueue>().Add(std::move(popupOpener));
}
void GlobalUiManager::OfferInThisScene(Action popupOpener) {
  AddPopupOpenerToQueue([scene = _currentSceneController, open = std::move(popupOpener)] {
    if (scene) open();
  });
}
void GlobalUiManager::OpenNextPopupInQueue() { Get<PopupQueue>().OpenNext(); }

// On the map the run goes on by itself, and would do so below a popup.
bool GlobalUiManager::HasPlayerHandsFree() const {
  auto player = CurrentPlayerFighter();
  bool hasFallen = player && player->IsDead(), isOnMap = FightRules::IsInRun() && !FightFloor::Exists();
  return CurrentUiInputsState == UiInputsState::Base && !IsCutsceneRunning() && !hasFallen && !isOnMap &&
         !FightFloor::IsFightOngoing(true) && _currentSceneController && !IsMenuOpen();
}

void GlobalUiManager::OpenLateAnswer(Action popupOpener) {
  bool isInMenu = CurrentUiInputsState == UiInputsState::Base && !IsCutsceneRunning() && IsMenuOpen();
  isInMenu || HasPlayerHandsFree() ? popupOpener() : AddPopupOpenerToQueue(std::move(popupOpener));
}

void GlobalUiManager::ForgetPopups() {
  Get<PopupQueue>().Clear();
  for (auto& popup : std::vector(_openedPopups))
    if (popup) popup->TakeAway();
}

template <class Content, class... Arguments>
Ref<LuiPopup> GlobalUiManager::OpenPopup(const AssetRef<SceneObject>& popup, Arguments&&... arguments) {
  auto& object = InstantiatePopup(popup);
  object.GetInChildren<Content>().Initialize(std::forward<Arguments>(arguments)...);
  return &object.Get<LuiPopup>();
}

void GlobalUiManager::OpenSimpleBlockingPopup(const std::string& message) {
  OpenPopup<SimpleBlockingPopup>(_simpleBlockingPopup, message);
}
void GlobalUiManager::OpenSimplePopup(const std::string& message, Action onOkay) {
  OpenPopup<SimplePopup>(_simplePopup, message, std::move(onOkay));
}
void GlobalUiManager::OpenYesNoPopup(const std::string& message, Action onYes, Action onNo) {
  OpenPopup<YesNoPopup>(_yesNoPopup, message, std::move(onYes), std::move(onNo));
}
void GlobalUiManager::OpenYesNoPopup(const std::string& message, Action onYes, Action onNo,
                                     const std::string& yesText, const std::string& noText) {
  OpenPopup<YesNoPopup>(_yesNoPopup, message, std::move(onYes), std::move(onNo), yesText, noText);
}

Ref<LuiPopup> GlobalUiManager::OpenObtainedItemsPopup(const ObtainedItems& items, Action onPopupClosed,
                                                      bool showBigRarityFx, const std::string& customTitle) {
  return OpenPopup<ObtainedItemsPopup>(_obtainedItemsPopup, items, std::move(onPopupClosed), showBigRarityFx,
                                       customTitle, true);
}
Ref<LuiPopup> GlobalUiManager::OpenObtainedItemsPopup(const std::vector<RewardConfig>& rewards,
                                                      Action onPopupClosed, bool showBigRarityFx,
                                                      const std::string& customTitle) {
  ObtainedItems items;
  for (auto& reward : rewards) items.emplace_back(reward.RewardItem(), reward.RewardAmount());
  return OpenObtainedItemsPopup(items, std::move(onPopupClosed), showBigRarityFx, customTitle);
}

void GlobalUiManager::OpenItemDescription(const RewardConfig& reward) {
  OpenItemDescription(reward.RewardItem(), false, 0, {});
}
void GlobalUiManager::OpenItemDescription(const Ref<IDescribableItem>& item, bool showBigRarityFx,
                                          int currentGearsOfSetAmount, Action onPopupClosed) {
  OpenPopup<ObtainedSingleItemPopup>(_itemDescriptionPopup, item, showBigRarityFx, currentGearsOfSetAmount,
                                     std::move(onPopupClosed));
}

void GlobalUiManager::OpenLootCapsulePopup(const Ref<GearCapsuleConfig>& capsule,
                                           const ObtainedItems& gears) {
  auto showGears = [self = Ref(this), gears] {
    if (gears.size() == 1)
      self->OpenItemDescription(gears[0].first, true, 0, {});
    else
      self->OpenObtainedItemsPopup(gears, {}, true, "");
  };
  if (capsule->AnimatedCapsuleUi())
    OpenPopup<LootCapsulePopup>(_lootCapsulePopup, capsule, showGears);
  else
    showGears();
}

void GlobalUiManager::OpenStarUpPopup(int starLevel, const std::string& starDescription) {
  OpenPopup<StarUpPopup>(_starUpPopup, starLevel, starDescription);
}

void GlobalUiManager::OpenSequenceModificationPopup(SequenceModificationType modificationType) {
  OpenPopup<SequenceModificationUiHandler>(_sequenceModificationPopup, modificationType,
                                           Managers::Player->GetPlayerSequenceUiPrefab(),
                                           *CurrentPlayer()->Sequence);
}
void GlobalUiManager::OpenSchoolSelection(
    std::function<void(const SequenceAlterationRequiredInputResult&)> onSelected, Action onCanceled,
    const std::vector<School>& validSchools) {
  OpenPopup<SchoolSelectionUiHandler>(_schoolSelectionPopup, std::move(onSelected), std::move(onCanceled),
                                      validSchools);
}

void GlobalUiManager::OpenCashShopConfirmPurchasePopup(const Ref<CashShopItemConfig>& item) {
  OpenPopup<CashShopConfirmPurchasePopup>(_cashShopConfirmPurchasePopup,
                                          Managers::CashShop->GetItemController(item));
}

Ref<CharacterDetailsUiHandler> GlobalUiManager::OpenCharacterDetailsPopup(
    const Ref<CharacterProgressionConfig>& character) {
  auto& details = InstantiatePopup(_characterDetailsPopup).GetInChildren<CharacterDetailsUiHandler>();
  details.Initialize(character);
  return &details;
}

}  // namespace game
