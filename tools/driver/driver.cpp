#include "tools/driver/driver.h"

#include <fmt/format.h>
#include <poll.h>
#include <unistd.h>

#include <cmath>
#include <cstdio>

#include "engine/app/state_report.h"
#include "engine/errors.h"
#include "engine/log.h"
#include "engine/random.h"

namespace driver {

using namespace engine;

namespace {

int LoggedErrors = 0;
const StateReport errors("errors", "how many errors were logged so far",
                         [](auto&) { return Json(LoggedErrors); });

void Tell(const char* kind, const Json& more) {
  Json record{{"kind", kind}, {"time", std::round(GameClock.realNow * 1000) / 1000}};
  record.update(more);
  fmt::print("{}\n", record.dump(-1, ' ', false, Json::error_handler_t::replace));
  std::fflush(stdout);
}

void HearLog(const LogEntry& entry) {
  LoggedErrors += entry.Level == LogLevel::Error;
  Tell("log", {{"level", NameOf(entry.Level)}, {"text", entry.Text}, {"context", entry.Context}});
}

// Waits for a line of standard input, but not when a signal ends the game.
bool ReadLine(std::string& line, App& app) {
  static std::string text;
  for (size_t end; (end = text.find('\n')) == text.npos;) {
    pollfd input{STDIN_FILENO, POLLIN, 0};
    while (poll(&input, 1, 100) <= 0)
      if (app.IsOver()) return false;
    char bytes[4096];
    ssize_t count = read(STDIN_FILENO, bytes, sizeof(bytes));
    if (count <= 0 && text.empty()) return false;
    if (count <= 0)
      text += '\n';  // the last line needs no end
    else
      text.append(bytes, count);
  }
  size_t end = text.find('\n');
  line = text.substr(0, end);
  text.erase(0, end + 1);
  return true;
}

const Command& Named(std::string_view name) {
  for (auto* commands : {&AppCommands, &HandCommands, &GameCommands})
    for (const auto& command : *commands)
      if (command.Name == name) return command;
  throw ArgumentInvalid(fmt::format("there is no command '{}': see driver --help", name));
}

}  // namespace

Driver::Driver(const Options& options) : _date(options.Date) {
  // The game seeds its dice from the clock, too.
  Duration seed{options.Seed - 1};
  GameClock.localNow = [this, seed] {
    return _date + seed + Duration::OfSeconds(_framesSinceDate / FramesPerSecond);
  };
  Log::Written += {this, &HearLog};
  _app.emplace(options.App);
  Random::Seed(options.Seed);
  Drawing::Current().DrawsEachFrame = false;
  auto& world = World::Current();
  world.SceneFailed += {this, [this](const std::string&, const std::string&) { _hasFailedScene = true; }};
  world.SceneLoaded += {this, [](const std::string& key) { Tell("scene", {{"loaded", key}}); }};
  world.SceneUnloaded += {this, [](const std::string& key) { Tell("scene", {{"unloaded", key}}); }};
  Sound::Current().Heard += {this, [](const SoundEvent& event, std::string_view what) {
                               Tell("sound", {{"event", event.AssetName()}, {"what", what}});
                             }};
}

Driver::~Driver() {
  _app.reset();
  GameClock.localNow = nullptr;
}

bool Driver::Play(bool endsAtFirstError) {
  bool isGood = true;
  std::string line;
  for (int number = 1; !_app->IsOver() && ReadLine(line, *_app); ++number) {
    isGood &= Obey(line, number);
    if (!isGood && endsAtFirstError) break;
  }
  World::Current().Quit();
  return isGood && !_hasFailedScene;
}

bool Driver::Obey(const std::string& line, int number) {
  Json answer{{"line", number}, {"command", line}};
  bool isGood = true;
  try {
    Words words(line);
    if (words.AreOver()) return true;
    Json value = Named(words.Next("")).Run(*this, words);
    if (!value.is_null()) answer["value"] = std::move(value);
  } catch (const std::exception& error) {
    answer["error"] = error.what();
    isGood = false;
  }
  Tell("answer", answer);
  return isGood;
}

void Driver::PassFrame(double secondsAway) {
  if (_app->IsOver()) throw OperationInvalid("the game has ended");
  if (_app->IsInBackground()) throw OperationInvalid("no time passes while the game is in the background");
  ++_framesSinceDate;
  _app->Frame(1.0 / FramesPerSecond + secondsAway);
}

void Driver::Pass(double seconds) {
  for (long i = 0, count = std::lround(seconds * FramesPerSecond); i < std::max(count, 1L); ++i) PassFrame();
}

void Driver::SetDate(DateTime date) {
  _date = date;
  _framesSinceDate = 0;
}

}  // namespace driver
