#include "game/fighters/fight/fight_rules.h"

#include "engine/errors.h"
#include "engine/rounding.h"
#include "game/combat/skills/skill_context.h"
#include "game/combat/statuses/status_core.h"
#include "game/core/collections.h"
#include "game/core/managers.h"
#include "game/fighters/enemies/enemy_entity.h"
#include "game/fighters/fight/fighters_manager.h"
#include "game/fighters/fighter_entity.h"
#include "game/live/game_metrics.h"
#include "game/progression/ascension_controller.h"
#include "game/progression/progression_manager.h"
#include "game/progression/schools_config.h"
#include "game/run/run_blueprint_config.h"
#include "game/run/run_manager.h"
#include "game/run/run_modifiers_config.h"
#include "game/run/run_setup.h"
#include "game/run/run_specific_config.h"

namespace game::FightRules {

using namespace engine;

namespace {

RunStatsDamageOriginType SourceTypeOf(const ICombatEffectsApplierContext& context) {
  switch (context.ApplierType()) {
    case CombatEffectsApplierType::Skill: {
      auto* skill = dynamic_cast<const SkillContext*>(&context);
      bool isBiElem = skill && skill->SkillType == SkillType::BiElem;
      return isBiElem ? RunStatsDamageOriginType::BiElem : RunStatsDamageOriginType::Skill;
    }
    case CombatEffectsApplierType::Affix:
      return RunStatsDamageOriginType::Affix;
    case CombatEffectsApplierType::Status:
      return RunStatsDamageOriginType::Status;
    default:
      throw ArgumentOutOfRange("origin", context.ApplierType());
  }
}

class StatusOfAllEnemies {
 public:
  explicit StatusOfAllEnemies(const EnemyGlobalStatusEntry& entry) : _entry(entry) {
    Managers::Run->EnemyStatuses.push_back(entry);
  }
  ~StatusOfAllEnemies() {
    if (!Managers::Run) return;  // the game ends
    auto& entries = Managers::Run->EnemyStatuses;
    if (auto own = std::ranges::find(entries, _entry); own != entries.end()) entries.erase(own);
  }
  StatusOfAllEnemies(const StatusOfAllEnemies&) = delete;
  StatusOfAllEnemies& operator=(const StatusOfAllEnemies&) = delete;

