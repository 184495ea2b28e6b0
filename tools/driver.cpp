// Plays the real game without a window: reads commands, lets frames pass, and tells as JSON lines what
// happens.
#include <fmt/format.h>
#include <poll.h>
#include <unistd.h>

#include <cmath>
#include <csignal>
#include <cstdio>
#include <map>
#include <nlohmann/json.hpp>
#include <optional>

#include "engine/app/state_report.h"
#include "engine/errors.h"
#include "engine/log.h"
#include "engine/random.h"
#include "engine/rounding.h"
#include "game/app/cheat_manager.h"
#include "game/app/game_app.h"
#include "game/combat/runes/affix_core.h"
#include "game/combat/runes/bi_elem_config.h"
#include "game/combat/runes/passive_config.h"
#include "game/combat/skills/skill_core.h"
#include "game/combat/statuses/status_core.h"
#include "game/combat/statuses/status_picker.h"
#include "game/combat/statuses/status_targets.h"
#include "game/core/collections.h"
#include "game/core/managers.h"
#include "game/fighters/enemies/enemy_config.h"
#include "game/fighters/fight/fighters_manager.h"
#include "game/fighters/fighter_entity.h"
#include "game/fighters/fighter_statuses_handler.h"
#include "game/floors/floor_manager.h"
#include "game/hub/cutscenes/cutscene_config.h"
#include "game/hub/cutscenes/cutscenes_manager.h"
#include "game/player/player_entity.h"
#include "game/player/player_loot_handler.h"
#include "game/player/player_manager.h"
#include "game/progression/character_progression_config.h"
#include "game/progression/guild_controller.h"
#include "game/progression/inventory_controller.h"
#include "game/progression/progression_manager.h"
#include "game/run/room_setup_config.h"
#include "game/run/run_components_config.h"
#include "game/run/run_manager.h"
#include "game/run/run_setup.h"

using namespace engine;

namespace {

constexpr int FramesPerSecond = 60;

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

struct Options {
  AppOptions app{.ContentFolder = {}, .DataFolder = {}, .HasWindow = false};
  std::string script;
  int seed = 1;
  DateTime date{2024, 5, 8, 12};
  bool wantsHelp = false;
};

double ToNumber(const std::string& word, std::string_view what) {
  char* end = nullptr;
  double number = std::strtod(word.c_str(), &end);
  if (word.empty() || *end || !std::isfinite(number))
    throw ArgumentInvalid(fmt::format("{} is no number: '{}'", what, word));
  return number;
}

// The words of one command.
class Words {
 public:
  explicit Words(std::string_view line) {
    for (size_t i = 0; (i = line.find_first_not_of(" \t\r", i)) != line.npos && line[i] != '#';) {
      bool isQuoted = line[i] == '"';
      size_t start = i + isQuoted, end = line.find_first_of(isQuoted ? "\"" : " \t\r", start);
      if (isQuoted && end == line.npos) throw ArgumentInvalid("a quote is not closed");
      end = std::min(end, line.size());
      _words.emplace_back(line.substr(start, end - start));
      i = end + isQuoted;
    }
  }

  bool AreOver() const { return _next == _words.size(); }
  const std::string& Peek() const { return _words[_next]; }
  const std::string& Next(const char* what) {
    if (AreOver()) throw ArgumentInvalid(fmt::format("{} is missing", what));
    return _words[_next++];
  }
  double Number(const char* what) { return ToNumber(Next(what), what); }
  double Number(const char* what, double otherwise) { return AreOver() ? otherwise : Number(what); }
  Vec2 Point() {
    auto x = static_cast<float>(Number("X"));
    return {x, static_cast<float>(Number("Y"))};
  }
  void CheckOver() const {
    if (!AreOver()) throw ArgumentInvalid(fmt::format("'{}' is too much", Peek()));
  }

