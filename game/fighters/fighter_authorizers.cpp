#include "game/fighters/fighter_authorizers.h"

#include <algorithm>

#include "engine/errors.h"

namespace game {

namespace {
constexpr std::initializer_list<FighterActionType> AllActions{
    FighterActionType::Move, FighterActionType::CharacterSkill, FighterActionType::Cast,
    FighterActionType::BiElem};
void TakeOne(int& count) { count = std::max(0, count - 1); }
}  // namespace

FighterActionsAuthorizer::Counts& FighterActionsAuthorizer::Of(ActionBlockerOrigin origin) {
  switch (origin) {
    case ActionBlockerOrigin::Internal:
      return _internalActionBlockers;
    case ActionBlockerOrigin::External:
      return _externalActionBlockers;
    default:
      throw engine::ArgumentOutOfRange("origin", origin);
  }
}

bool FighterActionsAuthorizer::CanPerform(FighterActionType action) const {
  auto index = static_cast<size_t>(action);
  return _internalActionBlockers[index] == 0 && _externalActionBlockers[index] == 0;
}

void FighterActionsAuthorizer::AddActionBlockers(ActionBlockerOrigin origin, Actions actions) {
  for (auto action : actions) ++Of(origin)[static_cast<size_t>(action)];
}

void FighterActionsAuthorizer::RemoveActionBlockers(ActionBlockerOrigin origin, Actions actions) {
  for (auto action : actions) TakeOne(Of(origin)[static_cast<size_t>(action)]);
}

void FighterActionsAuthorizer::ResetActionBlockers(ActionBlockerOrigin origin, Actions actions) {
  for (auto action : actions) {
    Of(origin)[static_cast<size_t>(action)] = 0;
    if (origin == ActionBlockerOrigin::External) ++_externalResets[static_cast<size_t>(action)];
  }
}

void FighterActionsAuthorizer::AddAllActionBlockers(ActionBlockerOrigin origin) {
  AddActionBlockers(origin, AllActions);
}

void FighterActionsAuthorizer::RemoveAllActionBlockers(ActionBlockerOrigin origin) {
  RemoveActionBlockers(origin, AllActions);
}

void FighterActionsAuthorizer::ResetAllActionBlockers(ActionBlockerOrigin origin) {
  if (origin != ActionBlockerOrigin::External) ResetActionBlockers(ActionBlockerOrigin::Internal, AllActions);
  if (origin != ActionBlockerOrigin::Internal) ResetActionBlockers(ActionBlockerOrigin::External, AllActions);
}

bool FighterHarmAuthorizer::CanReceive(Harms harms) const {
  return std::ranges::all_of(harms, [this](auto harm) { return CanReceive(harm); });
}

void FighterHarmAuthorizer::GrantHarmImmunity(Harms harms) {
  for (auto harm : harms) ++_harmImmunities[static_cast<size_t>(harm)];
}

void FighterHarmAuthorizer::RevokeHarmImmunity(Harms harms) {
  for (auto harm : harms) TakeOne(_harmImmunities[static_cast<size_t>(harm)]);
}

void FighterHarmAuthorizer::GrantTotalImmunity() { GrantHarmImmunity(AllHarms); }
void FighterHarmAuthorizer::RevokeTotalImmunity() { RevokeHarmImmunity(AllHarms); }

void FighterHarmAuthorizer::Reset() {
  _harmImmunities = {};
  ++_resets;
}

}  // namespace game
