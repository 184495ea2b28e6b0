#include "engine/app/folder_lock.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <cerrno>
#include <stdexcept>

namespace engine {

// The system lifts it when the program ends, by whatever way. Some disks know no locks: there nobody is kept
// out.
FolderLock::FolderLock(const std::filesystem::path& folder)
    : _folder(open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC)) {
  if (_folder < 0 || flock(_folder, LOCK_EX | LOCK_NB) == 0 || errno != EWOULDBLOCK) return;
  close(_folder);
  throw std::runtime_error("it is already running");
}

FolderLock::~FolderLock() {
  if (_folder >= 0) close(_folder);
}

}  // namespace engine
