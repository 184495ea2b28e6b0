#include "game/combat/skills/skill_core.h"

#include <algorithm>
#include <array>
#include <optional>

#include "engine/animation/checks.h"
#include "engine/guid.h"
#include "engine/log.h"
#include "engine/template.h"
#include "engine/world.h"
#include "game/combat/runes/bi_elem_skill_core.h"
#include "game/combat/skills/skill_behaviour.h"
#include "game/combat/statuses/status_core.h"
#include "game/core/misc_math.h"
#include "game/fighters/action_block.h"
#include "game/fighters/fighter_animations_handler.h"
#include "game/fighters/fighter_entity.h"
#include "game/fighters/fighter_statuses_handler.h"
#include "game/fighters/granted_immunity.h"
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

std::vector<FighterActionType> BlockedBy(bool isUninterruptible) {
  if (isUninterruptible) return {FighterActionType::Cast, CharacterSkill, BiElem};
  return {FighterActionType::Cast};
}

constexpr std::array Staggering{FighterHarmType::Hitstun, FighterHarmType::Interruption};
std::span<const FighterHarmType> HarmsKeptOffBy(bool isUninterruptible) {
  return std::span(Staggering).first(isUninterruptible ? 2 : 1);
}
}  // namespace

// While it casts, the caster does nothing else and doesn't stagger.
struct SkillCore::RunningCast {
  RunningCast(FighterEntity& caster, bool isUninterruptible)
      : Hands(caster, BlockedBy(isUninterruptible), Internal),
        Immunities(caster, HarmsKeptOffBy(isUninterruptible)) {}

  ActionBlock Hands;
  std::optional<ActionBlock> Legs;
  GrantedImmunity Immunities;
  Ref<SkillCore> Before;  // what its caster was doing, which may last longer
  RoutineHandle TargetTracking;

  std::vector<Ref<SkillBehaviour>> Queue;
  int BegunBehaviours = 0;
  bool HasStartedBehaviours = false, IsWorkingQueue = false, IsCompleted = false;
  bool HasStartedRecovery = false, HasRecovered = false;
};

bool SkillCore::HasRecovered() const { return !_cast || _cast->HasRecovered; }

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
  _fighter->BreakOffCast();
  _target = _autoTarget ? target : nullptr;
  Face(preferredDirection);
  ChooseForm();

  _cast = std::make_shared<RunningCast>(*_fighter, IsUninterruptible());
  CastHandle cast = _cast;
  _cast->Before = std::exchange(_fighter->CurrentlyUsedSkill, this);
  _fighter->CurrentActionInterrupter += {this, &SkillCore::CancelSkill};
  AllowMovement(CanMove(_canMoveDuringWindUp, _modifiedCanMoveDuringWindUp));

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
      _isModified = _fighter->Statuses && _fighter->Statuses->IsStatusApplied(*_statusCondition.Load());
      _skillBehaviours = _isModified ? _modifiedBehaviours : _baseBehaviours;
      return;
  }
  throw ArgumentOutOfRange("_skillModifier", _skillModifier);
}

void SkillCore::AllowMovement(bool isAllowed) {
  _cast->Legs.reset();
  if (!isAllowed) _cast->Legs.emplace(*_fighter, std::vector{Move}, Internal);
}

void SkillCore::StopTargetTracking() { StopRoutine(_cast->TargetTracking); }

// The caster may be in the middle of another cast: a blade can fly on after its thrower has recovered.
void SkillCore::ReleaseCaster(std::shared_ptr<RunningCast> cast) {
  StopRoutine(cast->TargetTracking);
  auto before = cast->Before;
  cast = {};
  _fighter->CurrentActionInterrupter -= {this, &SkillCore::CancelSkill};
  bool goesOnAsBefore = before && before->IsCasting();
  if (IsWhatCasterDoes()) _fighter->CurrentlyUsedSkill = goesOnAsBefore ? before : nullptr;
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
  return [self = Ref(this), cast = CastHandle(_cast), step](Arguments... arguments) {
    if (self && self->IsCurrent(cast)) ((*self).*step)(arguments...);
  };
}

