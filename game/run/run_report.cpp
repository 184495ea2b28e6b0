// What the driver can read of runs.
#include <fmt/format.h>

#include <nlohmann/json.hpp>
#include <sstream>

#include "engine/app/state_report.h"
#include "engine/enum_names.h"
#include "game/core/chance/deterministic_random.h"
#include "game/core/managers.h"
#include "game/run/room_setup_config.h"
#include "game/run/run_biome_config.h"
#include "game/run/run_components_config.h"
#include "game/run/run_generation.h"
#include "game/run/run_manager.h"
#include "game/run/run_setup.h"

namespace game {

using engine::Json;

namespace {

// "FightForCoins or FightForSkill, level 2, Marrow 10"
std::string Described(const RunRoomSetupController& room) {
  std::string text;
  for (const auto& option : room.RewardsOptions) text += (text.empty() ? "" : " or ") + option->Id();
  if (room.IsFightRoom()) text += fmt::format(", level {}", room.EnemiesLevel);
  for (const auto& [item, amount] : room.ProgressionLoots) text += fmt::format(", {} {}", item, amount);
  return text;
}

Json Described(const GeneratedLoots& loots) {
  Json all = Json::array();
  for (const auto& [item, amount] : loots) all.push_back(fmt::format("{} {}", item->Id(), amount));
  return all;
}

Json Described(const RunSetupController& run) {
  Json areas = Json::array();
  for (size_t i = 0; i < run.AreasSetups.size(); ++i) {
    Json schools = Json::array(), rooms = Json::array();
    for (auto school : run.AreasSetups[i].Schools) schools.push_back(engine::NameOf(school));
    for (const auto& subArea : run.AreasSetups[i].SubAreas)
      for (const auto& room : subArea.RoomSetups) rooms.push_back(Described(room));
    areas.push_back({{"place", run.SelectedBiomes[i]->Id()}, {"schools", schools}, {"rooms", rooms}});
  }
  return {{"areas", areas},
          {"chests", Described(run.TreasureChestLoots)},
          {"victory", Described(run.VictoryLoots)}};
}

// Leaves the dice as they were.
Json Imagined(const std::string& recipe) {
  std::istringstream words(recipe);
  std::string blueprint, specifics, places;
  int seed = 0;
  if (!(words >> blueprint >> specifics >> places >> seed))
    throw engine::ArgumentInvalid("a run is made from the keys of its BLUEPRINT, RUN and PLACES, and a SEED");

  auto& assets = engine::Assets::Current();
  RunComponentsConfig components(assets.Load<RunBlueprintConfig>(blueprint),
                                 assets.Load<RunSpecificConfig>(specifics),
                                 assets.Load<ARunBiomesPoolConfig>(places));
  auto stream = DeterministicRandom::Generation.State;
  auto dice = engine::Random::CurrentState();
  RunSetupController run(components, {}, {});
  DeterministicRandom::Generation.Initialize(seed);
  GenerateRun(run, *components.BiomesPool(), School::None);
  DeterministicRandom::Generation.State = stream;
  engine::Random::SetState(dice);
  return Described(run);
}

const engine::StateReport report("run",
                                 "this run, or what \"TwoAreas Chapter2Run CellarsThenWashHouse 7\" would be",
                                 [](const std::string& recipe) {
                                   if (!recipe.empty()) return Imagined(recipe);
                                   if (!Managers::Run || !Managers::Run->RunSetup)
                                     throw engine::ArgumentInvalid("there is no run");
                                   return Described(*Managers::Run->RunSetup);
                                 });

}  // namespace
}  // namespace game
