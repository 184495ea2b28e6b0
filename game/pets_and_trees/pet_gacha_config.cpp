#include "game/pets_and_trees/pet_gacha_config.h"

#include <fmt/format.h>

#include <set>

#include "engine/clock.h"
#include "engine/errors.h"
#include "engine/template.h"
#include "game/core/time/authored_dates.h"
#include "game/pets_and_trees/battle_pet_config.h"

namespace game {

using namespace engine;

REGISTER_TYPE(PetBannerConfig);

bool PetBannerOverriddenValidPetConfig::IsThere() const {
  return StartingDate.empty() || DateTime::Parse(StartingDate) <= GameClock.LocalNow();
}

bool PetBannerConfig::IsSinglePetBanner() const {
  return OverriddenValidPets.size() == 1 && OverriddenValidPets[0].ValidPets.size() == 1;
}

Ref<BattlePetConfig> PetBannerConfig::FirstPetOverride() const {
  if (OverriddenValidPets.empty() || OverriddenValidPets[0].ValidPets.empty()) return {};
  return OverriddenValidPets[0].ValidPets[0].Pet;
}

std::string PetBannerConfig::WithPetName(const LocalizedText& text) const {
  return IsSinglePetBanner() ? text.Text({{"petName", FirstPetOverride()->Name()}}) : text.Text();
}

void PetBannerConfig::FindMistakes(const FunctionRef<const std::string&>& tell) const {
  for (const auto& group : OverriddenValidPets)
    for (const auto& candidate : group.ValidPets) {
      if (!candidate.Pet)
        tell("a pet is missing");
      else if (candidate.Pet->Rarity() != group.ValidRarity)
        tell(candidate.Pet->AssetName() + " has another rarity than those beside it");
      if (!candidate.StartingDate.empty()) CheckDate(candidate.StartingDate, tell);
    }
}

int PetRotatingBannersConfig::EndedRotations(DateTime now) const {
  auto firstEnd = DateTime::Parse(FirstBannerEndDate);
  return now < firstEnd ? -1 : (now - firstEnd).Days() / BannerDurationInDays;
}

Ref<PetBannerConfig> PetRotatingBannersConfig::GetCurrentBanner(DateTime now) const {
  int ended = EndedRotations(now);
  return ended < 0 ? FirstBanner : BannersRotation.at(static_cast<size_t>(ended) % BannersRotation.size());
}

Duration PetRotatingBannersConfig::GetRemainingTime(DateTime now) const {
  int days = BannerDurationInDays * (EndedRotations(now) + 1);
  return DateTime::Parse(FirstBannerEndDate).AddDays(days) - now;
}

void PetGachaConfig::FindMistakes(const FunctionRef<const std::string&>& tell) const {
  int sum = 0;
  std::set<std::string> ids;
  for (const auto& tier : Tiers) {
    sum += tier.TierOdds;
    if (tier.TierOdds < 0) tell("a rarity of pets has negative odds");
    if (tier.Id.empty() || !ids.insert(tier.Id).second) tell("rarities of pets share the counter " + tier.Id);
  }
  if (sum != 100) tell(fmt::format("the odds of pets add up to {}, not to 100", sum));  // told as percentages
  if (!PermanentBanner || !RotatingBanners.FirstBanner || RotatingBanners.BannersRotation.empty())
    tell("there isn't always a banner for pets");
  if (RotatingBanners.BannerDurationInDays < 1) tell("banners for pets have no sound duration");
  CheckDate(RotatingBanners.FirstBannerEndDate, tell);
}

}  // namespace game
