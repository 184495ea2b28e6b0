#pragma once

#include <array>
#include <cstddef>
#include <initializer_list>
#include <span>

namespace game {

enum class FighterActionType { Move = 0, CharacterSkill = 1, Cast = 2, BiElem = 3 };
enum class ActionBlockerOrigin {
  Internal = 0,  // the fighter's own skill
  External = 1,
  All = 2  // for resetting only
};

// What a fighter may do: whatever nobody blocks. Blocks are counted, so that they can overlap.
class FighterActionsAuthorizer {
 public:
  using Actions = std::initializer_list<FighterActionType>;

  bool CanPerform(FighterActionType action) const;
  void AddActionBlockers(ActionBlockerOrigin origin, Actions actions);
  void RemoveActionBlockers(ActionBlockerOrigin origin, Actions actions);
  void ResetActionBlockers(ActionBlockerOrigin origin, Actions actions);
  void AddAllActionBlockers(ActionBlockerOrigin origin);
  void RemoveAllActionBlockers(ActionBlockerOrigin origin);  // one of each
  void ResetAllActionBlockers(ActionBlockerOrigin origin);
  // Whoever blocked the action before one has nothing left to remove.
  int Resets(ActionBlockerOrigin origin, FighterActionType action) const;

 private:
  struct Counts {
    std::array<int, 4> Blockers{}, Resets{};  // by action
  };
  std::array<Counts, 2> _counts;  // by origin
  Counts& Of(ActionBlockerOrigin origin);
};

enum class FighterHarmType {
  Damage = 0,
  Displacement = 1,
  Interruption = 2,
  Silence = 4,
  Immobilization = 5,
  Hit = 6,
  Hitstun = 7,
  Targetable = 9
};

constexpr std::array AllHarms{FighterHarmType::Damage,         FighterHarmType::Displacement,
                              FighterHarmType::Interruption,   FighterHarmType::Silence,
                              FighterHarmType::Immobilization, FighterHarmType::Hit,
                              FighterHarmType::Hitstun,        FighterHarmType::Targetable};

// What can be done to a fighter: whatever nobody makes it immune to. Immunities are counted too.
class FighterHarmAuthorizer {
 public:
  using Harms = std::span<const FighterHarmType>;

  bool CanReceive(FighterHarmType harm) const { return _harmImmunities[static_cast<int>(harm)] == 0; }
  bool CanReceive(Harms harms) const;  // all of them
  void GrantHarmImmunity(Harms harms);
  void GrantHarmImmunity(FighterHarmType harm) { GrantHarmImmunity(Harms(&harm, 1)); }
  void RevokeHarmImmunity(Harms harms);
  void RevokeHarmImmunity(FighterHarmType harm) { RevokeHarmImmunity(Harms(&harm, 1)); }
  void GrantTotalImmunity();
  void RevokeTotalImmunity();
  void Reset();
  int Resets() const { return _resets; }  // whoever granted before one has nothing left to revoke

 private:
  std::array<int, 10> _harmImmunities{};
  int _resets = 0;
};

}  // namespace game
