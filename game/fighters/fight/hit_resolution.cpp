// What a blow does to its target, from the raw number to the fighter's death.
#include <limits>

#include "engine/rounding.h"
#include "engine/sound/sound.h"
#include "game/combat/skills/skill_context.h"
#include "game/combat/skills/skill_core.h"
#include "game/combat/statuses/status_core.h"
#include "game/core/constants.h"
#include "game/core/managers.h"
#include "game/core/misc_math.h"
#include "game/core/terms/color_themes.h"
#include "game/fighters/feedback/floating_texts_manager.h"
#include "game/fighters/feedback/fx_manager.h"
#include "game/fighters/fight/fight_rules.h"
#include "game/fighters/fight/fighters_manager.h"
#include "game/fighters/fighter_statuses_handler.h"
#include "game/fighters/granted_immunity.h"
#include "game/fighters/player_fighter.h"

namespace game {

using namespace engine;

namespace {

constexpr float PauseBetweenParticles = 0.3f;

const EffectsOriginExtraData& OrNone(const OriginPtr& origin) {
  static const EffectsOriginExtraData none({});
  return origin ? *origin : none;
}

std::vector<School> SchoolsOf(const ContextPtr& context) {
  auto applier = context ? context->Applier() : nullptr;
  return applier ? applier->Schools() : std::vector<School>();
}

// Also of a caster that is gone. Harm from nobody is an enemy's.
FighterIdentity WhoDealt(const Ref<FighterEntity>& caster, const ContextPtr& context) {
  if (caster) return caster->Identity();
  if (context && context->CasterIdentity().Team != FighterTeam::None) return context->CasterIdentity();
  return {FighterTeam::Enemy, "", false};
}

SkillCore* SkillOf(const ContextPtr& context) {
  return context ? dynamic_cast<SkillCore*>(context->Applier().Get()) : nullptr;
}

bool IsBiElem(const ICombatEffectsApplierContext& context) {
  auto* skill = dynamic_cast<const SkillContext*>(&context);
  return skill && skill->SkillType == SkillType::BiElem;
}

float DamageReceivedMultiplier(const FighterEntity& target, DamageType type, const ContextPtr& context) {
  switch (type) {
    case DamageType::Physical:
      return target.PhysicalDamageReceivedMultiplier;
    case DamageType::Magical:
      return target.MagicalDamageReceivedMultiplier +
             target.GetSchoolAdditionalMagicalDamageReceived(SchoolsOf(context));
  }
  throw ArgumentOutOfRange("damageType", type);
}

float CriticalFactor(const FighterEntity& target, const EffectsOriginExtraData& origin, float bonus = 1) {
  float percents =
      origin.SnapshotOrDefaults()[AttributeType::CritDamage] + target.AdditionalReceivedCritDamage;
  return percents * bonus / 100;
}

// A blow beyond all numbers hurts as much as one can.
int ToDamage(float amount) {
  using Int = std::numeric_limits<int>;
  return std::isnan(amount) ? 0 : RoundHalfEven(std::clamp<double>(amount, Int::min(), Int::max()));
}

bool HasNoHpLeft(const FighterEntity& fighter) { return RoundHalfEven(fighter.CurrentHp()) <= 0; }

FloatingTextColor GetDamageTextColor(FighterTeam casterTeam, const ContextPtr& context) {
  const auto& themes = Constants::ColorThemes();
  auto schools = SchoolsOf(context);
  auto light = [&](size_t index) { return themes.ThemeOf(schools.at(index)).PrimaryLight; };
  if (!schools.empty()) switch (context->ApplierType()) {
      case CombatEffectsApplierType::Affix:
        return FloatingTextColor(light(0));
      case CombatEffectsApplierType::Status:
        if (casterTeam == FighterTeam::Enemy) break;
        return schools.size() == 1 ? FloatingTextColor(light(0)) : FloatingTextColor(light(0), light(1));
      default:
        if (IsBiElem(*context)) return FloatingTextColor(light(0), light(1));
    }
  return FloatingTextColor(casterTeam == FighterTeam::Player ? themes.PlayerBasicDamageColor
                                                             : themes.EnemyDamageColor);
}

void AddDamageToRunStats(const Ref<FighterEntity>& caster, const FighterEntity& target,
                         const ContextPtr& context, int damage) {
  bool isFromSomebody = caster || (context && context->CasterIdentity().Team != FighterTeam::None);
  if (isFromSomebody) FightRules::CountDamage(WhoDealt(caster, context), target, context, damage);
}

FreezeFrameType FreezeFrameTypeOf(const HitDescription& hit) {
  if (!hit.FreezeFrames) return FreezeFrameType::None;
  switch (hit.Target->Team) {
    case FighterTeam::Player:
      return FreezeFrameType::OnPlayerHit;
    case FighterTeam::Enemy:
    case FighterTeam::Neutral:
      return FreezeFrameType::OnEnemyHit;
    default:
      return FreezeFrameType::None;
  }
}

// One at a time, but a physical hit also shows its own during a magical one's.
void ShowOnHitParticle(const DirectDamage& damage) {
  if (damage.FxParticleClips.empty()) return;
  Ref<FighterEntity> target = damage.Target;
  auto isTaken = [&](DamageType type) {
    return target->OnHitParticleEnd[static_cast<size_t>(type)] > GameClock.realNow;
  };
  if (isTaken(DamageType::Physical) || isTaken(damage.DamageType)) return;

  auto type = static_cast<size_t>(damage.DamageType);
  target->OnHitParticleEnd[type] = std::numeric_limits<double>::infinity();
  float rotation = damage.RotateFxParticleClips && damage.Caster
                       ? MiscMath::AngleFromDown(target->Torso() - damage.Caster->Torso())
                       : 0;
  Managers::Fx->InstantiateStaticParticleInWorldSpace(
      damage.FxParticleClips, target->Torso(), rotation, {}, [target, type] {
        if (target) target->OnHitParticleEnd[type] = GameClock.realNow + PauseBetweenParticles;
      });
}

Routine HandlePostHitInvincibility(Ref<FighterEntity> fighter, float duration) {
  GrantedImmunity immunity(*fighter, AllHarms);
  co_await Seconds(duration);
}

// The shield first. Gives what the health had to take: 0 or less when that was nothing.
float TakeDamage(FighterAttributesHandler& attributes, float damage) {
  float shield = attributes.GetCurrentAmount(AttributeType::Shield);
  float healthPart = damage - std::max(0.f, shield);
  if (shield > 0 && damage > 0) attributes.UpdateCurrentAmount(AttributeType::Shield, -damage);
  if (healthPart > 0) attributes.UpdateCurrentAmount(AttributeType::Hp, -healthPart);
  return healthPart;
}

}  // namespace

void FightersManager::HitFighter(const std::shared_ptr<HitDescription>& hit) {
  Ref<FighterEntity> target = hit->Target;
  const auto& origin = OrNone(hit->Origin);
  auto original = origin.OriginalApplierContext(), last = origin.FinalApplierContext();

  float multiplier = DamageReceivedMultiplier(*target, hit->DamageType, last);
  float factor = hit->IsCriticalHit ? CriticalFactor(*target, origin) : 1;
  auto amount = static_cast<float>(hit->DamagesAmount);
  if (TargetSelectionUtils::IsOppositeTeam(WhoDealt(hit->Caster, last).Team, FighterTeam::Player))
    amount = static_cast<float>(FightRules::OverriddenEnemyDamage().value_or(hit->DamagesAmount));
  float defense = target->Attributes[AttributeType::Defense] / 100;
  hit->DamagesAmount = ToDamage(factor * (multiplier * amount) / defense);

  if (auto* skill = SkillOf(original); skill && hit->IsCriticalHit) skill->TriggeredCrit = true;
  if (!HitReceived(hit)) return;
  AddDamageToRunStats(hit->Caster, *target, original, hit->DamagesAmount);
  if (HasNoHpLeft(*target)) FighterDied(*target);
  if (auto* skill = SkillOf(original))
    skill->OnSkillHitBehaviour.Invoke(hit->Caster, target, hit, hit->Origin);
}

void FightersManager::DealDamagesToFighter(const DirectDamage& damage) {
  Ref<FighterEntity> target = damage.Target;
  const auto& origin = OrNone(damage.Origin);
  auto last = origin.FinalApplierContext();

  float multiplier = DamageReceivedMultiplier(*target, damage.DamageType, last);
  bool isCriticalHit = damage.CanCrit && TargetSelectionUtils::CalculateIfCriticalHit(
                                             origin.SnapshotOrDefaults()[AttributeType::CritChance],
                                             damage.BonusCritChance, target);
  float factor = isCriticalHit ? CriticalFactor(*target, origin, damage.BonusCritDamageMultiplier) : 1;
  float defense = target->Attributes[AttributeType::Defense] / 100;
  auto landing = damage;
  landing.Amount = ToDamage(multiplier * (factor * static_cast<float>(damage.Amount)) / defense);

  if (!DamageReceived(landing, isCriticalHit, false)) return;
  AddDamageToRunStats(damage.Caster, *target, last, landing.Amount);
  if (HasNoHpLeft(*target)) FighterDied(*target);
}

bool FightersManager::HitReceived(const std::shared_ptr<HitDescription>& hit) {
  auto& target = *hit->Target;
  target.OnHitReceived.Invoke(
      {hit->Caster, hit->DamageType, hit->DamageChannel, hit->IsCriticalHit, hit->DamagesAmount});
  if (target.IsDead() || !target.HarmAuthorizer.CanReceive(FighterHarmType::Hit)) return false;

  bool hasLanded = DamageReceived({.Caster = hit->Caster,
                                   .Target = hit->Target,
                                   .Amount = hit->DamagesAmount,
                                   .Origin = hit->Origin,
                                   .DamageType = hit->DamageType,
                                   .DamageChannel = hit->DamageChannel,
                                   .HitstunPreset = hit->HitstunPreset,
                                   .HitSound = hit->OnHitSound,
                                   .FxParticleClips = hit->FxParticleClips,
                                   .RotateFxParticleClips = hit->RotateFxParticleClips,
                                   .TriggerBlink = hit->TriggerBlink,
                                   .FloatingTextSize = hit->FloatingTextSize},
                                  hit->IsCriticalHit, true);
  if (hasLanded) Managers::Fx->FreezeFramesThenScreenShake(FreezeFrameTypeOf(*hit), hit->ScreenShakeType);
  if (hit->KnockbackConfig.AppliesKnockback() && hit->Caster)
    target.ApplyKnockback(
        hit->KnockbackConfig,
        (target.Torso() - hit->Caster->Torso()).Rotated(hit->KnockbackConfig.AngleOffset()));
  return true;
}

// False when nothing could land. What is only reduced to nothing has landed.
bool FightersManager::DamageReceived(const DirectDamage& blow, bool isCriticalHit,
                                     bool playsCriticalHitSound) {
  auto& target = *blow.Target;
  if (blow.Amount < 1 || target.IsDead() || !target.HarmAuthorizer.CanReceive(FighterHarmType::Damage))
    return false;

  int damage = blow.Amount;
  for (const auto& modifier : std::vector(target.ModifyDamageReceivedFunctions))
    if (modifier.Owner) damage = modifier.Modify(damage);
  bool hadShield = target.Attributes.GetCurrentAmount(AttributeType::Shield) > 0;
  float healthPart = TakeDamage(target.Attributes, static_cast<float>(damage));

  auto context = OrNone(blow.Origin).FinalApplierContext();
  LandedDamage landed{blow.Caster,   blow.Target, blow.DamageType,           blow.DamageChannel,
                      isCriticalHit, damage,      RoundHalfEven(healthPart), SchoolsOf(context)};
  target.OnDamageReceived.Invoke(landed);
  if (blow.Caster) blow.Caster->OnDamageDealt.Invoke(landed);

  auto dealer = WhoDealt(blow.Caster, context);
  if (damage >= 1)
    Managers::FloatingTexts->AddFloatingTextToQueue(
        GetDamageTextColor(dealer.Team, context), MiscMath::ToReadableString(damage, 4, true),
        blow.FloatingTextSize, isCriticalHit, GraphicsHeight::HpBar, blow.Target);
  Sound::PlayOnce(blow.HitSound);
  if (isCriticalHit && playsCriticalHitSound && dealer.IsPlayer)
    Sound::PlayOnce(PlayerFighter::CriticalHitSound());
  ShowOnHitParticle(blow);
  if (HasNoHpLeft(target)) return true;

  if (target.Attributes.GetCurrentAmount(AttributeType::Shield) <= 0) {
    if (blow.TriggerBlink) target.HandlePostHitBlink();
    ApplyHitstun(blow.Caster, blow.Target, *blow.HitstunPreset);
    if (hadShield) PlayShieldBreakAnimation(target);
  }
  if (float duration = target.Attributes[AttributeType::InvFrameTimeOnHit]; duration > 0)
    target.StartRoutine(HandlePostHitInvincibility(blow.Target, duration));
  return true;
}

void FightersManager::ApplyHitstun(Ref<FighterEntity> caster, Ref<FighterEntity> target,
                                   const HitstunPreset& preset) {
  if (preset.Interrupts && target->CanBeInterruptedFromHitstun())
    target->InterruptCurrentAction(false, false);
  if (!target->Statuses || !target->HarmAuthorizer.CanReceive(FighterHarmType::Hitstun)) return;

  auto block = [&](const StatusPicker& status, float duration) {
    if (duration > 0)
      target->Statuses->ApplyStatusWithSetDuration({.Caster = caster, .Status = status.GetStatus(target)},
                                                   duration);
  };
  float resistance = target->Attributes[AttributeType::HitstunCastBlockResistance] / 100;
  block(_hitstunBlockMoveStatus, preset.BlockMoveDuration);
  block(_hitstunBlockCastStatus, (1 - resistance) * preset.BlockCastDuration);
}

void FightersManager::PlayShieldBreakAnimation(FighterEntity& fighter) {
  if (_shieldBreakParticle)
    Managers::Fx->InstantiateStaticParticleInTransform(
        {_shieldBreakParticle}, fighter.GraphicsCenterTransform(GraphicsHeight::Torso),
        {.Glow = false, .SortingLayer = FxSpawnSortingLayer::Default, .SortingOrder = 1});
  Sound::PlayOnce(_shieldBreakSound);
  Managers::Fx->FreezeFramesThenScreenShake(FreezeFrameType::OnEnemyImpactfulHit, ScreenShakeType::Medium);
}

void FightersManager::Heal(Ref<FighterEntity>, Ref<FighterEntity> target, float amount, ContextPtr) {
  target->ReceiveHeal(amount);
}

}  // namespace game
