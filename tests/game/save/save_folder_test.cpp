#include "game/save/save_folder.h"

#include <gtest/gtest.h>
#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <csignal>
#include <fstream>
#include <new>

#include "tests/game/core/test_date.h"

namespace game {
namespace {

namespace fs = std::filesystem;

const SaveKey Key("0123456789abcdef0123456789abcdef");
const engine::DateTime Now(2024, 5, 8);

// After so many runs the player has that many of each thing.
Bytes SaveAfter(int runs) {
  SerializableFullSaveState save;
  save.Progression.emplace().AttemptedRunsCount = runs;
  auto& items = save.Inventory.emplace().StackableItems;
  for (int i = 0; i < 500; ++i)
    items.push_back(
        {TechnicalInventoryItemType::Resource, SerializableInventoryItemState{std::to_string(i), runs}});
  return EncodeFullSave(save, Key);
}

// That many runs, and nothing of another state among them.
int RunsIn(const Bytes& file) {
  auto content = DecodeFullSave(file, Key, Now);
  const auto& save = std::get<LoadedSave>(content).FullSave;
  int runs = save.Progression->AttemptedRunsCount;
  for (const auto& item : save.Inventory->StackableItems)
    EXPECT_EQ(std::get<SerializableInventoryItemState>(item.Item).Amount, runs);
  return runs;
}

Bytes RunOf(int number) {
  SerializableOngoingRunState run;
  run.RunSetup.Seed = number;
  run.RecentlyDiscardedSkills.assign(500, "a skill");
  return EncodeOngoingRun(run);
}

struct SaveFolderTest : testing::Test {
  SaveFolderTest() { fs::create_directories(path); }
  ~SaveFolderTest() override { fs::remove_all(path); }

  const fs::path path = fs::temp_directory_path() / "beta" / "saves";  // only the names of files may matter
  const SaveFolder::FileNames names{"progress", "metadata", "run"};

