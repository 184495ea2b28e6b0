#pragma once

#include <vector>

#include "engine/animation/clip.h"
#include "engine/sound/sound.h"
#include "game/combat/effects/effects_origin.h"
#include "game/fighters/feedback/camera_shake.h"
#include "game/fighters/feedback/floating_text_types.h"
#include "game/fighters/feedback/hit_reactions.h"
#include "game/fighters/fight/damage_types.h"

namespace game {

// A blow on its way to its target.
struct HitDescription {
  Ref<FighterEntity> Caster{}, Target{};
  int DamagesAmount = 0;  // raw, until the hit has landed: then what it dealt
  bool IsCriticalHit = false;
  game::DamageType DamageType = DamageType::Magical;
  game::DamageChannel DamageChannel = DamageChannel::BasicDamage;
  const game::HitstunPreset* HitstunPreset = &game::HitstunPreset::NoHitstun;
  game::KnockbackConfig KnockbackConfig{};
  OriginPtr Origin{};
  Ref<engine::SoundEvent> OnHitSound{};
  std::vector<Ref<engine::AnimationClip>> FxParticleClips{};
  bool RotateFxParticleClips = false;  // along the hit
  game::ScreenShakeType ScreenShakeType = ScreenShakeType::None;
  bool FreezeFrames = false;
  bool TriggerBlink = false;
  game::FloatingTextSize FloatingTextSize = FloatingTextSize::Xs;
};

}  // namespace game
