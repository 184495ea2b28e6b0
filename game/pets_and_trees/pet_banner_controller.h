#pragma once

#include <string>
#include <vector>

#include "engine/date_time.h"
#include "engine/ordered_map.h"
#include "game/core/terms/rarity.h"
#include "game/pets_and_trees/pet_gacha_config.h"
#include "game/progression/rewards.h"
#include "game/save/pet_records.h"

namespace game {

class PetsController;

struct PetsGachaHistoryEntryState {
  Ref<BattlePetConfig> Result;
  engine::DateTime Date;  // universal time
};

struct PetLootGenerationResult {
  Ref<BattlePetConfig> PetConfig;
  RarityBaseEnum MaxPityRarity = RarityBaseEnum::Common;  // what the counters had promised
  bool PityTriggered = false;
};

// Where pets are called from: either the banner that is always there, or those that follow each other and
// share their counters.
class PetBannerController : public engine::Object {
 public:
  PetBannerController(Ref<PetBannerConfig> permanentBanner, const SerializablePetsBannerState* saved,
                      const PetsController& pets);
  PetBannerController(const PetRotatingBannersConfig& rotatingBanners,
                      const SerializablePetsBannerState* saved, const PetsController& pets);
  SerializablePetsBannerState ToSerializable() const;

  engine::OrderedMap<std::string, int32_t> PullsSinceLastHitByTier;
  std::vector<PetsGachaHistoryEntryState> GachaHistory;  // the newest first

  Ref<PetBannerConfig> Config() const;  // the present one
  Ref<PetBannerConfig> GetCurrentRotatingBanner() const;
  engine::Duration GetRemainingTimeOnCurrentBanner() const;

  // Draws a pet and counts it; the player doesn't have it yet.
  PetLootGenerationResult GeneratePetLoot();
  std::vector<Ref<BattlePetConfig>> GetValidPetsForRarity(RarityBaseEnum rarity) const;
  bool CanGivePets() const;  // whatever is drawn

  bool HasHitPityForGachaTier(const PetGachaTierConfig& tier) const;
  int PullsLeftBeforePity(RarityBaseEnum rarity) const;  // the one after them is sure

 private:
  const PetsController& _pets;  // owns this
  Ref<PetBannerConfig> _permanentBanner;
  const PetRotatingBannersConfig* _rotatingBanners = nullptr;

  const std::vector<PetGachaTierConfig>& Tiers() const;
  int PullsWithout(const PetGachaTierConfig& tier) const;
  void Restore(const SerializablePetsBannerState* saved);
  void Book(const PetGachaTierConfig* selected, const Ref<BattlePetConfig>& pet);
};

struct PetPullResultEntryState {
  Ref<BattlePetConfig> PetConfig;
  game::RewardConfig RewardConfig;           // what the player gets
  game::RewardConfig DisplayedRewardConfig;  // and sees: a new pet itself, not what unlocks it
  bool IsNewPet = false;
};

// What one opening has brought. It is the player's already when it is shown.
struct PetPullResultState {
  PetPullResultState(std::vector<PetPullResultEntryState> entries, bool pityTriggered,
                     RarityBaseEnum maxPityRarity);

  std::vector<PetPullResultEntryState> PullEntries;
  RarityBaseEnum MaxRarity;
  bool PityTriggered;
  RarityBaseEnum MaxPityRarity;
  bool BaitRarity;  // whether the show promises less at first than it gives

  std::vector<RewardConfig> RewardConfigs() const;
  bool HasAnyNewPet() const;
  bool HasAnyAlreadyOwnedPet() const;
  bool IsMultiPull() const { return PullEntries.size() > 1; }
};

}  // namespace game
