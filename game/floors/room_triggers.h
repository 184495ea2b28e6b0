#pragma once

#include "game/player/player_collision_trigger.h"
#include "game/progression/unlockable_mechanic_config.h"
#include "game/story/cutscenes/cutscene_config.h"

namespace game {

// The camera looks there too while the player is inside.
class CameraGroupMemberTrigger : public PlayerCollisionTrigger {
 public:
  AUTHORED(PlayerCollisionTrigger)
  // One that is switched off would let go at once.
  CameraGroupMemberTrigger() { _canBeRepeated = true; }
  void OnCreated() override;

 private:
  void EaseIn();
  void EaseOut();
};

enum class UmcRequirementType { None = 0, BlockWithUmc = 1, RequiresUmc = 2 };

// Begins a scene where the player walks in.
class CutsceneTrigger : public PlayerCollisionTrigger {
 public:
  AUTHORED(PlayerCollisionTrigger, _cutscene, _dontPlayIfRoomIsCleared, _umcRequirementType, _blockWithUmc,
           _requiredUmc)
  void OnCreated() override;

 private:
  Ref<CutsceneConfig> _cutscene;
  bool _dontPlayIfRoomIsCleared = false;
  UmcRequirementType _umcRequirementType = UmcRequirementType::None;
  Ref<UnlockableMechanicConfig> _blockWithUmc, _requiredUmc;  // without one nothing is asked

  bool MayPlay() const;
  void Play();
};

// Keeps its object, a lamp, where the player's character is.
class PlayerFollowLight : public engine::Component {
 public:
  AUTHORED(engine::Component)
  void OnLateUpdate() override;
};

}  // namespace game
