#include "game/floors/room_triggers.h"

#include "engine/errors.h"
#include "engine/template.h"
#include "game/core/managers.h"
#include "game/fighters/feedback/cameras_manager.h"
#include "game/fighters/fighter_entity.h"
#include "game/floors/floor_manager.h"
#include "game/player/player_manager.h"
#include "game/story/cutscenes/cutscenes_manager.h"

namespace game {

using namespace engine;

REGISTER_TYPE(CameraGroupMemberTrigger);
REGISTER_TYPE(CutsceneTrigger);
REGISTER_TYPE(PlayerFollowLight);

namespace {
constexpr float CameraEaseTime = 0.5f;
}

void CameraGroupMemberTrigger::OnCreated() {
  PlayerCollisionTrigger::OnCreated();
  OnTriggerEnterBehaviour += {this, &CameraGroupMemberTrigger::EaseIn};
  OnTriggerExitBehaviour += {this, &CameraGroupMemberTrigger::EaseOut};
}

void CameraGroupMemberTrigger::EaseIn() {
  Managers::Cameras->EaseInMemberToTargetGroup(Owner(), CameraEaseTime, 1, 1);
}

void CameraGroupMemberTrigger::EaseOut() {
  if (Managers::Cameras) Managers::Cameras->EaseOutMemberFromTargetGroup(Owner(), CameraEaseTime);
}

void CutsceneTrigger::OnCreated() {
  PlayerCollisionTrigger::OnCreated();
  OnTriggerEnterBehaviour += {this, &CutsceneTrigger::Play};
}

bool CutsceneTrigger::MayPlay() const {
  if (_dontPlayIfRoomIsCleared)
    if (auto room = CurrentRoomController(); room && room->RoomState() == RoomState::Cleared) return false;
  switch (_umcRequirementType) {
    case UmcRequirementType::None:
      return true;
    case UmcRequirementType::BlockWithUmc:
      return !_blockWithUmc || !_blockWithUmc->IsUnlocked();
    case UmcRequirementType::RequiresUmc:
      return !_requiredUmc || _requiredUmc->IsUnlocked();
  }
  throw ArgumentOutOfRange("_umcRequirementType", _umcRequirementType);
}

void CutsceneTrigger::Play() {
  if (MayPlay() && Managers::Cutscenes) Managers::Cutscenes->PlayCutscene(_cutscene, {});
}

void PlayerFollowLight::OnLateUpdate() {
  if (auto fighter = CurrentPlayerFighter())
    Owner().SetPosition(fighter->GraphicsCenter(GraphicsHeight::Torso));
}

}  // namespace game
