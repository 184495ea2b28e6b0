#include "game/combat/effects/instantiate_aoe_effects.h"

#include "engine/errors.h"
#include "engine/random.h"
#include "engine/template.h"
#include "game/core/misc_math.h"
#include "game/fighters/fight/fight_floor.h"
#include "game/fighters/fighter_entity.h"

namespace game {

using namespace engine;
using MiscMath::AngleFromDown;

REGISTER_TYPE(InstantiateAoeCombatEffect);
REGISTER_TYPE(InstantiateAoeStatusEffect);
REGISTER_TYPE(InstantiateRandomAoeStatusEffect);

namespace {
// On the target itself when there is no room, or nobody left to look from.
Vec2 PlaceAround(const FighterEntity& target, const Ref<FighterEntity>& caster, GraphicsHeight height,
                 const AroundTargetValidPositionParameters& parameters) {
  Vec2 middle = target.GraphicsCenter(height);
  if (!caster) return middle;
  return TargetSelectionUtils::TryGetValidPositionAroundTarget(caster->GraphicsCenter(height),
                                                               caster->Facing(), middle, parameters)
      .value_or(middle);
}
}  // namespace

Routine InstantiateAoeCombatEffect::ApplyEffect(Ref<FighterEntity> caster, Ref<FighterEntity> target,
                                                OriginPtr origin, Done onEffectEnd) {
  PoolCheckouts<AreaOfEffectsBehaviour> areas;
  if (caster && (target || !NeedsTarget()))
    for (const auto& [position, rotation] : Placements(caster, target)) {
      if (IsTestedForArrival() &&
          !TargetSelectionUtils::CheckIfOnCorrectLayer(position, _arrivalLayers, _arrivalLayerRadius))
        continue;
      AoeSpawn spawn{caster, target, origin, position, rotation};
      spawn.TransformToFollow = TransformToFollow(caster, target);
      if (const auto& carrier = Carrier(caster, target); _spawnInWeaponContainer && carrier)
        spawn.Parent = &carrier->Owner();
      areas.push_back(spawn.Checkout(_aoeAsset));
    }
  if (_waitForAoesDestruction) co_await AllReturned(areas, origin->AnalyticsName());
  if (onEffectEnd) onEffectEnd();
}

void InstantiateAoeCombatEffect::AddArea(const FighterEntity* caster, std::vector<Shape>& shapes) const {
  Vec2 anchor = caster ? caster->LocalGraphicsCenter(_height) : Vec2();
  Area().Get<Collider>().AddShapes({.origin = anchor + _aoeOffset}, shapes);
}

bool InstantiateAoeCombatEffect::NeedsTarget() const {
  return _spawnType == AoeSpawnType::EvenlySpreadAroundTarget ||
         _spawnType == AoeSpawnType::RandomAroundTarget ||
         _spawnType == AoeSpawnType::LinePerpendicularToTarget;
}

bool InstantiateAoeCombatEffect::IsTestedForArrival() const {
  return _checkArrivalLayers && _spawnType != AoeSpawnType::RandomAroundTarget &&
         _spawnType != AoeSpawnType::AbsolutePosition && _spawnType != AoeSpawnType::DefaultRewardPosition;
}

std::vector<InstantiateAoeCombatEffect::Placement> InstantiateAoeCombatEffect::Placements(
    const Ref<FighterEntity>& caster, const Ref<FighterEntity>& target) const {
  using enum AoeSpawnType;
  Vec2 casterAnchor = caster->GraphicsCenter(_height), facing = caster->Facing();
  Vec2 targetAnchor = target ? target->GraphicsCenter(_targetHeight) : casterAnchor + facing;
  Vec2 aim = target && target != caster ? targetAnchor - casterAnchor : facing;
  if (aim == Vec2()) aim = facing;

  std::optional<float> fighterRotation, noRotation;
  if (_spawnWithFighterRotation) fighterRotation = AngleFromDown(aim);
  auto rotatedBy = [this](float angle, std::optional<float> otherwise) {
    return _rotateAoeBasedOnAngle ? angle + _angleOffset : otherwise;
  };

  std::vector<Placement> placements;
  auto addLine = [&](Vec2 start, Vec2 direction, float first) {
    for (int i = 0; i < _amountOfAoe; ++i)
      placements.push_back({start + direction * (_distanceBetweenAoes * (first + static_cast<float>(i))) +
                                _aoeOffset.Rotated(AngleFromDown(direction)),
                            rotatedBy(AngleFromDown(direction), 0)});
  };
  auto amount = static_cast<float>(_amountOfAoe);

  switch (_spawnType) {
    case EvenlySpreadAroundTarget:
      for (int i = 0; i < _amountOfAoe; ++i) {
        float angle = 360 / amount * static_cast<float>(i);
        placements.push_back({targetAnchor + _aoeOffset.Rotated(angle), rotatedBy(angle, noRotation)});
      }
      return placements;
    case OnCaster:
      return {{casterAnchor + (_offsetRelativeToCasterDirection ? _aoeOffset * facing : _aoeOffset),
               fighterRotation}};
    case OnTarget:
      return {{target ? targetAnchor + _aoeOffset : casterAnchor + facing * 2, fighterRotation}};
    case OnInstantiator:
      return {{Owner().Position() + _aoeOffset}};
    case TowardsTarget:
      return {
          {casterAnchor + MiscMath::PositionWithRelativeOffset(casterAnchor, casterAnchor + aim, _aoeOffset),
           fighterRotation}};
    case RandomAroundTarget:
      if (auto position = TargetSelectionUtils::TryGetValidPositionAroundTarget(
              caster->Owner().Position(), facing, target->Owner().Position(), _validPositionParameters))
        placements.push_back({*position + _aoeOffset});
      return placements;
    case EvenlySpreadAroundCaster:
      for (int i = 0; i < _amountOfAoe; ++i) {
        float angle = AngleFromDown(aim) + 360 / amount * static_cast<float>(i);
        placements.push_back({casterAnchor + _aoeOffset.Rotated(angle), rotatedBy(AngleFromDown(aim), 0)});
      }
      return placements;
    case LineTowardsTarget:
      addLine(casterAnchor, aim.Normalized(), 0);
      return placements;
    case LinePerpendicularToTarget:  // all on one side
      addLine(targetAnchor, aim.Normalized().Rotated(90), amount / 2);
      return placements;
    case AbsolutePosition:
      return {{_spawnPosition, rotatedBy(AngleFromDown(aim), 0)}};
    case DefaultRewardPosition:
      return {{RewardPosition(*caster), rotatedBy(AngleFromDown(aim), 0)}};
  }
  throw OperationInvalid("Spawn type not supported");
}

Vec2 InstantiateAoeCombatEffect::RewardPosition(const FighterEntity& caster) const {
  return FightFloor::RewardPlace().value_or(caster.Owner().Position());
}

Ref<SceneObject> InstantiateAoeCombatEffect::TransformToFollow(const Ref<FighterEntity>& caster,
                                                               const Ref<FighterEntity>& target) const {
  if (!_spawnInTargetGraphics) return {};
  switch (_spawnInTargetType) {
    case TargetType::Target:
      return target ? &target->GraphicsCenterTransform(_targetHeight) : nullptr;
    case TargetType::Caster:
      return &caster->GraphicsCenterTransform(_height);
    case TargetType::Closest:
      break;
  }
  throw ArgumentOutOfRange("_spawnInTargetType", _spawnInTargetType);
}

const Ref<FighterEntity>& InstantiateAoeCombatEffect::Carrier(const Ref<FighterEntity>& caster,
                                                              const Ref<FighterEntity>& target) const {
  bool isAtTarget = _spawnType == AoeSpawnType::OnTarget || _spawnType == AoeSpawnType::RandomAroundTarget ||
                    _spawnType == AoeSpawnType::EvenlySpreadAroundTarget;
  return isAtTarget ? target : caster;
}

std::vector<Ref<SceneObject>> InstantiateAoeCombatEffect::DescriptionTokenPrefabs() const {
  return {_aoeAsset.Load()};
}

void InstantiateAoeStatusEffect::ApplyEffect(Ref<FighterEntity> target, const StatusContextPtr& status,
                                             const OriginPtr& origin) {
  if (!target) return;
  AoeSpawn spawn{status->Caster(), target, origin, FindPlace(status->Caster(), *target)};
  if (_spawnInTargetGraphics) spawn.TransformToFollow = &target->GraphicsCenterTransform(_height);
  spawn.Checkout(_aoeAsset);
}

Vec2 InstantiateAoeStatusEffect::FindPlace(const Ref<FighterEntity>& caster,
                                           const FighterEntity& target) const {
  switch (_aoeSpawnType) {
    case AoeSpawnType::OnStatusTarget:
      return target.GraphicsCenter(_height);
    case AoeSpawnType::OnStatusCaster:
      return (caster ? *caster : target).GraphicsCenter(_height);
    case AoeSpawnType::AroundTarget:
      return PlaceAround(target, caster, _height, _positionParameters);
  }
  throw ArgumentOutOfRange("_aoeSpawnType", _aoeSpawnType);
}

std::vector<Ref<SceneObject>> InstantiateAoeStatusEffect::DescriptionTokenPrefabs() const {
  return {_aoeAsset.Load()};
}

void InstantiateRandomAoeStatusEffect::ApplyEffect(Ref<FighterEntity> target, const StatusContextPtr& status,
                                                   const OriginPtr& origin) {
  if (!target) return;
  if (_aoeAssets.empty()) throw OperationInvalid("At least one AoE asset reference is required.");
  _lastAoeIndex = PickAoe();
  auto caster = status->Caster();
  AoeSpawn spawn{caster, target, origin, PlaceAround(*target, caster, _height, _positionParameters)};
  if (_spawnInTargetGraphics) spawn.TransformToFollow = &target->GraphicsCenterTransform(_height);
  spawn.Checkout(_aoeAssets[_lastAoeIndex]);
}

int InstantiateRandomAoeStatusEffect::PickAoe() const {
  int count = static_cast<int>(_aoeAssets.size());
  bool leavesOneOut = _doNotPickSameTwiceInARow && count > 1 && _lastAoeIndex >= 0;
  if (!leavesOneOut) return Random::Range(0, count);
  int picked = Random::Range(0, count - 1);
  return picked < _lastAoeIndex ? picked : picked + 1;
}

void InstantiateRandomAoeStatusEffect::ResetEffect() {
  _lastAoeIndex = -1;
  StatusEffect::ResetEffect();
}

std::vector<Ref<SceneObject>> InstantiateRandomAoeStatusEffect::DescriptionTokenPrefabs() const {
  std::vector<Ref<SceneObject>> templates;
  for (const auto& area : _aoeAssets) templates.push_back(area.Load());
  return templates;
}

}  // namespace game
