// Plays the real game without a window: reads commands, lets frames pass, and tells as JSON lines what
// happens.
#include <fmt/format.h>
#include <unistd.h>

#include <cstdio>
#include <filesystem>

#include "engine/app/state_report.h"
#include "engine/errors.h"
#include "engine/rounding.h"
#include "tools/driver/driver.h"

using namespace engine;

namespace {

// A format string for fmt, filled in by ShowHelp. Names in single braces, such as {frames}, are
// placeholders and each needs a named argument there. Braces that should appear in the printed
// text, as in the JSON of the services example, are doubled.
constexpr auto Help = R"(driver [options] [SCRIPT]

Plays the real game without a window. Commands come from the script or from standard input, one a line. Time
passes only where a command lets it, {frames} frames a second, so the same script always plays the same game.

Options
  --data DIR       where saves and settings are kept; otherwise a new folder that is removed in the end
  --content DIR    the authored content; otherwise the game's own
  --seed N         of the game's dice; otherwise 1
  --date "DATE"    the player's clock at the start; otherwise "{date}"
  --scene KEY      begins there; otherwise where the player does
  --screen W H     in pixels; otherwise 1280 720
  --services FILE  what the stand-ins for outside services do: a JSON record with an entry for each service
  --help           this text

Commands
{commands}
  A line may be empty, and what stands behind # is a remark. Words with spaces stand in "quotes".

  CONTROL is a key, a button, a stick or a finger: Keyboard/W, Keyboard/Space, Mouse/Left, Gamepad/South,
  Gamepad/LeftStick, Touch/1. X and Y are the direction of a stick, each from -1 to 1, or the place of a finger, in
  pixels from the lower left corner of the screen.

  STATE is one of the names below with what it needs behind it and, where only one value is wanted, the way to it:
  "clock", "object Managers/Player/Hero", "object Managers/Player/Hero .position.0", "object Managers/Player/Hero .components.Body.Damping".
  OP is one of == != < <= > >=.

States
{states}
Services
  Outside services answer as on a good day, and nobody is signed in anywhere. The services file changes that, for a
  whole service, "all", or a single call, whose names "read services" shows:
    {{"analytics": "never",                                        no answer to anything
     "ads": {{"loadRewarded": {{"fails": 2, "after": 1.5}}}},         twice, and 1.5 seconds later
     "updates": {{"requestUpdateInfo": {{"answer": true}}}},          there is one
     "remoteConfiguration": {{"values": {{"latest_game_version": "9.0"}}}},
     "cloud": {{"folder": "shared"}},                               data folders that share it are one player's devices
     "platform": "android"}}                                       otherwise "ios"

Answers
  One JSON record a line. "kind" says what it tells: "answer" to a command, with its "value" or "error", and "log",
  "scene" and "sound" as they happen. "time" is the game's real time in seconds.
  A script ends at its first error; standard input goes on. The driver returns 0 when all commands succeeded and
  every scene could be loaded, else 1. A game that is killed ends by that signal.

Example, with --scene Hub
  frame                                   # which builds what the player has
  give BeatIntroduction                   # newcomers are led into it
  run OneArea Chapter1Run CellarsOnly 1
  until scene == RunProgressionScreen
  room FountainRoom                       # where nobody comes but who is called
  until fighters .0.canCast == true
  equip EmberRune
  spawn GrubConfig
  hold Keyboard/Space
  until fighters .1.statuses.Burn > 0
  picture fight.png
  expect errors == 0
)";

// Builds the lists of commands and states from the tables themselves and puts them into Help, so a
// new entry in one of these tables shows up without a change to the text.
void ShowHelp() {
  std::string commands, states;
  // Name and arguments are joined before they are padded, so that the pair fills one column of 33
  // characters. A longer pair isn't cut: it pushes its help text to the right.
  for (auto* group : {&driver::AppCommands, &driver::HandCommands, &driver::GameCommands})
    for (const auto& command : *group)
      commands +=
          fmt::format("  {:<33} {}\n", fmt::format("{} {}", command.Name, command.Arguments), command.Help);
  // The column is ten characters wide and nothing else parts it from the help text, so a state's
  // name has to stay shorter than that to leave a gap.
  for (const auto& state : StateReport::All()) states += fmt::format("  {:<10}{}\n", state.Name, state.Help);
  // The date comes from freshly made Options, so the help shows the default that a run without
  // --date really starts with.
  fmt::print(Help, fmt::arg("frames", driver::FramesPerSecond),
             fmt::arg("date", driver::Options().Date.ToString()), fmt::arg("commands", commands),
             fmt::arg("states", states));
}

