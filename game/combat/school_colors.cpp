#include "game/combat/school_colors.h"

#include "engine/drawing/renderer.h"
#include "engine/template.h"
#include "game/combat/color_themes.h"
#include "game/core/constants.h"

namespace game {

REGISTER_TYPE(SchoolColors);

void SchoolColors::OnCreated() {
  if (auto* renderer = Find<engine::Renderer>())
    Constants::ColorThemes().SetSingleSchool(*renderer, _school, _isLit, !_isLit);
}

void SchoolColors::FindMistakes(const engine::FunctionRef<const std::string&>& tell) const {
  if (!Find<engine::Renderer>()) tell("there is nothing beside it to colour");
}

}  // namespace game
