#pragma once

#include "engine/animation/animator.h"
#include "engine/animation/tween.h"
#include "engine/component.h"
#include "engine/ui/image.h"
#include "engine/ui/label.h"
#include "game/core/engine_types.h"

namespace game {

class FighterStatusIconsHandler;
struct AttributeChange;

// What the player sees of the character during a run. The edge of the screen turns red at each wound.
class PlayerInRunHudHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, _onPlayerHitOverlay, _statusesHandler)

  void ActivatePlayerHitOverlay();

  void OnStarted() override;

 private:
  Ref<engine::Image> _onPlayerHitOverlay;
  Ref<FighterStatusIconsHandler> _statusesHandler;
  engine::Tween _playerHitOverlayTween;
};

// Health, with what can be won back of it in grey, and the shield.
class PlayerInRunHpBarHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, _hpBar, _shieldBar, _greyHpBar, _shieldIcon, _currentHpText, _totalHpText,
           _currentShieldText, _heart)

  void OnStarted() override;
  void OnDestroyed() override;

 private:
  Ref<engine::Image> _hpBar, _shieldBar, _greyHpBar;
  Ref<engine::SceneObject> _shieldIcon;
  Ref<engine::Label> _currentHpText, _totalHpText, _currentShieldText;
  Ref<engine::Animator> _heart;  // is told the part of the health that is left

  void UpdateHpUi(const AttributeChange& change);
  void Refresh();
};

}  // namespace game
