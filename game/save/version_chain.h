#pragma once

#include <iterator>
#include <span>
#include <string_view>

#include "game/save/bytes.h"

namespace game {

// All that saves have had since they are carried on, the oldest first. Most changed something.
inline constexpr std::string_view SaveVersions[] = {"1.1.0", "1.2.0",  "1.3.0",  "2.0.0",  "2.1.0", "2.3.0",
                                                    "2.4.0", "2.4.30", "2.4.35", "2.4.40", "3.0.0", "3.1.0",
                                                    "4.0.0", "4.1.0",  "4.2.0",  "4.3.0"};
inline constexpr std::string_view CurrentSaveVersion = *std::rbegin(SaveVersions);

// The numbers between the points are compared: 2.9.0 is older than 2.10.0, and 4.3 older than 4.3.0. A blank
// text is older than any other, and a text of another kind is an error.
bool IsOlderVersion(std::string_view version, std::string_view than);

// What the body of a save begins with.
std::string ReadVersion(Reader& body);

// The body of an older save, its version and its records, in the form of the version that followed. What only
// the loaded game can make up for is left in `found`, beside "<old version>_upgraded". Saves up
// to 0.7.2 come out new and empty; a version that no save ever had is a ReadError. `now` is the time on
// the player's clock.
Bytes UpgradeToNextVersion(std::span<const uint8_t> body, engine::DateTime now, Facts& found);

// The body of a save as it was before a step of its upgrade.
struct SaveBackup {
  std::string Version;
  Bytes Body;
};
// All steps to the current version.
Bytes UpgradeSaveFile(Bytes body, engine::DateTime now, Facts& found, std::vector<SaveBackup>& backups);

}  // namespace game
