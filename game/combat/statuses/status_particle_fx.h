#pragma once

#include <optional>
#include <vector>

#include "engine/assets.h"
#include "game/core/pools/generic_pooled_entity.h"
#include "game/core/pools/pool_checkout.h"

namespace game {

// What is seen on a fighter as long as a status lasts. Animations and particles below it begin anew with each
// use.
class AStatusParticleFx : public GenericPooledEntity {
 public:
  AUTHORED(GenericPooledEntity)

  void InitializeAndPlay(int stacks);  // before it is active
  void UpdateStacks(int stacks) { OnUpdateStacks(stacks); }
  virtual void StopThenDestroy() { ReleaseOrDestroy(); }

  // Whoever keeps it in mind keeps this too: with another one it is somebody else's.
  uint32_t PoolCheckoutVersion() const { return _poolCheckoutVersion; }
  bool IsCurrentCheckout(uint32_t version) const { return version == _poolCheckoutVersion; }

  void OnPoolCheckout() override;
  void OnPoolRelease() override;

 protected:
  virtual void OnUpdateStacks(int /*stacks*/) {}
  virtual void ResetFx() {}
  void ReleaseOrDestroy();

 private:
  uint32_t _poolCheckoutVersion = 0;
  bool _isInitialized = false;
};

// The one that a status shows, for as long as the pool leaves it there.
class ShownStatusParticleFx {
 public:
  void Show(const engine::AssetRef<engine::SceneObject>& particleFx, engine::SceneObject& anchor, int stacks);
  void UpdateStacks(int stacks);
  void Stop();

 private:
  std::optional<PoolCheckout<AStatusParticleFx>> _checkout;
  bool IsShown() const { return _checkout && _checkout->IsCurrent(); }
};

class StatusParticleClipFx : public AStatusParticleFx {
 public:
  AUTHORED(AStatusParticleFx)
};

// Fades out before it goes.
class StatusParticleSystemFx : public AStatusParticleFx {
 public:
  AUTHORED(AStatusParticleFx)

  void StopThenDestroy() override;
  void OnDisabled() override;

 protected:
  void ResetFx() override { _isStopping = false; }

 private:
  bool _isStopping = false;
  Routine FadeOut();
};

// As many small things as there are stacks turn around the fighter.
class StatusParticleRevolvingClipFx : public AStatusParticleFx {
 public:
  AUTHORED(AStatusParticleFx, _timeForFullRotation, _particleModel, _particlesParent, _xDistance, _yDistance)

  void OnCreated() override;
  void OnPhysicsStep() override;
  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override;

 protected:
  void OnUpdateStacks(int stacks) override;
  void ResetFx() override;

 private:
  float _timeForFullRotation = 2;
  Ref<engine::SceneObject> _particleModel, _particlesParent;
  float _xDistance = 1.5f, _yDistance = 1.2f;

  float _currentRotation = 0;  // degrees
  std::vector<Ref<engine::SceneObject>> _activeParticles;

  void UpdatePositions();
};

}  // namespace game
