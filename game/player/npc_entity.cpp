#include "game/player/npc_entity.h"

#include "engine/template.h"
#include "game/core/managers.h"
#include "game/fighters/fighter_animations_handler.h"
#include "game/fighters/fighter_entity.h"
#include "game/story/cutscenes/cutscenes_manager.h"

namespace game {

REGISTER_TYPE(NpcEntity);

void NpcEntity::OnCreated() { Fighter = Find<FighterEntity>(); }

void NpcEntity::InitializeNpc() {
  if (Fighter) {
    Fighter->InitializeWeapon();
    Fighter->Animations->Initialize();
  }
  if (_registerActorOnStart) RegisterActor();
}

void NpcEntity::RegisterActor() { Managers::Cutscenes->AddActiveNpcActor({_actor, this}); }

void NpcEntity::InitializePlayableCharacterAsNpc(const Ref<engine::AnimatorController>& animator,
                                                 CutsceneActor actor) {
  _actor = actor;
  Fighter->Animations->SwitchCharacterAnimator(animator);
}

}  // namespace game