 private:
  EnemyGlobalStatusEntry _entry;
};

// Null outside of runs.
const RunSetupController* Run() { return Managers::Run->CurrentRun(); }

bool Has(RunModifierType modifier) { return Run() && Contains(Run()->ActiveRunModifiers, modifier); }

const AscensionController* Ascension() {
  bool isKnown = Managers::Progression && Managers::Progression->Ascension;
  return isKnown ? &*Managers::Progression->Ascension : nullptr;
}

}  // namespace

bool IsInRun() { return Managers::Run->CurrentRunState() == CurrentRunState::InRun; }
int EnemiesLevel() { return Run() ? Run()->CurrentRoom().EnemiesLevel : 0; }
int DifficultyAscensionLevel() { return Run() ? Run()->DifficultyAscensionLevel : 0; }
int RewardsAscensionLevel() { return Run() ? Run()->RewardsAscensionLevel : 0; }

float GetScaledEnemyHp(float baseHp, int level) {
  if (!Run()) return baseHp;
  const auto& common = Run()->BlueprintCommonConfig();
  return FightersManager::GetScaledEnemyHp(common.AdditionalEnemyHpPercentPerScalingLevel(),
                                           common.AdditionalEnemyHpPercentPerLevelAfterMax(), baseHp, level);
}

std::optional<int> OverriddenEnemyDamage() {
  if (!Run() || !Run()->SpecificConfig->OverrideEnemyDamage()) return {};
  return Run()->SpecificConfig->OverriddenEnemyDamage();
}
bool PreventsDeath() { return Run() && Run()->SpecificConfig->PreventDeath(); }

bool IsInFirstRoomOfSubArea() {
  return Run() && Run()->CurrentSubAreaIndex == 0 && Run()->CurrentRoomIndex == 0;
}

School MajorSchool(School otherwise) { return Run() ? Run()->CurrentAreaSetup().MajorSchool() : otherwise; }
std::vector<School> AvailableSchools() {
  return Managers::Progression ? Managers::Progression->SchoolsConfig()->AvailableSchools()
                               : std::vector<School>();
}

FighterAttributesHandler::Bonuses AscensionBonuses(EnemyShieldCategory category, int ascensionLevel) {
  FighterAttributesHandler::Bonuses bonuses;
  auto percents = [](float factor) { return (factor - 1) * 100; };
  if (const auto* ascension = Ascension()) {
    bonuses[AttributeTypeBaseEnum::Hp] = percents(ascension->GetEnemyHpBonus(ascensionLevel));
    bonuses[AttributeTypeBaseEnum::MagicDamage] = bonuses[AttributeTypeBaseEnum::PhysicalDamage] =
        percents(ascension->GetEnemyDamageBonus(ascensionLevel));
    bonuses[AttributeTypeBaseEnum::InitialShield] = ascension->GetEnemyShieldBonus(ascensionLevel, category);
  }
  if (Has(RunModifierType::MoreShieldEnemies))
    bonuses[AttributeTypeBaseEnum::InitialShield] +=
        Managers::Run->RunModifiersConfig()->AdditionalShieldBonus(category);
  return bonuses;
}
float CooldownFactor(int ascensionLevel) {
  const auto* ascension = Ascension();
  return ascension ? ascension->GetEnemyCooldownReductionBonus(ascensionLevel) : 1;
}

std::vector<StatusPicker> StatusesOfWaves() {
  std::vector<StatusPicker> statuses;
  if (!Run()) return statuses;
  const auto& config = *Managers::Run->RunModifiersConfig();
  for (auto modifier : Run()->ActiveRunModifiers)
    if (modifier == RunModifierType::EnemiesEnrage)
      statuses.emplace_back(config.EnrageStatus().Load());
    else if (modifier == RunModifierType::AoeOnDeath)
      statuses.emplace_back(config.AoeOnDeathStatus().Load());
    else if (modifier == RunModifierType::ProjectileOnEnemies)
      statuses.emplace_back(config.ProjectileOnEnemies().Load());
  return statuses;
}

void GiveStatusesOfAllEnemies(FighterEntity& enemy) {
  for (const auto& [status, scalingLevel, stacks] : std::vector(Managers::Run->EnemyStatuses))
    enemy.Statuses->ApplyStatus(
        {.Caster = &enemy, .Status = status, .Origin = {}, .ScalingLevel = scalingLevel, .Stacks = stacks});
}
std::shared_ptr<void> AddStatusOfAllEnemies(const Ref<StatusCore>& status, int scalingLevel, int stacks) {
  return std::make_shared<StatusOfAllEnemies>(EnemyGlobalStatusEntry{status, scalingLevel, stacks});
}

void CountDamage(const FighterIdentity& dealer, const FighterEntity& target, const ContextPtr& context,
                 int damage) {
  auto& stats = Managers::Run->RunStats;
  // Blows can be boundless.
  auto addTo = [damage](int& sum) { sum = Truncated(static_cast<double>(sum) + damage); };
  if (target.Team == FighterTeam::Player) {
    addTo(stats.RoomDamageByEnemy[dealer.AnalyticsName]);
    addTo(stats.AreaDamageByEnemy[dealer.AnalyticsName]);
  } else if (target.Team == FighterTeam::Enemy && context) {
    addTo(stats.RoomDamageByPlayer[{context->AnalyticsName(), SourceTypeOf(*context)}]);
  }
}

// What the player's statuses did is told by status and by what first led to it.
void CountStatusStacks(const StatusApplication& application) {
  const auto& [caster, status, origin, level, stacks, channel] = application;
  if (!origin || !caster || caster->Team != FighterTeam::Player || !status->ShowStatusAboveFighter) return;
  auto source = origin->OriginalApplierContext();
  auto name = status->AnalyticsName() + "_" + (source ? source->AnalyticsName() : "???");
  Managers::Run->RunStats.StatusStacksAppliedByPlayer[{name, RunStatsDamageOriginType::Status}] += stacks;
}

void CountKill(const EnemyEntity& enemy) {
  Managers::GameMetrics->HandleEvent(
      GameMetricType::EnemyKilled,
      EnemyKilledGameMetricSpecifications(enemy.EnemyConfig, enemy.EnemyArchetype));
}

}  // namespace game::FightRules
