#pragma once

#include <string>

namespace game {

// Of this build, as players read it: "4.3.0".
std::string AppVersion();

// Versions that come from outside may be anything: what isn't one asks for no update.
bool IsAppOlderThan(const std::string& version);

}  // namespace game
