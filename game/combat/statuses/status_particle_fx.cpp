#include "game/combat/statuses/status_particle_fx.h"

#include <fmt/format.h>

#include <algorithm>

#include "engine/drawing/particle_system.h"
#include "engine/errors.h"
#include "engine/template.h"
#include "engine/world.h"
#include "game/core/managers.h"
#include "game/core/pools/pooled_entities_manager.h"

namespace game {

using namespace engine;

REGISTER_TYPE(StatusParticleClipFx);
REGISTER_TYPE(StatusParticleSystemFx);
REGISTER_TYPE(StatusParticleRevolvingClipFx);

namespace {
constexpr float FadeOutTime = 0.7f;
constexpr int MostRevolving = 24;  // nobody could tell more of them apart
}  // namespace

void AStatusParticleFx::InitializeAndPlay(int stacks) {
  ++_poolCheckoutVersion;
  _isInitialized = true;
  UpdateStacks(stacks);
}

void AStatusParticleFx::OnPoolCheckout() {
  if (!_isInitialized)
    throw OperationInvalid(
        fmt::format("Status particle FX '{}' must be initialized before activation.", Name()));
}

void AStatusParticleFx::OnPoolRelease() {
  ++_poolCheckoutVersion;
  _isInitialized = false;
  StopAllRoutines();
  ResetFx();
}

void AStatusParticleFx::ReleaseOrDestroy() {
  if (!ReleaseToPool() && !IsPoolBound()) Destroy(Owner());
}

void ShownStatusParticleFx::Show(const AssetRef<SceneObject>& particleFx, SceneObject& anchor, int stacks) {
  Managers::PooledEntities->CheckoutStatusParticleFx(particleFx, anchor, [&](SceneObject& object) {
    auto* shown = object.Find<AStatusParticleFx>();
    if (!shown)
      throw OperationInvalid(fmt::format(
          "Pooled status particle FX '{}' does not have an AStatusParticleFx on its root.", object.Name));
    object.SetLocalPosition(particleFx->LocalPosition());
    shown->InitializeAndPlay(stacks);
    _checkout = *shown;
  });
}

void ShownStatusParticleFx::UpdateStacks(int stacks) {
  if (IsShown()) _checkout->Entity->UpdateStacks(stacks);
}

void ShownStatusParticleFx::Stop() {
  if (IsShown()) _checkout->Entity->StopThenDestroy();
  _checkout.reset();
}

void StatusParticleSystemFx::StopThenDestroy() {
  if (std::exchange(_isStopping, true)) return;
  if (Owner().IsActive())
    StartRoutine(FadeOut());
  else
    ReleaseOrDestroy();
}

Routine StatusParticleSystemFx::FadeOut() {
  for (auto* particles : Owner().FindAll<ParticleSystem>()) particles->Stop();
  co_await RealSeconds(FadeOutTime);
  ReleaseOrDestroy();
}

// With its fighter: nobody would end it any more.
void StatusParticleSystemFx::OnDisabled() {
  if (_isStopping) ReleaseOrDestroy();
}

void StatusParticleRevolvingClipFx::OnCreated() { _particleModel->SetActive(false); }

void StatusParticleRevolvingClipFx::OnUpdateStacks(int stacks) {
  auto wanted = static_cast<size_t>(std::clamp(stacks, 0, MostRevolving));
  while (_activeParticles.size() > wanted) {
    _activeParticles.back()->SetActive(false);
    Destroy(*_activeParticles.back());
    _activeParticles.pop_back();
  }
  while (_activeParticles.size() < wanted) {
    auto& particle = Instantiate(*_particleModel, _particlesParent.Get());
    particle.SetActive(true);
    _activeParticles.push_back(&particle);
  }
  UpdatePositions();
}

// Evenly on an ellipse.
void StatusParticleRevolvingClipFx::UpdatePositions() {
  float between = 360 / static_cast<float>(_activeParticles.size()), degrees = _currentRotation;
  for (const auto& particle : _activeParticles) {
    particle->SetLocalPosition(Vec2{1, 0}.Rotated(degrees) * Vec2{_xDistance, _yDistance});
    degrees += between;
  }
}

void StatusParticleRevolvingClipFx::OnPhysicsStep() {
  _currentRotation += GameClock.delta * 360 / _timeForFullRotation;
  UpdatePositions();
}

void StatusParticleRevolvingClipFx::ResetFx() {
  OnUpdateStacks(0);
  _currentRotation = 0;
}

void StatusParticleRevolvingClipFx::FindMistakes(const FunctionRef<const std::string&>& tell) const {
  if (_timeForFullRotation == 0) tell("_timeForFullRotation must not be 0");
  if (!_particleModel || !_particlesParent) tell("it needs a _particleModel and a _particlesParent");
}

}  // namespace game
