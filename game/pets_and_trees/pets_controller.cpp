#include "game/pets_and_trees/pets_controller.h"

#include <algorithm>

#include "engine/enum_names.h"
#include "engine/rounding.h"
#include "game/app/saves/save_manager.h"
#include "game/core/chance/deterministic_random.h"
#include "game/core/collections.h"
#include "game/core/managers.h"
#include "game/core/texts/localization_manager.h"
#include "game/core/time/time_utils.h"
#include "game/live/game_metrics.h"
#include "game/player/player_manager.h"
#include "game/progression/gear_items.h"
#include "game/progression/guild_controller.h"
#include "game/progression/progression_manager.h"
#include "game/progression/unlockable_mechanic_config.h"
#include "game/story/cutscenes/cutscenes_manager.h"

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
  }
  const auto& gacha = Config->GachaConfig;
  PermanentBanner = MakeShared<PetBannerController>(gacha.PermanentBanner,
                                                    saved ? &saved->PermanentBanner : nullptr, *this);
  RotatingBanner = MakeShared<PetBannerController>(gacha.RotatingBanners,
                                                   saved ? &saved->RotatingBanners : nullptr, *this);

  if (!Config->DefaultPetSkin->IsUnlocked())
    Managers::Progression->Inventory->UpdateItemAmount(Config->DefaultPetSkin->Id(), 1, false);
  if (!CurrentPetSkin && Config->PetsUmc->IsUnlocked()) CurrentPetSkin = Config->DefaultPetSkin;
}

