#pragma once

#include "engine/sound/sound.h"
#include "game/combat/projectiles/projectile_behaviour.h"
#include "game/fighters/feedback/fx_types.h"

namespace game {

// Thrown once, then left to the physics: it rolls, and bounces off walls and holes.
class PhysicsControlledProjectileBehaviour : public ProjectileBehaviour {
 public:
  enum class InitialDirection { OwnRotation = 0, TowardsTarget = 1 };

  AUTHORED(ProjectileBehaviour, _hasOnWallHitParticles, _onWallHitParticlesClips, _hasOnWallSound,
           _onWallSound, _changeValidTargetsAfterTime, _validTargetsTypesAfterTime, _validTargetChangeDelay,
           _initialDirection, _rampDownSpeed, _rampDownDuration)

  void OnPoolCheckout() override;
  void OnTriggerStay(engine::Collider& other) override { OnHit(other); }
  void OnCollisionEnter(engine::Collider& other) override;

 protected:
  Routine Behaviour() override;
  std::span<const ValidTargetsType> ValidTargets() const override;
  void StartDestructionAnimation() override;

 private:
  bool _hasOnWallHitParticles = false;
  AnimationClips _onWallHitParticlesClips;
  bool _hasOnWallSound = false;
  Ref<engine::SoundEvent> _onWallSound;
  bool _changeValidTargetsAfterTime = false;  // such as a bomb that spares its thrower at first
  std::vector<ValidTargetsType> _validTargetsTypesAfterTime{ValidTargetsType::OppositeTeams};
  float _validTargetChangeDelay = 0;
  InitialDirection _initialDirection = InitialDirection::OwnRotation;
  bool _rampDownSpeed = false;  // rolls to a stop at the end
  float _rampDownDuration = 0;

  bool _validTargetsChanged = false;

  Vec2 StartDirection() const;
};

}  // namespace game
