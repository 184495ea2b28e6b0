// Plays with the built driver, as everybody does who wants to know what the game really does.
#include <fmt/format.h>
#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <filesystem>
#include <fstream>
#include <map>
#include <nlohmann/json.hpp>

using Json = nlohmann::ordered_json;

namespace {

struct Game {
  std::vector<Json> told;
  int status;  // negative: the signal that ended it

  std::vector<Json> Answers(const char* part) const {
    std::vector<Json> answers;
    for (auto& record : told)
      if (record["kind"] == "answer" && record.contains(part)) answers.push_back(record[part]);
    return answers;
  }
};

class DriverTest : public testing::Test {
 protected:
  DriverTest() { std::filesystem::create_directories(folder); }
  ~DriverTest() override { std::filesystem::remove_all(folder); }

  // What the driver writes, or another tool, and how it ends.
  std::pair<std::string, int> Run(const std::string& arguments, const char* tool = "driver") {
    auto program = std::filesystem::read_symlink("/proc/self/exe").parent_path() / tool;
    auto command =
        fmt::format(R"(cd {} && exec "{}" {} 2>errors)", folder.string(), program.string(), arguments);
    std::FILE* output = popen(command.c_str(), "r");
    std::string text;
    for (char bytes[4096]; size_t count = std::fread(bytes, 1, sizeof(bytes), output);)
      text.append(bytes, count);
    int status = pclose(output);
    return {text, WIFSIGNALED(status) ? -WTERMSIG(status) : WEXITSTATUS(status)};
  }

  Game Play(const std::string& script, const std::string& options = "--scene Gallery") {
    std::ofstream(folder / "script") << script;
    auto [text, status] = Run(options + " script");
    Game game{.told = {}, .status = status};
    for (size_t start = 0, end; (end = text.find('\n', start)) != text.npos; start = end + 1)
      game.told.push_back(Json::parse(text.substr(start, end - start)));
    return game;
  }

  // In a room of the cellars where nobody comes but who is called.
  Game PlayInRoom(const std::string& script) {
    return Play(R"(
frame
give BeatIntroduction
run OneArea Chapter1Run CellarsOnly 1
until scene == RunProgressionScreen
room FountainRoom
until fighters .0.canCast == true)" +
                    script,
                "--scene Hub");
  }

  std::filesystem::path folder =
      std::filesystem::temp_directory_path() / ("marrowgate-driver-" + std::to_string(getpid()));
};

TEST_F(DriverTest, OnlyCommandsLetTimePass) {
  auto game = Play(R"(
frame 2        # the scene is loaded in the second one
read scene
scene Gallery  # anew
read clock .frame
seconds 2
read clock .frame
date "2024-12-31 23:59"
seconds 60
read clock .date
background
frame)",
                   "--scene Gallery --date '2020-02-29 10:00'");
  EXPECT_EQ(game.Answers("value"), (std::vector<Json>{"Gallery", 3, 123, "2025-01-01 00:00"}));
  EXPECT_EQ(game.Answers("error"), std::vector<Json>{"no time passes while the game is in the background"});
  EXPECT_EQ(game.status, 1);
}

TEST_F(DriverTest, HandsReachTheGame) {
  auto game = Play(R"(
frame 2
hold Keyboard/D
frame
read input .held.Move
background
foreground 3600
read input .held
hold Gamepad/LeftStick 0 -1
frame
read input .scheme
hold Touch/1 100 200
frame
read input .touches
read clock .date)");
  EXPECT_EQ(game.Answers("error"), std::vector<Json>{});
  EXPECT_EQ(game.Answers("value"),
            (std::vector<Json>{Json::parse("[1.0, 0.0]"), Json::object(), "Gamepad",
                               Json::parse(R"([{"id": 1, "phase": "Began", "position": [100.0, 200.0]}])"),
                               "2024-05-08 13:00"}));
  EXPECT_EQ(game.status, 0);
}

TEST_F(DriverTest, ARoomIsWalkedWithAnything) {
  auto game = PlayInRoom(R"(
hold Keyboard/D
until object Managers/Player/Hero .position.0 > 5.2
release Keyboard/D
hold Gamepad/LeftStick 0 1
until object Managers/Player/Hero .position.1 > 7
release Gamepad/LeftStick
hold Touch/1 200 300
frame
hold Touch/1 300 300
until object Managers/Player/Hero .position.0 > 6
release Touch/1
expect errors == 0)");
  EXPECT_EQ(game.Answers("error"), std::vector<Json>{});
  EXPECT_EQ(game.status, 0);
}

