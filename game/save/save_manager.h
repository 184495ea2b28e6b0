#pragma once

#include <filesystem>
#include <functional>
#include <memory>
#include <optional>
#include <set>
#include <string>

#include "engine/component.h"
#include "engine/date_time.h"
#include "engine/file_writer.h"
#include "engine/text/localized_text.h"
#include "game/core/engine_types.h"
#include "game/save/remote_saves.h"

namespace game {

class SaveKey;
struct SerializableFullSaveState;
struct SerializableOngoingRunState;
struct SerializablePlayerSequenceState;

// Why nothing may be saved for now.
enum class SaveBlock {
  Upgrade,          // an old save isn't whole before the start screen has moved what its upgrade left over
  Cutscene,         // it changes the game while it runs
  NewerVersion,     // the save belongs to a newer game
  FailedMigration,  // for the rest of the process
  Simulation,       // nobody plays
};

// Keeps what the player has: the full save, from which everything between runs is built, and the run that
// goes on. Files are written on a thread of their own: an operation that returns a ticket tells by it how
// that ended. An error is logged, and the next save writes everything again.
class SaveManager : public engine::Component {
 public:
  AUTHORED(engine::Component, _saveVersionIsMoreRecentMessage, _saveUpgradeErrorMessage)
  SaveManager();
  ~SaveManager() override;

  // ---- The full save ----

  std::unique_ptr<SerializableFullSaveState>
      FullSave;                   // null before it is loaded, and when it is a newer one
  Facts VersionUpgradeExtraData;  // left for the start screen by the upgrade of an old save
  // Set by whoever has built progression from FullSave. Before that there is nothing that could be saved.
  bool HasInitializedProgressionObjects = false;

  // From the device or from the cloud. Over when a save is in place, for which the player may have to choose.
  Routine LoadSavedData();
  void InitializeSaveDataAsNew();
  // Whoever has built progression tells it. An old save goes on being read only, until what its upgrade left
  // over has been moved.
  void StartSaving();

  engine::WriteTicket SaveCurrentProgressionInLocal();
  engine::WriteTicket WriteDefaultSaveFile();  // in the cloud, too
  Routine SyncProgressionData();               // with the copy in the cloud
  void DeleteHalcyonCloudSave();
  std::shared_ptr<IRemoteSaves> RemoteSaves;  // null where there is no cloud

  bool IsSaveBlockedByGameplay() const { return !_blocks.empty(); }
  void BlockSaving(SaveBlock reason) { _blocks.insert(reason); }
  void AllowSaving(SaveBlock reason) { _blocks.erase(reason); }  // unless there is another reason
  bool CanSaveCurrentRuntimeState() const { return !IsSaveBlockedByGameplay(); }

  engine::Duration PlayTime() const;  // of unpaused game, in all
  void FinishWriting();               // waits for the disk

  // ---- The run that goes on ----

  void SaveOngoingRunState();
  // Only what has to be right if the game ends in this moment.
  void UpdatePlayerAttributesAndTimerAndReviveInOnGoingRunState();
  void ChangeSequenceInOngoingRunState(const std::function<void(SerializablePlayerSequenceState&)>& change);
  std::shared_ptr<const SerializableOngoingRunState>
  GetOngoingRunData();  // null when there is no run to resume
  void ClearOngoingRunData();
  // For a run that can't be resumed: it doesn't come back, but stays on the device.
  void SetOngoingRunAside();

  // Once everything that a finished run brings is in the player's hands, and AttemptedRunsCount counts it:
  // saves that, then forgets the run. Waits for the disk. Whenever the game is killed, the next start finds
  // either the run or what it has brought. False when that isn't on the disk yet: the next start tries again.
  bool SaveFinishedRun();

  // ---- Backups, for the settings screen and support ----

  // Of the last version but one when none is named.
  Routine HasBackupSaveFile(std::function<void(bool)> notifyWhenDone,
                            std::optional<std::string> backupVersion);
  Routine UseBackupSaveFile(std::optional<std::string> backupVersion);  // without one nothing changes
  void RemoveBetaSaveFiles();
  void SendSaveFileToChatServer(const std::string& caseId, const std::string& chatServerMessage);

  void OnCreated() override;
  void OnUpdate() override;
  void OnDestroyed() override;

 private:
  // One save under its name: the file, its play time beside it, and its copy in the cloud.
  struct Place {
    std::string Name;
    std::filesystem::path FullSave, Metadata;
    Place Backup(const std::string& version) const;
    Place LastGood() const;
  };
  struct Candidate {
    Bytes Data;
    engine::Duration PlayTime;
  };

  engine::LocalizedText _saveVersionIsMoreRecentMessage, _saveUpgradeErrorMessage;
  Place _save;
  std::filesystem::path _ongoingRunSavePath;
  std::unique_ptr<SaveKey> _key;
  std::set<SaveBlock> _blocks;
  bool _hasLoadedSaveFile = false;
  engine::Duration _playTimeOnStart{};
  double _loadedAt = 0;  // game time from which on the save is played
  std::shared_ptr<SerializableOngoingRunState> _onGoingRunState;
  bool _mayWriteRemoteCopy = false;  // nothing there is ahead, or the player has chosen
  engine::FileWriter _writer;

  bool KeepsFiles() const { return !_ongoingRunSavePath.empty(); }
  bool IsSignedIn() const { return RemoteSaves && RemoteSaves->IsSignedIn(); }
  Routine LoadFrom(Place place, bool isBackup);
  Routine FetchRemoteCopy(std::string name, std::shared_ptr<RemoteSaveFile> copy);
  enum class Outcome { Loaded, Newer, Unreadable };
  Outcome UseSaveFile(const Candidate& save);
  void SetAside(const std::filesystem::path& path);
  void UseLastGoodOrNew(const Place& place, const RemoteSaveFile& remote);
  void ReturnOrForgetFinishedRun();

  void UpdateFullSaveData();
  engine::WriteTicket WriteLocal(const Place& place, Bytes data);
  engine::WriteTicket WriteSaveFile(const Place& place, Bytes data);
  void WriteOngoingRun();
  void OnAppPaused(bool isPaused);
  void OnQuitting();
  void SaveWhatMattersNow();
};

// Where nothing is kept, nothing is lost.
void SaveCurrentProgression();

}  // namespace game
