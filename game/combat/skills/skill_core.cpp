#include "game/combat/skills/skill_core.h"

#include <algorithm>

#include "engine/guid.h"
#include "engine/log.h"
#include "engine/template.h"
#include "engine/world.h"
#include "game/combat/runes/bi_elem_skill_core.h"
#include "game/combat/skills/skill_behaviour.h"
#include "game/combat/statuses/status_core.h"
#include "game/core/misc_math.h"
#include "game/fighters/fighter_animations_handler.h"
#include "game/fighters/fighter_entity.h"
#include "game/fighters/fighter_statuses_handler.h"
#include "game/fighters/movement/fighter_direction_handler.h"
#include "game/fighters/movement/fighter_movement_handler.h"

namespace game {

using namespace engine;

REGISTER_TYPE(SkillCore);
REGISTER_TYPE(BiElemSkillCore);

using enum FighterActionType;
using enum ActionBlockerOrigin;

namespace {
constexpr float OutlineDuration = 10;
constexpr float FreeTrackingSpeed = 999;
}  // namespace

std::vector<Ref<StatusCore>> SkillCore::GetLinkedStatuses(Ref<FighterEntity> fighter) const {
  std::vector<Ref<StatusCore>> statuses;
  for (const auto& status : _linkedStatus) statuses.push_back(status.GetStatus(fighter));
  return statuses;
}

void SkillCore::InitializeWithContext(const SkillContextPtr& context) {
  _context = context;
  _fighter = context->Caster();
  _target = nullptr;
  _ownBehaviours.clear();
  for (auto* behaviour : Owner().FindAll<SkillBehaviour>(Include::Active))
    _ownBehaviours.push_back(behaviour);
  _skillBehaviours = _ownBehaviours;
  for (auto* behaviours : {&_ownBehaviours, &_baseBehaviours, &_modifiedBehaviours})
    for (const auto& behaviour : *behaviours) behaviour->Fighter = _fighter;
  _origin = std::make_shared<EffectsOriginExtraData>(std::vector<ContextPtr>{context});
}

bool SkillCore::IsCastingAllowed() const {
  const auto& actions = _fighter->ActionsAuthorizer;
  switch (_context->SkillType) {
    case SkillType::CharacterAbility:
      return actions.CanPerform(CharacterSkill);
    case SkillType::BiElem:
      return actions.CanPerform(BiElem);
    default:
      return actions.CanPerform(FighterActionType::Cast);
  }
}

bool SkillCore::IsUninterruptible() const {
  return _context->SkillType == SkillType::CharacterAbility || _context->SkillType == SkillType::BiElem;
}

bool SkillCore::IsWhatCasterDoes() const { return _fighter->CurrentlyUsedSkill.Get() == this; }

Ref<FighterEntity> SkillCore::TryGetTarget(Vec2 direction, std::span<const float> angles) const {
  return TargetSelectionUtils::TryGetTarget(_fighter->Torso(), _fighter->Team, MinDistanceToTarget,
                                            MaxDistanceToTarget, LineOfSightType, direction, angles);
}

bool SkillCore::IsInRange() const {
  return _canBeFreeAimed || TryGetTarget(_fighter->Direction->CurrentDirection());
}

bool SkillCore::CanBeUsed() const { return IsCastingAllowed() && IsInRange(); }

bool SkillCore::CanBeUsed(Vec2 preferredDirection, SkillTargetingType targetingType) const {
  return IsCastingAllowed() &&
         (_canBeFreeAimed ||
          TryGetTarget(preferredDirection, SkillTargetingAngles::GetAngles(targetingType)));
}

bool SkillCore::CanTarget(const Ref<FighterEntity>& target) const {
  if (!Lives(target) || !target->HarmAuthorizer.CanReceive(FighterHarmType::Targetable) ||
      !TargetSelectionUtils::IsOppositeTeam(_fighter->Team, target->Team))
    return false;
  float distance = Distance(_fighter->Torso(), target->Torso());
  return (MinDistanceToTarget < 0 || distance >= MinDistanceToTarget) &&
         (MaxDistanceToTarget < 0 || distance <= MaxDistanceToTarget) &&
         TargetSelectionUtils::HasLineOfSight(_fighter->Torso(), target->Torso(), LineOfSightType);
}

bool SkillCore::Cast() { return TryCast(_fighter->Direction->CurrentDirection(), {}); }

bool SkillCore::TryCast(Vec2 preferredDirection, SkillTargetingType targetingType) {
  return TryCast(preferredDirection, SkillTargetingAngles::GetAngles(targetingType));
}

bool SkillCore::TryCast(Vec2 preferredDirection, std::span<const float> angles) {
  if (!IsCastingAllowed()) return false;
  Ref<FighterEntity> target;
  if (_autoTarget || !_canBeFreeAimed) target = TryGetTarget(preferredDirection, angles);
  if (!target && !_canBeFreeAimed) return false;

  CancelSkill();  // somebody freed the caster in the middle of it
  BreakOffWhatCasterDoes();
  _target = _autoTarget ? target : nullptr;
  Face(preferredDirection);
  ChooseForm();

  uint32_t cast = ++_number.Cast;
  _isCasting = true;
  _progress = {};
  _skillBehavioursQueue.clear();
  _before = std::exchange(_fighter->CurrentlyUsedSkill, this);
  _fighter->CurrentActionInterrupter += {this, &SkillCore::CancelSkill};
  HoldCaster();

  PreSkillStartBehaviour.Invoke(_fighter, _target, _origin);
  _origin->UpdateEffectsOrigin(_fighter->Attributes.GetSnapshot(), NewGuid());
  _fighter->StartedNewAction();
  if (!IsCurrent(cast)) return true;  // whoever heard of it ended it
  TriggeredCrit = false;              // also by what went before it

  if (_fighter->Movement) _fighter->Movement->StopMovement();
  if (_showOutlineOnCast && _fighter->Animations)
    _fighter->Animations->AddEffectTime(GraphicEffectType::Outline, OutlineDuration, _showOutlineOnWeapon);
  if (_delayCast)
    StartRoutine(StartAnimationLater(cast));
  else
    StartAnimation();
  return true;
}

// The next clip takes the place of the last one, which would never say that it is over.
void SkillCore::BreakOffWhatCasterDoes() {
  const auto& other = _fighter->CurrentlyUsedSkill;
  if (other && !other->HasRecovered()) _fighter->InterruptCurrentAction(true, false);
}

void SkillCore::Face(Vec2 preferredDirection) {
  auto& direction = *_fighter->Direction;
  if (_target)
    direction.LookInDirection(_target->Torso() - _fighter->GraphicsCenter(_autoTargetCasterGraphicsHeight),
                              true);
  else if (preferredDirection != Vec2())
    direction.LookInDirection(preferredDirection, false);
}

void SkillCore::ChooseForm() {
  switch (_skillModifier) {
    case SkillModifiers::None:
      _isModified = false;
      _skillBehaviours = _ownBehaviours;
      return;
    case SkillModifiers::StatusOnCaster:
      _isModified = _fighter->Statuses && _fighter->Statuses->IsStatusApplied(*_statusCondition);
      _skillBehaviours = _isModified ? _modifiedBehaviours : _baseBehaviours;
      return;
  }
  throw ArgumentOutOfRange("_skillModifier", _skillModifier);
}

// While it casts, the caster does nothing else and doesn't stagger.
void SkillCore::HoldCaster() {
  Block(FighterActionType::Cast);
  _heldImmunities = {FighterHarmType::Hitstun};
  if (IsUninterruptible()) {
    Block(CharacterSkill);
    Block(BiElem);
    _heldImmunities.push_back(FighterHarmType::Interruption);
  }
  _fighter->HarmAuthorizer.GrantHarmImmunity(_heldImmunities);
  AllowMovement(CanMove(_canMoveDuringWindUp, _modifiedCanMoveDuringWindUp));
}

void SkillCore::Block(FighterActionType action) {
  _fighter->ActionsAuthorizer.AddActionBlockers(Internal, {action});
  _heldActions.push_back(action);
}

void SkillCore::Allow(FighterActionType action) {
  if (std::erase(_heldActions, action)) _fighter->ActionsAuthorizer.RemoveActionBlockers(Internal, {action});
}

void SkillCore::AllowMovement(bool isAllowed) {
  Allow(Move);
  if (!isAllowed) Block(Move);
}

void SkillCore::GiveBack(FighterHarmType immunity) {
  if (std::erase(_heldImmunities, immunity)) _fighter->HarmAuthorizer.RevokeHarmImmunity(immunity);
}

// The caster may be in the middle of another cast: a blade can fly on after its thrower has recovered.
void SkillCore::ReleaseCaster() {
  StopTargetTracking();
  for (auto action : {Move, CharacterSkill, FighterActionType::Cast, BiElem}) Allow(action);
  GiveBack(FighterHarmType::Hitstun);
  GiveBack(FighterHarmType::Interruption);
  _fighter->CurrentActionInterrupter -= {this, &SkillCore::CancelSkill};
  bool goesOnAsBefore = _before && _before->IsCasting();
  if (IsWhatCasterDoes()) _fighter->CurrentlyUsedSkill = goesOnAsBefore ? _before : nullptr;
}

void SkillCore::RemoveOutline() {
  if (_showOutlineOnCast && _fighter->Animations)
    _fighter->Animations->RemoveEffect(GraphicEffectType::Outline);
}

void SkillCore::RemoveOutlineAt(SkillPhase phase) {
  if (_removeOutlinePhase == phase) RemoveOutline();
}

template <class... Arguments>
std::function<void(Arguments...)> SkillCore::InThisCast(void (SkillCore::*step)(Arguments...)) {
  return [self = Ref(this), cast = _number.Cast, step](Arguments... arguments) {
    if (self && self->IsCurrent(cast)) ((*self).*step)(arguments...);
  };
}

Routine SkillCore::StartAnimationLater(uint32_t cast) {
  co_await Seconds(_delayCastTime);
  if (IsCurrent(cast)) StartAnimation();
}

void SkillCore::StartAnimation() {
  uint32_t cast = _number.Cast;
  if (_fighter->Animations) {
    auto& animations = *_fighter->Animations;
    animations.PlayAnimation(FighterAnimationName(), WeaponAnimationName(), true);
    animations.OnStopTrackingTargetCallback = InThisCast(&SkillCore::StopTargetTracking);
    if (!_startRecoveryAfterBehavioursEnded)
      animations.OnAnimationEndedCallback = InThisCast(&SkillCore::SkillAnimationFinished);
    if (!_startBehavioursInstantly) {
      animations.OnStartAllBehavioursCallback = InThisCast(&SkillCore::QueueAllSkillBehaviours);
      animations.OnStartBehaviourCallback = InThisCast(&SkillCore::QueueSkillBehaviour);
    }
  }
  if (_trackTargetDuringCast && _target) _targetTracking = StartRoutine(TrackTarget(cast));
  if (CompletionFallbackDelay() > 0) StartRoutine(FallBack(cast));
  if (_startBehavioursInstantly) QueueAllSkillBehaviours();
}

Routine SkillCore::TrackTarget(uint32_t cast) {
  _fighter->SkillTrackingRotationSpeed =
      _capTrackingRotationSpeed ? _targetTrackingRotationalSpeed : FreeTrackingSpeed;
  while (IsCurrent(cast) && _target && _fighter) {
    Vec2 way = _target->Torso() - _fighter->GraphicsCenter(_autoTargetCasterGraphicsHeight);
    float angle = MiscMath::AngleWithVector(way, _fighter->Direction->CurrentDirection());
    float most = GameClock.delta * _fighter->SkillTrackingRotationSpeed;
    _fighter->Direction->Rotate(std::clamp(angle, -most, most), !_capTrackingRotationSpeed);
    co_await NextFrame();
  }
}

void SkillCore::QueueAllSkillBehaviours() {
  std::ranges::copy(_skillBehaviours, std::back_inserter(_skillBehavioursQueue));
  WorkQueue();
}

void SkillCore::QueueSkillBehaviour(int index) {
  if (index < 0 || index >= static_cast<int>(_skillBehaviours.size())) return;
  _skillBehavioursQueue.push_back(_skillBehaviours[static_cast<size_t>(index)]);
  WorkQueue();
}

void SkillCore::WorkQueue() {
  _progress.IsCompleted = false;
  if (!std::exchange(_progress.IsWorkingQueue, true)) ApplyNextQueuedSkillBehaviours();
}

void SkillCore::ApplyNextQueuedSkillBehaviours() {
  if (!std::exchange(_progress.HasStartedBehaviours, true))
    AllowMovement(CanMove(_canMoveDuringSkill, _modifiedCanMoveDuringSkill));

  CastNumber number{_number.Cast, ++_number.Behaviour};
  if (_skillBehavioursQueue.empty()) {
    _progress.IsWorkingQueue = false;
    if (_startRecoveryAfterBehavioursEnded) SkillAnimationFinished();
    if (IsCurrent(number.Cast)) SkillCompleted();
    return;
  }
  Ref<SkillBehaviour> behaviour = _skillBehavioursQueue.front();
  _skillBehavioursQueue.erase(_skillBehavioursQueue.begin());
  Done goOn = [self = Ref(this), number] {  // once
    if (self && self->_isCasting && self->_number == number) self->ApplyNextQueuedSkillBehaviours();
  };
  SkillBehaviour::Execute(behaviour, _target, _origin, goOn);
}

void SkillCore::SkillAnimationFinished() {
  if (std::exchange(_progress.HasStartedRecovery, true)) return;
  uint32_t cast = _number.Cast;
  TellBehaviours(&SkillBehaviour::SkillAnimationFinished);
  if (!IsCurrent(cast)) return;
  RemoveOutlineAt(SkillPhase::AnimationCompleted);
  StartRoutine(Recover(cast));
}

Routine SkillCore::Recover(uint32_t cast) {
  GiveBack(FighterHarmType::Hitstun);
  AllowMovement(CanMove(_canMoveDuringDuringRecovery, _modifiedCanMoveDuringDuringRecovery));
  StopTargetTracking();
  if (_recoveryTime > 0)
    co_await Seconds(_recoveryTime / (_fighter->Attributes[AttributeType::AttackSpeed] / 100));
  if (!IsCurrent(cast)) co_return;
  AllowMovement(true);
  _progress.HasRecovered = true;
  RemoveOutlineAt(SkillPhase::RecoveryCompleted);
  CheckIfSkillIsFinished();
}

void SkillCore::SkillCompleted() {
  _progress.IsCompleted = true;
  RemoveOutlineAt(SkillPhase::BehavioursCompleted);
  CheckIfSkillIsFinished();
}

// The last thing it does is to tell: whoever hears it may begin the next cast of this very skill.
void SkillCore::CheckIfSkillIsFinished() {
  if (!_isCasting || !_progress.HasRecovered || !_progress.IsCompleted) return;
  _isCasting = false;
  TellBehaviours(&SkillBehaviour::SkillFinished);
  RemoveOutlineAt(SkillPhase::SkillCompleted);
  ReleaseCaster();
  PostSkillEndBehaviour.Invoke(_fighter, _origin);
  _fighter->FinishCurrentAction(_context);
}

void SkillCore::CancelSkill() {
  if (!std::exchange(_isCasting, false) || !_fighter) return;
  _skillBehavioursQueue.clear();
  TellBehaviours(&SkillBehaviour::SkillInterrupted);
  if (IsWhatCasterDoes() && !_fighter->IsDead() && _fighter->Animations)
    _fighter->Animations->PlayAnimation("Idle", "Idle", true);
  RemoveOutline();
  ReleaseCaster();
  PostSkillEndBehaviour.Invoke(_fighter, _origin);
}

void SkillCore::TellBehaviours(void (SkillBehaviour::*what)(const Ref<FighterEntity>& target)) {
  for (const auto& behaviour : std::vector(_skillBehaviours))
    if (behaviour)
      Guarded(behaviour.Get(), "what a behaviour does when its skill goes on",
              [&] { ((*behaviour).*what)(_target); });
}

Routine SkillCore::FallBack(uint32_t cast) {
  co_await Seconds(CompletionFallbackDelay());
  if (!IsCurrent(cast)) co_return;
  auto shown = [](bool flag) { return flag ? "True" : "False"; };
  Log::Error(
      fmt::format("Skill completion fallback triggered for {}. Behaviours started: {}, behaviours completed: "
                  "{}, recovery started: {}, recovered: {}.",
                  Id(), shown(_progress.HasStartedBehaviours), shown(_progress.IsCompleted),
                  shown(_progress.HasStartedRecovery), shown(_progress.HasRecovered)));
  if (!_progress.HasStartedBehaviours) QueueAllSkillBehaviours();
  if (IsCurrent(cast)) SkillAnimationFinished();
}

}  // namespace game
