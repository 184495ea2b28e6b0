#include "engine/guid.h"

#include <fmt/ranges.h>
#include <openssl/rand.h>

#include <cstdint>

#include "engine/errors.h"

namespace engine {

std::string NewGuid() {
  uint8_t bytes[16];
  if (RAND_bytes(bytes, sizeof bytes) != 1) throw OperationInvalid("the system has no random bytes");
  bytes[6] = (bytes[6] & 0x0f) | 0x40;
  bytes[8] = (bytes[8] & 0x3f) | 0x80;
  auto guid = fmt::format("{:02x}", fmt::join(bytes, ""));
  for (int hyphen : {20, 16, 12, 8}) guid.insert(hyphen, "-");
  return guid;
}

}  // namespace engine
