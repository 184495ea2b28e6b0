#include "engine/enum_names.h"
#include "engine/errors.h"
#include "engine/settings_store.h"
#include "engine/template.h"
#include "engine/text/languages.h"
#include "game/combat/effects/applier_context.h"
#include "game/combat/statuses/status_core.h"
#include "game/combat/texts/description_tokens.h"
#include "game/combat/texts/description_utils.h"
#include "game/core/constants.h"
#include "game/core/terms/skill_types.h"
#include "game/core/texts/localization_manager.h"
#include "game/core/texts/string_extensions.h"
#include "game/core/time/time_utils.h"
#include "game/ui/framework/global_ui_manager.h"
#include "tests/game/combat/test_context.h"
#include "tests/game/core/game_fixture.h"

namespace {

using namespace engine;
using namespace game;

struct Popups : GlobalUiManager {
  std::vector<std::string> opened;
  void OpenSimplePopup(const std::string& message, Action) override { opened.push_back(message); }
};

class FireEffect : public Component {
 public:
  AUTHORED(Component, _damage, Chance, Speed, Word)
  int _damage = 12;
  float Chance = 0.125f, Speed = 1.2f;
  std::string Word = "hot";
};
REGISTER_TYPE(FireEffect);

class LocalizationTest : public GameTest {
 protected:
  LocalizationTest() {
    Managers::GlobalUi = &popups;
    assets.AddFolder("content");
    StartAnew();
  }

  void StartAnew() {
    std::string key = "Boot" + std::to_string(++_starts);
    assets.AddJson(key, R"({")" + key + R"(": {"components": [{
      "type": "LocalizationManager", "localizedFontsConfig": "LocalizedFonts",
      "machineTranslatedSorryText": "Settings/MachineTranslated"}]}})");
    localization = world.Instantiate(*assets.Load<SceneObject>(key)).Find<LocalizationManager>();
    LanguageTable::Current().Select("en");
    localization->UpdateLocalization();
  }
  static std::filesystem::path NewFile() {
    auto file = std::filesystem::temp_directory_path() / "localization-test.json";
    std::filesystem::remove(file);
    return file;
  }
  // What a field generator shows, without its colour.
  std::string Shown(const std::string& fields, int level = 0) {
    std::string key = "Effect" + std::to_string(++_starts);
    assets.AddJson(key, R"({")" + key + R"(": {"components": [{"type": "FireEffect"},
      {"type": "FieldDescriptionTokenGenerator", "tokenName": "value", )" +
                            fields + "}]}}");
    TestContext context(level);
    return assets.Load<SceneObject>(key)->Find<IDescriptionToken>()->GetValue(&context);
  }

  Popups popups;
  SettingsStore store{NewFile()};
  Ref<LocalizationManager> localization;

 private:
  int _starts = 0;
};

TEST_F(LocalizationTest, TheChosenLanguageLastsWithItsFontsAndIsExcusedOnce) {
  auto font = assets.Load<Font>("TextFont"), small = assets.Load<Font>("SmallFont");
  auto fonts = assets.Load<LocalizedFontsConfig>("LocalizedFonts");
  fonts->machineTranslatedLocales = {"ru"};
  for (auto& config : fonts->masterFonts)
    config.specialLocaleConfigs = {{"ru", std::exchange(config.defaultFallbackFonts, {})}};
  font->Fallback = small->Fallback = {};
  localization->SelectLocale(1);
  EXPECT_EQ(localization->GetRarityLocalizedName(RarityBaseEnum::Epic), "Эпическое");
  EXPECT_EQ(store.GetText("locale-selected"), "ru");

  font->Fallback = small->Fallback = {};
  StartAnew();
  EXPECT_EQ(localization->GetRarityLocalizedName(RarityBaseEnum::Epic), "Эпическое");
  EXPECT_EQ(font->Fallback, assets.Load<Font>("CyrillicFont"));
  EXPECT_EQ(small->Fallback, assets.Load<Font>("SmallCyrillicFont"));
  for (int i = 0; i < 2; ++i) localization->ShowMachineTranslatedSorryPopupIfNecessary();
  StartAnew();
  localization->ShowMachineTranslatedSorryPopupIfNecessary();
  EXPECT_EQ(popups.opened.size(), 1u);

  store.Set("locale-selected", "tlh");  // the game doesn't speak it any more
  StartAnew();
  EXPECT_EQ(LanguageTable::Current().Selected(), "en");
  EXPECT_FALSE(font->Fallback || small->Fallback);
}

