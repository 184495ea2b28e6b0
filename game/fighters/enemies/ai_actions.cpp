#include "game/fighters/enemies/ai_actions.h"

#include "engine/errors.h"
#include "engine/template.h"
#include "game/core/chance/random_picks.h"
#include "game/core/managers.h"
#include "game/fighters/fight/fight_floor.h"
#include "game/fighters/fighter_entity.h"
#include "game/fighters/movement/fighter_nav_mesh_movement_handler.h"
#include "game/fighters/player_fighter.h"

namespace game {

using namespace engine;

REGISTER_TYPE(TakeSkillDecisionAiActionConfig);
REGISTER_TYPE(MoveInSkillRangeAiActionConfig);
REGISTER_TYPE(WaitAiActionConfig);
REGISTER_TYPE(WaitForAggroAiActionConfig);
REGISTER_TYPE(TakeRandomDecisionAiActionConfig);
REGISTER_TYPE(MoveAroundAiActionConfig);
REGISTER_TYPE(CastSkillAiActionConfig);
REGISTER_TYPE(MoveToPositionAiActionConfig);
REGISTER_TYPE(ForceInterruptFighterAiActionConfig);

namespace {

Vec2 PlayerPosition() { return CurrentPlayerFighter()->Owner().Position(); }

template <class T>
class ActionPlayer : public AAiActionPlayer {
 public:
  explicit ActionPlayer(const T& config) : Config(config) {}
  std::string TypeName() const override {  // goes with its config's
    std::string name(Config.TypeName());
    return name.replace(name.rfind("Config"), std::string::npos, "Player");
  }

 protected:
  const T& Config;  // of the graph, which stays loaded
};

class TakeSkillDecisionAiActionPlayer : public ActionPlayer<TakeSkillDecisionAiActionConfig> {
 public:
  using ActionPlayer::ActionPlayer;

 protected:
  void OnEnter() override {
    const auto& skills = *Machine().Enemy()->SkillsHandler;
    auto take = [&](const Ref<SkillCore>& skill, const AiActionOutcome& outcome) {
      if (!skill) return false;
      Machine().SelectedSkill = skill;
      FinishAction(outcome);
      return true;
    };
    if (!take(skills.SelectReadyUsableSkill(), Config.UsableSkillInRangeOutcome) &&
        !take(skills.SelectClosestInRangeUsableSkill(), Config.UsableSkillOutOfRangeOutcome) &&
        !take(skills.SelectInRangeUsableSkill(), Config.UnusableSkillInRangeOutcome) &&
        !take(skills.SelectLowestCdUsableSkill(), Config.UnusableSkillOutOfRangeOutcome))
      FinishAction(Config.NoSkillsOutcome);
  }
};

class TakeRandomDecisionAiActionPlayer : public ActionPlayer<TakeRandomDecisionAiActionConfig> {
 public:
  using ActionPlayer::ActionPlayer;

 protected:
  void OnEnter() override {
    FinishAction(RandomElementByWeight(Config.Decisions, [](const auto& decision) {
                   return decision.Weight;
                 }).Outcome);
  }
};

class ForceInterruptFighterAiActionPlayer : public ActionPlayer<ForceInterruptFighterAiActionConfig> {
 public:
  using ActionPlayer::ActionPlayer;

 protected:
  void OnEnter() override {
    Fighter().Halt();
    FinishAction(Config.Outcome);
  }
};

class WaitAiActionPlayer : public ActionPlayer<WaitAiActionConfig> {
 public:
  using ActionPlayer::ActionPlayer;

 protected:
  void OnEnter() override { _waitTime = RandomRange(Config.MinWaitTime, Config.MaxWaitTime); }
  void OnAiTickUpdate() override {
    if (ElapsedTime() >= _waitTime) FinishAction(Config.OnWaitComplete);
  }

 private:
  float _waitTime = 0;
};

class WaitForAggroAiActionPlayer : public ActionPlayer<WaitForAggroAiActionConfig> {
 public:
  using ActionPlayer::ActionPlayer;

 protected:
  void OnAiTickUpdate() override {
    if (Machine().HasAggro == Config.AggroValue) FinishAction(Config.OnAggroValueObtained);
  }
};

// Goes to places on foot, looking ahead.
template <class T>
class MovingPlayer : public ActionPlayer<T> {
 public:
  using ActionPlayer<T>::ActionPlayer;

 protected:
  static constexpr float StoppingDistance = 0.5f;
  Vec2 Destination;

  bool FindLegs() {  // false when it has none to walk with
    _movement = dynamic_cast<FighterNavMeshMovementHandler*>(this->Fighter().Movement.Get());
    if (_movement) _movement->SetNavMeshParameters({}, StoppingDistance);
    return static_cast<bool>(_movement);
  }
  // Whoever can't walk is done at once, but is still asked until its block ends.
  void Go() {
    if (_movement) _movement->SetDestination(Destination);
  }
  bool HasArrived() const { return !_movement || _movement->HasArrived(); }
  bool CanMove() const { return this->Fighter().ActionsAuthorizer.CanPerform(FighterActionType::Move); }
  Vec2 Position() const { return this->Fighter().Owner().Position(); }
  Vec2 PlaceAround(Vec2 target, const AroundTargetValidPositionParameters& parameters) const {
    return TargetSelectionUtils::TryGetValidPositionAroundTarget(Position(), this->Fighter().Facing(), target,
                                                                 parameters)
        .value_or(PlayerPosition());
  }

