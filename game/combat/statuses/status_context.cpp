#include "game/combat/statuses/status_context.h"

#include <algorithm>
#include <cstdint>
#include <limits>
#include <numeric>

#include "engine/log.h"
#include "engine/world.h"
#include "game/combat/statuses/status_core.h"
#include "game/core/managers.h"
#include "game/core/pools/pooled_entities_manager.h"
#include "game/fighters/fighter_entity.h"

namespace game {

using namespace engine;

StatusContext::StatusContext(Ref<FighterEntity> caster, Ref<FighterEntity> target, Ref<StatusCore> status,
                             const OriginPtr& origin, int scalingLevel, int stacks, float time)
    : CombatEffectsApplierContext(caster, CombatEffectsApplierType::Status, scalingLevel),
      Status(status),
      _template(status),
      _target(target),
      _school(status ? status->StatusSchool() : School::None) {
  if (origin) _originContext = origin->OriginalApplierContext();
  CreateNewStackInstance(stacks, time);
}

bool StatusContext::InstantiateApplier() {
  bool hasTarget = _target && !_target->Owner().IsDestroyed();
  if (!Status || !hasTarget) {
    Log::Error(fmt::format("StatusContext could not instantiate Status.\n{}\n{}",
                           Status ? "Status: " + Status->Owner().Name : "Status is invalid: null",
                           hasTarget ? "Target: " + _target->Name() : "Target is invalid: null"));
    return false;
  }
  auto initialize = [this](SceneObject& object) {
    Status = object.Find<StatusCore>();
    if (!Status)
      throw OperationInvalid(
          fmt::format("Pooled status '{}' does not have a StatusCore on its root.", object.Name));
    Status->InitializeInstance(shared_from_this());
  };
  if (!Status->UsePooledEntitiesForStatus()) {
    initialize(Instantiate(Status->Owner(), &_target->Owner()));
    return true;
  }
  if (!Status->StatusAsset().HasKey())
    throw OperationInvalid(
        fmt::format("Pooled status '{}' does not have a valid Addressable status asset reference.",
                    Status->Owner().Name));
  if (!Managers::PooledEntities)
    throw OperationInvalid(fmt::format("Pooled status '{}' requires an initialized PooledEntitiesManager.",
                                       Status->Owner().Name));
  Managers::PooledEntities->CheckoutStatus(Status->StatusAsset(), initialize);
  return true;
}

void StatusContext::CreateNewStackInstance(int stacks, float time) {
  StackInstances.push_back({time > 0, GameClock.now, time, stacks});
}

void StatusContext::DropStackInstancesThatAreOver() {
  std::erase_if(StackInstances, [](const auto& instance) { return instance.Stacks <= 0; });
  if (!IsOver()) std::erase_if(StackInstances, [](const auto& instance) { return instance.IsOver(); });
}

bool StatusContext::IsOver() const {
  return std::ranges::all_of(StackInstances, [](const auto& instance) { return instance.IsOver(); });
}

int StatusContext::CurrentStacksAmount() const {
  auto sum = std::accumulate(StackInstances.begin(), StackInstances.end(), int64_t{0},
                             [](int64_t stacks, const auto& instance) { return stacks + instance.Stacks; });
  return static_cast<int>(std::min<int64_t>(sum, std::numeric_limits<int>::max()));
}

float StatusContext::MaxDurationRemaining() const {
  float longest = StackInstances.front().RemainingDuration();
  for (const auto& instance : StackInstances) longest = std::max(longest, instance.RemainingDuration());
  return longest;
}

const ICombatEffectsApplierContext& StatusContext::OriginApplierContext() const {
  if (_originContext) return *_originContext;
  return *this;
}

Ref<ICombatEffectsApplier> StatusContext::Applier() const { return Status; }

RarityBaseEnum StatusContext::Rarity() const {
  auto applier = OriginApplierContext().Applier();
  return applier ? applier->Rarity() : RarityBaseEnum::None;
}

std::string StatusContext::GetDescription(Ref<FighterEntity> fighter) const {
  return Status->Describe(fighter, Status->ShowStatusFullNameInDescription(), this);
}

Ref<SceneObject> StatusContext::ApplierObject() const { return &Status->Owner(); }

}  // namespace game
