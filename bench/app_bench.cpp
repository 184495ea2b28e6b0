// Starting the game has to take less than half a second, the whole way to the title's "tap to start" with a
// full save less than a second of work, a second of a fight without drawing less than 10 ms, making
// a run of 30 rooms less than 0.5 ms, saving where a run is less than 0.1 ms, and playing one less than a
// 200th of its time. From the touch of a door to the first frame of the next room there may be 10 ms of work;
// a frame of a room that is cleared has to take less than 0.1 ms. Drawn in software for a long phone, a frame
// of a fight with its HUD has to take less than 5 ms. The first room of a run may cost no more than any
// other, since what it is made of is made while the map is shown. No frame of a whole run may take 16 ms, and
// after 20 runs the game has to do with 150 MB.
#include <benchmark/benchmark.h>
#include <unistd.h>

#include <ctime>
#include <fstream>

#include "game/app/game_app.h"
#include "game/app/saves/save_manager.h"
#include "game/core/chance/deterministic_random.h"
#include "game/core/managers.h"
#include "game/core/settings_manager.h"
#include "game/core/tables/data_tables_manager.h"
#include "game/fighters/fighter_entity.h"
#include "game/floors/floor_manager.h"
#include "game/player/player_manager.h"
#include "game/progression/gear_system_controller.h"
#include "game/progression/inventory_controller.h"
#include "game/progression/progression_manager.h"
#include "game/run/room_setup_config.h"
#include "game/run/run_components_config.h"
#include "game/run/run_generation.h"
#include "game/run/run_manager.h"
#include "game/run/run_setup.h"
#include "game/ui/framework/global_ui_manager.h"
#include "game/ui/widgets/lui_button.h"
#include "tests/game/run/bot.h"

namespace {

struct Folder {
  ~Folder() { std::filesystem::remove_all(path); }
  std::filesystem::path path =
      std::filesystem::temp_directory_path() / ("marrowgate-bench-" + std::to_string(getpid()));
};

engine::AppOptions Unseen(const Folder& folder, const char* firstScene = "") {
  return {.ContentFolder = engine::App::FindContent(),
          .DataFolder = folder.path,
          .FirstScene = firstScene,
          .ScreenWidth = 2400,  // a long phone's
          .ScreenHeight = 1080,
          .HasWindow = false};
}

// Of this thread alone: the machine may do other things meanwhile.
double CpuMilliseconds() {
  timespec time{};
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
  return static_cast<double>(time.tv_sec) * 1e3 + static_cast<double>(time.tv_nsec) / 1e6;
}

// Somebody who has been down once stands in the kitchen.
struct Game {
  Game() {
    engine::Drawing::Current().DrawsEachFrame = false;
    do app.Frame(1 / 60.0);
    while (!game::Managers::Progression || !game::Managers::Progression->Inventory);
    game::Managers::Progression->Inventory->UpdateItemAmount("BeatIntroduction", 1, false);
    Play(60);
  }
  void Play(int frames) {
    for (int i = 0; i < frames; ++i) app.Frame(1 / 60.0);
  }