  void Touch(const std::string& name) const { std::ofstream(path / name) << name; }
  std::string Names() const {
    std::vector<std::string> found;
    for (const auto& file : fs::directory_iterator(path)) found.push_back(file.path().stem().string());
    std::ranges::sort(found);
    std::string all;
    for (const auto& name : found) all += name + " ";
    return all;
  }
};

// Runs one after another, until it is killed: each is saved, ends, and is counted.
struct Progress {
  std::atomic<int> Begun = 0, Counted = 0;
};
[[noreturn]] void PlayFrom(const fs::path& path, const SaveFolder::FileNames& names, int runs,
                           Progress& progress) {
  SaveFolder folder(path, names);
  for (int number = runs + 1;; ++number) {
    folder.WriteRun(RunOf(number));
    folder.Finish();
    progress.Begun = number;
    folder.WriteFinishedRun(number, SaveAfter(number), {{number}});
    folder.Finish();
    progress.Counted = number;
  }
}

TEST_F(SaveFolderTest, WhoeverIsKilledWhileSavingFindsTheRunOrWhatItBrought) {
  void* shared = mmap(nullptr, sizeof(Progress), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);
  ASSERT_NE(shared, MAP_FAILED);
  int runs = 0, resumed = 0;
  for (int kill = 0; kill < 50; ++kill) {
    auto& progress = *new (shared) Progress();
    pid_t player = fork();
    if (player == 0) PlayFrom(path, names, runs, progress);
    ASSERT_GT(player, 0);
    while (progress.Begun == 0) usleep(100);
    if (kill % 5 == 4)  // however slow the disk is
      while (progress.Counted == 0) usleep(100);
    usleep(kill * 211 % 5000);
    ::kill(player, SIGKILL);
    waitpid(player, nullptr, 0);

    SaveFolder folder(path, names);
    auto save = folder.Read(folder.Save());
    runs = save.Data.empty() ? 0 : RunsIn(save.Data);
    EXPECT_GE(runs, progress.Counted);
    folder.SettleFinishedRun(runs);
    auto file = folder.ReadRun();
    ASSERT_EQ(file.Error, "");
    if (!file.Data.empty()) {
      auto run = DecodeOngoingRun(file.Data);
      ASSERT_EQ(std::get<SerializableOngoingRunState>(run).RunSetup.Seed,
                runs + 1);  // not one that is counted
      ++resumed;
    } else {
      EXPECT_GE(runs, progress.Begun);  // none that had begun is lost
    }
  }
  EXPECT_GT(runs, 0);
  EXPECT_GT(resumed, 0);
  munmap(shared, sizeof(Progress));
}

TEST_F(SaveFolderTest, ARunThatCantBeCountedYetComesBack) {
  SaveFolder folder(path, names);
  folder.WriteRun(RunOf(8));
  folder.WriteFinishedRun(8, std::nullopt, {});
  EXPECT_TRUE(folder.ReadRun().Data.empty());
  EXPECT_EQ(folder.TakeError(), "");  // nothing has gone wrong
  folder.SettleFinishedRun(7);
  EXPECT_EQ(folder.ReadRun().Data, RunOf(8));
}

// Whoever is killed before that still has the save that they belong to.
TEST_F(SaveFolderTest, RunsThatAreGivenUpGoWithTheNextSave) {
  SaveFolder folder(path, names);
  folder.WriteRun(RunOf(8));
  folder.WriteFinishedRun(8, std::nullopt, {});
  folder.WriteRun(RunOf(9));
  folder.GiveUpAllRuns();
  folder.SettleFinishedRun(7);
  EXPECT_TRUE(folder.ReadRun().Data.empty());
  EXPECT_EQ(Names(), "run run-finished-8 ");
  folder.Write(folder.Save(), SaveAfter(1), {});
  folder.Finish();
  EXPECT_EQ(Names(), "metadata progress ");
  folder.WriteRun(RunOf(1));
  EXPECT_EQ(folder.ReadRun().Data, RunOf(1));
}

TEST_F(SaveFolderTest, TheNewestThreeDamagedSavesStay) {
  SaveFolder folder(path, names);
  TestDate date;
  for (int i = 0; i < 5; ++i) {
    date.now = date.now + engine::Duration::OfMinutes(i < 4 ? 1 : -9999);  // the last one comes first
    folder.Write(folder.Save(), {static_cast<uint8_t>(i)}, {engine::Duration::OfMinutes(1)});
    folder.SetAside(folder.Save());
  }
  // It is none of the next one's.
  EXPECT_EQ(folder.Read(folder.Save()).Metadata.PlayTime, engine::Duration());

  std::vector<fs::path> kept;
  for (const auto& file : fs::directory_iterator(path))
    if (file.path().stem().string().starts_with("progress-unreadable-")) kept.push_back(file.path());
  ASSERT_EQ(kept.size(), 3u);
  std::ranges::sort(kept);
  Bytes oldest;
  EXPECT_EQ(engine::ReadWhole(kept[0], oldest), "");
  EXPECT_EQ(oldest, Bytes{2});
}

TEST_F(SaveFolderTest, OnlyTheSavesOfABetaGo) {
  for (const char* name :
       {"progress-beta.udf", "progress-beta-backup-4.2.0.udf", "progress-beta-last-good.udf", "metadata.udf",
        "beta.udf", "old-beta-backup-1.0.0.udf", "beta.txt"})
    Touch(name);
  SaveFolder folder(path, {"progress-beta", "metadata", "run"});
  folder.RemoveBetaSaves();
  folder.Finish();
  EXPECT_EQ(Names(), "beta metadata progress-beta progress-beta-backup-4.2.0 progress-beta-last-good ");
}

// A full disk, a folder that is gone.
TEST_F(SaveFolderTest, WhatCantBeWrittenIsToldAndTheNextWriteTriesAgain) {
  SaveFolder folder(path, names);
  fs::remove_all(path);
  auto lost = folder.Write(folder.Save(), SaveAfter(1), {});
  folder.Finish();
  EXPECT_TRUE(lost.IsOver());
  EXPECT_FALSE(lost.HasSucceeded());
  EXPECT_NE(folder.TakeError(), "");
  EXPECT_EQ(folder.TakeError(), "");
  fs::create_directories(path);
  auto saved = folder.Write(folder.Save(), SaveAfter(1), {});
  folder.Finish();
  EXPECT_TRUE(saved.HasSucceeded());
}

}  // namespace
}  // namespace game
