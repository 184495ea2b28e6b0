#include "game/combat/texts/description_utils.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/errors.h"
#include "engine/number_text.h"
#include "engine/text/localized_text.h"
#include "game/combat/statuses/status_core.h"
#include "game/core/constants.h"
#include "game/core/managers.h"
#include "game/core/terms/color_themes.h"
#include "game/core/terms/cutscene_actor.h"
#include "game/core/texts/localization_manager.h"
#include "game/core/texts/string_extensions.h"

namespace game::DescriptionUtils {

using namespace engine;

namespace {

constexpr int MagicSprite = 3, PhysicalSprite = 4, DefenseSprite = 10, CritSprite = 11, DurationSprite = 16;

std::string SpriteTag(int index) { return "<sprite index=" + std::to_string(index) + ">"; }

// The value is made only for a text that asks for it.
template <class Value>
void Insert(std::string& text, const std::string& name, const Value& value) {
  if (text.find("{" + name + "}") != text.npos) text = WithKeyword(std::move(text), name, value());
}

Color RoleColor(TextColorsType role) { return Constants::ColorThemes().GetTextColor(role); }
Color SchoolColor(School school) { return Constants::ColorThemes().ThemeOf(school).PrimaryLight; }

void InsertIconTokens(std::string& text) {
  auto damage = [](DescriptionTextFormat format, int sprite) {
    std::string name = Managers::Localization->GetDamageTypeDescriptionLocalizedName(format);
    return UseTextColor(SpriteTag(sprite) + name, TextColorsType::AccentGold);
  };
  auto attribute = [](AttributeTypeBaseEnum attribute, School school, int sprite) {
    return Colored(SpriteTag(sprite) + LocalizedNameOf(attribute), SchoolColor(school));
  };
  Insert(text, "_physicalDamage",
         [&] { return damage(DescriptionTextFormat::PhysicalDamage, PhysicalSprite); });
  Insert(text, "_magicDamage", [&] { return damage(DescriptionTextFormat::ElementalDamage, MagicSprite); });
  Insert(text, "_attributeDefense",
         [&] { return attribute(AttributeTypeBaseEnum::Defense, School::Reinforcement, DefenseSprite); });
  Insert(text, "_attributeCritChance",
         [&] { return attribute(AttributeTypeBaseEnum::CritChance, School::Sharpness, CritSprite); });
  Insert(text, "_critDamage", [&] {
    return Colored(SpriteTag(CritSprite) + TextOf(BasicCallToActions::CriticalHit),
                   SchoolColor(School::Sharpness));
  });
}

}  // namespace

std::string InsertTokens(std::string text, const std::vector<DescriptionToken>& tokens,
                         const ICombatEffectsApplierContext* context) {
  InsertIconTokens(text);
  for (const auto& token : tokens) Insert(text, token.TokenName, [&] { return token.GetValue(context); });
  return FormatColors(std::move(text));
}

std::string InsertAttributeNamesTokens(std::string text) {
  using enum AttributeTypeBaseEnum;
  for (auto attribute : {IceDamage, CombustionDamage, CosmosDamage, LightDamage, ReinforcementDamage,
                         WaterDamage, MistDamage, SharpnessDamage})
    Insert(text, "_attribute" + std::string(engine::NameOf(attribute)),
           [=] { return LocalizedNameOf(attribute); });
  return text;
}

std::string InsertStatuses(std::string text, const std::vector<Ref<StatusCore>>& statuses,
                           bool withFullNames) {
  for (size_t i = 0; i < statuses.size(); ++i)
    Insert(text, "status_" + std::to_string(i), [&] {
      const StatusCore& status = *statuses[i];
      std::string shown = SpriteTag(status.DescriptionSpriteIndex());
      if (!withFullNames) return shown;
      shown += status.Name();
      auto schools = status.Schools();
      if (schools.empty() || schools.front() == School::None) return shown;
      return "<color=#" + RgbHex(SchoolColor(schools.front())) + ">" + shown + "</color>";
    });
  return text;
}

std::string InsertStatusDuration(std::string text, float seconds, bool isScalable) {
  Insert(text, "duration", [&] {
    std::string shown = ShortText(std::nearbyint(double{seconds} * 100) / 100, 2);
    return "<color=#" + RgbHex(RoleColor(TextColorsType::PrimaryWhite)) + ">" +
           (isScalable ? SpriteTag(DurationSprite) : "") + shown + " " + TextOf(BasicCallToActions::Seconds) +
           "</color>";
  });
  return text;
}

std::string InsertGearSetEffects(std::string text, const std::vector<DescriptionToken>& tokens,
                                 const StatusCore& setEffect, int equippedPieces) {
  auto token = std::ranges::find(tokens, "setEffectValue", &DescriptionToken::TokenName);
  if (token == tokens.end()) throw OperationInvalid("the effect of a set has no token setEffectValue");
  auto value = [&](int level, bool isGiven) {
    std::string shown = token->GetValue(setEffect.DescribedOnPlayer(level).get());
    return UseTextColor(shown, isGiven ? TextColorsType::GearSetGreen : TextColorsType::DarkGrey);
  };
  bool hasTwo = equippedPieces == 2 || equippedPieces == 3, hasFour = equippedPieces >= 4;
  Insert(text, "2piecesEffectValue", [&] { return value(0, hasTwo); });
  Insert(text, "4piecesEffectValue", [&] { return value(1, hasFour); });
  return text;
}

std::string InsertEmojis(std::string text) {
  constexpr std::pair<const char*, const char*> Emojis[] = {
      {"{wrapped_gift}", "\U0001F381"}, {"{ticket}", "\U0001F3AB"},
      {"{money_bag}", "\U0001F4B0"},    {"{slot_machine}", "\U0001F3B0"},
      {"{cyclone}", "\U0001F300"},      {"{derelict_house}", "\U0001F3DA\uFE0F"}};
  for (auto [token, emoji] : Emojis) ReplaceAll(text, token, emoji);
  return text;
}

std::string FormatColors(std::string text) {
  constexpr std::pair<char, TextColorsType> Tags[] = {
      {'y', TextColorsType::AccentGold}, {'r', TextColorsType::CorruptionRed}, {'b', TextColorsType::Blue}};
  for (auto [letter, role] : Tags) {
    std::string name = std::string(1, letter) + ">";
    if (text.find("<" + name) != text.npos)
      ReplaceAll(text, "<" + name, "<color=#" + RgbaHex(RoleColor(role)) + ">");
    ReplaceAll(text, "</" + name, "</color>");
  }
  return text;
}

std::string FormatDialog(std::string text) {
  text = FormatColors(std::move(text));
  for (std::string mark : {"?", "!", ":"}) ReplaceAll(text, " " + mark, "\u00A0" + mark);
  constexpr std::pair<const char*, CutsceneActor> People[] = {
      {"character_Hesper", CutsceneActor::GuildMaster},
      {"character_Odile", CutsceneActor::Runemancer},
      {"character_Garrick", CutsceneActor::Blacksmith},
      {"character_Wendel", CutsceneActor::Cartographer},
      {"character_Fenwick", CutsceneActor::PetMaster},
      {"character_Maruva", CutsceneActor::CharacterMaruva},
      {"character_Teral", CutsceneActor::CharacterTeral},
      {"character_Reaper", CutsceneActor::CharacterReaper}};
  for (auto [token, actor] : People) Insert(text, token, [=] { return NameOfActor(actor); });
  return text;
}

std::string UseRarityColor(const std::string& text, RarityBaseEnum rarity) {
  return Colored(text, Constants::ColorThemes().GetTextRarityColor(rarity));
}

std::string UseTextColor(const std::string& text, TextColorsType role) {
  return Colored(text, RoleColor(role));
}

}  // namespace game::DescriptionUtils
