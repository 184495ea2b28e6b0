#include "game/progression/loadouts_controller.h"

#include <fmt/format.h>

#include <algorithm>

#include "engine/guid.h"
#include "engine/log.h"
#include "game/core/collections.h"
#include "game/core/managers.h"
#include "game/core/texts/string_extensions.h"
#include "game/pets_and_trees/pets_controller.h"
#include "game/progression/character_progression_config.h"
#include "game/progression/gear_system_controller.h"
#include "game/progression/guild_controller.h"
#include "game/progression/progression_manager.h"
#include "game/save/loadout_records.h"

namespace game {

using namespace engine;

namespace {
constexpr int MaxNameLength = 32;  // in UTF-16, as stored names have always been counted

GearPtr FindGear(const std::string& id) {
  const auto* gear = Managers::Progression->Gear->Gears.Find(id);
  return gear ? *gear : nullptr;
}
Ref<BattlePetController> FindPet(const std::string& id) {
  const auto* pet = Managers::Progression->Pets->BattlePets.Find(id);
  return pet && (*pet)->IsUnlocked() ? Ref<BattlePetController>(pet->get()) : nullptr;
}
std::string At(const std::vector<std::string>& ids, size_t place) {
  return place < ids.size() ? ids[place] : "";
}
}  // namespace

// No character is cut in half.
void Loadout::Rename(const std::string& name) {
  Name = name;
  int length = 0;
  for (size_t i = 0; i < name.size(); ++i) {
    auto byte = static_cast<unsigned char>(name[i]);
    if ((byte & 0xC0) == 0x80) continue;  // goes on with the last one
    length += byte >= 0xF0 ? 2 : 1;
    if (length > MaxNameLength) return Name.resize(i);
  }
}

LoadoutsController::LoadoutsController(const SerializableLoadoutsState* saved) {
  if (saved)
    for (const auto& loadout : saved->Loadouts) {
      if (_orderedLoadouts.size() == MAX_LOADOUTS_AMOUNT) break;
      if (Find(loadout.Id))
        Log::Warning("A loadout was saved twice", loadout.Id);
      else
        _orderedLoadouts.push_back(std::make_shared<Loadout>(
            Loadout{loadout.Id, loadout.Name, loadout.GearIds, loadout.BattlePetIds}));
    }
  if (_orderedLoadouts.empty()) CreateLoadout({}, {});
}

SerializableLoadoutsState LoadoutsController::ToSerializable() const {
  SerializableLoadoutsState state;
  for (const auto& loadout : _orderedLoadouts)
    state.Loadouts.push_back({loadout->Id, loadout->Name, loadout->GearIds, loadout->BattlePetIds});
  return state;
}

int LoadoutsController::BattlePetsAmount() const {
  return Managers::Progression->Pets->MaxAmountOfPetsInTeam();
}

LoadoutPtr LoadoutsController::Find(const std::string& id) const {
  auto found = std::ranges::find(_orderedLoadouts, id, [](const auto& loadout) { return loadout->Id; });
  return IsBlank(id) || found == _orderedLoadouts.end() ? nullptr : *found;
}

// Their order.

LoadoutPtr LoadoutsController::CreateLoadout(const Ids& gearIds, const Ids& petIds) {
  if (_orderedLoadouts.size() >= MAX_LOADOUTS_AMOUNT) return nullptr;
  return _orderedLoadouts.emplace_back(std::make_shared<Loadout>(
      Loadout{NewGuid(), NextDefaultName(), OwnedGear(gearIds), OwnedPets(petIds)}));
}

std::string LoadoutsController::NextDefaultName() const {
  for (int number = 1;; ++number) {
    auto name = fmt::format("{} {}", Managers::Progression->LoadoutDefaultName(), number);
    if (!Contains(_orderedLoadouts, name, [](const auto& loadout) { return loadout->Name; })) return name;
  }
}

bool LoadoutsController::SaveLoadout(const std::string& id, const Ids& gearIds, const Ids& petIds) {
  auto loadout = Find(id);
  if (!loadout) return false;
  loadout->GearIds = OwnedGear(gearIds);
  loadout->BattlePetIds = OwnedPets(petIds);
  return true;
}

bool LoadoutsController::DeleteLoadout(const std::string& id) {
  auto loadout = Find(id);
  return loadout && _orderedLoadouts.size() > 1 && std::erase(_orderedLoadouts, loadout) > 0;
}

bool LoadoutsController::Move(const std::string& id, int places) {
  auto loadout = Find(id);
  if (!loadout) return false;
  auto from = std::ranges::find(_orderedLoadouts, loadout) - _orderedLoadouts.begin();
  auto to = from + places;
  if (to < 0 || to >= std::ssize(_orderedLoadouts)) return false;
  std::swap(_orderedLoadouts[from], _orderedLoadouts[to]);
  return true;
}

// What the player has. One piece for each place on the body, and no pet twice.

LoadoutsController::Ids LoadoutsController::OwnedGear(const Ids& ids) const {
  Ids owned, places;
  for (const auto& id : ids) {
    auto gear = FindGear(id);
    if (!gear || Contains(places, gear->Slot()->Id())) continue;
    owned.push_back(id);
    places.push_back(gear->Slot()->Id());
    if (owned.size() == MAX_GEAR_AMOUNT) break;
  }
  return owned;
}

LoadoutsController::Ids LoadoutsController::OwnedPets(const Ids& ids) const {
  Ids owned(static_cast<size_t>(BattlePetsAmount()));
  for (size_t i = 0; i < std::min(owned.size(), ids.size()); ++i)
    if (FindPet(ids[i]) && !Contains(owned, ids[i])) owned[i] = ids[i];
  return owned;
}

void LoadoutsController::CleanLoadout(Loadout& loadout) const {
  loadout.GearIds = OwnedGear(loadout.GearIds);
  loadout.BattlePetIds = OwnedPets(loadout.BattlePetIds);
}

// Worn.

bool LoadoutsController::EquipLoadout(const std::string& id, const CharacterPtr& character) {
  auto loadout = Find(id);
  if (!character || !loadout) return false;
  CleanLoadout(*loadout);
  for (const auto& gear : character->EquippedGears()) character->UnequipGear(gear);
  for (const auto& gearId : loadout->GearIds)
    if (auto gear = FindGear(gearId)) character->EquipGear(gear, true);

  int team = static_cast<int>(character->CurrentBattlePets.size());
  for (int place = 0; place < team; ++place) character->UnequipBattlePet(place);
  for (int place = 0; place < team; ++place)
    if (auto pet = FindPet(At(loadout->BattlePetIds, static_cast<size_t>(place))))
      character->EquipBattlePet(pet, place);
  return true;
}

bool LoadoutsController::IsLoadoutFullyEquipped(const Loadout& loadout, const CharacterPtr& character) const {
  if (!character) return false;
  OrderedMap<std::string, std::string> wanted;  // by place
  for (const auto& id : loadout.GearIds) {
    auto gear = FindGear(id);
    if (!gear || !Contains(character->Config->AvailableGearSlots, gear->Slot()) ||
        !wanted.Add(gear->Slot()->Id(), id))
      return false;
  }
  for (const auto& slot : character->Config->AvailableGearSlots) {
    const auto* worn = character->GearState.Find(slot->Id());
    const auto* own = wanted.Find(slot->Id());
    if ((worn && *worn ? (*worn)->InstanceId : "") != (own ? *own : "")) return false;
  }
  const auto& team = character->CurrentBattlePets;
  for (size_t place = 0; place < static_cast<size_t>(BattlePetsAmount()); ++place) {
    auto pet = place < team.size() ? team[place] : Ref<BattlePetController>();
    if ((pet ? pet->Id() : "") != At(loadout.BattlePetIds, place)) return false;
  }
  return true;
}

LoadoutPtr LoadoutsController::TryGetFirstFullyEquippedLoadout() const {
  auto worn = std::ranges::find_if(_orderedLoadouts, [this](const auto& loadout) {
    return IsLoadoutFullyEquipped(*loadout, Managers::Progression->Guild->CurrentCharacter());
  });
  return worn == _orderedLoadouts.end() ? nullptr : *worn;
}

}  // namespace game
