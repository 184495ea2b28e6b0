#include "game/training/training_trials.h"

#include "engine/template.h"
#include "game/combat/status_core.h"
#include "game/combat/status_targets.h"
#include "game/core/managers.h"
#include "game/fighters/fighter_entity.h"
#include "game/fighters/fighter_statuses_handler.h"
#include "game/player/passive_config.h"
#include "game/player/player_entity.h"
#include "game/player/player_manager.h"

using namespace engine;

namespace game {

REGISTER_TYPE(TrainingTrials);

void TrainingTrials::OnStarted() {
  auto onPress = [this](void (TrainingTrials::*operation)()) {
    return Handler<const InputContext&>(this, [this, operation](const InputContext& input) {
      if (input.Phase == InputPhase::Started) (this->*operation)();
    });
  };
  _nextKey->Changed += onPress(&TrainingTrials::Next);
  _beginKey->Changed += onPress(&TrainingTrials::Begin);
  Show(0);
}

void TrainingTrials::Show(size_t index) {
  _chosen = index % _trials.size();
  const auto& trial = _trials[_chosen];
  Ref<FighterEntity> player = Managers::Player->Player()->Fighter();
  if (trial.Passive) {
    _name->Text = trial.Passive->Name();
    _description->Text = trial.Passive->GetDescription(player);
  } else {
    auto status = trial.Status.GetStatus(player);
    _name->Text = status->Name();
    _description->Text = status->GetDescription(player);
  }
}

void TrainingTrials::Begin() {
  const auto& trial = _trials[_chosen];
  auto& player = *Managers::Player->Player();
  const auto& fighter = player.Fighter();
  if (trial.Passive) {
    bool isHeld = player.Sequence->HasPassive(*trial.Passive);
    player.Sequence->RemovePassives();
    if (!isHeld) player.Sequence->ApplyPassive(0, trial.Passive);
    return;
  }
  auto receivers = trial.IsForEnemies ? FoesOfThePlayerExcept({}) : std::vector{fighter};
  for (const auto& receiver : receivers)
    if (receiver && receiver->Statuses)
      receiver->Statuses->ApplyStatus(
          {.Caster = fighter, .Status = trial.Status.GetStatus(fighter), .Stacks = trial.Stacks});
}

}  // namespace game
