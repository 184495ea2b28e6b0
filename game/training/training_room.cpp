/*
 * Brings the player into the training room and keeps enemies coming. TrainingProgress loads the
 * save unless that has been done, builds the progression from it, places the player and, on the
 * first load, takes up an ongoing run. TrainingRoom then sets up camera, crates and pet and starts
 * an endless routine of waves, which asks the trials whether the room is resting. TrainingProgress
 * must start first, because the room already reads the progression.
 */
#include "game/training/training_room.h"

#include "engine/log.h"
#include "engine/template.h"
#include "engine/world.h"
#include "game/app/cash_shop_manager.h"
#include "game/app/start/start_screen_manager.h"
#include "game/core/managers.h"
#include "game/fighters/currency_loot_drop_handler.h"
#include "game/fighters/feedback/cameras_manager.h"
#include "game/fighters/feedback/fx_manager.h"
#include "game/fighters/fighter_entity.h"
#include "game/fighters/pet_entity.h"
#include "game/live/red_notifications_manager.h"
#include "game/pets_and_trees/pets_controller.h"
#include "game/player/player_entity.h"
#include "game/player/player_inputs_manager.h"
#include "game/player/player_manager.h"
#include "game/progression/guild_controller.h"
#include "game/progression/progression_manager.h"
#include "game/run/run_manager.h"
#include "game/save/full_save.h"
#include "game/save/save_manager.h"

