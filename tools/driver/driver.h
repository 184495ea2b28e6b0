#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "engine/date_time.h"
#include "game/app/game_app.h"
#include "tools/driver/script.h"

namespace driver {

constexpr int FramesPerSecond = 60;

struct Options {
  engine::AppOptions App{.ContentFolder = {}, .DataFolder = {}, .HasWindow = false};
  int Seed = 1;
  engine::DateTime Date{2024, 5, 8, 12};
};

// The real game without a window. It stands still until a command lets time pass.
class Driver : public engine::Object {
 public:
  explicit Driver(const Options& options);
  ~Driver() override;

  // Obeys the lines of standard input. Whether all commands succeeded, and every scene that the game wanted.
  bool Play(bool endsAtFirstError);

  void PassFrame(double secondsAway = 0);
  void Pass(double seconds);  // one frame at least
  void SetDate(engine::DateTime date);
  game::GameApp& App() { return *_app; }

  std::map<int, engine::Vec2> Fingers;  // that touch the screen

 private:
  engine::DateTime _date;
  double _framesSinceDate = 0;
  bool _hasFailedScene = false;
  std::optional<game::GameApp> _app;

  bool Obey(const std::string& line, int number);
};

struct Command {
  const char *Name, *Arguments, *Help;
  Json (*Run)(Driver& driver, Words& words);
};
using Commands = std::vector<Command>;
extern const Commands AppCommands;   // time, scenes, and what can be read
extern const Commands HandCommands;  // the player's
extern const Commands GameCommands;  // any place and thing of a run, which luck gives to players

}  // namespace driver
