#include <fmt/format.h>

#include <csignal>

#include "engine/errors.h"
#include "tools/driver/driver.h"

namespace driver {

using namespace engine;

namespace {

// Time.

Json Frames(Driver& driver, Words& words) {
  double count = words.Number("N", 1);
  words.CheckOver();
  for (int i = 0; i < count; ++i) driver.PassFrame();
  return {};
}
Json Seconds(Driver& driver, Words& words) {
  double seconds = words.Number("S");
  words.CheckOver();
  driver.Pass(seconds);
  return {};
}
Json Until(Driver& driver, Words& words) {
  Condition condition(words);
  double limit = 10;
  if (!words.AreOver()) {
    if (words.Next("") != "within") throw ArgumentInvalid("behind the condition stands only 'within S'");
    limit = words.Number("S");
  }
  words.CheckOver();
  for (double end = GameClock.realNow + limit;; driver.PassFrame()) {
    std::string reason;
    try {
      Json value = condition.Ask();
      if (condition.Holds(value)) return value;
      reason = "it is " + value.dump();
    } catch (const std::invalid_argument& error) {  // what is asked for may still come
      reason = error.what();
    }
    if (GameClock.realNow >= end) throw OperationInvalid(fmt::format("not within {} s: {}", limit, reason));
  }
}
Json Date(Driver& driver, Words& words) {
  auto date = DateTime::Parse(words.Next("DATE"));
  words.CheckOver();
  driver.SetDate(date);
  return {};
}

// Looking.

Json Read(Driver&, Words& words) {
  Question question(words);
  words.CheckOver();
  return question.Ask();
}
Json Expect(Driver&, Words& words) {
  Condition condition(words);
  words.CheckOver();
  Json value = condition.Ask();
  if (!condition.Holds(value)) throw OperationInvalid("it is " + value.dump());
  return value;
}
Json Picture(Driver& driver, Words& words) {
  std::string file = words.Next("FILE");
  words.CheckOver();
  Drawing::Current().DrawsEachFrame = true;
  driver.PassFrame();
  Drawing::Current().DrawsEachFrame = false;
  Screen::Current().SavePicture(file);
  return {};
}

// The app's life.

Json Scene(Driver& driver, Words& words) {
  std::string key = words.Next("KEY");
  words.CheckOver();
  bool isLoaded = false;
  Object listener;
  World::Current().SceneLoaded += {&listener, [&](const std::string& loaded) { isLoaded = loaded == key; }};
  World::Current().LoadScene(key);
  constexpr int Patience = 10;  // others may have been asked for before
  for (int i = 0; i < Patience && !isLoaded; ++i) driver.PassFrame();
  if (!isLoaded) throw OperationInvalid(key + " could not be loaded");
  return {};
}
Json Background(Driver& driver, Words& words) {
  words.CheckOver();
  driver.App().GoToBackground();
  return {};
}
Json Foreground(Driver& driver, Words& words) {
  double secondsAway = words.Number("S", 0);
  words.CheckOver();
  if (!driver.App().IsInBackground()) throw OperationInvalid("the game is not in the background");
  driver.SetDate(GameClock.LocalNow() + Duration::OfSeconds(secondsAway));
  driver.App().ComeBack();
  driver.PassFrame(secondsAway);
  return {};
}
Json Quit(Driver&, Words& words) {
  words.CheckOver();
  World::Current().Quit();
  return {};
}
Json Kill(Driver&, Words&) {
  std::raise(SIGKILL);
  return {};
}

}  // namespace

const Commands AppCommands = {
    {"frame", "[N]", "lets one frame pass, or N", &Frames},
    {"seconds", "S", "lets so much time pass", &Seconds},
    {"until", "STATE OP VALUE [within S]", "lets time pass until that is so, 10 seconds at most or S",
     &Until},
    {"date", "\"DATE\"", "sets the player's clock, as in \"2024-05-08 04:00\"", &Date},
    {"read", "STATE", "answers with what is asked for", &Read},
    {"expect", "STATE OP VALUE", "is an error unless that is so", &Expect},
    {"picture", "FILE", "lets a frame pass and saves what the player would see as a PNG file", &Picture},
    {"scene", "KEY", "goes to that scene", &Scene},
    {"background", "", "the player turns to another app: no time passes", &Background},
    {"foreground", "[S]", "the player comes back, S seconds later", &Foreground},
    {"quit", "", "ends the game as the player does", &Quit},
    {"kill", "", "ends it as if the phone had run out of power", &Kill}};

}  // namespace driver
