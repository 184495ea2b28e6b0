#include "game/floors/fights/fight_room_controller.h"

#include <utility>

#include "engine/log.h"
#include "engine/world.h"
#include "game/core/chance/random_picks.h"
#include "game/core/managers.h"
#include "game/fighters/enemies/enemy_entity.h"
#include "game/fighters/enemies/enemy_waves.h"
#include "game/fighters/feedback/fx_manager.h"
#include "game/fighters/fighter_entity.h"
#include "game/floors/floor_generator.h"
#include "game/player/pet_entity.h"
#include "game/player/player_entity.h"
#include "game/player/player_manager.h"
#include "game/run/run_setup.h"

namespace game {

using namespace engine;

namespace {
constexpr float LongestSpawnDelay = 2;  // seconds, by chance
constexpr double BreathBeforeFight = 0.5;

int WeightOf(const EnemyEntity& enemy) { return enemy.EnemyArchetype ? enemy.EnemyArchetype->Weight : 0; }
}  // namespace

void AFightRoomController::SpawnNextWave(bool hasSpawnAnimation, bool hasAggro) {
  if (CurrentWaveId >= static_cast<int>(EnemyWaves.size())) return;
  // A copy: whoever comes may end the fight.
  for (const auto& enemy : std::vector(EnemyWaves[CurrentWaveId].Enemies))
    Call(enemy, {.Origin = EnemySpawnOrigin::FightRoomWave,
                 .HasSpawnAnimation = hasSpawnAnimation,
                 .HasAggro = hasAggro,
                 .MaximumDelay = LongestSpawnDelay});
}

void AFightRoomController::Call(const EnemyConfiguration& enemy, EnemySpawning spawning) {
  int weight = enemy.EnemyArchetype ? enemy.EnemyArchetype->Weight : 0;
  CurrentEnemiesWeight += weight;
  ++_expectedEnemies;
  auto hasCome = std::make_shared<bool>(false);
  spawning.ExtraSetup = [self = Ref(this), hasCome, setUp = spawning.ExtraSetup](EnemyEntity& newcomer) {
    *hasCome = true;
    if (setUp) setUp(newcomer);
    if (self->IsOver()) Kill(&newcomer);
  };
  RoutineHandle arrival;
  Guarded(_floorGenerator.Get(), "calling an enemy",
          [&] { arrival = Managers::Fighters->SpawnEnemy(enemy, std::move(spawning)); });
  _floorGenerator->StartRoutine(Expect(hasCome, arrival, enemy.EnemyConfig, weight));
}

Routine AFightRoomController::Expect(std::shared_ptr<bool> hasCome, RoutineHandle arrival,
                                     Ref<EnemyConfig> enemy, int weight) {
  co_await Until([hasCome, hasEnded = Ended(arrival).isOver] { return *hasCome || hasEnded(); });
  --_expectedEnemies;
  if (*hasCome)
    EndFightIfWon();
  else
    EnemyFell(enemy, weight);
}

void AFightRoomController::RegisterEnemy(EnemyEntity& enemy) {
  AliveEnemies.push_back(&enemy);
  enemy.Fighter->OnDeath += {this, [this, fallen = Ref<EnemyEntity>(&enemy)] {
                               if (fallen) OnEnemyDeath(*fallen);
                             }};
  _floorGenerator->StartRoutine(NoticeLoss(&enemy, enemy.EnemyConfig, WeightOf(enemy)));
}

Routine AFightRoomController::NoticeLoss(Ref<EnemyEntity> enemy, Ref<EnemyConfig> config, int weight) {
  co_await Until([enemy] { return !enemy; });
  if (std::erase(AliveEnemies, enemy) > 0) EnemyFell(config, weight);
}

void AFightRoomController::OnEnemyDeath(EnemyEntity& enemy) {
  std::erase(AliveEnemies, Ref<EnemyEntity>(&enemy));
  EnemyFell(enemy.EnemyConfig, WeightOf(enemy));
}

void AFightRoomController::EnemyFell(const Ref<EnemyConfig>&, int weight) {
  CurrentEnemiesWeight -= weight;
  EndFightIfWon();
  if (IsOver() || !HasNextWave()) return;
  if (EnemyWaves[CurrentWaveId].WeightToRespawn < CurrentEnemiesWeight && IsAnybodyHere()) return;
  ++CurrentWaveId;
  SpawnNextWave(true, true);
}

void AFightRoomController::EndFightIfWon() {
  if (IsAnybodyLeft() || !Reach(RoomStage::Won)) return;
  Managers::Fx->FreezeFramesThenScreenShake(FreezeFrameType::OnLastEnemyKilled, ScreenShakeType::Big);
  _floorGenerator->RoomCleared(true, false);
}

void AFightRoomController::StartFight() {
  Engage();
  EndFightIfWon();  // nobody may have come
}

bool AFightRoomController::IsDown(const Ref<EnemyEntity>& enemy) {
  return !enemy || enemy->Fighter->IsDead();
}

void AFightRoomController::Kill(const Ref<EnemyEntity>& enemy) {
  if (!IsDown(enemy)) Managers::Fighters->FighterDied(*enemy->Fighter);
}

void AFightRoomController::Engage() {
  SetAggro(true);
  if (auto pet = Managers::Player->ActivePet) pet->StartAction(PetActionType::Combat);
}

void AFightRoomController::SetAggro(bool hasAggro) {
  for (const auto& enemy : std::vector(AliveEnemies))
    if (enemy) enemy->SetAggro(hasAggro);
}

void AFightRoomController::ClearRoom() {
  Reach(RoomStage::Won);
  EnemyWaves.clear();
  for (const auto& enemy : std::exchange(AliveEnemies, {})) {
    if (!enemy) continue;
    Managers::Fighters->UnregisterFighter(*enemy->Fighter);
    enemy->Fighter->SetIsDead(true);  // for blows that land in this frame
    Destroy(enemy->Owner());
  }
  bool isBossFight = RoomType == RoomType::Boss;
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
  if (RoomState() == RoomState::Cleared) {  // where nothing hurts him
    fighter->ActionsAuthorizer.ResetAllActionBlockers(ActionBlockerOrigin::All);
    co_return;
  }
  if (fighter->IsDead())
    player->SetSprintState(false);
  else
    co_await player->PrepareForFight(true);
  co_await Seconds(BreathBeforeFight);
  StartFight();
}

std::vector<EnemyConfiguration> AFightRoomController::EnemiesOf(const EnemyWaveConfig& wave,
                                                                const RunSetupController& runSetup,
                                                                const SingleRoomConfig& room) {
  std::vector<EnemyConfiguration> enemies;
  for (const auto& [config, spawnId] : wave.EnemySpawnConfigs)
    if (config && spawnId >= 0 && spawnId < std::ssize(room.EnemySpawns))
      enemies.push_back({config,
                         config->Archetype(),
                         runSetup.CurrentRoom().EnemiesLevel,
                         runSetup.DifficultyAscensionLevel,
                         {},
                         room.EnemySpawns[spawnId]->Owner().Position()});
    else
      Log::Error(fmt::format("{} can't come: the room has no place {}",
                             config ? config->AssetName() : "An enemy that doesn't exist", spawnId),
                 room.Name());
  return enemies;
}

void AFightRoomController::AssignProgressionLootToEnemies(const RunSetupController& runSetup) {
  std::vector<EnemyConfiguration*> all, waiting;
  for (auto& wave : EnemyWaves)
    for (auto& enemy : wave.Enemies) all.push_back(&enemy);
  if (all.empty()) return;
  for (const auto& [itemId, amount] : runSetup.CurrentRoom().ProgressionLoots) {
    if (waiting.empty()) waiting = all;
    auto* chosen = RandomElement(waiting, &DeterministicRandom::Generation);
    chosen->ItemsToLoot.push_back({itemId, amount});
    std::erase(waiting, chosen);
  }
}

}  // namespace game