  Folder folder;
  game::GameApp app{Unseen(folder, "Hub")};
};

void StartToFirstFrame(benchmark::State& state) {
  Folder folder;
  for (auto _ : state) game::GameApp(Unseen(folder)).Frame(0);
}
BENCHMARK(StartToFirstFrame)->Unit(benchmark::kMillisecond);

bool CanEnter() {  // perhaps there is news before it
  const auto& ui = game::Managers::GlobalUi;
  auto* button = ui ? ui->ButtonOf("enterGame") : nullptr;
  return button && button->Interactable();
}

void WaitForTitle(game::GameApp& app) {
  engine::Drawing::Current().DrawsEachFrame = false;
  for (int i = 0; i < 1000 && !CanEnter(); ++i) app.Frame(0.05);
  if (!CanEnter()) throw std::runtime_error("nobody gets in");
}

// He has come to the end of the game, with a lot of gear.
void PlayOnce(const engine::AppOptions& options) {
  game::GameApp app(options);
  app.Frame(0.05);
  game::Managers::Settings->SetGatheredConsent();
  WaitForTitle(app);
  const auto& progression = *game::Managers::Progression;
  const auto& tables = *game::Managers::DataTables;
  for (const auto& item : tables.InventoryItems->Data()) {
    auto type = item->TechnicalItemType();
    if (type == game::TechnicalInventoryItemType::Tracker ||
        type == game::TechnicalInventoryItemType::Resource)
      progression.Inventory->UpdateItemAmount(item->Id(), 1, false);
  }
  for (int i = 0; i < 20; ++i)
    for (const auto& gear : tables.Gears->Data())
      progression.Gear->LootGear(tables.GearRarities->Data().front(), gear);
  engine::World::Current().Quit();
}

void StartToTitle(benchmark::State& state) {
  Folder folder;
  PlayOnce(Unseen(folder));
  for (auto _ : state) {
    game::GameApp app(Unseen(folder));
    WaitForTitle(app);
  }
}
BENCHMARK(StartToTitle)->Unit(benchmark::kMillisecond);

// Its log is better sent away: 2>/dev/null.
void RunOf30Rooms(benchmark::State& state) {
  Game game;
  auto& assets = engine::Assets::Current();
  assets.AddJson("long.json", R"({
    "LongRun": {"type": "RunBlueprintConfig", "_id": "Long", "_commonConfig": "CommonOfRuns", "_areasConfig": [
      {"_commonConfig": "FirstArea", "_subAreas": [
        {"_config": "Long1A", "_roomGroups": "LandingAndLongHalfA"}, {"_config": "Long1B", "_roomGroups": "LongHalfB"}]},
      {"_commonConfig": "SecondArea", "_subAreas": [
        {"_config": "Long2A", "_roomGroups": "LongHalfA"}, {"_config": "Long2B", "_roomGroups": "LongHalfB"}]},
      {"_commonConfig": "ThirdArea", "_subAreas": [
        {"_config": "BeforeTheGate", "_roomGroups": "UnderTheQuilt"}, {"_config": "BeforeTheGate", "_roomGroups": "UnderTheQuilt"},
        {"_config": "BeforeTheGate", "_roomGroups": "ThresholdRooms"}, {"_config": "BeforeTheGate", "_roomGroups": "ThresholdRooms"},
        {"_config": "BeforeTheGate", "_roomGroups": "ThresholdRooms"}]}]}})");
  game::RunComponentsConfig components(assets.Load<game::RunBlueprintConfig>("LongRun"),
                                       assets.Load<game::RunSpecificConfig>("Chapter4Run"),
                                       assets.Load<game::ARunBiomesPoolConfig>("AllTheWayDown"));
  int seed = 0;
  for (auto _ : state) {
    game::RunSetupController run(components, {}, {});
    game::DeterministicRandom::Generation.Initialize(++seed);
    game::GenerateRun(run, *components.BiomesPool(), game::School::None);
    benchmark::DoNotOptimize(run);
  }
}
BENCHMARK(RunOf30Rooms)->Unit(benchmark::kMillisecond);

void StartRun(int seed) {
  auto& assets = engine::Assets::Current();
  game::RunComponentsConfig components(assets.Load<game::RunBlueprintConfig>("TwoAreas"),
                                       assets.Load<game::RunSpecificConfig>("Chapter2Run"),
                                       assets.Load<game::ARunBiomesPoolConfig>("CellarsThenWashHouse"));
  game::Managers::Run->StartRun(components, {.Seed = seed, .SkipEnterPortalCutscene = true});
}

void StartFight(Game& game) {
  StartRun(1);
  game.Play(60);
  game::Managers::Run->RunSetup->CurrentRoom().SelectedOption =
      engine::Assets::Current().Load<game::RoomSetupConfig>("FightForCoins");
  engine::World::Current().LoadScene("Run");
  game.Play(120);
  game::CurrentPlayerFighter()->Attributes.OverrideAttributeValue(game::AttributeType::Hp, 1e9f);
  game::CurrentPlayerFighter()->Attributes.SetCurrentAmount(game::AttributeType::Hp, 1e9f);
}

void SecondInAFight(benchmark::State& state) {
  Game game;
  StartFight(game);
  for (auto _ : state) game.Play(60);
}
BENCHMARK(SecondInAFight)->Unit(benchmark::kMillisecond);

void DrawnFrameOfFight(benchmark::State& state) {
  Game game;
  StartFight(game);
  engine::Drawing::Current().DrawsEachFrame = true;
  for (auto _ : state) game.Play(1);
}
BENCHMARK(DrawnFrameOfFight)->Unit(benchmark::kMillisecond);

// Nobody waits for ever for a scene that can't be loaded.
template <class Condition>
void PlayUntil(Game& game, double frame, const Condition& condition) {
  for (int i = 0; !condition(); ++i) {
    if (i == 2000) throw std::runtime_error("the run doesn't get there");
    game.app.Frame(frame);
  }
}

