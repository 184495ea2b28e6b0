#include "engine/component.h"
#include "engine/physics/collider.h"
#include "engine/template.h"
#include "game/core/managers.h"
#include "game/fighters/feedback/cameras_manager.h"
#include "game/player/player_entity.h"
#include "game/player/player_manager.h"
#include "game/progression/guild_controller.h"
#include "game/progression/progression_manager.h"
#include "game/run/run_manager.h"

namespace game {

// Puts the player into the hall as every fight finds him.
class TrainingRoom : public engine::Component {
 public:
  AUTHORED(engine::Component, _playerPosition, _cameraBounds)

  void OnStarted() override {
    auto& manager = *Managers::Player;
    auto& player = *manager.Player();
    Managers::Run->IsLeavingRun = false;
    manager.InitializeForHub();
    player.Sequence->ClearSequence();
    player.InitializeClassSequence(*Managers::Progression->Guild->CurrentCharacter());
    player.SetInitialLevelPosition(_playerPosition);
    player.SetSprintState(false);
    manager.PlayerEnteredRoom();
    Managers::Cameras->SetCameraConfiningBox(_cameraBounds);
  }

 private:
  Vec2 _playerPosition;
  Ref<engine::Collider> _cameraBounds;
};
REGISTER_TYPE(TrainingRoom);

}  // namespace game
