#include "game/player/hud/player_status_ui_handler.h"

#include <fmt/format.h>

#include <algorithm>

#include "engine/date_time.h"
#include "engine/template.h"
#include "game/combat/skills/skill_core.h"
#include "game/combat/statuses/status_core.h"
#include "game/core/constants.h"
#include "game/core/managers.h"
#include "game/core/texts/localization_manager.h"
#include "game/core/time/time_utils.h"
#include "game/pets_and_trees/battle_pet_config.h"
#include "game/pets_and_trees/pets_controller.h"
#include "game/player/player_entity.h"
#include "game/player/player_manager.h"
#include "game/progression/character_progression_config.h"
#include "game/progression/character_progression_controller.h"
#include "game/progression/gear_configs.h"
#include "game/progression/gear_items.h"
#include "game/progression/gear_system_controller.h"
#include "game/progression/guild_controller.h"
#include "game/progression/inventory_controller.h"
#include "game/progression/item_kinds.h"
#include "game/progression/progression_manager.h"
#include "game/progression/unlockable_mechanic_config.h"
#include "game/run/run_biome_config.h"
#include "game/run/run_manager.h"
#include "game/run/run_setup.h"
#include "game/run/run_specific_config.h"
#include "game/run_screens/run_modifier_list_ui_handler.h"
#include "game/run_screens/sequence_displayer_ui_handler.h"
#include "game/run_screens/sequence_swap_ui_handler.h"
#include "game/ui/framework/global_ui_manager.h"
#include "game/ui/items/describable_item_icon.h"
#include "game/ui/items/icon_widgets.h"
#include "game/ui/widgets/lui_button.h"
#include "game/ui/widgets/lui_scroll_navigation.h"
#include "game/ui/widgets/ui_utils.h"

