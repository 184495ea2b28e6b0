#include "game/combat/statuses/status_clock_behaviours.h"

#include <algorithm>

#include "engine/errors.h"
#include "engine/template.h"
#include "game/combat/statuses/status_targets.h"
#include "game/core/chance/deterministic_random.h"
#include "game/core/managers.h"
#include "game/fighters/enemies/ai_state_machine.h"
#include "game/fighters/enemies/enemy_entity.h"
#include "game/fighters/fight/fight_floor.h"
#include "game/fighters/fight/fight_rules.h"
#include "game/fighters/fighter_entity.h"
#include "game/fighters/player_fighter.h"

namespace game {

using namespace engine;

REGISTER_TYPE(ApplyAtStartStatusBehaviour);
REGISTER_TYPE(ApplyAfterDelayStatusBehaviour);
REGISTER_TYPE(ApplyAfterTimeNotTakingDamageStatusBehaviour);
REGISTER_TYPE(ApplyOverTimeStatusBehaviour);
REGISTER_TYPE(ApplyOverFightRoomTimeStatusBehaviour);
REGISTER_TYPE(ApplyOverDistanceAndTimeStatusBehaviour);

namespace {

constexpr float AnInstant = 1e-6f;  // in seconds: over in the next frame, but not while the game is paused

float GetRandomDelay(float minDelay, float maxDelay) {
  return minDelay < maxDelay ? RandomRange(minDelay, maxDelay) : minDelay;
}

}  // namespace

Routine ApplyAtStartStatusBehaviour::ExecuteBehaviour() {
  ApplyEffectsToRegisteredTarget();
  co_return;
}

Routine ApplyAfterDelayStatusBehaviour::ExecuteBehaviour() {
  co_await Seconds(_delay);
  ApplyEffectsToRegisteredTarget();
}

void ApplyAfterTimeNotTakingDamageStatusBehaviour::StartCountdown() {
  _applyEffects = true;
  _currentDelay = _delayAfterHit;
}

void ApplyAfterTimeNotTakingDamageStatusBehaviour::OnDamageTaken(const LandedDamage& damage) {
  if (damage.Damage > 0) StartCountdown();
}

Routine ApplyAfterTimeNotTakingDamageStatusBehaviour::ExecuteBehaviour() {
  StartCountdown();
  StatusTarget()->OnDamageReceived += Reaction(&ApplyAfterTimeNotTakingDamageStatusBehaviour::OnDamageTaken);
  while (IsBehaviourActive()) {
    if (_applyEffects && FightRules::IsInRun()) {
      if (_currentDelay <= 0) {
        if (!ApplyEffectsToRegisteredTarget()) co_return;
        _applyEffects = false;  // only now: what it did to itself begins no new quiet time
      }
      _currentDelay -= static_cast<float>(GameClock.delta);
    }
    co_await NextFrame();
  }
}

Routine ApplyOverTimeStatusBehaviour::ExecuteBehaviour() {
  if (_refreshWithInitialDelayOnRoomEntered)
    PlayerFighter::WhenRoomIsEntered(Reaction(&ApplyOverTimeStatusBehaviour::RefreshDelay));
  _timeToWait = FirstDelay();
  while (IsBehaviourActive()) {
    if (_timeToWait <= 0 &&
        (!_onlyProcDuringFightRooms || FightFloor::IsFightOngoing(!_disableProcInBossRooms))) {
      if (!Apply()) co_return;
      _timeToWait = _tickDelay.Scaled(*Origin()) + RandomRange(-_randomDelayAmount, _randomDelayAmount);
    }
    if (_timeToWait > 0) _timeToWait -= static_cast<float>(GameClock.delta);
    co_await Seconds(AnInstant);
  }
}

float ApplyOverTimeStatusBehaviour::FirstDelay() const {
  float initial = GetRandomDelay(_initialDelay, _maxInitialDelay);
  if (_overrideInitialDelay && initial > 0) return initial;
  return _refreshDelayIfStacksAreAdded ? _delayWhenStacksAreAdded : _tickDelay.Scaled(*Origin());
}

void ApplyOverTimeStatusBehaviour::RefreshDelay() {
  _timeToWait = GetRandomDelay(_refreshDelay, _maxRefreshDelay);
}

bool ApplyOverTimeStatusBehaviour::Apply() {
  switch (_targeting) {
    case Targeting::Self:
      return ApplyEffectsToRegisteredTarget();
    case Targeting::HighestHpInRangeThenClosest:
      return ApplyEffects(FindHighestHpInRangeThenClosest());
    case Targeting::OppositePlayerTeamExceptSelf:
      return std::ranges::all_of(FoesOf(FighterTeam::Player, StatusTarget()),
                                 [this](const auto& foe) { return ApplyEffects(foe); });
  }
  throw ArgumentOutOfRange("_targeting", _targeting);
}

Ref<FighterEntity> ApplyOverTimeStatusBehaviour::FindHighestHpInRangeThenClosest() const {
  Vec2 center = StatusTarget()->Torso();
  auto foes = TargetSelectionUtils::OppositeTeams(StatusTarget()->Team);
  auto inRange = TargetSelectionUtils::GetPotentialTargets(center, foes, _minRange, _maxRange);
  if (!inRange.empty())
    return *std::ranges::max_element(inRange, {}, [](const Ref<FighterEntity>& foe) {
      return foe->Attributes.GetCurrentAmountPercentage(AttributeType::Hp);
    });
  auto anywhere = TargetSelectionUtils::GetPotentialTargets(center, foes, 0, -1);
  return anywhere.empty() ? nullptr : anywhere.front();
}

bool ApplyOverTimeStatusBehaviour::UpdateParameters(int newStacksAmount, int newScalingLevel) {
  if (!StatusBehaviour::UpdateParameters(newStacksAmount, newScalingLevel)) return false;
  if (_refreshDelayIfStacksAreAdded && _currentStacks < newStacksAmount)
    _timeToWait = _delayWhenStacksAreAdded;
  _currentStacks = newStacksAmount;
  return IsBehaviourActive();
}

void ApplyOverTimeStatusBehaviour::ResetBehaviour() {
  _currentStacks = -1;
  StatusBehaviour::ResetBehaviour();
}

Routine ApplyOverFightRoomTimeStatusBehaviour::ExecuteBehaviour() {
  Ref<EnemyEntity> enemy = StatusTarget()->Find<EnemyEntity>();
  while (IsBehaviourActive() && enemy) {
    auto second = static_cast<int64_t>(GameClock.now);
    bool isDue = second != _lastSecondProcessed && second % std::max(1, _delayBetweenTwoTicksSeconds) == 0;
    _lastSecondProcessed = second;
    bool isFighting = enemy->AiStateMachine && enemy->AiStateMachine->HasAggro;
    if (isDue && isFighting && FightFloor::IsFightOngoing(!_disableProcInBossRooms) &&
        !ApplyEffectsToRegisteredTarget())
      co_return;
    co_await NextFrame();
  }
}

void ApplyOverFightRoomTimeStatusBehaviour::ResetBehaviour() {
  _lastSecondProcessed = -1;
  StatusBehaviour::ResetBehaviour();
}

Routine ApplyOverDistanceAndTimeStatusBehaviour::ExecuteBehaviour() {
  Ref<FighterEntity> target = StatusTarget();
  Vec2 lastPosition = target->Owner().Position();
  double lastTime = GameClock.now;
  if (_applyEffectsAtStart) {
    if (!ApplyEffectsToRegisteredTarget()) co_return;
    co_await NextFrame();  // what moves its target must not count twice at once
  }
  while (IsBehaviourActive() && target) {
    bool isDue = Distance(lastPosition, target->Owner().Position()) > _distance ||
                 (_time > 0 && GameClock.now - lastTime > _time);
    if (isDue) {
      if (!ApplyEffectsToRegisteredTarget()) co_return;
      lastPosition = target->Owner().Position();
      lastTime = GameClock.now;
    }
    co_await NextFrame();
  }
}

}  // namespace game
