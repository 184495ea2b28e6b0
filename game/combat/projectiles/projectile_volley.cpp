#include "game/combat/projectiles/projectile_volley.h"

#include <algorithm>
#include <cmath>

#include "engine/errors.h"
#include "game/combat/skills/skill_context.h"
#include "game/combat/skills/skill_core.h"
#include "game/combat/statuses/status_effect.h"
#include "game/core/chance/random_picks.h"
#include "game/core/managers.h"
#include "game/core/misc_math.h"
#include "game/core/pools/pooled_entities_manager.h"
#include "game/fighters/fighter_entity.h"

namespace game {

using namespace engine;
using MiscMath::AngleFromDown;

namespace {
constexpr float OffsetReductionStep = 0.25f;
}  // namespace

ProjectileSetup::ProjectileSetup(Vec2 position, float angle, Ref<FighterEntity> target, Vec2 offset)
    : PositionWithoutOffset(position), Angle(angle), Target(target) {
  ReduceOffset(offset);
}

void ProjectileSetup::ReduceOffset(Vec2 reduced) {
  PositionOffset = reduced;
  Position = PositionWithoutOffset + reduced.Rotated(Angle);
}

float ProjectileVolley::RandomAngleOffset() const { return RandomRange(_minAngleOffset, _maxAngleOffset); }

PoolCheckouts<ProjectileBehaviour> ProjectileVolley::Fire(const Shooter& shooter, float angleOffset) const {
  if (!shooter.Caster) return {};
  auto potentialTargets = PotentialTargets(shooter);
  auto setups = Pattern(shooter, angleOffset, potentialTargets);
  std::erase_if(setups, [this](ProjectileSetup& setup) { return !CanBeSpawned(setup); });
  if (_limitFinalProjectileAmount)
    setups = MultipleRandomElements(setups, _finalProjectileAmount.Scaled(*shooter.Origin));

  PoolCheckouts<ProjectileBehaviour> projectiles;
  for (size_t i = 0; i < setups.size(); ++i) {
    bool hasOwnTarget =
        _projectileSpawnPosition == ProjectileSpawnPositionType::OnTargetTowardsNewTargetsExceptOrginalTarget;
    auto target = hasOwnTarget                        ? setups[i].Target
                  : _differentTargetForEachProjectile ? potentialTargets[i % potentialTargets.size()]
                                                      : shooter.Target;
    projectiles.push_back(Checkout(shooter, setups[i], target));
  }
  return projectiles;
}

Vec2 ProjectileVolley::SpawnAnchor(const Ref<FighterEntity>& fighter) const {
  return fighter
             ? fighter->GraphicsCenter(_overrideSpawnReferentialHeight ? _spawnReferentialHeight : _height)
             : Vec2();
}

Vec2 ProjectileVolley::WayToTarget(const Shooter& shooter) const {
  return shooter.Target->GraphicsCenter(_height) - shooter.Caster->GraphicsCenter(_height);
}

// As far as the skill reaches that all this began with. Never empty, but it may hold nobody.
ProjectileVolley::Fighters ProjectileVolley::PotentialTargets(const Shooter& shooter) const {
  float minDistance = -1, maxDistance = 10;
  auto context = shooter.Origin->OriginalApplierContext();
  if (auto applier = context ? context->Applier() : nullptr)
    if (auto* skill = dynamic_cast<SkillCore*>(applier.Get())) {
      minDistance = skill->MinDistanceToTarget;
      maxDistance = skill->MaxDistanceToTarget;
    }
  auto targets = TargetSelectionUtils::GetPotentialTargets(
      SpawnAnchor(shooter.Caster), TargetSelectionUtils::OppositeTeams(shooter.Caster->Team), minDistance,
      maxDistance, {}, shooter.SeesUntargetable);
  if (targets.empty()) targets.push_back(shooter.Target);
  return targets;
}

ProjectileVolley::Fighters ProjectileVolley::NewTargets(const Shooter& shooter) const {
  Vec2 base = SpawnAnchor(shooter.Target);
  auto targets = TargetSelectionUtils::GetPotentialTargets(
      base, TargetSelectionUtils::OppositeTeams(shooter.Caster->Team), _minRange, _maxRange);
  std::erase_if(targets, [&](const Ref<FighterEntity>& target) {
    return target == shooter.Target ||
           !TargetSelectionUtils::HasLineOfSight(base, target->Torso(), _lineOfSightType);
  });
  if (_maxTargetAmount > 0 && static_cast<int>(targets.size()) > _maxTargetAmount)
    targets.resize(_maxTargetAmount);
  return targets;
}

// So many at one place, each with an angle of its own and, if wanted, a target of its own.
template <class AngleOf>
ProjectileVolley::Setups ProjectileVolley::Fan(const Shooter& shooter, const Fighters& potentialTargets,
                                               Vec2 position, const AngleOf& angleOf) const {
  Setups setups;
  int amount = _projectileAmount.Scaled(*shooter.Origin);
  for (int i = 0; i < amount; ++i) {
    const auto& target =
        _differentTargetForEachProjectile ? potentialTargets[i % potentialTargets.size()] : shooter.Target;
    setups.emplace_back(position, angleOf(i, amount), target, _projectileSpawnOffset);
  }
  return setups;
}

namespace {
// How far the i-th stands from the middle of all.
float FromMiddle(int i, int amount) { return static_cast<float>(i) - static_cast<float>(amount - 1) / 2; }
}  // namespace

// In whole degrees, so that it may stay open.
ProjectileVolley::Setups ProjectileVolley::Ring(const Shooter& shooter, const Fighters& potentialTargets,
                                                Vec2 middle, float start) const {
  return Fan(shooter, potentialTargets, middle,
             [=](int i, int amount) { return start + static_cast<float>(360 / amount * i); });
}

ProjectileVolley::Setups ProjectileVolley::Line(const Shooter& shooter, const Fighters& potentialTargets,
                                                Vec2 middle, Vec2 along, float angle) const {
  auto setups = Fan(shooter, potentialTargets, middle, [=](int, int) { return angle; });
  int amount = static_cast<int>(setups.size());
  for (int i = 0; i < amount; ++i)
    setups[i].Position += along.Normalized() * (_spacingBetweenProjectiles * FromMiddle(i, amount));
  return setups;
}

// At each enemy near the target; the target itself has had enough.
ProjectileVolley::Setups ProjectileVolley::FromTargetToOthers(const Shooter& shooter,
                                                              float angleOffset) const {
  Setups setups;
  if (!shooter.Target) return setups;
  Vec2 start = SpawnAnchor(shooter.Target);
  for (const auto& other : NewTargets(shooter))
    setups.emplace_back(start, AngleFromDown(SpawnAnchor(other) - start) + angleOffset, other,
                        _projectileSpawnOffset);
  return setups;
}

ProjectileVolley::Setups ProjectileVolley::Pattern(const Shooter& shooter, float angleOffset,
                                                   const Fighters& potentialTargets) const {
  using enum ProjectileSpawnPositionType;
  const auto& caster = shooter.Caster;
  const auto& target = shooter.Target;
  Vec2 casterAnchor = SpawnAnchor(caster), targetAnchor = SpawnAnchor(target);
  float facing = AngleFromDown(caster->Facing());
  auto one = [&](Vec2 position, float angle) {
    return std::vector{ProjectileSetup(position, angle, target, _projectileSpawnOffset)};
  };

  bool needsTarget = _projectileSpawnPosition == EvenlySpreadAroundTarget ||
                     _projectileSpawnPosition == RandomAroundTarget ||
                     _projectileSpawnPosition == LinePerpendicularToTarget;
  if (needsTarget && !target) return {};
  switch (_projectileSpawnPosition) {
    case InFrontOfCaster:
      return one(casterAnchor, facing + angleOffset);
    case OnCaster:
      return one(casterAnchor, 0);
    case OnTarget:
      return one(targetAnchor, 0);
    case OnTransform:
      return one(_projectileSpawnTransform->Position(), _projectileSpawnTransform->Rotation());
    case OnInstantiator: {
      const auto& instantiator = *shooter.Instantiator;
      return Fan(shooter, {target}, instantiator.Position(),
                 [&](int, int) { return AngleFromDown(-instantiator.Up()) + RandomAngleOffset(); });
    }
    case RandomAroundTarget: {
      auto position = TargetSelectionUtils::TryGetValidPositionAroundTarget(
          casterAnchor, caster->Facing(), targetAnchor, _validPositionParameters);
      return position ? one(*position, angleOffset) : Setups();
    }
    case TowardsTarget: {
      const auto& aimedAt = shooter.AimsAtNearest ? potentialTargets.front() : target;
      if (shooter.AimsAtNearest && !aimedAt) return {};
      float angle = aimedAt ? AngleFromDown(SpawnAnchor(aimedAt) - casterAnchor) : facing;
      return one(casterAnchor, angle + angleOffset);
    }

    case EvenlySpreadAroundCaster:
      return Ring(shooter, potentialTargets, casterAnchor, (_useCasterDirection ? facing : 0) + angleOffset);
    case EvenlySpreadAroundTarget:
      return Ring(shooter, potentialTargets, targetAnchor, angleOffset);
    case ConeInFrontOfCaster:
      return Fan(shooter, potentialTargets, casterAnchor, [&](int i, int amount) {
        return facing + _angleBetweenProjectiles * FromMiddle(i, amount) + angleOffset;
      });

    case LineInFrontOfCaster: {
      float angle = facing + angleOffset;
      return Line(shooter, potentialTargets, casterAnchor,
                  MiscMath::VectorFromAngleWithDown(angle).Rotated(90), angle);
    }
    case LinePerpendicularToTarget: {
      Vec2 way = WayToTarget(shooter);
      return Line(shooter, potentialTargets, targetAnchor + way.Normalized() * _additionalDistanceFromCaster,
                  way.Rotated(90), angleOffset);
    }

    case OnTargetTowardsNewTargetsExceptOrginalTarget:
      if (shooter.AimsAtNearest) break;  // statuses know no other targets
      return FromTargetToOthers(shooter, angleOffset);
  }
  throw ArgumentOutOfRange("_projectileSpawnPosition", _projectileSpawnPosition);
}

// May pull it back to where it can be.
bool ProjectileVolley::CanBeSpawned(ProjectileSetup& setup) const {
  auto isAllowed = [this](const ProjectileSetup& tried) {
    return TargetSelectionUtils::CheckIfOnCorrectLayer(tried.Position, _arrivalLayers, _arrivalLayerRadius);
  };
  if (!_checkArrivalLayers || isAllowed(setup)) return true;
  if (!_reduceOffsetUntilSuitablePositionIsFound) return false;
  for (ProjectileSetup tried = setup;;) {
    Vec2 reduced = tried.PositionOffset - Vec2{OffsetReductionStep, OffsetReductionStep};
    bool isReducible = reduced.x > _maxOffsetReduction.x || reduced.y > _maxOffsetReduction.y;
    reduced = Max(reduced, {});
    if (!isReducible || reduced == tried.PositionOffset) return false;
    tried.ReduceOffset(reduced);
    if (!isAllowed(tried)) continue;
    setup = tried;
    return true;
  }
}

ProjectileBehaviour& ProjectileVolley::Checkout(const Shooter& shooter, const ProjectileSetup& setup,
                                                const Ref<FighterEntity>& target) const {
  auto& object = Managers::PooledEntities->CheckoutProjectile(
      _projectileAsset, [&](SceneObject& projectile) { Prepare(projectile, shooter, setup, target); });
  return object.Get<ProjectileBehaviour>();
}

void ProjectileVolley::Prepare(SceneObject& object, const Shooter& shooter, const ProjectileSetup& setup,
                               const Ref<FighterEntity>& target) const {
  auto* projectile = object.Find<ProjectileBehaviour>();
  if (!projectile) throw OperationInvalid(fmt::format("'{}' is no projectile", object.Name));
  object.SetPosition(setup.Position);

  float attackSpeed = _useAttackSpeed ? shooter.Origin->AttackSpeedFactor() : 1;
  if (auto* animator = _useAttackSpeed ? object.FindInChildren<Animator>() : nullptr)
    animator->SetFloat("AttackSpeed", attackSpeed);
  if (_setOriginParameter) {
    if (_originParameterType != OriginParameterType::ProjectileInitialPosition)
      throw ArgumentOutOfRange("_originParameterType", _originParameterType);
    shooter.Origin->GenericParameterVector = setup.Position;
  }

  bool isAroundTarget = _projectileSpawnPosition == ProjectileSpawnPositionType::EvenlySpreadAroundTarget;
  ProjectileFlight flight;
  flight.Caster = shooter.Caster;
  flight.Target = target;
  flight.SpawnReferential = SpawnAnchor(isAroundTarget ? target : shooter.Caster);
  flight.Origin = shooter.Origin;
  flight.Height = _height;
  flight.Lifetime = _lifeTime.Scaled(*shooter.Origin) / attackSpeed;
  flight.Speed = _speed * attackSpeed;
  flight.SpeedRampUpDuration = _rampUpSpeed ? _rampUpSpeedDuration : 0;
  flight.DestroyOnFighterCollision = _destroyOnFighterCollision;
  flight.DestroyOnWallCollision = _destroyOnWallCollision;
  flight.HitAmountByFighter = shooter.HitAmountByFighter;
  projectile->Initialize(flight);

  object.SetRotation(Rotation(shooter, setup));
  if (!std::dynamic_pointer_cast<SkillContext>(shooter.Origin->OriginalApplierContext())) return;
  float size = shooter.Origin->SnapshotOrDefaults()[AttributeType::WeaponSize] / 100;
  Vec2 scale = object.LocalScale();  // a mirrored template stays mirrored
  object.SetLocalScale({std::copysign(size, scale.x), std::copysign(size, scale.y)});
}

float ProjectileVolley::Rotation(const Shooter& shooter, const ProjectileSetup& setup) const {
  auto aimAt = [this](Vec2 direction) { return AngleFromDown(direction) + RandomAngleOffset(); };
  switch (_spawnRotation) {
    case ProjectileSpawnRotation::None:
      return 0;
    case ProjectileSpawnRotation::TowardsTarget:
      return aimAt(setup.Target ? setup.Target->GraphicsCenter(_height) - setup.Position
                                : shooter.Caster->Facing());
    case ProjectileSpawnRotation::AwayFromCaster:
      return setup.Angle;
    case ProjectileSpawnRotation::AwayFromTarget:
      return setup.Target ? AngleFromDown(setup.Position - setup.Target->GraphicsCenter(_height)) : 0;
    case ProjectileSpawnRotation::InstantiatorRotation:
      return shooter.Instantiator->Rotation() + RandomAngleOffset();
    case ProjectileSpawnRotation::TowardsCaster:
      return aimAt(shooter.Caster->GraphicsCenter(_height) - setup.Position);
    case ProjectileSpawnRotation::ReverseInstantiatorRotation:
      return RandomAngleOffset() - shooter.Instantiator->Rotation();
    case ProjectileSpawnRotation::ReverseCasterRotation:
      return aimAt(-shooter.Caster->Facing());
    case ProjectileSpawnRotation::CasterRotation:
      return aimAt(shooter.Caster->Facing());
  }
  throw ArgumentOutOfRange("_spawnRotation", _spawnRotation);
}

template <class Effect>
Routine ProjectileFiringEffect<Effect>::FireWaves(Ref<FighterEntity> caster,
                                                  std::function<void(float)> fire) {
  float angleOffset = _volley.RandomAngleOffset();
  if (!_waves._spawnWaves) fire(angleOffset);
  for (int wave = 0; _waves._spawnWaves && wave < _waves._wavesAmount && Lives(caster); ++wave) {
    fire(angleOffset + _waves._angleOffsetBetweenWaves * static_cast<float>(wave));
    if (_waves._changeAngleOffsetBetweenWaves) angleOffset = _volley.RandomAngleOffset();
    co_await Seconds(_waves._timeBetweenWaves);
  }
}
template class ProjectileFiringEffect<CombatEffect>;
template class ProjectileFiringEffect<StatusEffect>;

}  // namespace game
