#pragma once

#include "engine/component.h"
#include "game/core/engine_types.h"

namespace game {

struct AttributeChange;
class FighterEntity;

// The bar above a fighter: its health, what it just lost of it, and its shield.
class FighterHealthBarHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, _hpBarContainer, _hpBar, _shieldBar, _whiteBar, _shieldIcon, _attackIndicator,
           _enrageIndicator)

  Ref<FighterEntity> Fighter;  // the fighter sets itself

  void UpdateHpBar();
  void ToggleAttackIndicator(bool on) { Toggle(_attackIndicator, on); }
  void ToggleEnrageIndicator(bool on) { Toggle(_enrageIndicator, on); }

  void OnStarted() override;
  void OnPhysicsStep() override;

 private:
  Ref<engine::SceneObject> _hpBarContainer;
  Ref<engine::SceneObject> _hpBar, _shieldBar, _whiteBar;  // full at a width of 1
  Ref<engine::SceneObject> _shieldIcon, _attackIndicator, _enrageIndicator;

  float _currentHpPercentage = 1, _backgroundHpPercentage = 1;
  float _backgroundCatchupDelay = 0;
  bool _shieldHasDepletedOnce = false;
  float _maxInitialShield = 0;

  static void Toggle(const Ref<engine::SceneObject>& object, bool on);
  static void Fill(const Ref<engine::SceneObject>& bar, float part);
  void OnHpUpdate(const AttributeChange&) { UpdateHpBar(); }
  void OnDeath();
};

}  // namespace game
