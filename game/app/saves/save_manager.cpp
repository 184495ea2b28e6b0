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
#include "game/app/saves/save_chooser.h"
#include "game/app/shop/cash_shop_manager.h"
#include "game/core/managers.h"
#include "game/core/scenes/scene_load_manager.h"
#include "game/core/settings_manager.h"
#include "game/progression/progression_manager.h"
#include "game/save/save_file.h"
#include "game/save/save_folder.h"
#include "game/ui/framework/global_ui_manager.h"
#include "game/ui/popups/simple_popups.h"

namespace game {

using namespace engine;

REGISTER_TYPE(SaveManager);

namespace {

constexpr double LongestRefresh = 10;  // real seconds

std::string EnvField(const char* key) {
  auto value = EnvUtils::Get(key);
  if (!value)
    throw OperationInvalid(
        "Missing env fields SAVE_METADATA_FILE_NAME, FULL_SAVE_FILE_NAME and ONGOING_RUN_SAVE_FILE_NAME");
  return *value;
}

}  // namespace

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
  _chooser = std::make_unique<SaveChooser>(*_folder, *_key, RemoteSaves);
  World::Current().Paused += {this, &SaveManager::OnPaused};
  World::Current().Quitting += {this, &SaveManager::SaveBeforeLeaving};
}

void SaveManager::OnDestroyed() { FinishWriting(); }

Duration SaveManager::PlayTime() const {
  return _metadata.PlayTime + Duration::OfSeconds(GameClock.now - _countsPlayTimeFrom.value_or(0));
}

// What passed before the first save was there counts, too. Older games didn't write down which copies in the
// cloud they had made: that of an account may still be its own.
void SaveManager::BeginWith(SaveMetadata metadata) {
  _metadata = std::move(metadata);
  bool isOfAccount =
      _metadata.PlayTime.Ticks > 0 && Managers::Settings->GetLoginType() == LoginType::HalcyonAccount;
  if (!_metadata.CloudCopies && !isOfAccount) _metadata.CloudCopies.emplace();
  _countsPlayTimeFrom = _countsPlayTimeFrom ? GameClock.now : 0;
}

// Which save is played.

Routine SaveManager::LoadSavedData() {
  auto decision = std::make_shared<SaveDecision>();
  co_await _chooser->ChooseAtStart(decision);
  if (decision->Damaged.IsDamaged()) ReportDamaged(std::get<UnreadableSave>(*decision->Damaged.Content));
  bool hasSave = decision->Save.IsWhole();
  bool isAnyLost = decision->IsFileGone || decision->IsFromBackup || decision->Damaged.IsDamaged() ||
                   decision->SetsLastGoodAside || (!hasSave && decision->DamagedRemoteCopy.IsDamaged());
  const char* what = decision->IsFileGone     ? "Gone"
                     : !hasSave               ? "Lost"
                     : decision->IsFromBackup ? "Backup"
                                              : "Damaged";
  TakeOver(std::move(*decision));
  if (isAnyLost)
    Managers::GlobalUi->InstantiatePopup("Popup - SaveUpgradeError")
        .GetInChildren<SimplePopup>()
        .Initialize(LocalizedText("Saves", what).Text(), {});
}

void SaveManager::TakeOver(SaveDecision decision) {
  SettleRemoteCopy(decision);
  if (!decision.KeepsFileAsBackup.empty())
    _folder->KeepSaveAsBackup(decision.KeepsFileAsBackup);
  else if (decision.SetsFileAside)
    _folder->SetAside(_folder->Save());
  if (decision.SetsLastGoodAside) _folder->SetAside(_folder->LastGood());

  if (decision.Save.IsWhole()) return UseSaveFile(std::move(decision));
  Log::Info("Creating new save file");
  InitializeSaveDataAsNew();
}

void SaveManager::RestartWith(SaveDecision decision) {
  decision.Purchases = Managers::CashShop->ToSerializable().PurchasesDates;
  TakeOver(std::move(decision));
  Managers::SceneLoad->ShowBlackOverlayThenLoadScene("StartScreen", 0);
}

// Whatever belongs to it ends here: it must reach neither the next save nor the player.
void SaveManager::LeaveFormerSave() {
  if (!FullSave) return;
  if (auto sync = _sync.lock()) sync->Stop();
  Managers::GlobalUi->ForgetPopups();
  _hasToldThatNothingIsKept = false;
}

void SaveManager::SettleRemoteCopy(const SaveDecision& decision) {
  _mayReplaceRemoteCopy = decision.MayReplaceRemoteCopy;
  const auto& damaged = decision.DamagedRemoteCopy;
  if (!damaged.IsDamaged()) return;
  Log::Error("The save in the cloud can't be read");
  RemoteSaves->Store(_folder->Save().Name + "-unreadable", damaged.Data, damaged.PlayTime());
}

