#include "game/save/save_file.h"

#include <fmt/format.h>
#include <openssl/evp.h>
#include <openssl/rand.h>

#include <memory>
#include <stdexcept>

#include "engine/errors.h"
#include "game/save/version_chain.h"

namespace game {

namespace {

constexpr std::string_view Marker =
    "\x09"
    "ENCRYPTED";  // a text with its length
constexpr size_t BlockSize = 16, HeaderSize = Marker.size() + BlockSize;

struct CipherDeleter {
  void operator()(EVP_CIPHER_CTX* context) const { EVP_CIPHER_CTX_free(context); }
};
using Cipher = std::unique_ptr<EVP_CIPHER_CTX, CipherDeleter>;

// Every local save counts one second more than the cloud copy that is made with it.
constexpr engine::Duration LocalLead{engine::Duration::PerSecond};

constexpr auto LongestPlayTime = engine::Duration::OfDays(3650);  // any more is a damaged file

// Reads one record that fills what is left of the bytes: a rest means that they were misread.
template <class T>
T ReadLast(Reader& reader) {
  auto record = reader.Read<T>();
  if (reader.Remaining() > 0) reader.Fail(fmt::format("{} bytes follow the last record", reader.Remaining()));
  return record;
}

// The one border that no error passes, whatever the bytes are.
template <class Result, class Decode>
Result Guarded(Decode decode) {
  try {
    return decode();
  } catch (const ReadError& error) {
    return UnreadableSave{error.Place(), error.Reason};
  } catch (const std::exception& error) {
    return UnreadableSave{"the file", error.what()};
  }
}

}  // namespace

SaveKey::SaveKey(std::string_view text) {
  if (text.size() != _bytes.size())
    throw engine::ArgumentInvalid(fmt::format("the cipher key has {} characters instead of 32", text.size()));
  std::copy(text.begin(), text.end(), _bytes.begin());
}

bool IsEncrypted(std::span<const uint8_t> file) {
  return file.size() >= Marker.size() && std::equal(Marker.begin(), Marker.end(), file.begin());
}

Bytes EncryptData(std::span<const uint8_t> body, const SaveKey& key) {
  Bytes file(HeaderSize + (body.size() / BlockSize + 1) * BlockSize);
  std::copy(Marker.begin(), Marker.end(), file.begin());
  uint8_t* vector = file.data() + Marker.size();
  uint8_t* text = file.data() + HeaderSize;

  Cipher cipher(EVP_CIPHER_CTX_new());
  int length = 0, lastLength = 0;
  bool isDone =
      RAND_bytes(vector, BlockSize) == 1 &&
      EVP_EncryptInit_ex(cipher.get(), EVP_aes_256_cbc(), nullptr, key.data(), vector) == 1 &&
      EVP_EncryptUpdate(cipher.get(), text, &length, body.data(), static_cast<int>(body.size())) == 1 &&
      EVP_EncryptFinal_ex(cipher.get(), text + length, &lastLength) == 1;
  if (!isDone) throw std::runtime_error("the save could not be enciphered");
  return file;
}

std::optional<Bytes> DecryptData(std::span<const uint8_t> file, const SaveKey& key) {
  if (file.size() <= HeaderSize || file.size() > INT32_MAX) return std::nullopt;
  auto vector = file.subspan(Marker.size(), BlockSize), text = file.subspan(HeaderSize);

  Bytes body(text.size() + BlockSize);
  Cipher cipher(EVP_CIPHER_CTX_new());
  int length = 0, lastLength = 0;
  bool isWhole =
      EVP_DecryptInit_ex(cipher.get(), EVP_aes_256_cbc(), nullptr, key.data(), vector.data()) == 1 &&
      EVP_DecryptUpdate(cipher.get(), body.data(), &length, text.data(), static_cast<int>(text.size())) ==
          1 &&
      EVP_DecryptFinal_ex(cipher.get(), body.data() + length, &lastLength) == 1;
  if (!isWhole) return std::nullopt;
  body.resize(length + lastLength);
  return body;
}

SaveContent DecodeFullSave(std::span<const uint8_t> file, const SaveKey& key, engine::DateTime now) {
  LoadedSave loaded;
  auto result = Guarded<SaveContent>([&]() -> SaveContent {
    Bytes body;
    if (IsEncrypted(file)) {
      auto plain = DecryptData(file, key);
      if (!plain) return UnreadableSave{"the cipher text", "it is damaged, or made with another key"};
      body = std::move(*plain);
      file = body;
    }
    Reader reader(file);
    loaded.Version = ReadVersion(reader);
    if (IsOlderVersion(CurrentSaveVersion, loaded.Version)) return NewerSave{loaded.Version};

    if (loaded.Version != CurrentSaveVersion) {
      body = UpgradeSaveFile(Bytes(file.begin(), file.end()), now, loaded.VersionUpgradeExtraData,
                             loaded.Backups);
      reader = Reader(body);
      ReadVersion(reader);
    }
    loaded.FullSave = ReadLast<SerializableFullSaveState>(reader);
    return std::move(loaded);
  });
  if (auto* unreadable = std::get_if<UnreadableSave>(&result))
    unreadable->Backups = std::move(loaded.Backups);
  return result;
}

Bytes EncodeFullSave(const SerializableFullSaveState& save, const SaveKey& key) {
  Writer body(1 << 20);  // more than saves need: room that stays unused costs nothing, growing does
  body.Write(CurrentSaveVersion);
  body.Write(save);
  return EncryptData(body.Written(), key);
}

std::variant<SerializableOngoingRunState, UnreadableSave> DecodeOngoingRun(std::span<const uint8_t> file) {
  using Result = std::variant<SerializableOngoingRunState, UnreadableSave>;
  return Guarded<Result>([&]() -> Result {
    Reader reader(file);
    auto run = reader.Read<SerializableOngoingRunState>();
    if (reader.Remaining() > 0) run.RerolledOffers = ReadLast<std::vector<int32_t>>(reader);
    return run;
  });
}

Bytes EncodeOngoingRun(const SerializableOngoingRunState& run) {
  Writer writer;
  writer.Write(run);
  if (!run.RerolledOffers.empty()) writer.Write(run.RerolledOffers);  // runs from before it go on
  return writer.ToBytes();
}

LocalSaveFile GetLocalSaveFile(const std::filesystem::path& fullSavePath,
                               const std::filesystem::path& saveMetadataPath) {
  LocalSaveFile local;
  local.DataError = engine::ReadWhole(fullSavePath, local.Data);

  Bytes metadata;
  local.MetadataError = engine::ReadWhole(saveMetadataPath, metadata);
  std::error_code ignored;
  if (!local.MetadataError.empty() || !std::filesystem::exists(saveMetadataPath, ignored)) return local;
  try {
    Reader reader(metadata);
    auto playTime = reader.Read<engine::Duration>();
    if (playTime < engine::Duration() || playTime > LongestPlayTime) reader.Fail("nobody has played so long");
    local.Metadata.PlayTime = playTime;
    if (reader.Remaining() > 0) local.Metadata.CloudCopies = reader.Read<SaveMetadata::Copies>();
  } catch (const ReadError&) {
    local.MetadataError = "Invalid metadata file";
  }
  return local;
}

engine::FileError WriteLocalSaveFile(const std::filesystem::path& fullSavePath,
                                     const std::filesystem::path& saveMetadataPath,
                                     std::span<const uint8_t> data, const SaveMetadata& metadata) {
  if (auto error = engine::WriteWhole(fullSavePath, data); !error.empty()) return error;
  Writer writer;
  writer.Write(metadata.PlayTime + LocalLead);
  if (metadata.CloudCopies) writer.Write(*metadata.CloudCopies);
  return engine::WriteWhole(saveMetadataPath, writer.Written());
}

std::filesystem::path GetBackupPath(const std::filesystem::path& path, std::string_view version) {
  auto name = fmt::format("{}-backup-{}{}", path.stem().string(), version, path.extension().string());
  return path.parent_path() / name;
}

}  // namespace game