// What the command line asks for. An empty Script means that the commands come from standard
// input.
struct CommandLine {
  driver::Options Options;
  std::string Script;
  bool WantsHelp = false;
};

// Goes through the words once, while options that need a value move the index on themselves.
// Options may stand before or behind the script, and a repeated option overwrites the earlier one.
// A second word without dashes is refused, because only one script can be played. --help doesn't
// end the reading, so a wrong word after it still throws.
CommandLine ReadCommandLine(int count, char** words) {
  CommandLine line;
  auto& app = line.Options.App;
  for (int i = 1; i < count; ++i) {
    std::string_view word = words[i];
    // Moves the loop's own index, so the loop doesn't see the value as a word of its own. In
    // "--data" without anything behind it, the index reaches count and this throws. The next word
    // is taken whatever it looks like, even if it begins with dashes. The error can still name the
    // option because word keeps pointing at it.
    auto value = [&]() -> std::string {
      if (++i == count) throw ArgumentInvalid(fmt::format("{} needs a value", word));
      return words[i];
    };
    // The option's name goes along for the error message. --screen calls this twice, and the comma
    // between its two assignments makes sure that the width is read before the height.
    auto number = [&] { return Truncated(driver::ToNumber(value(), word)); };
    if (word == "--help")
      line.WantsHelp = true;
    else if (word == "--data")
      app.DataFolder = value();
    else if (word == "--content")
      app.ContentFolder = value();
    else if (word == "--services")
      app.ServicesFile = value();
    else if (word == "--scene")
      app.FirstScene = value();
    else if (word == "--screen")
      app.ScreenWidth = number(), app.ScreenHeight = number();
    else if (word == "--seed")
      line.Options.Seed = number();
    else if (word == "--date")
      line.Options.Date = DateTime::Parse(value());
    else if (word.starts_with("--") || !line.Script.empty())
      throw ArgumentInvalid(fmt::format("'{}' is no option", word));
    else
      line.Script = word;
  }
  return line;
}

}  // namespace

// Returns 0 or 1 by how the game went, and 2 when an exception ends it here, such as for a wrong
// option or an unreadable script.
int main(int count, char** words) {
  // Stands outside the try block so that the folder can be removed after an exception too. It
  // stays empty when --data names a folder, which is how the player's own choice escapes the
  // removal at the end.
  std::filesystem::path ownFolder;
  int result = 2;
  try {
    auto [options, script, wantsHelp] = ReadCommandLine(count, words);
    // Comes before any search for content and before a folder is chosen, so the help works without
    // either and there is nothing to tidy up.
    if (wantsHelp) return ShowHelp(), 0;
    bool isScript = !script.empty();
    // Puts the script in the place of standard input, so that commands arrive through the same
    // stream in both cases. Play is told by isScript which of the two it is.
    if (isScript && !std::freopen(script.c_str(), "r", stdin))
      throw ArgumentInvalid(fmt::format("the script '{}' can't be read", script));
    if (options.App.ContentFolder.empty()) options.App.ContentFolder = App::FindContent();
    // The process id in the name keeps drivers that run at the same time apart. ownFolder is set
    // before the driver is made, so the folder is also removed when the driver's constructor
    // throws.
    if (options.App.DataFolder.empty())
      options.App.DataFolder = ownFolder =
          std::filesystem::temp_directory_path() / fmt::format("marrowgate-{}", getpid());
    // The driver is a temporary that is gone at the end of this statement, and so before its data
    // folder is removed below.
    result = driver::Driver(options).Play(isScript) ? 0 : 1;
  } catch (const std::exception& error) {
    fmt::print(stderr, "{}\nSee driver --help.\n", error.what());
  }
  // With an error code remove_all doesn't throw for file system errors, so a folder that can't be
  // removed leaves the result as it is.
  std::error_code ignored;
  if (!ownFolder.empty()) std::filesystem::remove_all(ownFolder, ignored);
  return result;
}
