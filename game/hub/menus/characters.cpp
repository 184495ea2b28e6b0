#include "game/hub/menus/characters.h"

#include <utility>

#include "engine/template.h"
#include "engine/world.h"
#include "game/app/shop/cash_shop_manager.h"
#include "game/combat/skills/skill_core.h"
#include "game/combat/statuses/status_core.h"
#include "game/core/managers.h"
#include "game/core/texts/localization_manager.h"
#include "game/hub/hub_manager.h"
#include "game/pets_and_trees/global_upgrade_configs.h"
#include "game/progression/character_progression_config.h"
#include "game/progression/guild_controller.h"
#include "game/progression/progression_manager.h"
#include "game/ui/controls/focus.h"
#include "game/ui/framework/global_ui_manager.h"
#include "game/ui/framework/lui_view.h"
#include "game/ui/items/icon_widgets.h"
#include "game/ui/items/star_widgets.h"
#include "game/ui/popups/character_details_ui_handler.h"
#include "game/ui/widgets/lui_button.h"
#include "game/ui/widgets/ui_utils.h"

namespace game {

using namespace engine;
using UiUtils::SetShown;

REGISTER_TYPE(CharactersUiHandler);
REGISTER_TYPE(CharacterSelectionUiHandler);
REGISTER_TYPE(CharacterTabsMenuUi);
REGISTER_TYPE(CharacterProgressionUiHandler);

namespace {
GuildController& Guild() { return *Managers::Progression->Guild; }
std::string DescriptionOf(const GlobalUpgradePtr& upgrade) {
  return dynamic_cast<const ADescribedGlobalUpgradeConfig&>(*upgrade).GenerateDescription();
}
}  // namespace

// Going back leads from the details to the selection, which may still fade.
void CharactersUiHandler::ShowClassSelection() {
  Managers::GlobalUi->CurrentDisplayedScreen().BlockBackNavigation = false;
  _classDetailsView->Hide(true, true);
  if (!_classSelectionView->IsDisplayed()) _classSelectionView->Hide(true, true);
  _classSelectionView->Show(false, true);
}
void CharactersUiHandler::ShowClassDetails() {
  Managers::GlobalUi->CurrentDisplayedScreen().BlockBackNavigation = true;
  _classSelectionView->Hide(false, true);
  _classDetailsView->Show(false, true);
}

// Who is played.

void CharacterSelectionUiHandler::OnCreated() {
  Managers::CashShop->OnCashShopStateUpdated += {this, &CharacterSelectionUiHandler::OnShopUpdated};
}
void CharacterSelectionUiHandler::OnEnabled() {
  Managers::Hub->StartCharacterSelection();
  _isSelecting = true;
  _displayedCharacter = Guild().CurrentCharacter();
  InitializeContent();
  SelectDefaultButton();
  Managers::GlobalUi->RegisterCloseScreenAdditionalBehaviour(
      *this, {this, &CharacterSelectionUiHandler::EndSelection});
  Managers::GlobalUi->RegisterSelectDefaultButtonOverride(
      *this, {this, &CharacterSelectionUiHandler::SelectDefaultButton});
}
void CharacterSelectionUiHandler::OnDisabled() {
  Managers::GlobalUi->UnregisterCloseScreenAdditionalBehaviour(
      {this, &CharacterSelectionUiHandler::EndSelection});
  Managers::GlobalUi->UnregisterSelectDefaultButtonOverride(
      {this, &CharacterSelectionUiHandler::SelectDefaultButton});
}

void CharacterSelectionUiHandler::InitializeContent() {
  const auto& config = *_displayedCharacter->Config;
  bool isUnlocked = _displayedCharacter->IsUnlocked();
  _selectButton->Owner().SetActive(isUnlocked);
  if (isUnlocked)
    _selectButton->InitializeContentWithText(
        TextOf(_displayedCharacter == Guild().CurrentCharacter() ? BasicCallToActions::Upgrade
                                                                 : BasicCallToActions::Equip),
        true);
  _selectButton->MustBeMeant = false;  // it costs nothing
  _name->Text = config.Name();
  _splashArt->Sprite = config.SplashArt.Load();
  _description->Text = isUnlocked ? config.Greeting.Text() : config.OtherObtainingMethod.Text();
}
void CharacterSelectionUiHandler::SelectDefaultButton() {
  (_selectButton->Owner().IsActiveSelf() ? _selectButton : _moreInfoButton)->Button()->Select();
}

void CharacterSelectionUiHandler::SelectNextClass() {
  GoOnWith(Managers::Hub->SelectNextCharacter(_displayedCharacter));
}
void CharacterSelectionUiHandler::SelectPreviousClass() {
  GoOnWith(Managers::Hub->SelectPreviousCharacter(_displayedCharacter));
}
// Whoever presses an arrow may press it again.
void CharacterSelectionUiHandler::GoOnWith(std::shared_ptr<CharacterProgressionController> character) {
  bool isOnArrow = !HasFocus(_selectButton->Owner()) && !HasFocus(_moreInfoButton->Owner());
  _displayedCharacter = std::move(character);
  InitializeContent();
  if (!isOnArrow) SelectDefaultButton();
}

void CharacterSelectionUiHandler::OnLearnMoreButtonClicked() {
  Managers::GlobalUi->OpenCharacterDetailsPopup(_displayedCharacter->Config);
}
void CharacterSelectionUiHandler::OnShopUpdated() {
  bool isShownAsUnlocked = _selectButton->Owner().IsActiveSelf();
  if (!Owner().IsActive() || _displayedCharacter->IsUnlocked() == isShownAsUnlocked) return;
  InitializeContent();
  SelectDefaultButton();
}

void CharacterSelectionUiHandler::OnClassSelectedButtonClicked() {
  if (_displayedCharacter->IsUnlocked() && _displayedCharacter != Guild().CurrentCharacter())
    Guild().EquipCharacter(_displayedCharacter, false);
  EndSelection();
  _charactersUiHandler->ShowClassDetails();
}
void CharacterSelectionUiHandler::OnClassSelectionCancelButtonClicked() { EndSelection(); }

// Once: the view still takes presses while it fades.
void CharacterSelectionUiHandler::EndSelection() {
  if (std::exchange(_isSelecting, false)) Managers::Hub->ExitCharacterSelection(_displayedCharacter);
}

// His pages.

void CharacterTabsMenuUi::OnEnabled() {
  const auto& config = *Guild().CurrentCharacter()->Config;
  _name->Text = config.Name();
  _title->Text = config.Title.Text();
}

void CharacterProgressionUiHandler::OnEnabled() {
  _displayedCharacter = Guild().CurrentCharacter();
  const auto& config = *_displayedCharacter->Config;
  _splashArt->Sprite = config.SplashArt.Load();

  int upgrades = static_cast<int>(config.StarUpgrades.size());
  auto stars = UiUtils::EnsureChildrenElementsAmount<StarUiComponent>(*_starsParent, _starPrefab, upgrades);
  auto lines = UiUtils::EnsureChildrenElementsAmount<CharacterStarUpgradeUi>(*_starUpgradesParent,
                                                                             _starUpgradePrefab, upgrades);
  for (int i = 0; i < upgrades; ++i) {
    bool isUnlocked = i < _displayedCharacter->CurrentStarLevel;
    stars[i]->ToggleStar(isUnlocked ? StarState::Filled : StarState::Empty);
    lines[i]->Initialize(i + 1, isUnlocked, DescriptionOf(config.StarUpgrades[i]));
  }
  _stars.assign(stars.begin(), stars.end());
  _starUpgrades.assign(lines.begin(), lines.end());

  _characterSkill->Initialize(_displayedCharacter->CharacterSkill,
                              _displayedCharacter->CharacterSkillLevel());
  SetShown(_characterPassive, !config.CharacterStatuses.empty());
  if (!config.CharacterStatuses.empty())
    _characterPassive->Initialize(config.CharacterStatuses.front().Load());
  UpdateUpgradeButton();
}

void CharacterProgressionUiHandler::UpdateUpgradeButton() {
  const auto& costs = Guild().Config->StarUpCosts;
  if (_displayedCharacter->CurrentStarLevel >= std::ssize(costs.AmountPerStar))
    return _upgradeButton->InitializeContentWithText(TextOf(BasicCallToActions::AbbreviatedMax), false);
  auto cost = _displayedCharacter->StarUpCost(costs);
  _upgradeButton->InitializeContentWithTextAndCurrency(TextOf(BasicCallToActions::Upgrade),
                                                       cost.Resource()->Id(), cost.Cost(), true, false);
}

void CharacterProgressionUiHandler::OnUpgradeButtonClicked() {
  int star = _displayedCharacter->CurrentStarLevel;
  _displayedCharacter->StarUp(Guild().Config->StarUpCosts);
  if (_displayedCharacter->CurrentStarLevel == star) return;
  _hasStarredUp = true;
  _stars.at(star)->ToggleStar(StarState::Filled);
  _starUpgrades.at(star)->UpdateState(true);
  Managers::GlobalUi->OpenStarUpPopup(star + 1,
                                      DescriptionOf(_displayedCharacter->Config->StarUpgrades.at(star)));
  _characterSkill->Initialize(_displayedCharacter->CharacterSkill,
                              _displayedCharacter->CharacterSkillLevel());
  UpdateUpgradeButton();
}

// Strictly, to whoever has just given a star and can't pay for the next.
bool CharacterProgressionUiHandler::CanDisplayPopupOffer() {
  if (IsStrict()) return std::exchange(_hasStarredUp, false) && !Guild().CanStarUpCurrentCharacter();
  return _displayedCharacter &&
         _displayedCharacter->CurrentStarLevel < std::ssize(_displayedCharacter->Config->StarUpgrades);
}

}  // namespace game
