#include "game/save/save_manager.h"

#include <fmt/format.h>

#include <algorithm>
#include <system_error>
#include <utility>

#include "engine/app/app.h"
#include "engine/clock.h"
#include "engine/crash_log.h"
#include "engine/errors.h"
#include "engine/guid.h"
#include "engine/log.h"
#include "engine/template.h"
#include "engine/world.h"
#include "game/app/env.h"
#include "game/core/managers.h"
#include "game/core/scenes/scene_load_manager.h"
#include "game/fighters/fighter_entity.h"
#include "game/floors/floor_generator.h"
#include "game/floors/floor_manager.h"
#include "game/hub/cutscenes_manager.h"
#include "game/player/player_entity.h"
#include "game/player/player_manager.h"
#include "game/player/player_sequence_handler.h"
#include "game/progression/gear_system_controller.h"
#include "game/progression/inventory_controller.h"
#include "game/progression/progression_manager.h"
#include "game/run/run_manager.h"
#include "game/run/run_setup.h"
#include "game/run/upgrades/run_bonus_controllers.h"
#include "game/save/save_file.h"
#include "game/ui/framework/global_ui_manager.h"
#include "game/ui/popups/save_conflict_popup.h"

namespace game {

using namespace engine;
namespace fs = std::filesystem;

REGISTER_TYPE(SaveManager);

namespace {
constexpr double GAME_SERVICES_TIMEOUT = 10;  // seconds of real time
constexpr const char* PREVIOUS_VERSION = "4.2.0";
constexpr size_t UnreadableFilesKept = 3;
constexpr uintmax_t LargestRunFile = 1 << 20;  // bytes; a real one has some thousand
constexpr const char* Extension = ".udf";

std::string Required(const char* key) {
  auto value = EnvUtils::Get(key);
  if (!value)
    throw OperationInvalid(
        "Missing env fields SAVE_METADATA_FILE_NAME, FULL_SAVE_FILE_NAME and ONGOING_RUN_SAVE_FILE_NAME");
  return *value;
}

fs::path WithSuffix(const fs::path& path, const std::string& suffix) {
  return path.parent_path() / (path.stem().string() + suffix + path.extension().string());
}

void Remove(const fs::path& path) {
  std::error_code error;
  fs::remove(path, error);
  if (error)
    Log::Error(fmt::format("{} could not be removed: {}", path.filename().string(), error.message()));
}

bool Rename(const fs::path& from, const fs::path& to) {
  std::error_code error;
  fs::rename(from, to, error);
  if (error)
    Log::Error(fmt::format("{} could not be renamed: {}", from.filename().string(), error.message()));
  return !error;
}

// Files of the folder whose names begin so, in the order of their names.
std::vector<fs::path> FilesWithPrefix(const fs::path& folder, const std::string& prefix) {
  std::vector<fs::path> found;
  std::error_code error;
  for (const auto& entry : fs::directory_iterator(folder, error))
    if (entry.path().filename().string().starts_with(prefix) && entry.path().extension() == Extension)
      found.push_back(entry.path());
  std::ranges::sort(found);
  return found;
}

// What an upgrade to today's form leaves for the running game to make up for. The last one leaves nothing.
bool WantsMigration(const Facts& facts) {
  return std::ranges::any_of(facts, [](const auto& fact) { return fact.first != "4.2.0_upgraded"; });
}
}  // namespace

SaveManager::SaveManager() = default;
SaveManager::~SaveManager() = default;

SaveManager::Place SaveManager::Place::Backup(const std::string& version) const {
  return {GetBackupPath(Name, version).string(), GetBackupPath(FullSave, version),
          GetBackupPath(Metadata, version)};
}

SaveManager::Place SaveManager::Place::LastGood() const {
  return {Name + "-last-good", WithSuffix(FullSave, "-last-good"), WithSuffix(Metadata, "-last-good")};
}

void SaveManager::OnCreated() {
  Managers::SaveManager = this;
  std::string fullSave = Required("FULL_SAVE_FILE_NAME"), run = Required("ONGOING_RUN_SAVE_FILE_NAME"),
              metadata = Required("SAVE_METADATA_FILE_NAME");
  _save.Name = fullSave;
  if (App::Exists()) {
    fs::path folder = App::Current().DataFolder();
    _save.FullSave = folder / (fullSave + Extension);
    _save.Metadata = folder / (metadata + Extension);
    _ongoingRunSavePath = folder / (run + Extension);
  }
  _key = std::make_unique<SaveKey>(EnvUtils::Get("SAVE_CIPHER_KEY").value_or(""));
  World::Current().Paused += {this, &SaveManager::OnAppPaused};
  World::Current().Quitting += {this, &SaveManager::OnQuitting};
}

void SaveManager::OnDestroyed() { FinishWriting(); }

void SaveManager::OnUpdate() {
  for (auto error = _writer.TakeError(); !error.empty(); error = _writer.TakeError())
    Log::Error(fmt::format("The game could not be saved, and tries again at the next occasion: {}", error));
}

void SaveManager::FinishWriting() {
  _writer.Finish();
  OnUpdate();
}

Duration SaveManager::PlayTime() const {
  return _playTimeOnStart + Duration::OfSeconds(GameClock.now - _loadedAt);
}

// ---- Loading ----

Routine SaveManager::LoadSavedData() { return LoadFrom(_save, false); }

Routine SaveManager::FetchRemoteCopy(std::string name, std::shared_ptr<RemoteSaveFile> copy) {
  if (!IsSignedIn()) {
    copy->State = RemoteSaveFile::State::Absent;  // nobody would write there, either
    co_return;
  }
  auto answer = std::make_shared<std::optional<RemoteSaveFile>>();
  RemoteSaves->Load(name, [answer](RemoteSaveFile file) { *answer = std::move(file); });
  co_await UntilOrRealSeconds([answer] { return answer->has_value(); }, GAME_SERVICES_TIMEOUT);
  if (*answer) *copy = **answer;
}

Routine SaveManager::LoadFrom(Place place, bool isBackup) {
  auto remote = std::make_shared<RemoteSaveFile>();
  co_await FetchRemoteCopy(place.Name, remote);
  _writer.Finish();
  auto local = GetLocalSaveFile(place.FullSave, place.Metadata);
  bool hasRemote = remote->IsValid();
  bool hasLocal = !local.Data.empty() && (local.PlayTime.Ticks > 0 || !hasRemote);
  if (!local.DataError.empty()) Log::Error(fmt::format("The save can't be read: {}", local.DataError));
  Log::Info(fmt::format(
      "hasLoadedRemoteSavedGame: {}\nhasValidLocalSave: {}. local save size: {}. local play time: "
      "{}\nhasValidRemoteSave: {}. remote save size: {}. remote play time: {}\nsaveName: {}",
      remote->State != RemoteSaveFile::State::Unknown, hasLocal, local.Data.size(),
      local.PlayTime.TotalSeconds(), hasRemote, remote->Data.size(), remote->PlayTime.TotalSeconds(),
      place.Name));

  bool useRemote = hasRemote && !hasLocal;
  bool isAhead = hasRemote && hasLocal && local.PlayTime < remote->PlayTime;
  if (isAhead) {
    auto choice = std::make_shared<std::optional<bool>>();
    SaveConflictPopup::Open(
        local.PlayTime, remote->PlayTime, [choice] { *choice = false; }, [choice] { *choice = true; });
    co_await Until([choice] { return choice->has_value(); });
    useRemote = **choice;
  }
  _mayWriteRemoteCopy = remote->State != RemoteSaveFile::State::Unknown;

  if (useRemote) {
    Log::Info("Using remote save file");
    // One that has lost its play time may still be what the player wants back.
    if (!local.Data.empty() && !isAhead) SetAside(place.FullSave);
    if (UseSaveFile({remote->Data, remote->PlayTime}) == Outcome::Unreadable) UseLastGoodOrNew(place, {});
    if (isAhead) ClearOngoingRunData();
  } else if (hasLocal) {
    Log::Info("Using local save file");
    if (UseSaveFile({local.Data, local.PlayTime}) == Outcome::Unreadable) {
      SetAside(place.FullSave);
      UseLastGoodOrNew(place, *remote);
    }
  } else if (!local.DataError.empty()) {
    UseLastGoodOrNew(place, *remote);
  } else if (!isBackup) {
    Log::Info("Creating new save file");
    InitializeSaveDataAsNew();
  }
  _hasLoadedSaveFile = true;
  ReturnOrForgetFinishedRun();
}

SaveManager::Outcome SaveManager::UseSaveFile(const Candidate& save) {
  CrashLog::SetKey("Save buffer size", std::to_string(save.Data.size()));
  auto decoded = DecodeFullSave(save.Data, *_key, GameClock.LocalNow());
  // The old controllers must not write over what was chosen.
  HasInitializedProgressionObjects = false;

  if (auto* loaded = std::get_if<LoadedSave>(&decoded)) {
    FullSave = std::make_unique<SerializableFullSaveState>(std::move(loaded->FullSave));
    VersionUpgradeExtraData = std::move(loaded->VersionUpgradeExtraData);
    _playTimeOnStart = save.PlayTime;
    _loadedAt = _hasLoadedSaveFile ? GameClock.now : 0;  // what passed before the first one counts, too
    for (auto& backup : loaded->Backups) WriteSaveFile(_save.Backup(backup.Version), std::move(backup.Body));
    if (VersionUpgradeExtraData.empty()) {
      AllowSaving(SaveBlock::Upgrade);
    } else {
      BlockSaving(SaveBlock::Upgrade);
      ClearOngoingRunData();  // its records have no version
    }
    if (KeepsFiles()) WriteLocal(_save.LastGood(), save.Data);
    return Outcome::Loaded;
  }
  if (auto* newer = std::get_if<NewerSave>(&decoded)) {
    Log::Error(fmt::format("The save is of the newer version {}", newer->Version));
    FullSave.reset();
    BlockSaving(SaveBlock::NewerVersion);
    if (Managers::GlobalUi)
      Managers::GlobalUi->OpenSimpleBlockingPopup(_saveVersionIsMoreRecentMessage.Text());
    return Outcome::Newer;
  }

  auto& unreadable = std::get<UnreadableSave>(decoded);
  VersionUpgradeExtraData = {};
  std::string reason = fmt::format("{}: {}", unreadable.Place, unreadable.Reason);
  Log::Error("Unable to deserialize saved data, creating empty save data.");
  Log::Error(reason);
  for (auto& backup : unreadable.Backups) WriteSaveFile(_save.Backup(backup.Version), std::move(backup.Body));
  if (!unreadable.Backups.empty()) {  // its upgrade failed
    SendSaveFileToChatServer(NewGuid(), "Error while upgrading a save");
    if (Managers::GlobalUi) Managers::GlobalUi->OpenSimplePopup(_saveUpgradeErrorMessage.Text());
  }
  return Outcome::Unreadable;
}

// Nothing that can't be read is lost: it stays beside the others, the newest three of it.
void SaveManager::SetAside(const fs::path& path) {
  std::error_code error;
  if (!KeepsFiles() || !fs::exists(path, error)) return;
  auto now = GameClock.LocalNow();
  Rename(path, WithSuffix(path, fmt::format("-unreadable-{}", now.Ticks())));
  auto kept = FilesWithPrefix(path.parent_path(), path.stem().string() + "-unreadable-");
  for (size_t i = 0; i + UnreadableFilesKept < kept.size(); ++i) Remove(kept[i]);
}

void SaveManager::UseLastGoodOrNew(const Place& place, const RemoteSaveFile& remote) {
  auto lastGood = GetLocalSaveFile(place.LastGood().FullSave, place.LastGood().Metadata);
  std::vector<Candidate> candidates;
  if (!lastGood.Data.empty()) candidates.push_back({lastGood.Data, lastGood.PlayTime});
  if (remote.IsValid()) candidates.push_back({remote.Data, remote.PlayTime});
  std::ranges::stable_sort(candidates, std::greater(), &Candidate::PlayTime);
  for (const auto& candidate : candidates)
    if (UseSaveFile(candidate) != Outcome::Unreadable) return;
  InitializeSaveDataAsNew();
}

void SaveManager::InitializeSaveDataAsNew() {
  _playTimeOnStart = {};
  _loadedAt = _hasLoadedSaveFile ? GameClock.now : 0;
  FullSave = std::make_unique<SerializableFullSaveState>();
  VersionUpgradeExtraData = {};
  AllowSaving(SaveBlock::Upgrade);
  if (Managers::Progression) Managers::Progression->Initialize(*FullSave);
  ClearOngoingRunData();
}

void SaveManager::StartSaving() {
  HasInitializedProgressionObjects = true;
  if (!WantsMigration(VersionUpgradeExtraData)) {
    AllowSaving(SaveBlock::Upgrade);
    VersionUpgradeExtraData = {};
  } else {
    Log::Warning("An old save is played, but not written: nothing moves what its upgrade left over yet.");
  }
}

// ---- Saving ----

void SaveManager::UpdateFullSaveData() { Managers::Progression->StoreIn(*FullSave); }

WriteTicket SaveManager::WriteLocal(const Place& place, Bytes data) {
  if (!KeepsFiles()) return {};
  return _writer.Write([place, data = std::move(data), playTime = PlayTime()] {
    return WriteLocalSaveFile(place.FullSave, place.Metadata, data, playTime);
  });
}

WriteTicket SaveManager::WriteSaveFile(const Place& place, Bytes data) {
  // A backup goes up unasked; the save itself only where nothing better can be lost.
  if (IsSignedIn() && (_mayWriteRemoteCopy || place.Name != _save.Name))
    RemoteSaves->Store(place.Name, data, PlayTime());
  return WriteLocal(place, std::move(data));
}

WriteTicket SaveManager::SaveCurrentProgressionInLocal() {
  if (!_hasLoadedSaveFile || !HasInitializedProgressionObjects || !FullSave || !CanSaveCurrentRuntimeState())
    return {};
  UpdateFullSaveData();
  return WriteLocal(_save, EncodeFullSave(*FullSave, *_key));
}

WriteTicket SaveManager::WriteDefaultSaveFile() {
  if (!HasInitializedProgressionObjects || !FullSave || !CanSaveCurrentRuntimeState()) return {};
  UpdateFullSaveData();
  return WriteSaveFile(_save, EncodeFullSave(*FullSave, *_key));
}

Routine SaveManager::SyncProgressionData() {
  SaveCurrentProgressionInLocal();
  auto remote = std::make_shared<RemoteSaveFile>();
  co_await FetchRemoteCopy(_save.Name, remote);
  if (remote->State == RemoteSaveFile::State::Unknown) co_return;  // the next time

  if (!remote->IsValid() || remote->PlayTime <= PlayTime()) {
    _mayWriteRemoteCopy = true;
    WriteDefaultSaveFile();
    co_return;
  }
  co_await Until([] { return !IsCutsceneRunning(); });  // no press would reach the question
  SaveConflictPopup::Open(
      PlayTime(), remote->PlayTime,
      [self = Ref(this)] {
        self->_mayWriteRemoteCopy = true;
        self->WriteDefaultSaveFile();
      },
      [self = Ref(this), remote] {
        if (self->UseSaveFile({remote->Data, remote->PlayTime}) == Outcome::Unreadable) return;
        self->_mayWriteRemoteCopy = true;
        self->ClearOngoingRunData();
        Managers::SceneLoad->ShowBlackOverlayThenLoadScene("StartScreen", -1);
      });
}

void SaveManager::DeleteHalcyonCloudSave() {
  if (IsSignedIn()) RemoteSaves->Delete(_save.Name);
}

void SaveManager::SaveWhatMattersNow() {
  SaveCurrentProgressionInLocal();
  UpdatePlayerAttributesAndTimerAndReviveInOnGoingRunState();
  FinishWriting();
}

void SaveManager::OnAppPaused(bool) {
  if (!EnvUtils::IsInEditor()) SaveWhatMattersNow();
}

void SaveManager::OnQuitting() { SaveWhatMattersNow(); }

// ---- The run that goes on ----

void SaveManager::SaveOngoingRunState() {
  auto& run = Managers::Run;
  if (!run || run->CurrentRunState() == CurrentRunState::None || !CanSaveCurrentRuntimeState()) return;
  auto& player = *CurrentPlayer();
  auto state = std::make_shared<SerializableOngoingRunState>();
  state->RunSetup = run->RunSetup->ToSerializable();
  if (Managers::Floor && Managers::Floor->FloorGenerator && Managers::Floor->FloorGenerator->RoomController)
    state->FloorState = Managers::Floor->FloorGenerator->ToSerializable();
  state->Inventory = Managers::Player->InRunInventory->ToSerializable();
  state->Gear = Managers::Player->InRunGear->ToSerializable();
  for (const auto& bonus : player.CurrentRunBonuses) state->RunBonusStates.push_back(bonus->ToSerializable());
  state->SequenceState = player.Sequence->ToSerializable();
  state->PlayerAttributes = player.Fighter()->Attributes.ToSerializable();
  state->RecentlyDiscardedSkills = {player.Sequence->RecentlyDiscardedSkills.begin(),
                                    player.Sequence->RecentlyDiscardedSkills.end()};
  state->RunTimer = run->RunTime();
  _onGoingRunState = std::move(state);
  WriteOngoingRun();
}

void SaveManager::UpdatePlayerAttributesAndTimerAndReviveInOnGoingRunState() {
  auto& run = Managers::Run;
  if (!run || run->CurrentRunState() == CurrentRunState::None || !CanSaveCurrentRuntimeState() ||
      !_onGoingRunState)
    return;
  auto room = CurrentRoomController();
  if (room && room->RoomState == RoomState::Ongoing)
    _onGoingRunState->PlayerAttributes = CurrentPlayerFighter()->Attributes.ToSerializable();
  _onGoingRunState->RunTimer = run->RunTime();
  _onGoingRunState->RunSetup.UsedRevives = run->RunSetup->UsedRevives;
  WriteOngoingRun();
}

void SaveManager::ChangeSequenceInOngoingRunState(
    const std::function<void(SerializablePlayerSequenceState&)>& change) {
  if (!_onGoingRunState) return;
  change(_onGoingRunState->SequenceState);
  WriteOngoingRun();
}

void SaveManager::WriteOngoingRun() {
  if (!KeepsFiles()) return;
  _writer.Write([path = _ongoingRunSavePath, data = EncodeOngoingRun(*_onGoingRunState)] {
    return WriteWhole(path, data);
  });
}

std::shared_ptr<const SerializableOngoingRunState> SaveManager::GetOngoingRunData() {
  if (_onGoingRunState || !KeepsFiles()) return _onGoingRunState;
  _writer.Finish();
  std::error_code error;
  auto size = fs::file_size(_ongoingRunSavePath, error);
  if (error || size == 0) return nullptr;
  Bytes data;
  FileError reason = size > LargestRunFile ? "it is too large" : ReadWhole(_ongoingRunSavePath, data);
  if (reason.empty()) {
    auto decoded = DecodeOngoingRun(data);
    if (auto* run = std::get_if<SerializableOngoingRunState>(&decoded)) {
      _onGoingRunState = std::make_shared<SerializableOngoingRunState>(std::move(*run));
      return _onGoingRunState;
    }
    reason = std::get<UnreadableSave>(decoded).Reason;
  }
  Log::Warning(fmt::format("Couldn't read on going run data, ignoring it. {}", reason));
  return nullptr;
}

void SaveManager::ClearOngoingRunData() {
  _onGoingRunState = nullptr;  // or a pause would write it back
  if (!KeepsFiles()) return;
  _writer.Finish();
  Remove(_ongoingRunSavePath);
}

void SaveManager::SetOngoingRunAside() {
  _onGoingRunState = nullptr;
  _writer.Finish();
  SetAside(_ongoingRunSavePath);
}

// Two files can't change at once. So the run first gets the number under which it will have been counted.
bool SaveManager::SaveFinishedRun() {
  _onGoingRunState = nullptr;
  if (!KeepsFiles()) return true;
  _writer.Finish();
  UpdateFullSaveData();
  auto finished =
      WithSuffix(_ongoingRunSavePath, fmt::format("-finished-{}", FullSave->Progression->AttemptedRunsCount));
  std::error_code error;
  if (fs::exists(_ongoingRunSavePath, error) && !Rename(_ongoingRunSavePath, finished))
    Remove(_ongoingRunSavePath);
  auto ticket = SaveCurrentProgressionInLocal();
  FinishWriting();
  if (!ticket.HasSucceeded()) return false;
  if (fs::exists(finished, error)) Remove(finished);
  return true;
}

void SaveManager::ReturnOrForgetFinishedRun() {
  if (!KeepsFiles() || !FullSave) return;
  std::string prefix = _ongoingRunSavePath.stem().string() + "-finished-";
  int counted = FullSave->Progression ? FullSave->Progression->AttemptedRunsCount : 0;
  for (const auto& file : FilesWithPrefix(_ongoingRunSavePath.parent_path(), prefix)) {
    int number = std::atoi(file.stem().string().substr(prefix.size()).c_str());
    if (counted >= number)
      Remove(file);
    else
      Rename(file, _ongoingRunSavePath);
  }
}

// ---- Backups ----

Routine SaveManager::HasBackupSaveFile(std::function<void(bool)> notifyWhenDone,
                                       std::optional<std::string> backupVersion) {
  auto place = _save.Backup(backupVersion.value_or(PREVIOUS_VERSION));
  auto remote = std::make_shared<RemoteSaveFile>();
  co_await FetchRemoteCopy(place.Name, remote);
  _writer.Finish();
  notifyWhenDone(remote->IsValid() || !GetLocalSaveFile(place.FullSave, place.Metadata).Data.empty());
}

Routine SaveManager::UseBackupSaveFile(std::optional<std::string> backupVersion) {
  auto version = backupVersion.value_or(PREVIOUS_VERSION);
  auto exists = std::make_shared<bool>(false);
  co_await HasBackupSaveFile([exists](bool found) { *exists = found; }, version);
  if (!*exists) {
    Log::Error(fmt::format("There is no backup of version {}", version));
    co_return;
  }
  co_await LoadFrom(_save.Backup(version), true);
  Managers::SceneLoad->ShowBlackOverlayThenLoadScene("StartScreen", -1);
}

void SaveManager::RemoveBetaSaveFiles() {
  if (!KeepsFiles()) return;
  auto inUse = {_save.Name, _save.Metadata.stem().string(), _ongoingRunSavePath.stem().string()};
  for (const auto& file : FilesWithPrefix(_ongoingRunSavePath.parent_path(), "")) {
    std::string name = file.stem().string();
    bool isUsed = std::ranges::any_of(inUse, [&](const auto& used) { return name.starts_with(used); });
    if (!isUsed && name.find("beta") != std::string::npos) Remove(file);
  }
}

void SaveManager::SendSaveFileToChatServer(const std::string& caseId, const std::string& chatServerMessage) {
  Log::Warning(fmt::format("Nobody can be told yet: case id: {} - {}", caseId, chatServerMessage));
}

void SaveCurrentProgression() {
  if (Managers::SaveManager) Managers::SaveManager->SaveCurrentProgressionInLocal();
}

}  // namespace game
