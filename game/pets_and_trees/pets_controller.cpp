#include "game/pets_and_trees/pets_controller.h"

#include <algorithm>

#include "game/core/managers.h"
#include "game/live/game_metrics.h"
#include "game/player/player_manager.h"
#include "game/progression/gear_items.h"
#include "game/progression/guild_controller.h"
#include "game/progression/progression_manager.h"
#include "game/progression/unlockable_mechanic_config.h"

namespace game {

using namespace engine;

// Places.

BattlePetSlotController::BattlePetSlotController(Ref<PetsConfig> rules, int slotIndex, int level)
    : SlotIndex(slotIndex), CurrentLevel(level), _rules(std::move(rules)) {
  CurrentLevel = std::clamp(level, 0, MaxLevel());
}

int BattlePetSlotController::MaxLevel() const {
  return _rules->BattlePetSlotLevelUpsCostConfig->GetMaxLevel();
}

Ref<BattlePetController> BattlePetSlotController::EquippedBattlePet() const {
  const auto& guild = Managers::Progression->Guild;
  if (!guild) return {};
  const auto& team = guild->CurrentCharacter()->CurrentBattlePets;
  return SlotIndex < std::ssize(team) ? team[SlotIndex] : Ref<BattlePetController>();
}

std::pair<AttributeTypeBaseEnum, float> BattlePetSlotController::GetCurrentLevelAttributeBonus() const {
  return {EquippedBattlePet()->Config()->MainAttributeBonus(),
          static_cast<float>(_rules->MainAttributeProgression.ValueAt(CurrentLevel))};
}

std::vector<ResourcesCostConfig> BattlePetSlotController::GetCostForNextLevel() const {
  return _rules->BattlePetSlotLevelUpsCostConfig->GetCostForLevel(CurrentLevel + 1,
                                                                  _rules->BattlePetSlotsLevelUpResource);
}

bool BattlePetSlotController::CanLevelUp() const {
  return EquippedBattlePet() && _rules->BattlePetSlotLevelUpsCostConfig->IsForSale(CurrentLevel + 1) &&
         Managers::Progression->Inventory->HasEnoughCurrencies(GetCostForNextLevel());
}

void BattlePetSlotController::LevelUp() {
  if (!CanLevelUp()) return;
  auto& progression = *Managers::Progression;
  progression.Inventory->UpdateItemsAmount(GetCostForNextLevel(), true, "PetLevelUp");
  ++CurrentLevel;
  progression.UpdatePlayerAttributes();
  Managers::GameMetrics->HandleEvent(GameMetricType::BattlePetSlotLevelUp,
                                     BattlePetSlotLevelUpGameMetricSpecifications(CurrentLevel));
  progression.Pets->TellOfChange();
}

void BattlePetSlotController::MaxLevelUp() {
  while (CanLevelUp()) LevelUp();
}

void BattlePetSlotController::RefundUpgrades() {
  if (CurrentLevel == 0) return;
  auto& progression = *Managers::Progression;
  const auto& costs = *_rules->BattlePetSlotLevelUpsCostConfig;
  auto [common, specific] = costs.GetTotalCostForLevel(CurrentLevel);
  CurrentLevel = 0;
  progression.ClaimRewards(
      std::vector<ProgressionManager::Reward>{{costs.CommonLevelUpResource, common},
                                              {_rules->BattlePetSlotsLevelUpResource, specific}},
      true, "PetLevelRefund");
  progression.UpdatePlayerAttributes();
  progression.Pets->TellOfChange();
}

Ref<Sprite> BattlePetSlotController::Icon() const {
  auto pet = EquippedBattlePet();
  return pet ? pet->Icon() : Ref<Sprite>();
}
std::string BattlePetSlotController::AnalyticsName() const {
  auto pet = EquippedBattlePet();
  return pet ? pet->AnalyticsName() : "";
}
std::string BattlePetSlotController::Description() const {
  auto pet = EquippedBattlePet();
  return pet ? pet->Description() : "";
}
RarityBaseEnum BattlePetSlotController::Rarity() const {
  auto pet = EquippedBattlePet();
  return pet ? pet->Rarity() : RarityBaseEnum::None;
}
std::string BattlePetSlotController::Name() const {
  auto pet = EquippedBattlePet();
  return pet ? pet->Name() : "";
}

// All together. A save keeps its own number of places.

PetsController::PetsController(const SerializablePetsState* saved)
    : Config(Assets::Current().Load<PetsConfig>("PetsConfig")) {
  for (const auto& pet : Config->BattlePets->Data())
    BattlePets.Set(pet->Id(), MakeShared<BattlePetController>(
                                  pet, Config, saved ? saved->PetStates.Find(pet->Id()) : nullptr));
  int places = saved ? static_cast<int>(saved->BattlePetSlots.size()) : Config->MaxAmountOfPetsInTeam;
  for (int i = 0; i < places; ++i)
    BattlePetSlots.push_back(
        MakeShared<BattlePetSlotController>(Config, i, saved ? saved->BattlePetSlots[i].CurrentLevel : 0));
  if (saved) {
    if (const auto& skin = saved->CurrentCosmeticPet; !skin.empty())
      CurrentPetSkin = Config->PetSkins->GetDataById(skin);
    _permanentBanner = saved->PermanentBanner;
    _rotatingBanners = saved->RotatingBanners;
  }

  if (!Config->DefaultPetSkin->IsUnlocked())
    Managers::Progression->Inventory->UpdateItemAmount(Config->DefaultPetSkin->Id(), 1, false);
  if (!CurrentPetSkin && Config->PetsUmc->IsUnlocked()) CurrentPetSkin = Config->DefaultPetSkin;
}

SerializablePetsState PetsController::ToSerializable() const {
  SerializablePetsState state;
  if (CurrentPetSkin) state.CurrentCosmeticPet = CurrentPetSkin->Id();
  state.PermanentBanner = _permanentBanner;
  state.RotatingBanners = _rotatingBanners;
  for (const auto& [id, pet] : BattlePets) state.PetStates.Set(id, pet->ToSerializable());
  for (const auto& slot : BattlePetSlots) state.BattlePetSlots.push_back(slot->ToSerializable());
  return state;
}

std::vector<Ref<BattlePetSlotController>> PetsController::CurrentlyFilledBattlePetSlots() const {
  std::vector<Ref<BattlePetSlotController>> filled;
  for (const auto& slot : BattlePetSlots)
    if (slot->EquippedBattlePet()) filled.emplace_back(slot.get());
  return filled;
}

std::vector<Ref<BattlePetController>> PetsController::GetUnlockedBattlePets() const {
  std::vector<Ref<BattlePetController>> unlocked;
  for (const auto& [id, pet] : BattlePets)
    if (pet->IsUnlocked()) unlocked.emplace_back(pet.get());
  return unlocked;
}

AttributeBonuses PetsController::GetBattlePetsAttributeBonuses() const {
  AttributeBonuses sum;
  for (const auto& slot : CurrentlyFilledBattlePetSlots()) {
    auto [attribute, amount] = slot->GetCurrentLevelAttributeBonus();
    sum[attribute] += amount;
  }
  return sum;
}

void PetsController::TellOfChange() {
  Managers::GameMetrics->HandleEvent(GameMetricType::UpdatedBattlePets,
                                     UpdatedBattlePetsMetricSpecifications(CurrentlyFilledBattlePetSlots()));
  OnPetSystemUpdated.Invoke(*this);
}

std::vector<Ref<PetSkinConfig>> PetsController::GetUnlockedPetSkins() const {
  std::vector<Ref<PetSkinConfig>> unlocked;
  for (const auto& skin : Config->PetSkins->Data())
    if (skin->IsUnlocked()) unlocked.push_back(skin);
  return unlocked;
}

void PetsController::EquipPetSkin(const Ref<PetSkinConfig>& skin, std::optional<Vec2> distanceFromPlayer) {
  CurrentPetSkin = skin;
  Managers::Player->EquipFollowerPet(skin, distanceFromPlayer, true);
  OnPetSystemUpdated.Invoke(*this);
}

}  // namespace game
