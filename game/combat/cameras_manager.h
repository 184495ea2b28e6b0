#pragma once

#include "engine/component.h"
#include "game/combat/camera_shake.h"
#include "game/core/engine_types.h"

namespace engine {
class Collider;
}

namespace game {

class FighterEntity;

// What the camera looks at, how near it is, and how it shakes.
class CamerasManager : public engine::Component {
 public:
  AUTHORED(engine::Component)

  void AddPlayerToTargetGroup(bool easeIn, float easeInTime = 0);
  void RemovePlayerFromTargetGroup();
  // Enemies share one weight among them.
  void AddEnemyFighterToTargetGroup(FighterEntity& fighter);
  void RemoveEnemyFighterFromTargetGroup(FighterEntity& fighter);
  void AddMemberToTargetGroup(engine::SceneObject& object, float weight, float radius);
  void RemoveMemberFromTargetGroup(engine::SceneObject& object);
  void EaseInMemberToTargetGroup(engine::SceneObject& object, float time, float weight, float radius);
  void EaseOutMemberFromTargetGroup(engine::SceneObject& object, float time);

  void SetCameraConfiningBox(Ref<engine::Collider> box);
  void ResetCameraPosition();  // to its targets, without damping
  void ChangeZoom(float scale, float duration);
  void ResetZoomToBaseValue(float duration);
  void ScreenShake(ScreenShakeType type);
  void CancelCurrentScreenShake();
};

}  // namespace game
