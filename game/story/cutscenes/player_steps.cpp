#include "engine/template.h"
#include "game/core/managers.h"
#include "game/pets_and_trees/pet_skin_config.h"
#include "game/pets_and_trees/pets_controller.h"
#include "game/player/pet_entity.h"
#include "game/player/player_entity.h"
#include "game/player/player_manager.h"
#include "game/progression/progression_manager.h"
#include "game/story/cutscenes/cutscene_action.h"

// Steps that change the player and the pet. Nothing undoes them but other steps.

namespace game {

using namespace engine;

class SetSprintStateCutsceneActionConfig : public ICutsceneActionConfig {
 public:
  AUTHORED(ICutsceneActionConfig, _sprintState)
  Routine ExecuteAction() override {
    CurrentPlayer()->SetSprintState(_sprintState);
    co_return;
  }

 private:
  bool _sprintState = false;
};
CUTSCENE_ACTION(SetSprintState, SetSprintStateCutsceneActionConfig);

class SwapPlayerAnimatorCutsceneActionConfig : public ICutsceneActionConfig {
 public:
  AUTHORED(ICutsceneActionConfig, _animatorController)
  Routine ExecuteAction() override {
    CurrentPlayer()->SwapPlayerAnimator(_animatorController);
    co_return;
  }
  void FindMistakes(const FunctionRef<const std::string&>& tell) const override {
    if (!_animatorController) tell("_animatorController is missing");
  }

 private:
  Ref<AnimatorController> _animatorController;
};
CUTSCENE_ACTION(SwapPlayerAnimator, SwapPlayerAnimatorCutsceneActionConfig);

class DoPetActionCutsceneActionConfig : public ICutsceneActionConfig {
 public:
  AUTHORED(ICutsceneActionConfig, _action)
  Routine ExecuteAction() override {
    if (auto pet = Managers::Player->ActivePet) pet->StartAction(_action);
    co_return;
  }

 private:
  PetActionType _action = PetActionType::Wait;
};
CUTSCENE_ACTION(PetAction, DoPetActionCutsceneActionConfig);

class EquipPetCutsceneActionConfig : public ICutsceneActionConfig {
 public:
  AUTHORED(ICutsceneActionConfig, _pet, _distanceFromPlayer)
  Routine ExecuteAction() override {
    Managers::Progression->Pets->EquipPetSkin(_pet, _distanceFromPlayer);
    co_return;
  }
  void FindMistakes(const FunctionRef<const std::string&>& tell) const override {
    if (!_pet) tell("_pet is missing");
  }

 private:
  Ref<PetSkinConfig> _pet;
  Vec2 _distanceFromPlayer;
};
CUTSCENE_ACTION(EquipPet, EquipPetCutsceneActionConfig);

class UnequipPetCutsceneActionConfig : public ICutsceneActionConfig {
 public:
  AUTHORED(ICutsceneActionConfig)
  Routine ExecuteAction() override {
    Managers::Player->UnequipFollowerPet();
    co_return;
  }
};
CUTSCENE_ACTION(UnequipPet, UnequipPetCutsceneActionConfig);

}  // namespace game
