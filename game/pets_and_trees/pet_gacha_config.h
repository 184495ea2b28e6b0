#pragma once

#include <string>
#include <vector>

#include "engine/assets.h"
#include "engine/date_time.h"
#include "engine/text/localized_text.h"
#include "game/core/engine_types.h"
#include "game/core/terms/rarity.h"

namespace game {

class BattlePetConfig;

// A rarity that a whistle can bring. All banners share them; where two are equal, the first one counts.
struct PetGachaTierConfig {
  AUTHORED(engine::None, Id, PityTimer, PityPriority, TierOdds, ValidRarity)
  std::string Id;        // its counter in the save
  int PityTimer = 0;     // after so many pulls without it the next brings at least this; 0: never
  int PityPriority = 0;  // the highest of those that are due wins
  int TierOdds = 0;      // in percent
  RarityBaseEnum ValidRarity{};
};

struct PetBannerOverriddenValidPetConfig {
  AUTHORED(engine::None, Pet, StartingDate)
  Ref<BattlePetConfig> Pet;
  std::string StartingDate;  // on the player's clock; empty: it has always been there

  bool IsThere() const;
};

// Instead of all pets of this rarity.
struct PetBannerOverriddenValidPetsConfig {
  AUTHORED(engine::None, ValidRarity, ValidPets)
  RarityBaseEnum ValidRarity{};
  std::vector<PetBannerOverriddenValidPetConfig> ValidPets;
};

class PetBannerConfig : public engine::Asset {
 public:
  AUTHORED(engine::Asset, _name, _description, _subname, ForcedFirstGachaLoot, OverriddenValidPets,
           BannerComponent)

  // Both may call the pet of a banner for a single one {petName}.
  std::string Name() const { return WithPetName(_name); }
  std::string Description() const { return WithPetName(_description); }
  std::string Subname() const { return _subname.Text(); }

  bool IsSinglePetBanner() const;
  Ref<BattlePetConfig> FirstPetOverride() const;  // there may be none

  Ref<BattlePetConfig> ForcedFirstGachaLoot;  // comes when a cutscene whistles; may be empty
  std::vector<PetBannerOverriddenValidPetsConfig> OverriddenValidPets;
  engine::AssetRef<engine::SceneObject> BannerComponent;  // its page on the screen

  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override;

 private:
  engine::LocalizedText _name, _description, _subname;

  std::string WithPetName(const engine::LocalizedText& text) const;
};

// One banner after the other, for ever, on the player's clock.
struct PetRotatingBannersConfig {
  AUTHORED(engine::None, FirstBanner, FirstBannerEndDate, BannersRotation, BannerDurationInDays)
  Ref<PetBannerConfig> FirstBanner;
  std::string FirstBannerEndDate;
  std::vector<Ref<PetBannerConfig>> BannersRotation;  // from then on
  int BannerDurationInDays = 7;

  Ref<PetBannerConfig> GetCurrentBanner(engine::DateTime now) const;
  engine::Duration GetRemainingTime(engine::DateTime now) const;

 private:
  int EndedRotations(engine::DateTime now) const;  // negative while the first banner is there
};

struct PetGachaConfig {
  AUTHORED(engine::None, PermanentBanner, RotatingBanners, Tiers)
  Ref<PetBannerConfig> PermanentBanner;
  PetRotatingBannersConfig RotatingBanners;
  std::vector<PetGachaTierConfig> Tiers;

  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const;
};

}  // namespace game
