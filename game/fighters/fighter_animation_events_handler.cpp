#include "game/fighters/fighter_animation_events_handler.h"

#include "engine/template.h"
#include "game/combat/skills/lite_skill_core.h"
#include "game/combat/skills/skill_core.h"
#include "game/fighters/feedback/fighter_health_bar_handler.h"
#include "game/fighters/fighter_animations_handler.h"
#include "game/fighters/fighter_entity.h"
#include "game/fighters/fighter_skills_handler.h"
#include "game/fighters/movement/fighter_direction_handler.h"
#include "game/fighters/movement/fighter_movement_handler.h"
#include "game/fighters/player_fighter.h"

namespace game {

using namespace engine;

REGISTER_TYPE(FighterAnimationEventsHandler);

FighterEntity& FighterAnimationEventsHandler::Fighter() const { return *AnimationsHandler->Fighter(); }

void FighterAnimationEventsHandler::OnStopTrackingTarget() { AnimationsHandler->OnStopTrackingTarget(); }
void FighterAnimationEventsHandler::OnStartBehaviour(int index) {
  AnimationsHandler->OnStartBehaviour(index);
}
void FighterAnimationEventsHandler::OnStartAllBehaviours() { AnimationsHandler->OnStartAllBehaviours(); }
void FighterAnimationEventsHandler::OnAnimationEnded() { AnimationsHandler->OnAnimationEnded(); }
void FighterAnimationEventsHandler::TurnToTarget() { AnimationsHandler->TurnToTarget(); }
void FighterAnimationEventsHandler::TurnToSkillTarget() { AnimationsHandler->TurnToSkillTarget(); }
void FighterAnimationEventsHandler::CreateTrail() { AnimationsHandler->CreateTrail(); }

void FighterAnimationEventsHandler::TurnToCardinalDirection(FighterDirectionType direction) {
  AnimationsHandler->TurnToDirection(direction, true);
}

void FighterAnimationEventsHandler::TurnToCardinalDirectionNotInstant(FighterDirectionType direction) {
  AnimationsHandler->TurnToDirection(direction, false);
}

void FighterAnimationEventsHandler::TurnToCurrentCardinalDirection() {
  TurnToCardinalDirection(Fighter().Direction->CurrentDirectionType());
}

void FighterAnimationEventsHandler::UpdateDirectionWithJoystickDirection() {
  Vec2 direction = PlayerFighter::MovementInput();
  if (direction != Vec2()) Fighter().Direction->LookInDirection(direction, true);
}

void FighterAnimationEventsHandler::UpdateDirectionWithClosestEnemy(int maxRange) {
  auto player = CurrentPlayerFighter();
  auto target =
      player->TryGetTarget(0, static_cast<float>(maxRange), LineOfSightType::LineOfSight, Fighter().Facing());
  if (target) Fighter().Direction->LookAt(*target, true);
}

void FighterAnimationEventsHandler::SetTrackingRotationSpeed(float speed) {
  Fighter().SkillTrackingRotationSpeed = speed;
}

void FighterAnimationEventsHandler::StartSoundEvent(const std::string& sound) {
  GenericAnimationEventsHandler::StartSoundEvent(sound);
  auto& interrupter = Fighter().CurrentActionInterrupter;
  interrupter -= {this, &FighterAnimationEventsHandler::OnFighterInterrupted};  // once
  interrupter += {this, &FighterAnimationEventsHandler::OnFighterInterrupted};
}

void FighterAnimationEventsHandler::CastLiteSkill(int index) {
  Fighter().Skills->LiteSkills.at(static_cast<size_t>(index))->LiteSkill->Cast();
}

void FighterAnimationEventsHandler::DestroyFighter() { Fighter().Owner().SetActive(false); }

void FighterAnimationEventsHandler::OnHideWeapon() {
  if (Fighter().WeaponSprite) Fighter().WeaponSprite->SetEnabled(false);
}

void FighterAnimationEventsHandler::RemoveOutline() {
  AnimationsHandler->RemoveEffect(GraphicEffectType::Outline);
}

void FighterAnimationEventsHandler::HideShadow() {
  auto& fighter = Fighter();
  if (fighter.Shadow) fighter.Shadow->Owner().SetActive(false);
  if (fighter.CurrentlyUsedSkill)
    fighter.CurrentActionInterrupter += {this, &FighterAnimationEventsHandler::ShowShadow};
}

void FighterAnimationEventsHandler::ShowShadow() {
  if (Fighter().Shadow) Fighter().Shadow->Owner().SetActive(true);
}

void FighterAnimationEventsHandler::HideHpBar() {
  if (Fighter().HpBar) Fighter().HpBar->Owner().SetActive(false);
}

void FighterAnimationEventsHandler::ShowHpBar() {
  if (Fighter().HpBar) Fighter().HpBar->Owner().SetActive(true);
}

void FighterAnimationEventsHandler::ActivateMovementColliders() {
  Fighter().Movement->ToggleCollisions(true);
}
void FighterAnimationEventsHandler::DeactivateMovementColliders() {
  Fighter().Movement->ToggleCollisions(false);
}

void FighterAnimationEventsHandler::SetSpriteRendererSortingLayer(const std::string& layer) {
  Fighter().BodySprite->SortingLayer = SortingLayer(layer);
}

}  // namespace game
