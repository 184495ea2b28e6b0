#include "game/combat/statuses/status_spreading_effects.h"

#include <algorithm>
#include <cmath>
#include <numeric>
#include <utility>

#include "engine/errors.h"
#include "engine/rounding.h"
#include "engine/template.h"
#include "game/combat/statuses/status_targets.h"
#include "game/core/chance/deterministic_random.h"
#include "game/core/managers.h"
#include "game/fighters/feedback/fx_manager.h"
#include "game/fighters/fight/fight_rules.h"
#include "game/fighters/fighter_entity.h"
#include "game/fighters/fighter_statuses_handler.h"

namespace game {

using namespace engine;

REGISTER_TYPE(ApplyStatusStatusEffect);
REGISTER_TYPE(ApplyRandomStatusStatusEffect);
REGISTER_TYPE(ApplyStacksBasedOnHitDamageStatusEffect);
REGISTER_TYPE(AddEnemyGlobalStatusStatusEffect);
REGISTER_TYPE(ExtendStatusesDurationStatusEffect);
REGISTER_TYPE(RemoveStatusStatusEffect);
REGISTER_TYPE(RemoveStatusesBasedOnMaxHpStatusEffect);
REGISTER_TYPE(TransferStatusStacksStatusEffect);

namespace {

void Apply(const Ref<FighterEntity>& target, const StatusApplication& application,
           std::optional<float> duration = {}) {
  if (!target || !target->Statuses) return;
  if (duration)
    target->Statuses->ApplyStatusWithSetDuration(application, *duration);
  else
    target->Statuses->ApplyStatus(application);
}

StatusApplication Application(const StatusContext& status, const StatusPicker& given, const OriginPtr& origin,
                              int stacks, DamageChannel channel) {
  auto application = StatusApplication::ByEffect(status.Caster(), given, origin, stacks);
  application.Channel = channel;
  return application;
}

}  // namespace

void StatusGivingEffect::Give(const StatusPicker& given, const Ref<FighterEntity>& target,
                              const StatusContext& status, const OriginPtr& origin) const {
  auto duration = _overrideDuration ? std::optional(_overrideDurationValue) : std::nullopt;
  Apply(target, Application(status, given, origin, _stackAmount.Scaled(*origin), _statusChannel), duration);
}

void ApplyStatusStatusEffect::ApplyEffect(Ref<FighterEntity> target, const StatusContextPtr& status,
                                          const OriginPtr& origin) {
  Give(_statusToApply, target, *status, origin);
}

std::vector<DescriptionToken> ApplyStatusStatusEffect::DescriptionSubTokens(
    Ref<FighterEntity> fighter) const {
  return _statusToApply.GetStatus(fighter)->DescriptionSubTokens(fighter);
}

void ApplyRandomStatusStatusEffect::ApplyEffect(Ref<FighterEntity> target, const StatusContextPtr& status,
                                                const OriginPtr& origin) {
  if (_weightedStatuses.empty()) throw OperationInvalid("At least one status is required.");
  int picked = PickStatus(*origin);
  if (picked < 0) return;
  _lastStatusIndex = picked;
  Give(_weightedStatuses[picked]._status, target, *status, origin);
}

void ApplyRandomStatusStatusEffect::FindMistakes(const FunctionRef<const std::string&>& tell) const {
  if (_weightedStatuses.empty()) tell("_weightedStatuses is empty");
  for (const auto& weighted : _weightedStatuses) weighted._status.CheckThatItPicks("_status", tell);
}

int ApplyRandomStatusStatusEffect::PickStatus(const EffectsOriginExtraData& origin) const {
  std::vector<int> weights;
  for (const auto& weighted : _weightedStatuses)
    weights.push_back(std::max(0, weighted._weight.Scaled(origin)));
  int total = std::accumulate(weights.begin(), weights.end(), 0);
  if (_doNotPickSameTwiceInARow && _lastStatusIndex >= 0 && weights[_lastStatusIndex] < total)
    total -= std::exchange(weights[_lastStatusIndex], 0);
  if (total <= 0) return -1;

  int rolled = RandomRange(0, total);
  int index = 0;
  while ((rolled -= weights[index]) >= 0) ++index;
  return index;
}

void ApplyRandomStatusStatusEffect::ResetEffect() {
  _lastStatusIndex = -1;
  StatusEffect::ResetEffect();
}

std::vector<DescriptionToken> ApplyRandomStatusStatusEffect::DescriptionSubTokens(
    Ref<FighterEntity> fighter) const {
  std::vector<DescriptionToken> tokens;
  for (const auto& weighted : _weightedStatuses)
    std::ranges::move(weighted._status.GetStatus(fighter)->DescriptionSubTokens(fighter),
                      std::back_inserter(tokens));
  return tokens;
}

void ApplyStacksBasedOnHitDamageStatusEffect::ApplyEffectWithDamage(Ref<FighterEntity> target,
                                                                    const StatusContextPtr& status,
                                                                    const OriginPtr& origin,
                                                                    int damageAmount) {
  float stacks = std::floor(_stackAmountPerDamage.Scaled(*origin) * static_cast<float>(damageAmount));
  Apply(target, Application(*status, _status, origin, Truncated(stacks), _statusApplyChannel));
}

std::vector<DescriptionToken> ApplyStacksBasedOnHitDamageStatusEffect::DescriptionSubTokens(
    Ref<FighterEntity> fighter) const {
  return _status.GetStatus(fighter)->DescriptionSubTokens(fighter);
}

LastingStatusEffect::Undo AddEnemyGlobalStatusStatusEffect::Change(FighterEntity&,
                                                                   const StatusContextPtr& status,
                                                                   const OriginPtr& origin) {
  return LetGoOf(FightRules::AddStatusOfAllEnemies(_statusToApply.GetStatus(status->Caster()),
                                                   origin->ScalingLevel(), _stackAmount.Scaled(*origin)));
}

std::vector<DescriptionToken> AddEnemyGlobalStatusStatusEffect::DescriptionSubTokens(
    Ref<FighterEntity> fighter) const {
  return _statusToApply.GetStatus(fighter)->DescriptionSubTokens(fighter);
}

void StatusRemovingEffect::ApplyEffect(Ref<FighterEntity> target, const StatusContextPtr& status,
                                       const OriginPtr&) {
  if (!target->Statuses || !IsFulfilled(*target, *status)) return;
  auto removed = _removeSelf ? status->Status : _statusToRemove.GetStatus(status->Caster());
  if (auto stacks = StacksToRemove(*target))
    target->Statuses->RemoveStatusStacks(*removed, *stacks, _channel);
  else
    target->Statuses->RemoveStatus(*removed);
}

void StatusRemovingEffect::FindMistakes(const FunctionRef<const std::string&>& tell) const {
  if (!_removeSelf) _statusToRemove.CheckThatItPicks("_statusToRemove", tell);
  if (_condition == RemoveCondition::StacksOfStatus) _statusToCheck.CheckThatItPicks("_statusToCheck", tell);
}

bool StatusRemovingEffect::IsFulfilled(const FighterEntity& target, const StatusContext& status) const {
  switch (_condition) {
    case RemoveCondition::None:
      return true;
    case RemoveCondition::StacksOfStatus: {
      int stacks = target.Statuses->GetStatusCurrentStacksAmount(*_statusToCheck.GetStatus(status.Caster()));
      return stacks >= _minStacks && stacks <= _maxStacks;
    }
  }
  throw ArgumentOutOfRange("_condition", _condition);
}

std::optional<int> RemoveStatusesBasedOnMaxHpStatusEffect::StacksToRemove(const FighterEntity& target) const {
  return RoundHalfEven(target.MaxHp() * _maxHpPercentageAsStacksToRemove);
}

void TransferStatusStacksStatusEffect::ApplyEffect(Ref<FighterEntity> target, const StatusContextPtr& status,
                                                   const OriginPtr& origin) {
  if (_target != TargetType::ClosestTarget) throw ArgumentOutOfRange("_target", _target);
  const auto& from = status->Caster() ? status->Caster() : target;
  auto receiver = ClosestFoe(from->Owner().Position(), status->CasterIdentity().Team, target, true);
  auto applied = target->Statuses ? target->Statuses->TryGetAppliedStatus(*status->Status) : nullptr;
  if (!receiver || !applied) return;

  // By the template: the status itself may be back in its pool when the particle arrives.
  StatusApplication copy{status->Caster(), applied->Template(), origin, origin->ScalingLevel(),
                         applied->CurrentStacksAmount()};
  std::vector<std::optional<float>> durations{std::nullopt};
  if (!_resetStatusDuration) {
    durations.clear();
    for (const auto& instance : applied->StackInstances)
      if (!instance.HasLimitedTime)
        durations.emplace_back(0);
      else if (instance.RemainingDuration() > 0)  // one that ends in this frame would go on for ever
        durations.emplace_back(instance.RemainingDuration());
  }
  auto arrive = [receiver, copy, durations] {
    for (const auto& duration : durations)
      if (Lives(receiver)) Apply(receiver, copy, duration);
  };
  GraphicsHeight height = _particleParameters.Height;
  Managers::Fx->InstantiateTargetedParticle(_particleParameters, &receiver->GraphicsCenterTransform(height),
                                            target->GraphicsCenter(height), 0, arrive);
}

}  // namespace game