void SaveManager::UseSaveFile(SaveDecision decision) {
  LeaveFormerSave();
  auto& save = decision.Save;
  HasInitializedProgressionObjects = false;  // what is built from the old one must not be written over it
  BeginWith(save.Metadata);
  CrashLog::SetKey("Save buffer size", std::to_string(save.Data.size()));
  FullSave.reset();
  VersionUpgradeExtraData = {};
  AllowSaving(SaveBlock::Upgrade);
  AllowSaving(SaveBlock::NewerVersion);

  if (auto* newer = std::get_if<NewerSave>(&*save.Content)) {
    Log::Warning("The save comes from the newer version " + newer->Version);
    BlockSaving(SaveBlock::NewerVersion);
    StartRoutine(TellNewerVersion());
    return;
  }
  auto& loaded = std::get<LoadedSave>(*save.Content);
  FullSave = std::make_unique<SerializableFullSaveState>(std::move(loaded.FullSave));
  VersionUpgradeExtraData = std::move(loaded.VersionUpgradeExtraData);
  if (!decision.Purchases.empty()) {
    if (!FullSave->CashShop) FullSave->CashShop.emplace();
    StoreOrders::Owe(decision.Purchases, FullSave->CashShop->PurchasesDates);
  }
  for (auto& backup : loaded.Backups) WriteSaveFile(_folder->Backup(backup.Version), std::move(backup.Body));

  bool isUpgraded = loaded.Version != CurrentSaveVersion;
  if (isUpgraded) BlockSaving(SaveBlock::Upgrade);
  // One damaged bit makes the file's version look old, too. That costs neither the run nor the last good
  // save.
  bool isFromOldGame = isUpgraded && (decision.IsFromCloud || !_chooser->HasLoadedCurrentVersion());
  _isLastGoodOutdated = isFromOldGame;  // or runs that begin now would look as old as it
  if (decision.Runs == SaveDecision::RunFate::AreSetAside) SetOngoingRunAside();
  if (decision.Runs == SaveDecision::RunFate::AreForgotten || isFromOldGame) ForgetAllRuns();
  if (!FullSave->Progression) return;
  _folder->SettleFinishedRun(FullSave->Progression->AttemptedRunsCount);
  if (decision.MovesFile()) _folder->Write(_folder->Save(), save.Data, save.Metadata);
  if (!isUpgraded || isFromOldGame) _folder->Write(_folder->LastGood(), std::move(save.Data), save.Metadata);
}

// Where there is an earlier save, the player isn't locked out: one damaged bit makes a version look newer,
// too.
Routine SaveManager::TellNewerVersion() {
  auto earlier = std::make_shared<SaveDecision>();
  co_await _chooser->ChooseEarlier(earlier);
  auto message = _saveVersionIsMoreRecentMessage.Text();
  if (earlier->Save.IsWhole())
    Managers::GlobalUi->InstantiatePopup("Popup - SaveIsNewer")
        .GetInChildren<SimplePopup>()
        .Initialize(message, [self = Ref(this), earlier] { self->RestartWith(std::move(*earlier)); });
  else
    Managers::GlobalUi->OpenSimpleBlockingPopup(message);
}

void SaveManager::ReportDamaged(const UnreadableSave& save) {
  Log::Error(fmt::format("Unable to deserialize saved data: {}: {}", save.Place, save.Reason));
  if (!save.Backups.empty()) {
    auto caseId = NewGuid();
    SendSaveFileToChatServer(caseId,
                             fmt::format("Error while upgrading save to version {}", CurrentSaveVersion));
    Log::Error("Failed to upgrade saved data with case id: " + caseId);
  }
  for (const auto& backup : save.Backups) WriteSaveFile(_folder->Backup(backup.Version), backup.Body);
}

void SaveManager::InitializeSaveDataAsNew() {
  LeaveFormerSave();
  BeginWith({});
  FullSave = std::make_unique<SerializableFullSaveState>();
  VersionUpgradeExtraData = {};
  AllowSaving(SaveBlock::Upgrade);
  Managers::Progression->Initialize(*FullSave);
  ForgetAllRuns();
  Managers::Settings->SetHasSeenLatestWhatsNewPopup(true);  // nothing is new to whoever has nothing old
}

// Whoever asks while one is under way waits for that. It goes on when the scene that asked for it is over.
Routine SaveManager::SyncProgressionData() {
  if (auto sync = _sync.lock(); !sync || !sync->IsRunning())
    _sync = StartRoutine(SyncProgressionDataHandler());
  co_await Ended(_sync);
}

Routine SaveManager::SyncProgressionDataHandler() {
  _mayReplaceRemoteCopy = false;  // another device may have written it since
  SaveCurrentProgressionInLocal();
  if (RemoteSaves && Managers::Settings->GetLoginType() == LoginType::HalcyonAccount) {
    auto refresh = StartRoutine(RemoteSaves->RefreshAuthenticationIfNeeded());
    co_await UntilOrRealSeconds(Ended(refresh).isOver, LongestRefresh);
  }
  auto decision = std::make_shared<SaveDecision>();
  co_await _chooser->ChooseWhilePlaying(decision);
  if (decision->Save.IsWhole()) {
    RestartWith(std::move(*decision));
  } else {
    SettleRemoteCopy(*decision);
    if (decision->KnownRemoteCopy) _metadata.GoOnFrom(*decision->KnownRemoteCopy);
    if (!decision->Purchases.empty()) Managers::CashShop->BringPurchases(decision->Purchases);
    if (_mayReplaceRemoteCopy) WriteDefaultSaveFile();
  }
}

