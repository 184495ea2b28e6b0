#pragma once

namespace game {

enum class SkillHitType { Heavy = 0, Light = 1 };
enum class AffixType { OnHit = 0, OnFirstHit = 1, OnStart = 2 };

}  // namespace game
