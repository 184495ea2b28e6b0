#include "game/core/scenes/scene_behaviours.h"

#include <cmath>

#include "engine/drawing/particle_system.h"
#include "engine/drawing/screen.h"
#include "engine/log.h"
#include "engine/random.h"
#include "engine/template.h"
#include "engine/world.h"
#include "game/core/terms/fighter_direction_type.h"
#include "game/core/time/coroutine_utils.h"

namespace game {

using namespace engine;

REGISTER_TYPE(UpdateAnimatorDirection, Animator);
REGISTER_TYPE(AnimatorUtils, Animator);
REGISTER_TYPE(DestroyAfterTime);
REGISTER_TYPE(ParticlesUtils, ParticleSystem);

void UpdateAnimatorDirection::OnUpdate() {
  using enum FighterDirectionType;
  Vec2 up = _rotationReference->Up();
  auto direction = std::abs(up.x) > std::abs(up.y) ? (up.x < 0 ? Right : Left) : (up.y < 0 ? Up : Down);
  Get<Animator>().SetFloat("Direction", static_cast<float>(direction));
  if (_setReferenceRotationToZero) Owner().SetRotation(0);
}

void AnimatorUtils::OnCreated() {
  _nextTriggerTime = Random::Range(_minStartTime, _maxStartTime);
  if (_randomizeAnimatorOnStart && !_randomAnimators.empty())
    Get<Animator>().SetController(
        _randomAnimators[Random::Range(0, static_cast<int>(_randomAnimators.size()))]);
  if (_randomizeMirroringOnStart && Random::Range(0.f, 1.f) <= 0.5f)
    Owner().SetLocalScale(Owner().LocalScale() * Vec2{-1, 1});
}

void AnimatorUtils::OnUpdate() {
  if (!_triggerRandomAnimationOverTime) return;
  _elapsed += GameClock.delta;
  if (_nextTriggerTime >= _elapsed) return;
  _elapsed = 0;
  _nextTriggerTime = Random::Range(_minTime, _maxTime);
  Get<Animator>().SetTrigger(_triggerName);
}

void DestroyAfterTime::OnStarted() {
  auto destroy = [this] { Destroy(); };
  StartRoutine(_useScaledTime ? CoroutineUtils::DoAfterDelay(destroy, _delay)
                              : CoroutineUtils::DoAfterDelayRealtime(destroy, _delay));
}
void DestroyAfterTime::OnDisabled() { Destroy(); }
void DestroyAfterTime::Destroy() { engine::Destroy(Owner()); }

void ParticlesUtils::OnStarted() {
  if (!_emissionShapeFitScreenSize) return;
  auto& particles = Get<ParticleSystem>();
  if (particles.Shape != EmissionShape::Rectangle)
    return Log::Error(
        "ParticlesUtilities: Emission Shape Fit Screen Size is only compatible with Rectangle shape type.",
        Name());
  particles.ShapeScale = Screen::Current().Size();
}

}  // namespace game
