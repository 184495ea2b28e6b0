#pragma once

#include <span>
#include <string_view>

#include "game/save/bytes.h"

namespace game {

inline constexpr std::string_view CurrentSaveVersion = "4.3.0";

// Parts compare as numbers: 2.9.0 is older than 2.10.0, and 4.3 older than 4.3.0. A text that is no version is an
// error.
bool IsOlderVersion(std::string_view version, std::string_view than);

// The body of a save (its version, then its records) in the form of the next version. What only the loaded game
// can make up for is left in `found`, along with "<old version>_upgraded". `now` is the time on the player's clock.
Bytes UpgradeToNextVersion(std::span<const uint8_t> body, engine::DateTime now, Facts& found);

// The body in the form of the current version, through every version in between. Saves older than 1.0.0 become
// an empty one; a version that never was can't be read.
Bytes UpgradeToCurrentVersion(Bytes body, engine::DateTime now, Facts& found);

}  // namespace game
