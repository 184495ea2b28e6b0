#include "game/ui/items/icon_widgets.h"

#include <fmt/format.h>

#include "engine/template.h"
#include "game/combat/skills/skill_context.h"
#include "game/combat/skills/skill_core.h"
#include "game/combat/statuses/status_core.h"
#include "game/core/managers.h"
#include "game/pets_and_trees/affixes_progression_controller.h"
#include "game/pets_and_trees/global_upgrade_configs.h"
#include "game/ui/framework/global_ui_manager.h"
#include "game/ui/widgets/ui_utils.h"

namespace game {

using namespace engine;
using UiUtils::SetShown;

REGISTER_TYPE(DisplaySkillDetailsButton);
REGISTER_TYPE(BonusLootBuffUiHandler);
REGISTER_TYPE(IconSelectorUiHandler);
REGISTER_TYPE(UpgradeUiHandler);

void DisplaySkillDetailsButton::Initialize(const Ref<SkillCore>& skill, int level) {
  _statusToDisplay = nullptr;
  _skillContextToDisplay =
      std::make_shared<SkillContext>(Ref<FighterEntity>(), skill, level, SkillType::CharacterAbility);
  _skillIcon->Sprite = skill->Icon();
}
void DisplaySkillDetailsButton::Initialize(const Ref<StatusCore>& status) {
  _skillContextToDisplay = nullptr;
  _statusToDisplay = status;
  _skillIcon->Sprite = status->Icon();
}

void DisplaySkillDetailsButton::DisplaySkillDetails() {
  if (_statusToDisplay)
    Managers::GlobalUi->DisplayStatusDescriptionTooltip(_statusToDisplay.Get(), Owner());
  else
    Managers::GlobalUi->DisplaySkillDescriptionTooltip(_skillContextToDisplay.get(), Owner());
}

void BonusLootBuffUiHandler::Initialize(const Ref<Sprite>& icon, int amount) {
  _icon->Sprite = icon;
  _amount->Text = fmt::format("{:+}%", amount);
}

void IconSelectorUiHandler::OnCreated() { _button->Clicked += {this, &IconSelectorUiHandler::OnClick}; }
void IconSelectorUiHandler::OnClick() {
  if (auto onClick = _onClick) onClick();
}

void IconSelectorUiHandler::Initialize(const Ref<Sprite>& icon, bool isUnlocked, bool isSelected,
                                       bool isInteractable, Action onClick, bool hasText,
                                       const std::string& text) {
  _onClick = std::move(onClick);
  _icon->Sprite = icon;
  ToggleSelection(isSelected);
  ToggleInteractable(isInteractable);
  ToggleLocked(isUnlocked);
  SetShown(_textContainer, hasText);
  if (_text) _text->Text = text;
}
void IconSelectorUiHandler::ToggleSelection(bool isSelected) { SetShown(_selectedComponent, isSelected); }
void IconSelectorUiHandler::ToggleLocked(bool isUnlocked) { SetShown(_lockedComponent, !isUnlocked); }

void UpgradeUiHandler::Initialize(const TechTreeController& upgradable, const PurchasableUpgrade& upgrade,
                                  OnClick onClick) {
  Upgradable = &upgradable;
  Upgrade = &upgrade;
  _onClickCallback = std::move(onClick);
  if (auto* described = dynamic_cast<const ADescribedGlobalUpgradeConfig*>(upgrade.Upgrade.get()))
    _icon->Sprite = described->Icon();
  SetShown(_improveIcon, upgrade.IconType == UpgradeIconType::Improve);
  SetShown(_unlockIcon, upgrade.IconType == UpgradeIconType::Unlock);
}

void UpgradeUiHandler::UpdateUpgradeStatus(bool isSelected) {
  auto status = Upgradable->GetUpgradeStatus(*Upgrade);
  SetShown(_backgroundSelected, isSelected);
  SetShown(_backgroundPurchased, status == UpgradeStatus::Purchased);
  SetShown(_backgroundPurchasable, status == UpgradeStatus::CanBePurchased);
  SetShown(_backgroundBlocked, status == UpgradeStatus::CannotBePurchased);
  SetShown(_unavailableGraphics, status == UpgradeStatus::CannotBePurchased);
}

Vec2 UpgradeUiHandler::Center() const { return _icon->Owner().Position(); }
void UpgradeUiHandler::OnUpgradeClicked() {
  if (_onClickCallback) _onClickCallback(*this);
}

}  // namespace game
