#include "game/combat/school_colors.h"

#include "engine/drawing/renderer.h"
#include "engine/template.h"
#include "game/core/constants.h"
#include "game/core/terms/color_themes.h"

namespace game {

REGISTER_TYPE(SchoolColors);

void SchoolColors::OnCreated() {
  auto* renderer = Find<engine::Renderer>();
  if (!renderer) return;
  const auto& themes = Constants::ColorThemes();
  if (_secondSchool == School::None)
    themes.SetSingleSchool(*renderer, _school, _isLit, !_isLit);
  else
    themes.SetBossMaterialSchoolColors(
        *renderer, _school, _secondSchool,
        _isLit ? themes.BossSchoolMaterialFighterWeapons() : themes.BossSchoolMaterialEffects());
}

void SchoolColors::FindMistakes(const engine::FunctionRef<const std::string&>& tell) const {
  if (!Find<engine::Renderer>()) tell("there is nothing beside it to colour");
}

}  // namespace game