void SaveManager::DeleteHalcyonCloudSave() {
  if (IsSignedIn()) RemoteSaves->Delete(_folder->Save().Name);
}

// Backups.

Routine SaveManager::HasBackupSaveFile(std::function<void(bool)> notifyWhenDone,
                                       std::optional<std::string> backupVersion) {
  auto backup = std::make_shared<SaveCopy>();
  co_await _chooser->FindBackup(backupVersion, backup);
  notifyWhenDone(backup->IsPlayable());
}

Routine SaveManager::UseBackupSaveFile(std::optional<std::string> backupVersion) {
  auto backup = std::make_shared<SaveCopy>();
  co_await _chooser->FindBackup(backupVersion, backup);
  if (backup->IsPlayable())
    RestartWith({.Save = std::move(*backup), .Runs = SaveDecision::RunFate::AreForgotten});
  else
    Managers::GlobalUi->OpenLateAnswer(
        [text = _noBackupMessage.Text()] { Managers::GlobalUi->OpenSimplePopup(text); });
}

void SaveManager::RemoveBetaSaveFiles() { _folder->RemoveBetaSaves(); }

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
    if (_isLastGoodOutdated) RenewLastGoodWith(*data);
  });
  return data;
}

void SaveManager::RenewLastGoodWith(const Bytes& data) {
  if (!std::holds_alternative<LoadedSave>(DecodeFullSave(data, *_key, GameClock.LocalNow()))) return;
  _folder->Write(_folder->LastGood(), data, Metadata());
  _isLastGoodOutdated = false;
}

WriteTicket SaveManager::SaveCurrentProgressionInLocal() {
  SaveBegunRun();
  auto data = GetSerializedProgressionData();
  if (!data) return {};
  return _save.Watch(_folder->Write(_folder->Save(), std::move(*data), Metadata()));
}

WriteTicket SaveManager::WriteDefaultSaveFile() {
  SaveBegunRun();
  auto data = GetSerializedProgressionData();
  if (!data) return {};
  return _save.Watch(WriteSaveFile(_folder->Save(), std::move(*data)));
}

// A backup goes up unasked, the save itself only where nothing better is lost.
WriteTicket SaveManager::WriteSaveFile(const SavePlace& place, Bytes data) {
  bool isBackup = place.Name != _folder->Save().Name;
  bool isSent = IsSignedIn() && (isBackup || _mayReplaceRemoteCopy);
  if (isSent && !isBackup) _metadata.GoOnFrom(FingerprintOf(data));
  auto ticket = _folder->Write(place, data, Metadata());
  if (isSent) StartRoutine(SendOnceWritten(ticket, place.Name, std::move(data), PlayTime()));
  return ticket;
}

// Whoever is killed in between must not find his own copy in the cloud as that of another device.
Routine SaveManager::SendOnceWritten(WriteTicket ticket, std::string name, Bytes data, Duration playTime) {
  if (App::Exists() && !App::Current().HasWindow())
    _folder->Finish();  // the same script must always play the same game
  co_await Until([ticket] { return ticket.IsOver(); });
  RemoteSaves->Store(name, std::move(data), playTime);
}

void SaveManager::SaveBeforeLeaving() {
  SaveCurrentProgressionInLocal();
  UpdatePlayerAttributesAndTimerAndReviveInOnGoingRunState();
  FinishWriting();
}

// What becomes of it.

WriteTicket SaveManager::Kept::Watch(WriteTicket ticket) {
  _isUnderWay = true;
  return _last = ticket;
}

// The last one counts.
bool SaveManager::Kept::HasChanged() {
  if (!_isUnderWay || !_last.IsOver()) return false;
  _isUnderWay = false;
  _isLost = !_last.HasSucceeded();
  return true;
}

void SaveManager::HearWriter() {
  for (auto error = _folder->TakeError(); !error.empty(); error = _folder->TakeError())
    Log::Error("Something could not be saved, and waits for the next occasion: " + error);
  if (_save.HasChanged() && !_save.IsLost()) Log::Info("Writing local saved game data succeeded");
  _run.HasChanged();
}

void SaveManager::OnUpdate() {
  HearWriter();
  bool isLost = _save.IsLost() || (_onGoingRunState && _run.IsLost());
  if (isLost && !_hasToldThatNothingIsKept) TellThatNothingIsKept();
  _hasToldThatNothingIsKept = isLost;
}

void SaveManager::TellThatNothingIsKept() {
  Managers::GlobalUi->AddPopupOpenerToQueue(
      [] { Managers::GlobalUi->OpenSimplePopup(LocalizedText("Saves", "NotKept").Text()); });
}

void SaveManager::FinishWriting() {
  _folder->Finish();
  HearWriter();
}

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
