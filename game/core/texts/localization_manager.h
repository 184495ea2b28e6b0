#pragma once

#include <string>
#include <vector>

#include "engine/component.h"
#include "engine/drawing/font.h"
#include "engine/text/localized_text.h"
#include "game/core/texts/describable.h"

namespace game {

class UmcToObjectiveDescriptionConfig;
enum class AffixType;
enum class GameMode;
enum class School;
enum class SkillHitType;

// What a number or word in a description is, which decides how it looks.
enum class DescriptionTextFormat {
  White = 0,
  PhysicalDamage = 1,
  ElementalDamage = 2,
  AdditionalDamage = 3,
  AdditionalDamageSecondaryToken = 4,
  Gold = 5,
  None = 6,
  DurationScalable = 7,
  SchoolDamage = 8
};

enum class TimeIndicatorType {
  DaysLong = 0,
  DaysShort = 1,
  HoursLong = 10,
  HoursShort = 11,
  MinutesLong = 20,
  MinutesShort = 21,
  SecondsLong = 30,
  SecondsShort = 31
};

// The words of buttons and labels that many screens share.
enum class BasicCallToActions {
  Equip,
  Replace,
  Unequip,
  AlreadyEquipped,
  Purchase,
  AlreadyPurchased,
  Unavailable,
  And,
  RewardsX2,
  Continue,
  Free,
  Open,
  Purify,
  Yes,
  No,
  Abandon,
  Seconds,
  CriticalHit,
  Claim,
  Available,
  AvailableIn,
  Upgrade,
  Salvage,
  Reforge,
  AbbreviatedLvl,
  AbbreviatedMax,
  All,
  LevelUp,
  StarUp,
  UpgradeMax,
  Start,
  LearnMore,
  AlreadyOwned,
  SoldOut,
  DaysLeft,
  FPS,
  Select,
  Soon,
  Room,
  Corruption,
  Unlocked,
  Unlock,
  Level,
  Convert,
  Reveal,
  Refund,
  Vibration,
  On,
  Off,
  RewardsBoost,
  GamesServicesDisabled,
  PurchasesRestored,
  NoPurchasesToRestore,
  RemainingTime,
  Reroll,
  Summon,
  Save,
  PurchaseMoreCrystals
};
std::string TextOf(BasicCallToActions callToAction);

struct SpecificLocaleFontConfig {
  AUTHORED(engine::None, localeId, fallbackFonts)
  std::string localeId;
  std::vector<engine::AssetRef<engine::Font>> fallbackFonts;
};

// A font that texts are written in, and those of its size that help out where it has no letters.
struct MasterFontConfig {
  AUTHORED(engine::None, masterFont, defaultFallbackFonts, specialLocaleConfigs)
  engine::AssetRef<engine::Font> masterFont;
  std::vector<engine::AssetRef<engine::Font>> defaultFallbackFonts;
  std::vector<SpecificLocaleFontConfig> specialLocaleConfigs;

  const std::vector<engine::AssetRef<engine::Font>>& FallbackFontsFor(const std::string& locale) const;
};

class LocalizedFontsConfig : public engine::Asset {
 public:
  AUTHORED(engine::Asset, masterFonts, machineTranslatedLocales)
  std::vector<MasterFontConfig> masterFonts;
  std::vector<std::string> machineTranslatedLocales;

  bool ShowMachineTranslatedSorryPopupForLocale(const std::string& locale) const;
  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override;
};

// The player's language, and the names of things that every subsystem speaks of. Their texts stand in tables
// named after the enumerations.
class LocalizationManager : public engine::Component {
 public:
  AUTHORED(engine::Component, localizedFontsConfig, machineTranslatedSorryText, umcToObjectiveDescription)

  std::string GetRarityLocalizedName(RarityBaseEnum rarity) const;
  std::string GetSchoolLocalizedName(School school) const;
  std::string GetDamageTypeDescriptionLocalizedName(DescriptionTextFormat format) const;
  std::string GetTimeIndicatorLocalizedName(TimeIndicatorType type) const;
  std::string GetHitTypeLocalizedName(SkillHitType type) const;
  std::string GetGameModeLocalizedName(GameMode mode) const;
  std::string GetAffixTypeLocalizedName(AffixType type) const;
  std::string GetLootChoiceTypeLocalizedName(const IDescribableItem* item) const;  // null: a run bonus

  std::string ReplaceRarityWithLocalizedRarity(std::string text, RarityBaseEnum rarity) const;
  std::string LocalizeRarityWithColor(RarityBaseEnum rarity) const;

  // "a, b, and c"
  std::string ListToEnumeration(const std::vector<std::string>& texts) const;
  std::string ListToEnumeration(const std::vector<School>& schools) const;
  std::string ListToEnumeration(const std::vector<RarityBaseEnum>& rarities, bool withColor) const;

  // What to do for what is still locked.
  const engine::Ref<UmcToObjectiveDescriptionConfig>& UmcToObjectiveDescription() const {
    return umcToObjectiveDescription;
  }

  void UpdateLocalization();                          // once at the start: what the player chose before
  void SelectLocale(int index);                       // of the languages that the game speaks
  void SelectLocale(std::string code);                // its fonts only, and remembers it
  void ShowMachineTranslatedSorryPopupIfNecessary();  // once on each device

  void OnCreated() override;

 private:
  engine::Ref<LocalizedFontsConfig> localizedFontsConfig;
  engine::LocalizedText machineTranslatedSorryText;
  engine::Ref<UmcToObjectiveDescriptionConfig> umcToObjectiveDescription;
  std::vector<engine::AssetRef<engine::Font>> _currentLocalizedFonts;
  bool _showMachineTranslatedSorryPopup = false;
};

}  // namespace game
