#include "engine/files.h"

#include <fcntl.h>
#include <fmt/format.h>
#include <unistd.h>

#include <cerrno>
#include <cstdio>
#include <cstring>
#include <fstream>
#include <utility>

namespace engine {

namespace {

class Descriptor {
 public:
  Descriptor(const std::filesystem::path& path, int flags)
      : _number(open(path.c_str(), flags | O_CLOEXEC, 0666)) {}
  ~Descriptor() { Close(); }
  Descriptor(const Descriptor&) = delete;
  Descriptor& operator=(const Descriptor&) = delete;

  bool IsOpen() const { return _number >= 0; }
  int operator*() const { return _number; }
  bool Close() { return !IsOpen() || close(std::exchange(_number, -1)) == 0; }

 private:
  int _number;
};

FileError LastError(std::string_view what, const std::filesystem::path& path) {
  return fmt::format("{} {}: {}", what, path.string(), std::strerror(errno));
}

bool WriteAll(int file, std::span<const uint8_t> bytes) {
  while (!bytes.empty()) {
    auto written = write(file, bytes.data(), bytes.size());
    if (written < 0 && errno != EINTR) return false;
    if (written > 0) bytes = bytes.subspan(written);
  }
  return true;
}

}  // namespace

FileError WriteWhole(const std::filesystem::path& path, std::span<const uint8_t> bytes) {
  auto unfinished = path;
  unfinished += ".new";
  Descriptor file(unfinished, O_WRONLY | O_CREAT | O_TRUNC);
  bool isWritten = file.IsOpen() && WriteAll(*file, bytes) && fsync(*file) == 0 && file.Close() &&
                   std::rename(unfinished.c_str(), path.c_str()) == 0;
  if (!isWritten) {
    auto error = LastError("cannot write", path);
    unlink(unfinished.c_str());
    return error;
  }
  // The new name itself must last too. Where a folder can't be flushed, the old file may come back, whole.
  Descriptor folder(path.has_parent_path() ? path.parent_path() : ".", O_RDONLY | O_DIRECTORY);
  if (folder.IsOpen()) fsync(*folder);
  return {};
}

FileError ReadWhole(const std::filesystem::path& path, std::vector<uint8_t>& bytes, size_t largest) {
  bytes.clear();
  std::error_code error;
  auto size = std::filesystem::file_size(path, error);
  if (error == std::errc::no_such_file_or_directory) return {};
  if (error) return fmt::format("cannot read {}: {}", path.string(), error.message());
  if (size > largest) return fmt::format("cannot read {}: it has {} bytes", path.string(), size);

  bytes.resize(size);
  std::ifstream file(path, std::ios::binary);
  if (file.read(reinterpret_cast<char*>(bytes.data()), static_cast<std::streamsize>(size))) return {};
  bytes.clear();
  return LastError("cannot read", path);
}

}  // namespace engine
