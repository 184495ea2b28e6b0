#include "game/core/constants.h"

#include <algorithm>
#include <array>

#include "engine/enum_names.h"
#include "engine/errors.h"
#include "engine/log.h"
#include "game/core/terms/attribute_type.h"
#include "game/core/terms/color_themes.h"

namespace game::Constants {

namespace {
constexpr std::array UpgradeCosts{1, 3, 5, 10, 15, 20, 30, 40, 50, 75, 100, 150, 200, 300, 400, 500};

constexpr std::array LinkedSchoolOrder{School::Reinforcement, School::Cosmos,   School::Ice,
                                       School::Combustion,    School::Mist,     School::Water,
                                       School::Light,         School::Sharpness};

template <class Value>
Icon IconNamed(std::string_view kind, Value value) {
  std::string key = std::string(kind) + std::string(engine::NameOf(value));
  if (engine::Assets::Current().Has(key)) return engine::Assets::Current().Load<engine::Sprite>(key);
  engine::Log::Error("there is no icon", key);
  return {};
}
}  // namespace

int UpgradeCost(int index) {
  return UpgradeCosts[std::clamp<int>(index, 0, static_cast<int>(UpgradeCosts.size()) - 1)];
}

const game::ColorThemes& ColorThemes() {
  return *engine::Assets::Current().Load<game::ColorThemes>("ColorThemes");
}

Icon UiSchoolIconColor(School school) { return IconNamed("UiIcon", school); }
Icon UiSchoolIconWhite(School school) { return IconNamed("White_UiIcon", school); }
Icon InGameSchoolIcon(School school) { return IconNamed("InGameIcon", school); }
Icon UiSphereSchoolIcon(School school) { return IconNamed("IconSphere", school); }

Icon UiAttributeIconColor(AttributeTypeBaseEnum attribute) {
  School school = AttributeLinkedSchool(attribute);
  return school == School::None ? IconNamed("Color_", attribute) : UiSchoolIconColor(school);
}

Icon UiAttributeIconWhite(AttributeTypeBaseEnum attribute) {
  School school = AttributeLinkedSchool(attribute);
  return school == School::None ? IconNamed("White_", attribute) : UiSchoolIconWhite(school);
}

School AttributeLinkedSchool(AttributeTypeBaseEnum attribute) {
  switch (attribute) {
    case AttributeTypeBaseEnum::CombustionDamage:
      return School::Combustion;
    case AttributeTypeBaseEnum::CosmosDamage:
      return School::Cosmos;
    case AttributeTypeBaseEnum::LightDamage:
      return School::Light;
    case AttributeTypeBaseEnum::MistDamage:
      return School::Mist;
    case AttributeTypeBaseEnum::ReinforcementDamage:
      return School::Reinforcement;
    case AttributeTypeBaseEnum::SharpnessDamage:
      return School::Sharpness;
    case AttributeTypeBaseEnum::WaterDamage:
      return School::Water;
    case AttributeTypeBaseEnum::IceDamage:
      return School::Ice;
    default:
      return School::None;
  }
}

School GetLinkedSchool(School school, int id) {
  constexpr int Count = LinkedSchoolOrder.size();
  if (id < 0) throw engine::ArgumentOutOfRange("id", id);
  auto place = std::ranges::find(LinkedSchoolOrder, school);
  if (place == LinkedSchoolOrder.end()) throw engine::ArgumentOutOfRange("school", school);
  int turn = id % Count;
  int step = turn % 2 == 1 ? (turn + 1) / 2 : -turn / 2;
  return LinkedSchoolOrder[(place - LinkedSchoolOrder.begin() + step + Count) % Count];
}

std::vector<School> GetLinkedSchools(School school) {
  return {GetLinkedSchool(school, 2), GetLinkedSchool(school, 1)};
}

}  // namespace game::Constants
