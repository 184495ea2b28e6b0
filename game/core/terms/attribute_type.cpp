#include "game/core/terms/attribute_type.h"

#include <limits>

#include "engine/enum_names.h"
#include "engine/text/localized_text.h"

namespace game {

std::string LocalizedNameOf(AttributeTypeBaseEnum attribute) {
  return engine::LocalizedText("Fighter", std::string(engine::NameOf(attribute))).Text();
}

namespace {
using enum AttributeModificationStyle;
constexpr float NoLimit = std::numeric_limits<float>::max();
constexpr float Unbounded = 1e10f;  // a gauge that can be filled without end

#define INDEX(Name, ...) Name,
enum class Index { GAME_ATTRIBUTES(INDEX) };
}  // namespace

#define DEFINE(Name, Number, Style, Min, Max, Default, WhatElse) \
  constexpr AttributeType AttributeType::Name{                   \
      static_cast<int>(Index::Name), AttributeTypeBaseEnum::Name, Style, Min, Max, Default, Kind::WhatElse};
GAME_ATTRIBUTES(DEFINE)

#define POINTER(Name, ...) &Name,
constexpr std::array<const AttributeType*, AttributeType::Count> AttributeType::All{GAME_ATTRIBUTES(POINTER)};

const AttributeType* AttributeType::GetSchoolDamageBonusAttributeFromSchool(School school) {
  switch (school) {
    case School::Cosmos:
      return &CosmosDamage;
    case School::Combustion:
      return &CombustionDamage;
    case School::Light:
      return &LightDamage;
    case School::Sharpness:
      return &SharpnessDamage;
    case School::Reinforcement:
      return &ReinforcementDamage;
    case School::Mist:
      return &MistDamage;
    case School::Water:
      return &WaterDamage;
    case School::Ice:
      return &IceDamage;
    default:
      return nullptr;
  }
}

}  // namespace game
