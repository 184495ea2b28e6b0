#pragma once

#include <array>
#include <string>

#include "game/core/tables/class_valued_enum.h"
#include "game/core/terms/school.h"

namespace game {

// Bonuses raise a flat attribute by percents of itself; to one that is a percentage they add points.
enum class AttributeModificationStyle { PercentageAttributes = 0, FlatAttributes = 1 };

// All attributes, in the order in which loops go. Each has the number that saves and configs hold, its style,
// the least and the greatest final value, the default when no asset gives one, and what else it is.
// clang-format off
#define GAME_ATTRIBUTES(Row)                                                                                \
  Row(Hp,                               0, FlatAttributes,        1, NoLimit, 0,         StartsFull)        \
  Row(Shield,                           2, FlatAttributes,        0, NoLimit, Unbounded, StartsEmpty)       \
  Row(GreyHp,                           1, FlatAttributes,        0, NoLimit, Unbounded, StartsEmpty)       \
  Row(MovementSpeed,                    3, PercentageAttributes, 10, 500,     100,       Plain)             \
  Row(PhysicalDamage,                   4, FlatAttributes,       10, NoLimit, 100,       Plain)             \
  Row(MagicDamage,                     11, FlatAttributes,       10, NoLimit, 100,       Plain)             \
  Row(CritChance,                       5, PercentageAttributes,  0, 100,     0,         Plain)             \
  Row(CritDamage,                       6, PercentageAttributes,  0, NoLimit, 100,       Plain)             \
  Row(InvFrameTimeOnHit,                8, PercentageAttributes,  0, NoLimit, 0,         Plain)             \
  Row(AttackSpeed,                      9, PercentageAttributes, 10, NoLimit, 100,       Plain)             \
  Row(WeaponSize,                      13, FlatAttributes,        0, NoLimit, 100,       Plain)             \
  Row(Defense,                         14, PercentageAttributes, 10, NoLimit, 100,       Plain)             \
  Row(HitstunCastBlockResistance,      15, PercentageAttributes,  0, 100,     0,         Plain)             \
  Row(KnockbackResistance,             30, PercentageAttributes,  0, 100,     0,         Plain)             \
  Row(InitialShield,                   16, PercentageAttributes,  0, 99,      0,         Plain)             \
  Row(BonusStatusDuration,             17, PercentageAttributes,  0, NoLimit, 100,       Plain)             \
  Row(CharacterSkillCharges,           18, PercentageAttributes,  0, NoLimit, 0,         Plain)             \
  Row(CharacterSkillCooldownReduction, 19, PercentageAttributes,  0, 99,      0,         Plain)             \
  Row(CombustionDamage,                20, PercentageAttributes,  0, NoLimit, 100,       Elemental)         \
  Row(CosmosDamage,                    21, PercentageAttributes,  0, NoLimit, 100,       Elemental)         \
  Row(LightDamage,                     22, PercentageAttributes,  0, NoLimit, 100,       Elemental)         \
  Row(MistDamage,                      23, PercentageAttributes,  0, NoLimit, 100,       Elemental)         \
  Row(ReinforcementDamage,             24, PercentageAttributes,  0, NoLimit, 100,       Elemental)         \
  Row(SharpnessDamage,                 25, PercentageAttributes,  0, NoLimit, 100,       Elemental)         \
  Row(IceDamage,                       27, PercentageAttributes,  0, NoLimit, 100,       Elemental)         \
  Row(WaterDamage,                     26, PercentageAttributes,  0, NoLimit, 100,       Elemental)         \
  Row(ElementalStatusApplyMultiplier,  31, PercentageAttributes, 10, NoLimit, 100,       Elemental)
// clang-format on

#define GAME_ATTRIBUTE_NUMBER(Name, Number, ...) Name = Number,
enum class AttributeTypeBaseEnum { GAME_ATTRIBUTES(GAME_ATTRIBUTE_NUMBER) };
#undef GAME_ATTRIBUTE_NUMBER

// In the player's language.
std::string LocalizedNameOf(AttributeTypeBaseEnum attribute);

// What a fighter can be good at.
class AttributeType : public ClassValuedEnum<AttributeType, AttributeTypeBaseEnum> {
 public:
#define GAME_ATTRIBUTE_OBJECT(Name, ...) static const AttributeType Name;
  GAME_ATTRIBUTES(GAME_ATTRIBUTE_OBJECT)
#undef GAME_ATTRIBUTE_OBJECT
#define GAME_ATTRIBUTE_COUNT(...) +1
  static constexpr int Count = GAME_ATTRIBUTES(GAME_ATTRIBUTE_COUNT);
#undef GAME_ATTRIBUTE_COUNT
  static const std::array<const AttributeType*, Count> All;

  // The attribute that raises a school's damage; null for None and Corrupted.
  static const AttributeType* GetSchoolDamageBonusAttributeFromSchool(School school);

  int Index() const { return _index; }  // in All
  std::string LocalizedName() const { return LocalizedNameOf(BaseValue()); }
  // Damage adds and multiplies as a flat one does, but 100 of it is the usual.
  bool DisplayPercentageSign() const {
    return ModificationStyle == AttributeModificationStyle::PercentageAttributes || DefaultValue == 100;
  }

  // Has a current amount, from 0 to the final value.
  bool IsGauge() const { return _kind == Kind::StartsFull || _kind == Kind::StartsEmpty; }
  float GaugeStart(float finalValue) const { return _kind == Kind::StartsEmpty ? 0 : finalValue; }
  // Belongs to the schools: 100 is neutral, and players read what is above it.
  bool IsElementalDamage() const { return _kind == Kind::Elemental; }

  const AttributeModificationStyle ModificationStyle;
  const float Min, Max;      // of the final value
  const float DefaultValue;  // when no asset gives one

 private:
  enum class Kind { Plain, StartsFull, StartsEmpty, Elemental };
  int _index;
  Kind _kind;
  constexpr AttributeType(int index, AttributeTypeBaseEnum value, AttributeModificationStyle style, float min,
                          float max, float defaultValue, Kind kind)
      : ClassValuedEnum(value),
        ModificationStyle(style),
        Min(min),
        Max(max),
        DefaultValue(defaultValue),
        _index(index),
        _kind(kind) {}
};

}  // namespace game
