#pragma once

#include "game/combat/effects/combat_effect.h"

namespace game {

// Writes down when it begins and what becomes of its skill, and takes its time.
class TellingEffect : public CombatEffect {
 public:
  AUTHORED(CombatEffect, Says, Delay, Fails)
  std::string Says;
  float Delay = 0;
  bool Fails = false;

  static inline std::string Told;
  static std::string TakeTold() { return std::exchange(Told, ""); }

  Routine ApplyEffect(Ref<FighterEntity> caster, Ref<FighterEntity> target, OriginPtr origin,
                      Done onEffectEnd) override;
  void SkillInterrupted(Ref<FighterEntity>, Ref<FighterEntity>) override { Told += "!"; }
  void SkillFinished(Ref<FighterEntity>, Ref<FighterEntity>) override { Told += "."; }
};

}  // namespace game
