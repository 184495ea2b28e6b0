#pragma once

#include <functional>
#include <memory>
#include <string>

#include "engine/ui/controls.h"
#include "engine/ui/image.h"
#include "engine/ui/label.h"
#include "game/core/engine_types.h"

// Small things that show one icon.

namespace game {

class SkillContext;
class SkillCore;
class StatusCore;
class TechTreeController;
struct PurchasableUpgrade;

// A skill or a status, described when it is pressed.
class DisplaySkillDetailsButton : public engine::Component {
 public:
  AUTHORED(engine::Component, _skillIcon)
  OPERATIONS(engine::Component, DisplaySkillDetails)

  void Initialize(const Ref<SkillCore>& skill, int level);
  void Initialize(const Ref<StatusCore>& status);
  void DisplaySkillDetails();

 private:
  Ref<engine::Image> _skillIcon;
  std::shared_ptr<SkillContext> _skillContextToDisplay;
  Ref<StatusCore> _statusToDisplay;  // in place of the skill
};

// How much more loot something brings.
class BonusLootBuffUiHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, _icon, _amount)
  void Initialize(const Ref<engine::Sprite>& icon, int amount);

 private:
  Ref<engine::Image> _icon;
  Ref<engine::Label> _amount;
};

// One of several things to choose from.
class IconSelectorUiHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, _selectedComponent, _lockedComponent, _button, _icon, _textContainer, _text)
  using Action = std::function<void()>;

  void Initialize(const Ref<engine::Sprite>& icon, bool isUnlocked, bool isSelected, bool isInteractable,
                  Action onClick, bool hasText = false, const std::string& text = "");
  void ToggleSelection(bool isSelected);
  void ToggleInteractable(bool isInteractable) { _button->IsInteractable = isInteractable; }
  void ToggleLocked(bool isUnlocked);

  void OnCreated() override;

 private:
  Ref<engine::SceneObject> _selectedComponent, _lockedComponent;
  Ref<engine::Button> _button;
  Ref<engine::Image> _icon;
  Ref<engine::SceneObject> _textContainer;
  Ref<engine::Label> _text;
  Action _onClick;

  void OnClick();
};

// One node of a school's tech tree.
class UpgradeUiHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, _icon, _improveIcon, _unlockIcon, _unavailableGraphics, _backgroundPurchasable,
           _backgroundBlocked, _backgroundSelected, _backgroundPurchased)
  OPERATIONS(engine::Component, OnUpgradeClicked)
  using OnClick = std::function<void(UpgradeUiHandler&)>;

  // Both outlast the node.
  const PurchasableUpgrade* Upgrade = nullptr;
  const TechTreeController* Upgradable = nullptr;

  void Initialize(const TechTreeController& upgradable, const PurchasableUpgrade& upgrade, OnClick onClick);
  void UpdateUpgradeStatus(bool isSelected);
  Vec2 Center() const;
  void OnUpgradeClicked();

 private:
  Ref<engine::Image> _icon, _improveIcon, _unlockIcon;
  Ref<engine::SceneObject> _unavailableGraphics, _backgroundPurchasable, _backgroundBlocked,
      _backgroundSelected, _backgroundPurchased;
  OnClick _onClickCallback;
};

}  // namespace game
