#pragma once

#include "game/fighters/enemies/ai_state_machine.h"
#include "game/fighters/fight/target_selection.h"
#include "game/hub/cutscenes/cutscenes_waypoint.h"

// What enemies can do. Each names the blocks that it leads to.

namespace game {

// Chooses the skill to be used next.
class TakeSkillDecisionAiActionConfig : public AAiActionConfig {
 public:
  AUTHORED(AuthoredObject, UsableSkillInRangeOutcome, UsableSkillOutOfRangeOutcome,
           UnusableSkillInRangeOutcome, UnusableSkillOutOfRangeOutcome, NoSkillsOutcome)
  AiActionOutcome UsableSkillInRangeOutcome, UsableSkillOutOfRangeOutcome, UnusableSkillInRangeOutcome,
      UnusableSkillOutOfRangeOutcome, NoSkillsOutcome;
  std::unique_ptr<AAiActionPlayer> CreatePlayer() const override;
};

// Walks to where the selected skill reaches the player.
class MoveInSkillRangeAiActionConfig : public AAiActionConfig {
 public:
  AUTHORED(AuthoredObject, FinishedMoving, CanceledMovingInSkillRange)
  AiActionOutcome FinishedMoving, CanceledMovingInSkillRange;
  std::unique_ptr<AAiActionPlayer> CreatePlayer() const override;
};

class WaitAiActionConfig : public AAiActionConfig {
 public:
  AUTHORED(AuthoredObject, MinWaitTime, MaxWaitTime, OnWaitComplete)
  float MinWaitTime = 1, MaxWaitTime = 1;
  AiActionOutcome OnWaitComplete;
  std::unique_ptr<AAiActionPlayer> CreatePlayer() const override;
};

class WaitForAggroAiActionConfig : public AAiActionConfig {
 public:
  AUTHORED(AuthoredObject, AggroValue, OnAggroValueObtained)
  bool AggroValue = false;
  AiActionOutcome OnAggroValueObtained;
  std::unique_ptr<AAiActionPlayer> CreatePlayer() const override;
};

struct RandomDecisionData {
  AUTHORED(engine::None, Weight, Outcome)
  float Weight = 1;
  AiActionOutcome Outcome;
};

class TakeRandomDecisionAiActionConfig : public AAiActionConfig {
 public:
  AUTHORED(AuthoredObject, Decisions)
  std::vector<RandomDecisionData> Decisions;
  std::unique_ptr<AAiActionPlayer> CreatePlayer() const override;
};

// Takes a few steps anywhere.
class MoveAroundAiActionConfig : public AAiActionConfig {
 public:
  AUTHORED(AuthoredObject, FinishedMoving)
  AiActionOutcome FinishedMoving;
  std::unique_ptr<AAiActionPlayer> CreatePlayer() const override;
};

class CastSkillAiActionConfig : public AAiActionConfig {
 public:
  AUTHORED(AuthoredObject, SkillCast, SkillInterrupted, SkillNotStarted)
  AiActionOutcome SkillCast, SkillInterrupted, SkillNotStarted;
  std::unique_ptr<AAiActionPlayer> CreatePlayer() const override;
};

class MoveToPositionAiActionConfig : public AAiActionConfig {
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

class ForceInterruptFighterAiActionConfig : public AAiActionConfig {
 public:
  AUTHORED(AuthoredObject, Outcome)
  AiActionOutcome Outcome;
  std::unique_ptr<AAiActionPlayer> CreatePlayer() const override;
};

}  // namespace game
