#include "game/app/saves/save_chooser.h"

#include <fmt/format.h>

#include <algorithm>
#include <set>
#include <utility>

#include "engine/clock.h"
#include "engine/log.h"
#include "game/app/saves/save_manager.h"
#include "game/core/managers.h"
#include "game/save/save_folder.h"
#include "game/ui/framework/global_ui_manager.h"
#include "game/ui/popups/save_conflict_popup.h"

namespace game {

using namespace engine;

namespace {

constexpr double GAME_SERVICES_TIMEOUT = 10;  // seconds of real time

// A single damaged bit can make a version so old that a full save reads as empty.
void MistrustIfEmpty(SaveCopy& copy) {
  if (copy.IsPlayable() && !copy.HasProgress())
    copy.Content = UnreadableSave{"the version", "the save is empty, and another copy of it isn't"};
}

}  // namespace

bool SaveCopy::HasProgress() const {
  return IsPlayable() && std::get<LoadedSave>(*Content).FullSave.Progression;
}

PurchasesDates SaveCopy::Purchases() const {
  const auto* shop = IsPlayable() ? &std::get<LoadedSave>(*Content).FullSave.CashShop : nullptr;
  return shop && *shop ? (*shop)->PurchasesDates : PurchasesDates();
}

Routine SaveChooser::Fetch(std::vector<std::string> names, RemoteFiles files) {
  files->assign(names.size(), {});
  if (!_cloud || !_cloud->IsSignedIn()) co_return;
  auto missing = std::make_shared<size_t>(names.size());
  auto isOver = std::make_shared<bool>(false);
  for (size_t i = 0; i < names.size(); ++i)
    _cloud->Load(names[i], [=](RemoteSaveFile file) {
      if (*isOver) return;  // one that comes later is nobody's any more
      (*files)[i] = std::move(file);
      --*missing;
    });
  co_await UntilOrRealSeconds([missing] { return *missing == 0; }, GAME_SERVICES_TIMEOUT);
  *isOver = true;
}

SaveCopy SaveChooser::Read(Bytes data, SaveMetadata metadata) const {
  auto content = DecodeFullSave(data, _key, GameClock.LocalNow());
  return {std::move(data), std::move(metadata), std::move(content)};
}

SaveCopy SaveChooser::ReadRemote(const RemoteSaveFile& file) const {
  if (!file.IsValid()) return {};
  return Read(file.Data, {file.PlayTime, SaveMetadata::Copies{FingerprintOf(file.Data)}});
}

SaveCopy SaveChooser::ReadLocal(const SavePlace& place) const {
  auto local = _folder.Read(place);
  if (!local.MetadataError.empty()) Log::Error(local.MetadataError);
  if (!local.DataError.empty())
    return {.Metadata = local.Metadata, .Content = UnreadableSave{"the file", local.DataError}};
  if (local.Data.empty()) return {.Metadata = local.Metadata};
  Log::Info(fmt::format("Reading local saved game data succeeded. File length: {}. Play time: {} s",
                        local.Data.size(), local.Metadata.PlayTime.TotalSeconds()));
  return Read(std::move(local.Data), std::move(local.Metadata));
}

Routine SaveChooser::ChooseAtStart(Answer answer) {
  const auto& name = _folder.Save().Name;
  auto files = std::make_shared<std::vector<RemoteSaveFile>>();
  co_await Fetch({name}, files);
  bool isRemoteKnown = files->front().State != RemoteSaveFile::Presence::Unknown;
  auto local = ReadLocal(_folder.Save()), remote = ReadRemote(files->front());
  bool hasHours = local.PlayTime().Ticks > 0;
  auto lastGood = local.HasProgress() && hasHours ? SaveCopy() : ReadLocal(_folder.LastGood());
  if (!hasHours)
    local.Metadata.PlayTime = lastGood.PlayTime();  // at least: an old copy in the cloud isn't ahead then
  if (local.HasProgress() || lastGood.HasProgress() || remote.HasProgress()) {
    MistrustIfEmpty(local);
    MistrustIfEmpty(remote);
  }
  answer->IsFileGone = !local.Content && lastGood.HasProgress();

  bool isLost = !local.IsWhole();
  if (isLost) answer->Damaged = std::exchange(local, std::move(lastGood));
  answer->SetsLastGoodAside = local.IsDamaged();
  bool hasPlayed = answer->Damaged.IsDamaged() || local.IsDamaged() || local.PlayTime().Ticks > 0;
  if (hasPlayed && !local.IsWhole() && !remote.IsWhole()) {
    auto backup = std::make_shared<SaveCopy>();
    co_await FindBackup({}, backup);
    answer->IsFromBackup = backup->IsPlayable();
    if (answer->IsFromBackup) local = std::move(*backup);
  }

  bool hasRemote = remote.IsWhole(), hasLocal = local.IsWhole() && (local.PlayTime().Ticks > 0 || !hasRemote);
  Log::Info(
      fmt::format("hasLoadedRemoteSavedGame: {}\n"
                  "hasValidLocalSave: {}. local save size: {}. local play time: {} s\n"
                  "hasValidRemoteSave: {}. remote save size: {}. remote play time: {} s\n"
                  "saveName: {}",
                  isRemoteKnown, hasLocal, local.Data.size(), local.PlayTime().TotalSeconds(), hasRemote,
                  remote.Data.size(), remote.PlayTime().TotalSeconds(), name));

  int64_t remoteCopy = FingerprintOf(remote.Data);
  bool isRemoteAhead = hasRemote && local.PlayTime() < remote.PlayTime();
  bool goesOnFromRemote = !hasRemote || (!isRemoteAhead && local.Metadata.GoesOnFrom(remoteCopy));
  auto keepsRemote = std::make_shared<bool>(hasRemote && (!hasLocal || isRemoteAhead));
  if (hasLocal && !goesOnFromRemote && !(isLost && isRemoteAhead)) {
    co_await AskWhichToKeep(local.PlayTime(), remote.PlayTime(), keepsRemote);
    if (*keepsRemote) answer->Runs = SaveDecision::RunFate::AreForgotten;
  }

  // One that has lost its play time may still be what the player wants back.
  answer->SetsFileAside = answer->Damaged.IsDamaged() || (*keepsRemote && !hasLocal && local.IsWhole());
  if (remote.IsDamaged()) answer->DamagedRemoteCopy = std::move(remote);
  auto& chosen = *keepsRemote ? remote : local;
  answer->MayReplaceRemoteCopy = isRemoteKnown && !chosen.Is<NewerSave>();
  if (!chosen.IsWhole()) co_return;
  Log::Info(*keepsRemote ? "Using remote save file" : "Using local save file");
  if (hasRemote) chosen.Metadata.GoOnFrom(remoteCopy);
  if (!goesOnFromRemote) answer->Purchases = (*keepsRemote ? local : remote).Purchases();
  answer->IsFromCloud = *keepsRemote;
  answer->Save = std::move(chosen);
}

Routine SaveChooser::ChooseWhilePlaying(Answer answer) {
  auto files = std::make_shared<std::vector<RemoteSaveFile>>();
  co_await Fetch({_folder.Save().Name}, files);
  const auto& file = files->front();
  const auto& played = *Managers::SaveManager;
  answer->MayReplaceRemoteCopy = file.State != RemoteSaveFile::Presence::Unknown;
  if (!file.IsValid()) co_return;
  int64_t remoteCopy = FingerprintOf(file.Data);
  if (file.PlayTime <= played.PlayTime() && played.Metadata().GoesOnFrom(remoteCopy)) {
    answer->KnownRemoteCopy = remoteCopy;
    co_return;
  }

  auto remote = ReadRemote(file);
  MistrustIfEmpty(remote);
  if (remote.IsDamaged()) {
    answer->DamagedRemoteCopy = std::move(remote);
    co_return;
  }
  co_await Until([&played] { return played.CanSaveCurrentRuntimeState(); });  // nothing is half done
  auto keepsRemote = std::make_shared<bool>();
  co_await AskWhichToKeep(played.PlayTime(), remote.PlayTime(), keepsRemote);
  if (!*keepsRemote) {
    answer->KnownRemoteCopy = remoteCopy;
    answer->Purchases = remote.Purchases();
    co_return;
  }
  answer->MayReplaceRemoteCopy = !remote.Is<NewerSave>();
  answer->Runs = SaveDecision::RunFate::AreForgotten;
  answer->IsFromCloud = true;
  answer->Save = std::move(remote);
}

Routine SaveChooser::AskWhichToKeep(Duration local, Duration remote, std::shared_ptr<bool> keepsRemote) {
  struct Question {
    std::optional<Ref<SaveConflictPopup>> Popup;
    std::optional<bool> KeepsRemote;
    bool IsOver() const { return KeepsRemote || (Popup && !*Popup); }
  };
  auto question = std::make_shared<Question>();
  while (!question->KeepsRemote) {  // a scene that ends may take it along
    question->Popup.reset();
    auto ask = [=] {
      question->Popup = SaveConflictPopup::Open(
          local, remote, [question] { question->KeepsRemote = false; },
          [question] { question->KeepsRemote = true; });
    };
    auto& ui = *Managers::GlobalUi;
    bool isIntroOver = static_cast<bool>(ui.CurrentSceneController());
    isIntroOver ? ui.OpenLateAnswer(ask) : ask();
    co_await Until([question] { return question->IsOver(); });
  }
  *keepsRemote = *question->KeepsRemote;
}

// A newer game that was played for a while has made the last good save its own. What is left is the backup
// that its upgrade made.
Routine SaveChooser::ChooseEarlier(Answer answer) {
  auto local = ReadLocal(_folder.Save());
  if (auto* newer = local.Content ? std::get_if<NewerSave>(&*local.Content) : nullptr) {
    answer->KeepsFileAsBackup = newer->Version;
    answer->Runs = SaveDecision::RunFate::AreSetAside;
  }
  if (!local.HasProgress()) local = ReadLocal(_folder.LastGood());  // else the newer one is in the cloud
  if (local.HasProgress()) {
    answer->Save = std::move(local);
  } else {
    auto backup = std::make_shared<SaveCopy>();
    co_await FindBackup({}, backup);
    answer->Save = std::move(*backup);
  }
}

bool SaveChooser::HasLoadedCurrentVersion() const {
  auto lastGood = ReadLocal(_folder.LastGood());
  return lastGood.IsPlayable() && std::get<LoadedSave>(*lastGood.Content).Version == CurrentSaveVersion;
}

// All backups that one upgrade leaves have the same play time, and the oldest is the save as it was. Where
// that can't be read, or on another device, its copy in the cloud may be.
Routine SaveChooser::FindBackup(std::optional<std::string> version, std::shared_ptr<SaveCopy> backup) {
  std::vector<std::string> versions;
  if (version)
    versions = {*version};
  else
    versions.assign(std::begin(SaveVersions), std::end(SaveVersions));

  std::vector<SaveCopy> found;
  for (const auto& each : versions) found.push_back(ReadLocal(_folder.Backup(each)));
  if (!std::ranges::max_element(found, {}, &SaveCopy::PlayTime)->IsPlayable()) {
    std::vector<std::string> names;
    for (const auto& each : versions) names.push_back(_folder.Backup(each).Name);
    auto files = std::make_shared<std::vector<RemoteSaveFile>>();
    co_await Fetch(names, files);
    std::vector<SaveCopy> remote;
    for (const auto& file : *files) remote.push_back(ReadRemote(file));
    if (std::ranges::any_of(remote, &SaveCopy::IsPlayable)) found = std::move(remote);
  }
  std::set<Duration> upgrades;
  for (auto& copy : found) {
    bool isOldest = copy.Content && upgrades.insert(copy.PlayTime()).second;
    if (isOldest && copy.IsPlayable() && (!backup->IsPlayable() || copy.PlayTime() > backup->PlayTime()))
      *backup = std::move(copy);
  }
}

}  // namespace game
