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

enum class LoadoutState { Equipped = 0, Unequipped = 1, Empty = 2 };  // of one place in a loadout

class LoadoutsController : public engine::Object {
 public:
  static constexpr int MAX_LOADOUTS_AMOUNT = 20, MAX_GEAR_AMOUNT = 6;
  using Ids = std::vector<std::string>;

  explicit LoadoutsController(const SerializableLoadoutsState* saved = nullptr);
  SerializableLoadoutsState ToSerializable() const;

  const std::vector<LoadoutPtr>& Loadouts() const { return _orderedLoadouts; }  // as the player put them
  int BattlePetsAmount() const;
  LoadoutPtr CreateLoadout(const Ids& gearIds, const Ids& petIds);  // null when there are too many

  // These do nothing and return false when there is no such loadout.
  bool SaveLoadout(const std::string& id, const Ids& gearIds, const Ids& petIds);
  bool DeleteLoadout(const std::string& id);  // nor for the last one
  bool MoveLoadoutUp(const std::string& id) { return Move(id, -1); }
  bool MoveLoadoutDown(const std::string& id) { return Move(id, 1); }
  bool EquipLoadout(const std::string& id, const CharacterPtr& character);

  bool IsLoadoutFullyEquipped(const Loadout& loadout, const CharacterPtr& character) const;
  LoadoutPtr TryGetFirstFullyEquippedLoadout() const;  // by the current character; null for none
  void CleanLoadout(Loadout& loadout) const;           // forgets what the player no longer has

 private:
  std::vector<LoadoutPtr> _orderedLoadouts;  // at least one

  LoadoutPtr Find(const std::string& id) const;
  bool Move(const std::string& id, int places);
  std::string NextDefaultName() const;
  Ids OwnedGear(const Ids& ids) const;
  Ids OwnedPets(const Ids& ids) const;
};

}  // namespace game
