#pragma once

#include "game/combat/skills/aim_skill_behaviours.h"
#include "game/combat/statuses/status_effect.h"

// What skills and statuses do only in a boss fight.

namespace game {

// Has a boss fight send for one that it keeps in store. Nothing happens elsewhere.
class SpawnEnemyFromBossFightPoolStatusEffect : public StatusEffect {
 public:
  AUTHORED(StatusEffect, _school, _spawnId, _hasSpawnAnimation, _hasAggro, _killEnemyOnPhaseEnd, _delay,
           _isBoss)
  void ApplyEffect(Ref<FighterEntity> target, const StatusContextPtr& status,
                   const OriginPtr& origin) override;

 private:
  School _school = School::Cosmos;
  int _spawnId = 0;  // which of the room's places
  bool _hasSpawnAnimation = false, _hasAggro = false, _killEnemyOnPhaseEnd = false;
  float _delay = 0;
  bool _isBoss = false;
};

class AimForClosestBossSkillBehaviour : public WaitingSkillBehaviour {
 public:
  AUTHORED(WaitingSkillBehaviour)
  void ExecuteBehaviour(Ref<FighterEntity> target, OriginPtr origin, Done onBehaviourEnd) override;
};

}  // namespace game
