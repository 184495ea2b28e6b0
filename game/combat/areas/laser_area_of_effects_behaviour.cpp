#include "game/combat/areas/laser_area_of_effects_behaviour.h"

#include "engine/errors.h"
#include "engine/template.h"
#include "game/combat/areas/touched.h"
#include "game/combat/statuses/status_core.h"
#include "game/core/managers.h"
#include "game/core/misc_math.h"
#include "game/fighters/feedback/fx_manager.h"
#include "game/fighters/fighter_entity.h"

namespace game {

using namespace engine;

REGISTER_TYPE(LaserAreaOfEffectsBehaviour);

namespace {
constexpr float SecondsBetweenTargetChanges = 0.25f;
}  // namespace

void LaserAreaOfEffectsBehaviour::OnCreated() {
  AreaOfEffectsBehaviour::OnCreated();
  _fighterLayers = LayerMask::Of(_colliderLayerMask);
  _wallLayers = _differentLaserWidthForWalls ? LayerMask::Of(_wallColliderLayerMask) : _fighterLayers;
  _lineRenderer = Find<LineRenderer>();
  if (_lineRenderer) _initialLineWidthMultiplier = _lineRenderer->WidthMultiplier;
}

void LaserAreaOfEffectsBehaviour::OnPoolCheckout() {
  _hitEnemyOnce = _laserEndpointLocked = false;
  _applyOnHit = _applyOnHitImmediately;
  _targetToHit = {};
  _laserCurrentTarget = Position();
  _sinceTargetChange = _sinceParticles = 0;
  SetLaserWidth(_initialLineWidthMultiplier);
  if (_lineRenderer) _lineRenderer->SetEnabled(true);
  AreaOfEffectsBehaviour::OnPoolCheckout();
}

void LaserAreaOfEffectsBehaviour::OnPoolRelease() {
  AreaOfEffectsBehaviour::OnPoolRelease();
  if (!_lineRenderer) return;
  _lineRenderer->Points.clear();
  _lineRenderer->SetEnabled(false);
}

void LaserAreaOfEffectsBehaviour::SetLaserWidth(float width) {
  if (_lineRenderer) _lineRenderer->WidthMultiplier = width;
}

Routine LaserAreaOfEffectsBehaviour::Behaviour() {
  uint32_t version = PoolCheckoutVersion();
  for (double start = GameClock.now;; co_await NextFrame()) {
    Vec2 origin = Position() + _originAbsoluteOffset;
    if (!_laserEndpointLocked) UpdateAim(origin);
    Vec2 direction = (_laserCurrentTarget - origin).Normalized();
    Vec2 beamStart = origin + direction * _originOffset, end = _laserCurrentTarget;
    if (_laserDirection == LaserDirection::HitClosestEnemyOnce) {
      if (_targetToHit) end = _laserCurrentTarget = _targetToHit->Torso();
      HitTargetOnce();
    } else {
      end = HitFighters(beamStart, CutByWalls(beamStart, direction));
    }
    if (!IsCurrentCheckout(version)) co_return;  // a hit ended it
    Show(beamStart, end);

    switch (EndCondition()) {
      case AoeEndCondition::AnimationEnd:
        break;
      case AoeEndCondition::Duration:
        if (GameClock.now - start <= Lifetime()) break;
        DestroyAoe();
        co_return;
      default:
        throw ArgumentOutOfRange("_endCondition", EndCondition());
    }
  }
}

void LaserAreaOfEffectsBehaviour::UpdateAim(Vec2 origin) {
  switch (_laserDirection) {
    case LaserDirection::Forward:
      _laserCurrentTarget = origin - Owner().Up() * LaserLength;
      return;
    case LaserDirection::TowardsCaster:
      if (Caster()) _laserCurrentTarget = Caster()->Torso();
      return;
    case LaserDirection::TowardsTarget:
      if (Target()) _laserCurrentTarget = origin + (Target()->Torso() - origin).Normalized() * LaserLength;
      return;
    case LaserDirection::TowardsClosestEnemy:
      if (_sinceTargetChange > SecondsBetweenTargetChanges) {
        auto enemy = ClosestEnemy(origin);
        SetLaserWidth(enemy ? 1 : 0);
        _laserCurrentTarget = enemy ? origin + (enemy->Torso() - origin).Normalized() * LaserLength : origin;
        _sinceTargetChange = 0;
      }
      _sinceTargetChange += GameClock.delta;
      return;
    case LaserDirection::HitClosestEnemyOnce:
      if (_targetToHit) return;
      _targetToHit = ClosestEnemy(origin);
      SetLaserWidth(_targetToHit ? 1 : 0);
      _laserCurrentTarget = _targetToHit ? _targetToHit->Torso() : origin;
      return;
  }
  throw ArgumentOutOfRange("_laserDirection", _laserDirection);
}

Ref<FighterEntity> LaserAreaOfEffectsBehaviour::ClosestEnemy(Vec2 origin) const {
  if (!Caster()) return {};
  return TargetSelectionUtils::TryGetTarget(origin, Caster()->Team, 0, LaserLength,
                                            LineOfSightType::LineOfSight);
}

Vec2 LaserAreaOfEffectsBehaviour::CutByWalls(Vec2 start, Vec2 direction) {
  float width = _differentLaserWidthForWalls ? _wallWidth : _laserWidth;
  auto cutting = LayerMask::Of({"ProjectileWall", "ProjectileDestroyer"});
  Physics::Current().CastCircle(start, width / 2, direction, LaserLength, _wallLayers, &_hits);
  for (const auto& hit : _hits)
    if (cutting.Has(hit.Collider->Owner().Layer())) return hit.Point;
  return _laserCurrentTarget;
}

// A beam through frozen time hurts nobody.
bool LaserAreaOfEffectsBehaviour::HurtsNow() const { return _applyOnHit && GameClock.delta > 0; }

bool LaserAreaOfEffectsBehaviour::StopsAt(const Ref<FighterEntity>& fighter) const {
  return !_goThroughFighters &&
         TargetSelectionUtils::IsTargetValid(Caster(), fighter, _fightersStoppingLaser, Origin()->OriginId);
}

// Gives where the beam ends.
Vec2 LaserAreaOfEffectsBehaviour::HitFighters(Vec2 start, Vec2 end) {
  uint32_t version = PoolCheckoutVersion();
  Vec2 way = end - start;
  Physics::Current().CastCircle(start, _laserWidth / 2, way, way.Length(), _fighterLayers, &_hits);
  struct Crossed {
    Ref<FighterEntity> Fighter;
    Vec2 Point;
  };
  std::vector<Crossed> crossed;  // remembered first, since a hit may destroy what was found
  for (const auto& hit : _hits)
    if (auto fighter = Touched::Fighter(*hit.Collider)) crossed.push_back({fighter, hit.Point});
  for (const auto& [fighter, point] : crossed) {
    if (HurtsNow() && CanHit(fighter, {})) OnHit(fighter);
    if (!IsCurrentCheckout(version) || StopsAt(fighter)) return point;
  }
  return end;
}

void LaserAreaOfEffectsBehaviour::HitTargetOnce() {
  bool canHit = !_hitEnemyOnce && HurtsNow() && Lives(_targetToHit);
  if (!canHit || !CanHit(_targetToHit, {})) return;
  _hitEnemyOnce = true;
  OnHit(_targetToHit);
}

void LaserAreaOfEffectsBehaviour::Show(Vec2 start, Vec2 end) {
  if (_lineRenderer) {
    _lineRenderer->Points.resize(2);
    _lineRenderer->Points[0] = start;
    if (!_laserEndpointLocked) _lineRenderer->Points[1] = end;
  }
  _laserEndpointLocked |= _lockLaserEndpointAtStart;
  if (_laserEndObject) {
    _laserEndObject->SetPosition(end);
    _laserEndObject->SetRotation(MiscMath::AngleFromDown(end - start));
  }
  _sinceParticles += GameClock.delta;
  if (!_applyOnHit || _sinceParticles <= _durationBetweenTwoParticleSpawns) return;
  _sinceParticles = 0;
  if (!_laserEndParticleClips.empty())
    Managers::Fx->InstantiateStaticParticleInWorldSpace(_laserEndParticleClips, end, Owner().Rotation(), {});
}

void LaserAreaOfEffectsBehaviour::FindMistakes(const FunctionRef<const std::string&>& tell) const {
  AreaOfEffectsBehaviour::FindMistakes(tell);
  if (HitsAtEveryChance()) tell("hurts in every frame: fighters need a delay before they can be hit again");
}

}  // namespace game