Routine SkillCore::StartAnimationLater(CastHandle cast) {
  co_await Seconds(_delayCastTime);
  if (IsCurrent(cast)) StartAnimation();
}

void SkillCore::StartAnimation() {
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
  CastHandle cast = _cast;
  if (_trackTargetDuringCast && _target) _cast->TargetTracking = StartRoutine(TrackTarget(cast));
  if (CompletionFallbackDelay() > 0)
    StartRoutine(FallBack(cast));
  else if (_fighter->Animations)
    StartRoutine(GoOnWhenIdling(cast));
  if (_startBehavioursInstantly) QueueAllSkillBehaviours();
}

Routine SkillCore::TrackTarget(CastHandle cast) {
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
  std::ranges::copy(_skillBehaviours, std::back_inserter(_cast->Queue));
  WorkQueue();
}

void SkillCore::QueueSkillBehaviour(int index) {
  if (index < 0 || index >= static_cast<int>(_skillBehaviours.size())) return;
  _cast->Queue.push_back(_skillBehaviours[static_cast<size_t>(index)]);
  WorkQueue();
}

void SkillCore::WorkQueue() {
  _cast->IsCompleted = false;
  if (!std::exchange(_cast->IsWorkingQueue, true)) ApplyNextQueuedSkillBehaviours();
}

void SkillCore::ApplyNextQueuedSkillBehaviours() {
  if (!std::exchange(_cast->HasStartedBehaviours, true))
    AllowMovement(CanMove(_canMoveDuringSkill, _modifiedCanMoveDuringSkill));

  CastHandle cast = _cast;
  int number = ++_cast->BegunBehaviours;
  auto& queue = _cast->Queue;
  if (queue.empty()) {
    _cast->IsWorkingQueue = false;
    if (_startRecoveryAfterBehavioursEnded) SkillAnimationFinished();
    if (IsCurrent(cast)) SkillCompleted();
    return;
  }
  Ref<SkillBehaviour> behaviour = queue.front();
  queue.erase(queue.begin());
  Done goOn = [self = Ref(this), cast, number] {  // once
    if (self && self->IsCurrent(cast) && self->_cast->BegunBehaviours == number)
      self->ApplyNextQueuedSkillBehaviours();
  };
  SkillBehaviour::Execute(behaviour, _target, _origin, goOn);
}

void SkillCore::SkillAnimationFinished() {
  if (std::exchange(_cast->HasStartedRecovery, true)) return;
  CastHandle cast = _cast;
  TellBehaviours(&SkillBehaviour::SkillAnimationFinished);
  if (!IsCurrent(cast)) return;
  RemoveOutlineAt(SkillPhase::AnimationCompleted);
  StartRoutine(Recover(cast));
}

Routine SkillCore::Recover(CastHandle cast) {
  _cast->Immunities.GiveUp(FighterHarmType::Hitstun);
  AllowMovement(CanMove(_canMoveDuringDuringRecovery, _modifiedCanMoveDuringDuringRecovery));
  StopTargetTracking();
  if (_recoveryTime > 0)
    co_await Seconds(_recoveryTime / (_fighter->Attributes[AttributeType::AttackSpeed] / 100));
  if (!IsCurrent(cast)) co_return;
  AllowMovement(true);
  _cast->HasRecovered = true;
  RemoveOutlineAt(SkillPhase::RecoveryCompleted);
  CheckIfSkillIsFinished();
}

void SkillCore::SkillCompleted() {
  _cast->IsCompleted = true;
  RemoveOutlineAt(SkillPhase::BehavioursCompleted);
  CheckIfSkillIsFinished();
}

