#pragma once

#include <sstream>
#include <stdexcept>

#include "game/save/bytes.h"

namespace game {

// Values one after another; bytes among them stand for themselves.
template <class... Values>
Bytes BytesOf(const Values&... values) {
  Writer writer;
  auto write = [&](const auto& value) {
    if constexpr (std::is_same_v<std::decay_t<decltype(value)>, Bytes>)
      writer.Raw(value);
    else
      writer.Write(value);
  };
  (write(values), ...);
  return writer.ToBytes();
}

using Ints = std::vector<int32_t>;

// A piece of gear as it lay behind the items until 4.1.0. Since 2.4.30 it told whether it was locked.
inline Bytes OldGear(const char* id, int level, const char* rarity, int mainAttribute,
                     const Bytes& isLocked = {}, const char* instance = "instance") {
  return BytesOf(id, 1, instance, level, rarity, mainAttribute, Ints{1, 2}, Ints{3}, isLocked);
}

// The records of a save in each version, in their order. A star marks the dictionaries without a presence
// flag.
inline std::string LayoutOf(const std::string& version) {
  static const engine::OrderedMap<std::string, std::string> Layouts = {
      {"1.1.0",
       "Progression Mechanics* Inventory Scenario Characters* Affixes Exploration BeginnerJourney "
       "OldPeriodic BattlePass CashShop"},
      {"1.2.0",
       "Progression Mechanics* Inventory Scenario Characters* Affixes Exploration BeginnerJourney "
       "OldPeriodic BattlePass CashShop WeeklyRun"},
      {"2.0.0",
       "Progression StoryMode Ascension Inventory Scenario Characters* Affixes Exploration "
       "BeginnerJourney PeriodicMissions BattlePass CashShop WeeklyRun"},
      {"2.1.0",
       "Progression StoryMode FractureMode Inventory Scenario Characters* Affixes BeginnerJourney "
       "PeriodicMissions IdleRewards BattlePass CashShop WeeklyRun SkillTree Achievements HiddenMissions"},
      {"3.0.0",
       "Progression StoryMode FractureMode Inventory Scenario Characters* Affixes BeginnerJourney "
       "PeriodicMissions IdleRewards BattlePass CashShop WeeklyRun SkillTree Achievements HiddenMissions "
       "DailyRewards"},
      {"3.1.0",
       "Progression StoryMode FractureMode Inventory Scenario Characters* Pets Affixes BeginnerJourney "
       "PeriodicMissions IdleRewards BattlePass CashShop WeeklyRun CurrentEventMode SkillTree "
       "Achievements HiddenMissions DailyRewards"},
      {"4.0.0",
       "Progression StoryMode FractureMode Inventory Scenario Guild Pets Affixes BeginnerJourney "
       "PeriodicMissions IdleRewards BattlePass CashShop BiWeeklyEvent CurrentEventMode SkillTree "
       "Achievements HiddenMissions DailyRewards"},
      {"4.1.0",
       "Progression StoryMode FractureMode Inventory Scenario Guild Pets Loadouts Affixes BeginnerJourney "
       "PeriodicMissions IdleRewards BattlePass CashShop BiWeeklyEvent CurrentEventMode SkillTree "
       "Achievements HiddenMissions DailyRewards"},
      {"4.3.0",
       "Progression StoryMode FractureMode Inventory Gear Scenario Guild Pets Loadouts Affixes "
       "BeginnerJourney PeriodicMissions IdleRewards BattlePass CashShop BiWeeklyEvent CurrentEventMode "
       "SkillTree Achievements HiddenMissions DailyRewards"}};
  static const engine::OrderedMap<std::string, std::string> SameAs = {
      {"1.0.0", "1.1.0"},  {"1.3.0", "2.0.0"},  {"2.3.0", "3.0.0"},  {"2.4.0", "3.0.0"},
      {"2.4.30", "3.0.0"}, {"2.4.35", "3.0.0"}, {"2.4.40", "3.0.0"}, {"4.2.0", "4.3.0"}};
  auto* same = SameAs.Find(version);
  return Layouts.At(same ? *same : version);
}

// The body of a save that holds these records; every other one is absent or empty.
inline Bytes SaveOf(const std::string& version, engine::OrderedMap<std::string, Bytes> records) {
  Writer body;
  body.Write(version);
  std::istringstream layout(LayoutOf(version));
  for (std::string name; layout >> name;) {
    bool isPlain = name.back() == '*';
    if (isPlain) name.pop_back();
    auto* record = records.Find(name);
    if (!isPlain) body.Write(record != nullptr);
    if (record) body.Raw(*record);
    if (isPlain && !record) body.Write(0);
    records.Remove(name);
  }
  if (!records.empty()) throw std::invalid_argument(version + " holds no " + records.begin()->first);
  return body.ToBytes();
}

}  // namespace game
