#pragma once

#include "game/combat/effects/combat_effect.h"
#include "game/combat/statuses/status_effect.h"
#include "game/core/texts/describable.h"
#include "game/fighters/fight/fighters_manager.h"
#include "game/fighters/fight/target_selection.h"

// Effects that bring fighters into the fight, and those that remove somebody from it.

namespace game {

class ReaperSoulSpawnConfig;

// Whose school the summoned ones have.
enum class SpawnSchoolType {
  Major = 0,  // of the area
  Any = 1,    // of those that the player has, by chance
  FighterSchool = 2
};

// Summons enemies of one family around somebody.
class SpawnFighterCombatEffect : public InstantCombatEffect, public IDescribableSubItem {
 public:
  enum class SpawnTarget { Target = 0, Instantiator = 1 };
  AUTHORED(InstantCombatEffect, _enemyArchetype, _enemiesAmount, _registerEnemiesInRoom, _minSpawnDelay,
           _maxSpawnDelay, _spawnSchool, _spawnTarget, _validPositionParameters,
           _applyStatusWhenTargetInstantiated, _status, _mostAliveOfArchetype)

  std::vector<EnemyConfiguration> HandleSpawnType(const Ref<FighterEntity>& caster,
                                                  const Ref<FighterEntity>& target,
                                                  const EffectsOriginExtraData& origin) const;
  std::vector<DescriptionToken> DescriptionSubTokens(Ref<FighterEntity> fighter) const override;

 protected:
  void Apply(const Ref<FighterEntity>& caster, const Ref<FighterEntity>& target,
             const OriginPtr& origin) override;

 private:
  Ref<EnemyArchetype> _enemyArchetype;
  int _enemiesAmount = 0;
  bool _registerEnemiesInRoom = true;
  float _minSpawnDelay = 0, _maxSpawnDelay = 2;  // seconds
  SpawnSchoolType _spawnSchool = SpawnSchoolType::Major;
  SpawnTarget _spawnTarget = SpawnTarget::Target;
  AroundTargetValidPositionParameters _validPositionParameters;
  bool _applyStatusWhenTargetInstantiated = false;
  StatusPicker _status;
  int _mostAliveOfArchetype = 0;  // it calls no more than that; 0 is no limit

  int AmountToSpawn() const;
  Vec2 Middle(const FighterEntity& caster, const Ref<FighterEntity>& target) const;
};

class SpawnFighterStatusEffect : public StatusEffect, public IDescribableSubItem {
 public:
  enum class SpawnTarget { Caster = 0, Target = 1 };
  AUTHORED(StatusEffect, _enemyArchetype, _enemiesAmount, _registerEnemiesInRoom, _spawnType, _target,
           _minRandomDelay, _maxRandomDelay, _applyStatusWhenTargetInstantiated, _status,
           _validPositionParameters)

  std::vector<EnemyConfiguration> HandleSpawnType(const Ref<FighterEntity>& caster,
                                                  const Ref<FighterEntity>& target) const;
  void ApplyEffect(Ref<FighterEntity> target, const StatusContextPtr& status,
                   const OriginPtr& origin) override;
  std::vector<DescriptionToken> DescriptionSubTokens(Ref<FighterEntity> fighter) const override;

 private:
  Ref<EnemyArchetype> _enemyArchetype;
  int _enemiesAmount = 0;
  bool _registerEnemiesInRoom = true;
  SpawnSchoolType _spawnType = SpawnSchoolType::Major;
  SpawnTarget _target = SpawnTarget::Caster;
  float _minRandomDelay = -1, _maxRandomDelay = -1;  // seconds
  bool _applyStatusWhenTargetInstantiated = false;
  StatusPicker _status;
  AroundTargetValidPositionParameters _validPositionParameters;
};

// Sends souls from somebody to whoever began all this.
class SpawnReaperSoulCombatEffect : public InstantCombatEffect {
 public:
  AUTHORED(InstantCombatEffect, _soulAmount)

  Routine ApplyEffectOnProjectile(Ref<FighterEntity> caster, Ref<ProjectileBehaviour> projectile,
                                  OriginPtr origin, Done onEffectEnd) override;
  static void SpawnSoul(Vec2 position, const EffectsOriginExtraData& origin,
                        const ReaperSoulSpawnConfig& config);

 protected:
  void Apply(const Ref<FighterEntity>& caster, const Ref<FighterEntity>& target,
             const OriginPtr& origin) override;

 private:
  int _soulAmount = 1;
};

class SpawnReaperSoulStatusEffect : public StatusEffect, public IDescribableSubItem {
 public:
  AUTHORED(StatusEffect, _soulAmount)
  void ApplyEffect(Ref<FighterEntity> target, const StatusContextPtr& status,
                   const OriginPtr& origin) override;
  std::vector<DescriptionToken> DescriptionSubTokens(Ref<FighterEntity> fighter) const override;

 private:
  int _soulAmount = 1;
};

class DestroyFighterCombatEffect : public InstantCombatEffect {
 public:
  AUTHORED(InstantCombatEffect)

 protected:
  void Apply(const Ref<FighterEntity>& caster, const Ref<FighterEntity>& target,
             const OriginPtr& origin) override;
};

class DestroySelfCombatEffect : public CombatEffect {
 public:
  AUTHORED(CombatEffect, _delay)
  Routine ApplyEffect(Ref<FighterEntity> caster, Ref<FighterEntity> target, OriginPtr origin,
                      Done onEffectEnd) override;

 private:
  float _delay = 0;
};

// Fighters it lets be, and whatever should follow doesn't.
class DestroyProjectilesCombatEffect : public CombatEffect {
 public:
  AUTHORED(CombatEffect)
  Routine ApplyEffect(Ref<FighterEntity>, Ref<FighterEntity>, OriginPtr, Done) override { co_return; }
  Routine ApplyEffectOnProjectile(Ref<FighterEntity> caster, Ref<ProjectileBehaviour> projectile,
                                  OriginPtr origin, Done onEffectEnd) override;
  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override;
};

}  // namespace game
