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
  auto index = static_cast<size_t>(origin);
  if (index >= _counts.size()) throw engine::ArgumentOutOfRange("origin", origin);
  return _counts[index];
}

bool FighterActionsAuthorizer::CanPerform(FighterActionType action) const {
  return std::ranges::all_of(
      _counts, [&](const Counts& counts) { return counts.Blockers[static_cast<size_t>(action)] == 0; });
}

int FighterActionsAuthorizer::Resets(ActionBlockerOrigin origin, FighterActionType action) const {
  return _counts.at(static_cast<size_t>(origin)).Resets[static_cast<size_t>(action)];
}

void FighterActionsAuthorizer::AddActionBlockers(ActionBlockerOrigin origin, Actions actions) {
  for (auto action : actions) ++Of(origin).Blockers[static_cast<size_t>(action)];
}

void FighterActionsAuthorizer::RemoveActionBlockers(ActionBlockerOrigin origin, Actions actions) {
  for (auto action : actions) TakeOne(Of(origin).Blockers[static_cast<size_t>(action)]);
}

void FighterActionsAuthorizer::ResetActionBlockers(ActionBlockerOrigin origin, Actions actions) {
  for (auto action : actions) {
    Of(origin).Blockers[static_cast<size_t>(action)] = 0;
    ++Of(origin).Resets[static_cast<size_t>(action)];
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
