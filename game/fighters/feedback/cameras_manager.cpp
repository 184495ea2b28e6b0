#include "game/fighters/feedback/cameras_manager.h"

#include <algorithm>

#include "engine/animation/tween.h"
#include "engine/drawing/screen.h"
#include "engine/log.h"
#include "engine/physics/collider.h"
#include "engine/template.h"
#include "game/core/managers.h"
#include "game/core/settings_manager.h"
#include "game/core/time/coroutine_utils.h"
#include "game/fighters/fighter_entity.h"
#include "game/fighters/player_fighter.h"

namespace game {

using namespace engine;

REGISTER_TYPE(CamerasManager);

namespace {
constexpr float PlayerWeight = 1, PlayerRadius = 5, EnemyRadius = 1;

SceneObject* PlayerAnchor() {
  auto player = CurrentPlayerFighter();
  return player ? player->CameraAnchor().Get() : nullptr;
}

float Towards(float value, float goal, float step) { return value + std::clamp(goal - value, -step, step); }
}  // namespace

void CamerasManager::OnCreated() {
  Managers::Cameras = this;
  _basePPU = std::max(1, _mainCamera->PixelsPerUnit);
  ApplyQualityLevel(Managers::Settings->GetQualityLevel());
  Managers::Settings->OnQualityLevelUpdated += {this, &CamerasManager::ApplyQualityLevel};
}

void CamerasManager::OnStarted() { AddPlayerToTargetGroup(false); }

// The picture is as high as whole pixels allow without showing too much of the world.
void CamerasManager::ComputePixelCameraReferenceResolution() {
  int times = 1;
  while (static_cast<float>(_savedHeight) / static_cast<float>(_basePPU * times) >
         static_cast<float>(MaxVerticalUnits))
    ++times;
  _mainCamera->ReferenceHeight = std::max(1, _savedHeight / times);
}

void CamerasManager::OnUpdate() {
  if (Screen::Exists())
    if (int height = static_cast<int>(Screen::Current().Size().y);
        std::exchange(_savedHeight, height) != height)
      ComputePixelCameraReferenceResolution();
  StepMembers();
}

void CamerasManager::StepMembers() {
  auto enemies = static_cast<float>(std::ranges::count(_members, true, &Member::IsEnemy));
  for (auto& member : _members)
    if (member.Object && _mainCamera->FindTarget(*member.Object)) Step(member, 1 / enemies);
  std::erase_if(_members, [&](const Member& member) {
    return !member.Object || !_mainCamera->FindTarget(*member.Object);
  });
}

void CamerasManager::Step(Member& member, float share) {
  auto& target = *_mainCamera->FindTarget(*member.Object);
  if (!member.Transition) {
    if (member.IsEnemy && !member.HasChosenWeight)
      target.Weight = Towards(target.Weight, share, GameClock.delta);
    return;
  }
  auto& transition = *member.Transition;
  transition.Elapsed += GameClock.delta;
  float part = std::min(transition.Elapsed / transition.Duration, 1.f);
  target.Weight = Lerp(transition.StartWeight, transition.Weight, part);
  target.Radius = Lerp(transition.StartRadius, transition.Radius, part);
  if (part < 1) return;
  if (transition.RemovesInTheEnd) _mainCamera->RemoveTarget(*member.Object);
  member.Transition.reset();
}

void CamerasManager::AddPlayerToTargetGroup(bool easeIn, float easeInTime) {
  auto* anchor = PlayerAnchor();
  if (!anchor) return;
  if (easeIn)
    EaseInMemberToTargetGroup(*anchor, easeInTime, PlayerWeight, PlayerRadius);
  else
    AddMemberToTargetGroup(*anchor, PlayerWeight, PlayerRadius);
}

void CamerasManager::RemovePlayerFromTargetGroup() {
  if (auto* anchor = PlayerAnchor()) RemoveMemberFromTargetGroup(*anchor);
}

CamerasManager::Member& CamerasManager::MemberFor(SceneObject& object) {
  auto isIt = [&](const Member& member) { return member.Object.Get() == &object; };
  auto found = std::ranges::find_if(_members, isIt);
  return found == _members.end() ? _members.emplace_back(&object) : *found;
}

void CamerasManager::AddEnemyFighterToTargetGroup(FighterEntity& fighter) {
  auto anchor = fighter.CameraAnchor();
  if (!anchor) return;
  auto& member = MemberFor(*anchor);
  if (std::exchange(member.IsEnemy, true)) return;
  member.Transition.reset();
  if (!_mainCamera->FindTarget(*anchor)) _mainCamera->AddTarget(*anchor, 0, EnemyRadius);
}

void CamerasManager::RemoveEnemyFighterFromTargetGroup(FighterEntity& fighter) {
  if (fighter.CameraAnchor()) RemoveMemberFromTargetGroup(*fighter.CameraAnchor());
}

void CamerasManager::AddMemberToTargetGroup(SceneObject& object, float weight, float radius) {
  MemberFor(object).Transition.reset();
  _mainCamera->AddTarget(object, weight, radius);
}

void CamerasManager::RemoveMemberFromTargetGroup(SceneObject& object) {
  std::erase_if(_members, [&](const Member& member) { return member.Object.Get() == &object; });
  _mainCamera->RemoveTarget(object);
}

void CamerasManager::EaseInMemberToTargetGroup(SceneObject& object, float time, float weight, float radius) {
  if (!_mainCamera->FindTarget(object)) _mainCamera->AddTarget(object, 0, radius);
  auto& member = MemberFor(object);
  member.HasChosenWeight = member.IsEnemy;
  StartTransition(object, time, weight, radius, false);
}

void CamerasManager::EaseOutMemberFromTargetGroup(SceneObject& object, float time) {
  auto* target = _mainCamera->FindTarget(object);
  if (!target) return;
  auto& member = MemberFor(object);
  member.IsEnemy = member.HasChosenWeight = false;
  StartTransition(object, time, 0, target->Radius, true);
}

void CamerasManager::StartTransition(SceneObject& object, float time, float weight, float radius,
                                     bool removes) {
  if (time <= 0)
    return removes ? RemoveMemberFromTargetGroup(object) : AddMemberToTargetGroup(object, weight, radius);
  const auto& target = *_mainCamera->FindTarget(object);
  MemberFor(object).Transition = {target.Weight, target.Radius, weight, radius, time, 0, removes};
}

void CamerasManager::SetCameraConfiningBox(Ref<Collider> box) {
  _mainCamera->Confine(box->Bounds());
  StartRoutine(CoroutineUtils::DoNextFrame([camera = _mainCamera] { camera->Snap(); }));
}

void CamerasManager::ChangeZoom(float scale, float duration) {
  int goal = std::max(1, static_cast<int>(static_cast<float>(_basePPU) * scale));
  KillTweens(*_mainCamera);
  TweenTo(
      *_mainCamera, [this] { return _mainCamera->PixelsPerUnit; },
      [this](int pixels) {
        _mainCamera->PixelsPerUnit = std::max(1, pixels);
        _mainCamera->Snap();
      },
      goal, duration);
}

void CamerasManager::ScreenShake(ScreenShakeType type) {
  if (type <= _currentShakeType) return;
  auto setup = std::ranges::find(_screenShakeSetup, type, &ScreenShakeTypeSetup::Type);
  if (setup == _screenShakeSetup.end()) {
    if (!std::exchange(_hasToldMissingShake, true)) Log::Error("a screen shake has no set-up", Name());
    return;
  }
  StopRoutine(_shake);
  _currentShakeType = type;
  _shake = StartRoutine(Shake(*setup));
}

// A step of it in each frame, also while a blow freezes the game.
Routine CamerasManager::Shake(ScreenShakeTypeSetup setup) {
  _mainCamera->ShakeFrequency = setup.Frequency;
  for (float elapsed = 0; elapsed < setup.Duration; elapsed += Clock::PhysicsStep) {
    _mainCamera->ShakeAmplitude = setup.Amplitude * (1 - elapsed / setup.Duration);
    co_await NextFrame();
  }
  _mainCamera->ShakeAmplitude = 0;
  _currentShakeType = ScreenShakeType::None;
}

void CamerasManager::CancelCurrentScreenShake() {
  StopRoutine(_shake);
  _mainCamera->ShakeAmplitude = 0;
  _currentShakeType = ScreenShakeType::None;
}

}  // namespace game
