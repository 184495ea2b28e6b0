#include "game/player/player_manager.h"

#include "engine/template.h"
#include "game/combat/runes/bi_elem_config.h"
#include "game/core/managers.h"
#include "game/core/sound/sound_manager.h"
#include "game/fighters/feedback/fighter_health_bar_handler.h"
#include "game/fighters/fighter_animations_handler.h"
#include "game/fighters/fighter_entity.h"
#include "game/fighters/movement/fighter_movement_handler.h"
#include "game/fighters/pet_entity.h"
#include "game/pets_and_trees/pet_skin_config.h"
#include "game/player/player_entity.h"

namespace game {

using namespace engine;

REGISTER_TYPE(PlayerManager);

namespace {
constexpr float TimeOnTheFloor = 2, TimeToRevive = 0.5f;
}

void PlayerManager::OnCreated() { Managers::Player = this; }

void PlayerManager::OnPlayerDeath(bool) {
  if (!_player->Fighter()->IsDead()) StartRoutine(StandUpAgain());
}

void PlayerManager::EquipFollowerPet(const Ref<PetSkinConfig>& petConfig,
                                     std::optional<Vec2> distanceFromPlayer, bool playPetSound) {
  Vec2 offset = distanceFromPlayer.value_or(Vec2{1, 0});
  if (ActivePet) {
    if (!distanceFromPlayer) offset = ActivePet->Owner().Position() - _player->Owner().Position();
    Destroy(ActivePet->Owner());
    ActivePet = nullptr;
  }
  if (Managers::SoundManager) Managers::SoundManager->UpdateEquippedPetBanks();
  if (!petConfig) return;
  auto& pet = Instantiate(petConfig->PetPrefab().Load()->Owner());
  pet.SurviveSceneChanges();
  ActivePet = pet.Find<PetEntity>();
  ActivePet->InitializePetConfig(petConfig);
  ActivePet->TeleportBesidePlayer(offset);
  ActivePet->StartAction(PetActionType::FollowPlayer);
  if (playPetSound) ActivePet->PlayPetSound(-1);
}

const RunReviveConfig* PlayerManager::GetCurrentReviveConfig() const {
  const RunReviveConfig* best = nullptr;
  for (const auto& revive : AvailableReviveConfig) {
    auto used = _usedRevives.find(revive.Id());
    bool isLeft = (used == _usedRevives.end() ? 0 : used->second) < revive.UsageAmount();
    if (isLeft && (!best || revive.Priority() > best->Priority())) best = &revive;
  }
  return best;
}

// There is nothing to lose in the training room: who has no second chance left only lies longer.
Routine PlayerManager::StandUpAgain() {
  Ref<FighterEntity> fighter = _player->Fighter();
  const auto* revive = GetCurrentReviveConfig();
  bool isRevived = revive && revive->ActivatesAutomatically();
  if (isRevived) ++_usedRevives[revive->Id()];
  float part = isRevived ? static_cast<float>(revive->RegeneratedHealthPercentage()) / 100 : 1;
  fighter->SetIsDead(true);
  fighter->ActionsAuthorizer.AddAllActionBlockers(ActionBlockerOrigin::External);
  fighter->InterruptCurrentAction(true, true);
  if (fighter->Animations) fighter->Animations->PlayAnimation("Death", "Death", true, true);
  if (ActivePet) ActivePet->StartAction(PetActionType::Death);
  if (fighter->HpBar) fighter->HpBar->Owner().SetActive(false);
  co_await Seconds(isRevived ? TimeToRevive : TimeOnTheFloor);

  fighter->SetIsDead(false);
  fighter->ActionsAuthorizer.ResetAllActionBlockers(ActionBlockerOrigin::All);
  fighter->Attributes.SetCurrentAmount(AttributeType::Hp, fighter->MaxHp() * part);
  if (fighter->Animations) fighter->Animations->PlayAnimation("Idle", "Idle", true);
  if (ActivePet) ActivePet->StartAction(PetActionType::Combat);
  if (fighter->HpBar) fighter->HpBar->Owner().SetActive(true);
}

}  // namespace game
