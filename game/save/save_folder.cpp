#include "game/save/save_folder.h"

#include <fmt/format.h>

#include <algorithm>
#include <array>
#include <system_error>
#include <utility>
#include <vector>

#include "engine/clock.h"

namespace game {

using engine::Duration;
using engine::FileError;
using engine::WriteTicket;
namespace fs = std::filesystem;

namespace {

constexpr std::string_view Extension = ".udf";
constexpr std::string_view Unreadable = "-unreadable-", Backups = "-backup-", Good = "-last-good",
                           Finished = "-finished-";
constexpr size_t UnreadableFilesKept = 3;
constexpr size_t LargestRun = 1 << 20;  // bytes; real ones have some thousand

fs::path WithSuffix(const fs::path& path, std::string_view suffix) {
  return path.parent_path() / fmt::format("{}{}{}", path.stem().string(), suffix, path.extension().string());
}

FileError Result(const fs::path& path, const std::error_code& error) {
  return error ? fmt::format("{} stays as it is: {}", path.string(), error.message()) : FileError();
}
FileError Remove(const fs::path& path) {
  std::error_code error;
  fs::remove(path, error);
  return Result(path, error);
}
FileError Rename(const fs::path& from, const fs::path& to) {
  std::error_code error;
  if (!fs::exists(from, error)) return {};
  fs::rename(from, to, error);
  return Result(from, error);
}

// The save files whose names begin so, in the order of their names.
std::vector<fs::path> FilesBeginningWith(const fs::path& folder, std::string_view prefix) {
  std::vector<fs::path> found;
  std::error_code error;
  for (fs::directory_iterator file(folder, error), end; !error && file != end; file.increment(error))
    if (file->path().extension() == Extension && file->path().stem().string().starts_with(prefix))
      found.push_back(file->path());
  std::ranges::sort(found);
  return found;
}

}  // namespace

SaveFolder::SaveFolder(fs::path folder, const FileNames& names)
    : _folder(std::move(folder)),
      _run(_folder / fmt::format("{}{}", names.Run, Extension)),
      _save{names.FullSave, _folder / fmt::format("{}{}", names.FullSave, Extension),
            _folder / fmt::format("{}{}", names.Metadata, Extension)},
      _finishedRunPrefix(fmt::format("{}{}", names.Run, Finished)) {}

SavePlace SaveFolder::Backup(std::string_view version) const {
  return {fmt::format("{}{}{}", _save.Name, Backups, version), GetBackupPath(_save.FullSave, version),
          GetBackupPath(_save.Metadata, version)};
}
SavePlace SaveFolder::LastGood() const {
  return {fmt::format("{}{}", _save.Name, Good), WithSuffix(_save.FullSave, Good),
          WithSuffix(_save.Metadata, Good)};
}

LocalSaveFile SaveFolder::Read(const SavePlace& place) {
  Finish();
  return GetLocalSaveFile(place.FullSave, place.Metadata);
}

WriteTicket SaveFolder::Write(const SavePlace& place, Bytes data, Duration playTime) {
  return _writer.Write([place, data = std::move(data), playTime] {
    return WriteLocalSaveFile(place.FullSave, place.Metadata, data, playTime);
  });
}

void SaveFolder::SetSaveAside() {
  SetAside(_save.FullSave);
  SetAside(_save.Metadata);  // or its hours would count for the next one
}

void SaveFolder::KeepSaveAsBackup(std::string_view version) {
  _writer.Write([from = _save, to = Backup(version)] {
    return Rename(from.Metadata, to.Metadata) + Rename(from.FullSave, to.FullSave);
  });
}

void SaveFolder::SetAside(fs::path path) {
  auto time = engine::GameClock.LocalNow().Ticks();
  _writer.Write([path = std::move(path), time] {
    auto error = Rename(path, WithSuffix(path, fmt::format("{}{}", Unreadable, time)));
    auto kept = FilesBeginningWith(path.parent_path(), fmt::format("{}{}", path.stem().string(), Unreadable));
    for (size_t i = 0; i + UnreadableFilesKept < kept.size(); ++i) error += Remove(kept[i]);
    return error;
  });
}

SaveFolder::RunFile SaveFolder::ReadRun() {
  Finish();
  RunFile run;
  run.Error = engine::ReadWhole(_run, run.Data, LargestRun);
  return run;
}

WriteTicket SaveFolder::WriteRun(Bytes data) {
  return _writer.Write([path = _run, data = std::move(data)] { return engine::WriteWhole(path, data); });
}
void SaveFolder::RemoveRun() {
  _writer.Write([path = _run] { return Remove(path); });
}
void SaveFolder::SetRunAside() { SetAside(_run); }

void SaveFolder::RemoveAllRuns() {
  _writer.Write([path = _run, folder = _folder, prefix = _finishedRunPrefix] {
    auto error = Remove(path);
    for (const auto& finished : FilesBeginningWith(folder, prefix)) error += Remove(finished);
    return error;
  });
}

fs::path SaveFolder::FinishedRun(int number) const {
  return _folder / fmt::format("{}{}{}", _finishedRunPrefix, number, Extension);
}

WriteTicket SaveFolder::WriteFinishedRun(int number, std::optional<Bytes> save, Duration playTime) {
  return _writer.Write(
      [run = _run, finished = FinishedRun(number), place = _save, save = std::move(save), playTime] {
        if (auto error = Rename(run, finished); !error.empty()) return error;
        if (!save) return FileError();
        auto error = WriteLocalSaveFile(place.FullSave, place.Metadata, *save, playTime);
        return error.empty() ? Remove(finished) : error;
      });
}

void SaveFolder::SettleFinishedRun(int countedRuns) {
  _writer.Write(
      [run = _run, folder = _folder, prefix = _finishedRunPrefix, next = FinishedRun(countedRuns + 1)] {
        auto error = Rename(next, run);
        for (const auto& counted : FilesBeginningWith(folder, prefix)) error += Remove(counted);
        return error;
      });
}

// Only names tell what is a beta's: the player's folder itself may have any name.
void SaveFolder::RemoveBetaSaves() {
  std::array inUse{_save.FullSave.stem().string(), _save.Metadata.stem().string(), _run.stem().string()};
  _writer.Write([folder = _folder, inUse] {
    FileError error;
    for (const auto& file : FilesBeginningWith(folder, "")) {
      std::string name = file.stem().string();
      bool isOurs = std::ranges::any_of(inUse, [&](const std::string& own) {
        if (!name.starts_with(own)) return false;
        auto rest = std::string_view(name).substr(own.size());
        return rest.empty() || std::ranges::any_of(std::array{Unreadable, Backups, Good, Finished},
                                                   [&](auto suffix) { return rest.starts_with(suffix); });
      });
      if (!isOurs && name.find("beta") != name.npos) error += Remove(file);
    }
    return error;
  });
}

}  // namespace game