  void OnUpdate() override {
    if (_movement && CanMove()) _movement->LookInVelocityDirection(true);
  }
  void OnExit() override {
    if (_movement) _movement->StopMovement();
  }

 private:
  Ref<FighterNavMeshMovementHandler> _movement;
};

AroundTargetValidPositionParameters AnywhereBetween(float minDistance, float maxDistance,
                                                    FirstValueTriedMethod firstDistance,
                                                    LineOfSightType sight) {
  AroundTargetValidPositionParameters parameters;
  parameters.MinDistanceFromTarget = minDistance;
  parameters.MaxDistanceFromTarget = maxDistance;
  parameters.FirstDistanceTriedMethod = firstDistance;
  parameters.ArrivalLayers = ArrivalLayers::FloorNoHolesNoWallNoFighter;
  parameters.RequiredRadius = 0.5f;
  parameters.RequiredLineOfSightType = sight;
  return parameters;
}

class MoveAroundAiActionPlayer : public MovingPlayer<MoveAroundAiActionConfig> {
 public:
  using MovingPlayer::MovingPlayer;

 protected:
  void OnEnter() override {
    if (!FindLegs()) return FinishAction(Config.FinishedMoving);
    _moveDuration = RandomRange(AiSetup().MinTimeToMoveAround, AiSetup().MaxTimeToMoveAround);
    Destination = PlaceAround(
        Position(), AnywhereBetween(1, 2, FirstValueTriedMethod::Random, LineOfSightType::LineOfSight));
    Go();
  }
  void OnAiTickUpdate() override {
    if (ElapsedTime() >= _moveDuration || !CanMove()) return FinishAction(Config.FinishedMoving);
    Go();
  }

 private:
  float _moveDuration = 0;
};

class MoveInSkillRangeAiActionPlayer : public MovingPlayer<MoveInSkillRangeAiActionConfig> {
 public:
  using MovingPlayer::MovingPlayer;

 protected:
  void OnEnter() override {
    if (!FindLegs()) return FinishAction(Config.CanceledMovingInSkillRange);
    _skillInRangeDuration = 0;
    if (Machine().SelectedSkill) UpdateDestination();
  }

  void OnAiTickUpdate() override {
    auto& selected = Machine().SelectedSkill;
    const auto& skills = *Machine().Enemy()->SkillsHandler;
    if (!selected) {
      selected = skills.SelectLowestCdUsableSkill();
      if (!selected) return FinishAction(Config.CanceledMovingInSkillRange);
      UpdateDestination();
    }
    if (!selected->IsInRange()) return MoveOn();
    _skillInRangeDuration += ElapsedTime();  // whoever has been on the way for long needs no second look
    if (_skillInRangeDuration < AiSetup().SkillInRangeDurationBeforeCastingSkill) return MoveOn();
    if (auto ready = skills.SelectReadyUsableSkill()) {
      selected = ready;
      FinishAction(Config.FinishedMoving);
    }
  }

 private:
  float _skillInRangeDuration = 0, _updatedAt = 0;

  void MoveOn() {
    if (ElapsedTime() - _updatedAt >= AiSetup().UsableSkillCheckInterval) UpdateDestination();
    if (CanMove()) Go();
  }
  void UpdateDestination() {
    const SkillCore& skill = *Machine().SelectedSkill;
    Destination = PlaceAround(
        PlayerPosition(), AnywhereBetween(skill.MinDistanceToTarget * 1.1f, skill.MaxDistanceToTarget * 0.9f,
                                          FirstValueTriedMethod::LargestFirst, skill.LineOfSightType));
    _updatedAt = ElapsedTime();
  }
};

class MoveToPositionAiActionPlayer : public MovingPlayer<MoveToPositionAiActionConfig> {
 public:
  using MovingPlayer::MovingPlayer;

 protected:
  void OnEnter() override {
    if (!FindLegs()) return FinishAction(Config.FinishedMoving);
    Destination = FindDestination();
  }
  void OnAiTickUpdate() override {
    Go();
    if (Distance(Position(), Destination) <= Config.StoppingDistance || HasArrived())
      FinishAction(Config.FinishedMoving);
  }

 private:
  Vec2 FindDestination() const {
    switch (Config.PositionTypeValue) {
      case MoveToPositionAiActionConfig::PositionType::AroundPlayer:
        return PlaceAround(PlayerPosition(), Config.AroundTargetPosition);
      case MoveToPositionAiActionConfig::PositionType::Waypoint:
        return FightFloor::PlaceOf(Config.Waypoint).value_or(Position());  // nowhere to go
    }
    throw ArgumentOutOfRange("PositionTypeValue", Config.PositionTypeValue);
  }
};

class CastSkillAiActionPlayer : public ActionPlayer<CastSkillAiActionConfig> {
 public:
  using ActionPlayer::ActionPlayer;

