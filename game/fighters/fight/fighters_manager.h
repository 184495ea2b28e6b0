#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "engine/component.h"
#include "game/core/pools/entity_pool_handler.h"
#include "game/fighters/enemies/enemy_entity.h"
#include "game/fighters/fight/hit_description.h"

namespace game {

class IDescribableItem;
class LootableInventoryItemEntity;
enum class RandomRunUpgradeCategory;

// Damage that needs no blow: over time, added, shared. It throws its own dice for a critical hit.
struct DirectDamage {
  Ref<FighterEntity> Caster{}, Target{};
  int Amount = 0;
  OriginPtr Origin{};
  game::DamageType DamageType = DamageType::Magical;
  game::DamageChannel DamageChannel = DamageChannel::BasicDamage;
  const game::HitstunPreset* HitstunPreset = &game::HitstunPreset::NoHitstun;
  bool CanCrit = false;
  float BonusCritChance = 0, BonusCritDamageMultiplier = 1;
  Ref<engine::SoundEvent> HitSound{};
  std::vector<Ref<engine::AnimationClip>> FxParticleClips{};
  bool RotateFxParticleClips = false, TriggerBlink = false;
  game::FloatingTextSize FloatingTextSize = FloatingTextSize::Xs;
};

struct EnemyConfiguration {
  Ref<game::EnemyConfig> EnemyConfig;
  Ref<game::EnemyArchetype> EnemyArchetype;
  int EnemyLevel = 0, AscensionLevel = 0;
  std::vector<ItemToLoot> ItemsToLoot{};
  Vec2 SpawnPosition;
};

struct EnemySpawning {
  EnemySpawnOrigin Origin = EnemySpawnOrigin::FightRoomWave;
  bool HasSpawnAnimation = true, HasAggro = true;
  float MinimumDelay = 0, MaximumDelay = 0;  // by chance, in seconds
  bool RegisterInRoom = true;
  std::function<void(EnemyEntity&)> ExtraSetup{};  // may be empty
};

// The fight in this scene: who is in it, what blows do, who dies and who comes.
class FightersManager : public engine::Component {
 public:
  AUTHORED(engine::Component, _lootableEntityPoolConfig, _hitstunBlockMoveStatus, _hitstunBlockCastStatus,
           _shieldBreakParticle, _shieldBreakSound)

  // Who lives, in the order of their coming. Walk a copy where somebody may die on the way.
  const std::vector<Ref<FighterEntity>>& Fighters() const { return _fighters; }
  void RegisterFighter(FighterEntity& fighter);
  void UnregisterFighter(const FighterEntity& fighter);
  void ClearEnemyFighters();  // neither killed nor hidden

  void HitFighter(const std::shared_ptr<HitDescription>& hit);  // leaves the damage that it dealt in the hit
  void DealDamagesToFighter(const DirectDamage& damage);
  void Heal(Ref<FighterEntity> caster, Ref<FighterEntity> target, float amount, ContextPtr originContext);
  void ApplyHitstun(Ref<FighterEntity> caster, Ref<FighterEntity> target, const HitstunPreset& preset);
  void PlayShieldBreakAnimation(FighterEntity& fighter);
  void FighterDied(FighterEntity& fighter);  // once for each death

  // Runs until it fights, or fails to come. Empty when there is no such enemy.
  engine::RoutineHandle SpawnEnemy(EnemyConfiguration enemy, EnemySpawning spawning);
  void DropLoot(Vec2 position, const std::string& itemId, int amount, float minimumForce, float maximumForce);

  // What the scene's screens show for the fight.
  void OpenLootChoices(std::vector<std::shared_ptr<IDescribableItem>> items,
                       std::function<void()> onChoiceSelected, int remainingRerolls, bool playRevealAnimation,
                       RandomRunUpgradeCategory category);
  void ShowBossName(const std::string& name);

  // Each level up to the end of the list has its own percents; each one above adds the same.
  static float GetScaledEnemyHp(const std::vector<float>& additionalPercentPerLevel,
                                float percentPerLevelAfterMax, float baseHp, int level);

  void OnCreated() override;

 private:
  std::vector<Ref<FighterEntity>> _fighters;
  EntityPoolHandler<LootableInventoryItemEntity> _lootableEntityPoolHandler;
  PooledEntityConfig _lootableEntityPoolConfig;
  StatusPicker _hitstunBlockMoveStatus, _hitstunBlockCastStatus;
  Ref<engine::AnimationClip> _shieldBreakParticle;
  Ref<engine::SoundEvent> _shieldBreakSound;

  void PrepareLoot();
  bool HitReceived(const std::shared_ptr<HitDescription>& hit);
  bool DamageReceived(const DirectDamage& damage, bool isCriticalHit, bool playsCriticalHitSound);

  Routine Spawn(EnemyConfiguration enemy, EnemySpawning spawning);
  Routine Appear(Ref<FighterEntity> fighter, bool showsHpBar);
  void ApplyModifiersOnEnemySpawn(FighterEntity& enemy, EnemySpawnOrigin origin);
};

}  // namespace game
