#pragma once

#include <filesystem>
#include <string>
#include <string_view>

namespace engine {

// Tells the developers how an error came about on a player's machine: each one that is logged, and the signal
// that ended the game, stand in a file as JSON lines, with the custom keys and the last lines of the log.
class CrashLog {
 public:
  static void Open(const std::filesystem::path& file);  // from here on; before, keys and notes are only kept
  static void Close();

  static void SetKey(std::string_view name, std::string_view value);  // "Current scene", "Last skill used"
  static void Note(std::string_view text);  // a line that only the next report shows
};

}  // namespace engine
