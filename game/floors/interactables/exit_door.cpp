#include "game/floors/interactables/exit_door.h"

#include "engine/template.h"
#include "engine/world.h"
#include "game/core/managers.h"
#include "game/floors/floor_generator.h"
#include "game/floors/floor_manager.h"
#include "game/floors/interactables/room_reward.h"
#include "game/pets_and_trees/global_upgrades.h"
#include "game/progression/inventory_controller.h"
#include "game/progression/progression_manager.h"
#include "game/run/room_setup_config.h"
#include "game/run/run_biome_config.h"
#include "game/run/run_blueprint_config.h"
#include "game/run/run_manager.h"
#include "game/run/run_setup.h"
#include "game/story/cutscenes/cutscenes_manager.h"

namespace game {

using namespace engine;

REGISTER_TYPE(Door);
REGISTER_TYPE(ExitDoor);
REGISTER_TYPE(FractureExitDoor);

Vec2 Door::WalkThroughStartPosition() const { return _walkThroughStartPosition->Position(); }
Vec2 Door::WalkThroughArrivalPosition() const { return _walkThroughArrivalPosition->Position(); }

void Door::OnStarted() { _animator->SetFloat("Direction", static_cast<float>(_doorDirection)); }

void Door::FindMistakes(const FunctionRef<const std::string&>& tell) const {
  if (!_walkThroughStartPosition || !_walkThroughArrivalPosition)
    tell("a door needs both ends of the way through it");
  if (!_animator || !_spriteRenderer) tell("a door needs its _animator and _spriteRenderer");
}

void Door::CloseOrOpenDoor(bool isClosed, bool playSound) {
  _spriteRenderer->SortingLayer = isClosed ? _closedRendererSortingLayer : _openRendererSortingLayer;
  _animator->SetBool("Open", !isClosed);
  if (playSound) Sound::PlayOnce(isClosed ? _closeDoorEvent : _openDoorEvent);
}

void ExitDoor::ActivateExitDoor(const Ref<RoomSetupConfig>& linkedRoomSetup, School rewardSchool,
                                const Ref<AInventoryItemConfig>& resource) {
  LinkedRoomSetup = linkedRoomSetup;
  RewardSchool = rewardSchool;
  if (LinkedRoomSetup) Guarded(this, "showing what is behind a door", [&] { ShowReward(resource); });
  Door->Animator()->SetTrigger("Activated");
  StartRoutine(LetOut());
}

void ExitDoor::ShowReward(const Ref<AInventoryItemConfig>& resource) {
  const auto& model = *LinkedRoomSetup->Model();
  bool isHidden =
      model.HideRewardOnDoor() && !Managers::Progression->GlobalUpgrades->RunMechanics.CanSeeTreasureRooms;
  auto shown = isHidden ? Managers::Run->RunSetup->BlueprintCommonConfig().HiddenRewardObject().Load()
                        : model.DoorRewardObject().Load();
  if (!shown) return;
  const auto& rewards = LinkedRoomSetup->Rewards();
  Instantiate(*shown, _roomRewardParent.Get())
      .Get<RoomReward>()
      .Initialize(RewardSchool, resource ? resource->PixelIcon() : nullptr, true, true,
                  rewards.empty() ? nullptr : &rewards.front());
}

Routine ExitDoor::LetOut() {
  co_await Seconds(1);
  _playerDetectionTrigger->SetEnabled(true);
}

void ExitDoor::OnInteractedWith() {
  if (std::exchange(_isUsed, true)) return;
  // Or its sign hangs before the face of whoever walks through.
  if (_roomRewardParent) _roomRewardParent->SetActive(false);
  auto& floor = *Managers::Floor->FloorGenerator;
  switch (_exitAnimationType) {
    case ExitDoorAnimation::WalkThrough:
    case ExitDoorAnimation::Portal:
      return floor.HandlePlayerExit(*this, true);
    case ExitDoorAnimation::Cutscene:
      // It leads the player on by itself. Without one the next room begins at once.
      if (auto cutscene = CutsceneToPlay(); cutscene && Managers::Cutscenes)
        return Managers::Cutscenes->PlayCutscene(cutscene, {});
      return floor.HandlePlayerExit(*this, false);
  }
  throw ArgumentOutOfRange("_exitAnimationType", _exitAnimationType);
}

Ref<CutsceneConfig> ExitDoor::CutsceneToPlay() const {
  bool isFirstTime = !_hasSeenFirstTimeCutscene ||
                     !Managers::Progression->Inventory->HasTracker(_hasSeenFirstTimeCutscene->Id());
  return (_differentFirstTimeCutscene && isFirstTime ? _firstTimeCutscene : _cutsceneConfig).Load();
}

void ExitDoor::FindMistakes(const FunctionRef<const std::string&>& tell) const {
  if (!Door) tell("an exit needs a Door");
  if (!_playerDetectionTrigger)
    tell("_playerDetectionTrigger is missing: nobody could leave");
  else if (_playerDetectionTrigger->IsEnabled())
    tell("_playerDetectionTrigger is enabled: one could leave before the room is cleared");
  for (const auto* cutscene : {&_cutsceneConfig, &_firstTimeCutscene}) {
    if (!cutscene->HasKey()) continue;
    const auto& steps = cutscene->Load()->CutsceneActions();
    if (steps.empty() || !steps.back().ActionConfig().LeavesScene())
      tell(cutscene->Key() + " is played to leave, and nothing in it does");
  }
}

// Where there is no next area, it shows none.
void FractureExitDoor::OnStarted() {
  const auto& run = *Managers::Run->RunSetup;
  size_t next = static_cast<size_t>(run.CurrentAreaIndex) + 1;
  _biomeIcon->Sprite =
      next < run.SelectedBiomes.size() ? run.SelectedBiomes[next]->BiomePortalPreview() : nullptr;
}

}  // namespace game
