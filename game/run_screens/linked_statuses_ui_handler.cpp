#include "game/run_screens/linked_statuses_ui_handler.h"

#include "engine/template.h"
#include "game/combat/runes/affix_core.h"
#include "game/combat/runes/bi_elem_skill_core.h"
#include "game/combat/runes/passive_config.h"
#include "game/combat/skills/skill_context.h"
#include "game/combat/statuses/status_core.h"
#include "game/core/constants.h"
#include "game/core/terms/color_themes.h"
#include "game/fighters/fighter_entity.h"
#include "game/player/player_manager.h"
#include "game/ui/widgets/lui_button.h"
#include "game/ui/widgets/ui_utils.h"

namespace game {

using namespace engine;

REGISTER_TYPE(DisplayStatusDetailsButtonUiHandler);
REGISTER_TYPE(LinkedStatusesUiHandler);
REGISTER_TYPE(DescribableStatusTooltipUiHandler);

namespace {
constexpr size_t MostStatuses = 2;

std::vector<Ref<StatusCore>> StatusesNamedBy(const IDescribableItem* item) {
  auto player = CurrentPlayerFighter();
  std::vector<Ref<StatusCore>> statuses;
  if (auto* skill = dynamic_cast<const SkillContext*>(item))
    statuses = skill->Skill->GetLinkedStatuses(player);
  else if (auto* affix = dynamic_cast<const AffixContext*>(item))
    statuses = affix->Affix->GetLinkedStatuses(player);
  else if (auto* passive = dynamic_cast<const PassiveConfig*>(item))
    statuses = passive->GetLinkedStatuses(player);
  statuses.resize(std::min(statuses.size(), MostStatuses));
  return statuses;
}
}  // namespace

void DisplayStatusDetailsButtonUiHandler::Initialize(const Ref<StatusCore>& status, OnStatus onDisplayDetails,
                                                     OnStatus onHideDetails) {
  _status = status;
  _icon->Sprite = status->Icon();
  _onDisplayDetails = std::move(onDisplayDetails);
  _onHideDetails = std::move(onHideDetails);
  UpdateState(false);
}

void DisplayStatusDetailsButtonUiHandler::UpdateState(bool areDetailsDisplayed) {
  _areDetailsDisplayed = areDetailsDisplayed;
  _displayStatusIcon->SetActive(!areDetailsDisplayed);
  _hideStatusIcon->SetActive(areDetailsDisplayed);
}

void DisplayStatusDetailsButtonUiHandler::OnDisplayOrHideDetails() {
  if (const auto& tell = _areDetailsDisplayed ? _onHideDetails : _onDisplayDetails) tell(_status);
}

void LinkedStatusesUiHandler::Initialize(const IDescribableItem* item, const Ref<SceneObject>& mainTooltip) {
  auto statuses = StatusesNamedBy(item);
  _mainTooltip = mainTooltip;
  _linkedStatusDescriptionParent->SetActive(false);
  auto buttons = UiUtils::EnsureChildrenElementsAmount<DisplayStatusDetailsButtonUiHandler>(
      *_displayStatusButtonsParent, _displayStatusButtonPrefabReference, static_cast<int>(statuses.size()));
  _displayStatusDetailsButtons.assign(buttons.begin(), buttons.end());
  for (size_t i = 0; i < buttons.size(); ++i)
    buttons[i]->Initialize(
        statuses[i], [this](const Ref<StatusCore>& status) { DisplayStatusDetails(status); },
        [this](const Ref<StatusCore>&) { HideStatusDetails(); });
}

void LinkedStatusesUiHandler::ShowPanel(bool isStatusShown) {
  if (_mainTooltip) _mainTooltip->SetActive(!isStatusShown);
  _linkedStatusDescriptionParent->SetActive(isStatusShown);
}

void LinkedStatusesUiHandler::DisplayStatusDetails(const Ref<StatusCore>& status) {
  ShowPanel(true);
  _linkedStatusIcon->Sprite = status->Icon();
  _linkedStatusName->Text = status->Name();
  _linkedStatusDescription->Text = status->GetDescription(CurrentPlayerFighter());
  for (auto& button : _displayStatusDetailsButtons)
    button->UpdateState(button->Status()->Id() == status->Id());
}

void LinkedStatusesUiHandler::HideStatusDetails() {
  ShowPanel(false);
  for (auto& button : _displayStatusDetailsButtons) button->UpdateState(false);
}

void LinkedStatusesUiHandler::SetControllerInputsActive(bool isActive) {
  for (auto& button : _displayStatusDetailsButtons) button->Button().SetControllerInputActive(isActive);
}

void DescribableStatusTooltipUiHandler::ShowItemDescription(const Ref<StatusCore>& status,
                                                            std::function<void()> onCloseButtonPressed,
                                                            bool showMinimized) {
  _icon->Sprite = status->Icon();
  _name->Text = status->Name();
  if (auto school = status->StatusSchool(); school != School::None)
    _name->Color = Constants::ColorThemes().ThemeOf(school).PrimaryLight;
  _description->Text = status->GetDescription(CurrentPlayerFighter());
  _closeButton->SetActive(onCloseButtonPressed != nullptr);
  _onCloseButtonPressed = std::move(onCloseButtonPressed);
  _minimizeButton->SetActive(showMinimized);
  _detailsToggled = showMinimized;
  ToggleDetails();
}

void DescribableStatusTooltipUiHandler::ToggleDetails() {
  _showDetailsText->Text = _detailsToggled ? "+" : "-";
  _detailsToggled = !_detailsToggled;
  _detailsParent->SetActive(_detailsToggled);
  _minimizedParent->SetActive(!_detailsToggled);
}

void DescribableStatusTooltipUiHandler::Close() {
  if (_onCloseButtonPressed) _onCloseButtonPressed();
}

}  // namespace game