 private:
  std::vector<std::string> _words;
  size_t _next = 0;
};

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

// One value out of a record: ".position.0"; in a list of records also by their type or name.
Json Follow(Json value, std::string_view way) {
  while (!way.empty()) {
    way.remove_prefix(1);
    std::string part(way.substr(0, way.find('.')));
    way.remove_prefix(part.size());
    const Json* found = nullptr;
    if (value.is_object() && value.contains(part)) found = &value[part];
    if (value.is_array()) {
      for (size_t i = 0; i < value.size(); ++i)
        if (std::to_string(i) == part || (value[i].is_object() && (value[i].value("type", Json()) == part ||
                                                                   value[i].value("name", Json()) == part)))
          found = &value[i];
    }
    if (!found) throw ArgumentInvalid(fmt::format("there is no '{}' in {}", part, value.dump()));
    value = Json(*found);
  }
  return value;
}

int LoggedErrors = 0;
const StateReport errors("errors", "how many errors were logged so far",
                         [](auto&) { return Json(LoggedErrors); });

// "object Managers/Player/Hero .position.0"
struct Question {
  std::string state, argument, way;

  explicit Question(Words& words) : state(words.Next("STATE")) {
    if (!words.AreOver() && !IsOperator(words.Peek()) && words.Peek()[0] != '.') argument = words.Next("");
    if (!words.AreOver() && words.Peek()[0] == '.') way = words.Next("");
  }
  Json Ask() const { return Follow(StateReport::Of(state, argument), way); }

  static bool IsOperator(std::string_view word) {
    for (auto* sign : {"==", "!=", "<", "<=", ">", ">="})
      if (word == sign) return true;
    return false;
  }
};

// "object Managers/Player/Hero .position.0 > 6"
struct Condition {
  Question question;
  std::string sign;
  Json expected;

  explicit Condition(Words& words) : question(words), sign(words.Next("OP")) {
    if (!Question::IsOperator(sign)) throw ArgumentInvalid(fmt::format("'{}' compares nothing", sign));
    const std::string& word = words.Next("VALUE");
    expected = Json::parse(word, nullptr, false);
    if (expected.is_discarded()) expected = word;
  }
  bool Holds(const Json& value) const {
    if (sign == "==") return value == expected;
    if (sign == "!=") return value != expected;
    if (!value.is_number() || !expected.is_number())
      throw ArgumentInvalid(fmt::format("{} and {} are no numbers", value.dump(), expected.dump()));
    if (sign[0] == '<') return value < expected || (sign == "<=" && value == expected);
    return value > expected || (sign == ">=" && value == expected);
  }
};

class Driver : public Object {
 public:
  explicit Driver(const Options& options) : _date(options.date) {
    GameClock.localNow = [this] { return _date + Duration::OfSeconds(_framesSinceDate / FramesPerSecond); };
    Log::Written += {this, &Driver::HearLog};
    _app.emplace(options.app);
    Random::Seed(options.seed);
    auto& world = World::Current();
    Drawing::Current().DrawsEachFrame = false;
    world.SceneFailed += {this, [this](const std::string&, const std::string&) { _hasFailedScene = true; }};
    world.SceneLoaded += {this, [this](const std::string& key) {
                            _loadedScene = key;
                            Tell("scene", {{"loaded", key}});
                          }};
    world.SceneUnloaded += {this, [](const std::string& key) { Tell("scene", {{"unloaded", key}}); }};
    Sound::Current().Heard += {this, [](const SoundEvent& event, std::string_view what) {
                                 Tell("sound", {{"event", event.AssetName()}, {"what", what}});
                               }};
  }
  ~Driver() override {
    _app.reset();
    GameClock.localNow = nullptr;
  }

  // Whether all commands succeeded, and every scene that the game wanted.
  bool Play(bool endsAtFirstError) {
    bool isGood = true;
    std::string line;
    for (int number = 1; !_app->IsOver() && ReadLine(line, *_app); ++number) {
      isGood &= Obey(line, number);
      if (!isGood && endsAtFirstError) break;
    }
    World::Current().Quit();
    return isGood && !_hasFailedScene;
  }

  static std::string DescribeCommands() {
    std::string text;
    for (auto& command : Commands)
      text += fmt::format("  {:<33} {}\n", fmt::format("{} {}", command.name, command.words), command.help);
    return text;
  }

