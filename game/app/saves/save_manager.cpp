#include "game/app/saves/save_manager.h"

#include <fmt/format.h>

#include <utility>
#include <variant>

#include "engine/app/app.h"
#include "engine/clock.h"
#include "engine/crash_log.h"
#include "engine/errors.h"
#include "engine/guid.h"
#include "engine/log.h"
#include "engine/template.h"
#include "engine/world.h"
#include "game/app/env.h"
#include "game/app/links/chat_server.h"
#include "game/core/managers.h"
#include "game/core/scenes/scene_load_manager.h"
#include "game/core/settings_manager.h"
#include "game/fighters/fighter_entity.h"
#include "game/floors/floor_manager.h"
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
#include "game/save/save_file.h"
#include "game/save/save_folder.h"
#include "game/ui/framework/global_ui_manager.h"
#include "game/ui/popups/save_conflict_popup.h"

namespace game {

using namespace engine;

REGISTER_TYPE(SaveManager);

namespace {

constexpr double GAME_SERVICES_TIMEOUT = 10;  // seconds of real time
constexpr const char* PREVIOUS_VERSION = "4.2.0";
constexpr const char* StartScreen = "StartScreen";

std::string EnvField(const char* key) {
  auto value = EnvUtils::Get(key);
  if (!value)
    throw OperationInvalid(
        "Missing env fields SAVE_METADATA_FILE_NAME, FULL_SAVE_FILE_NAME and ONGOING_RUN_SAVE_FILE_NAME");
  return *value;
}

}  // namespace

// A save that could be used.
struct SaveManager::Candidate {
  Bytes Data{};
  Duration PlayTime{};
  std::optional<SaveContent> Content{};  // nothing when there is no such save

