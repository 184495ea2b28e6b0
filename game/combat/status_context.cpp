#include "game/combat/status_context.h"

#include <algorithm>
#include <numeric>

#include "game/combat/status_core.h"
#include "game/core/description_utils.h"

namespace game {

StatusContext::StatusContext(Ref<FighterEntity> caster, Ref<FighterEntity> target, Ref<StatusCore> status,
                             const OriginPtr& origin, int scalingLevel, int stacks, float time)
    : CombatEffectsApplierContext(caster, CombatEffectsApplierType::Status, scalingLevel),
      Status(status),
      _target(target) {
  if (origin) _originContexts = origin->ApplierContexts;
  CreateNewStackInstance(stacks, time);
}

void StatusContext::CreateNewStackInstance(int stacks, float time) {
  StackInstances.push_back({time > 0, engine::GameClock.now, time, stacks});
}

int StatusContext::CurrentStacksAmount() const {
  return std::accumulate(StackInstances.begin(), StackInstances.end(), 0,
                         [](int sum, const auto& instance) { return sum + instance.Stacks; });
}

float StatusContext::MaxDurationRemaining() const {
  float longest = StackInstances.front().RemainingDuration();
  for (const auto& instance : StackInstances) longest = std::max(longest, instance.RemainingDuration());
  return longest;
}

const ICombatEffectsApplierContext& StatusContext::OriginApplierContext() const {
  if (_originContexts.empty()) return *this;
  return *_originContexts.front();
}

Ref<ICombatEffectsApplier> StatusContext::Applier() const { return Status; }

RarityBaseEnum StatusContext::Rarity() const {
  auto applier = OriginApplierContext().Applier();
  return applier ? applier->Rarity() : RarityBaseEnum::None;
}

std::vector<School> StatusContext::ScalingSchools() const { return {Status->StatusSchool()}; }

std::string StatusContext::GetDescription(Ref<FighterEntity> fighter) const {
  return DescriptionUtils::InsertStatuses(CombatEffectsApplierContext::GetDescription(fighter),
                                          Status->GetLinkedStatuses(fighter),
                                          Status->ShowStatusFullNameInDescription());
}

Ref<engine::SceneObject> StatusContext::ApplierObject() const { return &Status->Owner(); }

}  // namespace game