namespace game {

using namespace engine;

REGISTER_TYPE(TrainingRoom);
REGISTER_TYPE(TrainingProgress);

namespace {
constexpr int CoinsInACrate = 3;

void TellPet(PetActionType action) {
  if (auto pet = Managers::Player->ActivePet) pet->StartAction(action);
}
}  // namespace

void TrainingProgress::OnStarted() {
  // Must be read before LoadProgress, which sets this same flag; read afterwards, it would be true
  // on the first visit too and the run would not be resumed.
  bool isBack = Managers::SaveManager->HasInitializedProgressionObjects;
  StartRoutine(LoadProgress());  // at once, as long as nothing comes from a cloud
  PlacePlayer();
  if (!isBack) ResumeRun();
}

// Whoever left in the middle of one goes on there.
void TrainingProgress::ResumeRun() {
  auto run = Managers::SaveManager->GetOngoingRunData();
  if (run && !Managers::Run->ResumeRun(*run)) Managers::SaveManager->SetOngoingRunAside();
}

Routine TrainingProgress::LoadProgress() {
  auto& saves = *Managers::SaveManager;
  // On a later visit the progression is already there and is kept as it is.
  if (saves.HasInitializedProgressionObjects) co_return;
  if (!saves.FullSave && !saves.IsSaveBlockedByGameplay()) co_await saves.LoadSavedData();
  // The save of a newer game stays closed, and what is done without it is forgotten.
  Managers::Progression->Initialize(saves.FullSave ? *saves.FullSave : SerializableFullSaveState());
  Managers::RedNotifications->Initialize();
  // Without a save the flag stays false and the steps below are skipped, so the makeshift state is
  // not written out here, and the next start tries to load again.
  if (!saves.FullSave) co_return;
  saves.HasInitializedProgressionObjects = true;
  StartScreenManager::ApplySaveUpgrades();
  Managers::CashShop->InitializeStore();
  // Saving is released only after the upgrades have been applied, and the write comes last, once
  // the block is gone.
  saves.AllowSaving(SaveBlock::Upgrade);
  saves.WriteDefaultSaveFile();
}

void TrainingProgress::PlacePlayer() const {
  auto& manager = *Managers::Player;
  auto& player = *manager.Player();
  Managers::Run->IsLeavingRun = false;
  manager.InitializePlayer();
  manager.InitializeForHub();
  // Emptied before the class sequence is built, so that nothing from an earlier stay is left in
  // it.
  player.Sequence->ClearSequence();
  player.InitializeClassSequence(*Managers::Progression->Guild->CurrentCharacter());
  player.SetInitialLevelPosition(_playerPosition);
  player.SetSprintState(false);
  Managers::PlayerInputs->RestoreDefaultAuthorizationsForCurrentScene();
  manager.PlayerEnteredRoom();
}

void TrainingRoom::OnStarted() {
  if (_cameraBounds) Managers::Cameras->SetCameraConfiningBox(_cameraBounds);
  for (const auto& crate : _crates) {
    crate->InitializeDestructibleEntity();
    crate->CurrencyLootDropHandler->AddItemToRegisteredLoot(_loot, CoinsInACrate);
  }
  // The room's pet is only a stand-by: a skin that the player has chosen himself is not replaced.
  if (_pet && !Managers::Progression->Pets->CurrentPetSkin)
    Managers::Player->EquipFollowerPet(_pet, {}, true);
  if (_waves) StartRoutine(SendWaves());
}

int TrainingRoom::LivingWeight() {
  int weight = 0;
  // Adds up weights, not heads: two enemies of weight 1 and one of weight 3 give 5.
  for (const auto& fighter : Managers::Fighters->Fighters())
    if (fighter && fighter->Team == FighterTeam::Enemy)
      weight += fighter->Get<EnemyEntity>().EnemyConfig->Weight();
  return weight;
}

// Other rooms end before their dead take up much room.
void TrainingRoom::RemoveTheFallen() {
  // Gathered first and destroyed in a second loop, so that the world's list is not changed while
  // it is being walked.
  std::vector<SceneObject*> fallen;  // also those whom an enemy called
  for (const auto& object : World::Current().Objects())
    if (!object->IsActive() && object->Find<EnemyEntity>()) fallen.push_back(object.get());
  for (auto* enemy : fallen) Destroy(*enemy);
}

void TrainingRoom::Send(const EnemySpawnConfig& spawn) {
  // SpawnId is an index into the authored places. at() throws if there is no such place, also for
  // a negative id, which the cast turns into a huge number.
  const auto& place = _spawnPoints.at(static_cast<size_t>(spawn.SpawnId));
  const auto& enemy = place->OverrideSpawnedEnemy ? place->ForcedEnemy : spawn.EnemyConfig;
  Managers::Fighters->SpawnEnemy(
      {.EnemyConfig = enemy,
       .EnemyArchetype = enemy->Archetype(),
       .ItemsToLoot = _loot.empty() ? std::vector<ItemToLoot>() : std::vector{ItemToLoot{_loot, 1}},
       .SpawnPosition = place->Owner().Position()},
      {.MaximumDelay = 0.5f});
}

Routine TrainingRoom::SendWaves() {
  for (size_t wave = 0;; ++wave) {
    co_await Seconds(_timeBetweenWaves);
    // Asked once before each wave, so a rest begun in the middle of a fight holds back the next
    // wave but leaves the present enemies. Without trials there is no wait.
    co_await Until([this] { return !_trials || !_trials->IsResting(); });
    RemoveTheFallen();
    TellPet(PetActionType::Combat);
    // The count runs on and the remainder starts the list over: with 3 waves, wave 3 is index 0
    // again. The list must not be empty.
    for (const auto& spawn : _waves->Waves[wave % _waves->Waves.size()].EnemySpawnConfigs) Send(spawn);
    // Enemies may appear with a delay; counting at once could find the room still empty and take
    // the wave for beaten.
    co_await Seconds(_timeBetweenWaves);
    // A wave is over when the living weight has fallen to the limit, not necessarily to zero: with
    // a limit of 2, a last enemy of weight 2 may still stand.
    co_await Until([waves = _waves] { return LivingWeight() <= waves->WeightToRespawn; });
    TellPet(PetActionType::Celebrate);
    Managers::Fx->FreezeFramesThenScreenShake(FreezeFrameType::OnLastEnemyKilled, ScreenShakeType::Big);
  }
}

}  // namespace game
