#include "game/run/run_stats.h"

#include <fmt/format.h>

#include <algorithm>
#include <locale>

#include "game/app/env.h"

namespace game {

using namespace engine;

void RunStats::ResetBetweenRooms() {
  RoomDamageByPlayer.Clear();
  StatusStacksAppliedByPlayer.Clear();
  RoomDamageByEnemy.Clear();
}

std::vector<std::pair<std::string, int64_t>> RunStats::DamageSourceNameOrderedByDamageDesc() const {
  OrderedMap<std::string, int64_t> byName;
  for (const auto& [source, damage] : RoomDamageByPlayer) byName[source.DamageSourceName] += damage;
  std::vector<std::pair<std::string, int64_t>> ordered(byName.begin(), byName.end());
  std::ranges::stable_sort(ordered, std::greater(), &std::pair<std::string, int64_t>::second);
  return ordered;
}

void RunStats::LogRoomDamage(RoomType roomType) const {
  if (roomType != RoomType::Fight && roomType != RoomType::Boss) return;
  using enum RunStatsDamageOriginType;
  int64_t total = 0;
  OrderedMap<RunStatsDamageOriginType, int64_t> byType;
  for (const auto& [source, damage] : RoomDamageByPlayer) {
    total += damage;
    byType[source.DamageSourceType] += damage;
  }
  auto percent = [&](int64_t damage) {
    return total > 0 ? static_cast<float>(damage) / static_cast<float>(total) * 100 : 0.f;
  };
  // The separator of thousands is the device's.
  static const std::locale locale = [] {
    try {
      return std::locale("");
    } catch (const std::runtime_error&) {
      return std::locale::classic();
    }
  }();
  auto grouped = [](int64_t number) { return fmt::format(locale, "{:L}", number); };

  std::string text = "-------- DAMAGE RECAP -------- \n RUNE/SKILL/BI-ELEM BALANCE -------- \n ";
  text += fmt::format("{:.0f}% Runes ({}) \n", percent(byType[Affix]), grouped(byType[Affix]));
  text += fmt::format("{:.0f}% Skills ({}) \n", percent(byType[Skill]), grouped(byType[Skill]));
  text += fmt::format("{:.0f}% BiElem ({}) \n", percent(byType[BiElem]), grouped(byType[BiElem]));
  text += fmt::format("100% TOTAL ({}) \n\nDETAILS --------", grouped(total));
  for (const auto& [name, damage] : DamageSourceNameOrderedByDamageDesc())
    text += fmt::format("\n... {:.0f}% ({:04}) - {} ", percent(damage), damage, name);
  text += "\n-------- STATUS STACKS RECAP --------";
  for (const auto& [source, stacks] : StatusStacksAppliedByPlayer)
    text += fmt::format("\n{}: {}", source.DamageSourceName, stacks);
  EnvUtils::DebugLogIfDevEnv(text);
}

}  // namespace game
