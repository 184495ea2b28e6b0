#include "game/fighters/fighter_statuses_handler.h"

#include <algorithm>

#include "engine/errors.h"
#include "engine/template.h"
#include "engine/world.h"
#include "game/combat/statuses/status_core.h"
#include "game/core/managers.h"
#include "game/fighters/fighter_entity.h"
#include "game/run/run_manager.h"

namespace game {

using namespace engine;

REGISTER_TYPE(FighterStatusesHandler);

namespace {

// What the player's statuses did is told by status and by what first led to it.
void CountForRun(const StatusApplication& application) {
  const auto& [caster, status, origin, level, stacks, channel] = application;
  bool isCounted = Managers::Run && origin && caster && caster->Team == FighterTeam::Player &&
                   status->ShowStatusAboveFighter;
  if (!isCounted) return;
  auto source = origin->OriginalApplierContext();
  Managers::Run->CountStatusStacksByPlayer(
      status->AnalyticsName() + "_" + (source ? source->AnalyticsName() : "???"), stacks);
}

}  // namespace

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
  ApplyStatusWithSetDuration(application, duration);
}

void FighterStatusesHandler::ApplyStatusWithSetDuration(const StatusApplication& application,
                                                        float duration) {
  const StatusCore& status = *application.Status;
  if (IsImmuneTo(status) || _fighter->IsDead()) return;
  CountForRun(application);

  AppliedStatus applied{application.Caster, _fighter, application.Status, application.Stacks,
                        application.Channel};
  auto context = TryGetAppliedStatus(status);
  bool isLasting = context && context->Status->IsApplied();  // not one that is just being removed
  if (isLasting && status.RefreshBehaviour == StatusRefreshBehaviour::DoNothing) return;
  if (isLasting && status.RefreshBehaviour != StatusRefreshBehaviour::Replace) {
    RefreshStatus(*context, application, duration);
    return RaiseStatusApplied(applied);
  }

  if (isLasting) Remove(context);
  context =
      std::make_shared<StatusContext>(application.Caster, _fighter, application.Status, application.Origin,
                                      application.ScalingLevel, application.Stacks, duration);
  bool isReady = false;
  Guarded(this, "making a status", [&] { isReady = context->InstantiateApplier(); });
  if (!isReady) return;
  _appliedStatuses.push_back(context);
  context->Status->ApplyStatus(application.Origin);
  RaiseStatusApplied(applied);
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
  int stacks = application.Stacks;
  switch (status.RefreshBehaviour) {
    case StatusRefreshBehaviour::RefreshWithBest:
      stacks = std::max(main ? main->Stacks : 0, stacks);
      break;
    case StatusRefreshBehaviour::RefreshWithBestAndAddStacks:
      stacks += main ? main->Stacks : 0;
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
    main->Stacks = std::min(stacks, status.MaxStackAmount.Scaled(&applied));
  } else {
    applied.CreateNewStackInstance(stacks, duration);
  }
  applied.Status->UpdateParameters(application.Origin);
}

// Last of all: whoever listens may apply and remove statuses.
void FighterStatusesHandler::RaiseStatusApplied(const AppliedStatus& applied) {
  if (applied.Caster) applied.Caster->OnStatusAppliedByFighter.Invoke(applied);
  _fighter->OnStatusAppliedOnFighter.Invoke(applied);
}

StatusContextPtr FighterStatusesHandler::TryGetAppliedStatus(const StatusCore& status) const {
  for (const auto& context : _appliedStatuses)
    if (context->Status && context->Status->Id() == status.Id()) return context;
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
  auto isOver = [](const AppliedStatusStackInstance& instance) {
    return instance.Stacks <= 0 || (instance.HasLimitedTime && instance.RemainingDuration() <= 0);
  };
  for (const auto& context : _appliedStatuses) {
    std::erase_if(context->StackInstances, isOver);
    if (context->Status) context->Status->UpdateParticleSystemFx();
  }
  RemoveStatuses([](const StatusContext& context) { return context.StackInstances.empty(); });
}

// Whoever ends may apply and remove others.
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
  auto context = TryGetAppliedStatus(status);
  if (!context) return 0;
  int removed = 0;
  for (auto& instance : context->StackInstances) {
    if (stacks <= 0) break;
    int before = instance.Stacks;
    removed += std::min(before, stacks);
    instance.Stacks -= stacks;
    stacks -= before;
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
    return std::ranges::count(harms, FighterHarmType::Hit) ||
           std::ranges::count(harms, FighterHarmType::Damage);
  });
}

void FighterStatusesHandler::RemoveOnEndRoomStatuses() {
  RemoveStatuses([](const StatusContext& context) { return context.Status->RemoveStatusOnRoomStart; });
}

void FighterStatusesHandler::ApplyOnAreaStartStatuses() {
  if (Managers::Run && Managers::Run->IsInFirstRoomOfSubArea()) RemoveOnEndRoomStatuses();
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