TEST_F(LocalizationTest, JoinsLists) {
  using Texts = std::vector<std::string>;
  for (const auto& [texts, joined] : {std::pair(Texts{}, ""),
                                      {{"a"}, "a"},
                                      {{"a", "b"}, "a and b"},
                                      {{"a", "b", "c"}, "a, b, and c"},
                                      {{"a", "b", "c", "d"}, "a, b, c, and d"}})
    EXPECT_EQ(localization->ListToEnumeration(texts), joined);
  EXPECT_EQ(localization->ListToEnumeration(std::vector{School::Ice, School::Mist}), "Ice and Mist");
  LanguageTable::Current().Select("ru");
  EXPECT_EQ(localization->ListToEnumeration(Texts{"a", "b", "c"}), "a, b и c");
  LanguageTable::Current().Select("en");
  EXPECT_EQ(localization->GetRarityLocalizedName(RarityBaseEnum::None), "ERROR RARITY NOT FOUND");
}

TEST_F(LocalizationTest, EveryValueThatIsNamedHasAText) {
  auto expect = [this]<class Enum>(Enum, const std::string& table) {
    auto texts = assets.Load<TextTable>(TextTable::KeyOf(table));
    for (auto name : enum_names::Table<Enum>())
      if (!name.empty()) EXPECT_TRUE(texts->Has(name)) << table << "/" << name;
  };
  expect(BasicCallToActions(), "BasicCallToActions");
  expect(AttributeTypeBaseEnum(), "Fighter");
  expect(School(), "School");
  expect(TimeIndicatorType(), "TimeIndicator");
  expect(SkillHitType(), "HitType");
  expect(GameMode(), "GameMode");
  expect(AffixType(), "AffixType");
  expect(LootChoiceKind(), "LootChoice");
}

TEST_F(LocalizationTest, EverySchoolAndAttributeHasItsIcons) {
  using namespace Constants;
  for (int i = 0; i < 32; ++i) {
    if (auto school = static_cast<School>(i); !NameOf(school).empty())
      for (auto icon : {UiSchoolIconColor, UiSchoolIconWhite, InGameSchoolIcon, UiSphereSchoolIcon})
        EXPECT_TRUE(icon(school)) << NameOf(school);
    if (auto attribute = static_cast<AttributeTypeBaseEnum>(i); !NameOf(attribute).empty())
      for (auto icon : {UiAttributeIconColor, UiAttributeIconWhite})
        EXPECT_TRUE(icon(attribute)) << NameOf(attribute);
  }
}

TEST_F(LocalizationTest, ShowsShortTimes) {
  auto time = [](int days, int hours, int minutes, double seconds) {
    return TimeUtils::ToStringWithShortIndicators(Duration::OfDays(days) + Duration::OfHours(hours) +
                                                  Duration::OfMinutes(minutes) +
                                                  Duration::OfSeconds(seconds));
  };
  EXPECT_EQ(time(1, 2, 3, 4), "1d 2h 3m");
  EXPECT_EQ(time(3, 0, 5, 0), "3d 5m");
  EXPECT_EQ(time(0, 0, 45, 10), "45m 10s");
  EXPECT_EQ(time(0, 0, 45, 0), "45m 0s");
  EXPECT_EQ(time(0, 2, 0, 0), "2h");
  EXPECT_EQ(time(0, 0, 0, 0.4), "0s");
  EXPECT_EQ(time(-1, 0, 0, 0), "0s");
  EXPECT_EQ(LowerCased("3D ЖПРЯЁ ß"), "3d жпряё ß");
}

TEST_F(LocalizationTest, AFieldTokenTellsWhatTheGameUses) {
  struct {
    const char *fields, *shown;
  } cases[] = {
      {R"("field": "FireEffect._damage", "Format": "None")", "12"},
      {R"("field": "FireEffect.Word", "Format": "None", "operationType": "Add", "operationValue": 1)", "hot"},
      {R"("field": "FireEffect.Chance", "Format": "None", "operationType": "Multiply", "operationValue": 100,
           "roundsValueToInt": false, "addPercentageSign": true)",
       "12.5%"},
      {R"("field": "FireEffect.Chance", "Format": "None", "operationType": "Multiply", "operationValue": 100)",
       "12"},
      {R"("field": "FireEffect.Speed", "Format": "None", "operationType": "MultiplicativeStatModifier")",
       "20"},
      {R"("field": "FireEffect._damage", "interval": "FireEffect.Speed", "Format": "None")", "10"},
      {R"("field": "FireEffect._damage", "Format": "PhysicalDamage")",
       "<color=#FFCF5CFF><sprite index=4>12 physical damage</color>"},
      {R"("field": "FireEffect._damage", "Format": "SchoolDamage", "school": "Ice")",
       "<color=#E3FBFFFF>Ice damage</color>"},
  };
  for (auto& [fields, shown] : cases) EXPECT_EQ(Shown(fields), shown) << fields;
  EXPECT_THROW(Shown(R"("field": "FireEffect.Lost")"), std::exception);

  // A number that no effect holds.
  assets.AddJson("plain", R"({"Plain": {"components": [
    {"type": "DescriptionTokenField", "scalingInt": {"_value": 3}},
    {"type": "FieldDescriptionTokenGenerator", "field": "DescriptionTokenField.scalingInt", "Format": "None"}]}})");
  EXPECT_EQ(assets.Load<SceneObject>("Plain")->Get<IDescriptionToken>().GetValue(nullptr), "3");
  EXPECT_THROW(Shown(R"("field": "FireEffect._damage", "Format": "AdditionalDamage")"), std::exception);
}

