#include "game/core/terms/skill_types.h"

#include "engine/errors.h"

namespace game {

std::span<const float> SkillTargetingAngles::GetAngles(SkillTargetingType targetingType) {
  static constexpr float Broad[] = {45, 360}, Thin[] = {30}, Unrestricted[] = {360};
  switch (targetingType) {
    case SkillTargetingType::BroadPreferredDirectionGlobalFallback:
      return Broad;
    case SkillTargetingType::ThinPreferredDirection:
      return Thin;
    case SkillTargetingType::NoPreferredDirection:
      return Unrestricted;
  }
  throw engine::ArgumentOutOfRange("targetingType", targetingType);
}

}  // namespace game
