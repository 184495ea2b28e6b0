#pragma once

#include <cstdint>
#include <string>
#include <utility>
#include <vector>

#include "engine/ordered_map.h"
#include "game/core/terms/room_type.h"

namespace game {

// Who or what dealt damage or gave stacks.
enum class RunStatsDamageOriginType { Skill = 0, Affix = 1, Status = 2, BiElem = 3 };

// Who hurt whom, in this room and in this area.
class RunStats {
 public:
  struct DamageByPlayerStats {
    std::string DamageSourceName;
    RunStatsDamageOriginType DamageSourceType{};
    friend bool operator==(const DamageByPlayerStats&, const DamageByPlayerStats&) = default;
  };
  struct Hash {
    size_t operator()(const DamageByPlayerStats& source) const {
      return std::hash<std::string>()(source.DamageSourceName) * 397 ^
             static_cast<size_t>(source.DamageSourceType);
    }
  };
  using BySource = engine::OrderedMap<DamageByPlayerStats, int, Hash>;
  using ByEnemy = engine::OrderedMap<std::string, int>;

  BySource RoomDamageByPlayer, StatusStacksAppliedByPlayer;
  ByEnemy RoomDamageByEnemy, AreaDamageByEnemy;

  void ResetBetweenRooms();
  void ResetBetweenAreas() { AreaDamageByEnemy.Clear(); }

  std::vector<std::pair<std::string, int64_t>> DamageSourceNameOrderedByDamageDesc() const;
  void LogRoomDamage(RoomType roomType) const;  // of fights, for whoever balances the game
};

}  // namespace game
