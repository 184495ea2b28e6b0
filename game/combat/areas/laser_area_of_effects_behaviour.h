#pragma once

#include <string>

#include "engine/drawing/line_renderer.h"
#include "engine/layers.h"
#include "engine/physics/physics.h"
#include "game/combat/areas/area_of_effects_behaviour.h"
#include "game/fighters/feedback/fx_types.h"

namespace game {

// A beam. Walls cut it, and so may fighters; it hurts whom it crosses.
class LaserAreaOfEffectsBehaviour : public AreaOfEffectsBehaviour {
 public:
  enum class LaserDirection {
    Forward = 0,
    TowardsCaster = 1,
    TowardsTarget = 2,
    TowardsClosestEnemy = 3,
    HitClosestEnemyOnce = 4
  };

  AUTHORED(AreaOfEffectsBehaviour, LaserLength, _originAbsoluteOffset, _laserWidth, _colliderLayerMask,
           _goThroughFighters, _fightersStoppingLaser, _differentLaserWidthForWalls, _wallWidth,
           _wallColliderLayerMask, _originOffset, _applyOnHitImmediately, _laserEndObject, _laserDirection,
           _durationBetweenTwoParticleSpawns, _laserEndParticleClips, _lockLaserEndpointAtStart)
  OPERATIONS(AreaOfEffectsBehaviour, ActivateLaserOnHitEffects, DeactivateLaserOnHitEffects, LockLaserTarget,
             SetLaserWidth)

  // Called by clips.
  void ActivateLaserOnHitEffects() { _applyOnHit = true; }
  void DeactivateLaserOnHitEffects() { _applyOnHit = false; }
  void LockLaserTarget() { _laserEndpointLocked = true; }
  void SetLaserWidth(float width);  // as it is drawn

  void OnCreated() override;
  void OnPoolCheckout() override;
  void OnPoolRelease() override;
  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override;

 protected:
  Routine Behaviour() override;
  void OnHit(engine::Collider&) override {}  // the beam looks for itself
  using AreaOfEffectsBehaviour::OnHit;

 private:
  float LaserLength = 10;
  Vec2 _originAbsoluteOffset;
  float _laserWidth = 0;
  std::vector<std::string> _colliderLayerMask;
  bool _goThroughFighters = false;
  std::vector<ValidTargetsType> _fightersStoppingLaser{ValidTargetsType::OppositeTeams};
  bool _differentLaserWidthForWalls = false;
  float _wallWidth = 0.5f;
  std::vector<std::string> _wallColliderLayerMask;
  float _originOffset = 0;              // along the beam
  bool _applyOnHitImmediately = false;  // else a clip says when it begins to hurt
  Ref<engine::SceneObject> _laserEndObject;
  LaserDirection _laserDirection = LaserDirection::Forward;
  float _durationBetweenTwoParticleSpawns = 0.2f;
  AnimationClips _laserEndParticleClips;
  bool _lockLaserEndpointAtStart = false;

  engine::LayerMask _fighterLayers, _wallLayers;
  Ref<engine::LineRenderer> _lineRenderer;
  float _initialLineWidthMultiplier = 1;
  std::vector<engine::CastHit> _hits;

  bool _applyOnHit = false, _hitEnemyOnce = false, _laserEndpointLocked = false;
  Ref<FighterEntity> _targetToHit;
  Vec2 _laserCurrentTarget;  // where it aims
  float _sinceTargetChange = 0, _sinceParticles = 0;

  void UpdateAim(Vec2 origin);
  Ref<FighterEntity> ClosestEnemy(Vec2 origin) const;
  Vec2 CutByWalls(Vec2 start, Vec2 direction);
  Vec2 HitFighters(Vec2 start, Vec2 end);
  void HitTargetOnce();
  bool HurtsNow() const;
  bool StopsAt(const Ref<FighterEntity>& fighter) const;
  void Show(Vec2 start, Vec2 end);
};

}  // namespace game
