// Whole runs of the real game, from the first room to the kitchen, in which anything may happen but an error.
#include "tests/game/run/bot.h"

#include <fmt/format.h>
#include <gtest/gtest.h>
#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <functional>

#include "engine/drawing/drawing.h"
#include "engine/drawing/screen.h"
#include "engine/log.h"
#include "engine/random.h"
#include "engine/template.h"
#include "game/app/game_app.h"
#include "game/core/managers.h"
#include "game/fighters/fighter_entity.h"
#include "game/player/player_entity.h"
#include "game/player/player_manager.h"
#include "game/progression/inventory_controller.h"
#include "game/progression/item_kinds.h"
#include "game/progression/progression_manager.h"
#include "game/progression/progression_state.h"
#include "game/run/run_components_config.h"
#include "game/run/run_manager.h"
#include "game/run/run_setup.h"
#include "tests/game/progression/belongings.h"

using namespace engine;
using namespace game;

namespace {

struct Recipe {
  const char *Blueprint, *Specifics, *Places;
};
constexpr Recipe Recipes[] = {{"OneArea", "Chapter1Run", "CellarsOnly"},
                              {"ShortThenLong", "Chapter2Run", "SoapyCellarsThenWashHouse"},
                              {"TwoAreas", "Chapter3Run", "WashHouseThenAttic"},
                              {"FourAreas", "Chapter4Run", "AllTheWayDown"},
                              {"OneArea", "Nightmare1Run", "CellarsOnly"},
                              {"FourAreas", "Nightmare4Run", "AllTheWayDown"},
                              {"ThroughCrack", "Crack1Run", "WashHouseThenCellars"},
                              {"ThroughCrack", "Crack3Run", "AtticThenCellars"},
                              {"PackedWay", "SpringCleanRun", "WashHouseThenAttic"},
                              {"OneArea", "WrongTurnRun", "CellarsOnly"},
                              {"OneArea", "CandleWeekRun", "AnyPlace"},
                              {"ShortWay", "IntroductionRun", "CellarsOnly"}};

// What was seen of a game before somebody killed it.
struct Witness {
  int Attempts, Owned;  // before the run
  int Carried;          // that it has brought so far
  int Seed, Rooms;
  bool IsInRun, IsOver;
};

class Session {
 public:
  // Dies when that is so.
  using Death = std::function<bool(const Witness&)>;

  Session(uint32_t seed, bool isStrong, Witness& witness, Death death)
      : _witness(witness), _death(std::move(death)), _bot(seed), _isStrong(isStrong) {
    Log::Written += {&_ear, [this](const LogEntry& entry) {
                       if (entry.Level == LogLevel::Error)
                         ADD_FAILURE() << entry.Text << " " << entry.Context << "\n" << _bot.Situation();
                     }};
    Assets::Current().AddFolder("tests/game/training_room");
    Drawing::Current().DrawsEachFrame = false;
    Random::Seed(seed);
    for (int i = 0; i < 60 && !IsReady(); ++i) _app.Frame(Frame);
  }

