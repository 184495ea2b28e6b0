#include "game/fighters/feedback/fx_particle.h"

#include <algorithm>

#include "engine/errors.h"
#include "engine/template.h"
#include "game/core/chance/deterministic_random.h"
#include "game/core/constants.h"
#include "game/core/misc_math.h"
#include "game/core/terms/color_themes.h"

namespace game {

using namespace engine;

REGISTER_TYPE(FxParticle);

namespace {
constexpr float TurnInAStep = 20;  // degrees

SortingLayer LayerOf(FxSpawnSortingLayer layer) {
  switch (layer) {
    case FxSpawnSortingLayer::FX:
      return SortingLayer("FX");
    case FxSpawnSortingLayer::Default:
      return SortingLayer("Default");
    case FxSpawnSortingLayer::Floor:
      return SortingLayer("Floor");
  }
  throw ArgumentOutOfRange("sortingLayer", layer);
}
}  // namespace

void FxParticle::SetupParticle(const ParticleLook& look, Done onEnded) {
  const auto& themes = Constants::ColorThemes();
  if (look.School == School::None || look.School == School::Corrupted)
    themes.SetPlainMaterial(*_spriteRenderer, false, look.Glow);
  else
    themes.SetSingleSchool(*_spriteRenderer, look.School, false, look.Glow);
  _spriteRenderer->SortingLayer = LayerOf(look.SortingLayer);
  _spriteRenderer->SortingOrder = look.SortingOrder;
  _spriteRenderer->Sprite = nullptr;  // what it showed last
  _onDeath = std::move(onEnded);
}

void FxParticle::InitializeStaticParticle(const Ref<AnimationClip>& clip, const ParticleLook& look,
                                          Done onEnded) {
  SetupParticle(look, std::move(onEnded));
  _state = State::Ended;
  _animator->SetController(_staticAnimator);
  _animator->OverrideClip("ParticleClip", clip);
}

void FxParticle::InitializeTargetedFxParticle(const SpawnParticleParameters& parameters,
                                              Ref<SceneObject> target, School school, Done onParticleArrived,
                                              Done onEnded) {
  SetupParticle(parameters.Look(school), std::move(onEnded));
  _state = parameters.InitialState;
  _onParticleArrived = std::move(onParticleArrived);
  _target = target;
  _lastTargetPosition = target ? target->Position() : Owner().Position();
  _speed = parameters.Speed;
  _waitingSpeed = parameters.WaitingSpeed;
  _distanceToHit = parameters.DistanceToHit;
  _rotateTowardsDestination = parameters.RotateTowardsDestination;
  _elapsedTime = 0;
  _particleWaitingLifetime = parameters.WaitingDuration;
  float x = RandomRange(0.f, 1.f);
  _waitingDirection = Vec2{x, RandomRange(0.f, 1.f)}.Normalized();

  _animator->SetController(_targetedFxAnimator);
  for (auto [name, clip] : {std::pair{"ParticleClip_Start", parameters.StartAnimation},
                            {"ParticleClip_Middle", parameters.MiddleAnimation},
                            {"ParticleClip_End", parameters.EndAnimation}})
    if (clip) _animator->OverrideClip(name, clip);
}

void FxParticle::OnPhysicsStep() {
  if (_state == State::Waiting)
    Wait();
  else if (_state == State::Moving)
    Fly();
}

void FxParticle::Wait() {
  _elapsedTime += Clock::PhysicsStep;
  if (_particleWaitingLifetime > 0 && _elapsedTime >= _particleWaitingLifetime) {
    _state = State::Moving;
  } else if (_waitingSpeed > 0) {
    Owner().SetPosition(Owner().Position() + _waitingDirection * (_waitingSpeed * Clock::PhysicsStep));
    TurnTowards(_waitingDirection);
  }
}

void FxParticle::Fly() {
  if (_target) _lastTargetPosition = _target->Position();
  Vec2 position = Owner().Position(), way = _lastTargetPosition - position;
  if (way.Length() <= _distanceToHit) return EndTargetedParticle();
  Owner().SetPosition(position + way.Shortened(_speed * Clock::PhysicsStep));
  if (_rotateTowardsDestination) TurnTowards(way);
}

void FxParticle::TurnTowards(Vec2 direction) {
  float wanted = MiscMath::AngleFromDown(direction), rotation = Owner().Rotation();
  float turn = MiscMath::HarmonizeAngle(wanted - rotation);
  Owner().SetRotation(rotation + std::clamp(turn, -TurnInAStep, TurnInAStep));
}

void FxParticle::EndTargetedParticle() {
  _state = State::Ended;
  _animator->SetTrigger("Death");
  if (auto onArrived = std::exchange(_onParticleArrived, {})) onArrived();
}

void FxParticle::DestroyParticle() { ReleaseToPool(); }

void FxParticle::OnPoolRelease() {
  _state = State::Ended;
  _onParticleArrived = {};
  _target = nullptr;
  if (auto onDeath = std::exchange(_onDeath, {})) onDeath();
}

}  // namespace game
