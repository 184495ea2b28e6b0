#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "engine/assets.h"
#include "game/combat/effects/value_scaling.h"
#include "game/combat/projectiles/projectile_behaviour.h"
#include "game/core/pools/pool_checkout.h"
#include "game/core/texts/describable.h"
#include "game/fighters/fight/target_selection.h"
#include "game/fighters/graphics_height.h"

namespace game {

enum class ProjectileSpawnPositionType {
  InFrontOfCaster = 0,
  EvenlySpreadAroundCaster = 1,
  EvenlySpreadAroundTarget = 2,
  OnCaster = 3,
  ConeInFrontOfCaster = 4,
  LineInFrontOfCaster = 5,
  OnInstantiator = 6,
  RandomAroundTarget = 7,
  OnTarget = 8,
  LinePerpendicularToTarget = 9,
  TowardsTarget = 10,
  OnTransform = 11,
  OnTargetTowardsNewTargetsExceptOrginalTarget = 12
};

enum class ProjectileSpawnRotation {
  None = 0,
  TowardsTarget = 1,
  AwayFromCaster = 2,
  AwayFromTarget = 3,
  InstantiatorRotation = 4,
  TowardsCaster = 5,
  ReverseInstantiatorRotation = 6,
  ReverseCasterRotation = 7,
  CasterRotation = 8
};

enum class OriginParameterType { ProjectileInitialPosition = 0 };

// Where one projectile is to start, and which way. Its offset turns with it.
struct ProjectileSetup {
  ProjectileSetup(Vec2 position, float angle, Ref<FighterEntity> target, Vec2 offset);
  void ReduceOffset(Vec2 reduced);  // back towards its base

  Vec2 PositionWithoutOffset, PositionOffset, Position;
  float Angle;
  Ref<FighterEntity> Target;
};

// Projectiles that are fired together: what they are, how many, in which pattern, and how they fly. Whatever
// fires has one.
class ProjectileVolley {
 public:
  AUTHORED(engine::None, _projectileAsset, _projectileSpawnPosition, _projectileSpawnOffset,
           _projectileAmount, _limitFinalProjectileAmount, _finalProjectileAmount, _spacingBetweenProjectiles,
           _additionalDistanceFromCaster, _angleBetweenProjectiles, _validPositionParameters,
           _checkArrivalLayers, _arrivalLayers, _arrivalLayerRadius,
           _reduceOffsetUntilSuitablePositionIsFound, _maxOffsetReduction, _height,
           _overrideSpawnReferentialHeight, _spawnReferentialHeight, _spawnRotation, _useCasterDirection,
           _minAngleOffset, _maxAngleOffset, _projectileSpawnTransform, _differentTargetForEachProjectile,
           _speed, _rampUpSpeed, _rampUpSpeedDuration, _useAttackSpeed, _lifeTime, _destroyOnFighterCollision,
           _destroyOnWallCollision, _minRange, _maxRange, _lineOfSightType, _maxTargetAmount,
           _setOriginParameter, _originParameterType)

  // Who fires, and from which object.
  struct Shooter {
    Ref<engine::SceneObject> Instantiator;
    Ref<FighterEntity> Caster, Target;  // there may be no target
    OriginPtr Origin;
    std::shared_ptr<game::HitAmountByFighter> HitAmountByFighter{};  // for all; else each has its own
    bool SeesUntargetable = false;                                   // among its potential targets
    bool AimsAtNearest = false;                                      // whoever its target is, as statuses do
  };
  PoolCheckouts<ProjectileBehaviour> Fire(const Shooter& shooter, float angleOffset) const;
  float RandomAngleOffset() const;

  Ref<engine::SceneObject> Projectile() const { return _projectileAsset.Load(); }  // its template

