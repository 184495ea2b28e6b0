#include "game/combat/color_themes.h"

#include <algorithm>

#include "engine/errors.h"
#include "engine/template.h"

namespace game {

REGISTER_TYPE(ColorThemes);

const SchoolColorTheme& ColorThemes::ThemeOf(School school) const {
  const auto* theme = SchoolsColors.Find(school);
  if (!theme) throw engine::ArgumentOutOfRange("school", school, "has no colors");
  return *theme;
}

engine::Color ColorThemes::GetTextColor(TextColorsType type) const {
  if (_textColorsByType.empty()) throw engine::OperationInvalid("no text has a color");
  auto found = std::ranges::find(_textColorsByType, type, &ColorByTextType::TextColorType);
  return found == _textColorsByType.end() ? _textColorsByType.front().Color : found->Color;
}

engine::Color ColorThemes::GetTextRarityColor(RarityBaseEnum rarity) const {
  auto found = std::ranges::find(TextRarityColors, rarity, &ColorByRarity::Rarity);
  return found == TextRarityColors.end() ? engine::Color{1, 1, 1, 1} : found->Color;
}

}  // namespace game
