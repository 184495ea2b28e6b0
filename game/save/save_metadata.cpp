#include "game/save/save_metadata.h"

#include <algorithm>

namespace game {

namespace {
constexpr size_t MostCloudCopies = 8;
}

int64_t FingerprintOf(std::span<const uint8_t> file) {  // FNV-1a
  uint64_t hash = 0xcbf29ce484222325;
  for (uint8_t byte : file) hash = (hash ^ byte) * 0x100000001b3;
  return static_cast<int64_t>(hash);
}

bool SaveMetadata::GoesOnFrom(int64_t cloudCopy) const {
  return !CloudCopies || std::ranges::find(*CloudCopies, cloudCopy) != CloudCopies->end();
}

void SaveMetadata::GoOnFrom(int64_t cloudCopy) {
  if (!CloudCopies) CloudCopies.emplace();
  std::erase(*CloudCopies, cloudCopy);
  CloudCopies->push_back(cloudCopy);
  if (CloudCopies->size() > MostCloudCopies) CloudCopies->erase(CloudCopies->begin());
}

}  // namespace game