TEST_F(LocalizationTest, FillsInADescription) {
  using namespace DescriptionUtils;
  auto token = SimpleDescriptionToken;
  EXPECT_EQ(
      InsertTokens("Deals {damage} and {_critDamage} to <b>all</b> {unknown}.",
                   {token("damage", "{amount} <y>fire</y>"), token("amount", "12")}),
      "Deals 12 <color=#FFCF5CFF>fire</color> and <color=#FFB3B3FF><sprite index=11>critical hit</color> to "
      "<color=#7FC4FFFF>all</color> {unknown}.");

  assets.AddJson("statuses.json", R"({
    "Burning": {"components": [{"type": "StatusCore", "_name": "School/Combustion", "_school": "Combustion",
                                "_descriptionSpriteIndex": 7}]},
    "Plain": {"components": [{"type": "StatusCore", "_name": "School/Mist", "_descriptionSpriteIndex": 8}]}})");
  auto burning = assets.Load<StatusCore>("Burning"), plain = assets.Load<StatusCore>("Plain");
  EXPECT_EQ(InsertStatuses("{status_0} {status_1} {status_2}", {burning, plain}, true),
            "<color=#FFD66B><sprite index=7>Combustion</color> <sprite index=8>Mist {status_2}");
  EXPECT_EQ(InsertStatuses("{status_0}", {burning}, false), "<sprite index=7>");
  EXPECT_EQ(InsertStatusDuration("for {duration}", 2.125f, true),
            "for <color=#FFFBEA><sprite index=16>2.12 seconds</color>");
  EXPECT_EQ(InsertAttributeNamesTokens("{_attributeIceDamage}"), "Ice damage");

  std::vector<DescriptionToken> set{{"setEffectValue", [](const auto* context) {
                                       return std::to_string(10 * (context->ScalingLevel() + 1));
                                     }}};
  const std::string green = "<color=#8FE08AFF>", grey = "<color=#9184A3FF>";
  for (int pieces : {1, 2, 3, 4})
    EXPECT_EQ(InsertGearSetEffects("{2piecesEffectValue}{4piecesEffectValue}", set, *burning, pieces),
              (pieces == 2 || pieces == 3 ? green : grey) + "10</color>" + (pieces == 4 ? green : grey) +
                  "20</color>");
  EXPECT_THROW(InsertGearSetEffects("", {}, *burning, 2), std::exception);

  EXPECT_EQ(FormatDialog("Who? Who ? {character_Hesper} !"), "Who? Who\u00A0? NameNotFound\u00A0!");
  EXPECT_EQ(InsertEmojis("{cyclone}{cyclone}"), "\U0001F300\U0001F300");
}

TEST(Constants, SchoolsStandInARing) {
  using enum School;
  auto ring = [](School school) {
    std::vector<School> found;
    for (int id = 0; id <= 8; ++id) found.push_back(Constants::GetLinkedSchool(school, id));
    return found;
  };
  EXPECT_EQ(ring(Cosmos),
            (std::vector{Cosmos, Ice, Reinforcement, Combustion, Sharpness, Mist, Light, Water, Cosmos}));
  EXPECT_EQ(ring(Mist),
            (std::vector{Mist, Water, Combustion, Light, Ice, Sharpness, Cosmos, Reinforcement, Mist}));
  EXPECT_EQ(Constants::GetLinkedSchools(Reinforcement), (std::vector{Sharpness, Cosmos}));
  EXPECT_THROW(Constants::GetLinkedSchool(Corrupted, 1), ArgumentOutOfRange);
  EXPECT_THROW(Constants::GetLinkedSchool(Ice, -1), ArgumentOutOfRange);
  EXPECT_EQ(Constants::UpgradeCost(-3), 1);
  EXPECT_EQ(Constants::UpgradeCost(99), 500);
}

TEST(StringExtensions, WritesRomanNumerals) {
  for (auto [number, text, code] : {std::tuple(0, "0", "0"),
                                    {2, "II", "2"},
                                    {8, "VIII", "V3"},
                                    {9, "IX", "IX"},
                                    {14, "XIV", "X4"},
                                    {39, "XXXIX", "XXXIX"}}) {
    EXPECT_EQ(ToRomanNumerals(number), text);
    EXPECT_EQ(ToRomanNumeralsCode(number), code);
  }
  EXPECT_EQ(ToRomanNumerals(40), ToRomanNumerals(-1));
}

}  // namespace
