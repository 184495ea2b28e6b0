/*
 * Declares a projectile that lands on a point instead of hitting what it meets. The point and the
 * sign that marks it belong to one flight, while the initial graphics position and sorting order
 * are read once at creation and put back at each release.
 */
#pragma once

#include "engine/drawing/sprite_renderer.h"
#include "game/combat/projectiles/projectile_behaviour.h"

namespace game {

// Flies in an arc over everything, and acts where it lands.
class MortarProjectileBehaviour : public ProjectileBehaviour {
 public:
  enum class OffsetType { NoOffset = 0, World = 1, RelativeToCaster = 2 };
  enum class TargetType { Target = 0, ValidPositionAround = 1 };

  AUTHORED(ProjectileBehaviour, _targetPrefab, _offsetType, _targetOffset, _mortarMaxHeight,
           _projectileGraphics, _targetType, _height, _validPosition)

  void Initialize(const ProjectileFlight& flight) override;
  void OnPoolRelease() override;
  void OnCreated() override;

 protected:
  Routine Behaviour() override;
  // Whatever it touches on the way is ignored; the effects come from the landing in Behaviour().
  void OnHit(engine::Collider&) override {}
  void StartDestructionAnimation() override;

 private:
  Ref<engine::SceneObject> _targetPrefab;  // shows where it will land
  OffsetType _offsetType = OffsetType::NoOffset;
  Vec2 _targetOffset;
  float _mortarMaxHeight = 0;
  Ref<engine::SceneObject> _projectileGraphics;  // what the arc lifts
  TargetType _targetType = TargetType::Target;
  GraphicsHeight _height = GraphicsHeight::Feet;
  AroundTargetValidPositionParameters _validPosition;

  Vec2 _landingPosition;
  // The sign of the current flight, empty when none is shown.
  Ref<engine::SceneObject> _instantiatedTarget;
  Vec2 _initialProjectileGraphicsLocalPosition;
  Ref<engine::SpriteRenderer> _projectileSpriteRenderer;
  int _initialProjectileSortingOrder = 0;

  Vec2 LandingPosition() const;
  Vec2 OffsetTo(Vec2 target) const;
  void Lift(float height);
  void RemoveTargetSign();
};

}  // namespace game
