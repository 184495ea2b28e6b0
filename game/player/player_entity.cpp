#include "game/player/player_entity.h"

#include <algorithm>

#include "engine/clock.h"
#include "engine/crash_log.h"
#include "engine/navigation/nav_agent.h"
#include "engine/rounding.h"
#include "engine/template.h"
#include "game/combat/runes/bi_elem_skill_core.h"
#include "game/core/managers.h"
#include "game/core/scenes/scene_load_manager.h"
#include "game/core/sound/sound_manager.h"
#include "game/fighters/fight/fighters_manager.h"
#include "game/fighters/fighter_entity.h"
#include "game/fighters/fighter_skills_handler.h"
#include "game/fighters/granted_immunity.h"
#include "game/fighters/movement/fighter_nav_mesh_movement_handler.h"
#include "game/fighters/movement/fighter_rb_movement_handler.h"
#include "game/live/game_metrics.h"
#include "game/live/game_metrics_manager.h"
#include "game/player/player_inputs_manager.h"
#include "game/player/player_loot_handler.h"
#include "game/player/player_manager.h"
#include "game/progression/character_progression_controller.h"
#include "game/progression/guild_controller.h"
#include "game/progression/progression_manager.h"

// How the player's wishes become casts. What the character wears, and what it does in rooms, stands in
// player_entity_setup.cpp.