 protected:
  void OnEnter() override {
    const auto* data = Machine().SelectedSkillData();
    if (!data) return FinishAction(Config.SkillInterrupted);
    _skill = Machine().SelectedSkill;
    _castsLeft = data->CastMultipleTimes ? data->CastAmount : 1;
    _step = Step::Start;
    _hasCast = false;
    Fighter().OnCurrentActionFinished += {this, &CastSkillAiActionPlayer::OnActionFinished};
  }
  void OnExit() override {
    Fighter().OnCurrentActionFinished -= {this, &CastSkillAiActionPlayer::OnActionFinished};
  }

  void OnAiTickUpdate() override {
    if (_step == Step::Start) TryToStart();
    if (_step == Step::Casting) LookForItsEnd();
    if (_step == Step::DelayAfterCast && ElapsedTime() - _delayStart >= Data().DelayAfterCast) FinishCast();
  }

 private:
  enum class Step { Start, Casting, DelayAfterCast, Done };
  Step _step = Step::Done;
  Ref<SkillCore> _skill;
  int _castsLeft = 0;
  bool _isFinished = false;
  bool _hasCast = false;  // some of the row
  float _delayStart = 0;

  const EnemySkillData& Data() const { return *Machine().Enemy()->SkillsHandler->GetSkillData(_skill); }
  void OnActionFinished(const ContextPtr& context) { _isFinished |= context == _skill->Context(); }

  void TryToStart() {
    bool waits = AiSetup().WaitForCastToBeUsableBeforeCasting;
    if (waits && ElapsedTime() > AiSetup().MaxWaitingToCastTime) return GiveUp();
    _isFinished = false;
    if (_skill->CanBeUsed() && _skill->Cast())
      _step = Step::Casting;
    else if (!waits)
      GiveUp();
  }

  void GiveUp() {  // what it has cast of a row needs its rest all the same
    if (_hasCast) Machine().Enemy()->SkillsHandler->StartCooldown(_skill, false);
    End(Config.SkillNotStarted);
  }

  void LookForItsEnd() {
    if (_skill->IsCasting() && !_isFinished) return;
    if (_isFinished && --_castsLeft > 0) {
      _hasCast = true;
      _step = Step::Start;
      return;
    }
    _delayStart = ElapsedTime();
    _step = Step::DelayAfterCast;
  }

  void FinishCast() {
    bool hasShortCooldown = !_isFinished && !Data().SameCooldownIfInterrupted;
    Machine().Enemy()->SkillsHandler->StartCooldown(_skill, hasShortCooldown);
    End(_isFinished ? Config.SkillCast : Config.SkillInterrupted);
  }

  void End(const AiActionOutcome& outcome) {
    _step = Step::Done;
    FinishAction(outcome);
  }
};

}  // namespace

void TakeRandomDecisionAiActionConfig::FindMistakes(const FunctionRef<const std::string&>& tell) const {
  if (Decisions.empty()) tell("there is nothing to decide: Decisions is empty");
}

std::unique_ptr<AAiActionPlayer> TakeSkillDecisionAiActionConfig::CreatePlayer() const {
  return std::make_unique<TakeSkillDecisionAiActionPlayer>(*this);
}
std::unique_ptr<AAiActionPlayer> MoveInSkillRangeAiActionConfig::CreatePlayer() const {
  return std::make_unique<MoveInSkillRangeAiActionPlayer>(*this);
}
std::unique_ptr<AAiActionPlayer> WaitAiActionConfig::CreatePlayer() const {
  return std::make_unique<WaitAiActionPlayer>(*this);
}
std::unique_ptr<AAiActionPlayer> WaitForAggroAiActionConfig::CreatePlayer() const {
  return std::make_unique<WaitForAggroAiActionPlayer>(*this);
}
std::unique_ptr<AAiActionPlayer> TakeRandomDecisionAiActionConfig::CreatePlayer() const {
  return std::make_unique<TakeRandomDecisionAiActionPlayer>(*this);
}
std::unique_ptr<AAiActionPlayer> MoveAroundAiActionConfig::CreatePlayer() const {
  return std::make_unique<MoveAroundAiActionPlayer>(*this);
}
std::unique_ptr<AAiActionPlayer> CastSkillAiActionConfig::CreatePlayer() const {
  return std::make_unique<CastSkillAiActionPlayer>(*this);
}
std::unique_ptr<AAiActionPlayer> MoveToPositionAiActionConfig::CreatePlayer() const {
  return std::make_unique<MoveToPositionAiActionPlayer>(*this);
}
std::unique_ptr<AAiActionPlayer> ForceInterruptFighterAiActionConfig::CreatePlayer() const {
  return std::make_unique<ForceInterruptFighterAiActionPlayer>(*this);
}

}  // namespace game
