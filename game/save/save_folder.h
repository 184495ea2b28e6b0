#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>

#include "engine/file_writer.h"
#include "game/save/save_file.h"

namespace game {

// One save: its file, the small one with its play time, and the name of its copy in the cloud.
struct SavePlace {
  std::string Name;
  std::filesystem::path FullSave, Metadata;
};

// All save files of the player. Whatever changes them is done in order, on a thread of its own; whoever reads
// waits for that.
class SaveFolder {
 public:
  struct FileNames {  // without their ending
    std::string FullSave, Metadata, Run;
  };
  SaveFolder(std::filesystem::path folder, const FileNames& names);

  const SavePlace& Save() const { return _save; }
  SavePlace Backup(std::string_view version) const;
  SavePlace LastGood() const;  // what was loaded last, in case that the save gets damaged

  LocalSaveFile Read(const SavePlace& place);
  engine::WriteTicket Write(const SavePlace& place, Bytes data, SaveMetadata metadata);
  void SetAside(const SavePlace& place);  // nothing that can't be read is lost: the newest three stay
  void KeepSaveAsBackup(std::string_view version);

  // The run that goes on.
  struct RunFile {
    Bytes Data;  // empty when there is none
    engine::FileError Error;
  };
  RunFile ReadRun();
  engine::WriteTicket WriteRun(Bytes data);
  void RemoveRun();
  void SetRunAside();
  // Also one that is finished and not yet counted. They go with the next save: until then the one that they
  // belong to still lies there.
  void GiveUpAllRuns();

  // Two files can't change at once. So a finished run first gets the number under which the save will count
  // it, and goes when that save is written. Without data it waits for a later one.
  engine::WriteTicket WriteFinishedRun(int number, std::optional<Bytes> save, SaveMetadata metadata);
  // For the next start: a run that the save doesn't count yet goes on.
  void SettleFinishedRun(int countedRuns);

  void RemoveBetaSaves();

  void Finish() { _writer.Finish(); }
  engine::FileError TakeError() { return _writer.TakeError(); }

 private:
  std::filesystem::path _folder, _run;
  SavePlace _save;
  std::string _finishedRunPrefix;
  bool _areRunsGivenUp = false;  // for the writer's thread, and for whoever has waited for it
  engine::FileWriter _writer;

  void SetAside(std::filesystem::path path);
  std::filesystem::path FinishedRun(int number) const;
  engine::FileError RemoveGivenUpRuns();
};

}  // namespace game
