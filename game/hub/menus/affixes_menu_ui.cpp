#include "game/hub/menus/affixes_menu_ui.h"

#include <algorithm>

#include "engine/template.h"
#include "engine/ui/selectable.h"
#include "engine/world.h"
#include "game/core/constants.h"
#include "game/core/managers.h"
#include "game/core/sound/sound_manager.h"
#include "game/core/texts/localization_manager.h"
#include "game/fighters/feedback/fx_manager.h"
#include "game/pets_and_trees/affixes_progression_controller.h"
#include "game/progression/item_kinds.h"
#include "game/progression/progression_manager.h"
#include "game/progression/schools_config.h"
#include "game/progression/unlockable_mechanic_config.h"
#include "game/ui/framework/global_ui_manager.h"
#include "game/ui/items/icon_widgets.h"
#include "game/ui/items/inventory_item_description_ui_handler.h"
#include "game/ui/widgets/ui_utils.h"

namespace game {

using namespace engine;

REGISTER_TYPE(SchoolUpgradesUiHandler);
REGISTER_TYPE(AffixesMenuUi);

// A school.

void SchoolUpgradesUiHandler::Initialize(School school, std::shared_ptr<TechTreeController> techTree,
                                         Ref<InventoryItemDescriptionUiHandler> descriptionHandler) {
  _school = school;
  _techTree = std::move(techTree);
  _descriptionHandler = std::move(descriptionHandler);
  _affixesMenuUi = Owner().FindInParents<AffixesMenuUi>();
  _schoolIcon->Sprite = Constants::UiSphereSchoolIcon(_school);
  auto cells = UiUtils::EnsureChildrenElementsAmount<UpgradeUiHandler>(
      *_upgradesParent, _upgradePrefabReference, static_cast<int>(_techTree->AllUpgrades().size()));
  _upgradeUiHandlers.assign(cells.begin(), cells.end());
  UpdateStatus();
}

// What was chosen last may have become affordable since.
void SchoolUpgradesUiHandler::OnEnabled() {
  if (!_techTree) return;
  UpdateStatus();
  if (_currentlySelectedUpgrade) SelectUpgrade(*_currentlySelectedUpgrade);
}

void SchoolUpgradesUiHandler::OnDestroyed() {
  if (OnDestroyCallback) OnDestroyCallback();
}

void SchoolUpgradesUiHandler::UpdateStatus() {
  auto schools = Managers::Progression->SchoolsConfig();
  bool isAvailable = std::ranges::count(schools->AvailableSchools(), _school) > 0;
  _lockedGraphics->SetActive(!isAvailable);
  _upgradesParent->SetActive(isAvailable);
  if (!isAvailable)
    _unlockObjective->Text = Managers::Localization->UmcToObjectiveDescription()->GetObjectiveDescription(
        *schools->GetUnlockableMechanicForSchool(_school));

  auto upgrades = _techTree->AllUpgrades();
  for (size_t i = 0; i < upgrades.size(); ++i) {
    auto& cell = *_upgradeUiHandlers[i];
    cell.Initialize(*_techTree, *upgrades[i], [this](UpgradeUiHandler& clicked) { SelectUpgrade(clicked); });
    cell.UpdateUpgradeStatus(_currentlySelectedUpgrade == &cell);
  }
}

void SchoolUpgradesUiHandler::SelectUpgrade(UpgradeUiHandler& cell) {
  _affixesMenuUi->ClearUpgradeSelection();
  _currentlySelectedUpgrade = &cell;
  const auto& upgrade = *cell.Upgrade;
  auto status = _techTree->GetUpgradeStatus(upgrade);
  _affixesMenuUi->ShowStatus(status);
  _descriptionHandler->ShowTechTreeUpgradeDescription(upgrade);
  _descriptionHandler->InitializeActionButtonWithCurrency(
      upgrade.PurchaseCurrency->Id(), upgrade.PurchaseCost,
      [column = Ref<SchoolUpgradesUiHandler>(this)](const auto&) { column->PurchaseUpgrade(); },
      status == UpgradeStatus::CanBePurchased);
  cell.UpdateUpgradeStatus(true);
}

bool SchoolUpgradesUiHandler::SelectFirstPurchasableUpgrade() {
  auto isForSale = [this](const auto& cell) {
    return _techTree->GetUpgradeStatus(*cell->Upgrade) == UpgradeStatus::CanBePurchased;
  };
  auto first = std::ranges::find_if(_upgradeUiHandlers, isForSale);
  if (first == _upgradeUiHandlers.end() || !_upgradesParent->IsActiveSelf()) return false;
  SelectUpgrade(**first);
  return true;
}
void SchoolUpgradesUiHandler::SelectFirstUpgrade() {
  if (!_upgradeUiHandlers.empty()) SelectUpgrade(*_upgradeUiHandlers.front());
}

void SchoolUpgradesUiHandler::PurchaseUpgrade() {
  if (!_currentlySelectedUpgrade) return;
  auto& cell = *_currentlySelectedUpgrade;
  const auto& upgrade = *cell.Upgrade;
  auto isBought = [&] { return _techTree->GetUpgradeStatus(upgrade) == UpgradeStatus::Purchased; };
  if (isBought()) return;
  _techTree->PurchaseUpgrade(upgrade);
  if (!isBought()) return;
  UpdateStatus();  // the next step may be open now
  SelectUpgrade(cell);
  FocusSelectedUpgrade();
  Managers::Fx->DisplayBigHighlightRarityFx(cell.Owner(), cell.Center(), RarityBaseEnum::None, false);
  Managers::SoundManager->PlayUpgradeObtainedSound();
}

bool SchoolUpgradesUiHandler::FocusSelectedUpgrade() {
  if (!_currentlySelectedUpgrade) return false;
  _currentlySelectedUpgrade->Get<Selectable>().Select();
  return true;
}

void SchoolUpgradesUiHandler::ClearUpgradeSelection() {
  _currentlySelectedUpgrade = nullptr;
  for (auto& cell : _upgradeUiHandlers) cell->UpdateUpgradeStatus(false);
}

// All of them.

void AffixesMenuUi::OnCreated() {
  const auto& trees = Managers::Progression->AffixesProgression->TechTrees;
  auto columns = UiUtils::EnsureChildrenElementsAmount<SchoolUpgradesUiHandler>(
      *_schoolUpgradesParent, _schoolUpgradesPrefabReference, static_cast<int>(trees.size()));
  _schoolUpgradeHandlers.assign(columns.begin(), columns.end());
  for (size_t i = 0; const auto& [school, tree] : trees)
    columns[i++]->Initialize(school, tree, _descriptionHandler);
  if (std::ranges::none_of(columns, &SchoolUpgradesUiHandler::SelectFirstPurchasableUpgrade) &&
      !columns.empty())
    columns.front()->SelectFirstUpgrade();
}

void AffixesMenuUi::OnEnabled() {
  Managers::GlobalUi->RegisterSelectDefaultButtonOverride(*this,
                                                          {this, &AffixesMenuUi::FocusSelectedUpgrade});
  FocusSelectedUpgrade();
}
void AffixesMenuUi::OnDisabled() {
  Managers::GlobalUi->UnregisterSelectDefaultButtonOverride({this, &AffixesMenuUi::FocusSelectedUpgrade});
}

void AffixesMenuUi::ClearUpgradeSelection() {
  for (auto& column : _schoolUpgradeHandlers) column->ClearUpgradeSelection();
}
void AffixesMenuUi::ShowStatus(UpgradeStatus status) {
  UiUtils::SetShown(_purchased, status == UpgradeStatus::Purchased);
  UiUtils::SetShown(_notYet, status == UpgradeStatus::CannotBePurchased);
}
void AffixesMenuUi::FocusSelectedUpgrade() {
  std::ranges::any_of(_schoolUpgradeHandlers, [](auto& column) { return column->FocusSelectedUpgrade(); });
}

}  // namespace game
