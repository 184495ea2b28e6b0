#include "game/combat/areas/area_of_effects_behaviour.h"

#include <algorithm>

#include "engine/animation/checks.h"
#include "engine/errors.h"
#include "engine/template.h"
#include "engine/world.h"
#include "game/combat/areas/touched.h"
#include "game/combat/projectiles/projectile_behaviour.h"
#include "game/combat/skills/skill_context.h"
#include "game/combat/statuses/status_core.h"
#include "game/core/collections.h"
#include "game/core/managers.h"
#include "game/core/misc_math.h"
#include "game/core/pools/pool_checkout.h"
#include "game/fighters/fight/fight_floor.h"
#include "game/fighters/fighter_entity.h"
#include "game/fighters/fighter_statuses_handler.h"

namespace game {

using namespace engine;

REGISTER_TYPE(AreaOfEffectsBehaviour);

// From one use to the next.

void AreaOfEffectsBehaviour::CacheInitialState() {
  if (_initialTransform) return;
  _animator = Find<Animator>();
  _initialTransform = {Owner().LocalScale(), Owner().LocalRotation()};
}

void AreaOfEffectsBehaviour::Initialize(Ref<FighterEntity> caster, Ref<FighterEntity> target,
                                        OriginPtr origin, Ref<SceneObject> transformToFollow) {
  CacheInitialState();
  _caster = caster;
  _target = target;
  _origin = std::move(origin);
  _transformToFollow = transformToFollow;
  _hasHit = _isBeingDestroyed = false;
  _hitFightersByAoe.clear();
  auto effects = Owner().FindAll<CombatEffect>(Include::Active);
  _aoeEffects.assign(effects.begin(), effects.end());
  SetGenericParameter();
  Owner().SetLocalRotation(_initialTransform->Rotation);
  Owner().SetLocalScale(BaseScale() * _sizeModifier.Scaled(*_origin));
  if (_destroyIfCasterIsInterrupted && _caster)
    _caster->CurrentActionInterrupter += {this, &AreaOfEffectsBehaviour::DestroyAoe};
}

void AreaOfEffectsBehaviour::SetGenericParameter() {
  switch (_genericParameter) {
    case AoeGenericParameterType::None:
      return;
    case AoeGenericParameterType::StatusStacksOnTarget: {
      auto status = _statusToCountStacksOn.GetStatus(_caster);
      _origin->GenericParameter = static_cast<float>(status ? StacksOn(_target, *status) : 0);
      return;
    }
  }
  throw ArgumentOutOfRange("_genericParameter", _genericParameter);
}

// The area of a skill is as large as its caster's weapon, whatever the template's own size.
Vec2 AreaOfEffectsBehaviour::BaseScale() const {
  bool isOfSkill = std::dynamic_pointer_cast<SkillContext>(_origin->OriginalApplierContext()) != nullptr;
  float weaponSize = _origin->SnapshotOrDefaults()[AttributeType::WeaponSize] / 100;
  return isOfSkill ? Vec2{weaponSize, weaponSize} : _initialTransform->Scale;
}

void AreaOfEffectsBehaviour::OnPoolCheckout() {
  ++_poolCheckoutVersion;
  if (!Owner().IsActive()) return HandBack();  // it hangs on a body that is switched off already
  StartRoutine(Behaviour());
}

void AreaOfEffectsBehaviour::OnStarted() {
  if (!IsPoolBound() && _origin) OnPoolCheckout();
}

void AreaOfEffectsBehaviour::OnPoolRelease() {
  EndUse();
  _hitFightersByAoe.clear();
  _aoeEffects.clear();
  _hasHit = false;
  _caster = _target = {};
  _transformToFollow = {};
  _origin = {};
  if (_animator) _animator->Rebind();
}

bool AreaOfEffectsBehaviour::IsCurrentCheckout(uint32_t checkoutVersion) const {
  return _origin && (!IsPoolBound() || IsCheckedOut()) && checkoutVersion == _poolCheckoutVersion;
}

// Its life.

Routine AreaOfEffectsBehaviour::Behaviour() {
  if (_useAttackSpeed)
    for (auto* animator : Owner().FindAll<Animator>())
      animator->SetFloat("AttackSpeed", _origin->SnapshotOrDefaults()[AttributeType::AttackSpeed] / 100);
  switch (_endCondition) {
    case AoeEndCondition::AnimationEnd:
      co_return;
    case AoeEndCondition::Duration:
      co_await Seconds(Lifetime());
      DestroyAoe();
      co_return;
  }
  throw ArgumentOutOfRange("_endCondition", _endCondition);
}

void AreaOfEffectsBehaviour::OnUpdate() {
  if (!IsInUse()) return;
  bool outlivedItsRoom = !_caster;
  if (outlivedItsRoom || (_destroyWhenRoomIsCleared && IsRoomCleared())) return DestroyAoe();
  if (_transformToFollow) Owner().SetPosition(_transformToFollow->Position());
}

bool AreaOfEffectsBehaviour::IsRoomCleared() const { return FightFloor::IsCleared(); }

void AreaOfEffectsBehaviour::EndUse() {
  _isBeingDestroyed = true;
  if (_destroyIfCasterIsInterrupted && _caster)
    _caster->CurrentActionInterrupter -= {this, &AreaOfEffectsBehaviour::DestroyAoe};
  StopAllRoutines();
}

void AreaOfEffectsBehaviour::DestroyAoe() {
  if (_isBeingDestroyed) return;
  EndUse();
  if (_hasDestructionAnimation && _animator)
    _animator->SetTrigger("StartDestruction");
  else
    HandBack();
}

void AreaOfEffectsBehaviour::OnDestructionAnimationEnded() {
  if (!IsCurrentCheckout(_poolCheckoutVersion)) return;
  EndUse();
  HandBack();
}

void AreaOfEffectsBehaviour::HandBack() {
  if (!ReleaseToPool()) Destroy(Owner());
}

void AreaOfEffectsBehaviour::SetDirectionToClosestEnemy() {
  if (!_caster || !_animator) return;
  auto enemy =
      TargetSelectionUtils::TryGetTarget(Position(), _caster->Team, 0, 99, LineOfSightType::LineOfSight);
  if (!enemy) return;
  auto direction = MiscMath::DirectionFromVector(enemy->Owner().Position() - Position());
  _animator->SetFloat("Direction", static_cast<float>(direction));
}

// Hits.

bool AreaOfEffectsBehaviour::CanHit(const Ref<FighterEntity>& fighter,
                                    const Ref<FighterEntity>& originTarget) const {
  return TargetSelectionUtils::IsTargetValid(_caster, fighter, _validTargets, _origin->OriginId,
                                             originTarget);
}

TargetSelectionUtils::Fighters AreaOfEffectsBehaviour::EnemiesWithin(float distance, Vec2 origin) const {
  if (!_caster) return {};
  return TargetSelectionUtils::GetPotentialTargets(origin, TargetSelectionUtils::OppositeTeams(_caster->Team),
                                                   0, distance);
}

void AreaOfEffectsBehaviour::OnHit(Collider& other) {
  if (!IsInUse() || !_caster) return;
  if (_validTargets != ValidTargetsType::EnemyProjectiles)
    OnHit(Touched::Fighter(other));
  else if (auto projectile = Touched::Projectile(other); projectile && !projectile->IsBeingDestroyed())
    OnProjectileHit(projectile);
}

void AreaOfEffectsBehaviour::OnHit(const Ref<FighterEntity>& fighter) {
  bool isDone = !IsInUse() || (_destroyOnFirstHit && _hasHit);
  if (isDone || !fighter || Contains(_hitFightersByAoe, fighter) || !CanHit(fighter, _target)) return;
  uint32_t version = _poolCheckoutVersion;
  RunEffects(_aoeEffects, {_caster, fighter, _origin, {}});
  if (!IsCurrentCheckout(version)) return;  // an effect ended it

  float delay = CanHitSameFighterMultipleTimes ? _delayBeforeCanHitFighterAgain.Scaled(*_origin) : 0;
  if (!CanHitSameFighterMultipleTimes || delay > 0) _hitFightersByAoe.push_back(fighter);
  if (delay > 0) StartRoutine(ForgetHit(fighter, delay));
  _hasHit = true;
  if (_applyOriginId) fighter->AppliedOriginIds.push_back(_origin->OriginId);
  if (_destroyOnFirstHit) DestroyAoe();
}

Routine AreaOfEffectsBehaviour::ForgetHit(Ref<FighterEntity> fighter, float delay) {
  co_await Seconds(delay);
  std::erase(_hitFightersByAoe, fighter);
}

void AreaOfEffectsBehaviour::OnProjectileHit(const Ref<ProjectileBehaviour>& projectile) {
  if (TargetSelectionUtils::IsOppositeTeam(_caster->Team, projectile->Team()))
    RunEffects(_aoeEffects, {_caster, {}, _origin, projectile});
}

void AreaOfEffectsBehaviour::ApplyAoeEffect(int index) {
  if (!IsCurrentCheckout(_poolCheckoutVersion)) return;
  if (index < 0 || index >= static_cast<int>(_aoeEffects.size())) throw ArgumentOutOfRange("index", index);
  RunEffects({_aoeEffects[index]}, {_caster, _caster, _origin, {}});
}

void AreaOfEffectsBehaviour::RunEffects(const EffectChain::Effects& effects, EffectApplication application) {
  auto isSameUse = [checkout = PoolCheckout(*this)] { return checkout.IsCurrent(); };
  EffectChain::Run(*this, effects, std::move(application), isSameUse);
}

void AreaOfEffectsBehaviour::FindMistakes(const FunctionRef<const std::string&>& tell) const {
  if (_endCondition == AoeEndCondition::AnimationEnd && !ClipsCall(Owner(), "DestroyAoe"))
    tell("stays for ever: no clip calls DestroyAoe");
  if (_hasDestructionAnimation && !ClipsCall(Owner(), "OnDestructionAnimationEnded"))
    tell("stays for ever: no clip calls OnDestructionAnimationEnded");
}

}  // namespace game
