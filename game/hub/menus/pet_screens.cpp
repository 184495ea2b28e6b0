#include "game/hub/menus/pet_screens.h"

#include <algorithm>
#include <tuple>

#include "engine/template.h"
#include "game/core/managers.h"
#include "game/core/sound/sound_manager.h"
#include "game/core/terms/rarity.h"
#include "game/core/texts/localization_manager.h"
#include "game/pets_and_trees/battle_pet_config.h"
#include "game/pets_and_trees/pets_controller.h"
#include "game/progression/guild_controller.h"
#include "game/progression/progression_manager.h"
#include "game/ui/controls/focus.h"
#include "game/ui/framework/global_ui_manager.h"
#include "game/ui/framework/lui_tooltip.h"
#include "game/ui/items/describable_item_icon.h"
#include "game/ui/items/inventory_item_description_ui_handler.h"
#include "game/ui/widgets/lui_button.h"
#include "game/ui/widgets/lui_scroll_navigation.h"
#include "game/ui/widgets/ui_utils.h"

namespace game {

using namespace engine;
using UiUtils::SetShown;

REGISTER_TYPE(PetSlotAndEffectsUiHandler);
REGISTER_TYPE(BattlePetsUiHandler);
REGISTER_TYPE(PetStarsUiHandler);
REGISTER_TYPE(PetSkinsUiHandler);

// What the pages share.

PetsController& APetsPageUiHandler::Pets() { return *Managers::Progression->Pets; }

SceneObject& APetsPageUiHandler::GetObject(int) {
  auto& tile = _tiles.Take(*_grid, _petIcon);
  tile.Find<LuiButton>()->TriggerClickCallbackOnSelect = DescribesSelection();
  return tile;
}
void APetsPageUiHandler::ReturnObject(SceneObject& cell) { _tiles.PutAway(cell, Owner()); }

void APetsPageUiHandler::ProvideData(SceneObject& cell, int index) {
  cell.Find<LuiButton>()->InitializeId("PetGridIndex" + std::to_string(index));
  FillTile(*cell.Find<DescribableItemIcon>(), index);
  cell.Find<LuiLoopScrollRectCellNavigation>()->Index = index;
}

void APetsPageUiHandler::RefreshGrid(size_t total, bool fromStart) {
  _grid->SetTotal(static_cast<int>(total));
  if (Owner().IsActive()) StartRoutine(ShowAfterLayout(fromStart));
}

Routine APetsPageUiHandler::ShowAfterLayout(bool fromStart) {
  co_await NextFrame();
  if (fromStart) _grid->RefillFrom(0);
  _grid->RefreshCells();
  if (fromStart) SelectFirstElement();
}

void APetsPageUiHandler::OnCreated() {
  _grid->Cells = this;
  _grid->Data = this;
}
void APetsPageUiHandler::OnEnabled() {
  Managers::GlobalUi->RegisterSelectDefaultButtonOverride(*this,
                                                          {this, &APetsPageUiHandler::SelectFirstElement});
}
void APetsPageUiHandler::OnDisabled() {
  Managers::GlobalUi->UnregisterSelectDefaultButtonOverride({this, &APetsPageUiHandler::SelectFirstElement});
}
void APetsPageUiHandler::OnDestroyed() {
  if (!_grid) return;
  _grid->Cells = nullptr;
  _grid->Data = nullptr;
}

namespace {
CharacterProgressionController& Character() { return *Managers::Progression->Guild->CurrentCharacter(); }

bool IsInTeam(const PetsController& pets, const BattlePetController& pet) {
  return std::ranges::any_of(pets.CurrentlyFilledBattlePetSlots(),
                             [&](auto& slot) { return slot->EquippedBattlePet().Get() == &pet; });
}

// The greatest first; equal ones as the table has them. The unlocked ones lead everywhere.
template <class Value>
std::vector<Ref<BattlePetController>> SortedPets(const PetsController& pets, Value valueOf) {
  std::vector<Ref<BattlePetController>> sorted;
  for (const auto& [id, pet] : pets.BattlePets) sorted.emplace_back(pet.get());
  std::ranges::stable_sort(sorted, std::ranges::greater(), [&](auto& pet) {
    return std::tuple(pet->IsUnlocked(), valueOf(*pet), OrderOf(pet->Rarity()), pet->CurrentStarLevel());
  });
  return sorted;
}
}  // namespace

// The team.

void PetSlotAndEffectsUiHandler::Initialize(BattlePetSlotController& slot, const Ref<Sprite>& emptySlotIcon,
                                            std::function<void(const Ref<IDescribableItem>&)> onClick) {
  _petSlot->InitializeWithBattlePetSlot(slot, emptySlotIcon, std::move(onClick));
  auto pet = slot.EquippedBattlePet();
  _petSlot->UpdateNotificationStatus(pet ? slot.CanLevelUp()
                                         : Managers::Progression->Pets->CanEmptySlotBeFilled());
  _effects->Text = pet ? pet->GetShorterDescription() : "";
}

void PetSlotAndEffectsUiHandler::SetHighlight(bool isHighlighted) {
  _petSlot->UpdateHighlightStatus(isHighlighted);
  _petSlot->UpdateParticleStatus(isHighlighted);
}

void BattlePetsUiHandler::OnEnabled() {
  APetsPageUiHandler::OnEnabled();
  _isSelectingSlotToEquip = false;
  _detailsTooltip->Hide();
  Refresh(true);
}

void BattlePetsUiHandler::Refresh(bool fromStart) {
  _availableBattlePets = SortedPets(Pets(), [](auto& pet) { return IsInTeam(Pets(), pet); });
  RefreshGrid(_availableBattlePets.size(), fromStart);
  RefreshCurrentPetSlots();
}

void BattlePetsUiHandler::FillTile(DescribableItemIcon& tile, int index) {
  auto pet = _availableBattlePets.at(static_cast<size_t>(index));
  tile.InitializeWithBattlePet(*pet, IsInTeam(Pets(), *pet), pet->IsUnlocked(),
                               [page = Ref(this), pet](auto&) { page->OnPetInGridClicked(*pet); });
}

void BattlePetsUiHandler::RefreshCurrentPetSlots() {
  const auto& slots = Pets().BattlePetSlots;
  for (size_t i = 0; i < _currentPetSlots.size(); ++i) {
    SetShown(_currentPetSlots[i], i < slots.size());
    if (i < slots.size())
      _currentPetSlots[i]->Initialize(
          *slots[i], Pets().Config->EmptySlotIcon,
          [page = Ref(this), slot = Ref(slots[i].get())](auto&) { page->OnEquippedPetSlotClicked(*slot); });
  }
  HighlightSlots(_isSelectingSlotToEquip);
}

void BattlePetsUiHandler::HighlightSlots(bool isHighlighted) {
  for (auto& slot : _currentPetSlots) slot->SetHighlight(isHighlighted);
}

void BattlePetsUiHandler::OnPetInGridClicked(BattlePetController& pet) {
  _isSelectingSlotToEquip = false;
  HighlightSlots(false);
  _currentlySelectedPet = &pet;
  _currentlySelectedPetSlot = nullptr;
  DisplayCurrentlySelectedPet(false);
  if (!IsInTeam(Pets(), pet)) GoOnWithButton("wear");
}

void BattlePetsUiHandler::OnEquippedPetSlotClicked(BattlePetSlotController& slot) {
  if (_isSelectingSlotToEquip) {
    _isSelectingSlotToEquip = false;
    Character().EquipBattlePet(_currentlySelectedPet, slot.SlotIndex);
    Refresh(false);
  } else if (slot.EquippedBattlePet()) {
    _currentlySelectedPet = nullptr;
    _currentlySelectedPetSlot = &slot;
    DisplayCurrentlySelectedPet(false);
    GoOnWithButton("levelUp");
  }
}

void BattlePetsUiHandler::DisplayCurrentlySelectedPet(bool onlyRefresh) {
  if (!onlyRefresh) _detailsTooltip->Display(_rightSideDetailsAnchor.Get(), true);
  auto equip = [page = Ref(this)](auto&) { page->EquipOrUnequipBattlePet(); };
  if (auto& pet = _currentlySelectedPet) {
    Details().ShowBattlePetDescription(*pet);
    if (pet->IsUnlocked()) Details().SetupBattlePetEquipButton(IsInTeam(Pets(), *pet), equip);
  } else if (auto& slot = _currentlySelectedPetSlot) {
    auto refresh = [page = Ref(this)] { page->RefreshPetLevel(); };
    Details().ShowBattlePetSlotDescription(*slot);
    Details().SetupPetSlotUpgradeButtons(
        *slot, equip,
        [refresh](auto& upgraded) {
          upgraded.LevelUp();
          refresh();
          Managers::SoundManager->PlayGearLevelUpSound();
        },
        [refresh](auto& refunded) {
          refunded.RefundUpgrades();
          refresh();
        });
  }
}

void BattlePetsUiHandler::RefreshPetLevel() {
  DisplayCurrentlySelectedPet(true);
  RefreshCurrentPetSlots();
}

void BattlePetsUiHandler::EquipOrUnequipBattlePet() {
  if (_currentlySelectedPetSlot) return Unequip(*_currentlySelectedPetSlot);
  for (const auto& slot : Pets().CurrentlyFilledBattlePetSlots())
    if (slot->EquippedBattlePet() == _currentlySelectedPet) return Unequip(*slot);
  _isSelectingSlotToEquip = true;
  HighlightSlots(true);
  _detailsTooltip->Hide();
  _currentPetSlots.front()->PetSlot()->Find<Selectable>()->Select();
  Managers::SoundManager->PlayGearEquippedSound();
}

void BattlePetsUiHandler::Unequip(const BattlePetSlotController& slot) {
  Character().UnequipBattlePet(slot.SlotIndex);
  _detailsTooltip->Hide();
  Managers::SoundManager->PlayGearUnequippedSound();
  Refresh(false);
}

void BattlePetsUiHandler::OnPressedOutside() {
  if (!_detailsTooltip->Owner().IsActiveSelf()) return;
  _detailsTooltip->Hide();
  Managers::SoundManager->PlayClosePopupSound();
}

void BattlePetsUiHandler::OnAttributesDetailsButtonClicked() {
  Managers::GlobalUi->OpenAttributesDetailsPopup();
}

// Stars.

void PetStarsUiHandler::OnEnabled() {
  APetsPageUiHandler::OnEnabled();
  Refresh(true);
  ShowPet(*_availableBattlePets.front());
}

void PetStarsUiHandler::Refresh(bool fromStart) {
  _availableBattlePets = SortedPets(Pets(), [](auto& pet) { return pet.CanStarUp(); });
  RefreshGrid(_availableBattlePets.size(), fromStart);
}

void PetStarsUiHandler::FillTile(DescribableItemIcon& tile, int index) {
  auto pet = _availableBattlePets.at(static_cast<size_t>(index));
  tile.InitializeWithBattlePet(*pet, IsInTeam(Pets(), *pet), pet->IsUnlocked(),
                               [page = Ref(this), pet](auto&) { page->ShowPet(*pet); });
  tile.UpdateNotificationStatus(pet->IsUnlocked() && pet->CanStarUp());
}

void PetStarsUiHandler::ShowPet(BattlePetController& pet) {
  Details().ShowBattlePetDescription(pet);
  if (pet.IsUnlocked())
    Details().SetupBattlePetStarUpButton(pet, [page = Ref(this)](auto& grown) { page->OnStarUpPet(grown); });
}

// It shows one star more than it has gained.
void PetStarsUiHandler::OnStarUpPet(BattlePetController& pet) {
  if (!pet.CanStarUp()) return;
  pet.StarUp();
  Managers::GlobalUi->OpenStarUpPopup(pet.CurrentStarLevel() + 1, pet.GetDescription(nullptr));
  Managers::SoundManager->PlayGearLevelUpSound();
  Refresh(false);
  ShowPet(pet);
}

// Skins.

void PetSkinsUiHandler::OnEnabled() {
  APetsPageUiHandler::OnEnabled();
  Refresh(true);
  SetShown(Ref(&Details()), !_availablePetSkins.empty());
  if (_availablePetSkins.empty()) return;
  const auto& current = Pets().CurrentPetSkin;
  ShowSkin(current ? current : _availablePetSkins.front());
}

void PetSkinsUiHandler::Refresh(bool fromStart) {
  _availablePetSkins = Pets().Config->PetSkins->Data();
  std::ranges::stable_sort(_availablePetSkins, std::ranges::greater(),
                           [](auto& skin) { return std::pair(skin->IsUnlocked(), OrderOf(skin->Rarity())); });
  RefreshGrid(_availablePetSkins.size(), fromStart);
}

void PetSkinsUiHandler::FillTile(DescribableItemIcon& tile, int index) {
  auto skin = _availablePetSkins.at(static_cast<size_t>(index));
  tile.InitializeWithPetSkin(*skin, skin == Pets().CurrentPetSkin, skin->IsUnlocked(),
                             [page = Ref(this), skin](auto&) { page->ShowSkin(skin); });
}

void PetSkinsUiHandler::ShowSkin(const Ref<PetSkinConfig>& skin) {
  Details().ShowPetSkinDescription(skin);
  bool isWorn = skin == Pets().CurrentPetSkin, isUnlocked = skin->IsUnlocked();
  auto callToAction = isWorn       ? BasicCallToActions::AlreadyEquipped
                      : isUnlocked ? BasicCallToActions::Equip
                                   : BasicCallToActions::Unavailable;
  Details().InitializeActionButtonWithText(
      TextOf(callToAction), [page = Ref(this), skin](auto&) { page->OnEquipPetSkin(skin); },
      isUnlocked && !isWorn);
}

void PetSkinsUiHandler::OnEquipPetSkin(const Ref<PetSkinConfig>& skin) {
  Pets().EquipPetSkin(skin);
  Refresh(false);
  ShowSkin(skin);
}

}  // namespace game
