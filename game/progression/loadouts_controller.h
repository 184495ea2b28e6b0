#pragma once

#include <memory>
#include <string>
#include <vector>

#include "game/progression/character_progression_controller.h"

namespace game {

struct SerializableLoadoutsState;

// Gear and battle pets that are put on together.
struct Loadout {
  std::string Id, Name;
  std::vector<std::string> GearIds;       // of pieces that may be gone by now
  std::vector<std::string> BattlePetIds;  // one for each place; empty for an empty place

  void Rename(const std::string& name);  // cut to 32 characters
};
using LoadoutPtr = std::shared_ptr<Loadout>;

class LoadoutsController : public engine::Object {
 public:
  static constexpr int MAX_LOADOUTS_AMOUNT = 20, MAX_GEAR_AMOUNT = 6;
  using Ids = std::vector<std::string>;

  virtual const std::vector<LoadoutPtr>& Loadouts() const = 0;  // in the player's order; at least one
  virtual LoadoutPtr CreateLoadout(const Ids& gearIds,
                                   const Ids& petIds) = 0;  // null when there are too many

  // These do nothing and return false when there is no such loadout.
  virtual bool SaveLoadout(const std::string& id, const Ids& gearIds, const Ids& petIds) = 0;
  virtual bool DeleteLoadout(const std::string& id) = 0;  // nor for the last one
  virtual bool MoveLoadoutUp(const std::string& id) = 0;
  virtual bool MoveLoadoutDown(const std::string& id) = 0;
  virtual bool EquipLoadout(const std::string& id, const CharacterPtr& character) = 0;

  virtual bool IsLoadoutFullyEquipped(const Loadout& loadout, const CharacterPtr& character) const = 0;
  virtual LoadoutPtr TryGetFirstFullyEquippedLoadout() const = 0;  // by the current character; null for none

  virtual SerializableLoadoutsState ToSerializable() const = 0;
};

}  // namespace game
