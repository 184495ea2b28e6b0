#include "game/fighters/fighter_entity.h"

#include <algorithm>

#include "engine/template.h"
#include "engine/world.h"
#include "game/combat/skills/skill_core.h"
#include "game/combat/statuses/status_core.h"
#include "game/core/collections.h"
#include "game/core/constants.h"
#include "game/core/managers.h"
#include "game/core/misc_math.h"
#include "game/core/terms/color_themes.h"
#include "game/fighters/feedback/fighter_health_bar_handler.h"
#include "game/fighters/feedback/fighter_status_icons_handler.h"
#include "game/fighters/feedback/floating_texts_manager.h"
#include "game/fighters/feedback/hit_reactions.h"
#include "game/fighters/fight/fight_rules.h"
#include "game/fighters/fight/fighters_manager.h"
#include "game/fighters/fighter_animations_handler.h"
#include "game/fighters/fighter_skills_handler.h"
#include "game/fighters/fighter_statuses_handler.h"
#include "game/fighters/movement/fighter_direction_handler.h"
#include "game/fighters/movement/fighter_movement_handler.h"
#include "game/fighters/player_fighter.h"

namespace game {

using namespace engine;

REGISTER_TYPE(FighterEntity);

namespace {

constexpr float BodyRemains = 3;  // seconds after its death
constexpr float BlinkDuration = 0.1f;

}  // namespace

void FighterEntity::OnCreated() {
  auto& object = Owner();
  Animations = object.FindInChildren<FighterAnimationsHandler>(Include::Active);
  Direction = Find<FighterDirectionHandler>();
  Movement = Find<AFighterMovementHandler>();
  Skills = object.FindInChildren<FighterSkillsHandler>(Include::Active);
  Statuses = object.FindInChildren<FighterStatusesHandler>();
  StatusIcons = object.FindInChildren<FighterStatusIconsHandler>();
  HpBar = object.FindInChildren<FighterHealthBarHandler>();
  if (HpBar) HpBar->Fighter = this;
  for (const auto& status : _statusImmunities) StatusImmunities.push_back(status.GetStatus(this));
}

FighterIdentity FighterEntity::Identity() const { return {Team, AnalyticsName, PlayerFighter::Is(*this)}; }

void FighterEntity::InitializeEnemyFighter(EnemyShieldCategory shieldCategory, game::School school,
                                           int scalingLevel, int ascensionLevel,
                                           const game::Attributes& attributes) {
  if (Managers::Fighters) Managers::Fighters->RegisterFighter(*this);
  ScalingLevel = scalingLevel;
  School = school;
  Attributes.InitializeEnemyAttributes(
      attributes, FightRules::AscensionBonuses(shieldCategory, ascensionLevel), scalingLevel);
  InitializeWeapon();
  if (Animations) Animations->Initialize();
}

void FighterEntity::InitializeWeapon(Ref<SceneObject> weapon) {
  bool hasOwn = WeaponContainer && !WeaponContainer->Children().empty();
  Weapon = weapon ? weapon : hasOwn ? Ref(WeaponContainer->Children().front().get()) : nullptr;
  if (!Weapon) return;
  WeaponSprite = Weapon->FindInChildren<SpriteRenderer>();
  if (WeaponSprite) WeaponSprite->Owner().SetLocalPosition({0, -0.01f});
}

void FighterEntity::ToggleFighterGraphics(bool on) {
  for (const auto& sprite : {BodySprite, WeaponSprite, Shadow})
    if (sprite) sprite->SetEnabled(on);
  for (const auto& collider : {FighterMovementCollider, TerrainMovementCollider})
    if (collider) collider->Owner().SetActive(on);
}

void FighterEntity::ToggleTargetIndicator(bool on) {
  if (!Shadow) return;
  Shadow->OwnMaterial().Set("_OutlineAlpha", on ? 1.f : 0.f);
  Shadow->OwnMaterial().Set("_ColorChangeLuminosity", on ? 1.f : 0.f);
}

SceneObject& FighterEntity::GraphicsCenterTransform(GraphicsHeight height) const {
  auto orOwn = [this](const Ref<SceneObject>& anchor) -> SceneObject& { return anchor ? *anchor : Owner(); };
  switch (height) {
    case GraphicsHeight::Feet:
      return orOwn(_feetPosition);
    case GraphicsHeight::Torso:
      return orOwn(_torsoPosition);
    case GraphicsHeight::HpBar:
      return orOwn(_HpBarParent);
    case GraphicsHeight::Head:
      return orOwn(_headPosition);
    case GraphicsHeight::WeaponCenter:
      return orOwn(WeaponContainer);
    case GraphicsHeight::CharacterCenter:
      return BodySprite ? BodySprite->Owner() : Owner();
  }
  throw ArgumentOutOfRange("height", height);
}

Vec2 FighterEntity::GraphicsCenter(GraphicsHeight height) const {
  return GraphicsCenterTransform(height).Position();
}

Vec2 FighterEntity::Facing() const { return Direction ? Direction->CurrentDirection() : Vec2(); }

Vec2 FighterEntity::LocalGraphicsCenter(GraphicsHeight height) const {
  return GraphicsCenter(height) - Owner().Position();
}

Ref<FighterEntity> FighterEntity::TryGetTarget(float minDistance, float maxDistance,
                                               LineOfSightType lineOfSightType,
                                               Vec2 preferredDirection) const {
  return TargetSelectionUtils::TryGetTarget(Torso(), Team, minDistance, maxDistance, lineOfSightType,
                                            preferredDirection);
}

void FighterEntity::InterruptCurrentAction(bool forced, bool cancelAllMovements) {
  if (!forced && !HarmAuthorizer.CanReceive(FighterHarmType::Interruption)) return;
  if (Movement) cancelAllMovements ? Movement->StopFixedMovement() : Movement->OnFighterInterrupted();
  // Whoever is interrupted may begin something new at once.
  std::exchange(CurrentActionInterrupter, {}).Invoke();
}

void FighterEntity::BreakOffCast() {
  if (CurrentlyUsedSkill && !CurrentlyUsedSkill->HasRecovered()) InterruptCurrentAction(true, false);
}

void FighterEntity::FinishCurrentAction(const ContextPtr& skillContext) {
  if (!CurrentlyUsedSkill) CurrentActionInterrupter = {};  // else it has begun something new meanwhile
  OnCurrentActionFinished.Invoke(skillContext);
}

void FighterEntity::ApplyKnockback(const KnockbackConfig& config, Vec2 direction) {
  float duration = config.KnockBackDuration();
  float part = 1 - Attributes[AttributeType::KnockbackResistance] / 100;
  if (!config.AppliesKnockback() || part <= 0 || duration <= 0) return;
  StartRoutine(ReceiveDisplacement(direction, part * config.KnockbackDistance() / duration, duration));
}

Routine FighterEntity::ReceiveDisplacement(Vec2 direction, float speed, float duration) {
  if (!Movement || !HarmAuthorizer.CanReceive(FighterHarmType::Displacement)) co_return;
  FixedMovement push{.Direction = direction, .RampDownDuration = std::min(duration * 0.5f, 0.5f)};
  co_await UntilFinished(Movement->StartFixedMovementWithDurationLimit(push, speed, duration));
}

void FighterEntity::ApplyDeath() {
  if (_isDead) return;
  ActionsAuthorizer.AddAllActionBlockers(ActionBlockerOrigin::External);
  _isDead = true;
  Halt();
  ToggleTargetIndicator(false);
  if (_destroyFighterOnDeath && Movement) Movement->FreezeAndRemoveCollisions(true);
  if (Shadow) Shadow->Owner().SetActive(false);
  _hasToTellDeath = true;
  if (Owner().IsActive())
    StartRoutine(Die());
  else
    TellDeath();
}

Routine FighterEntity::Die() {
  co_await NextFrame();
  if (Animations) Animations->PlayAnimation("Death", "Death", true, true);
  TellDeath();
  if (!_destroyFighterOnDeath) co_return;
  co_await Seconds(BodyRemains);
  Owner().SetActive(false);
}

void FighterEntity::TellDeath() {
  if (!std::exchange(_hasToTellDeath, false) || Owner().IsDestroyed()) return;
  OnDeath.Invoke();
  AppliedOriginIds.clear();
}

// Its loot and the room wait for its death, also when something switches it off in the frame between.
void FighterEntity::OnDisabled() {
  if (!Owner().IsActive()) TellDeath();
}

void FighterEntity::ReceiveHeal(float amount) {
  Managers::FloatingTexts->AddFloatingTextToQueue(FloatingTextColor(Constants::ColorThemes().HealingColor),
                                                  "+" + MiscMath::ToReadableString(amount, 4, true),
                                                  FloatingTextSize::L, false, GraphicsHeight::Head, this);
  Attributes.UpdateCurrentAmount(AttributeType::Hp, amount);
}

void FighterEntity::HandlePostHitBlink() {
  if (Animations) Animations->AddEffectTime(GraphicEffectType::DamageTaken, BlinkDuration, false);
}

float FighterEntity::GetSchoolAdditionalMagicalDamageReceived(
    const std::vector<game::School>& schools) const {
  float sum = 0;
  for (auto school : schools)
    if (auto found = SchoolAdditionalMagicalDamageReceived.find(school);
        found != SchoolAdditionalMagicalDamageReceived.end())
      sum += found->second;
  return sum;
}

void FighterEntity::RemoveStatusImmunity(const Ref<StatusCore>& status) {
  auto granted = std::ranges::find(StatusImmunities, status);
  if (granted != StatusImmunities.end()) StatusImmunities.erase(granted);
}

}  // namespace game
