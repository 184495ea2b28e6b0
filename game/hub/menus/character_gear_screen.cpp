#include "game/hub/menus/character_gear_screen.h"

#include <algorithm>
#include <utility>

#include "engine/template.h"
#include "game/core/managers.h"
#include "game/core/sound/sound_manager.h"
#include "game/core/tables/data_tables_manager.h"
#include "game/player/player_manager.h"
#include "game/progression/character_progression_config.h"
#include "game/progression/gear_system_controller.h"
#include "game/progression/guild_controller.h"
#include "game/progression/progression_manager.h"
#include "game/ui/controls/focus.h"
#include "game/ui/framework/global_ui_manager.h"
#include "game/ui/framework/lui_tooltip.h"
#include "game/ui/items/describable_item_icon.h"
#include "game/ui/items/gear_grid_with_tabs_ui_handler.h"
#include "game/ui/items/inventory_item_description_ui_handler.h"
#include "game/ui/widgets/ui_utils.h"

namespace game {

using namespace engine;

REGISTER_TYPE(CharacterGearUiHandler);

namespace {
CharacterProgressionController& Wearer() { return *Managers::Progression->Guild->CurrentCharacter(); }
GearSystemController& GearSystem() { return *Managers::Progression->Gear; }
}  // namespace

void CharacterGearUiHandler::OnCreated() {
  for (auto* icon : UiUtils::DirectChildren<DescribableItemIcon>(*_wornGearParent))
    _wornGear.emplace_back(icon);
  _gearGrid->Initialize(
      [page = Ref(this)] {
        page->HideItemDescription();
        page->RefreshNotificationsInGrid();
      },
      [page = Ref(this)](auto& gear) { page->OnGearClicked(gear, false); },
      [page = Ref(this)] { page->RefreshNotificationsInGrid(); });
  _descriptionTooltip->OnHiding += {this, &CharacterGearUiHandler::OnDescriptionHiding};
}

void CharacterGearUiHandler::OnEnabled() {
  _hasBeenDisplayed = true;
  _splashArt->Sprite = Wearer().Config->SplashArt.Load();
  HideItemDescription();
  DisplayCurrentGear();
  _gearGrid->ResetFilteringAndSortingCriteria();
  _gearGrid->UpdateGearSortingPriority(GearSortingCriteria::IsLocked, GearSortingOrder::Descending, 1);
  RefreshNotificationsInGrid();
  _gearGrid->RefreshGrid(true, true);
}

void CharacterGearUiHandler::DisplayCurrentGear() {
  const auto& slots = Wearer().Config->AvailableGearSlots;
  for (size_t i = 0; i < _wornGear.size(); ++i) {
    auto& icon = *_wornGear[i];
    icon.Owner().SetActive(i < slots.size());
    if (i >= slots.size()) continue;
    const auto* worn = Wearer().GearState.Find(slots[i]->Id());
    GearPtr gear = worn ? *worn : nullptr;
    icon.InitializeWithGearSlot(gear.get(), *slots[i], false,
                                [page = Ref(this), gear](auto&) { page->OnGearClicked(gear, true); });
    icon.UpdateNotificationStatus(gear && GearSystem().CanBeUpgraded(*gear));
  }
}

// Whatever fits where something was taken off.
void CharacterGearUiHandler::RefreshNotificationsInGrid() {
  std::vector<GearPtr> fitting;
  for (const auto& [id, gear] : GearSystem().Gears) {
    const auto* worn = Wearer().GearState.Find(gear->Slot()->Id());
    if (worn && !*worn) fitting.push_back(gear);
  }
  _gearGrid->SetNotifications(std::move(fitting));
  _gearGrid->RefreshDisplayedGear();
}

void CharacterGearUiHandler::OnGearClicked(const GearPtr& gear, bool fromWornGear) {
  _gearGrid->SetHighlights({gear});
  _gearGrid->RefreshDisplayedGear();
  _describedGear = gear;
  UpdateItemDescription(gear, fromWornGear);
  _descriptionTooltip->Display((fromWornGear ? _leftAnchor : _rightAnchor).Get(), true);
  GoOnWithButton(Wearer().IsGearEquipped(gear) ? "levelUp" : "wear");
}

void CharacterGearUiHandler::UpdateItemDescription(const GearPtr& gear, bool isWorn) {
  auto set = gear->Set();
  _itemDescription->ShowGearDescription(
      CurrentPlayerFighter(), gear.get(), set ? Wearer().GetCurrentEquippedGearsOfSetAmount(*set) : 0,
      [page = Ref(this)](auto&) { page->_gearGrid->RefreshDisplayedGear(); });
  auto wear = [page = Ref(this), gear](auto&) { page->EquipOrUnequipGear(gear); };
  if (!isWorn) return _itemDescription->SetupGearEquipOrUnequipButton(*gear, wear);
  _itemDescription->SetupGearButtons(
      *gear, wear, [page = Ref(this), gear](auto&) { page->Upgrade(gear, false); },
      [page = Ref(this), gear](auto&) { page->Upgrade(gear, true); });
}

void CharacterGearUiHandler::EquipOrUnequipGear(const GearPtr& gear) {
  if (Wearer().IsGearEquipped(gear)) {
    Wearer().UnequipGear(gear);
    Managers::SoundManager->PlayGearUnequippedSound();
  } else {
    Wearer().EquipGear(gear, true);
  }
  DisplayCurrentGear();
  _gearGrid->RefreshGrid(false, false);
  RefreshNotificationsInGrid();
  HideItemDescription();
}

void CharacterGearUiHandler::Upgrade(const GearPtr& gear, bool asFarAsPossible) {
  if (asFarAsPossible)
    GearSystem().UpgradeGearSlotLevelMax(gear->Slot(), gear->MaxLevel());
  else
    GearSystem().UpgradeGearSlotLevelOnce(gear->Slot(), true);
  _hasLeveledGear = true;
  UpdateItemDescription(gear, true);
  _gearGrid->RefreshDisplayedGear();
  if (Wearer().IsGearEquipped(gear)) DisplayCurrentGear();
}

void CharacterGearUiHandler::HideItemDescription() { _descriptionTooltip->Hide(); }
void CharacterGearUiHandler::OnDescriptionHiding() {
  if (ShowsFocus() && HasFocus(_descriptionTooltip->Owner())) {
    _descriptionTooltip->Opener = nullptr;  // the piece may have changed its place
    _gearGrid->SelectGear(_describedGear);
  }
  _describedGear = nullptr;
  _gearGrid->SetHighlights({});
  _gearGrid->RefreshDisplayedGear();
}
void CharacterGearUiHandler::OnPointerClick(PointerEvent& event) {
  if (!LayoutRect::Of(_descriptionTooltip->Owner())->ContainsOnScreen(event.Position)) HideItemDescription();
}

void CharacterGearUiHandler::OnAttributesDetailsButtonClicked() {
  Managers::GlobalUi->OpenAttributesDetailsPopup();
}

// Strictly, to whoever levels his gear and could go on.
bool CharacterGearUiHandler::CanDisplayPopupOffer() {
  if (!std::exchange(_hasBeenDisplayed, false)) return false;
  if (!IsStrict()) return true;
  auto canBeUpgraded = [](auto& slot) { return GearSystem().CanGearSlotBeUpgraded(*slot); };
  return std::exchange(_hasLeveledGear, false) &&
         std::ranges::any_of(Managers::DataTables->GearSlots->Data(), canBeUpgraded);
}

}  // namespace game
