#include "game/save/save_folder.h"

#include <fmt/format.h>

#include <algorithm>
#include <array>
#include <charconv>
#include <system_error>
#include <utility>
#include <vector>

#include "engine/clock.h"

namespace game {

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

int64_t NumberIn(const std::string& text) {  // 0 when it is none
  int64_t number = 0;
  std::from_chars(text.data(), text.data() + text.size(), number);
  return number;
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

WriteTicket SaveFolder::Write(const SavePlace& place, Bytes data, SaveMetadata metadata) {
  return _writer.Write([this, place, data = std::move(data), metadata = std::move(metadata)] {
    auto error = WriteLocalSaveFile(place.FullSave, place.Metadata, data, metadata);
    return error.empty() && place.Name == _save.Name ? RemoveGivenUpRuns() : error;
  });
}

void SaveFolder::SetAside(const SavePlace& place) {
  SetAside(place.FullSave);
  SetAside(place.Metadata);  // or its hours would count for the next one
}

void SaveFolder::KeepSaveAsBackup(std::string_view version) {
  _writer.Write([from = _save, to = Backup(version)] {
    return Rename(from.Metadata, to.Metadata) + Rename(from.FullSave, to.FullSave);
  });
}

// Named after its time, or behind the newest one where the clock was set back.
void SaveFolder::SetAside(fs::path path) {
  auto time = engine::GameClock.LocalNow().Ticks();
  _writer.Write([path = std::move(path), time] {
    auto prefix = fmt::format("{}{}", path.stem().string(), Unreadable);
    auto kept = FilesBeginningWith(path.parent_path(), prefix);
    auto newest = kept.empty() ? 0 : NumberIn(kept.back().stem().string().substr(prefix.size()));
    auto error = Rename(path, WithSuffix(path, fmt::format("{}{}", Unreadable, std::max(time, newest + 1))));
    kept = FilesBeginningWith(path.parent_path(), prefix);
    for (size_t i = 0; i + UnreadableFilesKept < kept.size(); ++i) error += Remove(kept[i]);
    return error;
  });
}

SaveFolder::RunFile SaveFolder::ReadRun() {
  Finish();
  RunFile run;
  if (_areRunsGivenUp) return run;
  run.Error = engine::ReadWhole(_run, run.Data, LargestRun);
  return run;
}

WriteTicket SaveFolder::WriteRun(Bytes data) {
  return _writer.Write([this, data = std::move(data)] {
    auto error = RemoveGivenUpRuns();
    return error + engine::WriteWhole(_run, data);
  });
}
void SaveFolder::RemoveRun() {
  _writer.Write([path = _run] { return Remove(path); });
}
void SaveFolder::SetRunAside() { SetAside(_run); }

void SaveFolder::GiveUpAllRuns() {
  _writer.Write([this] {
    _areRunsGivenUp = true;
    return FileError();
  });
}

FileError SaveFolder::RemoveGivenUpRuns() {
  if (!std::exchange(_areRunsGivenUp, false)) return {};
  auto error = Remove(_run);
  for (const auto& finished : FilesBeginningWith(_folder, _finishedRunPrefix)) error += Remove(finished);
  return error;
}

fs::path SaveFolder::FinishedRun(int number) const {
  return _folder / fmt::format("{}{}{}", _finishedRunPrefix, number, Extension);
}

WriteTicket SaveFolder::WriteFinishedRun(int number, std::optional<Bytes> save, SaveMetadata metadata) {
  return _writer.Write(
      [run = _run, finished = FinishedRun(number), place = _save, save = std::move(save), metadata] {
        if (auto error = Rename(run, finished); !error.empty()) return error;
        if (!save) return FileError();
        auto error = WriteLocalSaveFile(place.FullSave, place.Metadata, *save, metadata);
        return error.empty() ? Remove(finished) : error;
      });
}

void SaveFolder::SettleFinishedRun(int countedRuns) {
  _writer.Write([this, next = FinishedRun(countedRuns + 1)] {
    if (_areRunsGivenUp) return FileError();
    auto error = Rename(next, _run);
    for (const auto& counted : FilesBeginningWith(_folder, _finishedRunPrefix)) error += Remove(counted);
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
