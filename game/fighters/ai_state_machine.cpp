#include "game/fighters/ai_state_machine.h"

#include "engine/log.h"
#include "engine/template.h"
#include "game/fighters/fighter_entity.h"

namespace game {

using namespace engine;

REGISTER_TYPE(AiActionGraph);
REGISTER_TYPE(AiSetupConfig);
REGISTER_TYPE(AiStateMachine);

namespace {
std::string NameOfAction(const AAiActionPlayerBase& action) {
  std::string name = ReadableName(typeid(action));
  return name.substr(name.rfind(':') + 1);
}
}  // namespace

void AAiActionPlayerBase::PlayAction(AiStateMachine& stateMachine) {
  _stateMachine = &stateMachine;
  _elapsedTime = 0;
  _isRunning = true;
  OnEnter();
}

void AAiActionPlayerBase::Update(float delta) {
  _elapsedTime += delta;
  OnUpdate();
}

void AAiActionPlayerBase::StopAction() {
  if (std::exchange(_isRunning, false)) OnExit();
}

void AAiActionPlayerBase::FinishAction(const AiActionOutcome& outcome) {
  StopAction();
  _stateMachine->OnActionFinished(outcome);
}

FighterEntity& AAiActionPlayerBase::Fighter() const { return *_stateMachine->Enemy()->Fighter; }
const AiSetupConfig& AAiActionPlayerBase::AiSetup() const { return _stateMachine->AiSetup(); }

void AiStateMachine::StartAi(EnemyEntity& enemy) {
  _enemy = &enemy;
  if (_debugMode) TellOfTheWhole("<color=green>AI STARTED</color>");
  _actionBlockPlayers.clear();
  for (const auto& block : _graph->ActionBlocks) {
    auto& players = _actionBlockPlayers.emplace_back();
    for (const auto& action : block.ActionSetups) players.push_back(action->CreatePlayer());
  }
  _aiRunning = true;
  _remainingTimeBeforeNextAiTick = -1;
  enemy.Fighter->OnDeath += {this, &AiStateMachine::StopAi};
  StartActionBlock(0);
}

void AiStateMachine::StopAi() {
  if (!std::exchange(_aiRunning, false)) return;
  StopRunningActions();
  if (_debugMode) TellOfTheWhole("<color=red>AI STOPPED</color>");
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
  if (_debugMode) Tell(fmt::format("<color=blue>{} started</color> for {}", NameOfBlock(), _enemy->Name()));
  for (auto& action : _actionBlockPlayers.at(static_cast<size_t>(index))) {
    if (!_aiRunning || _nextActionBlockIndex) return;
    if (_debugMode)
      Tell(fmt::format("---> Starting Action: {} for {}", NameOfAction(*action), _enemy->Name()));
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
  if (_debugMode)
    Tell(fmt::format("<color=yellow>{} finished outcome {}</color> for {}", NameOfBlock(),
                     outcome.NoOutcome ? "No outcome" : std::to_string(outcome.TargetActionBlockIndex),
                     _enemy->Name()));
  if (!outcome.NoOutcome) _nextActionBlockIndex = outcome.TargetActionBlockIndex;
}

std::string AiStateMachine::NameOfBlock() const {
  return fmt::format("Action Block {} {}", _currentActionBlockIndex,
                     _graph->ActionBlocks.at(static_cast<size_t>(_currentActionBlockIndex)).DevName);
}

void AiStateMachine::Tell(const std::string& text) const { Log::Info(text, Name()); }

void AiStateMachine::TellOfTheWhole(const char* what) const {
  Tell(fmt::format("{} for {} with graph {} and config {}", what, _enemy->Name(), _graph->AssetName(),
                   _aiSetupConfig->AssetName()));
}

}  // namespace game
