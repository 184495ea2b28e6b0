#include "game/player/player_manager.h"

#include "engine/template.h"
#include "game/core/managers.h"
#include "game/fighters/fighter_animations_handler.h"
#include "game/fighters/fighter_entity.h"
#include "game/fighters/fighter_health_bar_handler.h"
#include "game/fighters/fighter_movement_handler.h"
#include "game/player/player_entity.h"

namespace game {

using namespace engine;

REGISTER_TYPE(PlayerManager);

namespace {
constexpr float TimeOnTheFloor = 2;
}

void PlayerManager::OnCreated() { Managers::Player = this; }

void PlayerManager::OnPlayerDeath(bool) {
  if (!_player->Fighter()->IsDead()) StartRoutine(StandUpAgain());
}

// There is nothing to lose in the training room.
Routine PlayerManager::StandUpAgain() {
  Ref<FighterEntity> fighter = _player->Fighter();
  fighter->SetIsDead(true);
  fighter->ActionsAuthorizer.AddAllActionBlockers(ActionBlockerOrigin::External);
  fighter->InterruptCurrentAction(true, true);
  if (fighter->Animations) fighter->Animations->PlayAnimation("Death", "Death", true, true);
  if (fighter->HpBar) fighter->HpBar->Owner().SetActive(false);
  co_await Seconds(TimeOnTheFloor);

  fighter->SetIsDead(false);
  fighter->ActionsAuthorizer.ResetAllActionBlockers(ActionBlockerOrigin::All);
  fighter->Attributes.SetCurrentAmount(AttributeType::Hp, fighter->Attributes[AttributeType::Hp]);
  if (fighter->Animations) fighter->Animations->PlayAnimation("Idle", "Idle", true);
  if (fighter->HpBar) fighter->HpBar->Owner().SetActive(true);
}

}  // namespace game