 private:
  engine::AssetRef<engine::SceneObject> _projectileAsset;
  ProjectileSpawnPositionType _projectileSpawnPosition = ProjectileSpawnPositionType::InFrontOfCaster;
  Vec2 _projectileSpawnOffset;
  SelectableScalingInt _projectileAmount;
  bool _limitFinalProjectileAmount = false;  // keeps some of the pattern, by chance
  SelectableScalingInt _finalProjectileAmount;
  float _spacingBetweenProjectiles = 0;     // in a line
  float _additionalDistanceFromCaster = 0;  // of a line across the way to the target
  float _angleBetweenProjectiles = 0;       // in a cone
  AroundTargetValidPositionParameters _validPositionParameters;
  bool _checkArrivalLayers = false;
  ArrivalLayers _arrivalLayers = ArrivalLayers::FloorNoHolesNoWall;
  float _arrivalLayerRadius = 0.5f;
  bool _reduceOffsetUntilSuitablePositionIsFound = false;
  Vec2 _maxOffsetReduction{0.1f, 0.1f};
  GraphicsHeight _height = GraphicsHeight::Feet;
  bool _overrideSpawnReferentialHeight = false;
  GraphicsHeight _spawnReferentialHeight = GraphicsHeight::Feet;
  ProjectileSpawnRotation _spawnRotation = ProjectileSpawnRotation::AwayFromCaster;
  bool _useCasterDirection = false;
  float _minAngleOffset = 0, _maxAngleOffset = 0;
  Ref<engine::SceneObject> _projectileSpawnTransform;
  bool _differentTargetForEachProjectile = false;
  float _speed = 3;
  bool _rampUpSpeed = false;
  float _rampUpSpeedDuration = 0;
  bool _useAttackSpeed = false;
  SelectableScalingFloat _lifeTime;
  bool _destroyOnFighterCollision = false, _destroyOnWallCollision = true;
  float _minRange = 0, _maxRange = 0;  // of new targets
  LineOfSightType _lineOfSightType = LineOfSightType::None;
  int _maxTargetAmount = 0;  // 0 is no limit
  bool _setOriginParameter = false;
  OriginParameterType _originParameterType = OriginParameterType::ProjectileInitialPosition;

  using Fighters = TargetSelectionUtils::Fighters;
  Vec2 SpawnAnchor(const Ref<FighterEntity>& fighter) const;
  Vec2 WayToTarget(const Shooter& shooter) const;
  Fighters PotentialTargets(const Shooter& shooter) const;
  Fighters NewTargets(const Shooter& shooter) const;

  using Setups = std::vector<ProjectileSetup>;
  Setups Pattern(const Shooter& shooter, float angleOffset, const Fighters& potentialTargets) const;
  template <class AngleOf>
  Setups Fan(const Shooter& shooter, const Fighters& potentialTargets, Vec2 position,
             const AngleOf& angleOf) const;
  Setups Ring(const Shooter& shooter, const Fighters& potentialTargets, Vec2 middle, float start) const;
  Setups Line(const Shooter& shooter, const Fighters& potentialTargets, Vec2 middle, Vec2 along,
              float angle) const;
  Setups FromTargetToOthers(const Shooter& shooter, float angleOffset) const;
  bool CanBeSpawned(ProjectileSetup& setup) const;
  ProjectileBehaviour& Checkout(const Shooter& shooter, const ProjectileSetup& setup,
                                const Ref<FighterEntity>& target) const;
  void Prepare(engine::SceneObject& object, const Shooter& shooter, const ProjectileSetup& setup,
               const Ref<FighterEntity>& target) const;
  float Rotation(const Shooter& shooter, const ProjectileSetup& setup) const;
};

// How often an effect fires its volley, and what it does with what flies.
struct ProjectileWaves {
  AUTHORED(engine::None, _sharedAlreadyHitFighters, _spawnWaves, _wavesAmount, _timeBetweenWaves,
           _angleOffsetBetweenWaves, _changeAngleOffsetBetweenWaves, _waitForAllProjectilesDestruction)

  bool _sharedAlreadyHitFighters = false;  // one projectile's hit counts for all
  bool _spawnWaves = false;                // else it is fired once
  int _wavesAmount = 0;
  float _timeBetweenWaves = 0, _angleOffsetBetweenWaves = 0;
  bool _changeAngleOffsetBetweenWaves = false;     // by chance
  bool _waitForAllProjectilesDestruction = false;  // before the next effect; nothing waits for a status
};

// An effect that fires one, once or in waves. All these fields stand among the effect's own.
template <class Effect>
class ProjectileFiringEffect : public Effect, public DescribedByPrefabs {
 public:
  template <class Visitor>
  void Fields(Visitor& visit) {
    Effect::Fields(visit);
    _volley.Fields(visit);
    _waves.Fields(visit);
  }
  std::vector<Ref<engine::SceneObject>> DescriptionTokenPrefabs() const override {
    return {_volley.Projectile()};
  }

 protected:
  // Calls `fire` for each wave, as long as the caster lives.
  Routine FireWaves(Ref<FighterEntity> caster, std::function<void(float angleOffset)> fire);

  ProjectileVolley _volley;
  ProjectileWaves _waves;
};

}  // namespace game