  // The one that was killed, or a new one, to its end.
  void Play(const Recipe& recipe, int seed) {
    if (_witness.IsInRun) LookWhatIsLeft();
    if (_witness.IsOver) return;
    if (!_witness.IsInRun) Start(recipe, seed);
    constexpr double Patience = 400;  // seconds in one room
    double since = GameClock.realNow;
    for (std::string place; _witness.IsInRun && !testing::Test::HasFailure();) {
      _bot.Act();
      _app.Frame(Frame);
      if (std::exchange(place, Place()) != Place()) {
        since = GameClock.realNow;
        ++_witness.Rooms;
        if (_isStrong) BeStrong();
      }
      if (GameClock.realNow > since + Patience) FailWithPicture("there is no way on");
      Witnessed();
      if (_death && _death(_witness)) {
        usleep(300'000);  // the disk has as much time as it would have had, also while others keep it busy
        std::raise(SIGKILL);
      }
    }
  }

 private:
  static constexpr double Frame = 1 / 60.0;

  Witness& _witness;
  Death _death;
  Bot _bot;
  bool _isStrong;
  SceneObject _ear;
  GameApp _app{{.ContentFolder = App::FindContent(),
                .DataFolder = std::filesystem::temp_directory_path() / "played",
                .FirstScene = "TrainingRoom",
                .HasWindow = false}};

  // The training room gives him what he fights with, unless a run goes on.
  static bool IsReady() { return CurrentPlayer() && !CurrentPlayer()->Sequence->Skills.empty(); }
  static const std::string& Marrow() { return Managers::Progression->ShardsCurrency()->Id(); }
  static int Owned() { return Has(Marrow()); }
  static int Attempts() { return Managers::Progression->ProgressionState->AttemptedRunsCount; }
  static bool IsInRun() { return Managers::Run->CurrentRunState() != CurrentRunState::None; }
  static std::string Place() {
    const auto& run = *Managers::Run->RunSetup;
    return fmt::format("{} {}.{}.{}", World::Current().CurrentScene(), run.CurrentAreaIndex,
                       run.CurrentSubAreaIndex, run.CurrentRoomIndex);
  }
  static void BeStrong() {
    auto& attributes = CurrentPlayer()->Fighter()->Attributes;
    for (auto type : {AttributeType::PhysicalDamage, AttributeType::MagicDamage, AttributeType::Hp})
      attributes.OverrideAttributeValue(type, 1000);
  }

  void Start(const Recipe& recipe, int seed) {
    auto& assets = Assets::Current();
    RunComponentsConfig components(assets.Load<RunBlueprintConfig>(recipe.Blueprint),
                                   assets.Load<RunSpecificConfig>(recipe.Specifics),
                                   assets.Load<ARunBiomesPoolConfig>(recipe.Places));
    for (const char* told : {"BeatIntroduction", "SawSigns"}) Give(told);  // or it comes first
    _witness = {.Attempts = Attempts(),
                .Owned = Owned(),
                .Carried = 0,
                .Seed = seed,
                .Rooms = 0,
                .IsInRun = true,
                .IsOver = false};
    ASSERT_TRUE(Managers::Run->StartRun(components, {.Seed = seed, .SkipEnterPortalCutscene = true}));
  }

  // Either the run goes on, or its loot is home: never both, never neither.
  void LookWhatIsLeft() {
    for (int i = 0; i < 120 && !IsInRun(); ++i) _app.Frame(Frame);
    if (IsInRun()) {
      EXPECT_EQ(Managers::Run->RunSetup->Seed, _witness.Seed);
      EXPECT_EQ(Attempts(), _witness.Attempts);
      EXPECT_EQ(Owned(), _witness.Owned);
    } else {
      ExpectBooked();
    }
  }
  void Witnessed() {
    if (IsInRun())
      _witness.Carried = Managers::Player->InRunInventory->AmountOf(Marrow());
    else
      ExpectBooked();
  }
  void ExpectBooked() {
    EXPECT_EQ(Attempts(), _witness.Attempts + 1) << _bot.Situation();
    EXPECT_EQ(Owned(), _witness.Owned + _witness.Carried) << _bot.Situation();
    _witness.IsInRun = false;
    _witness.IsOver = true;
  }

  void FailWithPicture(const char* what) {
    auto file = std::filesystem::temp_directory_path().parent_path() / "bot.png";
    Drawing::Current().DrawsEachFrame = true;
    _app.Frame(Frame);
    Screen::Current().SavePicture(file.string());
    ADD_FAILURE() << what << ": " << _bot.Situation() << "\nsee " << file;
  }
};

// Each game is a process of its own, so that it can be killed.
class BotTest : public testing::Test {
 protected:
  ~BotTest() override {
    munmap(&witness, sizeof(Witness));
    std::filesystem::remove_all(std::filesystem::temp_directory_path() / "played");
  }

  // The signal that ended it, or 0.
  int Play(const Recipe& recipe, int seed, bool isStrong, Session::Death death = {}) {
    std::fflush(nullptr);
    pid_t game = fork();
    if (game == 0) {
      try {  // nothing of this process may go on with the tests
        Session(static_cast<uint32_t>(seed), isStrong, witness, std::move(death)).Play(recipe, seed);
      } catch (const std::exception& error) {
        ADD_FAILURE() << error.what();
      }
      std::fflush(nullptr);
      _exit(testing::Test::HasFailure());
    }
    int status = 0;
    waitpid(game, &status, 0);
    if (WIFSIGNALED(status) && WTERMSIG(status) == SIGKILL) return SIGKILL;
    EXPECT_EQ(status, 0) << recipe.Specifics << " with the seed " << seed;
    return 0;
  }
  void PlayToTheEnd(const Recipe& recipe, int seed, bool isStrong) {
    witness = {};
    Play(recipe, seed, isStrong);
    EXPECT_TRUE(witness.IsOver);
  }

  Witness& witness = *static_cast<Witness*>(
      mmap(nullptr, sizeof(Witness), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0));
};

TEST_F(BotTest, PlaysToTheEnd) {
  PlayToTheEnd(Recipes[0], 1, true);
  PlayToTheEnd(Recipes[0], 2, false);
}

TEST_F(BotTest, GoesOnWhereItWasKilled) {
  witness = {};
  int killings = 0;
  for (int room : {3, 6}) {
    int frames = 40 * room;
    killings += Play(Recipes[0], 3, true,
                     [=](const Witness& seen) mutable { return seen.Rooms >= room && --frames < 0; }) != 0;
  }
  EXPECT_EQ(killings, 2);
  Play(Recipes[0], 3, true);
  EXPECT_TRUE(witness.IsOver);
}

// Hours of it: ctest -C Soak.
TEST_F(BotTest, DISABLED_Soak) {
  std::minstd_rand dice(std::random_device{}());
  const char* runs = std::getenv("RUNS");
  for (int i = runs ? std::atoi(runs) : 40; i > 0 && !HasFailure(); --i) {
    const auto& recipe = Recipes[dice() % std::size(Recipes)];
    int seed = static_cast<int>(dice() % 100'000);
    bool isStrong = dice() % 3 > 0;
    fmt::print("{} with the seed {}{}\n", recipe.Specifics, seed, isStrong ? ", strong" : "");
    witness = {};
    while (!witness.IsOver && !HasFailure())
      Play(recipe, seed, isStrong,
           [frames = 600 + dice() % 60'000](const Witness&) mutable { return frames-- == 0; });
  }
}

}  // namespace
