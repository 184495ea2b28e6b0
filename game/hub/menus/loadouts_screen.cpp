#include "game/hub/menus/loadouts_screen.h"

#include <fmt/format.h>

#include <algorithm>

#include "engine/template.h"
#include "game/core/managers.h"
#include "game/core/texts/localization_manager.h"
#include "game/pets_and_trees/pets_controller.h"
#include "game/progression/character_progression_config.h"
#include "game/progression/gear_system_controller.h"
#include "game/progression/guild_controller.h"
#include "game/progression/progression_manager.h"
#include "game/ui/framework/global_ui_manager.h"
#include "game/ui/items/describable_item_icon.h"
#include "game/ui/widgets/lui_button.h"
#include "game/ui/widgets/ui_utils.h"

namespace game {

using namespace engine;
using UiUtils::SetShown;

REGISTER_TYPE(LoadoutDescribableItemUiHandler);
REGISTER_TYPE(LoadoutSelectorUiHandler);
REGISTER_TYPE(LoadoutsUiHandler);

namespace {
LoadoutsController& Model() { return *Managers::Progression->Loadouts; }
const CharacterPtr& Wearer() { return Managers::Progression->Guild->CurrentCharacter(); }

struct WornIds {
  LoadoutsController::Ids Gear, Pets;
};
WornIds WhatIsWorn() {
  WornIds worn;
  for (const auto& gear : Wearer()->EquippedGears()) worn.Gear.push_back(gear->InstanceId);
  for (const auto& pet : Wearer()->CurrentBattlePets) worn.Pets.push_back(pet ? pet->Id() : "");
  return worn;
}
}  // namespace

// A place.

void LoadoutDescribableItemUiHandler::InitializeState(LoadoutState state) {
  SetShown(_equipped, state == LoadoutState::Equipped);
  SetShown(_unequipped, state == LoadoutState::Unequipped);
  SetShown(_empty, state == LoadoutState::Empty);
}

void LoadoutDescribableItemUiHandler::InitializeWithGear(const GearPtr& gear, const GearSlotConfig& slot,
                                                         LoadoutState state) {
  _icon->InitializeWithGearSlot(gear.get(), slot, false, [gear](auto&) {
    auto set = gear->Set();
    int pieces = set ? Wearer()->GetCurrentEquippedGearsOfSetAmount(*set) : 0;
    Managers::GlobalUi->OpenItemDescription(Ref<IDescribableItem>(gear.get()), false, pieces, {});
  });
  InitializeState(state);
}

void LoadoutDescribableItemUiHandler::InitializeWithPet(const Ref<BattlePetController>& pet, int slotIndex,
                                                        LoadoutState state, const Ref<Sprite>& emptyIcon) {
  if (pet)
    _icon->InitializeWithBattlePet(*pet, false, true);
  else
    _icon->DisplayEmpty(emptyIcon);
  const auto& places = Managers::Progression->Pets->BattlePetSlots;
  int level = slotIndex < std::ssize(places) ? places[slotIndex]->CurrentLevel : 0;
  _icon->InitializeBottomInfo(fmt::format("{} {}", TextOf(BasicCallToActions::AbbreviatedLvl), level));
  InitializeState(state);
}

// A row.

void LoadoutSelectorUiHandler::OnCreated() {
  _nameInput->Ended += {this, &LoadoutSelectorUiHandler::OnEditEnded};
}

void LoadoutSelectorUiHandler::InitializeSelector(const Ref<LoadoutsUiHandler>& screen,
                                                  const LoadoutPtr& loadout, int index, int count) {
  _screen = screen;
  _loadout = loadout;
  _name->Text = _nameInput->Text = loadout->Name;
  _number->Text = fmt::format("{:02}", index + 1);
  SetShown(_moveUpButton, index > 0);
  SetShown(_moveDownButton, index < count - 1);
  ShowName(false);
}

void LoadoutSelectorUiHandler::ShowName(bool isWritten) {
  SetShown(_startRenamingButton, !isWritten);
  SetShown(_name, !isWritten);
  SetShown(_nameInput, isWritten);
}

void LoadoutSelectorUiHandler::SetSelected(bool isSelected, bool takesFocus) {
  SetShown(_selectedLook, isSelected);
  if (isSelected && takesFocus) _selectButton->Select();
}

void LoadoutSelectorUiHandler::OnMoveUp() { _screen->OnMoveLoadoutUp(_loadout); }
void LoadoutSelectorUiHandler::OnMoveDown() { _screen->OnMoveLoadoutDown(_loadout); }
void LoadoutSelectorUiHandler::OnLoadoutSelected() { _screen->SelectLoadout(_loadout, false); }

// The focus stays with the name.
void LoadoutSelectorUiHandler::OnStartRenaming() {
  _screen->OnLoadoutRenamed(_loadout);
  ShowName(true);
  _nameInput->Select();
  _nameInput->Activate();
}

void LoadoutSelectorUiHandler::OnEditEnded(const std::string& text) {
  _name->Text = text;
  if (_loadout) _loadout->Rename(text);
  bool hadFocus = _nameInput->IsSelected();
  ShowName(false);
  if (hadFocus) _selectButton->Select();
}

// The page.

void LoadoutsUiHandler::OnEnabled() {
  Initialize();
  SelectDefaultLoadout();
}

void LoadoutsUiHandler::Initialize() {
  const auto& loadouts = Model().Loadouts();
  int count = static_cast<int>(loadouts.size());
  _rows.clear();
  for (auto* row :
       UiUtils::EnsureChildrenElementsAmount<LoadoutSelectorUiHandler>(*_rowsParent, _rowPrefab, count)) {
    int index = static_cast<int>(_rows.size());
    row->InitializeSelector(this, loadouts[index], index, count);
    _rows.emplace_back(row);
  }
  _createButton->Owner().SetSiblingIndex(static_cast<int>(_rowsParent->Children().size()));  // the last
  _createButton->SetUsable(count < LoadoutsController::MAX_LOADOUTS_AMOUNT);
  _deleteButton->SetUsable(count > 1);
}

void LoadoutsUiHandler::SelectDefaultLoadout() {
  auto worn = Model().TryGetFirstFullyEquippedLoadout();
  SelectLoadout(worn ? worn : Model().Loadouts().front());
}

void LoadoutsUiHandler::SelectLoadout(const LoadoutPtr& loadout, bool takesFocus) {
  _selectedLoadout = loadout;
  for (auto& row : _rows) row->SetSelected(row->Loadout() == loadout, takesFocus);
  InitializeSelectedLoadoutItems();
}

void LoadoutsUiHandler::InitializeSelectedLoadoutItems() {
  auto stateOf = [](bool isThere, bool isWorn) {
    return !isThere ? LoadoutState::Empty : isWorn ? LoadoutState::Equipped : LoadoutState::Unequipped;
  };
  const auto& character = Wearer();
  const auto& owned = Managers::Progression->Gear->Gears;
  size_t cell = 0;
  for (const auto& slot : character->Config->AvailableGearSlots) {
    if (cell == _items.size()) break;
    GearPtr gear;
    for (const auto& id : _selectedLoadout->GearIds)
      if (const auto* known = owned.Find(id); known && (*known)->Slot() == slot) gear = *known;
    _items[cell++]->InitializeWithGear(gear, *slot,
                                       stateOf(gear != nullptr, gear && character->IsGearEquipped(gear)));
  }
  const auto& pets = *Managers::Progression->Pets;
  const auto& petIds = _selectedLoadout->BattlePetIds;
  for (int i = 0; i < pets.MaxAmountOfPetsInTeam() && cell < _items.size(); ++i) {
    const auto* known =
        i < std::ssize(petIds) && !petIds[i].empty() ? pets.BattlePets.Find(petIds[i]) : nullptr;
    Ref<BattlePetController> pet = known ? known->get() : nullptr;
    const auto& current = character->CurrentBattlePets;
    bool isWorn = pet && i < std::ssize(current) && current[i] == pet;
    _items[cell++]->InitializeWithPet(pet, i, stateOf(static_cast<bool>(pet), isWorn), _emptyPetSlotIcon);
  }
  for (size_t i = 0; i < _items.size(); ++i) SetShown(_items[i], i < cell);

  bool isWorn = Model().IsLoadoutFullyEquipped(*_selectedLoadout, character);
  _equipButton->SetUsable(!isWorn);
  _saveButton->SetUsable(!isWorn);
  SetShown(_message, isWorn);
}

void LoadoutsUiHandler::OnCreateNewLoadoutButtonClicked() {
  auto worn = WhatIsWorn();
  auto created = Model().CreateLoadout(worn.Gear, worn.Pets);
  if (!created) return;
  Initialize();
  SelectLoadout(created);
}
void LoadoutsUiHandler::OnSaveCurrentLoadout() {
  auto worn = WhatIsWorn();
  if (Model().SaveLoadout(_selectedLoadout->Id, worn.Gear, worn.Pets)) InitializeSelectedLoadoutItems();
}
void LoadoutsUiHandler::OnEquipCurrentLoadout() {
  if (Model().EquipLoadout(_selectedLoadout->Id, Wearer())) InitializeSelectedLoadoutItems();
}
void LoadoutsUiHandler::OnDeleteCurrentLoadout() {
  Model().DeleteLoadout(_selectedLoadout->Id);
  _deleteButton->ChangeMeaning();  // another one is chosen
  Initialize();
  SelectDefaultLoadout();
}
void LoadoutsUiHandler::OnMoveLoadoutUp(const LoadoutPtr& loadout) {
  if (Model().MoveLoadoutUp(loadout->Id)) ShowMoved(loadout);
}
void LoadoutsUiHandler::OnMoveLoadoutDown(const LoadoutPtr& loadout) {
  if (Model().MoveLoadoutDown(loadout->Id)) ShowMoved(loadout);
}
void LoadoutsUiHandler::ShowMoved(const LoadoutPtr& loadout) {
  Initialize();
  SelectLoadout(loadout);
}

}  // namespace game
