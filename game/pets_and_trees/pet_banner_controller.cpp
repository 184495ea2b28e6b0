#include "game/pets_and_trees/pet_banner_controller.h"

#include <algorithm>

#include "engine/clock.h"
#include "engine/random.h"
#include "game/core/chance/random_picks.h"
#include "game/core/time/time_utils.h"
#include "game/pets_and_trees/pets_controller.h"
#include "game/story/cutscenes/cutscenes_manager.h"

namespace game {

using namespace engine;

namespace {
constexpr double DaysInHistory = 180;
constexpr size_t EntriesInHistory = 1000;
}  // namespace

PetBannerController::PetBannerController(Ref<PetBannerConfig> permanentBanner,
                                         const SerializablePetsBannerState* saved, const PetsController& pets)
    : _pets(pets), _permanentBanner(std::move(permanentBanner)) {
  Restore(saved);
}

PetBannerController::PetBannerController(const PetRotatingBannersConfig& rotatingBanners,
                                         const SerializablePetsBannerState* saved, const PetsController& pets)
    : _pets(pets), _rotatingBanners(&rotatingBanners) {
  Restore(saved);
}

void PetBannerController::Restore(const SerializablePetsBannerState* saved) {
  if (!saved) return;
  PullsSinceLastHitByTier = saved->PullsSinceLastHitByTier;
  for (const auto& entry : saved->GachaHistory) {
    if (GachaHistory.size() == EntriesInHistory) break;
    const auto* pet = _pets.BattlePets.Find(entry.Result);  // it may have left the game
    auto date = DateTime::Clamped(entry.Date);
    if (pet && (TimeUtils::UtcNow() - date).TotalDays() < DaysInHistory)
      GachaHistory.push_back({(*pet)->Config(), date});
  }
}

SerializablePetsBannerState PetBannerController::ToSerializable() const {
  SerializablePetsBannerState state{PullsSinceLastHitByTier, {}};
  for (const auto& entry : GachaHistory)
    state.GachaHistory.push_back({entry.Result->Id(), entry.Date.Ticks()});
  return state;
}

Ref<PetBannerConfig> PetBannerController::Config() const {
  return _permanentBanner ? _permanentBanner : GetCurrentRotatingBanner();
}

Ref<PetBannerConfig> PetBannerController::GetCurrentRotatingBanner() const {
  return _rotatingBanners ? _rotatingBanners->GetCurrentBanner(GameClock.LocalNow()) : Ref<PetBannerConfig>();
}

Duration PetBannerController::GetRemainingTimeOnCurrentBanner() const {
  return _rotatingBanners ? _rotatingBanners->GetRemainingTime(GameClock.LocalNow()) : Duration{};
}

// Drawing.

const std::vector<PetGachaTierConfig>& PetBannerController::Tiers() const {
  return _pets.Config->GachaConfig.Tiers;
}

std::vector<Ref<BattlePetConfig>> PetBannerController::GetValidPetsForRarity(RarityBaseEnum rarity) const {
  std::vector<Ref<BattlePetConfig>> pets;
  auto banner = Config();
  auto group = std::ranges::find(banner->OverriddenValidPets, rarity,
                                 &PetBannerOverriddenValidPetsConfig::ValidRarity);
  if (group != banner->OverriddenValidPets.end())
    for (const auto& candidate : group->ValidPets)
      if (candidate.IsThere()) pets.push_back(candidate.Pet);
  if (!pets.empty()) return pets;
  // Nobody is chosen for it, or all of them are still to come.
  for (const auto& pet : _pets.Config->BattlePets->Data())
    if (pet->Rarity() == rarity) pets.push_back(pet);
  return pets;
}

bool PetBannerController::CanGivePets() const {
  return !Tiers().empty() && std::ranges::none_of(Tiers(), [&](const auto& tier) {
    return GetValidPetsForRarity(tier.ValidRarity).empty();
  });
}

PetLootGenerationResult PetBannerController::GeneratePetLoot() {
  const auto& tiers = Tiers();
  if (auto forced = Config()->ForcedFirstGachaLoot; forced && IsCutsceneRunning()) {
    auto tier = std::ranges::find(tiers, forced->Rarity(), &PetGachaTierConfig::ValidRarity);
    Book(tier == tiers.end() ? nullptr : &*tier, forced);
    return {forced};
  }

  const PetGachaTierConfig* due = nullptr;
  for (const auto& tier : tiers)
    if (HasHitPityForGachaTier(tier) && (!due || tier.PityPriority > due->PityPriority)) due = &tier;

  // Also drawn when one is due: luck may bring something better.
  std::vector<const PetGachaTierConfig*> all;
  for (const auto& tier : tiers) all.push_back(&tier);
  auto* stream = &DeterministicRandom::Other;
  auto* selected = RandomElementByWeight(all, [](const auto* tier) { return tier->TierOdds; }, stream);
  if (due && OrderOf(selected->ValidRarity) < OrderOf(due->ValidRarity)) selected = due;

  PetLootGenerationResult result{RandomElement(GetValidPetsForRarity(selected->ValidRarity), stream)};
  if (due) {
    result.PityTriggered = true;
    if (OrderOf(due->ValidRarity) > OrderOf(result.MaxPityRarity)) result.MaxPityRarity = due->ValidRarity;
  }
  Book(selected, result.PetConfig);
  return result;
}

void PetBannerController::Book(const PetGachaTierConfig* selected, const Ref<BattlePetConfig>& pet) {
  for (const auto& tier : Tiers())
    PullsSinceLastHitByTier.Set(tier.Id, &tier == selected ? 0 : PullsWithout(tier) + 1);
  GachaHistory.insert(GachaHistory.begin(), {pet, TimeUtils::UtcNow()});
}

int PetBannerController::PullsWithout(const PetGachaTierConfig& tier) const {
  const auto* pulls = PullsSinceLastHitByTier.Find(tier.Id);
  return pulls ? *pulls : 0;
}

bool PetBannerController::HasHitPityForGachaTier(const PetGachaTierConfig& tier) const {
  return tier.PityTimer > 0 && PullsWithout(tier) >= tier.PityTimer;
}

int PetBannerController::PullsLeftBeforePity(RarityBaseEnum rarity) const {
  auto tier = std::ranges::find(Tiers(), rarity, &PetGachaTierConfig::ValidRarity);
  return tier == Tiers().end() ? 0 : std::max(0, tier->PityTimer - PullsWithout(*tier));
}

// What came out.

PetPullResultState::PetPullResultState(std::vector<PetPullResultEntryState> entries, bool pityTriggered,
                                       RarityBaseEnum maxPityRarity)
    : PullEntries(std::move(entries)), PityTriggered(pityTriggered), MaxPityRarity(maxPityRarity) {
  auto rarityOf = [](const PetPullResultEntryState& entry) { return entry.PetConfig->Rarity(); };
  MaxRarity = rarityOf(*std::ranges::max_element(
      PullEntries, {}, [&](const auto& entry) { return OrderOf(rarityOf(entry)); }));
  bool canSurprise = OrderOf(MaxRarity) > OrderOf(RarityBaseEnum::Rare) &&
                     (!PityTriggered || OrderOf(MaxPityRarity) < OrderOf(MaxRarity));
  BaitRarity = canSurprise && Random::Range(0.f, 1.f) > 0.5f;
}

std::vector<RewardConfig> PetPullResultState::RewardConfigs() const {
  std::vector<game::RewardConfig> rewards;
  for (const auto& entry : PullEntries) rewards.push_back(entry.RewardConfig);
  return rewards;
}

bool PetPullResultState::HasAnyNewPet() const {
  return std::ranges::any_of(PullEntries, &PetPullResultEntryState::IsNewPet);
}

bool PetPullResultState::HasAnyAlreadyOwnedPet() const {
  return !std::ranges::all_of(PullEntries, &PetPullResultEntryState::IsNewPet);
}

}  // namespace game
