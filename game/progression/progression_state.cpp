#include "game/progression/progression_state.h"

#include <algorithm>

#include "engine/template.h"
#include "game/core/managers.h"
#include "game/progression/gear_configs.h"
#include "game/progression/progression_manager.h"

namespace game {

REGISTER_TYPE(FirstCapsulesGearsConfig);

int RunExplorationProgressionState::MaxAscensionBeaten() const {
  int best = -1;
  for (const auto& character : ClassesExplorationProgression)
    best = std::max(best, character.MaxAscensionBeaten);
  return best;
}

ProgressionState::ProgressionState(const SerializableProgressionState* saved) {
  if (!saved) return;
  AttemptedRunsCount = saved->AttemptedRunsCount;
  FinishedRunsCount = saved->FinishedRunsCount;
  AttemptedRoomsCount = saved->AttemptedRoomsCount;
  for (const auto& character : saved->RunExplorationProgressionState.ClassExplorationProgression)
    RunExplorationProgressionState.ClassesExplorationProgression.push_back(
        {character.CharacterId, character.MaxAscensionBeaten, character.MaxRoomReached});
  const auto& capsules = Managers::Progression->CapsulesConfig();
  for (const auto& opened : saved->OpenedCapsulesAmountStates) {  // of those that there still are
    auto capsule = std::ranges::find(capsules, opened.CapsuleConfigId, [](auto& each) { return each->Id(); });
    if (capsule != capsules.end()) OpenedCapsulesAmountStates.push_back({*capsule, opened.Amount});
  }
  _haveAdsBeenInitialized = saved->HaveAdsBeenInitialized;
}

SerializableProgressionState ProgressionState::ToSerializable() const {
  SerializableProgressionState state;
  state.AttemptedRunsCount = AttemptedRunsCount;
  state.FinishedRunsCount = FinishedRunsCount;
  state.AttemptedRoomsCount = AttemptedRoomsCount;
  for (const auto& character : RunExplorationProgressionState.ClassesExplorationProgression)
    state.RunExplorationProgressionState.ClassExplorationProgression.push_back(
        {character.CharacterId, character.MaxAscensionBeaten, character.MaxRoomReached});
  for (const auto& opened : OpenedCapsulesAmountStates)
    state.OpenedCapsulesAmountStates.push_back({opened.Capsule->Id(), opened.Amount});
  state.HaveAdsBeenInitialized = _haveAdsBeenInitialized;
  return state;
}

OpenedCapsulesAmountState* ProgressionState::Find(const GearCapsuleConfig& capsule) {
  auto isMeant = [&](const auto& opened) { return opened.Capsule->Id() == capsule.Id(); };
  auto found = std::ranges::find_if(OpenedCapsulesAmountStates, isMeant);
  return found == OpenedCapsulesAmountStates.end() ? nullptr : &*found;
}

int ProgressionState::OpenedAmountOf(const GearCapsuleConfig& capsule) {
  const auto* opened = Find(capsule);
  return opened ? opened->Amount : 0;
}

void ProgressionState::CountOpening(const Ref<GearCapsuleConfig>& capsule) {
  if (auto* opened = Find(*capsule))
    ++opened->Amount;
  else
    OpenedCapsulesAmountStates.push_back({capsule, 1});
}

Ref<PreGeneratedInventoryItemGearConfig> FirstCapsulesGearsConfig::GetPreGeneratedGear(
    const GearCapsuleConfig& capsule) const {
  auto isMeant = [&](const auto& gears) { return gears.Capsule->Id() == capsule.Id(); };
  auto gears = std::ranges::find_if(_gearsByCapsule, isMeant);
  auto opened = static_cast<size_t>(Managers::Progression->ProgressionState->OpenedAmountOf(capsule));
  if (gears == _gearsByCapsule.end() || opened >= gears->Gears.size()) return {};
  return gears->Gears[opened];
}

}  // namespace game
