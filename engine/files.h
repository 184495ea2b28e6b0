#pragma once

#include <cstddef>
#include <cstdint>
#include <filesystem>
#include <span>
#include <string>
#include <vector>

namespace engine {

// Why a file could not be read or written; empty when it could.
using FileError = std::string;

// The file holds either all of the new bytes or all of the old ones, whatever fails and whenever the power
// goes.
[[nodiscard]] FileError WriteWhole(const std::filesystem::path& path, std::span<const uint8_t> bytes);

// A file that does not exist reads as empty. One that is larger than anything that the game writes is an
// error.
[[nodiscard]] FileError ReadWhole(const std::filesystem::path& path, std::vector<uint8_t>& bytes,
                                  size_t largest = 32 << 20);

}  // namespace engine