namespace game {

using namespace engine;
using UiUtils::SetShown;

REGISTER_TYPE(PlayerStatusUiHandler);

namespace {

template <class T>
std::vector<Ref<T>> AllBelow(const SceneObject& parent) {
  auto found = parent.FindAll<T>();
  return {found.begin(), found.end()};
}

CharacterProgressionController& Character() { return *Managers::Progression->Guild->CurrentCharacter(); }

}  // namespace

void PlayerStatusUiHandler::OnCreated() {
  _currentGears = AllBelow<DescribableItemIcon>(*_currentGearsParent);
  _currentBattlePets = AllBelow<DescribableItemIcon>(*_currentBattlePetsParent);
  _ascensionLevelNumbers = AllBelow<Image>(*_ascensionLevelParent);
}

void PlayerStatusUiHandler::OnEnabled() {
  Initialize();
  Managers::GlobalUi->RegisterSelectDefaultButtonOverride(
      *this, {this, &PlayerStatusUiHandler::SelectDefaultButton});
  SelectDefaultButton();
}
void PlayerStatusUiHandler::OnDisabled() {
  Managers::GlobalUi->UnregisterSelectDefaultButtonOverride(
      {this, &PlayerStatusUiHandler::SelectDefaultButton});
}
void PlayerStatusUiHandler::SelectDefaultButton() { _sequenceDisplayer->SelectDefaultButton(); }

void PlayerStatusUiHandler::Initialize() {
  _sequenceDisplayer->InitializeSequenceDisplay(Managers::Player->GetPlayerSequenceUiPrefab(),
                                                CurrentPlayer()->Sequence.get());
  ShowCharacter();
  ShowPets();
  InitializeHammer();
  ShowLoot();
  ShowRun();
}

void PlayerStatusUiHandler::ShowCharacter() {
  auto& character = Character();
  const auto& slots = character.Config->AvailableGearSlots;
  for (size_t i = 0; i < std::min(slots.size(), _currentGears.size()); ++i) {
    const auto* gear = character.GearState.Find(slots[i]->Id());
    _currentGears[i]->InitializeWithGearSlot(
        gear ? Ref<IDescribableGear>(gear->get()) : Ref<IDescribableGear>(), *slots[i], false,
        [this](const Ref<IDescribableItem>& item) { OnGearClicked(item); });
  }
  _characterSkillButton->Initialize(character.CharacterSkill, character.CharacterSkillLevel());
  const auto& statuses = character.Config->CharacterStatuses;
  _passiveButton->Owner().Parent()->SetActive(!statuses.empty());
  if (!statuses.empty()) _passiveButton->Initialize(statuses.front().Load());
}

void PlayerStatusUiHandler::ShowPets() {
  const auto& pets = *Managers::Progression->Pets;
  for (size_t i = 0; i < _currentBattlePets.size(); ++i) {
    bool hasSlot = i < pets.BattlePetSlots.size();
    _currentBattlePets[i]->Owner().SetActive(hasSlot);
    if (hasSlot)
      _currentBattlePets[i]->InitializeWithBattlePetSlot(
          *pets.BattlePetSlots[i], pets.Config->EmptySlotIcon,
          [this](const Ref<IDescribableItem>& slot) { OnPetClicked(slot); });
  }
}

void PlayerStatusUiHandler::InitializeHammer() {
  bool isUnlocked = _hammerUnlockedUmc->IsUnlocked();
  int amount = Managers::Progression->Inventory->AmountOf(_hammerItem->Id());
  _hammerButton->SetUsable(isUnlocked && amount > 0);
  _hammerLockedIcon->SetActive(!isUnlocked);
  _hammerAmount->Text = fmt::format("x{}", amount);
}

void PlayerStatusUiHandler::ShowLoot() {
  std::vector<StackableItemPtr> items;
  std::vector<std::shared_ptr<InventoryItemGearController>> gears;
  if (auto& inventory = Managers::Player->InRunInventory)
    for (const auto& [id, item] : inventory->StackableItems)
      if (!std::ranges::count(Managers::Progression->DiscardedLootsFromRun(), id,
                              &InventoryItemResourceConfig::Id))
        items.push_back(item);
  if (auto& gear = Managers::Player->InRunGear)
    for (const auto& [id, piece] : gear->Gears) gears.push_back(piece);

  auto icons = UiUtils::EnsureChildrenElementsAmount<DescribableItemIcon>(
      *_lootGridParent, _lootIconReference, static_cast<int>(items.size() + gears.size()));
  for (size_t i = 0; i < icons.size(); ++i) {
    if (i < items.size())
      icons[i]->Initialize(items[i].get(), items[i]->Amount());
    else
      icons[i]->InitializeWithGear(gears[i - items.size()].get(), false);
    icons[i]->Owner().FindOrAdd<LuiScrollRectCellNavigation>();
    icons[i]->Get<Button>().Navigation.Mode = NavigationMode::Automatic;
  }
  _noLootText->SetActive(items.empty());
}

void PlayerStatusUiHandler::ShowRun() {
  const auto& run = *Managers::Run;
  const auto& setup = *run.RunSetup;
  auto school = setup.CurrentAreaSetup().MajorSchool();
  SetShown(_currentSchoolIcon, school != School::None);
  if (school != School::None) _currentSchoolIcon->Sprite = Constants::UiSchoolIconWhite(school);
  _areaName->Text = setup.CurrentBiomeConfig()->BiomeName();
  Managers::GlobalUi->FillWithCorruptedNumbers(setup.DifficultyAscensionLevel + 1, _ascensionLevelNumbers);
  _gameModeName->Text = Managers::Localization->GetGameModeLocalizedName(setup.SpecificConfig->GameMode());
  _roomProgress->Text = std::to_string(setup.TotalFightRoomsCleared + 1);
  _timerValue->Text = TimeUtils::ToStringWithTimerStyle(Duration::OfSeconds(run.RunTime()));
  const auto& modifiers = setup.ActiveRunModifiers;
  _runModifiersParent->Owner().SetActive(!modifiers.empty());
  if (!modifiers.empty()) _runModifiersParent->Initialize(modifiers, 0);
}

// Taps.

void PlayerStatusUiHandler::OnGearClicked(const Ref<IDescribableItem>& item) {
  if (!item) return;
  auto* gear = dynamic_cast<IDescribableGear*>(item.Get());
  int piecesOfSet = gear && gear->Set() ? Character().GetCurrentEquippedGearsOfSetAmount(*gear->Set()) : 0;
  Managers::GlobalUi->OpenItemDescription(item, false, piecesOfSet, {});
}

void PlayerStatusUiHandler::OnPetClicked(const Ref<IDescribableItem>& slot) {
  auto* place = dynamic_cast<BattlePetSlotController*>(slot.Get());
  if (place && place->EquippedBattlePet()) Managers::GlobalUi->OpenItemDescription(slot, false, 0, {});
}

void PlayerStatusUiHandler::OnAttributesDetailsClicked() { Managers::GlobalUi->OpenAttributesDetailsPopup(); }

// The hammer.

void PlayerStatusUiHandler::OnHammerButtonClicked() {
  Managers::GlobalUi->GetSceneView(LuiViewType::SequenceSwapSelection)
      .Get<SequenceSwapUiHandler>()
      .InitializeSwapSelection([this](int first, int second) { OnSkillSwapped(first, second); },
                               [this](int firstSkill, int firstAffix, int secondSkill, int secondAffix) {
                                 OnAffixSwapped(firstSkill, firstAffix, secondSkill, secondAffix);
                               });
  Managers::GlobalUi->ShowSceneView(LuiViewType::SequenceSwapSelection);
}

void PlayerStatusUiHandler::Celebrate(const std::vector<SequenceSlot*>& swapped) {
  for (auto* slot : swapped) {
    slot->PlayHighlight(RarityBaseEnum::None);
    slot->PlaySocketAnimation();
  }
}

void PlayerStatusUiHandler::OnSkillSwapped(int firstSkillIndex, int secondSkillIndex) {
  Initialize();
  const auto& skills = _sequenceDisplayer->SkillSlots();
  Celebrate({skills.at(static_cast<size_t>(firstSkillIndex)).Get(),
             skills.at(static_cast<size_t>(secondSkillIndex)).Get()});
}

void PlayerStatusUiHandler::OnAffixSwapped(int firstSkillIndex, int firstAffixIndex, int secondSkillIndex,
                                           int secondAffixIndex) {
  Initialize();
  auto slotOf = [&](int skillIndex, int affixIndex) {
    return _sequenceDisplayer->SkillSlots()
        .at(static_cast<size_t>(skillIndex))
        ->AffixesSlots()
        .at(static_cast<size_t>(affixIndex))
        .Get();
  };
  Celebrate({slotOf(firstSkillIndex, firstAffixIndex), slotOf(secondSkillIndex, secondAffixIndex)});
}

}  // namespace game