SerializablePetsState PetsController::ToSerializable() const {
  SerializablePetsState state;
  if (CurrentPetSkin) state.CurrentCosmeticPet = CurrentPetSkin->Id();
  state.PermanentBanner = PermanentBanner->ToSerializable();
  state.RotatingBanners = RotatingBanner->ToSerializable();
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

bool PetsController::CanEmptySlotBeFilled() const {
  auto filled = std::ssize(CurrentlyFilledBattlePetSlots());
  return Config->PetsUmc->IsUnlocked() && filled < std::ssize(GetUnlockedBattlePets()) &&
         filled < MaxAmountOfPetsInTeam();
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

// Calling pets.

std::optional<PetPullResultState> PetsController::OpenOneCapsule(bool isFreeCapsule,
                                                                 PetBannerController& banner) {
  auto& inventory = *Managers::Progression->Inventory;
  bool canPay =
      isFreeCapsule ? HasAvailableFreeCapsule() : inventory.AmountOf(Config->PetCapsuleKey->Id()) > 0;
  if (!canPay || !banner.CanGivePets()) return {};
  if (isFreeCapsule)
    inventory.UpdateItemAmount(Config->WatchedFreeCapsuleAdTracker->Id(), 1, true, "PetCapsuleOpening");
  else
    inventory.UpdateItemAmount(Config->PetCapsuleKey->Id(), -1, true, "PetCapsuleOpening");
  return PullPets(1, banner);
}

std::optional<PetPullResultState> PetsController::OpenMultipleCapsules(int amount,
                                                                       PetBannerController& banner) {
  auto& inventory = *Managers::Progression->Inventory;
  const auto& key = Config->PetCapsuleKey->Id();
  if (amount < 1 || inventory.AmountOf(key) < amount || !banner.CanGivePets()) return {};
  inventory.UpdateItemAmount(key, -amount, true, "PetCapsuleOpening");
  OnPetSystemUpdated.Invoke(*this);  // and again once the pets are there
  return PullPets(amount, banner);
}

PetPullResultState PetsController::PullPets(int amount, PetBannerController& banner) {
  DeterministicRandom::Other.Initialize(ClockSeed());
  std::vector<PetPullResultEntryState> entries;
  bool pityTriggered = false;
  auto maxPityRarity = RarityBaseEnum::Common;
  for (int i = 0; i < amount; ++i) {
    auto [pet, pityRarity, isPity] = banner.GeneratePetLoot();
    pityTriggered |= isPity;
    if (OrderOf(pityRarity) > OrderOf(maxPityRarity)) maxPityRarity = pityRarity;

    bool isNew = !pet->Skin()->IsUnlocked() && !Contains(entries, pet, &PetPullResultEntryState::PetConfig);
    if (isNew) {
      entries.push_back({pet, {pet->Skin()->Unlocker(), 1}, {pet, 1}, true});
    } else {
      int treats = Config->PetShardConversionRates.At(pet->Rarity()).SpecificShardsPerPetDuplicate;
      RewardConfig reward{pet->SpecificCurrency(), treats};
      entries.push_back({pet, reward, reward, false});
    }
  }

  PetPullResultState result(std::move(entries), pityTriggered, maxPityRarity);
  Managers::Progression->ClaimRewards(result.RewardConfigs(), true, "PetGacha", false);
  Managers::GameMetrics->HandleEvent(GameMetricType::PetOpenCapsule,
                                     PetOpenCapsuleGameMetricSpecifications(amount));
  OnPetSystemUpdated.Invoke(*this);
  SaveCurrentProgression();
  return result;
}

bool PetsController::HasAvailableFreeCapsule() const {
  return Managers::Cutscenes && !IsCutsceneRunning() && IsFreeCapsuleDue();
}

bool PetsController::IsFreeCapsuleDue() const {
  const auto* item = Managers::Progression->Inventory->Find(Config->WatchedFreeCapsuleAdTracker->Id());
  const auto* lastPull = dynamic_cast<const InventoryItemTrackerController*>(item);
  return !lastPull || TimeUtils::WasBeforeWeeklyReset(lastPull->ObtainingTime());
}

IStackableItemController* PetsController::GetPetCapsuleKeyController() const {
  return Managers::Progression->Inventory->Find(Config->PetCapsuleKey->Id());
}

std::vector<DescriptionToken> PetsController::GetGachaRulesTokens(const PetBannerController& banner) const {
  std::vector<DescriptionToken> tokens;
  for (const auto& tier : Config->GachaConfig.Tiers) {
    std::string rarity(NameOf(tier.ValidRarity));
    std::vector<std::string> names;
    for (const auto& pet : banner.GetValidPetsForRarity(tier.ValidRarity)) names.push_back(pet->Name());
    tokens.push_back(SimpleDescriptionToken(rarity + "SummonChance", std::to_string(tier.TierOdds)));
    tokens.push_back(
        SimpleDescriptionToken(rarity + "SummoningPool", Managers::Localization->ListToEnumeration(names)));
    tokens.push_back(SimpleDescriptionToken(rarity + "Pity", std::to_string(tier.PityTimer + 1)));
  }
  for (const auto& [rarity, rates] : Config->PetShardConversionRates)
    tokens.push_back(SimpleDescriptionToken(std::string(NameOf(rarity)) + "DuplicateShardsAmount",
                                            std::to_string(rates.SpecificShardsPerPetDuplicate)));
  return tokens;
}

// Treats too many.

std::vector<Ref<BattlePetController>> PetsController::GetPetsWithShardSurplus() const {
  auto pets = GetUnlockedBattlePets();
  std::erase_if(pets, [](const auto& pet) { return pet->GetCurrentShardSurplus() <= 0; });
  return pets;
}

// Each kind is rounded on its own, as the player sees it listed.
int PetsController::GetNeutralShardsForSurplus() const {
  int64_t total = 0;
  for (const auto& pet : GetPetsWithShardSurplus()) {
    float rate = Config->PetShardConversionRates.At(pet->Rarity()).NeutralShardsPerSpecificShard;
    total += RoundHalfEven(static_cast<float>(pet->GetCurrentShardSurplus()) * rate);
  }
  return Saturated(total);
}

void PetsController::ConvertShardSurplus() {
  auto pets = GetPetsWithShardSurplus();
  if (pets.empty()) return;
  auto& progression = *Managers::Progression;
  int crumbs = GetNeutralShardsForSurplus();
  for (const auto& pet : pets)
    progression.Inventory->UpdateItemAmount(pet->Config()->SpecificCurrency()->Id(),
                                            -pet->GetCurrentShardSurplus(), true, "PetShardConversion");
  if (crumbs > 0) progression.ClaimReward(Config->NeutralShardResource, crumbs, true, "PetShardConversion");
  SaveCurrentProgression();
}

}  // namespace game
