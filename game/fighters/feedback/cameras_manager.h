#pragma once

#include <optional>
#include <vector>

#include "engine/component.h"
#include "engine/drawing/camera.h"
#include "game/core/engine_types.h"
#include "game/core/terms/settings.h"
#include "game/fighters/feedback/camera_shake.h"

namespace engine {
class Collider;
}

namespace game {

class FighterEntity;

struct ScreenShakeTypeSetup {
  AUTHORED(engine::None, Type, Duration, Amplitude, Frequency)
  ScreenShakeType Type = ScreenShakeType::None;
  float Duration = 0, Amplitude = 0, Frequency = 1;
};

// What the camera looks at, how near it is, and how it shakes.
class CamerasManager : public engine::Component {
 public:
  AUTHORED(engine::Component, _screenShakeSetup, _mainCamera, MaxVerticalUnits)

  int MaxVerticalUnits = 10;  // the most that is seen of the world from top to bottom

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
  void ResetCameraPosition() { _mainCamera->Snap(); }  // to its targets, without damping
  void ChangeZoom(float scale, float duration);
  void ResetZoomToBaseValue(float duration) { ChangeZoom(1, duration); }
  void ScreenShake(ScreenShakeType type);
  void CancelCurrentScreenShake();

  void OnCreated() override;
  void OnStarted() override;
  void OnUpdate() override;

 private:
  std::vector<ScreenShakeTypeSetup> _screenShakeSetup;
  Ref<engine::Camera> _mainCamera;

  int _basePPU = 16;  // as authored; the zoom goes by it
  int _savedHeight = 0;
  ScreenShakeType _currentShakeType = ScreenShakeType::None;
  engine::RoutineHandle _shake;
  bool _hasToldMissingShake = false;

  struct WeightTransition {
    float StartWeight, StartRadius, Weight, Radius;
    float Duration, Elapsed = 0;
    bool RemovesInTheEnd;
  };
  // What the camera looks at. It keeps the weight and radius itself.
  struct Member {
    Ref<engine::SceneObject> Object;
    bool IsEnemy = false, HasChosenWeight = false;  // an enemy without a chosen one takes its share
    std::optional<WeightTransition> Transition;
  };
  std::vector<Member> _members;

  void ComputePixelCameraReferenceResolution();
  Member& MemberFor(engine::SceneObject& object);  // a new one when it is none
  void StepMembers();
  void Step(Member& member, float share);
  void StartTransition(engine::SceneObject& object, float time, float weight, float radius, bool removes);
  Routine Shake(ScreenShakeTypeSetup setup);
  void ApplyQualityLevel(QualityLevel level) { _mainCamera->IsHdr = level > QualityLevel::Low; }
};

}  // namespace game
