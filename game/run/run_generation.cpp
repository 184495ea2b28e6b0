#include "game/run/run_generation.h"

#include <fmt/format.h>

#include <algorithm>

#include "engine/errors.h"
#include "engine/log.h"
#include "engine/rounding.h"
#include "game/app/env.h"
#include "game/core/chance/random_picks.h"
#include "game/core/collections.h"
#include "game/core/managers.h"
#include "game/progression/progression_manager.h"
#include "game/progression/schools_config.h"
#include "game/run/room_setup_config.h"
#include "game/run/run_biome_config.h"
#include "game/run/run_biomes_pool_config.h"
#include "game/run/run_blueprint_config.h"
#include "game/run/run_setup.h"
#include "game/run/run_specific_config.h"

namespace game {

using namespace engine;
using EnvUtils::DebugLogIfDevEnv;

namespace {

auto* const dice = &DeterministicRandom::Generation;

using Options = std::vector<Ref<RoomSetupConfig>>;

template <class Visit>
void ForEachRoom(RunSetupController& run, const Visit& visit) {
  for (auto& area : run.AreasSetups)
    for (auto& subArea : area.SubAreas)
      for (auto& room : subArea.RoomSetups) visit(room);
}

template <class Condition>
std::vector<RunRoomSetupController*> RoomsWithOption(RunSetupController& run, const Condition& condition) {
  std::vector<RunRoomSetupController*> rooms;
  ForEachRoom(run, [&](auto& room) {
    if (std::ranges::any_of(room.RewardsOptions, condition)) rooms.push_back(&room);
  });
  return rooms;
}

}  // namespace

void GenerateRun(RunSetupController& run, const ARunBiomesPoolConfig& biomesPool, School stabilizedSchool) {
  GenerateBiomes(run, biomesPool);
  AssignSchoolsToAreas(run, stabilizedSchool);
  SetupRoomsOrder(run);
  HandleRerollableSkillsRewards(run);
  if (run.ProgressionLoots) SetupProgressionLoot(run, *run.ProgressionLoots, run.RewardsAscensionLevel);
}

void GenerateBiomes(RunSetupController& run, const ARunBiomesPoolConfig& biomesPool) {
  std::vector<std::string> used;
  for (const auto& area : run.AreasSetups) {
    bool isLastBoss = area.Config->CommonConfig()->IsLastBossArea();
    run.SelectedBiomes.push_back(biomesPool.GetNextBiomeConfig(area.OriginalIndex, used, isLastBoss));
    used.push_back(run.SelectedBiomes.back()->Id());
  }
}

void AssignSchoolsToAreas(RunSetupController& run, School stabilizedSchool) {
  const auto available = Managers::Progression->SchoolsConfig()->AvailableSchools();
  const auto& specifics = *run.SpecificConfig;
  auto queue = specifics.ForceSchoolOrder() ? specifics.SchoolsOrder() : Shuffled(available, dice);
  if (stabilizedSchool != School::None) {
    std::erase(queue, stabilizedSchool);
    queue.insert(queue.begin(), stabilizedSchool);
  }
  for (auto& area : run.AreasSetups) {
    const auto& config = *area.Config->CommonConfig();
    for (int i = 0; config.GenerateSchool() && i < config.SchoolsAmount(); ++i) {
      if (queue.empty()) queue = Shuffled(available, dice);
      if (queue.empty()) return;
      area.Schools.push_back(queue.front());
      queue.erase(queue.begin());
    }
  }
}

namespace {

// Chooses what each room offers, and remembers what was given away.
class RoomsOrder {
 public:
  explicit RoomsOrder(RunSetupController& run) : _run(run) {
    std::vector<Treasure> all;
    for (auto& area : run.AreasSetups)
      for (auto& subArea : area.SubAreas)
        for (const auto& group : subArea.Config->RoomGroups()->RoomsGroups)
          for (const auto& definition : group.RoomsDefinitions)
            if (definition.Type == RoomDefinitionType::Treasure) all.emplace_back(&subArea, &definition);
    const auto& config = run.BlueprintCommonConfig();
    _treasures = MultipleRandomElements(all, config.TreasureRoomsAmount(), dice);
    if (!_treasures.empty()) _treasureRewards = config.TreasureRoomRewardPool()->PoolEntries;
  }

  void Fill(RunSubAreaSetupController& subArea) {
    for (const auto& group : subArea.Config->RoomGroups()->RoomsGroups) {
      std::vector<const RoomDefinition*> definitions;
      for (const auto& definition : group.RoomsDefinitions) definitions.push_back(&definition);
      for (const auto* definition : Shuffled(definitions, dice))
        if (auto options = OptionsOf(subArea, *definition)) AddRoom(subArea, *std::move(options));
    }
  }

 private:
  // Two sub-areas may share their groups.
  using Treasure = std::pair<const RunSubAreaSetupController*, const RoomDefinition*>;
  using PoolEntry = std::pair<const RoomSetupPoolConfig*, Ref<RoomSetupConfig>>;

