#include "game/ui/items/gear_grid_with_tabs_ui_handler.h"

#include <algorithm>

#include "engine/template.h"
#include "game/core/managers.h"
#include "game/core/tables/complete_data_table.h"
#include "game/core/tables/data_tables_manager.h"
#include "game/player/player_inputs_manager.h"
#include "game/progression/character_progression_config.h"
#include "game/progression/gear_system_controller.h"
#include "game/progression/guild_controller.h"
#include "game/progression/progression_manager.h"
#include "game/ui/framework/global_ui_manager.h"
#include "game/ui/items/describable_item_icon.h"
#include "game/ui/widgets/lui_button.h"
#include "game/ui/widgets/lui_scroll_navigation.h"
#include "game/ui/widgets/ui_utils.h"

namespace game {

using namespace engine;
using UiUtils::SetShown;

REGISTER_TYPE(CharacterGearSlotTabButtonUiHandler, LuiButton);
REGISTER_TYPE(GearGridWithTabsUiHandler);

// The tabs.

void CharacterGearSlotTabButtonUiHandler::Initialize(const Ref<GearSlotConfig>& slot,
                                                     OnSlotTabClicked onClick) {
  _slot = slot;
  _onClick = std::move(onClick);
  SetShown(_slotIcon, static_cast<bool>(slot));
  SetShown(_allSlots, !slot);
  if (_slotIcon && slot) _slotIcon->Sprite = slot->Icon;
}

void CharacterGearSlotTabButtonUiHandler::SetSlotActive(bool isActive) {
  Get<LuiButton>().UpdateToggle(isActive);
  for (auto& graphic : _graphicsToTint) graphic->Color = isActive ? _toggledColor : _normalColor;
}

void CharacterGearSlotTabButtonUiHandler::OnClick() {
  if (auto onClick = _onClick) onClick(_slot);
}

std::vector<Ref<GearSlotConfig>> GearGridWithTabsUiHandler::Slots() const {
  if (_showOnlyEquippedClassItems)
    return Managers::Progression->Guild->CurrentCharacter()->Config->AvailableGearSlots;
  std::vector<Ref<GearSlotConfig>> slots;
  for (const auto& model : Managers::DataTables->Gears->Data())
    if (model && std::ranges::none_of(slots, [&](auto& slot) { return slot->Id() == model->Slot->Id(); }))
      slots.push_back(model->Slot);
  return slots;
}

// Another character may have other places.
void GearGridWithTabsUiHandler::InitializeTabs() {
  auto slots = Slots();
  bool isSame = _slotTabButtons.size() == slots.size() + 1;
  for (size_t i = 0; isSame && i < slots.size(); ++i) isSame = _slotTabButtons[i + 1]->GearSlot() == slots[i];
  if (isSame) return;
  slots.insert(slots.begin(), nullptr);
  _slotTabButtons.clear();
  auto tabs = UiUtils::EnsureChildrenElementsAmount<CharacterGearSlotTabButtonUiHandler>(
      *_slotTabButtonsParent, _slotTabButtonReference, static_cast<int>(slots.size()));
  for (size_t i = 0; i < tabs.size(); ++i) {
    tabs[i]->Initialize(slots[i], [grid = Ref(this)](auto& slot) { grid->OnSlotTabClicked(slot); });
    _slotTabButtons.emplace_back(tabs[i]);
  }
  _loopScrollRect->Get<LuiLoopScrollRectNavigation>().LeadBeforeStart(tabs.front()->Find<Selectable>());
}

void GearGridWithTabsUiHandler::SetGearSlotTabButtonsActive(const Ref<GearSlotConfig>& slot) {
  _currentlySelectedSlot = slot;
  for (auto& tab : _slotTabButtons) tab->SetSlotActive(tab->GearSlot() == slot);
}

void GearGridWithTabsUiHandler::OnSlotTabClicked(const Ref<GearSlotConfig>& slot) {
  UpdateGearFilter(GearFilterCriteria::Slot, slot ? GearFilterBehaviour::Show : GearFilterBehaviour::None,
                   {slot ? slot->Id() : ""});
  RefreshGrid(true, true);
  SetGearSlotTabButtonsActive(slot);
  if (_onSlotTabClicked) _onSlotTabClicked();
}

void GearGridWithTabsUiHandler::Step(int direction) {
  auto current =
      std::ranges::find(_slotTabButtons, _currentlySelectedSlot, [](auto& tab) { return tab->GearSlot(); });
  auto count = std::ssize(_slotTabButtons), index = current - _slotTabButtons.begin();
  if (count > 0) OnSlotTabClicked(_slotTabButtons[(index + direction + count) % count]->GearSlot());
}
void GearGridWithTabsUiHandler::OnGoToPreviousTab(const InputContext& context) {
  if (context.Phase == InputPhase::Performed) Step(-1);
}
void GearGridWithTabsUiHandler::OnGoToNextTab(const InputContext& context) {
  if (context.Phase == InputPhase::Performed) Step(1);
}
void GearGridWithTabsUiHandler::UpdateControlScheme(const std::string& scheme) {
  _previousTab.Update(scheme);
  _nextTab.Update(scheme);
}

// What is shown.

void GearGridWithTabsUiHandler::Initialize(Action onSlotTabClicked, OnGear onGearClicked,
                                           Action onInitializationOver) {
  _onSlotTabClicked = std::move(onSlotTabClicked);
  _onGearClicked = std::move(onGearClicked);
  _onInitializationOver = std::move(onInitializationOver);
  ResetFilteringAndSortingCriteria();
}

void GearGridWithTabsUiHandler::ResetFilteringAndSortingCriteria() {
  SetGearSlotTabButtonsActive(nullptr);
  _filters.clear();
  _sortingPriorities = BaseSortingPriority();
}

void GearGridWithTabsUiHandler::UpdateGearFilter(GearFilterCriteria criteria, GearFilterBehaviour behaviour,
                                                 const Ids& ids) {
  auto filter = std::ranges::find(_filters, criteria, &GearFilter::Criteria);
  if (filter == _filters.end())
    _filters.push_back({criteria, behaviour, ids});
  else
    *filter = {criteria, behaviour, ids};
}

void GearGridWithTabsUiHandler::UpdateGearSortingPriority(GearSortingCriteria criteria,
                                                          GearSortingOrder order, int priority,
                                                          const Ids& ids) {
  auto known = std::ranges::find(_sortingPriorities, criteria, &GearSortingPriority::Criteria);
  if (known == _sortingPriorities.end())
    return _sortingPriorities.push_back({criteria, order, priority, ids});
  known->Order = order;
  known->Priority = priority;
}

void GearGridWithTabsUiHandler::RemoveGearSortingPriority(GearSortingCriteria criteria) {
  std::erase_if(_sortingPriorities, [&](auto& priority) { return priority.Criteria == criteria; });
}

void GearGridWithTabsUiHandler::RefreshGrid(bool scrollToStart, bool selectFirstCell) {
  Gears owned;
  for (const auto& [id, gear] : Managers::Progression->Gear->Gears) owned.push_back(gear);
  _gearToDisplay = GetSortedGear(GetFilteredGear(std::move(owned), _filters), _sortingPriorities);
  SetShown(_emptyMessage, _gearToDisplay.empty());
  _loopScrollRect->SetTotal(static_cast<int>(_gearToDisplay.size()));
  UpdateEquippedGears();
  if (Owner().IsActive()) StartRoutine(ShowAfterLayout(scrollToStart, selectFirstCell));
}

Routine GearGridWithTabsUiHandler::ShowAfterLayout(bool scrollToStart, bool selectFirstCell) {
  co_await NextFrame();
  if (scrollToStart) _loopScrollRect->RefillFrom(0);
  RefreshDisplayedGear();
  if (!scrollToStart || !selectFirstCell) co_return;
  // A popup that tells what came of the gear keeps the focus.
  if (auto* rect = LayoutRect::Of(Owner()); !rect->IsUsable())
    co_await Until([rect] { return rect->IsUsable(); });
  SelectFirstElement();
}

void GearGridWithTabsUiHandler::RefreshDisplayedGear() { _loopScrollRect->RefreshCells(); }
void GearGridWithTabsUiHandler::UpdateEquippedGears() {
  _equippedGears = Managers::Progression->Gear->GetEquippedGear(_showOnlyEquippedClassItems);
}

void GearGridWithTabsUiHandler::SelectFirstElement() {
  if (!_gearToDisplay.empty()) return ItemTiles::SelectFirst(*_loopScrollRect);
  for (auto& tab : _slotTabButtons)
    if (tab->GearSlot() == _currentlySelectedSlot) tab->Get<Selectable>().Select();
}

void GearGridWithTabsUiHandler::SelectGear(const GearPtr& gear) {
  auto place = std::ranges::find(_gearToDisplay, gear);
  if (place == _gearToDisplay.end()) return SelectFirstElement();
  _loopScrollRect->Get<LuiLoopScrollRectNavigation>().SelectCell(
      static_cast<int>(place - _gearToDisplay.begin()));
}

// Its cells.

SceneObject& GearGridWithTabsUiHandler::GetObject(int) {
  return _tiles.Take(*_loopScrollRect, _describableItemReference);
}
void GearGridWithTabsUiHandler::ReturnObject(SceneObject& cell) { _tiles.PutAway(cell, Owner()); }

void GearGridWithTabsUiHandler::ProvideData(SceneObject& cell, int index) {
  const auto& gear = GetGear(index);
  auto isIn = [&](const Gears& marked) { return std::ranges::find(marked, gear) != marked.end(); };
  cell.Find<LuiButton>()->InitializeId("GearGridIndex" + std::to_string(index));
  auto& tile = *cell.Find<DescribableItemIcon>();
  tile.InitializeWithGear(gear.get(), isIn(_equippedGears), [grid = Ref(this), id = gear->InstanceId](auto&) {
    const auto* clicked = Managers::Progression->Gear->Gears.Find(id);
    if (!clicked || !grid->_onGearClicked) return;
    auto owned = *clicked;
    grid->_onGearClicked(owned);
  });
  tile.UpdateCheckmarkStatus(isIn(_gearWithCheckmarks));
  tile.UpdateHighlightStatus(isIn(_gearWithHighlights));
  tile.UpdateNotificationStatus(isIn(_gearWithNotifications));
  cell.Find<LuiLoopScrollRectCellNavigation>()->Index = index;
}

// Its life.

void GearGridWithTabsUiHandler::OnCreated() {
  _loopScrollRect->Cells = this;
  _loopScrollRect->Data = this;
  _parentScreenName = UiUtils::GetParentScreenName(Owner());
  InitializeTabs();
}

void GearGridWithTabsUiHandler::OnStarted() {
  SetGearSlotTabButtonsActive(_currentlySelectedSlot);
  if (_onInitializationOver) _onInitializationOver();
}

void GearGridWithTabsUiHandler::OnEnabled() {
  SchemeFollower::OnEnabled();
  InitializeTabs();
  Managers::GlobalUi->RegisterSelectDefaultButtonOverride(
      *this, {this, &GearGridWithTabsUiHandler::SelectFirstElement});
  auto& inputs = *Managers::PlayerInputs;
  inputs.RegisterControllerUiAction(_parentScreenName, _previousTab.Action,
                                    {this, &GearGridWithTabsUiHandler::OnGoToPreviousTab});
  inputs.RegisterControllerUiAction(_parentScreenName, _nextTab.Action,
                                    {this, &GearGridWithTabsUiHandler::OnGoToNextTab});
}

void GearGridWithTabsUiHandler::OnDisabled() {
  SchemeFollower::OnDisabled();
  Managers::GlobalUi->UnregisterSelectDefaultButtonOverride(
      {this, &GearGridWithTabsUiHandler::SelectFirstElement});
  auto& inputs = *Managers::PlayerInputs;
  if (_previousTab.Action)
    inputs.UnregisterControllerUiAction(_parentScreenName, _previousTab.Action,
                                        {this, &GearGridWithTabsUiHandler::OnGoToPreviousTab});
  if (_nextTab.Action)
    inputs.UnregisterControllerUiAction(_parentScreenName, _nextTab.Action,
                                        {this, &GearGridWithTabsUiHandler::OnGoToNextTab});
}

void GearGridWithTabsUiHandler::OnDestroyed() {
  if (!_loopScrollRect) return;
  _loopScrollRect->Cells = nullptr;
  _loopScrollRect->Data = nullptr;
}

}  // namespace game
