#include "game/core/texts/localization_manager.h"

#include <algorithm>

#include "engine/errors.h"
#include "engine/settings_store.h"
#include "engine/template.h"
#include "engine/text/languages.h"
#include "game/core/collections.h"
#include "game/core/constants.h"
#include "game/core/managers.h"
#include "game/core/tables/complete_data_table.h"
#include "game/core/terms/color_themes.h"
#include "game/core/terms/game_mode.h"
#include "game/core/terms/skill_types.h"
#include "game/core/texts/string_extensions.h"

namespace game {

using namespace engine;

REGISTER_TYPE(LocalizedFontsConfig);

namespace {

constexpr auto LocaleSelected = "locale-selected", FirstTimeLocaleSelected = "first-time-locale-selected";

template <class Value>
std::string Named(std::string_view table, Value value, std::string_view error = "") {
  std::string text = LocalizedText(table, std::string(NameOf(value))).Text();
  return text.empty() ? std::string(error) : text;
}

}  // namespace

std::string TextOf(BasicCallToActions callToAction) { return Named("BasicCallToActions", callToAction); }

bool LocalizedFontsConfig::ShowMachineTranslatedSorryPopupForLocale(const std::string& locale) const {
  return Contains(machineTranslatedLocales, locale);
}

const std::vector<AssetRef<Font>>& MasterFontConfig::FallbackFontsFor(const std::string& locale) const {
  auto own = std::ranges::find(specialLocaleConfigs, locale, &SpecificLocaleFontConfig::localeId);
  return own == specialLocaleConfigs.end() ? defaultFallbackFonts : own->fallbackFonts;
}

// A font that is forgotten here shows question marks in some language.
void LocalizedFontsConfig::FindMistakes(const FunctionRef<const std::string&>& tell) const {
  std::vector<std::string> known;
  auto note = [&](const auto& fonts) {
    for (const auto& font : fonts) known.push_back(font.Key());
  };
  for (const auto& config : masterFonts) {
    known.push_back(config.masterFont.Key());
    note(config.defaultFallbackFonts);
    for (const auto& special : config.specialLocaleConfigs) note(special.fallbackFonts);
  }
  for (const auto& font : AllAuthored<Font>())
    if (!Contains(known, font->AssetName())) tell("lacks " + font->AssetName());
}

void LocalizationManager::OnCreated() { Managers::Localization = this; }

std::string LocalizationManager::GetRarityLocalizedName(RarityBaseEnum rarity) const {
  return Named("Rarity", rarity, "ERROR RARITY NOT FOUND");
}
std::string LocalizationManager::GetSchoolLocalizedName(School school) const {
  return Named("School", school, "ERROR SCHOOL NOT FOUND");
}
std::string LocalizationManager::GetDamageTypeDescriptionLocalizedName(DescriptionTextFormat format) const {
  return Named("DamageType", format, "ERROR DAMAGE TYPE NOT FOUND");
}
std::string LocalizationManager::GetTimeIndicatorLocalizedName(TimeIndicatorType type) const {
  return Named("TimeIndicator", type, "ERROR TIME INDICATOR NOT FOUND");
}
std::string LocalizationManager::GetHitTypeLocalizedName(SkillHitType type) const {
  return Named("HitType", type, "ERROR HIT TYPE NOT FOUND");
}
std::string LocalizationManager::GetGameModeLocalizedName(GameMode mode) const {
  return Named("GameMode", mode, "ERROR GAME MODE NOT FOUND");
}
std::string LocalizationManager::GetAffixTypeLocalizedName(AffixType type) const {
  return Named("AffixType", type);
}
std::string LocalizationManager::GetLootChoiceTypeLocalizedName(const IDescribableItem* item) const {
  return Named("LootChoice", item ? item->LootChoice() : LootChoiceKind::RunBonus);
}

std::string LocalizationManager::ReplaceRarityWithLocalizedRarity(std::string text,
                                                                  RarityBaseEnum rarity) const {
  return WithKeyword(std::move(text), "rarity", GetRarityLocalizedName(rarity));
}

std::string LocalizationManager::LocalizeRarityWithColor(RarityBaseEnum rarity) const {
  return Colored(GetRarityLocalizedName(rarity), Constants::ColorThemes().GetTextRarityColor(rarity));
}

std::string LocalizationManager::ListToEnumeration(const std::vector<std::string>& texts) const {
  if (texts.size() < 2) return texts.empty() ? "" : texts.front();
  if (texts.size() == 2) return texts[0] + " " + TextOf(BasicCallToActions::And) + " " + texts[1];
  std::string others = texts.front();
  for (size_t i = 1; i + 1 < texts.size(); ++i) others += ", " + texts[i];
  return LocalizedText("BasicCallToActions", "LastOfSeveral").Format(others, texts.back());
}

std::string LocalizationManager::ListToEnumeration(const std::vector<School>& schools) const {
  std::vector<std::string> names;
  for (School school : schools) names.push_back(GetSchoolLocalizedName(school));
  return ListToEnumeration(names);
}

std::string LocalizationManager::ListToEnumeration(const std::vector<RarityBaseEnum>& rarities,
                                                   bool withColor) const {
  std::vector<std::string> names;
  for (auto rarity : rarities)
    names.push_back(withColor ? LocalizeRarityWithColor(rarity) : GetRarityLocalizedName(rarity));
  return ListToEnumeration(names);
}

void LocalizationManager::UpdateLocalization() {
  std::string stored = SettingsStore::Current().GetText(LocaleSelected);
  if (stored.empty()) return;
  LanguageTable::Current().Select(stored);
  SelectLocale(stored);
  _showMachineTranslatedSorryPopup =
      !SettingsStore::Current().Has(FirstTimeLocaleSelected) && localizedFontsConfig &&
      localizedFontsConfig->ShowMachineTranslatedSorryPopupForLocale(LanguageTable::Current().Selected());
}

void LocalizationManager::SelectLocale(int index) {
  const auto& languages = LanguageTable::Current().Languages;
  if (index < 0 || index >= static_cast<int>(languages.size())) throw ArgumentOutOfRange("index", index);
  std::string code = languages[index].Code;
  LanguageTable::Current().Select(code);
  SelectLocale(code);
}

void LocalizationManager::SelectLocale(std::string code) {
  const auto& languages = LanguageTable::Current();
  if (!languages.Find(code) && !languages.Languages.empty()) code = languages.Languages.front().Code;
  SettingsStore::Current().Set(LocaleSelected, code);
  if (!localizedFontsConfig) return;

  for (auto& font : _currentLocalizedFonts) font.Release();
  _currentLocalizedFonts.clear();
  for (const auto& config : localizedFontsConfig->masterFonts) {
    Ref<Font> font = config.masterFont.Load();
    for (const auto& fallback : config.FallbackFontsFor(code)) {
      font = font->Fallback = fallback.Load();
      _currentLocalizedFonts.push_back(fallback);
    }
    font->Fallback = {};
  }
}

}  // namespace game