  RunSetupController& _run;
  std::vector<Treasure> _treasures;  // the definitions that become a room
  Options _treasureRewards;          // that are left
  std::vector<PoolEntry> _used;

  // Nothing where there is no room.
  std::optional<Options> OptionsOf(const RunSubAreaSetupController& subArea,
                                   const RoomDefinition& definition) {
    switch (definition.Type) {
      case RoomDefinitionType::RunPool:
        return FromPools(definition);
      case RoomDefinitionType::Other:
        return FromList(definition);
      case RoomDefinitionType::Treasure:
        if (!Contains(_treasures, Treasure(&subArea, &definition))) return {};
        return FromTreasures(definition.TreasureAmounts);
      default:
        throw ArgumentOutOfRange("Type", definition.Type);
    }
  }

  static void AddRoom(RunSubAreaSetupController& subArea, Options options) {
    if (options.empty()) return Log::Error("A room without options was left out of the run");
    Shuffle(options, dice);
    std::ranges::stable_sort(options, std::greater(), &RoomSetupConfig::IsPriority);
    if (options.size() > 2) options.resize(2);
    subArea.RoomSetups.emplace_back(std::move(options));
  }

  static std::optional<Options> FromList(const RoomDefinition& definition) {
    if (!definition.CanBePicked()) return {};
    int amount = definition.OtherTypeRewardsAmount();
    if (static_cast<int>(definition.RoomSetups.size()) < amount) {
      Log::Error("Not enough room setups in the room definition");
      return {};
    }
    return MultipleRandomElements(definition.RoomSetups, amount);
  }

  Options FromTreasures(int amount) {
    Options options;
    std::vector<std::string> picked;
    for (int i = 0; i < amount; ++i) {
      auto candidates = _treasureRewards;
      std::erase_if(candidates, [&](auto& reward) { return Contains(picked, reward->Id()); });
      if (candidates.empty()) {  // better one that was there before than none
        options.push_back(
            RandomElement(_run.BlueprintCommonConfig().TreasureRoomRewardPool()->PoolEntries, dice));
      } else {
        options.push_back(RandomElement(candidates, dice));
        picked.push_back(options.back()->Id());
        _treasureRewards.erase(std::ranges::find(_treasureRewards, options.back()));
      }
    }
    return options;
  }

  std::optional<Options> FromPools(const RoomDefinition& definition) {
    auto available = Available(definition);
    const auto* pool = PickPool(definition, available);
    if (!pool) return {};

    const auto* picked = pool->RoomSetupRunPool().Get();
    std::erase_if(available, [&](auto& entry) { return entry.first != picked; });
    Options options;
    int amount = RandomRange(pool->MinRewardsAmount(), pool->MaxRewardsAmount() + 1, dice);
    for (; amount > 0 && !available.empty(); --amount) {
      auto isPriority = [](const auto& entry) { return entry.second->IsPriority(); };
      auto candidates = available;
      if (std::ranges::any_of(candidates, isPriority))
        std::erase_if(candidates, [&](auto& entry) { return !isPriority(entry); });
      auto entry = RandomElement(candidates, dice);
      available.erase(std::ranges::find(available, entry));
      _used.push_back(entry);
      options.push_back(entry.second);
      DebugLogIfDevEnv(
          fmt::format("Selected reward: {} from pool {}", entry.second->AssetName(), picked->Id()));
    }
    return options;
  }

  // What its pools still hold for this player. An entry that a pool lists twice can be given twice.
  std::vector<PoolEntry> Available(const RoomDefinition& definition) const {
    DebugLogIfDevEnv("Computing Run Pools for: ");
    std::vector<PoolEntry> available;
    for (const auto& pool : definition.RoomSetupRunPools()) {
      const auto& entries = pool.RoomSetupRunPool()->PoolEntries;
      Log::Info(fmt::format("Pool: {} : {} entries", pool.RoomSetupRunPool()->Id(), entries.size()));
      for (const auto& entry : entries) available.emplace_back(pool.RoomSetupRunPool().Get(), entry);
    }
    DebugLogIfDevEnv(fmt::format("Total entries: {}", available.size()));
    for (const auto& used : _used)
      if (auto found = std::ranges::find(available, used); found != available.end()) available.erase(found);
    DebugLogIfDevEnv(fmt::format("After removing already used entries: {}", available.size()));
    std::erase_if(available, [](auto& entry) { return !entry.second->IsUnlocked(); });
    DebugLogIfDevEnv(fmt::format("After removing locked entries: {}", available.size()));
    return available;
  }

