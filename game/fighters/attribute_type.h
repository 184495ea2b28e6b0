#pragma once

#include <string>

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

}  // namespace game
