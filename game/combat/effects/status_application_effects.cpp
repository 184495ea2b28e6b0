#include "game/combat/effects/status_application_effects.h"

#include <algorithm>
#include <cmath>

#include "engine/rounding.h"
#include "engine/template.h"
#include "game/combat/statuses/status_core.h"
#include "game/core/managers.h"
#include "game/fighters/feedback/fx_manager.h"
#include "game/fighters/fight/hit_description.h"
#include "game/fighters/fighter_entity.h"
#include "game/fighters/fighter_statuses_handler.h"

namespace game {

using namespace engine;

REGISTER_TYPE(ApplyStatusesCombatEffect);
REGISTER_TYPE(ApplyStatusBasedOnStacksCombatEffect);
REGISTER_TYPE(ApplyStatusStacksBasedOnHitDamageCombatEffect);
REGISTER_TYPE(ExtendStatusesDurationCombatEffect);
REGISTER_TYPE(RemoveStatusesCombatEffect);

namespace {

bool HasStatuses(const Ref<FighterEntity>& fighter) { return fighter && fighter->Statuses; }
bool CanReceiveStatuses(const Ref<FighterEntity>& fighter) {
  return HasStatuses(fighter) && !fighter->IsDead();
}

}  // namespace

void ApplyStatusesCombatEffect::Apply(const Ref<FighterEntity>& caster, const Ref<FighterEntity>& target,
                                      const OriginPtr& origin) {
  const auto& receiver = Chosen(_targetType, caster, target);
  if (!CanReceiveStatuses(receiver)) return;
  for (const auto& status : _statuses) {
    auto application = StatusApplication::ByEffect(caster, status, origin, _stackAmount.Scaled(*origin));
    if (_endCondition != EndCondition::Duration) _given.push_back({receiver, application.Status});
    if (_overrideStatusDuration)
      receiver->Statuses->ApplyStatusWithSetDuration(application,
                                                     static_cast<float>(_statusDuration.Scaled(*origin)));
    else
      receiver->Statuses->ApplyStatus(application);
  }
}

void ApplyStatusesCombatEffect::TakeBack(const Ref<FighterEntity>&) {
  for (const auto& [receiver, status] : std::exchange(_given, {}))
    if (HasStatuses(receiver)) receiver->Statuses->RemoveStatus(*status);
}

std::vector<DescriptionToken> ApplyStatusesCombatEffect::DescriptionSubTokens(
    Ref<FighterEntity> fighter) const {
  std::vector<DescriptionToken> tokens;
  for (const auto& status : _statuses)
    std::ranges::move(status.GetStatus(fighter)->DescriptionSubTokens(fighter), std::back_inserter(tokens));
  return tokens;
}

void ApplyStatusBasedOnStacksCombatEffect::Apply(const Ref<FighterEntity>& caster,
                                                 const Ref<FighterEntity>& target, const OriginPtr& origin) {
  if (!CanReceiveStatuses(target)) return;
  int counted = target->Statuses->GetStatusCurrentStacksAmount(*_statusToCheckStacks.GetStatus(caster));
  if (counted < std::max(_minimumStacksCondition.Scaled(*origin), 1)) return;

  auto stacks = [&] {
    switch (_stackApplicationType) {
      case StackApplicationType::ApplyStacksPerStack:
        return RoundHalfEven(_stacksToApplyPerStack.Scaled(*origin) * static_cast<float>(counted));
      case StackApplicationType::ApplyFixedStacks:
        return _fixedStackToApply.Scaled(*origin);
    }
    throw ArgumentOutOfRange("_stackApplicationType", _stackApplicationType);
  };
  target->Statuses->ApplyStatus(StatusApplication::ByEffect(caster, _statusToApply, origin, stacks()));
}

void ApplyStatusStacksBasedOnHitDamageCombatEffect::Apply(const Ref<FighterEntity>& caster,
                                                          const Ref<FighterEntity>& target,
                                                          const OriginPtr& origin) {
  if (!CanReceiveStatuses(target) || !origin->HitDescription) return;
  float stacks =
      _stackAmountPerDamage.Scaled(*origin) * static_cast<float>(origin->HitDescription->DamagesAmount);
  target->Statuses->ApplyStatus(
      StatusApplication::ByEffect(caster, _status, origin, Truncated(std::floor(stacks))));
}

void StatusExtension::Extend(const Ref<FighterEntity>& target, const EffectsOriginExtraData& origin) const {
  if (!HasStatuses(target)) return;
  auto& statuses = *target->Statuses;
  bool isFlat = _extendDurationType == ExtendDurationType::Flat;
  if (!_extendSpecificStatus)
    return isFlat ? statuses.ExtendAllAppliedStatusesFlat(_additionalDurationFlat)
                  : statuses.ExtendAllAppliedStatusesPercentage(_additionalDurationPercentage);

  auto context = origin.OriginalApplierContext();
  const auto& status = *_filteredStatus.GetStatus(context ? context->Caster() : nullptr);
  return isFlat ? statuses.ExtendAppliedStatusFlat(_additionalDurationFlat, status)
                : statuses.ExtendAppliedStatusPercentage(_additionalDurationPercentage, status);
}

int RemoveStatusesCombatEffect::StacksToRemove(int current, const EffectsOriginExtraData& origin) const {
  switch (_stackRemovalType) {
    case StackRemovalType::Flat:
      return _maxStacksToRemove;
    case StackRemovalType::Multiplicative:
      return current - RoundHalfEven(_stacksMultiplier.Scaled(origin) * static_cast<float>(current));
  }
  throw ArgumentOutOfRange("_stackRemovalType", _stackRemovalType);
}

void RemoveStatusesCombatEffect::Apply(const Ref<FighterEntity>& caster, const Ref<FighterEntity>& target,
                                       const OriginPtr& origin) {
  const auto& receiver = Chosen(_targetType, caster, target);
  if (!HasStatuses(receiver)) return;
  int removed = 0;
  for (const auto& picker : _statusesToRemove) {
    const auto& status = *picker.GetStatus(caster);
    if (!_removeStacks) {
      receiver->Statuses->RemoveStatus(status);
      continue;
    }
    int stacks = StacksToRemove(receiver->Statuses->GetStatusCurrentStacksAmount(status), *origin);
    if (stacks > 0) removed += receiver->Statuses->RemoveStatusStacks(status, stacks, _channel);
  }

  const auto& next = Chosen(_stacksToApplyTarget, caster, target);
  if (removed == 0 || !_applyStacksOnRemovalWithTargetedParticle || !HasStatuses(next)) return;
  auto application = StatusApplication::ByEffect(caster, _stackToApply, origin,
                                                 removed * _stackAmountToApplyPerRemovedStack);
  auto arrive = [next, application] {
    if (HasStatuses(next)) next->Statuses->ApplyStatus(application);
  };
  const auto& from = target ? target : receiver;
  Managers::Fx->InstantiateTargetedParticle(
      _particleParameters, &next->GraphicsCenterTransform(GraphicsHeight::Torso), from->Torso(), 0, arrive);
}

}  // namespace game
