#pragma once

#include "game/core/terms/fighter_direction_type.h"
#include "game/fighters/generic_animation_events_handler.h"

namespace game {

class FighterAnimationsHandler;
class FighterEntity;

// What the clips of a fighter's body and weapon can call besides.
class FighterAnimationEventsHandler : public GenericAnimationEventsHandler {
 public:
  AUTHORED(GenericAnimationEventsHandler)
  OPERATIONS(GenericAnimationEventsHandler, OnStopTrackingTarget, OnStartBehaviour, OnStartAllBehaviours,
             OnAnimationEnded, TurnToTarget, TurnToSkillTarget, CreateTrail, TurnToCardinalDirection,
             TurnToCardinalDirectionNotInstant, TurnToCurrentCardinalDirection, DestroyFighter, OnHideWeapon,
             RemoveOutline, HideShadow, ShowShadow, HideHpBar, ShowHpBar, ActivateMovementColliders,
             DeactivateMovementColliders, UpdateDirectionWithJoystickDirection,
             UpdateDirectionWithClosestEnemy, CastLiteSkill, SetSpriteRendererSortingLayer,
             SetTrackingRotationSpeed)

  Ref<FighterAnimationsHandler> AnimationsHandler;  // the fighter's; it hands itself over

  void OnStopTrackingTarget();
  void OnStartBehaviour(int index);
  void OnStartAllBehaviours();
  void OnAnimationEnded();

  void TurnToTarget();
  void TurnToSkillTarget();
  void TurnToCardinalDirection(FighterDirectionType direction);
  void TurnToCardinalDirectionNotInstant(FighterDirectionType direction);
  void TurnToCurrentCardinalDirection();
  void UpdateDirectionWithJoystickDirection();
  void UpdateDirectionWithClosestEnemy(int maxRange);  // to the player
  void SetTrackingRotationSpeed(float speed);

  void StartSoundEvent(const std::string& sound) override;  // and whoever interrupts the fighter silences it
  void CastLiteSkill(int index);
  void DestroyFighter();
  void CreateTrail();
  void OnHideWeapon();
  void RemoveOutline();
  void HideShadow();  // until it is shown again, or its skill is interrupted
  void ShowShadow();
  void HideHpBar();
  void ShowHpBar();
  void ActivateMovementColliders();
  void DeactivateMovementColliders();
  void SetSpriteRendererSortingLayer(const std::string& layer);

 private:
  FighterEntity& Fighter() const;
  void OnFighterInterrupted() { StopSounds(); }
};

}  // namespace game
