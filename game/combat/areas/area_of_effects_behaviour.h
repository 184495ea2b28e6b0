#pragma once

#include <optional>
#include <vector>

#include "engine/animation/animator.h"
#include "engine/physics/collider.h"
#include "game/combat/effects/effect_chain.h"
#include "game/combat/effects/value_scaling.h"
#include "game/combat/statuses/status_picker.h"
#include "game/core/pools/generic_pooled_entity.h"
#include "game/fighters/fight/target_selection.h"

namespace game {

enum class AoeEndCondition { Duration = 0, AnimationEnd = 1 };
enum class AoeGenericParameterType { None = 0, StatusStacksOnTarget = 1 };

// A zone, on the floor or around a fighter, that applies its effects to whoever is inside.
class AreaOfEffectsBehaviour : public GenericPooledEntity {
 public:
  AUTHORED(GenericPooledEntity, _endCondition, _lifetime, _sizeModifier, _useAttackSpeed, _validTargets,
           CanHitSameFighterMultipleTimes, _delayBeforeCanHitFighterAgain, _destroyIfCasterIsInterrupted,
           _destroyOnFirstHit, _destroyWhenRoomIsCleared, _hasDestructionAnimation, _genericParameter,
           _statusToCountStacksOn, _applyOriginId)
  OPERATIONS(GenericPooledEntity, DestroyAoe, OnDestructionAnimationEnded, ApplyAoeEffect,
             SetDirectionToClosestEnemy, StopFollowingTransform, ResetHitEnemies)

  // On the inactive object, once it stands in its place. It may follow an object.
  void Initialize(Ref<FighterEntity> caster, Ref<FighterEntity> target, OriginPtr origin,
                  Ref<engine::SceneObject> transformToFollow = {});

  const Ref<FighterEntity>& Caster() const { return _caster; }
  uint32_t PoolCheckoutVersion() const { return _poolCheckoutVersion; }
  bool IsCurrentCheckout(uint32_t checkoutVersion) const;  // and still in use

  // Called by clips; the first also from outside.
  void DestroyAoe();
  void OnDestructionAnimationEnded();
  virtual void ApplyAoeEffect(int index);  // to its caster
  void SetDirectionToClosestEnemy();
  void StopFollowingTransform() { _transformToFollow = {}; }
  void ResetHitEnemies() { _hitFightersByAoe.clear(); }

  void OnPoolCheckout() override;
  void OnPoolRelease() override;
  void OnCreated() override { CacheInitialState(); }
  void OnStarted() override;
  void OnUpdate() override;
  void OnDisabled() override { ReleaseIfSwitchedOff(); }
  void OnTriggerEnter(engine::Collider& other) override { OnHit(other); }
  void OnTriggerStay(engine::Collider& other) override { OnHit(other); }
  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override;

 protected:
  virtual Routine Behaviour();
  virtual void OnHit(engine::Collider& other);
  void OnHit(const Ref<FighterEntity>& fighter);
  void OnProjectileHit(const Ref<ProjectileBehaviour>& projectile);

  const Ref<FighterEntity>& Target() const { return _target; }
  const OriginPtr& Origin() const { return _origin; }
  Vec2 Position() const { return Owner().Position(); }
  AoeEndCondition EndCondition() const { return _endCondition; }
  float Lifetime() const { return _lifetime.Scaled(*_origin); }
  bool HitsAtEveryChance() const {
    return CanHitSameFighterMultipleTimes && _delayBeforeCanHitFighterAgain.Scaled(nullptr) <= 0;
  }
  bool CanHit(const Ref<FighterEntity>& fighter, const Ref<FighterEntity>& originTarget) const;
  // Among those that its caster's team fights, the nearest first.
  TargetSelectionUtils::Fighters EnemiesWithin(float distance, Vec2 origin) const;

 private:
  AoeEndCondition _endCondition = AoeEndCondition::Duration;
  SelectableScalingFloat _lifetime;
  SelectableScalingFloat _sizeModifier{1};
  bool _useAttackSpeed = false;
  ValidTargetsType _validTargets = ValidTargetsType::OppositeTeams;
  bool CanHitSameFighterMultipleTimes = false;
  SelectableScalingFloat _delayBeforeCanHitFighterAgain;  // 0 is every physics step
  bool _destroyIfCasterIsInterrupted = false, _destroyOnFirstHit = false, _destroyWhenRoomIsCleared = false;
  bool _hasDestructionAnimation = false;  // that calls its end
  AoeGenericParameterType _genericParameter = AoeGenericParameterType::None;
  StatusPicker _statusToCountStacksOn;
  bool _applyOriginId = false;  // to whom it hits, for effects that touch each only once

  Ref<FighterEntity> _caster, _target;
  OriginPtr _origin;
  Ref<engine::SceneObject> _transformToFollow;
  std::vector<Ref<FighterEntity>> _hitFightersByAoe;  // who can't be hit now
  EffectChain::Effects _aoeEffects;
  bool _hasHit = false, _isBeingDestroyed = false;
  uint32_t _poolCheckoutVersion = 0;

  Ref<engine::Animator> _animator;
  struct InitialTransform {
    Vec2 Scale;
    float Rotation;
  };
  std::optional<InitialTransform> _initialTransform;  // the template's

  void CacheInitialState();
  void SetGenericParameter();
  Vec2 BaseScale() const;
  bool IsInUse() const { return !_isBeingDestroyed && IsCurrentCheckout(_poolCheckoutVersion); }
  bool IsRoomCleared() const;
  void RunEffects(const EffectChain::Effects& effects, EffectApplication application);
  Routine ForgetHit(Ref<FighterEntity> fighter, float delay);
  void EndUse();
  void HandBack();
};

}  // namespace game