// The last thing it does is to tell: whoever hears it may begin the next cast of this very skill.
void SkillCore::CheckIfSkillIsFinished() {
  if (!_cast || !_cast->HasRecovered || !_cast->IsCompleted) return;
  auto cast = std::exchange(_cast, {});
  TellBehaviours(&SkillBehaviour::SkillFinished);
  RemoveOutlineAt(SkillPhase::SkillCompleted);
  ReleaseCaster(std::move(cast));
  PostSkillEndBehaviour.Invoke(_fighter, _origin);
  _fighter->FinishCurrentAction(_context);
}

void SkillCore::CancelSkill() {
  auto cast = std::exchange(_cast, {});
  if (!cast || !_fighter) return;
  TellBehaviours(&SkillBehaviour::SkillInterrupted);
  if (IsWhatCasterDoes() && !_fighter->IsDead() && _fighter->Animations)
    _fighter->Animations->PlayAnimation("Idle", "Idle", true);
  RemoveOutline();
  ReleaseCaster(std::move(cast));
  PostSkillEndBehaviour.Invoke(_fighter, _origin);
}

void SkillCore::TellBehaviours(void (SkillBehaviour::*what)(const Ref<FighterEntity>& target)) {
  for (const auto& behaviour : std::vector(_skillBehaviours))
    if (behaviour)
      Guarded(behaviour.Get(), "what a behaviour does when its skill goes on",
              [&] { ((*behaviour).*what)(_target); });
}

bool SkillCore::WaitsForItsClip() const {
  return (!_startBehavioursInstantly && !_cast->HasStartedBehaviours) ||
         (!_startRecoveryAfterBehavioursEnded && !_cast->HasStartedRecovery);
}

void SkillCore::GoOnWithoutItsClip() {
  CastHandle cast = _cast;
  if (!_cast->HasStartedBehaviours) QueueAllSkillBehaviours();
  if (IsCurrent(cast) && !_startRecoveryAfterBehavioursEnded) SkillAnimationFinished();
}

// The body may lack the clip, or somebody played another one over it.
Routine SkillCore::GoOnWhenIdling(CastHandle cast) {
  do co_await NextFrame();
  while (IsCurrent(cast) && !(WaitsForItsClip() && _fighter->Animations->IsIdling()));
  if (!IsCurrent(cast)) co_return;
  Log::Warning(fmt::format("{} goes on without '{}', which never said when", Id(), FighterAnimationName()),
               _fighter->Name());
  GoOnWithoutItsClip();
}

Routine SkillCore::FallBack(CastHandle cast) {
  co_await Seconds(CompletionFallbackDelay());
  if (!IsCurrent(cast)) co_return;
  auto shown = [](bool flag) { return flag ? "True" : "False"; };
  Log::Error(
      fmt::format("Skill completion fallback triggered for {}. Behaviours started: {}, behaviours completed: "
                  "{}, recovery started: {}, recovered: {}.",
                  Id(), shown(_cast->HasStartedBehaviours), shown(_cast->IsCompleted),
                  shown(_cast->HasStartedRecovery), shown(_cast->HasRecovered)));
  GoOnWithoutItsClip();
}

void SkillCore::CheckItsClip(const AnimatorController& body,
                             const FunctionRef<const std::string&>& tell) const {
  std::string clip = FighterAnimationName();
  auto calls = [&](std::string_view operation) { return StateCalls(body, clip, operation); };
  auto complain = [&](const char* what) {
    tell(fmt::format("{}: '{}' of {} {}", Id(), clip, body.AssetName(), what));
  };
  bool starts = calls("OnStartAllBehaviours") || calls("OnStartBehaviour");
  if (!clip.empty() && !body.State(clip)) return complain("is no state");
  if (!_startBehavioursInstantly && !starts) complain("never starts its behaviours");
  if (!_startRecoveryAfterBehavioursEnded && !calls("OnAnimationEnded"))
    complain("never calls OnAnimationEnded");
}

}  // namespace game
