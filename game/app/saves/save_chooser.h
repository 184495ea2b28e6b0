#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "game/core/engine_types.h"
#include "game/save/cash_shop_records.h"
#include "game/save/remote_saves.h"
#include "game/save/save_file.h"

namespace game {

class SaveFolder;
struct SavePlace;

// A save as it lies on the device or in the cloud.
struct SaveCopy {
  Bytes Data{};
  SaveMetadata Metadata{};
  std::optional<SaveContent> Content{};  // nothing where there is no save

  template <class T>
  bool Is() const {
    return Content && std::holds_alternative<T>(*Content);
  }
  bool IsPlayable() const { return Is<LoadedSave>(); }
  bool IsWhole() const { return IsPlayable() || Is<NewerSave>(); }
  bool IsDamaged() const { return Is<UnreadableSave>(); }
  bool HasProgress() const;  // some versions were never carried on, and read as empty
  engine::Duration PlayTime() const { return Metadata.PlayTime; }
  PurchasesDates Purchases() const;
};

// Which save to go on with, and what becomes of everything else.
struct SaveDecision {
  SaveCopy Save{};  // none: the one that is played, or else a new one
  bool IsFromCloud = false, IsFromBackup = false;
  PurchasesDates Purchases{};  // of another one that is given up for it: they come along

  // Of the runs on the device, as soon as that save is loaded.
  enum class RunFate { GoOn, AreForgotten, AreSetAside } Runs = RunFate::GoOn;

  // Of the files on the device.
  SaveCopy Damaged{};       // as it was read
  bool IsFileGone = false;  // or empty, though there was one
  bool SetsFileAside = false, SetsLastGoodAside = false;
  std::string KeepsFileAsBackup{};  // of this version
  bool MovesFile() const { return SetsFileAside || !KeepsFileAsBackup.empty(); }

  // Of the copy in the cloud.
  bool MayReplaceRemoteCopy = false;         // else something better may lie there
  std::optional<int64_t> KnownRemoteCopy{};  // that the save which is played goes on from
  SaveCopy DamagedRemoteCopy{};              // stays, under another name
};

// Knows all copies of the player's save, and chooses between them. It changes none.
class SaveChooser {
 public:
  using Answer = std::shared_ptr<SaveDecision>;
  // The cloud may come later.
  SaveChooser(SaveFolder& folder, const SaveKey& key, const std::shared_ptr<IRemoteSaves>& cloud)
      : _folder(folder), _key(key), _cloud(cloud) {}

  // The player may be asked.
  Routine ChooseAtStart(Answer answer);
  Routine ChooseWhilePlaying(Answer answer);

  // The save as it was before its last upgrade, when no version is named.
  Routine FindBackup(std::optional<std::string> version, std::shared_ptr<SaveCopy> backup);
  // In place of one that belongs to a newer game. It may find none.
  Routine ChooseEarlier(Answer answer);
  bool HasLoadedCurrentVersion() const;  // this device, the last time: its runs have today's form, too

 private:
  using RemoteFiles = std::shared_ptr<std::vector<RemoteSaveFile>>;

  SaveFolder& _folder;
  const SaveKey& _key;
  const std::shared_ptr<IRemoteSaves>& _cloud;

  Routine Fetch(std::vector<std::string> names, RemoteFiles files);
  SaveCopy Read(Bytes data, SaveMetadata metadata) const;
  SaveCopy ReadRemote(const RemoteSaveFile& file) const;
  SaveCopy ReadLocal(const SavePlace& place) const;
  Routine AskWhichToKeep(engine::Duration local, engine::Duration remote, std::shared_ptr<bool> keepsRemote);
};

}  // namespace game
