#pragma once

#include <string>

namespace game {

enum class FighterTeam { Player = 0, Enemy = 1, Neutral = 2, None = 3 };

// What the rules still ask of a fighter that is gone.
struct FighterIdentity {
  FighterTeam Team = FighterTeam::None;
  std::string AnalyticsName;
  bool IsPlayer = false;
};

}  // namespace game
