#pragma once

#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "engine/animation/animator.h"
#include "engine/drawing/sprite_renderer.h"
#include "engine/physics/body.h"
#include "engine/physics/collider.h"
#include "game/combat/effects/effect_chain.h"
#include "game/combat/effects/value_scaling.h"
#include "game/core/pools/generic_pooled_entity.h"
#include "game/fighters/fight/target_selection.h"
#include "game/fighters/graphics_height.h"

namespace game {

// How often each fighter counts as hit now. Projectiles of one volley may share it.
class HitAmountByFighter {
 public:
  int GetHitAmountForFighter(const Ref<FighterEntity>& fighter) const;  // 0 for one that was never hit
  void AddHitForFighter(const Ref<FighterEntity>& fighter);
  void RemoveHitForFighter(const Ref<FighterEntity>& fighter);
  void Reset() { _hits.clear(); }

 private:
  std::vector<std::pair<Ref<FighterEntity>, int>> _hits;
};

// How a projectile is to fly.
struct ProjectileFlight {
  Ref<FighterEntity> Caster, Target;  // there may be no target
  Vec2 SpawnReferential;              // kinds fly away from it, or around it
  OriginPtr Origin;
  GraphicsHeight Height = GraphicsHeight::Feet;  // of fighters, that it steers by
  float Lifetime = 0, Speed = 0;
  float SpeedRampUpDuration = 0;  // 0 starts at full speed
  bool DestroyOnFighterCollision = false, DestroyOnWallCollision = false;
  std::shared_ptr<game::HitAmountByFighter> HitAmountByFighter;  // its own, when there is none
};

// Anything that flies: it hits, stops at walls, may come back, and returns to its pool. The kinds differ in
// how they move.
class ProjectileBehaviour : public GenericPooledEntity {
 public:
  AUTHORED(GenericPooledEntity, _applyEffectsOnWallCollision, ReturnToCasterAfterBehaviourEnd,
           DelayBeforeReturn, DistanceToCatch, CanHitAfterBehaviourEnd, ResetHitListBeforeReturn,
           ReturnProjectileForReturn, HasDestructionAnimation, CanHitSameFighterMultipleTimes,
           _delayBeforeCanHitFighterAgain, StartBehaviourImmediately, StartBehaviourDelay,
           _delayWallDetectorActivation, _wallDetectorActivationDelay, _wallDetector, RotateWithDirection,
           _removeOutlineOnDestroyAnimation, _validTargets)
  OPERATIONS(GenericPooledEntity, OnDestructionAnimationFinished, ApplyProjectileEffects, FinishReturning)

  // On the inactive object, while it is checked out.
  virtual void Initialize(const ProjectileFlight& flight);

  // Another one at each checkout: whoever keeps a projectile in mind compares it.
  uint32_t PoolCheckoutVersion() const { return _poolCheckoutVersion; }
  bool IsCurrentCheckout(uint32_t version) const {
    return version == _poolCheckoutVersion && HasActiveProjectileState();
  }
  bool HasActiveProjectileState() const;  // it can hit and be hit

  const ProjectileFlight& Flight() const { return _flight; }
  const Ref<FighterEntity>& Caster() const { return _flight.Caster; }
  FighterTeam Team() const;
  bool IsBeingDestroyed() const { return _stage >= Stage::Bursting; }

  void ForceProjectileDestruction(const Ref<FighterEntity>& destroyer);
  void ResetHitFighters();

  // Called by clips.
  void OnDestructionAnimationFinished();
  void ApplyProjectileEffects() { ApplyEffects({}); }
  void FinishReturning();

  void OnPoolCheckout() override;
  void OnPoolRelease() override;
  void OnStarted() override;
  void OnUpdate() override;
  void OnTriggerEnter(engine::Collider& other) override { OnHit(other); }
  void OnCollisionEnter(engine::Collider& other) override;
  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override;

 protected:
  bool RotateWithDirection = true;  // the object turns with its heading

  // The flight. It ends by FinishBehaviour, or is ended from outside.
  virtual Routine Behaviour();
  virtual void OnHit(engine::Collider& other);
  virtual void OnProjectileHit(const Ref<ProjectileBehaviour>& projectile);
  virtual bool IsTargetValid(const Ref<FighterEntity>& fighter) const;
  virtual std::span<const ValidTargetsType> ValidTargets() const { return _validTargets; }
  virtual void StartDestructionAnimation();
  virtual void StopFlight() { StopRoutine(_behaviour); }

  void FinishBehaviour();
  void ApplyEffects(const Ref<FighterEntity>& fighter, Done onEffectsApplied = {});  // or to nobody
  void OnWallHit();

  const Ref<engine::Animator>& Animator() const { return _animator; }
  float Speed() const;
  Vec2 Velocity() const { return _body ? _body->Velocity() : Vec2(); }
  void SetVelocity(Vec2 velocity);
  void StopSimulation();  // nothing moves or touches it any more

  Vec2 Position() const { return Owner().Position(); }
  Vec2 Aim(const Ref<FighterEntity>& fighter) const;  // the point of the fighter that it steers by
  float Bearing(Vec2 point) const;                    // the rotation with which it faces the point
  Vec2 Forward() const;                               // down, for one that isn't turned
  void TurnTo(float angle) { Owner().SetRotation(angle); }

 private:
  bool _applyEffectsOnWallCollision = false;
  bool ReturnToCasterAfterBehaviourEnd = false;
  float DelayBeforeReturn = 0, DistanceToCatch = 0.5f;
  bool CanHitAfterBehaviourEnd = false, ResetHitListBeforeReturn = false;
  bool ReturnProjectileForReturn = true;  // comes back front first
  bool HasDestructionAnimation = false;   // that calls its end
  bool CanHitSameFighterMultipleTimes = false;
  SelectableScalingFloat _delayBeforeCanHitFighterAgain;
  bool StartBehaviourImmediately = true;
  float StartBehaviourDelay = 0.33f;
  bool _delayWallDetectorActivation = false;  // so that it can start inside a wall
  float _wallDetectorActivationDelay = 0;
  Ref<engine::Collider> _wallDetector;
  bool _removeOutlineOnDestroyAnimation = false;
  std::vector<ValidTargetsType> _validTargets{ValidTargetsType::OppositeTeams};

  ProjectileFlight _flight;
  uint32_t _poolCheckoutVersion = 0;
  EffectChain::Effects _effects;
  engine::RoutineHandle _behaviour;
  double _startBehaviourTime = 0;
  enum class Stage { Waiting, Flying, Returning, Bursting, Over } _stage = Stage::Waiting;

  Ref<engine::Animator> _animator;
  Ref<engine::Body> _body;

  // As the template has it. Every use starts from there.
  struct InitialState {
    Vec2 Scale;
    float Rotation;
    bool FreezesPosition, FreezesRotation, IsSimulated;
    std::vector<std::pair<Ref<engine::Component>, bool>> Enabled;  // colliders and sprites
    bool IsWallDetectorActive;
    std::optional<float> OutlineAlpha;
  };
  std::optional<InitialState> _initialState;
  void CacheInitialState();
  void RestoreInitialState();

  Routine Start();
  Routine DelayWallDetector();
  Routine ReturnToCaster();
  Routine TakeHitBack(Ref<FighterEntity> fighter, float delay);
  void HitFighter(const Ref<FighterEntity>& fighter);
  void RunEffects(EffectApplication application, Done onEffectsApplied);
  void DestroyIfProjectileIsFinished();
};

}  // namespace game
