#pragma once

#include "game/core/terms/cutscenes_waypoint.h"
#include "game/fighters/enemies/ai_state_machine.h"
#include "game/fighters/fight/target_selection.h"

// What enemies can do. Each names the blocks that it leads to.

namespace game {

struct RandomDecisionData {
  AUTHORED(engine::None, Weight, Outcome)
  float Weight = 1;
  AiActionOutcome Outcome;
};

// Finds all its outcomes among its fields.
template <class Self>
class AiActionConfig : public AAiActionConfig {
 public:
  std::vector<AiActionOutcome> Outcomes() const override {
    Collector found;
    const_cast<Self&>(static_cast<const Self&>(*this)).Fields(found);  // which only looks
    return found.Outcomes;
  }

 private:
  struct Collector {
    std::vector<AiActionOutcome> Outcomes;
    template <class Field>
    void operator()(const char*, const Field&) {}
    void operator()(const char*, const AiActionOutcome& outcome) { Outcomes.push_back(outcome); }
    void operator()(const char*, const std::vector<RandomDecisionData>& decisions) {
      for (const auto& decision : decisions) Outcomes.push_back(decision.Outcome);
    }
  };
};

// Chooses the skill to be used next.
class TakeSkillDecisionAiActionConfig : public AiActionConfig<TakeSkillDecisionAiActionConfig> {
 public:
  AUTHORED(AuthoredObject, UsableSkillInRangeOutcome, UsableSkillOutOfRangeOutcome,
           UnusableSkillInRangeOutcome, UnusableSkillOutOfRangeOutcome, NoSkillsOutcome)
  AiActionOutcome UsableSkillInRangeOutcome, UsableSkillOutOfRangeOutcome, UnusableSkillInRangeOutcome,
      UnusableSkillOutOfRangeOutcome, NoSkillsOutcome;
  std::unique_ptr<AAiActionPlayer> CreatePlayer() const override;
};

// Walks to where the selected skill reaches the player.
class MoveInSkillRangeAiActionConfig : public AiActionConfig<MoveInSkillRangeAiActionConfig> {
 public:
  AUTHORED(AuthoredObject, FinishedMoving, CanceledMovingInSkillRange)
  AiActionOutcome FinishedMoving, CanceledMovingInSkillRange;
  std::unique_ptr<AAiActionPlayer> CreatePlayer() const override;
};

class WaitAiActionConfig : public AiActionConfig<WaitAiActionConfig> {
 public:
  AUTHORED(AuthoredObject, MinWaitTime, MaxWaitTime, OnWaitComplete)
  float MinWaitTime = 1, MaxWaitTime = 1;
  AiActionOutcome OnWaitComplete;
  std::unique_ptr<AAiActionPlayer> CreatePlayer() const override;
};

class WaitForAggroAiActionConfig : public AiActionConfig<WaitForAggroAiActionConfig> {
 public:
  AUTHORED(AuthoredObject, AggroValue, OnAggroValueObtained)
  bool AggroValue = false;
  AiActionOutcome OnAggroValueObtained;
  std::unique_ptr<AAiActionPlayer> CreatePlayer() const override;
};

class TakeRandomDecisionAiActionConfig : public AiActionConfig<TakeRandomDecisionAiActionConfig> {
 public:
  AUTHORED(AuthoredObject, Decisions)
  std::vector<RandomDecisionData> Decisions;
  std::unique_ptr<AAiActionPlayer> CreatePlayer() const override;
  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override;
};

// Takes a few steps anywhere.
class MoveAroundAiActionConfig : public AiActionConfig<MoveAroundAiActionConfig> {
 public:
  AUTHORED(AuthoredObject, FinishedMoving)
  AiActionOutcome FinishedMoving;
  std::unique_ptr<AAiActionPlayer> CreatePlayer() const override;
};

class CastSkillAiActionConfig : public AiActionConfig<CastSkillAiActionConfig> {
 public:
  AUTHORED(AuthoredObject, SkillCast, SkillInterrupted, SkillNotStarted)
  AiActionOutcome SkillCast, SkillInterrupted, SkillNotStarted;
  std::unique_ptr<AAiActionPlayer> CreatePlayer() const override;
};

class MoveToPositionAiActionConfig : public AiActionConfig<MoveToPositionAiActionConfig> {
 public:
  enum class PositionType { AroundPlayer = 0, Waypoint = 1 };
  AUTHORED(AuthoredObject, StoppingDistance, PositionTypeValue, FinishedMoving, AroundTargetPosition,
           Waypoint)
  float StoppingDistance = 0.5f;
  PositionType PositionTypeValue = PositionType::AroundPlayer;
  AiActionOutcome FinishedMoving;
  AroundTargetValidPositionParameters AroundTargetPosition;
  CutscenesWaypoint Waypoint{};
  std::unique_ptr<AAiActionPlayer> CreatePlayer() const override;
};

class ForceInterruptFighterAiActionConfig : public AiActionConfig<ForceInterruptFighterAiActionConfig> {
 public:
  AUTHORED(AuthoredObject, Outcome)
  AiActionOutcome Outcome;
  std::unique_ptr<AAiActionPlayer> CreatePlayer() const override;
};

}  // namespace game
