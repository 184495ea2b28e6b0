#include "game/fighters/fighter_statuses_handler.h"

#include <algorithm>
#include <cstdint>

#include "engine/errors.h"
#include "engine/template.h"
#include "engine/world.h"
#include "game/combat/statuses/status_core.h"
#include "game/core/collections.h"
#include "game/fighters/fight/fight_rules.h"
#include "game/fighters/fighter_entity.h"

namespace game {

using namespace engine;

REGISTER_TYPE(FighterStatusesHandler);

void FighterStatusesHandler::OnCreated() {
  _fighter = Owner().FindInParents<FighterEntity>();
  if (!_fighter) return;
  _fighter->OnActionStarted += {this, &FighterStatusesHandler::StopStatusesFromActionStarted};
  _fighter->OnHitReceived += {this, [this](const ReceivedHit&) { StopStatusesFromHitReceived(); }};
  _fighter->OnDeath += {this, &FighterStatusesHandler::RemoveStatusesOnFighterDeath};
}

void FighterStatusesHandler::ApplyStatus(const StatusApplication& application) {
  const StatusCore& status = *application.Status;
  float duration = status.Duration();
  if (status.BenefitsFromBonusStatusDuration() && application.Caster)
    duration *= application.Caster->Attributes[AttributeType::BonusStatusDuration] / 100;
  if (status.Duration() > 0 && duration <= 0) return;  // shortened to nothing, and 0 would have no end
  ApplyStatusWithSetDuration(application, duration);
}

void FighterStatusesHandler::ApplyStatusWithSetDuration(const StatusApplication& application,
                                                        float duration) {
  const StatusCore& status = *application.Status;
  if (IsImmuneTo(status) || _fighter->IsDead()) return;
  FightRules::CountStatusStacks(application);

  if (auto applied = FindLasting(status); !applied) {
    if (!BeginStatus(application, duration)) return;
  } else if (status.RefreshBehaviour == StatusRefreshBehaviour::DoNothing) {
    return;
  } else if (status.RefreshBehaviour == StatusRefreshBehaviour::Replace) {
    if (!ReplaceStatus(applied, application, duration)) return;
  } else {
    RefreshStatus(*applied, application, duration);
  }
  RaiseStatusApplied(
      {application.Caster, _fighter, application.Status, application.Stacks, application.Channel});
}

bool FighterStatusesHandler::BeginStatus(const StatusApplication& application, float duration) {
  auto context =
      std::make_shared<StatusContext>(application.Caster, _fighter, application.Status, application.Origin,
                                      application.ScalingLevel, application.Stacks, duration);
  bool isReady = false;
  Guarded(this, "making a status", [&] { isReady = context->InstantiateApplier(); });
  if (!isReady) return false;
  _appliedStatuses.push_back(context);
  context->Status->ApplyStatus(application.Origin);
  return true;
}

bool FighterStatusesHandler::ReplaceStatus(const StatusContextPtr& applied,
                                           const StatusApplication& application, float duration) {
  Remove(applied);
  auto given = FindLasting(*application.Status);
  if (!given) return BeginStatus(application, duration);
  // The effects of its end gave the same status again. To end that one too could go on for ever.
  given->StackInstances.clear();
  given->CreateNewStackInstance(application.Stacks, duration);
  given->Status->UpdateParameters(application.Origin);
  return true;
}

bool FighterStatusesHandler::IsImmuneTo(const StatusCore& status) const {
  auto isSame = [&](const Ref<StatusCore>& other) { return other && other->Id() == status.Id(); };
  return std::ranges::any_of(_fighter->StatusImmunities, isSame) ||
         !_fighter->HarmAuthorizer.CanReceive(status.StatusHarmTypes());
}

void FighterStatusesHandler::RefreshStatus(StatusContext& applied, const StatusApplication& application,
                                           float duration) {
  const StatusCore& status = *application.Status;
  auto* main = applied.MainStackInstance();
  int64_t stacks = application.Stacks;
  switch (status.RefreshBehaviour) {
    case StatusRefreshBehaviour::RefreshWithBest:
      if (main) stacks = std::max<int64_t>(main->Stacks, stacks);
      break;
    case StatusRefreshBehaviour::RefreshWithBestAndAddStacks:
      if (main) stacks += main->Stacks;
      break;
    case StatusRefreshBehaviour::ParallelStacking:
      main = nullptr;
      break;
    default:
      throw ArgumentOutOfRange("RefreshBehaviour", status.RefreshBehaviour);
  }
  if (main) {
    main->ApplicationTime = GameClock.now;
    main->Duration = std::max(main->Duration, duration);
    main->Stacks = static_cast<int>(std::min<int64_t>(stacks, status.MaxStackAmount.Scaled(&applied)));
  } else {
    applied.CreateNewStackInstance(application.Stacks, duration);
  }
  applied.Status->UpdateParameters(application.Origin);
}

// Always the last step: listeners may apply and remove statuses.
void FighterStatusesHandler::RaiseStatusApplied(const AppliedStatus& applied) {
  if (applied.Caster) applied.Caster->OnStatusAppliedByFighter.Invoke(applied);
  _fighter->OnStatusAppliedOnFighter.Invoke(applied);
}

StatusContextPtr FighterStatusesHandler::TryGetAppliedStatus(const StatusCore& status) const {
  for (const auto& context : _appliedStatuses)
    if (context->Status && context->Status->Id() == status.Id()) return context;
  return nullptr;
}

StatusContextPtr FighterStatusesHandler::FindLasting(const StatusCore& status) const {
  for (const auto& context : _appliedStatuses)
    if (context->Status && context->Status->IsApplied() && context->Status->Id() == status.Id())
      return context;
  return nullptr;
}

int FighterStatusesHandler::GetStatusCurrentStacksAmount(const StatusCore& status) const {
  auto context = TryGetAppliedStatus(status);
  return context ? context->CurrentStacksAmount() : 0;
}

int StacksOn(const Ref<FighterEntity>& fighter, const StatusCore& status) {
  return fighter && fighter->Statuses ? fighter->Statuses->GetStatusCurrentStacksAmount(status) : 0;
}

void FighterStatusesHandler::OnUpdate() { RefreshStatusesData(); }

void FighterStatusesHandler::RefreshStatusesData() {
  for (size_t i = 0; i < _appliedStatuses.size(); ++i) {
    auto context = _appliedStatuses[i];  // effects that hear of lost stacks may change the list
    context->DropStackInstancesThatAreOver();
    if (!context->Status) continue;
    context->Status->TellOfLostStacks();
    context->Status->UpdateParticleSystemFx();
  }
  RemoveStatuses([](const StatusContext& context) { return context.IsOver(); });
}

// From the last to the first. The end of one may apply and remove others, so each place is looked at anew.
template <class Condition>
void FighterStatusesHandler::RemoveStatuses(const Condition& isWanted) {
  for (size_t i = _appliedStatuses.size(); i-- > 0;) {
    if (i >= _appliedStatuses.size()) continue;
    auto context = _appliedStatuses[i];
    if (!context->Status)
      ForgetReleasedStatus(context);
    else if (context->Status->IsApplied() && isWanted(*context))
      Remove(context);
  }
}

void FighterStatusesHandler::Remove(const StatusContextPtr& context) {
  auto status = context->Status;
  status->RemoveStatus();
  ForgetReleasedStatus(context);
  status->ReleaseStatus();
}

void FighterStatusesHandler::ForgetReleasedStatus(const StatusContextPtr& status) {
  std::erase(_appliedStatuses, status);
}

void FighterStatusesHandler::RemoveStatus(const StatusCore& status) {
  RemoveStatuses([&](const StatusContext& context) { return context.Status->Id() == status.Id(); });
}

int FighterStatusesHandler::RemoveStatusStacks(const StatusCore& status, int stacks, DamageChannel channel) {
  auto context = FindLasting(status);
  if (!context) return 0;
  int removed = 0;
  for (auto& instance : context->StackInstances) {
    int part = std::clamp(stacks - removed, 0, std::max(0, instance.Stacks));
    instance.Stacks -= part;
    removed += part;
  }
  AppliedStatus applied{context->Caster(), _fighter, context->Status, 0, channel};
  RefreshStatusesData();
  applied.Stacks = GetStatusCurrentStacksAmount(status);
  RaiseStatusApplied(applied);
  return removed;
}

void FighterStatusesHandler::RemoveAllStatuses() {
  RemoveStatuses([](const StatusContext&) { return true; });
}

void FighterStatusesHandler::RemoveAllDebuffs() {
  RemoveStatuses([](const StatusContext& context) {
    const auto& harms = context.Status->StatusHarmTypes();
    return Contains(harms, FighterHarmType::Hit) || Contains(harms, FighterHarmType::Damage);
  });
}

void FighterStatusesHandler::RemoveOnEndRoomStatuses() {
  RemoveStatuses([](const StatusContext& context) { return context.Status->RemoveStatusOnRoomStart; });
}

void FighterStatusesHandler::ApplyOnAreaStartStatuses() {
  if (FightRules::IsInFirstRoomOfSubArea()) RemoveOnEndRoomStatuses();
}

void FighterStatusesHandler::RemoveStatusesOnFighterDeath() {
  RemoveStatuses([](const StatusContext& context) { return context.Status->RemoveStatusOnFighterDeath(); });
}

void FighterStatusesHandler::StopStatusesFromActionStarted() {
  RemoveStatuses([](const StatusContext& context) { return context.Status->StopOnActionStarted; });
}

void FighterStatusesHandler::StopStatusesFromHitReceived() {
  RemoveStatuses([](const StatusContext& context) { return context.Status->InterruptedOnHitReceived; });
}

template <class Extension>
void FighterStatusesHandler::Extend(const StatusCore* only, const Extension& secondsFor) {
  for (const auto& context : _appliedStatuses) {
    bool isMeant = context->Status && context->Status->BenefitsFromBonusStatusDuration() &&
                   (!only || context->Status->Id() == only->Id());
    if (!isMeant) continue;
    for (auto& instance : context->StackInstances) instance.ApplicationTime += secondsFor(instance);
  }
}

void FighterStatusesHandler::ExtendAllAppliedStatusesPercentage(float percent) {
  Extend(nullptr, [=](const auto& instance) { return instance.Duration * percent / 100; });
}
void FighterStatusesHandler::ExtendAllAppliedStatusesFlat(float seconds) {
  Extend(nullptr, [=](const auto&) { return seconds; });
}
void FighterStatusesHandler::ExtendAppliedStatusPercentage(float percent, const StatusCore& status) {
  Extend(&status, [=](const auto& instance) { return instance.Duration * percent / 100; });
}
void FighterStatusesHandler::ExtendAppliedStatusFlat(float seconds, const StatusCore& status) {
  Extend(&status, [=](const auto&) { return seconds; });
}

}  // namespace game
