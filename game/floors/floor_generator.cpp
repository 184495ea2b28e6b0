#include "game/floors/floor_generator.h"

#include "engine/crash_log.h"
#include "engine/log.h"
#include "engine/navigation/navigation.h"
#include "engine/rounding.h"
#include "engine/template.h"
#include "engine/world.h"
#include "game/app/analytics_manager.h"
#include "game/app/saves/save_manager.h"
#include "game/app/shop/cash_shop_manager.h"
#include "game/core/chance/random_picks.h"
#include "game/core/collections.h"
#include "game/core/managers.h"
#include "game/core/sound/sound_manager.h"
#include "game/core/time/coroutine_utils.h"
#include "game/fighters/feedback/cameras_manager.h"
#include "game/fighters/fighter_animations_handler.h"
#include "game/fighters/fighter_entity.h"
#include "game/fighters/movement/fighter_direction_handler.h"
#include "game/fighters/movement/fighter_movement_handler.h"
#include "game/floors/fights/fight_boss_room_controller.h"
#include "game/floors/fights/fight_specific_room_controller.h"
#include "game/floors/fights/fight_standard_room_controller.h"
#include "game/floors/merchant_room_controller.h"
#include "game/floors/peaceful_room_controllers.h"
#include "game/floors/school_color_appliers.h"
#include "game/player/pet_entity.h"
#include "game/player/player_entity.h"
#include "game/player/player_inputs_manager.h"
#include "game/player/player_manager.h"
#include "game/progression/progression_manager.h"
#include "game/progression/progression_state.h"
#include "game/run/boss_fight_config.h"
#include "game/run/room_setup_config.h"
#include "game/run/run_biome_config.h"
#include "game/run/run_manager.h"
#include "game/run/run_room_groups_config.h"
#include "game/run/run_setup.h"
#include "game/save/run_records.h"
#include "game/story/cutscenes/cutscenes_manager.h"
#include "game/ui/framework/global_ui_manager.h"

