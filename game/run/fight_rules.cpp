#include "game/fighters/fight/fight_rules.h"

#include "engine/errors.h"
#include "game/combat/skills/skill_context.h"
#include "game/combat/statuses/status_core.h"
#include "game/core/collections.h"
#include "game/core/managers.h"
#include "game/fighters/enemies/enemy_entity.h"
#include "game/fighters/fighter_entity.h"
#include "game/live/game_metrics.h"
#include "game/progression/ascension_controller.h"
#include "game/progression/progression_manager.h"
#include "game/progression/schools_config.h"
#include "game/run/run_manager.h"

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
    if (!Managers::Run) return;
    auto& entries = Managers::Run->EnemyStatuses;
    if (auto own = std::ranges::find(entries, _entry); own != entries.end()) entries.erase(own);
  }
  StatusOfAllEnemies(const StatusOfAllEnemies&) = delete;
  StatusOfAllEnemies& operator=(const StatusOfAllEnemies&) = delete;

 private:
  EnemyGlobalStatusEntry _entry;
};

const AscensionController* Ascension() {
  bool isKnown = Managers::Progression && Managers::Progression->Ascension;
  return isKnown ? &*Managers::Progression->Ascension : nullptr;
}

}  // namespace

bool IsInRun() { return Managers::Run && Managers::Run->CurrentRunState() == CurrentRunState::InRun; }
int EnemiesLevel() { return Managers::Run ? Managers::Run->EnemiesLevel() : 0; }
int DifficultyAscensionLevel() { return Managers::Run ? Managers::Run->DifficultyAscensionLevel() : 0; }
float GetScaledEnemyHp(float baseHp, int level) {
  return Managers::Run ? Managers::Run->GetScaledEnemyHp(baseHp, level) : baseHp;
}
std::optional<int> OverriddenEnemyDamage() {
  return Managers::Run ? Managers::Run->OverriddenEnemyDamage() : std::nullopt;
}
bool PreventsDeath() { return Managers::Run && Managers::Run->PreventsDeath(); }
bool IsInFirstRoomOfSubArea() { return Managers::Run && Managers::Run->IsInFirstRoomOfSubArea(); }

School MajorSchool(School otherwise) {
  return Managers::Run && Managers::Run->CurrentRunState() != CurrentRunState::None
             ? Managers::Run->MajorSchool()
             : otherwise;
}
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
  if (Managers::Run && Contains(Managers::Run->ActiveRunModifiers(), RunModifierType::MoreShieldEnemies))
    bonuses[AttributeTypeBaseEnum::InitialShield] += Managers::Run->AdditionalShieldBonus(category);
  return bonuses;
}
float CooldownFactor(int ascensionLevel) {
  const auto* ascension = Ascension();
  return ascension ? ascension->GetEnemyCooldownReductionBonus(ascensionLevel) : 1;
}

std::vector<StatusPicker> StatusesOfWaves() {
  std::vector<StatusPicker> statuses;
  if (!Managers::Run) return statuses;
  for (auto modifier : Managers::Run->ActiveRunModifiers())
    if (modifier == RunModifierType::EnemiesEnrage || modifier == RunModifierType::AoeOnDeath ||
        modifier == RunModifierType::ProjectileOnEnemies)
      statuses.push_back(Managers::Run->StatusOf(modifier));
  return statuses;
}

void GiveStatusesOfAllEnemies(FighterEntity& enemy) {
  if (!Managers::Run) return;
  for (const auto& [status, scalingLevel, stacks] : std::vector(Managers::Run->EnemyStatuses))
    enemy.Statuses->ApplyStatus(
        {.Caster = &enemy, .Status = status, .Origin = {}, .ScalingLevel = scalingLevel, .Stacks = stacks});
}
std::shared_ptr<void> AddStatusOfAllEnemies(const Ref<StatusCore>& status, int scalingLevel, int stacks) {
  if (!Managers::Run) return nullptr;
  return std::make_shared<StatusOfAllEnemies>(EnemyGlobalStatusEntry{status, scalingLevel, stacks});
}

void CountDamage(const FighterIdentity& dealer, const FighterEntity& target, const ContextPtr& context,
                 int damage) {
  if (!Managers::Run) return;
  if (target.Team == FighterTeam::Player)
    Managers::Run->CountDamageToPlayer(dealer.AnalyticsName, damage);
  else if (target.Team == FighterTeam::Enemy && context)
    Managers::Run->CountDamageByPlayer(context->AnalyticsName(), SourceTypeOf(*context), damage);
}

// What the player's statuses did is told by status and by what first led to it.
void CountStatusStacks(const StatusApplication& application) {
  const auto& [caster, status, origin, level, stacks, channel] = application;
  bool isCounted = Managers::Run && origin && caster && caster->Team == FighterTeam::Player &&
                   status->ShowStatusAboveFighter;
  if (!isCounted) return;
  auto source = origin->OriginalApplierContext();
  Managers::Run->CountStatusStacksByPlayer(
      status->AnalyticsName() + "_" + (source ? source->AnalyticsName() : "???"), stacks);
}

void CountKill(const EnemyEntity& enemy) {
  if (Managers::GameMetrics)
    Managers::GameMetrics->HandleEvent(
        GameMetricType::EnemyKilled,
        EnemyKilledGameMetricSpecifications(enemy.EnemyConfig, enemy.EnemyArchetype));
}

}  // namespace game::FightRules
