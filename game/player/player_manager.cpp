#include "game/player/player_manager.h"

#include <algorithm>

#include "engine/template.h"
#include "engine/world.h"
#include "game/app/saves/save_manager.h"
#include "game/combat/runes/bi_elem_config.h"
#include "game/combat/runes/passive_config.h"
#include "game/core/managers.h"
#include "game/core/scenes/scene_load_manager.h"
#include "game/core/sound/sound_manager.h"
#include "game/core/tables/data_tables_manager.h"
#include "game/fighters/feedback/fighter_status_icons_handler.h"
#include "game/fighters/feedback/fx_manager.h"
#include "game/fighters/fighter_animations_handler.h"
#include "game/fighters/fighter_entity.h"
#include "game/fighters/fighter_statuses_handler.h"
#include "game/fighters/movement/fighter_movement_handler.h"
#include "game/pets_and_trees/battle_pet_config.h"
#include "game/pets_and_trees/pet_skin_config.h"
#include "game/pets_and_trees/pets_controller.h"
#include "game/player/hud/player_basic_inputs_ui_handler.h"
#include "game/player/hud/player_combat_inputs_ui_handler.h"
#include "game/player/hud/player_in_run_hud_handler.h"
#include "game/player/pet_entity.h"
#include "game/player/player_entity.h"
#include "game/player/player_inputs_manager.h"
#include "game/progression/character_progression_config.h"
#include "game/progression/gear_system_controller.h"
#include "game/progression/guild_controller.h"
#include "game/progression/progression_manager.h"
#include "game/progression/unlockable_mechanic_config.h"
#include "game/run/run_manager.h"
#include "game/run/run_setup.h"
#include "game/run/run_specific_config.h"
#include "game/save/run_records.h"
#include "game/story/cutscenes/cutscenes_manager.h"
#include "game/ui/framework/global_ui_manager.h"

