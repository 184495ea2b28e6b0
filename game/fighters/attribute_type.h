#pragma once

#include <array>
#include <string>

#include "game/combat/school.h"
#include "game/core/tables/class_valued_enum.h"

namespace game {

// As saves and configs hold it.
enum class AttributeTypeBaseEnum {
  Hp = 0,
  GreyHp = 1,
  Shield = 2,
  MovementSpeed = 3,
  PhysicalDamage = 4,
  CritChance = 5,
  CritDamage = 6,
  InvFrameTimeOnHit = 8,
  AttackSpeed = 9,
  MagicDamage = 11,
  WeaponSize = 13,
  Defense = 14,
  HitstunCastBlockResistance = 15,
  InitialShield = 16,
  BonusStatusDuration = 17,
  CharacterSkillCharges = 18,
  CharacterSkillCooldownReduction = 19,
  CombustionDamage = 20,
  CosmosDamage = 21,
  LightDamage = 22,
  MistDamage = 23,
  ReinforcementDamage = 24,
  SharpnessDamage = 25,
  WaterDamage = 26,
  IceDamage = 27,
  KnockbackResistance = 30,
  ElementalStatusApplyMultiplier = 31
};

// In the player's language.
std::string LocalizedNameOf(AttributeTypeBaseEnum attribute);

// Bonuses raise a flat attribute by percents of itself; to one that is a percentage they add points.
enum class AttributeModificationStyle { PercentageAttributes = 0, FlatAttributes = 1 };

// What a fighter can be good at.
class AttributeType : public ClassValuedEnum<AttributeType, AttributeTypeBaseEnum> {
 public:
  static constexpr int Count = 27;
  static const AttributeType Hp, Shield, GreyHp, MovementSpeed, PhysicalDamage, MagicDamage, CritChance,
      CritDamage, InvFrameTimeOnHit, AttackSpeed, WeaponSize, Defense, HitstunCastBlockResistance,
      KnockbackResistance, InitialShield, BonusStatusDuration, CharacterSkillCharges,
      CharacterSkillCooldownReduction, CombustionDamage, CosmosDamage, LightDamage, MistDamage,
      ReinforcementDamage, SharpnessDamage, IceDamage, WaterDamage, ElementalStatusApplyMultiplier;
  static const std::array<const AttributeType*, Count> All;  // in the order in which loops go

  // The attribute that raises a school's damage; null for None and Corrupted.
  static const AttributeType* GetSchoolDamageBonusAttributeFromSchool(School school);

  int Index() const { return _index; }  // in All
  std::string LocalizedName() const { return LocalizedNameOf(BaseValue()); }
  bool DisplayPercentageSign() const {
    return ModificationStyle == AttributeModificationStyle::PercentageAttributes;
  }

  bool IsGauge() const { return _gauge != Gauge::None; }  // has a current amount, from 0 to the final value
  float GaugeStart(float finalValue) const { return _gauge == Gauge::StartsEmpty ? 0 : finalValue; }

  const AttributeModificationStyle ModificationStyle;
  const float Min, Max;      // of the final value
  const float DefaultValue;  // when no asset gives one

 private:
  enum class Gauge { None, StartsFull, StartsEmpty };
  int _index;
  Gauge _gauge;
  constexpr AttributeType(int index, AttributeTypeBaseEnum value, AttributeModificationStyle style, float min,
                          float max, float defaultValue, Gauge gauge = Gauge::None)
      : ClassValuedEnum(value),
        ModificationStyle(style),
        Min(min),
        Max(max),
        DefaultValue(defaultValue),
        _index(index),
        _gauge(gauge) {}
};

}  // namespace game