  bool IsUsable() const { return Content && !std::holds_alternative<UnreadableSave>(*Content); }
  bool IsDamaged() const { return Content && std::holds_alternative<UnreadableSave>(*Content); }
};

struct SaveManager::Choice {
  Candidate Save;     // not usable when there is none
  Candidate Damaged;  // the one on the device, when it can't be read
  bool SetsLocalAside = false, ForgetsRuns = false;
};

SaveManager::SaveManager() = default;
SaveManager::~SaveManager() = default;

void SaveManager::OnCreated() {
  Managers::SaveManager = this;
  SaveFolder::FileNames names{.FullSave = EnvField("FULL_SAVE_FILE_NAME"),
                              .Metadata = EnvField("SAVE_METADATA_FILE_NAME"),
                              .Run = EnvField("ONGOING_RUN_SAVE_FILE_NAME")};
  // Worlds without an app belong to tests.
  auto folder = App::Exists() ? App::Current().DataFolder() : std::filesystem::temp_directory_path();
  _folder = std::make_unique<SaveFolder>(folder, names);
  _key = std::make_unique<SaveKey>(EnvUtils::Get("SAVE_CIPHER_KEY").value_or(""));
  World::Current().Paused += {this, &SaveManager::OnPaused};
  World::Current().Quitting += {this, &SaveManager::SaveBeforeLeaving};
}

void SaveManager::OnDestroyed() { FinishWriting(); }

void SaveManager::OnUpdate() {
  for (auto error = _folder->TakeError(); !error.empty(); error = _folder->TakeError())
    Log::Error("Something could not be saved, and waits for the next occasion: " + error);
  if (!_isSaving || !_lastSave.IsOver()) return;
  _isSaving = false;
  if (_lastSave.HasSucceeded()) Log::Info("Writing local saved game data succeeded");
}

void SaveManager::FinishWriting() {
  _folder->Finish();
  OnUpdate();
}

Duration SaveManager::PlayTime() const {
  return _playTimeOnStart + Duration::OfSeconds(GameClock.now - _countsPlayTimeFrom);
}

// What passed before the first save was there counts, too.
void SaveManager::CountPlayTimeFrom(Duration playTime) {
  _playTimeOnStart = playTime;
  _countsPlayTimeFrom = std::exchange(_hasLoadedSaveFile, true) ? GameClock.now : 0;
}

// Loading.

Routine SaveManager::LoadSavedData() {
  auto choice = std::make_shared<Choice>();
  co_await Choose(_folder->Save(), choice);
  if (choice->Damaged.IsDamaged()) {
    TellUnreadable(choice->Damaged);
    LocalizedText whatNow("Saves", choice->Save.IsUsable() ? "Damaged" : "Lost");
    Managers::GlobalUi->InstantiatePopup("Popup - SaveUpgradeError")
        .GetInChildren<SimplePopup>()
        .Initialize(whatNow.Text(), {});
  }
  if (choice->SetsLocalAside) _folder->SetSaveAside();
  if (choice->ForgetsRuns) ForgetAllRuns();

  if (choice->Save.IsUsable()) {
    UseSaveFile(std::move(choice->Save));
  } else {
    Log::Info("Creating new save file");
    InitializeSaveDataAsNew();
  }
  if (FullSave)
    _folder->SettleFinishedRun(FullSave->Progression ? FullSave->Progression->AttemptedRunsCount : 0);
}

Routine SaveManager::FetchRemoteCopy(std::string name, RemoteCopy copy) {
  if (!IsSignedIn()) co_return;
  auto answer = std::make_shared<std::optional<RemoteSaveFile>>();
  RemoteSaves->Load(name, [answer](RemoteSaveFile file) { *answer = std::move(file); });
  co_await UntilOrRealSeconds([answer] { return answer->has_value(); }, GAME_SERVICES_TIMEOUT);
  if (*answer) *copy = **answer;  // one that comes later is nobody's any more
}

SaveManager::Candidate SaveManager::Read(Bytes data, Duration playTime) const {
  auto content = DecodeFullSave(data, *_key, GameClock.LocalNow());
  return {std::move(data), playTime, std::move(content)};
}

SaveManager::Candidate SaveManager::ReadLocal(const SavePlace& place) const {
  auto local = _folder->Read(place);
  if (!local.MetadataError.empty()) Log::Error(local.MetadataError);
  if (!local.DataError.empty()) return {.Content = UnreadableSave{"the file", local.DataError}};
  Log::Info(fmt::format("Reading local saved game data succeeded. File length: {}. Play time: {} s",
                        local.Data.size(), local.PlayTime.TotalSeconds()));
  return local.Data.empty() ? Candidate() : Read(std::move(local.Data), local.PlayTime);
}

// Which of the saves of this name to go on with. It changes nothing yet.
Routine SaveManager::Choose(SavePlace place, std::shared_ptr<Choice> choice) {
  auto copy = std::make_shared<RemoteSaveFile>();
  co_await FetchRemoteCopy(place.Name, copy);
  bool isBackup = place.Name != _folder->Save().Name;
  auto local = ReadLocal(place), remote = copy->IsValid() ? Read(copy->Data, copy->PlayTime) : Candidate();
  if (remote.IsDamaged()) Log::Error("The save in the cloud can't be read");
  bool isLost = !isBackup && !local.IsUsable();
  if (isLost) choice->Damaged = std::exchange(local, ReadLocal(_folder->LastGood()));

  bool hasRemote = remote.IsUsable(), hasLocal = local.IsUsable() && (local.PlayTime.Ticks > 0 || !hasRemote);
  Log::Info(
      fmt::format("hasLoadedRemoteSavedGame: {}\n"
                  "hasValidLocalSave: {}. local save size: {}. local play time: {} s\n"
                  "hasValidRemoteSave: {}. remote save size: {}. remote play time: {} s\n"
                  "saveName: {}",
                  copy->State != RemoteSaveFile::Presence::Unknown, hasLocal, local.Data.size(),
                  local.PlayTime.TotalSeconds(), hasRemote, remote.Data.size(),
                  remote.PlayTime.TotalSeconds(), place.Name));

  bool isRemoteAhead = hasRemote && local.PlayTime < remote.PlayTime;
  auto keepsRemote = std::make_shared<bool>(hasRemote && (!hasLocal || isRemoteAhead));
  bool asks = hasLocal && isRemoteAhead && !isLost;
  if (asks) co_await AskWhichToKeep(local.PlayTime, remote.PlayTime, keepsRemote);

  // A backup that was taken back may be behind the save in the cloud: the next sync asks.
  bool isNothingAhead = copy->State != RemoteSaveFile::Presence::Unknown &&
                        (!copy->IsValid() || copy->PlayTime <= local.PlayTime);
  _mayWriteRemoteCopy = !isBackup && (isNothingAhead || asks || *keepsRemote);

  // One that has lost its play time may still be what the player wants back.
  choice->SetsLocalAside = choice->Damaged.IsDamaged() || (*keepsRemote && !hasLocal && local.IsUsable());
  choice->ForgetsRuns = asks && *keepsRemote;
  choice->Save = std::move(*keepsRemote ? remote : local);
  if (choice->Save.IsUsable()) Log::Info(*keepsRemote ? "Using remote save file" : "Using local save file");
}

Routine SaveManager::AskWhichToKeep(Duration local, Duration remote, std::shared_ptr<bool> keepsRemote) {
  auto answer = std::make_shared<std::optional<bool>>();
  while (!*answer) {  // a scene that ends may take the question with it
    auto popup = SaveConflictPopup::Open(
        local, remote, [answer] { *answer = false; }, [answer] { *answer = true; });
    co_await Until([answer, popup] { return answer->has_value() || !popup; });
  }
  *keepsRemote = **answer;
}

void SaveManager::UseSaveFile(Candidate save) {
  HasInitializedProgressionObjects = false;  // what is built from the old one must not be written over it
  CountPlayTimeFrom(save.PlayTime);
  CrashLog::SetKey("Save buffer size", std::to_string(save.Data.size()));
  FullSave.reset();
  VersionUpgradeExtraData = {};
  AllowSaving(SaveBlock::Upgrade);
  AllowSaving(SaveBlock::NewerVersion);

  if (auto* newer = std::get_if<NewerSave>(&*save.Content)) {
    Log::Warning("The save comes from the newer version " + newer->Version);
    BlockSaving(SaveBlock::NewerVersion);
    _mayWriteRemoteCopy = false;
    return TellNewerVersion();
  }
  auto& loaded = std::get<LoadedSave>(*save.Content);
  FullSave = std::make_unique<SerializableFullSaveState>(std::move(loaded.FullSave));
  VersionUpgradeExtraData = std::move(loaded.VersionUpgradeExtraData);
  for (auto& backup : loaded.Backups) WriteSaveFile(_folder->Backup(backup.Version), std::move(backup.Body));
  if (loaded.Version != CurrentSaveVersion) {
    BlockSaving(SaveBlock::Upgrade);
    ForgetAllRuns();  // their records have no version
  }
  if (FullSave->Progression)  // some versions were never carried on, and read as empty
    _folder->Write(_folder->LastGood(), std::move(save.Data), save.PlayTime);
}

// Where there is an earlier save, the player isn't locked out: one damaged bit makes a version look newer,
// too.
void SaveManager::TellNewerVersion() {
  auto message = _saveVersionIsMoreRecentMessage.Text();
  if (!ReadLocal(_folder->LastGood()).IsUsable()) return Managers::GlobalUi->OpenSimpleBlockingPopup(message);
  Managers::GlobalUi->InstantiatePopup("Popup - SaveIsNewer")
      .GetInChildren<SimplePopup>()
      .Initialize(message, [self = Ref(this)] { self->UseEarlierSave(); });
}

void SaveManager::UseEarlierSave() {
  auto save = ReadLocal(_folder->Save());  // the newer one may have come from the cloud
  if (!save.IsUsable() || std::holds_alternative<NewerSave>(*save.Content)) {
    _folder->SetSaveAside();
    save = ReadLocal(_folder->LastGood());
  }
  UseSaveFile(std::move(save));
  Managers::SceneLoad->ShowBlackOverlayThenLoadScene(StartScreen, 0);
}

void SaveManager::TellUnreadable(const Candidate& save) {
  const auto& content = std::get<UnreadableSave>(*save.Content);
  Log::Error(fmt::format("Unable to deserialize saved data: {}: {}", content.Place, content.Reason));
  if (!content.Backups.empty()) {
    auto caseId = NewGuid();
    SendSaveFileToChatServer(caseId,
                             fmt::format("Error while upgrading save to version {}", CurrentSaveVersion));
    Log::Error("Failed to upgrade saved data with case id: " + caseId);
  }
  for (const auto& backup : content.Backups) WriteSaveFile(_folder->Backup(backup.Version), backup.Body);
}

void SaveManager::InitializeSaveDataAsNew() {
  CountPlayTimeFrom({});
  FullSave = std::make_unique<SerializableFullSaveState>();
  VersionUpgradeExtraData = {};
  AllowSaving(SaveBlock::Upgrade);
  Managers::Progression->Initialize(*FullSave);
  ForgetAllRuns();
  Managers::Settings->SetHasSeenLatestWhatsNewPopup(true);  // nothing is new to whoever has nothing old
}

// Saving.

bool SaveManager::CanWriteFullSave() const {
  return FullSave && HasInitializedProgressionObjects && CanSaveCurrentRuntimeState();
}

// Whatever goes wrong here must not end a purchase or a reward.
std::optional<Bytes> SaveManager::GetSerializedProgressionData() {
  std::optional<Bytes> data;
  if (!CanWriteFullSave()) return data;
  Guarded(this, "gathering the save", [&] {
    Managers::Progression->StoreIn(*FullSave);
    VersionUpgradeExtraData = {};  // what was made of it is in the save now
    data = EncodeFullSave(*FullSave, *_key);
  });
  return data;
}

WriteTicket SaveManager::SaveCurrentProgressionInLocal() {
  auto data = GetSerializedProgressionData();
  if (!data) return {};
  _isSaving = true;
  return _lastSave = _folder->Write(_folder->Save(), std::move(*data), PlayTime());
}

WriteTicket SaveManager::WriteDefaultSaveFile() {
  auto data = GetSerializedProgressionData();
  if (!data) return {};
  _isSaving = true;
  return _lastSave = WriteSaveFile(_folder->Save(), std::move(*data));
}

// A backup goes up unasked, the save itself only where nothing better is lost.
WriteTicket SaveManager::WriteSaveFile(const SavePlace& place, Bytes data) {
  bool isBackup = place.Name != _folder->Save().Name;
  if (IsSignedIn() && (isBackup || _mayWriteRemoteCopy)) RemoteSaves->Store(place.Name, data, PlayTime());
  return _folder->Write(place, std::move(data), PlayTime());
}

// It goes on when the scene that asked for it is over.
Routine SaveManager::SyncProgressionData() { co_await Ended(StartRoutine(SyncProgressionDataHandler())); }

Routine SaveManager::SyncProgressionDataHandler() {
  SaveCurrentProgressionInLocal();
  if (RemoteSaves && Managers::Settings->GetLoginType() == LoginType::HalcyonAccount) {
    auto refresh = StartRoutine(RemoteSaves->RefreshAuthenticationIfNeeded());
    auto isOver = [refresh] { return refresh.expired() || !refresh.lock()->IsRunning(); };
    co_await UntilOrRealSeconds(isOver, GAME_SERVICES_TIMEOUT);
  }
  auto copy = std::make_shared<RemoteSaveFile>();
  co_await FetchRemoteCopy(_folder->Save().Name, copy);
  _mayWriteRemoteCopy =
      copy->State != RemoteSaveFile::Presence::Unknown && (!copy->IsValid() || copy->PlayTime <= PlayTime());
  if (_mayWriteRemoteCopy || !copy->IsValid()) {
    if (_mayWriteRemoteCopy) WriteDefaultSaveFile();
    co_return;
  }

  auto remote = Read(copy->Data, copy->PlayTime);
  if (!remote.IsUsable()) {
    Log::Error("The save in the cloud can't be read");
    co_return;
  }
  co_await Until(
      [this] { return !_blocks.contains(SaveBlock::Cutscene); });  // no press would reach the question
  auto keepsRemote = std::make_shared<bool>();
  co_await AskWhichToKeep(PlayTime(), remote.PlayTime, keepsRemote);
  _mayWriteRemoteCopy = true;
  if (*keepsRemote) {
    UseSaveFile(std::move(remote));
    ForgetAllRuns();
    Managers::SceneLoad->ShowBlackOverlayThenLoadScene(StartScreen, 0);
  } else {
    WriteDefaultSaveFile();
  }
}

void SaveManager::DeleteHalcyonCloudSave() {
  if (IsSignedIn()) RemoteSaves->Delete(_folder->Save().Name);
}

void SaveManager::SaveBeforeLeaving() {
  SaveCurrentProgressionInLocal();
  UpdatePlayerAttributesAndTimerAndReviveInOnGoingRunState();
  FinishWriting();
}

// The run that goes on.

namespace {

bool IsInSavableRun() {
  return Managers::Run && Managers::Run->CurrentRunState() != CurrentRunState::None &&
         Managers::SaveManager->CanSaveCurrentRuntimeState();
}

std::optional<SerializableFloorState> CurrentFloorState() {
  if (!CurrentRoomController()) return std::nullopt;
  return Managers::Floor->FloorGenerator->ToSerializable();
}

}  // namespace

void SaveManager::SaveOngoingRunState() {
  if (!IsInSavableRun()) return;
  auto& player = *CurrentPlayer();
  auto run = std::make_shared<SerializableOngoingRunState>();
  run->RunSetup = Managers::Run->RunSetup->ToSerializable();
  run->FloorState = CurrentFloorState();
  run->Inventory = Managers::Player->InRunInventory->ToSerializable();
  if (const auto& gear = Managers::Player->InRunGear) run->Gear = gear->ToSerializable();
  for (const auto& bonus : player.CurrentRunBonuses) run->RunBonusStates.push_back(bonus->ToSerializable());
  run->SequenceState = player.Sequence->ToSerializable();
  run->PlayerAttributes = CurrentPlayerFighter()->Attributes.ToSerializable();
  const auto& discarded = player.Sequence->RecentlyDiscardedSkills;
  run->RecentlyDiscardedSkills.assign(discarded.begin(), discarded.end());
  run->RunTimer = Managers::Run->RunTime();
  _onGoingRunState = std::move(run);
  WriteOngoingRun();
}

void SaveManager::UpdatePlayerAttributesAndTimerAndReviveInOnGoingRunState() {
  if (!IsInSavableRun() || !_onGoingRunState) return;
  // A cleared room keeps what it was cleared with.
  auto floor = CurrentFloorState();
  if (floor && floor->RoomState == RoomState::Ongoing)
    _onGoingRunState->PlayerAttributes = CurrentPlayerFighter()->Attributes.ToSerializable();
  _onGoingRunState->RunTimer = Managers::Run->RunTime();
  _onGoingRunState->RunSetup.UsedRevives = Managers::Run->RunSetup->UsedRevives;
  WriteOngoingRun();
}

void SaveManager::ChangeSequenceInOngoingRunState(
    const std::function<void(SerializablePlayerSequenceState&)>& change) {
  if (!IsInSavableRun() || !_onGoingRunState) return;
  change(_onGoingRunState->SequenceState);
  WriteOngoingRun();
}

void SaveManager::WriteOngoingRun() { _folder->WriteRun(EncodeOngoingRun(*_onGoingRunState)); }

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
  _folder->RemoveAllRuns();
}