 private:
  DateTime _date;
  double _framesSinceDate = 0;
  std::string _loadedScene;  // since the last command that asked for one
  bool _hasFailedScene = false;
  std::map<int, Vec2> _fingers;  // that touch the screen
  std::optional<game::GameApp> _app;

  struct Command {
    const char *name, *words, *help;
    Json (Driver::*run)(Words& words);
  };
  static const std::vector<Command> Commands;

  static void Tell(const char* kind, Json more) {
    Json record{{"kind", kind}, {"time", std::round(GameClock.realNow * 1000) / 1000}};
    record.update(more);
    fmt::print("{}\n", record.dump(-1, ' ', false, Json::error_handler_t::replace));
    std::fflush(stdout);
  }

  void HearLog(const LogEntry& entry) {
    LoggedErrors += entry.Level == LogLevel::Error;
    Tell("log", {{"level", NameOf(entry.Level)}, {"text", entry.Text}, {"context", entry.Context}});
  }

  bool Obey(const std::string& line, int number) {
    Json answer{{"line", number}, {"command", line}};
    bool isGood = true;
    try {
      Words words(line);
      if (words.AreOver()) return true;
      const std::string& name = words.Next("");
      auto command = std::ranges::find_if(Commands, [&](auto& command) { return command.name == name; });
      if (command == Commands.end())
        throw ArgumentInvalid(fmt::format("there is no command '{}': see driver --help", name));
      Json value = (this->*command->run)(words);
      if (!value.is_null()) answer["value"] = std::move(value);
    } catch (const std::exception& error) {
      answer["error"] = error.what();
      isGood = false;
    }
    Tell("answer", std::move(answer));
    return isGood;
  }

  // Time.

  void PassFrame(double secondsAway = 0) {
    if (_app->IsOver()) throw OperationInvalid("the game has ended");
    if (_app->IsInBackground()) throw OperationInvalid("no time passes while the game is in the background");
    ++_framesSinceDate;
    _app->Frame(1.0 / FramesPerSecond + secondsAway);
  }
  void Pass(double seconds) {
    for (long i = 0, count = std::lround(seconds * FramesPerSecond); i < std::max(count, 1L); ++i)
      PassFrame();
  }
  Json Frames(Words& words) {
    double count = words.Number("N", 1);
    words.CheckOver();
    for (int i = 0; i < count; ++i) PassFrame();
    return {};
  }
  Json Seconds(Words& words) {
    double seconds = words.Number("S");
    words.CheckOver();
    Pass(seconds);
    return {};
  }
  Json Until(Words& words) {
    Condition condition(words);
    double limit = 10;
    if (!words.AreOver()) {
      if (words.Next("") != "within") throw ArgumentInvalid("behind the condition stands only 'within S'");
      limit = words.Number("S");
    }
    words.CheckOver();
    for (double end = GameClock.realNow + limit;; PassFrame()) {
      Json value;
      std::string reason;
      try {
        value = condition.question.Ask();
        if (condition.Holds(value)) return value;
        reason = "it is " + value.dump();
      } catch (const std::invalid_argument& error) {  // what is asked for may still come
        reason = error.what();
      }
      if (GameClock.realNow >= end) throw OperationInvalid(fmt::format("not within {} s: {}", limit, reason));
    }
  }
  Json Date(Words& words) {
    _date = DateTime::Parse(words.Next("DATE"));
    _framesSinceDate = 0;
    words.CheckOver();
    return {};
  }

  // The player's hands.

  static std::optional<int> FingerOf(const std::string& control) {
    if (!control.starts_with("Touch/")) return {};
    return Truncated(ToNumber(control.substr(6), "the finger"));
  }
  void Touch(int finger, Vec2 place) {
    bool isNew = !_fingers.contains(finger);
    _fingers[finger] = place;
    Input::Current().SetTouch(finger, isNew ? TouchPhase::Began : TouchPhase::Moved, place);
  }
  static void Move(const std::string& path, Vec2 value) {
    auto& input = Input::Current();
    Control control = Control::Named(path);
    auto isGamepad = [](const InputDevice& device) { return device.Class == DeviceClass::Gamepad; };
    if (control.Device == DeviceClass::Gamepad && std::ranges::none_of(input.Devices(), isGamepad))
      input.ConnectGamepad({});
    input.Set(control, value);
  }
  void LetGo(const std::string& control) {
    auto finger = FingerOf(control);
    if (!finger) return Move(control, {});
    auto place = _fingers.find(*finger);
    if (place == _fingers.end()) throw OperationInvalid(control + " doesn't touch the screen");
    Input::Current().SetTouch(*finger, TouchPhase::Ended, place->second);
    _fingers.erase(place);
  }

