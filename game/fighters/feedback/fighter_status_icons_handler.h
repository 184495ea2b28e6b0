#pragma once

#include <string>
#include <vector>

#include "engine/drawing/sprite_renderer.h"
#include "engine/drawing/world_text.h"
#include "engine/ui/image.h"
#include "engine/ui/label.h"
#include "game/combat/statuses/status_context.h"

namespace game {

class StatusIcon;

// One icon for each status that a fighter has, side by side.
class FighterStatusIconsHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, _parent, _statusIconPrefab, _spacing)

  void AddStatusIcon(const StatusContextPtr& statusContext);
  void RemoveStatusIcon(const std::string& statusId);
  void RemoveAllIcons();

 private:
  Ref<engine::SceneObject> _parent, _statusIconPrefab;
  float _spacing = 0.5f;  // 0 leaves the order to the layout of the parent

  struct ActiveIcon {
    std::string StatusId;
    Ref<StatusIcon> Icon;
  };
  std::vector<ActiveIcon> _activeIcons;

  void Arrange();
};

// Shows how much of its status there is, and how long.
class StatusIcon : public engine::Component {
 public:
  AUTHORED(engine::Component)

  void Initialize(const StatusContextPtr& statusContext, Ref<FighterStatusIconsHandler> iconsHandler);

  void OnUpdate() override;

 protected:
  virtual void ShowIcon(const Ref<engine::Sprite>& icon) = 0;
  virtual void ShowState(const std::string& stacks, float passedTime) = 0;  // the part of it

 private:
  StatusContextPtr _status;
  std::string _statusId;
  Ref<FighterStatusIconsHandler> _iconsHandler;

  void Show(const StatusContext& status);
};

// Above a fighter.
class FighterStatusIconUi : public StatusIcon {
 public:
  AUTHORED(StatusIcon, _icon, _timeIndicator, _stacksCounter)

 private:
  Ref<engine::SpriteRenderer> _icon;
  Ref<engine::SceneObject> _timeIndicator;  // as high as the part of the time that has passed; may be missing
  Ref<engine::WorldText> _stacksCounter;

  void ShowIcon(const Ref<engine::Sprite>& icon) override { _icon->Sprite = icon; }
  void ShowState(const std::string& stacks, float passedTime) override;
};

// On the screen, for the player.
class PlayerStatusIconUi : public StatusIcon {
 public:
  AUTHORED(StatusIcon, _icon, _timeIndicator, _stacksCounter)

 private:
  Ref<engine::Image> _icon, _timeIndicator;
  Ref<engine::Label> _stacksCounter;

  void ShowIcon(const Ref<engine::Sprite>& icon) override { _icon->Sprite = icon; }
  void ShowState(const std::string& stacks, float passedTime) override;
};

}  // namespace game