namespace game {

using namespace engine;

REGISTER_TYPE(PlayerEntity);

namespace {
bool IsZero(Vec2 direction) { return direction.SquaredLength() < 1e-5f * 1e-5f; }

SkillContextPtr AsSkill(const ContextPtr& context) {
  return std::dynamic_pointer_cast<SkillContext>(
      std::const_pointer_cast<ICombatEffectsApplierContext>(context));
}
}  // namespace

void PlayerEntity::OnCreated() {
  Owner().SurviveSceneChanges();
  _fighter = Find<FighterEntity>();
  _loot = Find<PlayerLootHandler>();
  _rbMovement = Find<FighterRbMovementHandler>();
  _navMeshMovement = Find<FighterNavMeshMovementHandler>();
  _navMeshAgent = Find<NavAgent>();
  Sequence = std::make_shared<PlayerSequenceHandler>(*this);
  Managers::PlayerInputs->Player = this;
  Managers::SceneLoad->SceneUnloadedCallbacks += {this, &PlayerEntity::ForgetInteractActions};
}

void PlayerEntity::OnStarted() {
  if (_rbMovement) ChangeMovementHandlerToRb();
  _fighter->OnCurrentActionFinished += {this, &PlayerEntity::CurrentActionFinishedBehaviour};
}

// Whoever holds the button while he can't strike, or reaches nobody, strikes as soon as that changes.
void PlayerEntity::OnUpdate() {
  if (_waitsToStrike && GameClock.delta > 0 && Managers::PlayerInputs->IsPressingMainActionButton() &&
      _fighter->ActionsAuthorizer.CanPerform(FighterActionType::Cast))
    UseCurrentSkill(Managers::PlayerInputs->MovementInput(), TargetingType());
}

void PlayerEntity::OnLateUpdate() { HandleTargetIndicator(); }

Vec2 PlayerEntity::CurrentDirection() const { return _fighter->Facing(); }

SkillTargetingType PlayerEntity::TargetingType() const {
  bool isAiming = !Managers::Player->AutoAimEnabled && Managers::PlayerInputs->IsAimingMainSkill();
  return isAiming ? SkillTargetingType::ThinPreferredDirection
                  : SkillTargetingType::BroadPreferredDirectionGlobalFallback;
}

// The sequence.

bool PlayerEntity::IsEmptySlot(int index) const {
  const auto& slots = Sequence->Skills;
  return index < 0 || index >= std::ssize(slots) || !slots[index].SkillContext;
}

SkillContextPtr PlayerEntity::CurrentSkill() const {
  return IsEmptySlot(SequenceCurrentIndex) ? nullptr : Sequence->Skills[SequenceCurrentIndex].SkillContext;
}

// Once around at most: it stays where it is when every slot is empty.
int PlayerEntity::NextFilledSlot(int after) const {
  int slots = static_cast<int>(Sequence->Skills.size());
  for (int step = 1; step <= slots; ++step)
    if (int index = (after + step) % slots; !IsEmptySlot(index)) return index;
  return after;
}

int PlayerEntity::GetNextSequenceIndex() const { return NextFilledSlot(SequenceCurrentIndex); }

void PlayerEntity::UpdatePlayerSequenceIndex(int newSequenceIndex, bool isCurrentlyCastingSkill) {
  if (IsEmptySlot(newSequenceIndex)) newSequenceIndex = NextFilledSlot(newSequenceIndex);
  Sequence->OnCurrentSequenceIndexUpdated(SequenceCurrentIndex, newSequenceIndex);
  SequenceCurrentIndex = newSequenceIndex;
  OnSequenceIndexUpdated.Invoke(isCurrentlyCastingSkill ? GetNextSequenceIndex() : newSequenceIndex);
}

// Casts.

// Who doesn't steer strikes at the enemy that shows the sign.
Vec2 PlayerEntity::GetMainSkillDirection(const SkillCore& skill, SkillTargetingType targetingType,
                                         Vec2 direction) const {
  bool aimsAtSign = targetingType == SkillTargetingType::BroadPreferredDirectionGlobalFallback &&
                    IsZero(Managers::PlayerInputs->MovementInput()) && skill.CanTarget(_indicatorTarget);
  return aimsAtSign ? (_indicatorTarget->Torso() - _fighter->Torso()).Normalized() : direction;
}

bool PlayerEntity::BufferActionIfRelevant(const SkillContextPtr& skillContext, Vec2 direction,
                                          SkillTargetingType targetingType) {
  if (skillContext->SkillType == SkillType::CharacterAbility ||
      _fighter->ActionsAuthorizer.CanPerform(FighterActionType::Cast))
    return false;
  _bufferedAction = PlayerAction{GameClock.realNow, skillContext, direction, targetingType};
  return true;
}

void PlayerEntity::UseCurrentSkill(Vec2 direction, SkillTargetingType targetingType) {
  auto skill = CurrentSkill();
  if (!skill) return;
  direction = GetMainSkillDirection(*skill->Skill, targetingType, direction);
  _waitsToStrike = BufferActionIfRelevant(skill, direction, targetingType) ||
                   !TryUseSkill(skill, direction, targetingType);
}

bool PlayerEntity::TryUseCurrentSkill(Vec2 direction) {
  auto skill = CurrentSkill();
  return skill && TryUseSkill(skill, direction);
}
void PlayerEntity::UseCharacterSkill(Vec2 direction) {
  UseExtraSkill(CharacterSkill, AvailableCharacterSkillCharges, direction);
}
void PlayerEntity::UseBiElemSkill(Vec2 direction) {
  UseExtraSkill(BiElemSkill, AvailableBiElemSkillCharges, direction);
}
void PlayerEntity::UseExtraSkill(const SkillContextPtr& skill, int charges, Vec2 direction) {
  if (!skill) return;
  auto current = _fighter->CurrentlyUsedSkill;
  bool isAtIt = current && current->Context() == skill;  // whoever taps twice has what he wants
  if (charges == 0 && !isAtIt) Managers::SoundManager->PlayRefusedSound();
  TryUseSkill(skill, direction);
}

bool PlayerEntity::TryUseSkill(const SkillContextPtr& skillContext, Vec2 direction,
                               std::optional<SkillTargetingType> targetingTypeOverride) {
  if (IsZero(direction)) direction = CurrentDirection();
  auto targetingType = targetingTypeOverride.value_or(TargetingType());
  auto type = skillContext->SkillType;
  if (type == SkillType::BiElem && AvailableBiElemSkillCharges == 0) return false;
  if (type == SkillType::CharacterAbility && AvailableCharacterSkillCharges == 0) return false;
  if (_fighter->IsDead() || !skillContext->Skill || !skillContext->Skill->CanBeUsed(direction, targetingType))
    return false;

  // The two extra skills break off a blow, as long as it needs its time.
  auto current = _fighter->CurrentlyUsedSkill;
  bool interrupts = (type == SkillType::CharacterAbility || type == SkillType::BiElem) && current &&
                    current->Context()->SkillType == SkillType::WeaponSkill && !current->HasRecovered();
  if (interrupts) _fighter->InterruptCurrentAction(true, false);
  if (!skillContext->Skill->TryCast(direction, targetingType)) return false;
  if (interrupts) GoToNextPlayerSequenceIndex();  // a cast that was broken off never tells its end
  CrashLog::SetKey("Last skill used",
                   skillContext->Skill ? skillContext->Skill->Owner().Name : "Skill gameobject is not valid");
  switch (type) {
    case SkillType::WeaponSkill:
      UpdatePlayerSequenceIndex(SequenceCurrentIndex, true);
      break;
    case SkillType::CharacterAbility:
      Managers::GameMetrics->HandleEvent(GameMetricType::UsedCharacterSkill,
                                         UsedCharacterSkillGameMetricSpecifications());
      --AvailableCharacterSkillCharges;
      if (_characterSkillCooldownHandler.expired())
        _characterSkillCooldownHandler = StartRoutine(StartCharacterSkillCooldown());
      break;
    case SkillType::BiElem:
      --AvailableBiElemSkillCharges;
      if (_biElemSkillCooldownHandler.expired())
        _biElemSkillCooldownHandler = StartRoutine(StartBiElemSkillCooldown());
      break;
    case SkillType::EnemySkill:
    case SkillType::LiteSkill:
      break;
    default:
      throw ArgumentOutOfRange("SkillType", type);
  }
  return true;
}

// What was asked for a little early comes now; whoever holds the button goes on.
void PlayerEntity::CurrentActionFinishedBehaviour(const ContextPtr& finished) {
  auto skill = AsSkill(finished);
  if (skill && skill->SkillType == SkillType::WeaponSkill) GoToNextPlayerSequenceIndex();
  auto buffered = std::exchange(_bufferedAction, {});
  if (buffered && GameClock.realNow <= buffered->TimeOfUse + _timeToBufferAction) {
    bool isWeaponSkill = buffered->SkillContext->SkillType == SkillType::WeaponSkill;
    if (auto wanted = isWeaponSkill ? CurrentSkill() : buffered->SkillContext)
      _waitsToStrike = !TryUseSkill(wanted, buffered->Direction, buffered->TargetingType);
  } else if (Managers::PlayerInputs->IsPressingMainActionButton()) {
    UseCurrentSkill(Managers::PlayerInputs->MovementInput(), TargetingType());
  }
  _bufferedAction.reset();
}

// The sign on the enemy that the next blow would go for.

void PlayerEntity::HandleTargetIndicator() {
  Ref<FighterEntity> target;
  auto skill = Sequence->IsLoaded && Managers::Fighters ? CurrentSkill() : nullptr;
  if (skill && skill->Skill) {
    bool keeps = IsZero(Managers::PlayerInputs->MovementInput()) && skill->Skill->CanTarget(_indicatorTarget);
    target = keeps ? _indicatorTarget
                   : skill->Skill->TryGetTarget(Managers::PlayerInputs->MainSkillAimDirection(),
                                                SkillTargetingAngles::GetAngles(TargetingType()));
  }
  SetIndicatorTarget(target);
}

void PlayerEntity::SetIndicatorTarget(const Ref<FighterEntity>& target) {
  if (target == _indicatorTarget) return;
  if (_indicatorTarget) _indicatorTarget->ToggleTargetIndicator(false);
  _indicatorTarget = target;
  if (_indicatorTarget) _indicatorTarget->ToggleTargetIndicator(true);
}

// Charges.

void PlayerEntity::UpdateCharacterSkill(const CharacterProgressionController& character) {
  if (!character.CharacterSkill) return;
  auto skill = std::make_shared<SkillContext>(_fighter, character.CharacterSkill,
                                              character.CharacterSkillLevel(), SkillType::CharacterAbility);
  skill->InstantiateApplier();
  if (CharacterSkill && CharacterSkill->Skill) Destroy(CharacterSkill->Skill->Owner());
  CharacterSkill = skill;
  RefreshCharacterSkillCooldownAndCharges();
  OnCharacterSkillEquipped.Invoke();
}

void PlayerEntity::RefreshCharacterSkillCooldownAndCharges() {
  auto character = Managers::Progression->Guild->CurrentCharacter();
  const auto& attributes = _fighter->Attributes;
  CharacterSkillCooldown = character->GetCurrentCharacterSkillCooldown() *
                           (1 - attributes[AttributeType::CharacterSkillCooldownReduction] / 100);
  CharacterSkillCharges = character->GetCurrentCharacterSkillCharges() +
                          Truncated(attributes[AttributeType::CharacterSkillCharges]);
  AvailableCharacterSkillCharges = CharacterSkillCharges;
}

void PlayerEntity::ReduceCharacterSkillCurrentCooldown(float amount) {
  CharacterSkillCurrentCooldown = std::max(0.0f, CharacterSkillCurrentCooldown - amount);
}

void PlayerEntity::ResetCharacterSkillCharges() {
  CharacterSkillCurrentCooldown = 0;
  AvailableCharacterSkillCharges = CharacterSkillCharges;
  StopRoutine(_characterSkillCooldownHandler);
}

void PlayerEntity::ResetBiElemSkillCharges() {
  AvailableBiElemSkillCharges = BiElemSkillCharges;
  BiElemSkillCurrentCooldown = -1;
}

void PlayerEntity::EquipBiElemSkill(const SkillContextPtr& biElemSkill) {
  bool isOne = biElemSkill && biElemSkill->SkillType == SkillType::BiElem;
  BiElemSkill = isOne ? biElemSkill : nullptr;
  const auto* config = isOne ? biElemSkill->BiElemSkillCore()->BiElemConfig().Get() : nullptr;
  BiElemSkillCharges = AvailableBiElemSkillCharges = config ? config->SkillCharges() : 0;
  BiElemSkillCooldown = config ? static_cast<float>(config->SkillCooldown()) : 0;
  BiElemSkillCurrentCooldown = config ? 0 : -1;
  OnBiElemSkillEquipped.Invoke();
}

// The time that is left is read anew in each frame, since others shorten it.
Routine PlayerEntity::StartCharacterSkillCooldown() {
  if (AvailableCharacterSkillCharges >= CharacterSkillCharges) co_return;
  CharacterSkillCurrentCooldown = CharacterSkillCooldown;
  while (true) {
    while (CharacterSkillCurrentCooldown < 0) {
      ObtainCharacterSkillCharge(1);
      if (AvailableCharacterSkillCharges >= CharacterSkillCharges) co_return;
      CharacterSkillCurrentCooldown = CharacterSkillCooldown;
    }
    if (AvailableCharacterSkillCharges == CharacterSkillCharges) co_return;
    CharacterSkillCurrentCooldown -= static_cast<float>(GameClock.delta);
    co_await NextFrame();
  }
}

Routine PlayerEntity::StartBiElemSkillCooldown() {
  while (AvailableBiElemSkillCharges < BiElemSkillCharges) {
    BiElemSkillCurrentCooldown = BiElemSkillCooldown;
    while (BiElemSkillCurrentCooldown >= 0) {
      BiElemSkillCurrentCooldown -= static_cast<float>(GameClock.delta);
      co_await NextFrame();
    }
    if (AvailableBiElemSkillCharges < BiElemSkillCharges) ++AvailableBiElemSkillCharges;
  }
}

}  // namespace game
