#pragma once

#include "engine/event.h"
#include "engine/sound/sound.h"
#include "game/core/engine_types.h"

namespace game {

class FighterEntity;
class PassiveConfig;
class SkillCore;

// What fights know of whom the player leads. The answers stand in game/player/player_fighter.cpp.

Ref<FighterEntity> CurrentPlayerFighter();  // null where nobody plays

namespace PlayerFighter {

bool Is(const FighterEntity& fighter);
bool HasPassive(const FighterEntity& fighter, const PassiveConfig& passive);  // nobody else has
bool Falls(const FighterEntity& fighter);  // false when it is somebody else, who just dies
Vec2 MovementInput();
Ref<engine::SoundEvent> CriticalHitSound();

Ref<SkillCore> CharacterSkill();
void WhenCharacterSkillChanges(engine::Handler<> react);
void WhenRoomIsEntered(engine::Handler<> react);

}  // namespace PlayerFighter

}  // namespace game
