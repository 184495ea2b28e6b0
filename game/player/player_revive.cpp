#include "engine/world.h"
#include "game/app/saves/save_manager.h"
#include "game/core/managers.h"
#include "game/core/sound/sound_manager.h"
#include "game/fighters/enemies/ai_state_machine.h"
#include "game/fighters/enemies/enemy_entity.h"
#include "game/fighters/feedback/fx_manager.h"
#include "game/fighters/fighter_animations_handler.h"
#include "game/fighters/fighter_entity.h"
#include "game/fighters/granted_immunity.h"
#include "game/floors/fights/fight_room_controller.h"
#include "game/floors/floor_manager.h"
#include "game/live/game_metrics.h"
#include "game/live/game_metrics_manager.h"
#include "game/player/pet_entity.h"
#include "game/player/player_entity.h"
#include "game/player/player_manager.h"
#include "game/story/cutscenes/cutscenes_manager.h"
#include "game/ui/framework/global_ui_manager.h"
#include "game/ui/framework/lui_views_controller.h"

// The second chance.

namespace game {

using namespace engine;

namespace {
constexpr double FallenTime = 0.5, RisingTime = 1.25, ProtectedTime = 2;

auto CurrentFight() { return std::dynamic_pointer_cast<AFightRoomController>(CurrentRoomController()); }

std::vector<Ref<EnemyEntity>> AggressiveEnemies() {
  std::vector<Ref<EnemyEntity>> enemies;
  if (auto fight = CurrentFight())
    for (const auto& enemy : fight->AliveEnemies)
      if (enemy && enemy->AiStateMachine && enemy->AiStateMachine->HasAggro) enemies.push_back(enemy);
  return enemies;
}
// For the HUD, or for what he was choosing when he fell: the room still waits for that.
void LeaveReviveScreen() {
  auto views = Managers::GlobalUi->CurrentSceneController();
  auto* question = views ? views->TryGetView(LuiViewType::Revive) : nullptr;
  if (question) question->Close();
}
}  // namespace

void PlayerEntity::RevivePlayer(const RunReviveConfig& reviveConfig, float delay, std::function<void()> pay) {
  if (IsReviving()) return;
  Managers::GameMetrics->HandleEvent(GameMetricType::Revive, ReviveGameMetricSpecifications());
  _revive = StartRoutine(HandleRevive(reviveConfig, delay, std::move(pay)));
}

void PlayerEntity::CancelRevive() {
  StopRoutine(_revive);
  _reviveProtection = nullptr;
}

Routine PlayerEntity::HandleRevive(RunReviveConfig revive, float delay, std::function<void()> pay) {
  LeaveReviveScreen();
  auto enemies = AggressiveEnemies();
  for (const auto& enemy : enemies) enemy->SetAggro(false);
  if (delay > 0) co_await Seconds(delay);

  auto play = [&](const Clip& clip) {
    if (clip)
      Managers::Fx->InstantiateStaticParticleInTransform(
          {clip}, _fighter->GraphicsCenterTransform(GraphicsHeight::Torso), {});
  };
  _fighter->Animations->PlayAnimation("Revive", "", true, true);
  play(revive.ExtraFx());
  Sound::PlayOnce(revive.Sound());
  _fighter->Shadow->Owner().SetActive(true);
  Managers::SoundManager->OnPlayerRevived();
  _reviveProtection = std::make_shared<GrantedImmunity>(*_fighter, AllHarms);
  _fighter->ActionsAuthorizer.AddAllActionBlockers(ActionBlockerOrigin::External);
  co_await Seconds(FallenTime);

  // Who is killed between the two saves may have a life for nothing, but never pays without getting it.
  float health = _fighter->MaxHp() * static_cast<float>(revive.RegeneratedHealthPercentage()) / 100;
  _fighter->Attributes.UpdateCurrentAmount(AttributeType::Hp, health);
  _fighter->SetIsDead(false);
  ++Managers::Player->UsedRevives()[revive.Id()];
  if (pay) pay();
  Managers::SaveManager->UpdatePlayerAttributesAndTimerAndReviveInOnGoingRunState();
  Managers::SaveManager->SaveCurrentProgressionInLocal();
  if (const auto& pet = Managers::Player->ActivePet) pet->StartAction(PetActionType::Combat);
  co_await Seconds(RisingTime);

  Sound::PlayOnce(revive.AfterSound());
  for (const auto& enemy : enemies)
    if (auto fight = CurrentFight(); enemy && fight && !fight->IsPaused(enemy)) enemy->SetAggro(true);
  play(_reviveShieldParticle);
  _fighter->Animations->PlayAnimation("", "Idle", false);
  _fighter->ActionsAuthorizer.ResetAllActionBlockers(ActionBlockerOrigin::All);
  Managers::Player->InputsWhileFallen.Release();
  co_await Seconds(ProtectedTime);
  _reviveProtection = nullptr;
}

}  // namespace game
