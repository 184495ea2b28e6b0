#pragma once

#include <array>
#include <filesystem>

#include "engine/files.h"
#include "game/save/full_save.h"
#include "game/save/run_records.h"
#include "game/save/save_metadata.h"
#include "game/save/version_chain.h"

// The files on the player's device: from bytes to records and back. Reading gives a value and touches nothing
// that is loaded; no error leaves it.

namespace game {

// Enciphers every full save. Another key makes the stored ones unreadable.
class SaveKey {
 public:
  explicit SaveKey(std::string_view text);  // 32 characters
  const uint8_t* data() const { return _bytes.data(); }

 private:
  std::array<uint8_t, 32> _bytes;
};

struct LoadedSave {
  std::string Version;  // of the file
  SerializableFullSaveState FullSave;
  Facts VersionUpgradeExtraData;  // empty when the save was current
  std::vector<SaveBackup> Backups;
};
struct NewerSave {
  std::string Version;
};
struct UnreadableSave {
  std::string Place;
  std::string Reason;
  std::vector<SaveBackup> Backups = {};  // as far as its upgrade came
};

using SaveContent = std::variant<LoadedSave, NewerSave, UnreadableSave>;

// `now` is the time on the player's clock, which some upgrades need.
SaveContent DecodeFullSave(std::span<const uint8_t> file, const SaveKey& key, engine::DateTime now);
Bytes EncodeFullSave(const SerializableFullSaveState& save, const SaveKey& key);

std::variant<SerializableOngoingRunState, UnreadableSave> DecodeOngoingRun(std::span<const uint8_t> file);
Bytes EncodeOngoingRun(const SerializableOngoingRunState& run);

// A full save starts with its version, or with a mark when it is enciphered.
bool IsEncrypted(std::span<const uint8_t> file);
Bytes EncryptData(std::span<const uint8_t> body, const SaveKey& key);
// Nothing when the file is damaged.
std::optional<Bytes> DecryptData(std::span<const uint8_t> file, const SaveKey& key);

// The full save with its metadata.
struct LocalSaveFile {
  SaveMetadata Metadata;
  Bytes Data;                       // empty when there is none
  engine::FileError DataError;      // a save that exists but can't be read is not "no save"
  engine::FileError MetadataError;  // the play time then counts as 0
};
LocalSaveFile GetLocalSaveFile(const std::filesystem::path& fullSavePath,
                               const std::filesystem::path& saveMetadataPath);

// Each file is written whole or not at all, the play time last: an old save must never look newer than it is.
[[nodiscard]] engine::FileError WriteLocalSaveFile(const std::filesystem::path& fullSavePath,
                                                   const std::filesystem::path& saveMetadataPath,
                                                   std::span<const uint8_t> data,
                                                   const SaveMetadata& metadata);

// "save.udf" becomes "save-backup-4.2.0.udf", in the same folder.
std::filesystem::path GetBackupPath(const std::filesystem::path& path, std::string_view version);

}  // namespace game