  // One that has something to give; null, and an error in the log, when none has.
  static const RoomSetupPoolAndRewardAmount* PickPool(const RoomDefinition& definition,
                                                      const std::vector<PoolEntry>& available) {
    std::vector<const RoomSetupPoolAndRewardAmount*> candidates;
    for (const auto& [pool, entry] : available) {
      auto isIt = [&](const auto& listed) { return listed.RoomSetupRunPool().Get() == pool; };
      const auto* first = &*std::ranges::find_if(definition.RoomSetupRunPools(), isIt);
      if (!Contains(candidates, first)) candidates.push_back(first);
    }
    if (candidates.empty()) {
      Log::Error("Not enough room setups in the room definition to generate run pool");
      for (const auto& pool : definition.RoomSetupRunPools())
        Log::Error("Run pool : " + pool.RoomSetupRunPool()->Id());
      return nullptr;
    }
    DebugLogIfDevEnv(fmt::format("There are {} pools potentially selectable:", candidates.size()));
    for (const auto* pool : candidates)
      DebugLogIfDevEnv(fmt::format("Pool: {} : {} entries", pool->RoomSetupRunPool()->Id(),
                                   pool->RoomSetupRunPool()->PoolEntries.size()));
    if (std::ranges::any_of(candidates, &RoomSetupPoolAndRewardAmount::HasPriority)) {
      DebugLogIfDevEnv("Selecting only Priority Pools");
      std::erase_if(candidates, [](auto* pool) { return !pool->HasPriority(); });
    }
    const auto* picked = RandomElement(candidates, dice);
    DebugLogIfDevEnv("Selected pool: " + picked->RoomSetupRunPool()->Id());
    return picked;
  }
};

// From the lowest for the first fight to the highest for the last.
void SetEnemiesLevels(RunSubAreaSetupController& subArea) {
  const auto& levels = subArea.Config->Config()->EnemiesLevel();
  auto last = static_cast<float>(std::max(subArea.FightRoomsAmount() - 1, 1));
  float index = 0;
  for (auto& room : subArea.RoomSetups)
    if (room.IsFightRoom())
      room.EnemiesLevel = RoundHalfEven(static_cast<float>(levels.Min) +
                                        static_cast<float>(levels.Max - levels.Min) * (index++ / last));
}

}  // namespace

void SetupRoomsOrder(RunSetupController& run) {
  RoomsOrder order(run);
  for (auto& area : run.AreasSetups) {
    for (auto& subArea : area.SubAreas) {
      order.Fill(subArea);
      SetEnemiesLevels(subArea);
    }
    // Nobody chooses a door to it.
    if (auto* first = area.FirstRoom()) first->SelectedOption = first->RewardsOptions.front();
  }
  run.MoveToFirstRoom();
}

void HandleRerollableSkillsRewards(RunSetupController& run) {
  int amount = run.SpecificConfig->RerollableSkillsAmount();
  if (amount <= 0) return;
  const auto& pairs = run.SpecificConfig->RerollableRewardsConfig()->Config();
  auto pairOf = [&](const Ref<RoomSetupConfig>& option) {
    return std::ranges::find_if(pairs, [&](auto& pair) { return *pair.BaseReward() == *option; });
  };
  auto rooms = RoomsWithOption(run, [&](auto& option) { return pairOf(option) != pairs.end(); });
  for (auto* room : MultipleRandomElements(rooms, amount, dice))
    for (auto& option : room->RewardsOptions)
      if (auto pair = pairOf(option); pair != pairs.end()) {
        if (room->SelectedOption == option) room->SelectedOption = pair->RerollableReward();
        option = pair->RerollableReward();
      }
}

namespace {

GeneratedLoot TakeRandom(GeneratedLoots& pool) {
  auto taken = pool.begin() + RandomRange(0, static_cast<int>(pool.size()), dice);
  auto loot = *taken;
  pool.erase(taken);
  return loot;
}

}  // namespace

void SetupProgressionLoot(RunSetupController& run, const ProgressionLootsConfig& config, int ascensionLevel) {
  GeneratedLoots pool;
  for (const auto& kind : config.GenerateLoots(ascensionLevel))
    std::ranges::copy_if(kind, std::back_inserter(pool), [](auto& loot) { return loot.Amount > 0; });
  Shuffle(pool, dice);
  auto fights = RoomsWithOption(run, [](auto& option) { return option->RoomType() == RoomType::Fight; });
  if (fights.empty()) return;

  int all = static_cast<int>(pool.size());
  for (int i = config.TreasureChestLootPercent() * all / 100; i > 0; --i)  // these come on top
    run.TreasureChestLoots.push_back(RandomElement(pool, dice));
  for (int i = config.VictoryLootsPercent() * all / 100; i > 0 && !pool.empty(); --i)
    run.VictoryLoots.push_back(TakeRandom(pool));

  decltype(fights) toServe;
  while (!pool.empty()) {
    if (toServe.empty()) toServe = fights;
    auto loot = TakeRandom(pool);
    auto* room = RandomElement(toServe, dice);
    std::erase(toServe, room);
    room->ProgressionLoots.emplace_back(loot.Item->Id(), loot.Amount);
  }
}

}  // namespace game