void FirstRoom(benchmark::State& state) {
  for (auto _ : state) {
    state.PauseTiming();
    auto game = std::make_unique<Game>();
    StartRun(1);
    PlayUntil(*game, 1 / 60.0,
              [] { return engine::World::Current().CurrentScene() == "RunProgressionScreen"; });
    game->Play(300);
    state.ResumeTiming();
    PlayUntil(*game, 0.5, [] { return static_cast<bool>(game::CurrentRoom()); });
    engine::Drawing::Current().Draw();
    state.PauseTiming();
    game.reset();
    state.ResumeTiming();
  }
}
BENCHMARK(FirstRoom)->Unit(benchmark::kMillisecond);

// All but the disk, which a thread waits for.
void SaveOngoingRun(benchmark::State& state) {
  Game game;
  StartRun(1);
  game.Play(600);
  for (auto _ : state) {
    game::Managers::SaveManager->SaveOngoingRunState();
    state.PauseTiming();
    game::Managers::SaveManager->FinishWriting();
    state.ResumeTiming();
  }
}
BENCHMARK(SaveOngoingRun)->Unit(benchmark::kMillisecond);

// The fade takes one step, and nobody looks at it.
void ThroughDoor(benchmark::State& state) {
  Game game;
  auto wait = [&](int frames) {
    game.Play(frames);
    game::Managers::SaveManager->FinishWriting();
  };
  int seed = 0;
  for (auto _ : state) {
    state.PauseTiming();
    auto run = game::Managers::Run->RunSetup;
    if (!run || !run->NextRoom() || &run->NextRoomArea() != &run->CurrentAreaSetup()) {
      StartRun(++seed);
      wait(600);
    } else {
      wait(60);
    }
    engine::Ref floor = game::Managers::Floor->FloorGenerator;
    state.ResumeTiming();
    floor->HandlePlayerExit(*floor->Room->ExitDoors.front(), false);
    PlayUntil(game, 0.5, [&] { return !floor && game::CurrentRoom(); });
    engine::Drawing::Current().Draw();
  }
}
BENCHMARK(ThroughDoor)->Unit(benchmark::kMillisecond);

void FrameOfClearedRoom(benchmark::State& state) {
  Game game;
  StartRun(1);
  game::Managers::Run->RunSetup->CurrentRoom().SelectedOption =
      engine::Assets::Current().Load<game::RoomSetupConfig>("FightForCoins");
  game.Play(600);
  game::Managers::Floor->FloorGenerator->ClearRoom();
  game.Play(600);
  for (auto _ : state) game.Play(1);
}
BENCHMARK(FrameOfClearedRoom)->Unit(benchmark::kMillisecond);

// Tells how long its worst frame took, in ms.
double PlayRun(Game& game, game::Bot& bot, int seed) {
  StartRun(seed);
  double worstFrame = 0;
  do {
    bot.Act();
    double began = CpuMilliseconds();
    game.Play(1);
    worstFrame = std::max(worstFrame, CpuMilliseconds() - began);
  } while (game::Managers::Run->CurrentRunState() != game::CurrentRunState::None);
  return worstFrame;
}

void WholeRun(benchmark::State& state) {
  Game game;
  game::Bot bot(1);
  double start = engine::GameClock.realNow, worstFrame = 0;
  for (auto _ : state)
    worstFrame = std::max(worstFrame, PlayRun(game, bot, static_cast<int>(state.iterations())));
  state.counters["times real time"] =
      benchmark::Counter(engine::GameClock.realNow - start, benchmark::Counter::kIsRate);
  state.counters["ms of the worst frame"] = worstFrame;
}
BENCHMARK(WholeRun)->Unit(benchmark::kMillisecond)->UseRealTime();

// With the longest music, which only a sound card would have made. To be run alone.
void MemoryAfter20Runs(benchmark::State& state) {
  Game game;
  game::Bot bot(1);
  std::vector<std::vector<int16_t>> music;
  for (auto _ : state) {
    for (int run = 1; run <= 20; ++run) {
      PlayRun(game, bot, run);
      engine::Drawing::Current().Draw();
    }
    auto piece = engine::Assets::Current().Load<engine::SoundEvent>("MusicAtticBelow");
    for (const auto& track : piece->Tracks)
      music.push_back(engine::RenderVoices(track.Voices, piece->BeatsPerMinute, piece->LoopBeats));
  }
  long pages = 0, resident = 0;
  std::ifstream("/proc/self/statm") >> pages >> resident;
  state.counters["MB"] = static_cast<double>(resident * sysconf(_SC_PAGESIZE)) / 1e6;
}
BENCHMARK(MemoryAfter20Runs)->Unit(benchmark::kSecond)->Iterations(1);

}  // namespace
