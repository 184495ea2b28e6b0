#include "game/core/terms/color_themes.h"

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

void ColorThemes::SetColors(engine::Material& material, const std::string& prefix, School school) const {
  const SchoolColorTheme& theme = ThemeOf(school);
  bool isSingle = prefix.empty();
  for (auto [name, color] : {std::pair{"Primary_Transparent", theme.PrimaryTransparent},
                             {"Primary_Light", theme.PrimaryLight},
                             {"Primary_Medium", theme.PrimaryMedium},
                             {"Primary_Dark", theme.PrimaryDark},
                             {"Primary_VeryDark", theme.PrimaryVeryDark},
                             {"Secondary_Light", theme.SecondaryLight},
                             {"Secondary_Medium", theme.SecondaryMedium},
                             {"Secondary_Dark", theme.SecondaryDark},
                             {isSingle ? "Accent_1" : "Primary_Accent", theme.PrimaryAccent},
                             {isSingle ? "Accent_2" : "Secondary_Accent", theme.SecondaryAccent}})
    material.Set(prefix + name, color);
}

engine::Material& ColorThemes::MaterialOf(const Look& look) const {
  auto& kept = _materials[look];
  if (!kept) {
    auto material = std::make_unique<engine::Material>();
    auto [school, isLit, glows] = look;
    material->IsLit = isLit;
    material->Glows = glows;
    if (school) SetColors(*material, "", *school);  // fails for one without colours, each time
    kept = std::move(material);
  }
  return *kept;
}

void ColorThemes::SetSingleSchool(engine::Renderer& renderer, School school, bool isLit, bool glows) const {
  renderer.SetMaterial(&MaterialOf({school, isLit, glows}));
}

void ColorThemes::SetPlainMaterial(engine::Renderer& renderer, bool isLit, bool glows) const {
  renderer.SetMaterial(&MaterialOf({{}, isLit, glows}));
}

void ColorThemes::SetBossMaterialSchoolColors(engine::Renderer& renderer, School first, School second,
                                              engine::Ref<engine::Material> material) const {
  renderer.SetMaterial(material);
  SetColors(*material, "School1_", first);
  SetColors(*material, "School2_", second);
}

}  // namespace game
