#pragma once

#include <gtest/gtest.h>
#include <unistd.h>

#include <filesystem>

// For the files of one test: many run at once. It is gone with the program.
inline const std::filesystem::path& OwnFolder() {
  struct Folder {
    std::filesystem::path path =
        std::filesystem::path(testing::TempDir()) / ("marrowgate-tests-" + std::to_string(getpid()));
    Folder() { std::filesystem::create_directories(path); }
    ~Folder() {
      std::error_code ignored;
      std::filesystem::remove_all(path, ignored);
    }
  };
  static const Folder folder;
  return folder.path;
}
