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

  // What the driver writes, and how it ends.
  std::pair<std::string, int> Run(const std::string& arguments) {
    auto driver = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "driver";
    auto command = fmt::format("cd {} && exec {} {} 2>errors", folder.string(), driver.string(), arguments);
    std::FILE* output = popen(command.c_str(), "r");
    std::string text;
    for (char bytes[4096]; size_t count = std::fread(bytes, 1, sizeof(bytes), output);)
      text.append(bytes, count);
    int status = pclose(output);
    return {text, WIFSIGNALED(status) ? -WTERMSIG(status) : WEXITSTATUS(status)};
  }

  Game Play(const std::string& script, const std::string& options = "") {
    std::ofstream(folder / "script") << script;
    auto [text, status] = Run("--scene TrainingRoom " + options + " script");
    Game game{.told = {}, .status = status};
    for (size_t start = 0, end; (end = text.find('\n', start)) != text.npos; start = end + 1)
      game.told.push_back(Json::parse(text.substr(start, end - start)));
    return game;
  }

  std::filesystem::path folder =
      std::filesystem::temp_directory_path() / ("marrowgate-driver-" + std::to_string(getpid()));
};

TEST_F(DriverTest, OnlyCommandsLetTimePass) {
  auto game = Play(R"(
frame     # the scene is loaded in it
read scene
scene TrainingRoom  # anew
read clock .frame
seconds 2
read clock .frame
date "2024-12-31 23:59"
seconds 60
read clock .date
background
frame)",
                   "--date '2020-02-29 10:00'");
  EXPECT_EQ(game.Answers("value"), (std::vector<Json>{"TrainingRoom", 2, 122, "2025-01-01 00:00"}));
  EXPECT_EQ(game.Answers("error"), std::vector<Json>{"no time passes while the game is in the background"});
  EXPECT_EQ(game.status, 1);
}

TEST_F(DriverTest, HandsReachTheGame) {
  auto game = Play(R"(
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

TEST_F(DriverTest, TheTrainingRoomIsWalkedWithAnything) {
  auto game = Play(R"(
hold Keyboard/D
until object Managers/Player/Hero .position.0 > 5.2
release Keyboard/D
hold Gamepad/LeftStick 0 1
until object Managers/Player/Hero .position.1 > 0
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

TEST_F(DriverTest, TheTrainingRoomIsAFight) {
  auto game = Play(R"(
seconds 0.2
hold Keyboard/Space
until fighters .0.skill == Cleave
seconds 1
expect fighters .0.skill == Cleave        # whoever holds on strikes again
release Keyboard/Space
until fighters .0.skill == ""
until fighters .3.name == Grub
until fighters .0.hp < 120 within 20      # it came around the hole and bit
until fighters .0.canCast == true
press Keyboard/Space
until fighters .3.hp < 40                 # the cleaver
seconds 1
press "Keyboard/Left Shift"
seconds 0.5
hold Keyboard/Space
until fighters .3.name == Spitter within 20   # the first one fell
release Keyboard/Space
expect errors == 0)");
  EXPECT_EQ(game.Answers("error"), std::vector<Json>{});
  EXPECT_EQ(game.status, 0);
}

TEST_F(DriverTest, TheTrainingRoomHasTrials) {
  auto game = Play(R"(
seconds 4                                  # until the first one has hatched
press Keyboard/Return
press Keyboard/Return
expect fighters .3.statuses.Burn == 2
seconds 1.2
expect fighters .3.hp == 38                # one of each stack
tap next
tap begin                                  # fire burns deeper now
tap previous
tap begin
expect fighters .3.statuses.DeepBurn == 1
expect errors == 0)");
  EXPECT_EQ(game.Answers("error"), std::vector<Json>{});
}

TEST_F(DriverTest, NothingHappensInTheTrainingRoomDuringATalk) {
  auto game = Play(R"(
seconds 4                                  # until the first one has hatched
press Keyboard/Escape
seconds 0.5
tap talk
seconds 1
press Gamepad/South                        # turns the page, and is a strike otherwise
expect fighters .0.skill == ""
press Keyboard/Return                      # the same, and begins a trial otherwise
expect fighters .3.statuses == {}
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
                   "--screen 2400 1080");
  EXPECT_EQ(game.Answers("error"), std::vector<Json>{});
}

TEST_F(DriverTest, ItsHelpShowsAnExampleThatWorks) {
  std::string help = Run("--help").first, title = "\nExample\n";
  ASSERT_NE(help.find(title), help.npos);
  auto game = Play(help.substr(help.find(title) + title.size()));
  EXPECT_EQ(game.Answers("error"), std::vector<Json>{});
  EXPECT_TRUE(std::filesystem::exists(folder / "hero.png"));
}

TEST_F(DriverTest, EndsAsItIsToldTo) {
  EXPECT_EQ(Play("frame\nquit\nframe").status, 0);
  EXPECT_EQ(Play("frame\nkill", "--data " + folder.string()).status, -SIGKILL);
  auto mistaken = Play("expect scene == Hub\nframe");
  EXPECT_EQ(mistaken.status, 1);
  EXPECT_EQ(mistaken.told.size(), 1u);  // nothing goes on behind a mistake
  EXPECT_EQ(Play("", "--sed 3").status, 2);
}

}  // namespace
