#pragma once

#include <string>
#include <vector>

#include "engine/drawing/sprite_renderer.h"
#include "engine/drawing/world_text.h"
#include "game/combat/statuses/status_context.h"

namespace game {

class FighterStatusIconUi;

// One icon for each status that a fighter has, side by side.
class FighterStatusIconsHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, _parent, _statusIconPrefab, _spacing)

  void AddStatusIcon(const StatusContextPtr& statusContext);
  void RemoveStatusIcon(const std::string& statusId);
  void RemoveAllIcons();

 private:
  Ref<engine::SceneObject> _parent, _statusIconPrefab;
  float _spacing = 0.5f;

  struct ActiveIcon {
    std::string StatusId;
    Ref<FighterStatusIconUi> Icon;
  };
  std::vector<ActiveIcon> _activeIcons;

  void Arrange();
};

// Shows how much of its status there is, and how long.
class FighterStatusIconUi : public engine::Component {
 public:
  AUTHORED(engine::Component, _icon, _timeIndicator, _stacksCounter)

  void Initialize(const StatusContextPtr& statusContext, Ref<FighterStatusIconsHandler> iconsHandler);

  void OnUpdate() override;

 private:
  Ref<engine::SpriteRenderer> _icon;
  Ref<engine::SceneObject> _timeIndicator;  // as high as the part of the time that has passed; may be missing
  Ref<engine::WorldText> _stacksCounter;

  StatusContextPtr _status;
  std::string _statusId;
  Ref<FighterStatusIconsHandler> _iconsHandler;

  void Show(const StatusContext& status);
};

}  // namespace game
