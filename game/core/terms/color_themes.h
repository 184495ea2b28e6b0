#pragma once

#include <map>
#include <memory>
#include <optional>
#include <string>
#include <tuple>
#include <vector>

#include "engine/assets.h"
#include "engine/drawing/material.h"
#include "engine/drawing/renderer.h"
#include "engine/ordered_map.h"
#include "engine/vec.h"
#include "game/core/terms/rarity.h"
#include "game/core/terms/school.h"

namespace game {

// What a text is for decides its colour.
enum class TextColorsType {
  PrimaryWhite = 0,
  SecondaryBeige = 1,
  NeutralGrey = 2,
  AccentGold = 3,
  DarkGrey = 4,
  CorruptionRed = 5,
  GearSetGreen = 6,
  GrayedOut = 7,
  UnavailableRed = 8,
  Blue = 9,
  LightPaper = 10,
  DarkPaper = 11
};

struct SchoolColorTheme {
  AUTHORED(engine::None, PrimaryTransparent, PrimaryLight, PrimaryMedium, PrimaryDark, PrimaryVeryDark,
           SecondaryLight, SecondaryMedium, SecondaryDark, PrimaryAccent, SecondaryAccent)
  engine::Color PrimaryTransparent, PrimaryLight, PrimaryMedium, PrimaryDark, PrimaryVeryDark;
  engine::Color SecondaryLight, SecondaryMedium, SecondaryDark, PrimaryAccent, SecondaryAccent;
};

struct ColorByRarity {
  AUTHORED(engine::None, Rarity, Color)
  RarityBaseEnum Rarity = RarityBaseEnum::Common;
  engine::Color Color;
};

struct ColorByTextType {
  AUTHORED(engine::None, TextColorType, Color)
  TextColorsType TextColorType = TextColorsType::PrimaryWhite;
  engine::Color Color;
};

// The asset "ColorThemes": which colour tells what, all over the game.
class ColorThemes : public engine::Asset {
 public:
  ColorThemes() {
    _bossWeapons.IsLit = true;
    _bossEffects.Glows = true;
  }
  AUTHORED(engine::Asset, HealingColor, PlayerBasicDamageColor, EnemyDamageColor, DangerColor, SchoolsColors,
           TextRarityColors, _textColorsByType)

  engine::Color HealingColor;
  engine::Color PlayerBasicDamageColor, EnemyDamageColor;  // of no school
  engine::Color DangerColor;  // of who is about to strike at the player, and where; of nothing else
  engine::OrderedMap<School, SchoolColorTheme> SchoolsColors;
  std::vector<ColorByRarity> TextRarityColors;

  const SchoolColorTheme& ThemeOf(School school) const;           // a school without one is an error
  engine::Color GetTextColor(TextColorsType type) const;          // of the first role when this one has none
  engine::Color GetTextRarityColor(RarityBaseEnum rarity) const;  // white when it has none

  // What was drawn in the colours of a theme takes on those of the school.
  void SetSingleSchool(engine::Renderer& renderer, School school, bool isLit, bool glows) const;
  void SetPlainMaterial(engine::Renderer& renderer, bool isLit, bool glows) const;
  // All that share the material change together.
  void SetBossMaterialSchoolColors(engine::Renderer& renderer, School first, School second,
                                   engine::Ref<engine::Material> material) const;
  engine::Ref<engine::Material> BossSchoolMaterialFighterWeapons() const { return &_bossWeapons; }
  engine::Ref<engine::Material> BossSchoolMaterialEffects() const { return &_bossEffects; }

 private:
  std::vector<ColorByTextType> _textColorsByType;
  mutable engine::Material _bossWeapons, _bossEffects;  // lit, and glowing

  // By school, or none, and how they are lit. Made when first needed.
  using Look = std::tuple<std::optional<School>, bool, bool>;
  mutable std::map<Look, std::unique_ptr<engine::Material>> _materials;
  engine::Material& MaterialOf(const Look& look) const;
  void SetColors(engine::Material& material, const std::string& prefix, School school) const;
};

}  // namespace game
