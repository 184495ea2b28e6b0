#pragma once

#include "engine/animation/animator.h"
#include "engine/component.h"
#include "game/core/engine_types.h"
#include "game/core/terms/cutscene_actor.h"

namespace game {

class FighterEntity;

// A fighter that takes part in cutscenes, and in no fight.
class NpcEntity : public engine::Component {
 public:
  AUTHORED(engine::Component, _registerActorOnStart, _actor)

  Ref<FighterEntity> Fighter;
  CutsceneActor Actor() const { return _actor; }

  void InitializeNpc();
  void RegisterActor();
  // In the clothes of a character whom the player could be.
  void InitializePlayableCharacterAsNpc(const Ref<engine::AnimatorController>& animator, CutsceneActor actor);

  void OnCreated() override;
  void OnStarted() override { InitializeNpc(); }

 private:
  bool _registerActorOnStart = false;
  CutsceneActor _actor = CutsceneActor::Player;
};

}  // namespace game
