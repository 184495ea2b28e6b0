#pragma once

#include <string>
#include <vector>

#include "engine/component.h"
#include "game/combat/statuses/status_picker.h"
#include "game/fighters/enemies/enemy_config.h"
#include "game/fighters/fighter_authorizers.h"

namespace game {

class AiStateMachine;
class CurrencyLootDropHandler;
class EnemySkillsHandler;
class FighterEntity;

struct ItemToLoot {
  std::string ItemId;
  int Amount = 0;
};

// What makes an enemy of a fighter.
class EnemyEntity : public engine::Component {
 public:
  AUTHORED(engine::Component, _doNotAddToCameraTargetGroup, _harmImmunities, _startingStatus, _preventDeath)

  // Once, right after it was made: levels it up, arms it, and wakes it.
  void InitializeEnemy(Ref<game::EnemyConfig> enemyConfig, Ref<game::EnemyArchetype> archetype,
                       int scalingLevel, int ascensionLevel, const std::vector<ItemToLoot>& itemsToLoot);
  void SetAggro(bool hasAggro);
  void DeactivateEnemy();  // it lives on, out of the fight

  bool IsBoss() const { return EnemyArchetype && EnemyArchetype->EnemyType() == EnemyType::Boss; }
  bool PreventDeath() const { return _preventDeath; }

  Ref<FighterEntity> Fighter;
  Ref<game::EnemyConfig> EnemyConfig;
  Ref<game::EnemyArchetype> EnemyArchetype;
  Ref<EnemySkillsHandler> SkillsHandler;
  Ref<game::CurrencyLootDropHandler> CurrencyLootDropHandler;
  Ref<game::AiStateMachine> AiStateMachine;

  void OnCreated() override;

 private:
  bool _doNotAddToCameraTargetGroup = false;
  std::vector<FighterHarmType> _harmImmunities;
  std::vector<StatusPicker> _startingStatus;
  bool _preventDeath = false;

  void JoinCamera();
  void LeaveCamera();
  void ApplyStartingStatuses();
};

}  // namespace game