void SaveManager::SetOngoingRunAside() {
  _onGoingRunState = nullptr;
  _folder->SetRunAside();
}

bool SaveManager::SaveFinishedRun() {
  _onGoingRunState = nullptr;
  auto ticket = _folder->WriteFinishedRun(Managers::Progression->ProgressionState->AttemptedRunsCount,
                                          GetSerializedProgressionData(), PlayTime());
  FinishWriting();
  return ticket.HasSucceeded();
}

// Backups.

Routine SaveManager::HasBackupSaveFile(std::function<void(bool)> notifyWhenDone,
                                       std::optional<std::string> backupVersion) {
  auto place = _folder->Backup(backupVersion.value_or(PREVIOUS_VERSION));
  auto copy = std::make_shared<RemoteSaveFile>();
  co_await FetchRemoteCopy(place.Name, copy);
  notifyWhenDone(copy->IsValid() || !_folder->Read(place).Data.empty());
}

Routine SaveManager::UseBackupSaveFile(std::optional<std::string> backupVersion) {
  auto choice = std::make_shared<Choice>();
  co_await Choose(_folder->Backup(backupVersion.value_or(PREVIOUS_VERSION)), choice);
  if (!choice->Save.IsUsable()) {
    Managers::GlobalUi->OpenSimplePopup(_noBackupMessage.Text());
    co_return;
  }
  UseSaveFile(std::move(choice->Save));
  Managers::SceneLoad->ShowBlackOverlayThenLoadScene(StartScreen, 0);
}

void SaveManager::RemoveBetaSaveFiles() { _folder->RemoveBetaSaves(); }

void SaveManager::SendSaveFileToChatServer(const std::string& caseId, const std::string& chatServerMessage) {
  if (EnvUtils::IsInEditor()) return Log::Info(chatServerMessage);
  FinishWriting();
  ChatServerManager::UploadFileToChatServer(_folder->Save().FullSave,
                                            fmt::format("case id: {} - {}", caseId, chatServerMessage));
}

void SaveCurrentProgression() {
  if (Managers::SaveManager) Managers::SaveManager->SaveCurrentProgressionInLocal();
}

}  // namespace game
