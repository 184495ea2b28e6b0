#pragma once

#include <filesystem>

namespace engine {

// As long as it lives, the folder belongs to this program. It throws when another one has it.
class FolderLock {
 public:
  explicit FolderLock(const std::filesystem::path& folder);
  ~FolderLock();
  FolderLock(const FolderLock&) = delete;
  FolderLock& operator=(const FolderLock&) = delete;

 private:
  int _folder;
};

}  // namespace engine
