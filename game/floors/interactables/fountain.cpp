#include "game/floors/interactables/fountain.h"

#include <cmath>

#include "engine/template.h"
#include "game/core/managers.h"
#include "game/fighters/fight/fighters_manager.h"
#include "game/fighters/fighter_entity.h"
#include "game/player/player_entity.h"
#include "game/player/player_manager.h"
#include "game/run/run_blueprint_config.h"
#include "game/run/run_manager.h"
#include "game/run/run_setup.h"
#include "game/run/run_specific_config.h"

namespace game {

using namespace engine;

REGISTER_TYPE(Fountain);

namespace {
constexpr double TimeToDrink = 1.25;

int HealPercentage() {
  const auto& run = *Managers::Run->RunSetup;
  const auto& specific = run.SpecificConfig;
  return specific && specific->OverrideFountainHealing() ? specific->OverriddenFountainHealing()
                                                         : run.BlueprintCommonConfig().FountainHealAmount();
}
}  // namespace

void Fountain::Initialize() {
  _loopSoundInstance = Sound::Current().Create(_loopSound);
  _loopSoundInstance->Start();
}

void Fountain::FallSilent() {
  if (_loopSoundInstance) std::exchange(_loopSoundInstance, nullptr)->LetGo();
}

void Fountain::OnInteractedWith() {
  if (IsUsed) return OnAlreadyUsed();
  IsUsed = true;
  StartRoutine(HealPlayer());
}

Routine Fountain::HealPlayer() {
  auto player = CurrentPlayer();
  auto fighter = player->Fighter();
  fighter->Halt();
  fighter->ActionsAuthorizer.AddAllActionBlockers(ActionBlockerOrigin::External);
  float amount = std::floor(fighter->MaxHp() * static_cast<float>(HealPercentage()) / 100);
  Managers::Fighters->Heal(fighter, fighter, amount, nullptr);

  player->PlayFountainAnimation();
  Trigger("Use");
  FallSilent();
  co_await Seconds(TimeToDrink);
  fighter->ActionsAuthorizer.ResetAllActionBlockers(ActionBlockerOrigin::All);
}

}  // namespace game
