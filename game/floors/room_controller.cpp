#include "game/floors/room_controller.h"

#include "game/core/managers.h"
#include "game/fighters/fighter_entity.h"
#include "game/floors/floor_generator.h"
#include "game/floors/floor_manager.h"
#include "game/player/pet_entity.h"
#include "game/player/player_entity.h"
#include "game/player/player_manager.h"
#include "game/run/room_setup_config.h"
#include "game/run/run_manager.h"
#include "game/run/run_setup.h"
#include "game/story/cutscenes/cutscenes_manager.h"

namespace game {

using namespace engine;

bool ARoomController::Reach(RoomStage stage) {
  if (_stage >= stage) return false;
  _stage = stage;
  return true;
}

Routine ARoomController::PlayEntranceCutscene() {
  const auto& option = Managers::Run->RunSetup->CurrentRoom().SelectedOption;
  if (option && option->HasRoomEntranceCutscene()) co_await PlayCutsceneToItsEnd(option->GetCutsceneToPlay());
}

Routine ARoomController::HandlePlayerEntered() {
  co_await PlayEntranceCutscene();
  auto fighter = CurrentPlayerFighter();
  fighter->ActionsAuthorizer.ResetAllActionBlockers(ActionBlockerOrigin::All);
  fighter->HarmAuthorizer.Reset();
}

Routine ARoomController::HandleRoomClearedAnimation(bool playCelebrationAnimation,
                                                    bool useDefaultRewardSpawnPositions) {
  auto& floor = *Managers::Floor->FloorGenerator;
  if (playCelebrationAnimation) {
    co_await CurrentPlayer()->StopPlayerActions();
    floor.InstantiateRoomSetupRoomReward(true, useDefaultRewardSpawnPositions);
    co_await Managers::Player->PlayCelebrationAnimation();
  } else {
    floor.InstantiateRoomSetupRoomReward(false, useDefaultRewardSpawnPositions);
    if (auto pet = Managers::Player->ActivePet) pet->StartAction(PetActionType::FollowPlayer);
  }
}

void ARoomController::OnAllRoomRewardsCollected() {
  if (_stage >= RoomStage::Rewarded) Managers::Floor->FloorGenerator->ActivateExitDoors();
}

}  // namespace game
