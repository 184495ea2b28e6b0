#pragma once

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
#include "game/save/save_metadata.h"

namespace game {

class SaveChooser;
class SaveFolder;
class SaveKey;
struct SaveDecision;
struct SavePlace;
struct SerializableFullSaveState;
struct SerializableOngoingRunState;
struct SerializablePlayerSequenceState;
struct UnreadableSave;

// Why nothing may be saved for now.
enum class SaveBlock {
  Upgrade,          // an old save isn't whole before the start screen has moved what its upgrade left over
  Cutscene,         // it changes the game while it runs
  Purchase,         // something is paid, and not yet given
  NewerVersion,     // the save belongs to a newer game
  FailedMigration,  // for the rest of the process
  Simulation,       // nobody plays
};

// Keeps what the player has: the full save, from which everything between runs is built, and the run that
// goes on. Files are written on a thread of their own: an operation that returns a ticket tells by it how
// that ended. An error is logged, and the next save writes everything again.
class SaveManager : public engine::Component {
 public:
  AUTHORED(engine::Component, _saveVersionIsMoreRecentMessage, _noBackupMessage)
  SaveManager();
  ~SaveManager() override;

  // The full save.

  std::unique_ptr<SerializableFullSaveState>
      FullSave;                   // null before it is loaded, and when it is a newer one
  Facts VersionUpgradeExtraData;  // left for the start screen by the upgrade of an old save
  // Set by whoever has built progression from FullSave. Before that there is nothing that could be saved.
  bool HasInitializedProgressionObjects = false;

  // From the device or from the cloud. Over when a save is in place, for which the player may have to choose.
  Routine LoadSavedData();
  void InitializeSaveDataAsNew();  // and builds progression from it

  engine::WriteTicket SaveCurrentProgressionInLocal();
  engine::WriteTicket WriteDefaultSaveFile();  // in the cloud, too
  Routine SyncProgressionData();               // with the copy in the cloud
  void DeleteHalcyonCloudSave();
  // With the next save: what it brings isn't lost with it, should the file be damaged later.
  void RenewLastGood() { _isLastGoodOutdated = true; }
  std::shared_ptr<IRemoteSaves> RemoteSaves;  // null where there is no cloud

  bool IsSaveBlockedByGameplay() const { return !_blocks.empty(); }
  void BlockSaving(SaveBlock reason) { _blocks.insert(reason); }
  void AllowSaving(SaveBlock reason) { _blocks.erase(reason); }  // unless there is another reason
  bool CanSaveCurrentRuntimeState() const { return !IsSaveBlockedByGameplay(); }

  engine::Duration PlayTime() const;  // of unpaused game, in all
  SaveMetadata Metadata() const { return {PlayTime(), _metadata.CloudCopies}; }
  void FinishWriting();  // waits for the disk

  // The run that goes on.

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
  // either the run or what it has brought. False when that isn't on the disk yet: the next save tries again.
  bool SaveFinishedRun();

  // Backups, for the settings screen and support.

  // The save as it was before its last upgrade, when no version is named.
  Routine HasBackupSaveFile(std::function<void(bool)> notifyWhenDone,
                            std::optional<std::string> backupVersion);
  Routine UseBackupSaveFile(std::optional<std::string> backupVersion);  // without one nothing changes
  void RemoveBetaSaveFiles();
  void SendSaveFileToChatServer(const std::string& caseId, const std::string& chatServerMessage);

  void OnCreated() override;
  void OnUpdate() override;
  void OnDestroyed() override;

 private:
  // What the disk has made of the last write of something.
  class Kept {
   public:
    engine::WriteTicket Watch(engine::WriteTicket ticket);
    bool HasChanged();
    bool IsLost() const { return _isLost; }

   private:
    engine::WriteTicket _last;
    bool _isUnderWay = false, _isLost = false;
  };

  engine::LocalizedText _saveVersionIsMoreRecentMessage, _noBackupMessage;
  std::unique_ptr<SaveKey> _key;
  std::unique_ptr<SaveFolder> _folder;
  std::unique_ptr<SaveChooser> _chooser;
  std::set<SaveBlock> _blocks;
  SaveMetadata _metadata;
  std::optional<double> _countsPlayTimeFrom;
  bool _mayReplaceRemoteCopy = false;  // nothing there is ahead, or the player has chosen
  engine::RoutineHandle _sync;
  std::shared_ptr<SerializableOngoingRunState> _onGoingRunState;
  Kept _save, _run;
  bool _isLastGoodOutdated = false;
  bool _hasToldThatNothingIsKept = false;

  void TakeOver(SaveDecision decision);
  void RestartWith(SaveDecision decision);
  void UseSaveFile(SaveDecision decision);
  void LeaveFormerSave();  // whenever another one takes over
  void BeginWith(SaveMetadata metadata);
  Routine TellNewerVersion();
  void ReportDamaged(const UnreadableSave& save);
  Routine SyncProgressionDataHandler();
  void SettleRemoteCopy(const SaveDecision& decision);
  bool IsSignedIn() const { return RemoteSaves && RemoteSaves->IsSignedIn(); }

  bool CanWriteFullSave() const;
  std::optional<Bytes> GetSerializedProgressionData();
  void RenewLastGoodWith(const Bytes& data);
  engine::WriteTicket WriteSaveFile(const SavePlace& place, Bytes data);
  Routine SendOnceWritten(engine::WriteTicket ticket, std::string name, Bytes data,
                          engine::Duration playTime);
  void SaveBegunRun();
  void WriteOngoingRun();
  void ForgetAllRuns();
  void SaveBeforeLeaving();
  void OnPaused(bool) { SaveBeforeLeaving(); }
  void HearWriter();
  void TellThatNothingIsKept();
};

// Where nothing is kept, nothing is lost.
void SaveCurrentProgression();

}  // namespace game
