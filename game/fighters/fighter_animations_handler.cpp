#include "game/fighters/fighter_animations_handler.h"

#include "engine/errors.h"
#include "engine/template.h"
#include "engine/world.h"
#include "game/combat/skills/skill_core.h"
#include "game/core/constants.h"
#include "game/core/managers.h"
#include "game/core/terms/color_themes.h"
#include "game/fighters/enemies/enemy_entity.h"
#include "game/fighters/feedback/fighter_health_bar_handler.h"
#include "game/fighters/feedback/fx_manager.h"
#include "game/fighters/fighter_animation_events_handler.h"
#include "game/fighters/fighter_entity.h"
#include "game/fighters/movement/fighter_direction_handler.h"
#include "game/fighters/movement/fighter_movement_handler.h"

namespace game {

using namespace engine;

REGISTER_TYPE(FighterAnimationsHandler);

void FighterAnimationsHandler::OnCreated() {
  _fighter = Owner().FindInParents<FighterEntity>();
  auto& attributes = _fighter->Attributes;
  attributes.AddAttributeChangedCallback(AttributeType::AttackSpeed,
                                         {this, &FighterAnimationsHandler::OnAttackSpeedChanged});
  attributes.AddAttributeChangedCallback(AttributeType::WeaponSize,
                                         {this, &FighterAnimationsHandler::OnWeaponSizeChanged});
}

void FighterAnimationsHandler::Initialize() {
  _weaponAnimator = _fighter->Weapon ? _fighter->Weapon->FindInChildren<Animator>() : nullptr;
  for (auto* events : Owner().FindAll<FighterAnimationEventsHandler>()) events->AnimationsHandler = this;
  SetAnimatorParameter("AttackSpeed", _partOfAttackSpeed);
}

void FighterAnimationsHandler::SetAnimatorParameter(const std::string& name, float value) {
  if (name == "AttackSpeed") {
    _partOfAttackSpeed = value;
    value *= _fighter->Attributes[AttributeType::AttackSpeed] / 100;
  }
  for (const auto& animator : {_fighterAnimator, _weaponAnimator})
    if (animator && animator->HasController()) animator->SetFloat(name, value);
}

void FighterAnimationsHandler::OnAttackSpeedChanged(const AttributeChange&) {
  SetAnimatorParameter("AttackSpeed", _partOfAttackSpeed);
}

void FighterAnimationsHandler::OnWeaponSizeChanged(const AttributeChange& change) {
  if (_fighter->WeaponContainer)
    _fighter->WeaponContainer->SetLocalScale({change.NewValue / 100, change.NewValue / 100});
}

void FighterAnimationsHandler::PlayAnimation(const std::string& fighterAnimationName,
                                             const std::string& weaponAnimationName, bool resetCallbacks,
                                             bool playWhenDead) {
  if (resetCallbacks) ResetCallbacks();
  if (_fighter->IsDead() && !playWhenDead) return;
  if (_fighterAnimator && !fighterAnimationName.empty()) _fighterAnimator->Play(fighterAnimationName);
  if (_weaponAnimator && !weaponAnimationName.empty()) _weaponAnimator->Play(weaponAnimationName);
}

void FighterAnimationsHandler::TriggerAnimationEvent(const std::string& fighterEventName,
                                                     const std::string& weaponEventName) {
  if (_fighter->IsDead()) return;
  if (_fighterAnimator && !fighterEventName.empty()) _fighterAnimator->SetTrigger(fighterEventName);
  if (_weaponAnimator && !weaponEventName.empty()) _weaponAnimator->SetTrigger(weaponEventName);
}

void FighterAnimationsHandler::SetSprintState(bool isSprinting) {
  if (_fighterAnimator) _fighterAnimator->SetFloat("Sprint", isSprinting ? 1 : 0);
  if (_weaponAnimator) _weaponAnimator->SetFloat("Hidden", isSprinting ? 1 : 0);
}

void FighterAnimationsHandler::SwitchCharacterAnimator(Ref<AnimatorController> controller) {
  _fighterAnimator->SetController(controller);
}

float FighterAnimationsHandler::GetAnimatorCurrentAnimationLength() const {
  return _fighterAnimator ? _fighterAnimator->StateLength() : 0;
}

Ref<AnimatorController> FighterAnimationsHandler::BodyController() const {
  return _fighterAnimator ? _fighterAnimator->Controller() : nullptr;
}

bool FighterAnimationsHandler::IsIdling() const {
  if (!_fighterAnimator) return false;
  std::string state = _fighterAnimator->State();
  return state == "Idle" || state == "Walk";
}

void FighterAnimationsHandler::UpdateVelocityAndDirection() {
  if (!_fighterAnimator || !_fighterAnimator->HasController()) return;
  if (_fighter->Movement) {  // against the speed that it began with, so that a faster one walks faster too
    float usual = AFighterMovementHandler::SpeedOf(
                      _fighter->Attributes.GetBaseAttribute(AttributeType::MovementSpeed)) *
                  (_fighter->Movement->IsSprinting ? AFighterMovementHandler::SprintFactor : 1);
    _fighterAnimator->SetFloat("Speed", usual > 0 ? _fighter->Movement->Velocity().Length() / usual : 0);
  }
  if (_fighter->Direction)
    SetAnimatorParameter("Direction", static_cast<float>(_fighter->Direction->CurrentDirectionType()));
}

float& FighterAnimationsHandler::TimeOf(GraphicEffectType effectType) {
  auto index = static_cast<size_t>(effectType);
  if (index >= _timeByEffects.size()) throw ArgumentOutOfRange("effectType", effectType);
  return _timeByEffects[index];
}

void FighterAnimationsHandler::AddEffectTime(GraphicEffectType effectType, float time, bool applyOnWeapon) {
  float& left = TimeOf(effectType);
  if (left <= 0) {
    left = 0;
    ToggleEffect(effectType, true, applyOnWeapon);
  }
  left += time;
  if (left <= 0) ToggleEffect(effectType, false, true);
}

void FighterAnimationsHandler::RemoveEffect(GraphicEffectType effectType) {
  if (std::exchange(TimeOf(effectType), 0.f) > 0) ToggleEffect(effectType, false, true);
}

void FighterAnimationsHandler::HoldEffect(GraphicEffectType effectType, bool applyOnWeapon) {
  ++HoldersOf(effectType);
  ToggleEffect(effectType, true, applyOnWeapon);
}

void FighterAnimationsHandler::LetGoOfEffect(GraphicEffectType effectType) {
  --HoldersOf(effectType);
  if (TimeOf(effectType) <= 0) ToggleEffect(effectType, false, true);
}

void FighterAnimationsHandler::OnUpdate() {
  for (auto effectType : {GraphicEffectType::DamageTaken, GraphicEffectType::Outline})
    if (float& left = TimeOf(effectType); left > 0) {
      left -= GameClock.delta;
      if (left <= 0) ToggleEffect(effectType, false, true);
    }
}

// Who is about to strike, and whose wound it is, can be told at a glance. A boss is struck all the time: its
// face and its warnings stay visible.
void FighterAnimationsHandler::ColorEffects(Material& material) const {
  const auto& themes = Constants::ColorThemes();
  if (_fighter->Team == FighterTeam::Enemy) material.Set("_OutlineColor", themes.DangerColor);
  if (_fighter->Team == FighterTeam::Player) material.Set("_HitEffectColor", themes.EnemyDamageColor);
  if (auto* enemy = _fighter->Find<EnemyEntity>(); enemy && enemy->IsBoss())
    material.Set("_HitEffectColor", Color{1, 1, 1, 0.25f});
}

void FighterAnimationsHandler::ToggleEffect(GraphicEffectType effectType, bool on, bool applyOnWeapon) {
  if (!on && HoldersOf(effectType) > 0) return;
  for (const auto& renderer : {_fighter->BodySprite, applyOnWeapon ? _fighter->WeaponSprite : nullptr}) {
    if (!renderer) continue;
    if (on) ColorEffects(renderer->OwnMaterial());
    (on ? &FxManager::ActivateGraphicalEffect : &FxManager::DeactivateGraphicalEffect)(*renderer, effectType);
  }
  if (effectType == GraphicEffectType::Outline && _fighter->HpBar) _fighter->HpBar->ToggleAttackIndicator(on);
}

void FighterAnimationsHandler::ResetCallbacks() {
  OnStopTrackingTargetCallback = OnStartAllBehavioursCallback = OnAnimationEndedCallback = {};
  OnStartBehaviourCallback = {};
}

void FighterAnimationsHandler::TurnToTarget() {
  auto target = _fighter->TryGetTarget(0, 99, LineOfSightType::None, _fighter->Facing());
  if (target) _fighter->Direction->LookAt(*target, false);
}

void FighterAnimationsHandler::TurnToSkillTarget() {
  auto target = _fighter->CurrentlyUsedSkill ? _fighter->CurrentlyUsedSkill->Target() : nullptr;
  if (target) _fighter->Direction->LookAt(*target, false);
}

void FighterAnimationsHandler::TurnToDirection(FighterDirectionType direction, bool instant) {
  _fighter->Direction->LookInDirection(direction, instant);
}

void FighterAnimationsHandler::CreateTrail() {
  if (!_fighterTrailPrefab || !_fighter->BodySprite) return;
  auto& trail = World::Current().Instantiate(*_fighterTrailPrefab, _fighter->BodySprite->Owner().Position());
  auto* image = trail.FindInChildren<SpriteRenderer>();
  if (!image) return;
  image->Sprite = _fighter->BodySprite->Sprite;
  image->FlipX = _fighter->BodySprite->FlipX;
}

}  // namespace game
