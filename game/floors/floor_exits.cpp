#include "game/combat/runes/affix_core.h"
#include "game/core/chance/random_picks.h"
#include "game/core/collections.h"
#include "game/core/managers.h"
#include "game/fighters/fighter_animations_handler.h"
#include "game/fighters/fighter_entity.h"
#include "game/fighters/movement/fighter_direction_handler.h"
#include "game/fighters/movement/fighter_movement_handler.h"
#include "game/floors/floor_generator.h"
#include "game/player/lootable_inventory_item_entity.h"
#include "game/player/pet_entity.h"
#include "game/player/player_entity.h"
#include "game/player/player_inputs_manager.h"
#include "game/player/player_manager.h"
#include "game/player/player_sequence_handler.h"
#include "game/progression/progression_manager.h"
#include "game/progression/schools_config.h"
#include "game/run/room_setup_config.h"
#include "game/run/run_biome_config.h"
#include "game/run/run_manager.h"
#include "game/run/run_setup.h"
#include "game/ui/framework/global_ui_manager.h"

// The way out of a room.

namespace game {

using namespace engine;

void FloorGenerator::ActivateExitDoors() {
  if (!RoomController->Reach(RoomStage::Open)) return;
  auto& setup = *Managers::Run->RunSetup;
  const auto* next = setup.NextRoom();
  if (!next) {
    if (!Room->ExitDoors.empty()) Room->ExitDoors.front()->ActivateExitDoor(nullptr, School::None, nullptr);
    return;
  }
  // All schools first: a door that opens may draw, too. One can go on through a door without a school.
  auto schools = Managers::Progression->SchoolsConfig()->AvailableSchools();
  std::vector<School> behind(next->RewardsOptions.size(), School::None);
  for (size_t i = 0; i < behind.size(); ++i)
    Guarded(this, "choosing the school behind a door",
            [&] { behind[i] = SchoolBehindDoor(*next->RewardsOptions[i], schools); });
  for (size_t i = 0; i < std::min(behind.size(), Room->ExitDoors.size()); ++i)
    Guarded(this, "opening a door",
            [&] { Room->ExitDoors[i]->ActivateExitDoor(next->RewardsOptions[i], behind[i], nullptr); });
}

// Runes behind two doors are of different schools: each takes its own out of the list.
School FloorGenerator::SchoolBehindDoor(const RoomSetupConfig& option, std::vector<School>& schools) {
  if (option.Rewards().size() != 1) return School::None;
  const auto& reward = option.Rewards().front();
  const auto& area = Managers::Run->RunSetup->NextRoomArea();

  if (reward.RewardType() == RoomRewardType::Affix) {
    auto school = reward.ForceLootedAffix() ? reward.ForcedAffixLoot()->School()
                                            : GenerateSchoolForAffixes(reward.RewardSchool(), area, schools,
                                                                       reward.ValidRarities());
    if (!Contains(schools, school))
      school = RandomElement(
          schools.empty() ? Managers::Progression->SchoolsConfig()->AvailableSchools() : schools,
          &DeterministicRandom::Loots);
    std::erase(schools, school);
    return school;
  }
  if (reward.RewardType() == RoomRewardType::Passive)
    return GenerateSchoolForPassives(reward.RewardSchool(), area,
                                     CurrentPlayer()->Sequence->PassiveSchoolsToOffer());
  return School::None;
}

void FloorGenerator::HandlePlayerExit(ExitDoor& exitDoor, bool playMovementAnimation) {
  if (!RoomController->Reach(RoomStage::Left)) return;
  if (auto* next = Managers::Run->RunSetup->NextRoom()) {
    next->SelectedOption = exitDoor.LinkedRoomSetup;
    next->RewardSchool = exitDoor.RewardSchool;
  }
  for (const auto& item : std::exchange(Managers::Player->FloorItemsToLoot, {}))
    if (item) item->ReleaseEntity();

  if (playMovementAnimation) {
    StartRoutine(WalkOut(&exitDoor));
  } else {
    Managers::Player->OnPlayerExitedRoom.Invoke();
    GoToNextRoom();
  }
}

Routine FloorGenerator::WalkOut(Ref<ExitDoor> exitDoor) {
  auto fighter = CurrentPlayerFighter();
  auto& door = *exitDoor->Door;
  Vec2 start = door.WalkThroughStartPosition();
  Vec2 toDoor = start - fighter->Owner().Position(), throughDoor = door.WalkThroughArrivalPosition() - start;
  auto walk = [fighter](Vec2 way, float duration) {
    fighter->Direction->LookInDirection(way, true);
    fighter->Movement->StartFixedMovementWithDistanceAndDuration({.Direction = way.Normalized()},
                                                                 way.Length(), duration);
  };

  _inputs.TakeOver();
  fighter->Halt();
  fighter->ActionsAuthorizer.AddAllActionBlockers(ActionBlockerOrigin::External);
  fighter->HarmAuthorizer.GrantTotalImmunity();  // nobody falls while he leaves; the next room lifts it
  if (auto pet = Managers::Player->ActivePet) pet->SetFollowType(PetEntity::FollowTypes::Close);
  Managers::Player->OnPlayerExitedRoom.Invoke();

  switch (exitDoor->ExitAnimationType()) {
    case ExitDoorAnimation::WalkThrough:
      door.CloseOrOpenDoor(false, true);
      walk(toDoor, exitDoor->ExitFirstWalkDuration());
      co_await Seconds(exitDoor->ExitWaitBetweenWalksDuration());
      walk(throughDoor, exitDoor->ExitSecondWalkDuration());
      co_await Seconds(exitDoor->ExitWaitAfterSecondWalkDuration());
      break;
    case ExitDoorAnimation::Portal:
      walk(toDoor, exitDoor->ExitFirstWalkDuration());
      co_await Seconds(exitDoor->ExitWaitBetweenWalksDuration());
      fighter->Direction->LookInDirection(throughDoor, true);
      fighter->Animations->PlayAnimation("EnterPortal", "", true);
      door.CloseOrOpenDoor(false, true);
      co_await Seconds(exitDoor->ExitWaitAfterSecondWalkDuration());
      break;
    default:
      throw ArgumentOutOfRange("exitAnimationType", exitDoor->ExitAnimationType());
  }
  GoToNextRoom();
}

void FloorGenerator::GoToNextRoom() {
  auto setup = Managers::Run->RunSetup;
  Managers::Run->OnRoomFinished();
  if (RoomVariant) setup->UsedFightRoomModels.push_back(RoomVariant->Id());
}

}  // namespace game
