#pragma once

#include <vector>

#include "engine/animation/animator.h"
#include "engine/assets.h"
#include "engine/text/localized_text.h"
#include "engine/ui/label.h"
#include "game/core/engine_types.h"

namespace game {

class AdventurerLevelUiHandler;
class LuiButton;

// The Pot: what is in it, and who keeps the mites away.
class IdleRewardsUiHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, _pendingRewardsParent, _itemIconReference, _adventurerLevel, _shardsRate,
           _patrolTime, _claimButton, _boostButton, _boostsLeft, _boostAgain, _defaultCharacterSlot,
           _laneSlots)
  OPERATIONS(engine::Component, OnClaim, OnBoost)

  void OnClaim();
  void OnBoost();
  void UpdateButtons();

  void OnEnabled() override;
  void OnUpdate() override;
  void OnDisabled() override;
  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override;

 private:
  Ref<engine::SceneObject> _pendingRewardsParent;
  engine::AssetRef<engine::SceneObject> _itemIconReference;
  Ref<AdventurerLevelUiHandler> _adventurerLevel;
  Ref<engine::Label> _shardsRate, _patrolTime;
  Ref<LuiButton> _claimButton, _boostButton;
  Ref<engine::Label> _boostsLeft;
  engine::LocalizedText _boostAgain;  // asks
  Ref<engine::SceneObject> _defaultCharacterSlot;
  std::vector<Ref<engine::SceneObject>> _laneSlots;  // for everybody else, in the guild's order

  engine::RoutineHandle _countdown;
  bool _hasPaidForBoost = false;

  void ShowPendingRewards();
  void ShowCharacters();
  void UpdateBoostButton();
  void Boost();
  Routine UpdateRemainingTimeBeforeClaim();
};

// Now and then somebody comes for the soup, and is sent away.
class IdleRewardCharacterLaneAnimationUiHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, _characterAnimator, _monsterAnimator)
  void OnEnabled() override;
  void OnUpdate() override;

 private:
  Ref<engine::Animator> _characterAnimator, _monsterAnimator;
  float _secondsBeforeNextPlay = 0;
};

}  // namespace game
