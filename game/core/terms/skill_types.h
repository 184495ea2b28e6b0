#pragma once

#include <span>

namespace game {

enum class SkillHitType { Heavy = 0, Light = 1 };
enum class AffixType { OnHit = 0, OnFirstHit = 1, OnStart = 2 };
enum class SkillType { WeaponSkill = 0, CharacterAbility = 1, EnemySkill = 2, LiteSkill = 3, BiElem = 4 };
enum class SkillPhase {
  BehavioursCompleted = 0,
  AnimationCompleted = 1,
  RecoveryCompleted = 2,
  SkillCompleted = 3
};

// How strictly a skill aims where it is pointed.
enum class SkillTargetingType {
  BroadPreferredDirectionGlobalFallback = 0,
  ThinPreferredDirection = 1,
  NoPreferredDirection = 2
};

namespace SkillTargetingAngles {
std::span<const float> GetAngles(SkillTargetingType targetingType);
}

}  // namespace game