TEST_F(DriverTest, WhoIsCalledFights) {
  auto game = PlayInRoom(R"(
hold Keyboard/Space
until fighters .0.skill == Cleave
seconds 1
expect fighters .0.skill == Cleave        # whoever holds on strikes again
release Keyboard/Space
until fighters .0.skill == ""
spawn GrubConfig
until fighters .0.hp < 120 within 20      # it came and bit
until fighters .0.canCast == true
press Keyboard/Space
until fighters .1.hp < 40                 # the cleaver
seconds 1
press "Keyboard/Left Shift"
seconds 0.5
spawn SpitterConfig 12.5 6.5              # out of reach
hold Keyboard/Space
until fighters .1.name == Spitter within 20   # the first one fell
release Keyboard/Space
expect errors == 0)");
  EXPECT_EQ(game.Answers("error"), std::vector<Json>{});
  EXPECT_EQ(game.status, 0);
}

TEST_F(DriverTest, WhateverThereIsCanBeTried) {
  auto game = PlayInRoom(R"(
spawn GrubConfig
until fighters .1.canMove == true
status BurnConfig enemies 2
expect fighters .1.statuses.Burn == 2
equip Pyromancy                           # fire burns deeper now
status BurnConfig enemies
expect fighters .1.statuses.DeepBurn == 1
status DeepBurn enemies 0
expect fighters .1.statuses == {"Burn":2}
equip BoltSkill 0
press Keyboard/Space
until fighters .0.skill == Bolt within 1
until fighters .0.skill == ""
press Keyboard/Space
until fighters .0.skill == Cleave within 1
equip CharacterBrannic
expect fighters .0.maxHp == 160
equip BurningSequence                     # he has two places
press Keyboard/Space
until fighters .0.skill == Bolt within 1
press Keyboard/Q
until fighters .0.skill == Firedamp within 2
expect errors == 0
equip BoltSkill 2)");
  EXPECT_EQ(game.Answers("error"), std::vector<Json>{"SLOT is out of range: 2"});
}

TEST_F(DriverTest, NobodyStrikesDuringATalk) {
  auto game = PlayInRoom(R"(
cutscene SoupIsWatched
seconds 1
press Gamepad/South                        # turns the page, and is a strike otherwise
expect fighters .0.skill == ""
seconds 1
tap skip
until screens .inputs == Base
press Gamepad/South
until fighters .0.skill == Cleave within 1
expect errors == 0)");
  EXPECT_EQ(game.Answers("error"), std::vector<Json>{});
}

TEST_F(DriverTest, ScreensAreUsedByTheNamesOnThem) {
  auto game = Play(R"(
scene Gallery
frame 2
tap shake
expect element shake .components.Toggle.IsOn == false
tap language
tap list/item#2
expect element language .text == Русский
tap name
write Zoe
tap shake             # the line is finished
frame
expect element name .text == Zoe
expect errors == 0)",
                   "--scene Gallery --screen 2400 1080");
  EXPECT_EQ(game.Answers("error"), std::vector<Json>{});
}

TEST_F(DriverTest, ItsHelpShowsAnExampleThatWorks) {
  std::string help = Run("--help").first, title = "\nExample, with --scene Hub\n";
  ASSERT_NE(help.find(title), help.npos);
  auto game = Play(help.substr(help.find(title) + title.size()), "--scene Hub");
  EXPECT_EQ(game.Answers("error"), std::vector<Json>{});
  EXPECT_TRUE(std::filesystem::exists(folder / "fight.png"));
}

TEST_F(DriverTest, EndsAsItIsToldTo) {
  EXPECT_EQ(Play("frame\nquit\nframe").status, 0);
  EXPECT_EQ(Play("frame\nkill", "--data " + folder.string()).status, -SIGKILL);
  auto mistaken = Play("expect scene == Hub\nframe");
  EXPECT_EQ(mistaken.status, 1);
  EXPECT_EQ(mistaken.told.size(), 1u);  // nothing goes on behind a mistake
  EXPECT_EQ(Play("", "--sed 3").status, 2);
}

TEST_F(DriverTest, SupportReadsWhatWasSaved) {
  Play("frame\ngive SoapItem 3\nquit", "--scene Gallery --data " + folder.string());
  auto [text, status] = Run("dump --key 'an open key for builds from home' progress.udf", "save_tool");
  ASSERT_EQ(status, 0);
  EXPECT_EQ(Json::parse(text)["names"]["Soap"], "Soap");
}

}  // namespace
