#include "game/combat/effects/spawn_effects.h"

#include <algorithm>

#include "engine/template.h"
#include "game/combat/effects/reaper_soul_spawn_config.h"
#include "game/combat/projectiles/projectile_behaviour.h"
#include "game/combat/skills/skill_behaviour.h"
#include "game/core/chance/random_picks.h"
#include "game/core/constants.h"
#include "game/core/managers.h"
#include "game/fighters/enemies/enemy_archetype.h"
#include "game/fighters/enemies/enemy_waves.h"
#include "game/fighters/feedback/fx_manager.h"
#include "game/fighters/fight/fight_floor.h"
#include "game/fighters/fight/fight_rules.h"
#include "game/fighters/fighter_entity.h"
#include "game/fighters/fighter_statuses_handler.h"

namespace game {

using namespace engine;

REGISTER_TYPE(SpawnFighterCombatEffect);
REGISTER_TYPE(SpawnFighterStatusEffect);
REGISTER_TYPE(SpawnReaperSoulCombatEffect);
REGISTER_TYPE(SpawnReaperSoulStatusEffect);
REGISTER_TYPE(DestroyFighterCombatEffect);
REGISTER_TYPE(DestroySelfCombatEffect);
REGISTER_TYPE(DestroyProjectilesCombatEffect);

namespace {

// Outside of a run, or before the player has anything, the summoned are of their summoner's school.
School ChooseSchool(SpawnSchoolType type, const FighterEntity& caster) {
  switch (type) {
    case SpawnSchoolType::Major:
      return FightRules::MajorSchool(caster.School);
    case SpawnSchoolType::Any: {
      auto schools = FightRules::AvailableSchools();
      return schools.empty() ? caster.School : RandomElement(schools);
    }
    case SpawnSchoolType::FighterSchool:
      return caster.School;
  }
  throw ArgumentOutOfRange("type", type);
}

struct Summons {
  const Ref<EnemyArchetype>& Archetype;
  int Amount;
  School School;
  int Level;
  Vec2 Middle;
  const AroundTargetValidPositionParameters& Place;
};

std::vector<EnemyConfiguration> ConfigurationsOf(const Summons& summons, const FighterEntity& caster) {
  std::vector<EnemyConfiguration> enemies;
  for (int i = 0; i < summons.Amount; ++i) {
    auto place = TargetSelectionUtils::TryGetValidPositionAroundTarget(
        caster.Owner().Position(), caster.Facing(), summons.Middle, summons.Place);
    if (!place) continue;
    enemies.push_back({.EnemyConfig = summons.Archetype->GetEnemyConfig(summons.School, i),
                       .EnemyArchetype = summons.Archetype,
                       .EnemyLevel = summons.Level,
                       .AscensionLevel = FightRules::DifficultyAscensionLevel(),
                       .SpawnPosition = *place});
  }
  return enemies;
}

// Each with the status, if there is one. Who comes after the end of the fight doesn't stay.
void Summon(const std::vector<EnemyConfiguration>& enemies, EnemySpawning spawning,
            const StatusApplication& status) {
  spawning.Origin = EnemySpawnOrigin::CombatEffect;
  spawning.ExtraSetup = [status](EnemyEntity& enemy) {
    auto& fighter = *enemy.Fighter;
    if (status.Status && fighter.Statuses) fighter.Statuses->ApplyStatus(status);
    if (FightFloor::IsFightWon()) Managers::Fighters->FighterDied(fighter);
  };
  for (const auto& enemy : enemies) Managers::Fighters->SpawnEnemy(enemy, spawning);
}

std::vector<DescriptionToken> TokensOf(const StatusPicker& status, const Ref<FighterEntity>& fighter) {
  auto picked = status.GetStatus(fighter);  // most summon without one
  return picked ? picked->DescriptionSubTokens(fighter) : std::vector<DescriptionToken>();
}

void Kill(const Ref<FighterEntity>& fighter) {
  if (fighter) Managers::Fighters->FighterDied(*fighter);
}

void SpawnSouls(int amount, const Ref<FighterEntity>& from, const EffectsOriginExtraData& origin) {
  const auto& config = Constants::ReaperSoulSpawnConfig();
  for (int i = 0; i < amount && from; ++i)
    SpawnReaperSoulCombatEffect::SpawnSoul(from->GraphicsCenter(config.SpawnParticleParameters().Height),
                                           origin, config);
}

}  // namespace

Vec2 SpawnFighterCombatEffect::Middle(const FighterEntity& caster, const Ref<FighterEntity>& target) const {
  switch (_spawnTarget) {
    case SpawnTarget::Target:
      return target ? target->Torso() : caster.Torso();
    case SpawnTarget::Instantiator:
      return Owner().Position();
  }
  throw ArgumentOutOfRange("_spawnTarget", _spawnTarget);
}

int SpawnFighterCombatEffect::AmountToSpawn() const {
  if (_mostAliveOfArchetype == 0) return _enemiesAmount;
  auto isOfArchetype = [this](const Ref<FighterEntity>& fighter) {
    auto* enemy = fighter->Find<EnemyEntity>();
    return enemy && enemy->EnemyArchetype == _enemyArchetype;
  };
  auto alive = static_cast<int>(std::ranges::count_if(Managers::Fighters->Fighters(), isOfArchetype));
  return std::min(_enemiesAmount, _mostAliveOfArchetype - alive);
}

std::vector<EnemyConfiguration> SpawnFighterCombatEffect::HandleSpawnType(
    const Ref<FighterEntity>& caster, const Ref<FighterEntity>& target,
    const EffectsOriginExtraData& origin) const {
  return ConfigurationsOf({_enemyArchetype, AmountToSpawn(), ChooseSchool(_spawnSchool, *caster),
                           origin.ScalingLevel(), Middle(*caster, target), _validPositionParameters},
                          *caster);
}

void SpawnFighterCombatEffect::Apply(const Ref<FighterEntity>& caster, const Ref<FighterEntity>& target,
                                     const OriginPtr& origin) {
  StatusApplication status;
  if (_applyStatusWhenTargetInstantiated) status = StatusApplication::ByEffect(caster, _status, origin);
  Summon(HandleSpawnType(caster, target, *origin),
         {.MinimumDelay = _minSpawnDelay,
          .MaximumDelay = _maxSpawnDelay,
          .RegisterInRoom = _registerEnemiesInRoom},
         status);
}

std::vector<DescriptionToken> SpawnFighterCombatEffect::DescriptionSubTokens(
    Ref<FighterEntity> fighter) const {
  return TokensOf(_status, fighter);
}

std::vector<EnemyConfiguration> SpawnFighterStatusEffect::HandleSpawnType(
    const Ref<FighterEntity>& caster, const Ref<FighterEntity>& target) const {
  const auto& middle = _target == SpawnTarget::Target && target ? target : caster;
  return ConfigurationsOf({_enemyArchetype, _enemiesAmount, ChooseSchool(_spawnType, *caster),
                           FightRules::EnemiesLevel(), middle->Owner().Position(), _validPositionParameters},
                          *caster);
}

void SpawnFighterStatusEffect::ApplyEffect(Ref<FighterEntity> target, const StatusContextPtr& status,
                                           const OriginPtr& origin) {
  auto caster = status->Caster();
  if (!caster) return;
  StatusApplication given;
  if (_applyStatusWhenTargetInstantiated) given = StatusApplication::ByEffect(caster, _status, origin);
  Summon(HandleSpawnType(caster, target),
         {.MinimumDelay = _minRandomDelay,
          .MaximumDelay = _maxRandomDelay,
          .RegisterInRoom = _registerEnemiesInRoom},
         given);
}

std::vector<DescriptionToken> SpawnFighterStatusEffect::DescriptionSubTokens(
    Ref<FighterEntity> fighter) const {
  return _applyStatusWhenTargetInstantiated ? TokensOf(_status, fighter) : std::vector<DescriptionToken>();
}

void SpawnReaperSoulCombatEffect::SpawnSoul(Vec2 position, const EffectsOriginExtraData& origin,
                                            const ReaperSoulSpawnConfig& config) {
  auto context = origin.OriginalApplierContext();
  auto reaper = context ? context->Caster() : nullptr;
  if (!reaper) return;
  auto collect = [reaper, config = Ref<const ReaperSoulSpawnConfig>(&config)] {
    if (config) config->ApplyStatus(reaper);
  };
  const auto& particle = config.SpawnParticleParameters();
  Managers::Fx->InstantiateTargetedParticle(particle, &reaper->GraphicsCenterTransform(particle.Height),
                                            position, 0, collect);
}

void SpawnReaperSoulCombatEffect::Apply(const Ref<FighterEntity>&, const Ref<FighterEntity>& target,
                                        const OriginPtr& origin) {
  SpawnSouls(_soulAmount, target, *origin);
}

Routine SpawnReaperSoulCombatEffect::ApplyEffectOnProjectile(Ref<FighterEntity>,
                                                             Ref<ProjectileBehaviour> projectile,
                                                             OriginPtr origin, Done onEffectEnd) {
  for (int i = 0; i < _soulAmount; ++i)
    SpawnSoul(projectile->Owner().Position(), *origin, Constants::ReaperSoulSpawnConfig());
  if (onEffectEnd) onEffectEnd();
  co_return;
}

void SpawnReaperSoulStatusEffect::ApplyEffect(Ref<FighterEntity> target, const StatusContextPtr&,
                                              const OriginPtr& origin) {
  SpawnSouls(_soulAmount, target, *origin);
}

std::vector<DescriptionToken> SpawnReaperSoulStatusEffect::DescriptionSubTokens(
    Ref<FighterEntity> fighter) const {
  return TokensOf(Constants::ReaperSoulSpawnConfig().SoulStatus(), fighter);
}

void DestroyFighterCombatEffect::Apply(const Ref<FighterEntity>&, const Ref<FighterEntity>& target,
                                       const OriginPtr&) {
  Kill(target);
}

Routine DestroySelfCombatEffect::ApplyEffect(Ref<FighterEntity> caster, Ref<FighterEntity>, OriginPtr,
                                             Done onEffectEnd) {
  if (_delay > 0) co_await Seconds(_delay);
  Kill(caster);
  if (onEffectEnd) onEffectEnd();
}

Routine DestroyProjectilesCombatEffect::ApplyEffectOnProjectile(Ref<FighterEntity> caster,
                                                                Ref<ProjectileBehaviour> projectile,
                                                                OriginPtr, Done onEffectEnd) {
  projectile->ForceProjectileDestruction(caster);
  if (onEffectEnd) onEffectEnd();
  co_return;
}

void DestroyProjectilesCombatEffect::FindMistakes(const FunctionRef<const std::string&>& tell) const {
  if (Owner().FindInParents<SkillBehaviour>())
    tell("never ends: a skill acts on fighters, not on projectiles");
}

}  // namespace game
