#pragma once

#include <array>

#include "engine/fields.h"
#include "game/core/tables/class_valued_enum.h"

namespace game {

enum class HitstunPresetBaseEnum {
  NoHitstun = 0,
  EnemySkill = 1,
  Medium = 2,
  Heavy = 3,
  Light = 4,
  DeprecatedHeavy1 = 5,
  DeprecatedHeavy2 = 6,
  LightNoInterrupt = 7
};

// How long a hit keeps its target from moving and casting, in seconds, and whether it ends what that does.
class HitstunPreset : public ClassValuedEnum<HitstunPreset, HitstunPresetBaseEnum> {
 public:
  static const HitstunPreset NoHitstun, EnemySkill, LightNoInterrupt, Light, Medium, Heavy, DeprecatedHeavy1,
      DeprecatedHeavy2;
  static const std::array<const HitstunPreset*, 8> All;

  const float BlockMoveDuration, BlockCastDuration;
  const bool Interrupts;

 private:
  constexpr HitstunPreset(HitstunPresetBaseEnum value, float blockMove, float blockCast, bool interrupts)
      : ClassValuedEnum(value),
        BlockMoveDuration(blockMove),
        BlockCastDuration(blockCast),
        Interrupts(interrupts) {}
};

enum class KnockbackPresetBaseEnum { None = 0, Custom = 1, Light = 2, Medium = 3, Heavy = 4, VeryHeavy = 5 };

class KnockbackPreset : public ClassValuedEnum<KnockbackPreset, KnockbackPresetBaseEnum> {
 public:
  static const KnockbackPreset NoKnockback, Light, Medium, Heavy, VeryHeavy, Custom;
  static const std::array<const KnockbackPreset*, 6> All;

  const float KnockbackDistance, KnockbackDuration;

 private:
  constexpr KnockbackPreset(KnockbackPresetBaseEnum value, float distance, float duration)
      : ClassValuedEnum(value), KnockbackDistance(distance), KnockbackDuration(duration) {}
};

// How a hit pushes its target back.
class KnockbackConfig {
 public:
  AUTHORED(engine::None, _knockbackPreset, _customKnockbackDistance, _customKnockbackDuration, _angleOffset)

  bool AppliesKnockback() const { return _knockbackPreset != KnockbackPresetBaseEnum::None; }
  float AngleOffset() const { return _angleOffset; }
  float KnockbackDistance() const;
  float KnockBackDuration() const;

 private:
  KnockbackPresetBaseEnum _knockbackPreset = KnockbackPresetBaseEnum::None;
  float _customKnockbackDistance = 0, _customKnockbackDuration = 0;
  float _angleOffset = 0;  // degrees by which the direction is turned
  bool IsCustom() const { return _knockbackPreset == KnockbackPresetBaseEnum::Custom; }
};

}  // namespace game