  Json Hold(Words& words) {
    const std::string& control = words.Next("CONTROL");
    if (auto finger = FingerOf(control)) {
      Touch(*finger, words.Point());
    } else {
      auto x = static_cast<float>(words.Number("X", 1));
      Move(control, {x, static_cast<float>(words.Number("Y", 0))});
    }
    words.CheckOver();
    return {};
  }
  Json Release(Words& words) {
    LetGo(words.Next("CONTROL"));
    words.CheckOver();
    return {};
  }
  Json Press(Words& words) {
    const std::string& control = words.Next("CONTROL");
    double seconds = words.Number("S", 0);
    words.CheckOver();
    Move(control, {1, 0});
    Pass(seconds);
    LetGo(control);
    PassFrame();
    return {};
  }
  Json Tap(Words& words) {
    Vec2 place;
    const std::string& first = words.Next("ID, or X Y");
    if (words.AreOver()) {
      Json shown = StateReport::Of("element", first);
      if (shown.at("covered")) throw OperationInvalid(first + " is covered where a finger would touch it");
      place = {shown.at("position").at(0), shown.at("position").at(1)};
    } else {
      place = {static_cast<float>(ToNumber(first, "X")), static_cast<float>(words.Number("Y"))};
    }
    words.CheckOver();
    constexpr int Thumb = 0;
    Touch(Thumb, place);
    LetGo("Touch/0");
    PassFrame();  // in which it begins,
    PassFrame();  // and in which it ends
    return {};
  }
  Json Point(Words& words) {
    Input::Current().SetPointer(words.Point());
    words.CheckOver();
    return {};
  }

  Json Write(Words& words) {
    Input::Current().Write(words.Next("TEXT"));
    words.CheckOver();
    PassFrame();
    return {};
  }

  // Looking.

  Json Read(Words& words) {
    Question question(words);
    words.CheckOver();
    return question.Ask();
  }
  Json Expect(Words& words) {
    Condition condition(words);
    words.CheckOver();
    Json value = condition.question.Ask();
    if (!condition.Holds(value)) throw OperationInvalid("it is " + value.dump());
    return value;
  }
  Json Picture(Words& words) {
    std::string file = words.Next("FILE");
    words.CheckOver();
    Drawing::Current().DrawsEachFrame = true;
    PassFrame();
    Drawing::Current().DrawsEachFrame = false;
    Screen::Current().SavePicture(file);
    return {};
  }

  // The app's life.

  Json Scene(Words& words) {
    std::string key = words.Next("KEY");
    words.CheckOver();
    _loadedScene.clear();  // the same one may begin anew
    World::Current().LoadScene(key);
    constexpr int Patience = 10;  // others may have been asked for before
    for (int i = 0; i < Patience && _loadedScene != key; ++i) PassFrame();
    if (_loadedScene != key) throw OperationInvalid(key + " could not be loaded");
    return {};
  }

  Json Cutscene(Words& words) {
    std::string key = words.Next("KEY");
    words.CheckOver();
    if (!game::Managers::Cutscenes) throw OperationInvalid("nothing plays cutscenes in this scene");
    game::Managers::Cutscenes->PlayCutscene(Assets::Current().Load<game::CutsceneConfig>(key));
    return {};
  }

