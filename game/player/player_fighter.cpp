#include "game/fighters/player_fighter.h"

#include "game/core/managers.h"
#include "game/fighters/fighter_entity.h"
#include "game/player/player_entity.h"
#include "game/player/player_inputs_manager.h"
#include "game/player/player_manager.h"
#include "game/progression/character_progression_controller.h"
#include "game/progression/guild_controller.h"
#include "game/progression/progression_manager.h"

namespace game::PlayerFighter {

using namespace engine;

bool Is(const FighterEntity& fighter) { return fighter.Find<PlayerEntity>() != nullptr; }

bool HasPassive(const FighterEntity& fighter, const PassiveConfig& passive) {
  auto* player = fighter.Find<PlayerEntity>();
  return player && player->Sequence && player->Sequence->HasPassive(passive);
}

bool Falls(const FighterEntity& fighter) {
  if (!Is(fighter)) return false;
  Managers::Player->OnPlayerDeath(false);
  return true;
}

Vec2 MovementInput() { return Managers::PlayerInputs->MovementInput(); }

Ref<SoundEvent> CriticalHitSound() {
  if (!Managers::Progression || !Managers::Progression->Guild) return nullptr;
  auto character = Managers::Progression->Guild->CurrentCharacter();
  return character ? Ref<SoundEvent>(character->CriticalHitSound()) : nullptr;
}

Ref<SkillCore> CharacterSkill() {
  auto player = CurrentPlayer();
  return player && player->CharacterSkill ? player->CharacterSkill->Skill : nullptr;
}
void WhenCharacterSkillChanges(Handler<> react) {
  if (auto player = CurrentPlayer()) player->OnCharacterSkillEquipped += std::move(react);
}
void WhenRoomIsEntered(Handler<> react) { Managers::Player->OnPlayerEnteredRoom += std::move(react); }

}  // namespace game::PlayerFighter
