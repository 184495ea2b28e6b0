#include "game/fighters/fight/fighters_manager.h"

#include <algorithm>

#include "engine/log.h"
#include "engine/random.h"
#include "engine/template.h"
#include "engine/world.h"
#include "game/combat/statuses/status_core.h"
#include "game/core/managers.h"
#include "game/fighters/feedback/fighter_health_bar_handler.h"
#include "game/fighters/feedback/fx_manager.h"
#include "game/fighters/fight/fight_floor.h"
#include "game/fighters/fight/fight_rules.h"
#include "game/fighters/fight/target_selection.h"
#include "game/fighters/fighter_animations_handler.h"
#include "game/fighters/fighter_statuses_handler.h"
#include "game/fighters/granted_immunity.h"
#include "game/fighters/movement/fighter_movement_handler.h"
#include "game/fighters/player_fighter.h"

namespace game {

using namespace engine;

REGISTER_TYPE(FightersManager);

namespace {

constexpr float SummonDuration = 0.56666666f;  // until the enemy stands in its summoning
constexpr float LongestHesitation = 0.5f;

void ShowShadow(const FighterEntity& fighter, bool isShown) {
  if (fighter.Shadow) fighter.Shadow->Owner().SetActive(isShown);
}

void ShowHpBar(const FighterEntity& fighter, bool isShown) {
  if (fighter.HpBar) fighter.HpBar->Owner().SetActive(isShown);
}

bool IsSummoned(const EnemyConfig& config) {
  return config.SummonFloorLayerAnimation().HasKey() || config.SummonDefaultLayerAnimation().HasKey();
}

void PlaySummoning(const EnemyConfig& config, Vec2 position) {
  ParticleLook look{.SortingLayer = FxSpawnSortingLayer::Floor, .School = config.School()};
  for (const auto& clip : {config.SummonFloorLayerAnimation(), config.SummonDefaultLayerAnimation()})
    if (clip.HasKey()) Managers::Fx->InstantiateStaticParticleInWorldSpace({clip.Load()}, position, 0, look);
}

}  // namespace

void FightersManager::OnCreated() {
  Managers::Fighters = this;
  if (auto player = CurrentPlayerFighter()) RegisterFighter(*player);
  PrepareLoot();
}

void FightersManager::RegisterFighter(FighterEntity& fighter) { _fighters.push_back(&fighter); }

void FightersManager::UnregisterFighter(const FighterEntity& fighter) {
  auto found = std::ranges::find(_fighters, fighter.Id(), &Ref<FighterEntity>::Id);
  if (found != _fighters.end()) _fighters.erase(found);
}

void FightersManager::ClearEnemyFighters() {
  std::erase_if(_fighters, [](const auto& fighter) {
    return !fighter || TargetSelectionUtils::IsOppositeTeam(FighterTeam::Player, fighter->Team);
  });
}

void FightersManager::FighterDied(FighterEntity& fighter) {
  if (fighter.IsDead()) return;
  if (PlayerFighter::Is(fighter) && FightRules::PreventsDeath()) {
    fighter.Attributes.UpdateCurrentAmount(AttributeType::Hp, 1);
    return;
  }
  if (PlayerFighter::Falls(fighter)) return;
  if (auto* enemy = fighter.Find<EnemyEntity>(); enemy && fighter.Team != FighterTeam::Player) {
    if (enemy->PreventDeath()) return;
    FightRules::CountKill(*enemy);
  }
  fighter.ApplyDeath();
  UnregisterFighter(fighter);
}

RoutineHandle FightersManager::SpawnEnemy(EnemyConfiguration enemy, EnemySpawning spawning) {
  if (enemy.EnemyConfig) return StartRoutine(Spawn(std::move(enemy), std::move(spawning)));
  Log::Error("There is no such enemy to spawn", Name());
  return {};
}

Routine FightersManager::Spawn(EnemyConfiguration enemy, EnemySpawning spawning) {
  Ref<EnemyConfig> config = enemy.EnemyConfig;
  Ref<SceneObject> original = config->EnemyPrefabReference().Load();
  auto [minimumDelay, maximumDelay] = std::pair(spawning.MinimumDelay, spawning.MaximumDelay);
  if (spawning.HasSpawnAnimation && IsSummoned(*config)) {
    if (minimumDelay >= 0 && maximumDelay > 0) co_await Seconds(Random::Range(minimumDelay, maximumDelay));
    PlaySummoning(*config, enemy.SpawnPosition + original->Get<FighterEntity>().LocalGraphicsCenter(
                                                     GraphicsHeight::CharacterCenter));
    co_await Seconds(SummonDuration);
  } else if (spawning.HasSpawnAnimation && config->HasApparitionAnimation()) {
    co_await Seconds(Random::Range(minimumDelay, maximumDelay));
  }

  Ref<EnemyEntity> newcomer =
      World::Current().Instantiate(*original, enemy.SpawnPosition).Find<EnemyEntity>();
  Ref<FighterEntity> fighter = newcomer->Find<FighterEntity>();
  newcomer->InitializeEnemy(config, enemy.EnemyArchetype, enemy.EnemyLevel, enemy.AscensionLevel,
                            enemy.ItemsToLoot);
  if (fighter->Movement) fighter->Movement->TeleportToPosition(enemy.SpawnPosition);
  if (spawning.RegisterInRoom) FightFloor::Join(*newcomer);
  if (spawning.ExtraSetup) spawning.ExtraSetup(*newcomer);

  if (spawning.HasSpawnAnimation && config->HasApparitionAnimation())
    co_await Appear(fighter, !config->HideHpBarAfterApparition());
  if (!Lives(fighter)) co_return;
  ApplyModifiersOnEnemySpawn(*fighter, spawning.Origin);
  if (spawning.HasSpawnAnimation) co_await Seconds(Random::Range(0.f, LongestHesitation));
  if (Lives(fighter)) newcomer->SetAggro(spawning.HasAggro);
}

// Whoever dies meanwhile stays as its death left it.
Routine FightersManager::Appear(Ref<FighterEntity> fighter, bool showsHpBar) {
  if (!Lives(fighter) || !fighter->Animations) co_return;
  fighter->Animations->PlayAnimation("Apparition", "", true);
  ShowHpBar(*fighter, false);
  ShowShadow(*fighter, false);
  fighter->ActionsAuthorizer.AddAllActionBlockers(ActionBlockerOrigin::External);
  GrantedImmunity immunity(*fighter, AllHarms);
  co_await NextFrame();
  if (!Lives(fighter)) co_return;
  co_await Seconds(fighter->Animations->GetAnimatorCurrentAnimationLength());
  if (!Lives(fighter)) co_return;
  ShowHpBar(*fighter, showsHpBar);
  ShowShadow(*fighter, true);
  fighter->ActionsAuthorizer.RemoveAllActionBlockers(ActionBlockerOrigin::External);
}

void FightersManager::ApplyModifiersOnEnemySpawn(FighterEntity& enemy, EnemySpawnOrigin origin) {
  bool isOfWave =
      origin == EnemySpawnOrigin::FightRoomWave || origin == EnemySpawnOrigin::SpecificFightRoomWave;
  if (!isOfWave || !enemy.Statuses) return;
  for (const auto& status : FightRules::StatusesOfWaves())
    enemy.Statuses->ApplyStatus({.Caster = &enemy, .Status = status.GetStatus(&enemy)});
}

float FightersManager::GetScaledEnemyHp(const std::vector<float>& additionalPercentPerLevel,
                                        float percentPerLevelAfterMax, float baseHp, int level) {
  int last = static_cast<int>(additionalPercentPerLevel.size()) - 1;
  float percent = additionalPercentPerLevel.at(static_cast<size_t>(std::min(level, last))) +
                  percentPerLevelAfterMax * static_cast<float>(std::max(0, level - last));
  return baseHp + baseHp * percent / 100;
}

}  // namespace game