namespace game {

using namespace engine;

REGISTER_TYPE(FloorGenerator);

namespace {
constexpr Vec2 FarAway{10000, 10000};                                  // where the player waits for his room
constexpr float DelayBeforeOverlayGoes = 0.3f, DelayBeforeInputs = 1;  // seconds

RunSetupController& Setup() { return *Managers::Run->RunSetup; }
const RoomSetupConfig& CurrentOption() { return *Setup().CurrentRoom().SelectedOption; }

AssetRef<SceneObject> ForDoors(int exits, const AssetRef<SceneObject>& single,
                               const AssetRef<SceneObject>& two) {
  return exits == 2 ? two : single;
}

EnemiesBySchool FirstEnemiesOf(const ARoomController& room) {
  EnemiesBySchool enemies;
  if (auto* fight = dynamic_cast<const AFightRoomController*>(&room); fight && !fight->EnemyWaves.empty())
    for (const auto& enemy : fight->EnemyWaves.front().Enemies) ++enemies[enemy.EnemyConfig->School()];
  return enemies;
}

// Of the current half of the place, or of the whole where it has fewer halves than the area. Null for none.
const BiomeFightRoom* DrawFightRoom(int exits) {
  auto& setup = Setup();
  const auto& all = setup.CurrentBiomeConfig()->SubBiomes();
  std::vector<const SubBiomeConfig*> subBiomes;
  if (all.size() < setup.CurrentAreaSetup().SubAreas.size())
    for (const auto& subBiome : all) subBiomes.push_back(&subBiome);
  else
    subBiomes.push_back(&setup.CurrentSubBiomeConfig());

  std::vector<const BiomeFightRoom*> fitting, unused;
  for (const auto* subBiome : subBiomes)
    for (const auto& room : subBiome->FightRooms())
      if (ForDoors(exits, room.SingleDoorModel(), room.DoubleDoorModel()).HasKey()) {
        fitting.push_back(&room);
        if (!Contains(setup.UsedFightRoomModels, room.Id())) unused.push_back(&room);
      }
  return RandomElement(unused.empty() ? fitting : unused, &DeterministicRandom::Generation);
}

void PutPlayer(Vec2 player, Vec2 pet) {
  Managers::Player->SetPlayerPosition(player);
  if (auto active = Managers::Player->ActivePet) active->TeleportToPosition(pet + PetBesidePlayer);
}
}  // namespace

void FloorGenerator::OnCreated() { _inputs.Set(UiInputsState::NoInputs); }

void FloorGenerator::OnStarted() { StartRoutine(StartRoom()); }

SerializableFloorState FloorGenerator::ToSerializable() const {
  return {.RoomState = RoomController->RoomState()};
}

Routine FloorGenerator::LetPlayerAct() {
  co_await Managers::PlayerInputs->RestUiInputs(DelayBeforeInputs);
  if (RoomController->Stage() != RoomStage::Left) _inputs.Release();
  Managers::CashShop->GrantActiveRecurringItemRewards();
}

Routine FloorGenerator::StartRoom() {
  Log::Info(fmt::format("Enemies level: {}", Setup().CurrentRoom().EnemiesLevel));
  GenerateFloor();
  if (RoomController->RoomState() != RoomState::Cleared) Managers::SaveManager->SaveOngoingRunState();

  bool skipsEntrance = SkipsEntrance();
  auto liftOverlay = [] { Managers::GlobalUi->FadeFromBlack(); };
  if (!skipsEntrance) StartRoutine(CoroutineUtils::DoAfterDelay(liftOverlay, DelayBeforeOverlayGoes));
  StartRoutine(LetPlayerAct());
  Managers::Player->PlayerEnteredRoom();

  bool isFight = dynamic_cast<AFightRoomController*>(RoomController.get()) != nullptr;
  if (!isFight || RoomController->RoomState() == RoomState::Cleared)
    Guarded(this, "clearing a room", [&] { RoomCleared(false, true); });

  if (_goThroughDoor && !skipsEntrance) {
    co_await WalkIn();
  } else {
    Vec2 arrival = Room->EntranceDoor->WalkThroughArrivalPosition();
    PutPlayer(arrival, arrival);
    Managers::Cameras->ResetCameraPosition();
    co_await NextFrame();
  }
  Room->EntranceDoor->CloseOrOpenDoor(true, !skipsEntrance);

  auto entered = StartRoutine(RoomController->HandlePlayerEntered());
  // The cutscene that takes the place of the entrance lifts the overlay; but there may be none.
  if (skipsEntrance && !IsCutsceneRunning()) liftOverlay();
  co_await Ended(entered);
  Managers::Run->CurrentRoomStartTime = GameClock.now;

  if (!skipsEntrance) co_return;
  co_await Until([] { return !IsCutsceneRunning(); });
  if (RoomController->Stage() != RoomStage::Left &&
      Managers::Run->CurrentRunState() == CurrentRunState::InRun)
    liftOverlay();
}

void FloorGenerator::GenerateFloor() {
  auto& setup = Setup();
  const auto& option = CurrentOption();
  Managers::Player->SetPlayerPosition(FarAway);
  Managers::Run->PreRoomInitialization();

  RoomType = option.RoomType();
  const auto* next = setup.NextRoom();
  auto layout = ChooseLayout(next ? static_cast<int>(next->RewardsOptions.size()) : 1);
  auto& room = World::Current().Instantiate(*layout, &Owner());
  Room = &room.Get<SingleRoomConfig>();
  CrashLog::SetKey(
      "Last generated room",
      fmt::format("Area: {} | Sub Area: {} | Room: {} | Room type: {} | Reward type: {} | Room model: {}",
                  setup.CurrentAreaIndex, setup.CurrentSubAreaIndex, setup.CurrentRoomIndex,
                  NameOf(option.RoomType()), option.Model() ? option.Model()->AssetName() : "", room.Name));
  BakeNavMesh();
  Managers::Cameras->SetCameraConfiningBox(Room->CameraConfiningBox);

  CurrentPlayerFighter()->ActionsAuthorizer.AddAllActionBlockers(ActionBlockerOrigin::External);
  Room->EntranceDoor->CloseOrOpenDoor(false, false);
  for (const auto& exit : Room->ExitDoors) exit->Door->CloseOrOpenDoor(true, false);

  if (option.IsFight()) {
    ++Managers::Progression->ProgressionState->AttemptedRoomsCount;
    Managers::Analytics->OnFightRoomStartEvent(RoomType);
  }

  PrepareRoom();
  if (Managers::Run->IsResumingRun)
    InitializeFromSavedState();
  else
    InitializeFloor();
}

void FloorGenerator::PrepareRoom() {
  bool isReady = false;
  auto prepare = [&](std::shared_ptr<ARoomController> controller) {
    RoomController = std::move(controller);
    RoomController->RoomType = RoomType;
    RoomController->Initialize(*this, Setup(), *Room);
    isReady = true;
  };
  Guarded(this, "preparing a room", [&] { prepare(MakeRoomController()); });
  if (!isReady) prepare(MakeShared<InstantlyClearedRoomController>());  // one can pass, at least
  Guarded(this, "the colours of a room", [&] {
    ApplySchoolColors(*Room, Setup().CurrentAreaSetup().Schools, FirstEnemiesOf(*RoomController));
  });
}

Ref<SceneObject> FloorGenerator::ChooseLayout(int exits) {
  const auto& option = CurrentOption();
  if (option.ForceRoomModel()) {
    const auto& forced = ForDoors(exits, option.ForcedRoom(), option.ForcedRoomDoubleExit());
    return (forced.HasKey() ? forced : option.ForcedRoom()).Load();
  }

  // Whatever is missing, there is some room to go on through.
  const auto& biome = *Setup().CurrentBiomeConfig();
  int otherExits = exits == 2 ? 1 : 2;
  if (RoomType == RoomType::Fight)
    for (int doors : {exits, otherExits}) {
      RoomVariant = DrawFightRoom(doors);
      if (RoomVariant)
        return ForDoors(doors, RoomVariant->SingleDoorModel(), RoomVariant->DoubleDoorModel()).Load();
      Log::Error(fmt::format("{} has no fight room with {} doors", biome.Id(), doors));
    }
  const auto& rooms = biome.GenericRooms();
  if (rooms.empty()) throw OperationInvalid(biome.Id() + " has no rooms");
  auto room = std::ranges::find(rooms, RoomType, &RoomsByTypeConfig::RoomType);
  if (room == rooms.end()) {
    Log::Error(fmt::format("{} has no room of the type {}", biome.Id(), NameOf(option.RoomType())));
    room = rooms.begin();
  }
  auto layout = [&](int doors) { return ForDoors(doors, room->SingleDoorRoom(), room->DoubleDoorRoom()); };
  return (layout(exits).HasKey() ? layout(exits) : layout(otherExits)).Load();
}

void FloorGenerator::BakeNavMesh() {
  for (const auto& tilemap : Room->FloorLayers.GetStandardTilemaps()) tilemap->Refresh();
  Navigation::Current().Bake();
}

std::shared_ptr<ARoomController> FloorGenerator::MakeRoomController() const {
  switch (RoomType) {
    case RoomType::Fight: {
      const auto& setup = Setup();
      for (const auto& forced : setup.CurrentSubAreaRoomGroups().ForcedEnemyWaves)
        if (forced.Index == setup.CurrentRoomIndex) return MakeShared<FightSpecificRoomController>();
      return MakeShared<FightStandardRoomController>();
    }
    case RoomType::Boss:
      return MakeShared<FightBossRoomController>();
    case RoomType::Merchant:
      return MakeShared<MerchantRoomController>();
    case RoomType::MoneyRoom:
      return MakeShared<MoneyRoomController>();
    case RoomType::DestructibleShardsRoom:
      return MakeShared<DestructibleCurrencyRoomController>();
    default:
      return MakeShared<InstantlyClearedRoomController>();
  }
}

void FloorGenerator::InitializeFloor() {
  if (auto* fight = dynamic_cast<AFightRoomController*>(RoomController.get()))
    fight->SpawnNextWave(false, false);
}

void FloorGenerator::InitializeFromSavedState() {
  auto saved = Managers::SaveManager->GetOngoingRunData();
  Managers::Run->IsResumingRun = false;
  if (saved && saved->FloorState) {
    auto state = saved->FloorState->RoomState;
    if (state == RoomState::Cleared)
      RoomController->Reach(RoomStage::Cleared);
    else if (state != RoomState::Ongoing)
      Log::Error(
          fmt::format("The room was saved in the unknown state {}; it begins anew", static_cast<int>(state)));
  }
  if (RoomController->RoomState() == RoomState::Cleared)
    _goThroughDoor = false;
  else
    InitializeFloor();

  if (RoundHalfEven(CurrentPlayerFighter()->CurrentHp()) < 1) {
    _goThroughDoor = false;
    Managers::Player->OnPlayerDeath(false);
  }
}

bool FloorGenerator::SkipsEntrance() const {
  const auto& option = CurrentOption();
  if (option.SkipRoomEntranceCutscene()) return true;
  if (option.RoomType() != RoomType::Boss) return false;
  auto boss = Setup().GetCurrentBiomeBossFightConfig();
  if (!boss) return false;
  bool isCleared = RoomController->RoomState() == RoomState::Cleared;
  return (boss->SkipRoomEntranceCutscene() && !isCleared) ||
         (boss->PlayAfterFightCutsceneWhenResumingRun() && isCleared);
}

Routine FloorGenerator::WalkIn() {
  auto door = Room->EntranceDoor;
  Vec2 start = door->WalkThroughStartPosition(), arrival = door->WalkThroughArrivalPosition();
  Vec2 way = arrival - start;
  auto fighter = CurrentPlayerFighter();

  PutPlayer(start, arrival);
  Managers::Cameras->ResetCameraPosition();
  CurrentPlayer()->SetSprintState(true);
  fighter->Animations->PlayAnimation("Idle", "", false);
  fighter->ActionsAuthorizer.AddAllActionBlockers(ActionBlockerOrigin::External);
  fighter->Direction->LookInDirection(way, true);
  co_await Seconds(door->EntranceWaitBeforeWalkDuration());
  co_await UntilFinished(fighter->Movement->StartFixedMovementWithDistanceAndDuration(
      {.Direction = way.Normalized()}, way.Length(), door->EntranceWalkDuration()));
  co_await Seconds(door->EntranceWaitAfterEnteredDuration());
}

void FloorGenerator::RoomCleared(bool playCelebrationAnimation, bool useDefaultRewardSpawnPositions) {
  if (CurrentPlayerFighter()->IsDead()) {
    StartRoutine(ClearOnceAlive(playCelebrationAnimation, useDefaultRewardSpawnPositions));
    return;
  }
  if (!RoomController->Reach(RoomStage::Rewarded)) return;
  CurrentPlayerFighter()->HarmAuthorizer.GrantTotalImmunity();
  Managers::SaveManager->SaveOngoingRunState();
  CurrentPlayer()->SetSprintState(true);
  Managers::SoundManager->OnRoomCleared(CurrentOption().RoomType());
  Managers::Run->RunStats.LogRoomDamage(RoomType);
  StartRoutine(
      RoomController->HandleRoomClearedAnimation(playCelebrationAnimation, useDefaultRewardSpawnPositions));
}

void FloorGenerator::ClearRoom() {
  auto* fight = dynamic_cast<AFightRoomController*>(RoomController.get());
  if (fight && fight->Stage() == RoomStage::Ongoing) fight->ClearRoom();
}

void FloorGenerator::KillPlayer() { Managers::Player->OnPlayerDeath(false); }

Routine FloorGenerator::ClearOnceAlive(bool playCelebrationAnimation, bool useDefaultRewardSpawnPositions) {
  co_await Until([] { return Lives(CurrentPlayerFighter()); });
  RoomCleared(playCelebrationAnimation, useDefaultRewardSpawnPositions);
}

}  // namespace game
