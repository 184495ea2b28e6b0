#include "game/progression/character_progression_controller.h"

#include <algorithm>

#include "game/combat/skills/player_skills_data_table.h"
#include "game/combat/statuses/status_core.h"
#include "game/core/collections.h"
#include "game/core/managers.h"
#include "game/core/scenes/scene_load_manager.h"
#include "game/core/sound/sound_manager.h"
#include "game/core/tables/data_tables_manager.h"
#include "game/live/game_metrics.h"
#include "game/live/game_metrics_manager.h"
#include "game/pets_and_trees/battle_pet_config.h"
#include "game/pets_and_trees/pets_controller.h"
#include "game/progression/character_progression_config.h"
#include "game/progression/gear_system_controller.h"
#include "game/progression/guild_controller.h"
#include "game/progression/progression_manager.h"
#include "game/save/guild_records.h"

namespace game {

using namespace engine;

// Its stars are kept as a number only: what they give is given again each time.
CharacterProgressionController::CharacterProgressionController(Ref<CharacterProgressionConfig> config,
                                                               const SerializableCharacterState* saved)
    : Config(std::move(config)) {
  const auto& progression = *Managers::Progression;
  const auto& pets = progression.Pets;
  if (saved) {
    for (const auto& [slot, instance] : saved->CurrentGear) {
      const auto* gear = progression.Gear->Gears.Find(instance);
      GearState.Set(slot, gear ? *gear : nullptr);
    }
    for (const auto& id : saved->CurrentBattlePets) {
      const auto* pet = pets ? pets->BattlePets.Find(id) : nullptr;
      CurrentBattlePets.push_back(pet ? Ref<BattlePetController>(pet->get()) : nullptr);
    }
    CurrentStarLevel = std::clamp<int>(saved->StarLevel, 0, static_cast<int>(Config->StarUpgrades.size()));
  }
  size_t places = pets ? static_cast<size_t>(pets->MaxAmountOfPetsInTeam()) : 0;
  if (CurrentBattlePets.size() < places) CurrentBattlePets.resize(places);
  for (int star = 0; star < CurrentStarLevel; ++star)
    progression.GlobalUpgrades->ApplyGlobalUpgrades({Config->StarUpgrades[star]});
  // It is seen in the hub only.
  Managers::SceneLoad->HubUnloadedCallbacks += {this, [this] { Config->SplashArt.Release(); }};
}

SerializableCharacterState CharacterProgressionController::ToSerializable() const {
  SerializableCharacterState state;
  for (const auto& [slot, gear] : GearState)
    if (gear) state.CurrentGear.Set(slot, gear->InstanceId);
  for (const auto& pet : CurrentBattlePets)
    state.CurrentBattlePets.push_back(pet ? pet->Config()->Id() : std::string());
  state.StarLevel = CurrentStarLevel;
  return state;
}

const std::string& CharacterProgressionController::Id() const { return Config->Id(); }

bool CharacterProgressionController::IsUnlocked() const {
  return !Config->UnlockerItem || Managers::Progression->Inventory->HasTracker(Config->UnlockerItem->Id());
}
void CharacterProgressionController::UnlockCharacter() {
  if (!IsUnlocked()) Managers::Progression->Inventory->UpdateItemAmount(Config->UnlockerItem->Id(), 1, false);
}

const std::string& CharacterProgressionController::SoundBank() const { return InGameElements->SoundBank; }
Ref<SoundEvent> CharacterProgressionController::CriticalHitSound() const { return Config->CriticalHitSound; }

// Playing it.

void CharacterProgressionController::EquipCharacter() {
  InGameElements = Config->InGameElementsReference.Load();
  CharacterSkill = Config->CharacterSkill.Load();
  LootableSkills.clear();
  if (InGameElements->ClassSkills)
    for (const auto& skill : InGameElements->ClassSkills->Data())
      if (skill && InGameElements->CanBeLooted(*skill)) LootableSkills.push_back(skill);
  Managers::SoundManager->OnCharacterEquipped(*this);
}

void CharacterProgressionController::UnequipCharacter() {
  InGameElements = nullptr;
  CharacterSkill = nullptr;
  LootableSkills.clear();
}

int CharacterProgressionController::CharacterSkillLevel() const {
  const auto* level =
      Managers::Progression->GlobalUpgrades->Characters.SpecificCharacterSkillLevel.Find(Id());
  return level ? *level : 0;
}
float CharacterProgressionController::GetCurrentCharacterSkillCooldown() const {
  return Config->CharacterSkillCooldown.FinalValue(CharacterSkillLevel());
}
int CharacterProgressionController::GetCurrentCharacterSkillCharges() const {
  return Config->CharacterSkillCharges.FinalValue(CharacterSkillLevel());
}

// Stars.

ResourcesCostConfig CharacterProgressionController::StarUpCost(const CharacterStarUpCosts& costs) const {
  return {costs.StarUpResource, costs.AmountPerStar.at(static_cast<size_t>(CurrentStarLevel))};
}
bool CharacterProgressionController::CanStarUp(const CharacterStarUpCosts& costs) const {
  return CurrentStarLevel < std::ssize(costs.AmountPerStar) &&
         CurrentStarLevel < std::ssize(Config->StarUpgrades) &&
         Managers::Progression->Inventory->HasEnoughCurrency(StarUpCost(costs));
}

void CharacterProgressionController::StarUp(const CharacterStarUpCosts& costs) {
  if (!CanStarUp(costs)) return;
  auto& progression = *Managers::Progression;
  auto cost = StarUpCost(costs);
  progression.GlobalUpgrades->ApplyGlobalUpgrades({Config->StarUpgrades[CurrentStarLevel]});
  ++CurrentStarLevel;
  // Last: red dots ask for the next star then.
  progression.Inventory->UpdateItemAmount(cost, true, "characterLevelUp");
  progression.UpdatePlayerAttributes();
  Managers::GameMetrics->HandleEvent(GameMetricType::StarUpCharacter,
                                     CharacterStarUpGameMetricSpecifications(Id(), CurrentStarLevel));
}

void CharacterProgressionController::DevCheatFullStarUp() {
  for (; CurrentStarLevel < std::ssize(Config->StarUpgrades); ++CurrentStarLevel)
    Managers::Progression->GlobalUpgrades->ApplyGlobalUpgrades({Config->StarUpgrades[CurrentStarLevel]});
}

// Gear.

std::vector<GearPtr> CharacterProgressionController::EquippedGears() const {
  std::vector<GearPtr> worn;
  for (const auto& [slot, gear] : GearState)
    if (gear) worn.push_back(gear);
  return worn;
}

bool CharacterProgressionController::IsGearEquipped(const GearPtr& gear) const {
  const auto* worn = GearState.Find(gear->Slot()->Id());
  return worn && *worn && **worn == *gear;
}

// Two characters may wear the same piece.
void CharacterProgressionController::EquipGear(const GearPtr& gear, bool playSound) {
  if (!Contains(Config->AvailableGearSlots, gear->Slot())) return;
  GearState.Set(gear->Slot()->Id(), gear);
  TellGear();
  if (playSound) Managers::SoundManager->PlayGearEquippedSound();
}

void CharacterProgressionController::UnequipGear(const GearPtr& gear) {
  if (!IsGearEquipped(gear)) return;
  GearState.Set(gear->Slot()->Id(), nullptr);
  TellGear();
}

void CharacterProgressionController::TellGear() {
  Managers::Progression->UpdatePlayerAttributes();
  Managers::GameMetrics->HandleEvent(GameMetricType::UpdatedGear,
                                     UpdatedGearMetricSpecifications(EquippedGears()));
  Managers::Progression->OnCurrentCharacterGearChanged.Invoke(*this);
}

int CharacterProgressionController::GetCurrentEquippedGearsOfSetAmount(const GearSetConfig& set) const {
  return static_cast<int>(std::ranges::count_if(EquippedGears(), [&](const GearPtr& gear) {
    return gear->GearRarity()->HasSetEffects && SetIdOf(*gear) == set.Id();
  }));
}

AttributeBonuses CharacterProgressionController::GetCurrentGearMainAttributes() const {
  AttributeBonuses sum;
  for (const auto& gear : EquippedGears()) {
    auto [attribute, value] = gear->GetMainAttribute(gear->CurrentLevel());
    sum[attribute] += value;
  }
  return sum;
}

AttributeBonuses CharacterProgressionController::GetCurrentGearSecondaryPolishAttributes() const {
  AttributeBonuses sum;
  for (const auto& gear : EquippedGears()) {
    for (const auto& [attribute, value] : gear->GetSecondaryAttributes()) sum[attribute] += value;
    for (const auto& [attribute, value] : gear->GetPolishAttributes()) sum[attribute] += value;
  }
  return sum;
}

// Two pieces give the smaller bonus, four the greater.
std::vector<std::pair<Ref<StatusCore>, int>> CharacterProgressionController::GetCurrentGearSetBonuses()
    const {
  OrderedMap<std::string, std::pair<Ref<GearSetConfig>, int>> sets;
  for (const auto& gear : EquippedGears())
    if (auto set = gear->Set(); set && gear->GearRarity()->HasSetEffects) {
      auto& [config, pieces] = sets[set->Id()];
      config = set;
      ++pieces;
    }
  std::vector<std::pair<Ref<StatusCore>, int>> bonuses;
  for (const auto& [id, entry] : sets)
    if (const auto& [set, pieces] = entry; pieces >= 2)
      bonuses.emplace_back(set->SetEffect.Load(), pieces > 3 ? 1 : 0);
  return bonuses;
}

// Pets.

void CharacterProgressionController::EquipBattlePet(const Ref<BattlePetController>& pet, int index) {
  auto& place = CurrentBattlePets.at(static_cast<size_t>(index));
  if (place == pet) return;
  if (place) UnequipBattlePet(index);
  place = pet;
  pet->ApplyPetSpecificBonus();
  TellBattlePets();
}

void CharacterProgressionController::UnequipBattlePet(int index) {
  auto& place = CurrentBattlePets.at(static_cast<size_t>(index));
  if (!place) return;
  place->RemovePetSpecificBonus();
  place = nullptr;
  TellBattlePets();
}

void CharacterProgressionController::TellBattlePets() {
  auto& progression = *Managers::Progression;
  progression.UpdatePlayerAttributes();
  Managers::SoundManager->UpdateEquippedPetBanks();
  progression.Pets->OnPetSystemUpdated.Invoke(*progression.Pets);
  Managers::GameMetrics->HandleEvent(
      GameMetricType::UpdatedBattlePets,
      UpdatedBattlePetsMetricSpecifications(progression.Pets->CurrentlyFilledBattlePetSlots()));
}

}  // namespace game
