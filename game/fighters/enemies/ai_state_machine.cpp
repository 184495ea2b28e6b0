#include "game/fighters/enemies/ai_state_machine.h"

#include "engine/log.h"
#include "engine/template.h"
#include "game/core/collections.h"
#include "game/fighters/fighter_entity.h"

namespace game {

using namespace engine;

REGISTER_TYPE(AiActionGraph);
REGISTER_TYPE(AiSetupConfig);
REGISTER_TYPE(AiStateMachine);

void ReadAuthored(AuthoredValue value, AiActionOutcome& field, TemplateLoader& loader) {
  if (value.IsText())
    field.TargetName = value.Text();
  else
    loader.ReadRecord(value, field);
}

int AiActionGraph::IndexOfTarget(const AiActionOutcome& outcome) const {
  if (outcome.TargetName.empty()) return outcome.TargetActionBlockIndex;
  return IndexOfFirst(ActionBlocks, [&](const auto& block) { return block.DevName == outcome.TargetName; });
}

void AiActionGraph::FindMistakes(const FunctionRef<const std::string&>& tell) const {
  if (ActionBlocks.empty()) tell("it has no blocks, and an enemy begins with the first");
  for (const auto& block : ActionBlocks)
    for (const auto& action : block.ActionSetups) {
      if (!action) return tell(fmt::format("'{}' has an action without a type", block.DevName));
      action->FindMistakes(tell);
      for (const auto& outcome : action->Outcomes())
        if (int next = IndexOfTarget(outcome);
            !outcome.NoOutcome && (next < 0 || next >= std::ssize(ActionBlocks)))
          tell(fmt::format("'{}' leads to block {}, which does not exist", block.DevName,
                           outcome.TargetName.empty() ? std::to_string(next) : outcome.TargetName));
    }
}

void AiSetupConfig::FindMistakes(const FunctionRef<const std::string&>& tell) const {
  if (AiTickRate <= 0) tell("AiTickRate has to be above 0");
  if (MinTimeToMoveAround > MaxTimeToMoveAround) tell("MinTimeToMoveAround lies above MaxTimeToMoveAround");
}

template <class... Arguments>
void AiStateMachine::Tell(fmt::format_string<const Arguments&...> text, const Arguments&... arguments) const {
  if (_debugMode) Log::Info(fmt::format(text, arguments...), Name());
}

void AAiActionPlayer::PlayAction(AiStateMachine& stateMachine) {
  _stateMachine = &stateMachine;
  _elapsedTime = 0;
  _isRunning = true;
  OnEnter();
}

void AAiActionPlayer::Update(float delta) {
  _elapsedTime += delta;
  OnUpdate();
}

void AAiActionPlayer::StopAction() {
  if (std::exchange(_isRunning, false)) OnExit();
}

void AAiActionPlayer::FinishAction(const AiActionOutcome& outcome) {
  StopAction();
  _stateMachine->OnActionFinished(outcome);
}

FighterEntity& AAiActionPlayer::Fighter() const { return *_stateMachine->Enemy()->Fighter; }
const AiSetupConfig& AAiActionPlayer::AiSetup() const { return _stateMachine->AiSetup(); }

void AiStateMachine::StartAi(EnemyEntity& enemy) {
  _enemy = &enemy;
  _actionBlockPlayers.clear();
  for (const auto& block : _graph->ActionBlocks) {
    auto& players = _actionBlockPlayers.emplace_back();
    for (const auto& action : block.ActionSetups) players.push_back(action->CreatePlayer());
  }
  _aiRunning = true;
  _remainingTimeBeforeNextAiTick = -1;
  enemy.Fighter->OnDeath += {this, &AiStateMachine::StopAi};
  Tell("<color=green>AI STARTED</color> for {} with graph {} and config {}", Name(), _graph->AssetName(),
       _aiSetupConfig->AssetName());
  StartActionBlock(0);
}

void AiStateMachine::StopAi() {
  if (!std::exchange(_aiRunning, false)) return;
  StopRunningActions();
  Tell("<color=red>AI STOPPED</color> for {} with graph {} and config {}", Name(), _graph->AssetName(),
       _aiSetupConfig->AssetName());
}

const EnemySkillData* AiStateMachine::SelectedSkillData() const {
  return _enemy->SkillsHandler ? _enemy->SkillsHandler->GetSkillData(SelectedSkill) : nullptr;
}

void AiStateMachine::StopRunningActions() {
  for (auto* action : std::exchange(_runningActions, {})) action->StopAction();
}

// An action may lead on as soon as it is entered: then the others of its block need not begin.
void AiStateMachine::StartActionBlock(int index) {
  _currentActionBlockIndex = index;
  auto& actions = _actionBlockPlayers.at(static_cast<size_t>(index));
  Tell("<color=blue>Action Block {} {} started</color> for {}", index, NameOfBlock(), Name());
  for (auto& action : actions) {
    if (!_aiRunning || _nextActionBlockIndex) return;
    Tell("---> Starting Action: {} for {}", action->TypeName(), Name());
    _runningActions.push_back(action.get());
    action->PlayAction(*this);
  }
}

// A block changes only between two passes over its actions.
void AiStateMachine::OnUpdate() {
  if (!_aiRunning) return;
  _remainingTimeBeforeNextAiTick -= GameClock.delta;
  bool isTickDue = _remainingTimeBeforeNextAiTick <= 0;
  for (size_t i = 0; i < _runningActions.size(); ++i) {  // whoever dies in the midst of it empties the list
    _runningActions[i]->Update(GameClock.delta);
    if (!isTickDue || i >= _runningActions.size()) continue;
    _remainingTimeBeforeNextAiTick = AiSetup().AiTickRate;
    _runningActions[i]->Tick();
  }
  if (!_aiRunning || !_nextActionBlockIndex) return;
  StopRunningActions();
  StartActionBlock(*std::exchange(_nextActionBlockIndex, {}));
}

void AiStateMachine::OnActionFinished(const AiActionOutcome& outcome) {
  if (!_aiRunning) return;
  Tell("<color=yellow>Action Block {} {} finished outcome {}</color> for {}", _currentActionBlockIndex,
       NameOfBlock(), outcome.NoOutcome ? "No outcome" : std::to_string(_graph->IndexOfTarget(outcome)),
       Name());
  if (!outcome.NoOutcome) _nextActionBlockIndex = _graph->IndexOfTarget(outcome);
}

const std::string& AiStateMachine::NameOfBlock() const {
  return _graph->ActionBlocks.at(static_cast<size_t>(_currentActionBlockIndex)).DevName;
}

}  // namespace game
