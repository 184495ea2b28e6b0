#pragma once

#include <optional>
#include <vector>

#include "game/combat/areas/aoe_spawn.h"
#include "game/combat/effects/combat_effect.h"
#include "game/combat/statuses/status_effect.h"
#include "game/core/texts/describable.h"

// Effects that put areas somewhere.

namespace game {

class InstantiateAoeCombatEffect : public CombatEffect, public DescribedByPrefabs {
 public:
  enum class AoeSpawnType {
    EvenlySpreadAroundTarget = 0,
    OnCaster = 1,
    OnTarget = 2,
    OnInstantiator = 3,
    TowardsTarget = 4,
    RandomAroundTarget = 5,
    EvenlySpreadAroundCaster = 6,
    LineTowardsTarget = 7,
    LinePerpendicularToTarget = 8,
    AbsolutePosition = 9,
    DefaultRewardPosition = 10
  };

  AUTHORED(CombatEffect, _spawnType, _validPositionParameters, _amountOfAoe, _rotateAoeBasedOnAngle,
           _angleOffset, _distanceBetweenAoes, _aoeOffset, _offsetRelativeToCasterDirection,
           _spawnWithFighterRotation, _spawnInWeaponContainer, _checkArrivalLayers, _arrivalLayers,
           _arrivalLayerRadius, _spawnPosition, _aoeAsset, _height, _targetHeight, _spawnInTargetGraphics,
           _spawnInTargetType, _waitForAoesDestruction)

  Routine ApplyEffect(Ref<FighterEntity> caster, Ref<FighterEntity> target, OriginPtr origin,
                      Done onEffectEnd) override;

  engine::SceneObject& Area() const { return *_aoeAsset.Load(); }  // the template
  bool StrikesWhereItStands() const {
    return _spawnType == AoeSpawnType::OnCaster || _spawnType == AoeSpawnType::OnInstantiator;
  }
  // What it strikes then: around its caster, or around itself where it hangs on none. Seen from there.
  void AddArea(const FighterEntity* caster, std::vector<engine::Shape>& shapes) const;

  std::vector<Ref<engine::SceneObject>> DescriptionTokenPrefabs() const override;

 private:
  AoeSpawnType _spawnType = AoeSpawnType::EvenlySpreadAroundTarget;
  AroundTargetValidPositionParameters _validPositionParameters;
  int _amountOfAoe = 0;  // of rings and lines
  bool _rotateAoeBasedOnAngle = false;
  float _angleOffset = 0;
  float _distanceBetweenAoes = 0;  // in a line
  Vec2 _aoeOffset;
  bool _offsetRelativeToCasterDirection = false;
  bool _spawnWithFighterRotation = false;
  bool _spawnInWeaponContainer = false;  // hangs on a fighter
  bool _checkArrivalLayers = false;
  ArrivalLayers _arrivalLayers = ArrivalLayers::FloorNoHolesNoWall;
  float _arrivalLayerRadius = 0.5f;
  Vec2 _spawnPosition;
  engine::AssetRef<engine::SceneObject> _aoeAsset;
  GraphicsHeight _height = GraphicsHeight::Feet, _targetHeight = GraphicsHeight::Feet;
  bool _spawnInTargetGraphics = false;  // follows a fighter
  TargetType _spawnInTargetType = TargetType::Target;
  bool _waitForAoesDestruction = false;

  struct Placement {
    Vec2 Position;
    std::optional<float> Rotation{};
  };
  std::vector<Placement> Placements(const Ref<FighterEntity>& caster, const Ref<FighterEntity>& target) const;
  bool NeedsTarget() const;
  bool IsTestedForArrival() const;
  Vec2 RewardPosition(const FighterEntity& caster) const;
  Ref<engine::SceneObject> TransformToFollow(const Ref<FighterEntity>& caster,
                                             const Ref<FighterEntity>& target) const;
  const Ref<FighterEntity>& Carrier(const Ref<FighterEntity>& caster, const Ref<FighterEntity>& target) const;
};

class InstantiateAoeStatusEffect : public StatusEffect, public DescribedByPrefabs {
 public:
  enum class AoeSpawnType { OnStatusTarget = 0, OnStatusCaster = 1, AroundTarget = 2 };
  AUTHORED(StatusEffect, _aoeAsset, _aoeSpawnType, _height, _spawnInTargetGraphics, _positionParameters)

  void ApplyEffect(Ref<FighterEntity> target, const StatusContextPtr& status,
                   const OriginPtr& origin) override;
  std::vector<Ref<engine::SceneObject>> DescriptionTokenPrefabs() const override;

 private:
  engine::AssetRef<engine::SceneObject> _aoeAsset;
  AoeSpawnType _aoeSpawnType = AoeSpawnType::OnStatusTarget;
  GraphicsHeight _height = GraphicsHeight::Feet;
  bool _spawnInTargetGraphics = false;  // follows the target
  AroundTargetValidPositionParameters _positionParameters;

  Vec2 FindPlace(const Ref<FighterEntity>& caster, const FighterEntity& target) const;
};

// Drops one of several areas near whoever has the status.
class InstantiateRandomAoeStatusEffect : public StatusEffect, public DescribedByPrefabs {
 public:
  AUTHORED(StatusEffect, _aoeAssets, _doNotPickSameTwiceInARow, _height, _spawnInTargetGraphics,
           _positionParameters)

  void ApplyEffect(Ref<FighterEntity> target, const StatusContextPtr& status,
                   const OriginPtr& origin) override;
  void ResetEffect() override;
  std::vector<Ref<engine::SceneObject>> DescriptionTokenPrefabs() const override;

 private:
  std::vector<engine::AssetRef<engine::SceneObject>> _aoeAssets;
  bool _doNotPickSameTwiceInARow = false;
  GraphicsHeight _height = GraphicsHeight::Feet;
  bool _spawnInTargetGraphics = false;
  AroundTargetValidPositionParameters _positionParameters;

  int _lastAoeIndex = -1;
  int PickAoe() const;
};

}  // namespace game