  static game::PlayerEntity& Hero() {
    auto& manager = *game::Managers::Player;
    if (!manager.Player()->CharacterSkill)
      manager.InitializePlayer();  // nobody has dressed him for the title
    return *manager.Player();
  }
  Json StartRun(Words& words) {
    auto& assets = Assets::Current();
    auto blueprint = assets.Load<game::RunBlueprintConfig>(words.Next("BLUEPRINT"));
    auto specifics = assets.Load<game::RunSpecificConfig>(words.Next("RUN"));
    auto places = assets.Load<game::ARunBiomesPoolConfig>(words.Next("PLACES"));
    int seed = Truncated(words.Number("SEED")), level = Truncated(words.Number("LEVEL", 0));
    words.CheckOver();
    Hero();
    bool hasBegun =
        game::Managers::Run->StartRun({blueprint, specifics, places}, {.DifficultyAscensionLevel = level,
                                                                       .RewardsAscensionLevel = level,
                                                                       .Seed = seed,
                                                                       .SkipEnterPortalCutscene = true});
    if (!hasBegun) throw OperationInvalid("there can be no such run");
    return {};
  }
  Json Room(Words& words) {
    std::string key = words.Next("ROOM");
    words.CheckOver();
    auto& run = *game::Managers::Run;
    if (run.CurrentRunState() != game::CurrentRunState::InRun) throw OperationInvalid("there is no run");
    run.RunSetup->CurrentRoom().SelectedOption = Assets::Current().Load<game::RoomSetupConfig>(key);
    World::Current().LoadScene("Run");
    return {};
  }
  static game::FloorGenerator& Floor() {
    if (!game::CurrentRoom()) throw OperationInvalid("there is no room of a run");
    return *game::Managers::Floor->FloorGenerator;
  }
  Json Clear(Words& words) {
    words.CheckOver();
    Floor().ClearRoom();
    return {};
  }
  Json Fall(Words& words) {
    words.CheckOver();
    Floor().KillPlayer();
    return {};
  }
  Json Give(Words& words) {
    auto item = Assets::Current().Load<game::AInventoryItemConfig>(words.Next("ITEM"));
    int amount = Truncated(words.Number("N", 1));
    words.CheckOver();
    game::Managers::Progression->Inventory->UpdateItemAmount(item->Id(), amount, false);
    return {};
  }
  Json Equip(Words& words) {
    const std::string& name = words.Next("NAME");
    constexpr int Everywhere = -1;
    int chosen = Truncated(words.Number("SLOT", Everywhere));
    words.CheckOver();

    auto& hero = Hero();
    auto& loot = *hero.Loot();
    const auto& skills = hero.Sequence->Skills;
    if (chosen >= std::ssize(skills)) throw ArgumentOutOfRange("SLOT", chosen);
    auto equipSkills = [&](const auto& equip) {
      if (skills.empty()) throw OperationInvalid("the hero has nothing to fight with: begin a run");
      for (int slot = 0; slot < std::ssize(skills); ++slot)
        if (chosen == Everywhere || chosen == slot) equip(slot);
    };

    Object* thing = &Assets::Current().LoadObject(name);
    if (auto* passive = dynamic_cast<game::PassiveConfig*>(thing)) {
      if (!hero.Sequence->HasFreePassiveSlot()) hero.Sequence->RemovePassive(0);
      loot.DevCheatEquipPassive(passive);
    } else if (auto* biElem = dynamic_cast<game::BiElemConfig*>(thing)) {
      loot.DevCheatEquipBiElem(biElem);
    } else if (auto* rune = dynamic_cast<game::AffixConfig*>(thing)) {
      equipSkills([&](int slot) {
        int free = game::IndexOfFirst(skills[slot].AffixSlots, [](auto& held) { return !held.AffixContext; });
        loot.DevCheatEquipAffix(rune, slot, std::max(free, 0), 0);
      });
    } else if (auto* sequence = dynamic_cast<game::PlayerSequenceConfig*>(thing)) {
      loot.DevCheatEquipSequence(*sequence, true);
    } else if (auto* character = dynamic_cast<game::CharacterProgressionConfig*>(thing)) {
      auto& guild = *game::Managers::Progression->Guild;
      hero.Fighter()->InterruptCurrentAction(true, true);
      guild.EquipCharacter(guild.Characters.At(character->Id()), false);
      hero.Sequence->ClearSequence();
      hero.InitializeClassSequence(*guild.CurrentCharacter());
    } else {
      auto skill = Assets::Current().Load<game::SkillCore>(name);
      equipSkills([&](int slot) { loot.DevCheatEquipSkill(skill, slot, 0); });
    }
    return {};
  }
  Json Status(Words& words) {
    const std::string& name = words.Next("NAME");
    bool isForEnemies = !words.AreOver() && words.Peek() == "enemies";
    if (isForEnemies) words.Next("");
    int stacks = Truncated(words.Number("STACKS", 1));
    words.CheckOver();

    Ref<game::FighterEntity> hero = Hero().Fighter();
    auto* config = dynamic_cast<game::StatusConfig*>(&Assets::Current().LoadObject(name));
    auto status = config ? config->GetStatus(hero) : Assets::Current().Load<game::StatusCore>(name);
    for (const auto& fighter : isForEnemies ? game::FoesOf(game::FighterTeam::Player) : std::vector{hero}) {
      if (!fighter || !fighter->Statuses) continue;
      if (stacks > 0)
        fighter->Statuses->ApplyStatus({.Caster = hero, .Status = status, .Stacks = stacks});
      else
        fighter->Statuses->RemoveStatus(*status);
    }
    return {};
  }
  Json Spawn(Words& words) {
    auto enemy = Assets::Current().Load<game::EnemyConfig>(words.Next("ENEMY"));
    Vec2 place = words.AreOver() ? Hero().Owner().Position() + Vec2{3, 0} : words.Point();
    words.CheckOver();
    if (!game::Managers::Fighters) throw OperationInvalid("nobody fights in this scene");
    game::Managers::Fighters->SpawnEnemy(
        {.EnemyConfig = enemy, .EnemyArchetype = enemy->Archetype(), .SpawnPosition = place}, {});
    return {};
  }
  Json Cheat(Words& words) {
    std::string name = words.Next("NAME");
    OperationArgument argument;
    if (!words.AreOver()) argument.Value = Truncated(words.Number("N"));
    words.CheckOver();
    if (!game::Managers::CheatManager) throw OperationInvalid("only developer builds can cheat");
    if (!game::Managers::CheatManager->Call(name, argument)) throw OperationInvalid("there is no such cheat");
    return {};
  }
  Json Background(Words& words) {
    words.CheckOver();
    _app->GoToBackground();
    return {};
  }
  Json Foreground(Words& words) {
    double secondsAway = words.Number("S", 0);
    words.CheckOver();
    if (!_app->IsInBackground()) throw OperationInvalid("the game is not in the background");
    _date = _date + Duration::OfSeconds(secondsAway);
    _app->ComeBack();
    PassFrame(secondsAway);
    return {};
  }
  Json Quit(Words& words) {
    words.CheckOver();
    World::Current().Quit();
    return {};
  }
  Json Kill(Words&) {
    std::raise(SIGKILL);
    return {};
  }
};

const std::vector<Driver::Command> Driver::Commands = {
    {"frame", "[N]", "lets one frame pass, or N", &Driver::Frames},
    {"seconds", "S", "lets so much time pass", &Driver::Seconds},
    {"until", "STATE OP VALUE [within S]", "lets time pass until that is so, 10 seconds at most or S",
     &Driver::Until},
    {"press", "CONTROL [S]", "presses it for a moment, or for S seconds", &Driver::Press},
    {"hold", "CONTROL [X Y]", "presses or moves it, and leaves it so", &Driver::Hold},
    {"release", "CONTROL", "lets it go", &Driver::Release},
    {"tap", "ID | X Y", "taps the element of the interface with that id, or that place", &Driver::Tap},
    {"point", "X Y", "moves the mouse there", &Driver::Point},
    {"write", "TEXT", "writes it where the player is writing", &Driver::Write},
    {"read", "STATE", "answers with what is asked for", &Driver::Read},
    {"expect", "STATE OP VALUE", "is an error unless that is so", &Driver::Expect},
    {"picture", "FILE", "lets a frame pass and saves what the player would see as a PNG file",
     &Driver::Picture},
    {"date", "\"DATE\"", "sets the player's clock, as in \"2024-05-08 04:00\"", &Driver::Date},
    {"scene", "KEY", "goes to that scene", &Driver::Scene},
    {"cutscene", "KEY", "plays it where the player is", &Driver::Cutscene},
    {"run", "BLUEPRINT RUN PLACES SEED [LEVEL]", "starts a run made from these assets", &Driver::StartRun},
    {"room", "ROOM", "makes the run's room such a one, and enters it", &Driver::Room},
    {"clear", "", "wins the room's fight", &Driver::Clear},
    {"fall", "", "lets the hero lose it", &Driver::Fall},
    {"give", "ITEM [N]", "puts it into what the player owns", &Driver::Give},
    {"equip", "NAME [SLOT]", "a skill, rune, passive, skill of two schools, sequence or character",
     &Driver::Equip},
    {"status", "NAME [enemies] [STACKS]", "gives it to the hero, or to all enemies; 0 takes it away",
     &Driver::Status},
    {"spawn", "ENEMY [X Y]", "calls one, beside the hero or to that place of the room", &Driver::Spawn},
    {"cheat", "NAME [N]", "has the CheatManager of a developer build do it", &Driver::Cheat},
    {"background", "", "the player turns to another app: no time passes", &Driver::Background},
    {"foreground", "[S]", "the player comes back, S seconds later", &Driver::Foreground},
    {"quit", "", "ends the game as the player does", &Driver::Quit},
    {"kill", "", "ends it as if the phone had run out of power", &Driver::Kill}};

void ShowHelp() {
  std::string states;
  for (auto& state : StateReport::All()) states += fmt::format("  {:<10}{}\n", state.Name, state.Help);
  fmt::print(Help, fmt::arg("frames", FramesPerSecond), fmt::arg("date", Options().date.ToString()),
             fmt::arg("commands", Driver::DescribeCommands()), fmt::arg("states", states));
}

Options ReadOptions(int count, char** words) {
  Options options;
  for (int i = 1; i < count; ++i) {
    std::string_view word = words[i];
    auto value = [&]() -> std::string {
      if (++i == count) throw ArgumentInvalid(fmt::format("{} needs a value", word));
      return words[i];
    };
    auto number = [&] { return Truncated(ToNumber(value(), word)); };
    if (word == "--help")
      options.wantsHelp = true;
    else if (word == "--data")
      options.app.DataFolder = value();
    else if (word == "--content")
      options.app.ContentFolder = value();
    else if (word == "--services")
      options.app.ServicesFile = value();
    else if (word == "--scene")
      options.app.FirstScene = value();
    else if (word == "--screen")
      options.app.ScreenWidth = number(), options.app.ScreenHeight = number();
    else if (word == "--seed")
      options.seed = number();
    else if (word == "--date")
      options.date = DateTime::Parse(value());
    else if (word.starts_with("--") || !options.script.empty())
      throw ArgumentInvalid(fmt::format("'{}' is no option", word));
    else
      options.script = word;
  }
  return options;
}

}  // namespace

int main(int count, char** words) {
  std::filesystem::path ownFolder;
  int result = 2;
  try {
    Options options = ReadOptions(count, words);
    if (options.wantsHelp) return ShowHelp(), 0;
    bool isScript = !options.script.empty();
    if (isScript && !std::freopen(options.script.c_str(), "r", stdin))
      throw ArgumentInvalid(fmt::format("the script '{}' can't be read", options.script));
    if (options.app.ContentFolder.empty()) options.app.ContentFolder = App::FindContent();
    if (options.app.DataFolder.empty())
      options.app.DataFolder = ownFolder =
          std::filesystem::temp_directory_path() / fmt::format("marrowgate-{}", getpid());
    result = Driver(options).Play(isScript) ? 0 : 1;
  } catch (const std::exception& error) {
    fmt::print(stderr, "{}\nSee driver --help.\n", error.what());
  }
  std::error_code ignored;
  if (!ownFolder.empty()) std::filesystem::remove_all(ownFolder, ignored);
  return result;
}
