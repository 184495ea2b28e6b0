#include "game/fighters/attribute_type.h"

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
}  // namespace

using Base = AttributeTypeBaseEnum;
constexpr AttributeType AttributeType::Hp{0, Base::Hp, FlatAttributes, 1, NoLimit, 0, Gauge::StartsFull};
constexpr AttributeType AttributeType::Shield{1,       Base::Shield, FlatAttributes,    0,
                                              NoLimit, Unbounded,    Gauge::StartsEmpty};
constexpr AttributeType AttributeType::GreyHp{2,       Base::GreyHp, FlatAttributes,    0,
                                              NoLimit, Unbounded,    Gauge::StartsEmpty};
constexpr AttributeType AttributeType::MovementSpeed{3,  Base::MovementSpeed, PercentageAttributes, 10, 500,
                                                     100};
constexpr AttributeType AttributeType::PhysicalDamage{4,  Base::PhysicalDamage, FlatAttributes, 10, NoLimit,
                                                      100};
constexpr AttributeType AttributeType::MagicDamage{5, Base::MagicDamage, FlatAttributes, 10, NoLimit, 100};
constexpr AttributeType AttributeType::CritChance{6, Base::CritChance, PercentageAttributes, 0, 100, 0};
constexpr AttributeType AttributeType::CritDamage{7, Base::CritDamage, PercentageAttributes, 0, NoLimit, 100};
constexpr AttributeType AttributeType::InvFrameTimeOnHit{
    8, Base::InvFrameTimeOnHit, PercentageAttributes, 0, NoLimit, 0};
constexpr AttributeType AttributeType::AttackSpeed{9,  Base::AttackSpeed, PercentageAttributes,
                                                   10, NoLimit,           100};
constexpr AttributeType AttributeType::WeaponSize{10, Base::WeaponSize, FlatAttributes, 0, NoLimit, 100};
constexpr AttributeType AttributeType::Defense{11, Base::Defense, PercentageAttributes, 10, NoLimit, 100};
constexpr AttributeType AttributeType::HitstunCastBlockResistance{
    12, Base::HitstunCastBlockResistance, PercentageAttributes, 0, 100, 0};
constexpr AttributeType AttributeType::KnockbackResistance{
    13, Base::KnockbackResistance, PercentageAttributes, 0, 100, 0};
constexpr AttributeType AttributeType::InitialShield{14, Base::InitialShield, PercentageAttributes, 0, 99, 0};
constexpr AttributeType AttributeType::BonusStatusDuration{
    15, Base::BonusStatusDuration, PercentageAttributes, 0, NoLimit, 100};
constexpr AttributeType AttributeType::CharacterSkillCharges{
    16, Base::CharacterSkillCharges, PercentageAttributes, 0, NoLimit, 0};
constexpr AttributeType AttributeType::CharacterSkillCooldownReduction{
    17, Base::CharacterSkillCooldownReduction, PercentageAttributes, 0, 99, 0};

constexpr AttributeType AttributeType::CombustionDamage{
    18, Base::CombustionDamage, PercentageAttributes, 0, NoLimit, 100};
constexpr AttributeType AttributeType::CosmosDamage{19, Base::CosmosDamage, PercentageAttributes, 0, NoLimit,
                                                    100};
constexpr AttributeType AttributeType::LightDamage{20, Base::LightDamage, PercentageAttributes,
                                                   0,  NoLimit,           100};
constexpr AttributeType AttributeType::MistDamage{21, Base::MistDamage, PercentageAttributes,
                                                  0,  NoLimit,          100};
constexpr AttributeType AttributeType::ReinforcementDamage{
    22, Base::ReinforcementDamage, PercentageAttributes, 0, NoLimit, 100};
constexpr AttributeType AttributeType::SharpnessDamage{
    23, Base::SharpnessDamage, PercentageAttributes, 0, NoLimit, 100};
constexpr AttributeType AttributeType::IceDamage{24, Base::IceDamage, PercentageAttributes, 0, NoLimit, 100};
constexpr AttributeType AttributeType::WaterDamage{25, Base::WaterDamage, PercentageAttributes,
                                                   0,  NoLimit,           100};
constexpr AttributeType AttributeType::ElementalStatusApplyMultiplier{
    26, Base::ElementalStatusApplyMultiplier, PercentageAttributes, 10, NoLimit, 100};

constexpr std::array<const AttributeType*, AttributeType::Count> AttributeType::All{
    &Hp,
    &Shield,
    &GreyHp,
    &MovementSpeed,
    &PhysicalDamage,
    &MagicDamage,
    &CritChance,
    &CritDamage,
    &InvFrameTimeOnHit,
    &AttackSpeed,
    &WeaponSize,
    &Defense,
    &HitstunCastBlockResistance,
    &KnockbackResistance,
    &InitialShield,
    &BonusStatusDuration,
    &CharacterSkillCharges,
    &CharacterSkillCooldownReduction,
    &CombustionDamage,
    &CosmosDamage,
    &LightDamage,
    &MistDamage,
    &ReinforcementDamage,
    &SharpnessDamage,
    &IceDamage,
    &WaterDamage,
    &ElementalStatusApplyMultiplier};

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