namespace game {

using namespace engine;

REGISTER_TYPE(PlayerManager);

namespace {
constexpr float TimeToReviveScreen = 2, TimeToDefeat = 1.5f;
constexpr Vec2 PetPlace{1, 0};

bool IsInRun() { return Managers::Run->CurrentRunState() == CurrentRunState::InRun; }
}  // namespace

void PlayerManager::OnCreated() {
  Managers::Player = this;
  ResetInRunInventory();
  World::Current().SceneUnloaded += {this, [this](const std::string&) { InputsWhileFallen.Release(); }};
}

void PlayerManager::InitializePlayer() {
  _player->EquipCharacter(*Managers::Progression->Guild->CurrentCharacter());
  _player->UpdatePlayerSequenceIndex(0, false);
  if (!std::exchange(_playerIsInitialized, true))
    _player->Fighter()->Attributes.AddAttributeChangedCallback(AttributeType::Hp,
                                                               {this, &PlayerManager::PlayerIsHit});
  if (const auto& pets = Managers::Progression->Pets; pets && pets->CurrentPetSkin)
    EquipFollowerPet(pets->CurrentPetSkin, PetPlace, false);
}

void PlayerManager::InitializeForHub() {
  StopRoutine(_afterDeath);
  ActiveLootBonuses.clear();
  _player->InitializeForHub();
  AvailableReviveConfig.clear();
  _usedRevivesOutsideRuns.Clear();
  // Whoever could have one and has chosen none walks alone, also after somebody came along for a while.
  if (const auto& pets = Managers::Progression->Pets; pets && pets->Config->PetsUmc->IsUnlocked())
    EquipFollowerPet(pets->CurrentPetSkin, PetPlace, false);
  if (ActivePet) ActivePet->InitializeForHub();
}

void PlayerManager::InitializeForNewRun(const RunSpecificConfig& runSpecifics) {
  StopRoutine(_afterDeath);
  ActiveLootBonuses.clear();
  _player->InitializeForNewRun(runSpecifics);
  if (ActivePet) ActivePet->InitializeForNewRun();
}

void PlayerManager::RestoreCurrentRunState(const SerializableOngoingRunState& saved,
                                           const RunSetupController& runSetup) {
  StopRoutine(_afterDeath);
  ActiveLootBonuses.clear();
  _player->RestoreCurrentRunState(saved, runSetup);
  if (ActivePet) ActivePet->RestoreCurrentRunState();
}

void PlayerManager::ResetInRunInventory() {
  InRunInventory = MakeShared<InventoryController>(nullptr, InventoryType::InRun);
  bool hasGear = Managers::DataTables && Managers::DataTables->GearSlots.HasKey();
  InRunGear = hasGear ? MakeShared<GearSystemController>(nullptr, InventoryType::InRun) : nullptr;
}
void PlayerManager::RestoreInRunInventory(const SerializableInventoryState& inventory,
                                          const SerializableGearSystemState& gear) {
  InRunInventory = MakeShared<InventoryController>(&inventory, InventoryType::InRun);
  InRunGear = MakeShared<GearSystemController>(&gear, InventoryType::InRun);
}

// The pet.

void PlayerManager::EquipFollowerPet(const Ref<PetSkinConfig>& petConfig,
                                     std::optional<Vec2> distanceFromPlayer, bool playPetSound) {
  Vec2 offset = distanceFromPlayer.value_or(PetPlace);
  if (ActivePet) {
    if (!distanceFromPlayer) offset = ActivePet->Owner().Position() - _player->Owner().Position();
    Destroy(ActivePet->Owner());
    ActivePet = nullptr;
  }
  Managers::SoundManager->UpdateEquippedPetBanks();
  if (!petConfig) return;
  auto& pet = Instantiate(petConfig->PetPrefab().Load()->Owner());
  pet.SurviveSceneChanges();
  ActivePet = pet.Find<PetEntity>();
  ActivePet->InitializePetConfig(petConfig);
  ActivePet->TeleportBesidePlayer(offset);
  ActivePet->StartAction(PetActionType::FollowPlayer);
  if (playPetSound) ActivePet->PlayPetSound(-1);
}

// Rooms.

void PlayerManager::PlayerEnteredRoom() {
  auto& fighter = *_player->Fighter();
  _player->UpdatePlayerSequenceIndex(0, false);
  _player->ResetCharacterSkillCharges();
  fighter.Shadow->Owner().SetActive(true);
  if (!fighter.IsDead()) {
    fighter.Halt();  // a held button strikes even before the room is there
    fighter.Animations->PlayAnimation("Idle", "Idle", true);
  }
  if (ActivePet) {
    ActivePet->PlayAnimation("Idle");
    ActivePet->StartAction(PetActionType::FollowPlayer);
  }
  fighter.Statuses->ApplyOnAreaStartStatuses();
  Managers::Run->ApplyPlayerRunModifierStatuses();
  OnPlayerEnteredRoom.Invoke();
}

void PlayerManager::SetPlayerPosition(Vec2 position) {
  _player->Fighter()->Movement->TeleportToPosition(position);
}

Routine PlayerManager::PlayCelebrationAnimation() {
  InputsHold rest(UiInputsState::Base, NoActions);
  co_await _player->StopPlayerActions();
  if (ActivePet) ActivePet->StartAction(PetActionType::Celebrate);
  co_await _player->HandleRoomEndAnimation();
}

void PlayerManager::ToggleButtons(bool isActive) {
  if (BasicInputsUi) BasicInputsUi->Show(isActive);
  if (CombatInputsUi) CombatInputsUi->Show(isActive);
}

AssetRef<SceneObject> PlayerManager::GetPlayerSequenceUiPrefab() const {
  const auto& character = *Managers::Progression->Guild->CurrentCharacter();
  if (Managers::Run && Managers::Run->CurrentRunState() != CurrentRunState::None)
    if (const auto& specifics = *Managers::Run->RunSetup->SpecificConfig; specifics.OverrideInitialSequence())
      if (const auto* own = specifics.OverriddenInitialSequenceForCharacter(character.Id()))
        return own->SequenceUiObject();
  return character.InGameElements->SequenceDisplayerUi;
}

// Wounds and death.

void PlayerManager::PlayerIsHit(const AttributeChange& change) {
  bool isLoss = change.OldAmount && change.NewAmount && *change.OldAmount > *change.NewAmount;
  if (!isLoss || !IsInRun() || !Hud) return;
  Managers::SoundManager->OnPlayerHit(
      Managers::Progression->Guild->CurrentCharacter()->InGameElements->OnHitEvent);
  if (ActivePet) ActivePet->PlayPetSound(0.1f);
  Managers::Fx->HapticFeedback(HapticFeedbackType::Medium);
  Hud->ActivatePlayerHitOverlay();
}

OrderedMap<std::string, int>& PlayerManager::UsedRevives() const {
  return IsInRun() && Managers::Run->RunSetup ? Managers::Run->RunSetup->UsedRevives
                                              : _usedRevivesOutsideRuns;
}

const RunReviveConfig* PlayerManager::GetCurrentReviveConfig() const {
  const RunReviveConfig* best = nullptr;
  for (const auto& revive : AvailableReviveConfig) {
    const int* used = UsedRevives().Find(revive.Id());
    bool isLeft = (used ? *used : 0) < revive.UsageAmount();
    if (isLeft && (!best || revive.Priority() > best->Priority())) best = &revive;
  }
  return best;
}

// One death has one outcome. Only the end of the whole run comes in between.
void PlayerManager::OnPlayerDeath(bool isRunReset) {
  auto& fighter = *_player->Fighter();
  if (fighter.IsDead() && !isRunReset) return;
  bool liesThere = fighter.IsDead() && !_player->IsReviving();
  _player->CancelRevive();
  StopRoutine(_afterDeath);

  fighter.Halt();
  fighter.SetIsDead(true);
  if (!liesThere) fighter.Animations->PlayAnimation("Death", "Death", true, true);
  fighter.Statuses->RemoveStatusesOnFighterDeath();
  fighter.ActionsAuthorizer.AddAllActionBlockers(ActionBlockerOrigin::External);
  if (fighter.StatusIcons) fighter.StatusIcons->RemoveAllIcons();
  Managers::PlayerInputs->CancelActionButtonsUsage();
  fighter.Attributes.SetCurrentAmount(AttributeType::GreyHp, 0);
  if (ActivePet) ActivePet->StartAction(PetActionType::Death);
  InputsWhileFallen.TakeOver();
  Managers::SaveManager->UpdatePlayerAttributesAndTimerAndReviveInOnGoingRunState();
  Managers::SoundManager->OnPlayerDied();

  const auto* revive = GetCurrentReviveConfig();
  bool canRevive = revive && !isRunReset && _reviveUnlocker->IsUnlocked();
  if (canRevive && revive->ActivatesAutomatically())
    _player->RevivePlayer(*revive, 0);
  else if (canRevive && IsInRun())
    _afterDeath = StartRoutine(AskForRevive());
  else
    _afterDeath = StartRoutine(EndRunSoon(isRunReset));
}

Routine PlayerManager::AskForRevive() {
  co_await Seconds(TimeToReviveScreen);
  co_await Until([] { return !IsCutsceneRunning(); });  // his time to decide doesn't run meanwhile
  InputsWhileFallen.Release();
  if (IsInRun()) Managers::GlobalUi->ShowSceneView(LuiViewType::Revive);
}

Routine PlayerManager::EndRunSoon(bool isRunReset) {
  co_await Seconds(TimeToDefeat);
  if (Managers::Run->CurrentRunState() != CurrentRunState::None) {
    Managers::Run->RunEndDefeat(isRunReset);
  } else {  // nothing was at stake: the room begins anew
    InputsWhileFallen.Release();
    Managers::SceneLoad->ShowBlackOverlayThenLoadScene(World::Current().CurrentScene(), -1);
  }
}

Ref<PlayerEntity> CurrentPlayer() { return Managers::Player ? Managers::Player->Player() : nullptr; }
Ref<FighterEntity> CurrentPlayerFighter() {
  auto player = CurrentPlayer();
  return player ? player->Fighter() : nullptr;
}

}  // namespace game
