#include "game/app/app_version.h"

#include "engine/errors.h"
#include "engine/log.h"
#include "game/save/version_chain.h"

namespace game {

std::string AppVersion() { return APP_VERSION; }

bool IsAppOlderThan(const std::string& version) {
  try {
    return IsOlderVersion(AppVersion(), version);
  } catch (const engine::ArgumentInvalid&) {
    engine::Log::Warning("A version from outside can't be read: " + version);
    return false;
  }
}

}  // namespace game
