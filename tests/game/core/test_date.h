#pragma once

#include <filesystem>

#include "engine/clock.h"
#include "engine/settings_store.h"

namespace game {

// The player's clock, for as long as this exists: the same in every run, and the test's to set. With it a
// device that hasn't seen any day yet.
struct TestDate {
  TestDate() {
    engine::GameClock.localNow = [this] { return now; };
  }
  ~TestDate() { engine::GameClock.localNow = nullptr; }
  TestDate(const TestDate&) = delete;

  engine::DateTime now{2024, 5, 8, 12};  // a Wednesday

 private:
  static std::filesystem::path NewFile() {
    auto file = std::filesystem::temp_directory_path() / "days.json";
    std::filesystem::remove(file);
    return file;
  }
  engine::SettingsStore _days{NewFile()};
};

}  // namespace game
