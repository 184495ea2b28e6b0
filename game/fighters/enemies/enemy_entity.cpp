#include "game/fighters/enemies/enemy_entity.h"

#include <algorithm>

#include "engine/template.h"
#include "game/combat/statuses/status_core.h"
#include "game/core/managers.h"
#include "game/fighters/currency_loot_drop_handler.h"
#include "game/fighters/destructible_entity.h"
#include "game/fighters/enemies/ai_state_machine.h"
#include "game/fighters/enemies/enemy_waves.h"
#include "game/fighters/feedback/cameras_manager.h"
#include "game/fighters/feedback/fighter_health_bar_handler.h"
#include "game/fighters/fight/fight_floor.h"
#include "game/fighters/fight/fight_rules.h"
#include "game/fighters/fighter_entity.h"
#include "game/fighters/fighter_skills_handler.h"
#include "game/fighters/fighter_statuses_handler.h"
#include "game/fighters/movement/fighter_movement_handler.h"

namespace game {

using namespace engine;

REGISTER_TYPE(EnemyArchetype);
REGISTER_TYPE(EnemyConfig);
REGISTER_TYPE(EnemyEntity, FighterEntity);
REGISTER_TYPE(EnemySpawn);
REGISTER_TYPE(EnemyWavesConfig);
REGISTER_TYPE(DestructibleEntity, FighterEntity);

Ref<EnemyConfig> EnemyArchetype::GetEnemyConfig(School school, int index) const {
  if (EnemyArchetypeVariants.empty()) return nullptr;
  if (!HasVariantsForEachSchool)
    return EnemyArchetypeVariants[static_cast<size_t>(index) % EnemyArchetypeVariants.size()];
  auto found = std::ranges::find_if(EnemyArchetypeVariants,
                                    [&](const auto& variant) { return variant->School() == school; });
  return found == EnemyArchetypeVariants.end() ? nullptr : *found;
}

std::vector<std::string> EnemyArchetype::SoundBanks() const {
  std::vector<std::string> banks;
  for (const auto& variant : EnemyArchetypeVariants) banks.push_back(variant->SoundBank());
  return banks;
}

std::vector<Ref<EnemyArchetype>> EnemyConfig::Archetypes() const {
  std::vector<Ref<EnemyArchetype>> archetypes{_archetype};
  std::ranges::copy(_additionalArchetypes, std::back_inserter(archetypes));
  std::erase_if(archetypes, [](const auto& archetype) { return !archetype; });
  return archetypes;
}

void EnemyEntity::OnCreated() { Fighter = Find<FighterEntity>(); }

void EnemyEntity::InitializeEnemy(Ref<game::EnemyConfig> enemyConfig, Ref<game::EnemyArchetype> archetype,
                                  int scalingLevel, int ascensionLevel,
                                  const std::vector<ItemToLoot>& itemsToLoot) {
  EnemyConfig = enemyConfig;
  EnemyArchetype = archetype;
  SkillsHandler = Find<EnemySkillsHandler>();
  CurrencyLootDropHandler = Find<game::CurrencyLootDropHandler>();
  AiStateMachine = Find<game::AiStateMachine>();

  Fighter->InitializeEnemyFighter(enemyConfig->ShieldCategory(), enemyConfig->School(), scalingLevel,
                                  ascensionLevel, *enemyConfig->InitialAttributes());
  if (Fighter->Skills)
    for (const auto& skill : Fighter->Skills->Skills) skill->SetScalingLevel(scalingLevel);
  if (SkillsHandler) {
    SkillsHandler->CooldownReduction = FightRules::CooldownFactor(ascensionLevel);
    SkillsHandler->StartFight();
  }
  if (CurrencyLootDropHandler) {
    for (const auto& item : itemsToLoot)
      CurrencyLootDropHandler->AddItemToRegisteredLoot(item.ItemId, item.Amount);
    Fighter->OnDeath += {CurrencyLootDropHandler.Get(), &CurrencyLootDropHandler::DropRegisteredLoot};
  }
  JoinCamera();
  Fighter->HarmAuthorizer.GrantHarmImmunity(_harmImmunities);
  ApplyStartingStatuses();
  if (AiStateMachine) AiStateMachine->StartAi(*this);
}

void EnemyEntity::JoinCamera() {
  if (_doNotAddToCameraTargetGroup || FightFloor::LeavesCameraToPlayer() || !Managers::Cameras) return;
  Managers::Cameras->AddEnemyFighterToTargetGroup(*Fighter);
  Fighter->OnDeath += {this, &EnemyEntity::LeaveCamera};
}

void EnemyEntity::LeaveCamera() {
  if (Managers::Cameras) Managers::Cameras->RemoveEnemyFighterFromTargetGroup(*Fighter);
}

void EnemyEntity::ApplyStartingStatuses() {
  if (!Fighter->Statuses) return;
  for (const auto& status : _startingStatus)
    Fighter->Statuses->ApplyStatus({.Caster = Fighter, .Status = status.GetStatus(Fighter), .Origin = {}});
  FightRules::GiveStatusesOfAllEnemies(*Fighter);
}

void EnemyEntity::SetAggro(bool hasAggro) {
  if (AiStateMachine) AiStateMachine->HasAggro = hasAggro;
}

void EnemyEntity::DeactivateEnemy() {
  if (Fighter->IsDead()) return;
  SetAggro(false);
  if (Fighter->Statuses) Fighter->Statuses->RemoveAllStatuses();
  Fighter->Halt();
  if (Fighter->Movement) Fighter->Movement->StopMovement();
  if (Fighter->HpBar) Fighter->HpBar->Owner().SetActive(false);
  Fighter->HarmAuthorizer.GrantTotalImmunity();
  Fighter->ActionsAuthorizer.AddActionBlockers(ActionBlockerOrigin::External, {FighterActionType::Cast});
  if (AiStateMachine) AiStateMachine->StopAi();
}

void DestructibleEntity::OnCreated() {
  Fighter = Find<FighterEntity>();
  CurrencyLootDropHandler = Find<game::CurrencyLootDropHandler>();
}

void DestructibleEntity::InitializeDestructibleEntity() {
  Fighter->InitializeEnemyFighter(EnemyShieldCategory::None, School::None, FightRules::EnemiesLevel(),
                                  FightRules::DifficultyAscensionLevel(), *InitialAttributes);
  Fighter->OnDeath += {CurrencyLootDropHandler.Get(), &CurrencyLootDropHandler::DropRegisteredLoot};
}

}  // namespace game
