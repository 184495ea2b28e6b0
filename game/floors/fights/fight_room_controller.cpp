#include "game/floors/fights/fight_room_controller.h"

#include "engine/random.h"
#include "engine/world.h"
#include "game/core/chance/deterministic_random.h"
#include "game/core/managers.h"
#include "game/fighters/enemies/enemy_entity.h"
#include "game/fighters/feedback/fx_manager.h"
#include "game/fighters/fighter_entity.h"
#include "game/fighters/pet_entity.h"
#include "game/floors/floor_generator.h"
#include "game/player/player_entity.h"
#include "game/player/player_manager.h"
#include "game/run/run_setup.h"

namespace game {

using namespace engine;

namespace {
constexpr float LongestSpawnDelay = 2;  // seconds, by chance
constexpr double BreathBeforeFight = 0.5;

int WeightOf(const EnemyConfiguration& enemy) {
  return enemy.EnemyArchetype ? enemy.EnemyArchetype->Weight : 0;
}
}  // namespace

void AFightRoomController::SpawnNextWave(bool hasSpawnAnimation, bool hasAggro) {
  if (CurrentWaveId >= static_cast<int>(EnemyWaves.size())) return;
  // A copy: whoever comes may end the fight.
  for (const auto& enemy : std::vector(EnemyWaves[CurrentWaveId].Enemies)) {
    CurrentEnemiesWeight += WeightOf(enemy);
    Managers::Fighters->SpawnEnemy(enemy, {.Origin = EnemySpawnOrigin::FightRoomWave,
                                           .HasSpawnAnimation = hasSpawnAnimation,
                                           .HasAggro = hasAggro,
                                           .MaximumDelay = LongestSpawnDelay});
  }
}

void AFightRoomController::RegisterEnemy(EnemyEntity& enemy) {
  AliveEnemies.push_back(&enemy);
  enemy.Fighter->OnDeath += {this, [this, fallen = Ref<EnemyEntity>(&enemy)] {
                               if (fallen) OnEnemyDeath(*fallen);
                             }};
}

void AFightRoomController::OnEnemyDeath(EnemyEntity& enemy) {
  std::erase(AliveEnemies, Ref<EnemyEntity>(&enemy));
  if (enemy.EnemyArchetype) CurrentEnemiesWeight -= enemy.EnemyArchetype->Weight;
  --RemainingEnemiesCount;
  if (RoomState == RoomState::Cleared) return;  // somebody who came late

  if (AliveEnemies.empty() && RemainingEnemiesCount <= 0) {
    Managers::Fx->FreezeFramesThenScreenShake(FreezeFrameType::OnLastEnemyKilled, ScreenShakeType::Big);
    _floorGenerator->RoomCleared(true, dynamic_cast<FightBossRoomController*>(this) != nullptr);
  } else if (CurrentWaveId + 1 < static_cast<int>(EnemyWaves.size()) &&
             EnemyWaves[CurrentWaveId].WeightToRespawn >= CurrentEnemiesWeight) {
    ++CurrentWaveId;
    SpawnNextWave(true, true);
  }
}

void AFightRoomController::StartFight() {
  for (const auto& enemy : std::vector(AliveEnemies))
    if (enemy) enemy->SetAggro(true);
  if (auto pet = Managers::Player->ActivePet) pet->StartAction(PetActionType::Combat);
}

void AFightRoomController::ClearRoom() {
  EnemyWaves.clear();
  for (const auto& enemy : std::exchange(AliveEnemies, {})) {
    if (!enemy) continue;
    Managers::Fighters->UnregisterFighter(*enemy->Fighter);
    Destroy(enemy->Owner());
  }
  bool isBossFight = dynamic_cast<FightBossRoomController*>(this) != nullptr;
  _floorGenerator->RoomCleared(isBossFight, isBossFight);
}

std::vector<Ref<EnemyEntity>> AFightRoomController::AliveBosses() const {
  std::vector<Ref<EnemyEntity>> bosses;
  for (const auto& enemy : AliveEnemies)
    if (enemy && enemy->IsBoss()) bosses.push_back(enemy);
  return bosses;
}

Routine AFightRoomController::HandlePlayerEntered() {
  co_await PlayEntranceCutscene();
  auto player = CurrentPlayer();
  auto fighter = CurrentPlayerFighter();
  if (RoomState == RoomState::Cleared) {
    fighter->ActionsAuthorizer.ResetAllActionBlockers(ActionBlockerOrigin::All);
    fighter->HarmAuthorizer.Reset();
    co_return;
  }
  if (fighter->IsDead())
    player->SetSprintState(false);
  else
    co_await player->PrepareForFight(true);
  co_await Seconds(BreathBeforeFight);
  StartFight();
}

void AFightRoomController::AssignProgressionLootToEnemies(RunSetupController& runSetup) {
  std::vector<EnemyConfiguration*> all, waiting;
  for (auto& wave : EnemyWaves)
    for (auto& enemy : wave.Enemies) all.push_back(&enemy);
  if (all.empty()) return;
  for (const auto& [itemId, amount] : runSetup.CurrentRoom().ProgressionLoots) {
    if (waiting.empty()) waiting = all;
    size_t chosen = DeterministicRandom::Generation.RandomRange(0, static_cast<int>(waiting.size()));
    waiting[chosen]->ItemsToLoot.push_back({itemId, amount});
    waiting.erase(waiting.begin() + static_cast<ptrdiff_t>(chosen));
  }
}

}  // namespace game
