#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "engine/date_time.h"

namespace game {

// Tells one file from all others: each is enciphered in its own way.
int64_t FingerprintOf(std::span<const uint8_t> file);

// What stands in a small file of its own beside a save.
struct SaveMetadata {
  // Fingerprints of the newest copies in the cloud that this save goes on from. Another one is another
  // history, whatever the play times say.
  using Copies = std::vector<int64_t>;

  engine::Duration PlayTime{};
  std::optional<Copies> CloudCopies{};  // nothing: older games didn't write them down

  bool GoesOnFrom(int64_t cloudCopy) const;
  void GoOnFrom(int64_t cloudCopy);
};

}  // namespace game
