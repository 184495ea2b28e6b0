// The run that goes on: what of it is kept, and when.
#include <fmt/format.h>

#include <utility>
#include <variant>

#include "engine/log.h"
#include "game/app/saves/save_manager.h"
#include "game/core/managers.h"
#include "game/fighters/fight/fight_floor.h"
#include "game/fighters/fighter_entity.h"
#include "game/floors/floor_manager.h"
#include "game/player/lootable_inventory_item_entity.h"
#include "game/player/player_entity.h"
#include "game/player/player_manager.h"
#include "game/player/player_sequence_handler.h"
#include "game/progression/gear_system_controller.h"
#include "game/progression/inventory_controller.h"
#include "game/progression/progression_manager.h"
#include "game/progression/progression_state.h"
#include "game/run/run_manager.h"
#include "game/run/run_setup.h"
#include "game/run/upgrades/run_bonus_controllers.h"
#include "game/run/upgrades/run_random_upgrades_controller.h"
#include "game/save/save_file.h"
#include "game/save/save_folder.h"

namespace game {

using engine::Log;

namespace {

// Once another save has taken over, the run belongs to none.
bool IsInSavableRun() {
  const auto& saves = *Managers::SaveManager;
  return Managers::Run && Managers::Run->CurrentRunState() != CurrentRunState::None &&
         Managers::Run->RunSetup && saves.HasInitializedProgressionObjects &&
         saves.CanSaveCurrentRuntimeState();
}

std::optional<SerializableFloorState> CurrentFloorState() {
  if (!CurrentRoomController()) return std::nullopt;
  return Managers::Floor->FloorGenerator->ToSerializable();
}

// Whoever comes back to a won fight finds its floor bare: what its enemies left there is already his.
SerializableInventoryState PurseWithFallenLoot() {
  auto saved = Managers::Player->InRunInventory->ToSerializable();
  auto* floor = FightFloor::LootParent();
  if (!floor || !FightFloor::IsFightWon()) return saved;
  auto purse = engine::MakeShared<InventoryController>(&saved, InventoryType::InRun);
  for (auto* loot : floor->FindAll<LootableInventoryItemEntity>(engine::Include::Active))
    Guarded(loot, "saving what lies on the floor",
            [&] { purse->AddSilently(loot->ItemId(), loot->Amount()); });
  return purse->ToSerializable();
}

}  // namespace

void SaveManager::SaveOngoingRunState() {
  if (!IsInSavableRun()) return;
  auto& player = *CurrentPlayer();
  auto run = std::make_shared<SerializableOngoingRunState>();
  run->RunSetup = Managers::Run->RunSetup->ToSerializable();
  run->FloorState = CurrentFloorState();
  run->Inventory = PurseWithFallenLoot();
  if (const auto& gear = Managers::Player->InRunGear) run->Gear = gear->ToSerializable();
  for (const auto& bonus : player.CurrentRunBonuses) run->RunBonusStates.push_back(bonus->ToSerializable());
  run->SequenceState = player.Sequence->ToSerializable();
  run->PlayerAttributes = CurrentPlayerFighter()->Attributes.ToSerializable();
  const auto& discarded = player.Sequence->RecentlyDiscardedSkills;
  run->RecentlyDiscardedSkills.assign(discarded.begin(), discarded.end());
  run->RunTimer = Managers::Run->RunTime();
  if (const auto& upgrades = Managers::Run->RunSetup->RunRandomUpgrades)
    run->RerolledOffers = upgrades->RerolledOffers;
  _onGoingRunState = std::move(run);
  WriteOngoingRun();
}

// What it was paid with is gone from the progression that is saved now, and its first room is still far.
void SaveManager::SaveBegunRun() {
  bool isOnItsWay =
      Managers::Run && Managers::Run->CurrentRunState() == CurrentRunState::InRun && !CurrentRoomController();
  if (isOnItsWay && !_onGoingRunState) SaveOngoingRunState();
}

void SaveManager::UpdatePlayerAttributesAndTimerAndReviveInOnGoingRunState() {
  if (!IsInSavableRun() || !_onGoingRunState) return;
  // A cleared room keeps what it was cleared with.
  auto floor = CurrentFloorState();
  if (floor && floor->RoomState == RoomState::Ongoing)
    _onGoingRunState->PlayerAttributes = CurrentPlayerFighter()->Attributes.ToSerializable();
  _onGoingRunState->RunTimer = Managers::Run->RunTime();
  const auto& setup = *Managers::Run->RunSetup;
  _onGoingRunState->RunSetup.UsedRevives = setup.UsedRevives;
  if (const auto& upgrades = setup.RunRandomUpgrades) {
    _onGoingRunState->RunSetup.RunRandomUpgrades.RemainingRerolls = upgrades->RemainingRerolls;
    _onGoingRunState->RerolledOffers = upgrades->RerolledOffers;
  }
  WriteOngoingRun();
}

void SaveManager::ChangeSequenceInOngoingRunState(
    const std::function<void(SerializablePlayerSequenceState&)>& change) {
  if (!IsInSavableRun() || !_onGoingRunState) return;
  change(_onGoingRunState->SequenceState);
  WriteOngoingRun();
}

void SaveManager::WriteOngoingRun() { _run.Watch(_folder->WriteRun(EncodeOngoingRun(*_onGoingRunState))); }

std::shared_ptr<const SerializableOngoingRunState> SaveManager::GetOngoingRunData() {
  auto file = _folder->ReadRun();
  if (file.Data.empty() && file.Error.empty()) return nullptr;
  if (file.Error.empty()) {
    auto content = DecodeOngoingRun(file.Data);
    if (auto* run = std::get_if<SerializableOngoingRunState>(&content))
      return _onGoingRunState = std::make_shared<SerializableOngoingRunState>(std::move(*run));
    const auto& unreadable = std::get<UnreadableSave>(content);
    file.Error = fmt::format("{}: {}", unreadable.Place, unreadable.Reason);
  }
  Log::Warning("Couldn't read on going run data, ignoring it. " + file.Error);
  return nullptr;
}

void SaveManager::ClearOngoingRunData() {
  _onGoingRunState = nullptr;  // or the next pause would write it back
  _folder->RemoveRun();
}

void SaveManager::ForgetAllRuns() {
  _onGoingRunState = nullptr;
  _folder->GiveUpAllRuns();
}

void SaveManager::SetOngoingRunAside() {
  _onGoingRunState = nullptr;
  _folder->SetRunAside();
}

bool SaveManager::SaveFinishedRun() {
  _onGoingRunState = nullptr;
  auto data = GetSerializedProgressionData();
  bool isWritten = data.has_value();
  auto ticket = _folder->WriteFinishedRun(Managers::Progression->ProgressionState->AttemptedRunsCount,
                                          std::move(data), Metadata());
  if (isWritten) _save.Watch(ticket);
  FinishWriting();
  return isWritten && ticket.HasSucceeded();
}

}  // namespace game
