#include "game/combat/projectiles/projectile_volley.h"

#include <algorithm>
#include <cmath>

#include "engine/errors.h"
#include "game/combat/skills/skill_context.h"
#include "game/combat/skills/skill_core.h"
#include "game/combat/statuses/status_behaviour.h"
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

std::vector<ProjectileSetup> ProjectileVolley::Pattern(const Shooter& shooter, float angleOffset,
                                                       const Fighters& potentialTargets) const {
  using enum ProjectileSpawnPositionType;
  const auto& [instantiator, caster, target, origin, hits, seesUntargetable, isStatus] = shooter;
  Vec2 casterAnchor = SpawnAnchor(caster), targetAnchor = SpawnAnchor(target);
  float facing = AngleFromDown(caster->Facing());
  int amount = _projectileAmount.Scaled(*origin);

  std::vector<ProjectileSetup> setups;
  auto add = [&](Vec2 position, float angle, const Ref<FighterEntity>& aimedAt) -> ProjectileSetup& {
    return setups.emplace_back(position, angle, aimedAt, _projectileSpawnOffset);
  };
  auto addEach = [&](Vec2 position, const auto& angleOf) {
    for (int i = 0; i < amount; ++i) {
      bool isShared = !_differentTargetForEachProjectile;
      add(position, angleOf(i), isShared ? target : potentialTargets[i % potentialTargets.size()]);
    }
  };
  auto ring = [&](float start) {  // in whole degrees, so that it may stay open
    return [=](int i) { return start + static_cast<float>(360 / amount * i) + angleOffset; };
  };
  auto centered = [&](float step, int i) { return step * (static_cast<float>(i) - (amount - 1) / 2.f); };
  auto spreadOut = [&](Vec2 line) {
    for (int i = 0; i < amount; ++i)
      setups[i].Position += line.Normalized() * centered(_spacingBetweenProjectiles, i);
  };

  switch (_projectileSpawnPosition) {
    case InFrontOfCaster:
      add(casterAnchor, facing + angleOffset, target);
      return setups;
    case EvenlySpreadAroundCaster:
      addEach(casterAnchor, ring(_useCasterDirection ? facing : 0));
      return setups;
    case EvenlySpreadAroundTarget:
      if (target) addEach(targetAnchor, ring(0));
      return setups;
    case OnCaster:
      add(casterAnchor, 0, target);
      return setups;
    case ConeInFrontOfCaster:
      addEach(casterAnchor,
              [&](int i) { return facing + centered(_angleBetweenProjectiles, i) + angleOffset; });
      return setups;
    case LineInFrontOfCaster:
      addEach(casterAnchor, [&](int) { return facing + angleOffset; });
      spreadOut(MiscMath::VectorFromAngleWithDown(facing + angleOffset).Rotated(90));
      return setups;
    case OnInstantiator:
      for (int i = 0; i < amount; ++i)
        add(instantiator->Position(), AngleFromDown(-instantiator->Up()) + RandomAngleOffset(), target);
      return setups;
    case RandomAroundTarget:
      if (target)
        if (auto position = TargetSelectionUtils::TryGetValidPositionAroundTarget(
                casterAnchor, caster->Facing(), targetAnchor, _validPositionParameters))
          add(*position, angleOffset, target);
      return setups;
    case OnTarget:
      add(targetAnchor, 0, target);
      return setups;
    case LinePerpendicularToTarget:
      if (!target) return setups;
      addEach(targetAnchor + WayToTarget(shooter).Normalized() * _additionalDistanceFromCaster,
              [&](int) { return angleOffset; });
      spreadOut(WayToTarget(shooter).Rotated(90));
      return setups;
    case TowardsTarget:
      if (isStatus) {
        if (const auto& nearest = potentialTargets.front())
          add(casterAnchor, AngleFromDown(SpawnAnchor(nearest) - casterAnchor) + angleOffset, target);
        return setups;
      }
      add(casterAnchor, (target ? AngleFromDown(targetAnchor - casterAnchor) : facing) + angleOffset, target);
      return setups;
    case OnTransform:
      add(_projectileSpawnTransform->Position(), _projectileSpawnTransform->Rotation(), target);
      return setups;
    case OnTargetTowardsNewTargetsExceptOrginalTarget:
      if (isStatus) break;
      for (const auto& newTarget : target ? NewTargets(shooter) : Fighters())
        add(targetAnchor, AngleFromDown(SpawnAnchor(newTarget) - targetAnchor) + angleOffset, newTarget);
      return setups;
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
