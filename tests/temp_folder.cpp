#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>

namespace {

// Tests run side by side, each in its own process: each process keeps its files in a folder of its own.
class TempFolder : public testing::Environment {
  void SetUp() override {
    _folder = std::filesystem::temp_directory_path() / "marrowgate-XXXXXX";
    ASSERT_TRUE(mkdtemp(_folder.data())) << _folder;
    setenv("TMPDIR", _folder.c_str(), 1);
  }
  void TearDown() override { std::filesystem::remove_all(_folder); }

  std::string _folder;
};

const auto* added = testing::AddGlobalTestEnvironment(new TempFolder);

}  // namespace
