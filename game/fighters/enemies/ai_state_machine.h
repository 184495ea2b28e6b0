#pragma once

#include <fmt/format.h>

#include <memory>
#include <string>
#include <vector>

#include "engine/assets.h"
#include "game/fighters/enemies/enemy_entity.h"
#include "game/fighters/enemies/enemy_skills_handler.h"

namespace game {

class AAiActionPlayer;
class AiStateMachine;

// Where an action leads: to another block, or nowhere. Content can write the block's name in place of the
// record.
struct AiActionOutcome {
  AUTHORED(engine::None, NoOutcome, TargetActionBlockIndex)
  bool NoOutcome = false;
  int TargetActionBlockIndex = 0;
  std::string TargetName;  // has a say before the index
};
void ReadAuthored(engine::AuthoredValue value, AiActionOutcome& field, engine::TemplateLoader& loader);

// One thing that an enemy does, as its graph has it.
class AAiActionConfig : public engine::AuthoredObject {
 public:
  virtual std::unique_ptr<AAiActionPlayer> CreatePlayer() const = 0;
  virtual std::vector<AiActionOutcome> Outcomes() const = 0;  // that it can have
};

// Actions that begin together and go on side by side, until one of them leads elsewhere.
struct AiActionBlockConfig {
  AUTHORED(engine::None, DevName, ActionSetups)
  std::string DevName;
  std::vector<std::shared_ptr<AAiActionConfig>> ActionSetups;
};

// How an enemy behaves. It begins with the first block.
class AiActionGraph : public engine::Asset {
 public:
  AUTHORED(engine::Asset, ActionBlocks)
  std::vector<AiActionBlockConfig> ActionBlocks;
  int IndexOfTarget(const AiActionOutcome& outcome) const;
  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override;
};

// Times are seconds.
class AiSetupConfig : public engine::Asset {
 public:
  AUTHORED(engine::Asset, AiTickRate, SkillInRangeDurationBeforeCastingSkill,
           WaitForCastToBeUsableBeforeCasting, MaxWaitingToCastTime, UsableSkillCheckInterval,
           MinTimeToMoveAround, MaxTimeToMoveAround)

  float AiTickRate = 0.33f;  // from one thought to the next
  float SkillInRangeDurationBeforeCastingSkill = 0.25f;
  bool WaitForCastToBeUsableBeforeCasting = false;
  float MaxWaitingToCastTime = 5;
  float UsableSkillCheckInterval = 0.5f;
  float MinTimeToMoveAround = 0.75f, MaxTimeToMoveAround = 2;

  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override;
};

// An action that an enemy is at, or will be. It thinks in ticks and moves in each frame.
class AAiActionPlayer : public engine::Object {
 public:
  void PlayAction(AiStateMachine& stateMachine);
  void Update(float delta);
  void Tick() { OnAiTickUpdate(); }
  void StopAction();  // if it runs
  virtual std::string TypeName() const = 0;

 protected:
  virtual void OnEnter() {}
  virtual void OnUpdate() {}
  virtual void OnAiTickUpdate() {}
  virtual void OnExit() {}
  void FinishAction(const AiActionOutcome& outcome);

  float ElapsedTime() const { return _elapsedTime; }
  AiStateMachine& Machine() const { return *_stateMachine; }
  FighterEntity& Fighter() const;
  const AiSetupConfig& AiSetup() const;

 private:
  Ref<AiStateMachine> _stateMachine;
  float _elapsedTime = 0;
  bool _isRunning = false;
};

// An enemy's mind: it runs one block of its graph at a time.
class AiStateMachine : public engine::Component {
 public:
  AUTHORED(engine::Component, _graph, _aiSetupConfig, _debugMode)

  void StartAi(EnemyEntity& enemy);
  void StopAi();  // for good

  bool HasAggro = false;
  Ref<SkillCore> SelectedSkill;
  const EnemySkillData* SelectedSkillData() const;

  const Ref<EnemyEntity>& Enemy() const { return _enemy; }
  const AiSetupConfig& AiSetup() const { return *_aiSetupConfig; }
  int CurrentActionBlockIndex() const { return _currentActionBlockIndex; }

  void OnUpdate() override;

 private:
  friend class AAiActionPlayer;

  Ref<AiActionGraph> _graph;
  Ref<AiSetupConfig> _aiSetupConfig;
  bool _debugMode = false;

  using Block = std::vector<std::unique_ptr<AAiActionPlayer>>;
  std::vector<Block> _actionBlockPlayers;
  std::vector<AAiActionPlayer*> _runningActions;  // of the current block, which lives as long as this
  Ref<EnemyEntity> _enemy;
  bool _aiRunning = false;
  int _currentActionBlockIndex = 0;
  float _remainingTimeBeforeNextAiTick = -1;
  std::optional<int> _nextActionBlockIndex;  // that an outcome asked for

  void StartActionBlock(int index);
  void StopRunningActions();
  void OnActionFinished(const AiActionOutcome& outcome);
  const std::string& NameOfBlock() const;
  template <class... Arguments>  // to whoever debugs it
  void Tell(fmt::format_string<const Arguments&...> text, const Arguments&... arguments) const;
};

}  // namespace game
