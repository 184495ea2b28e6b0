#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "game/combat/effects/applier_context.h"
#include "game/fighters/attributes.h"

namespace game {

struct HitDescription;

// Where an effect comes from. It travels with everything that a cast produces.
struct EffectsOriginExtraData {
  explicit EffectsOriginExtraData(std::vector<ContextPtr> applierContexts,
                                  std::shared_ptr<const game::HitDescription> hitDescription = {},
                                  std::optional<game::AttributesSnapshot> attributesSnapshot = {},
                                  float genericParameter = 0, Vec2 genericParameterVector = {},
                                  std::string originId = {});

  // Whoever led to this, oldest first. To add to it, make a new list: others share this one.
  std::vector<ContextPtr> ApplierContexts;
  std::shared_ptr<const game::HitDescription> HitDescription;  // that triggered it, if one did
  std::optional<game::AttributesSnapshot> AttributesSnapshot;  // of the caster when it began
  float GenericParameter = 0;  // from a trigger to its effects, such as a number of stacks
  Vec2 GenericParameterVector;
  std::string OriginId;  // of one cast or application

  ContextPtr OriginalApplierContext() const {
    return ApplierContexts.empty() ? nullptr : ApplierContexts.front();
  }
  ContextPtr FinalApplierContext() const {
    return ApplierContexts.empty() ? nullptr : ApplierContexts.back();
  }

  std::string AnalyticsName() const {  // of whoever led to this first, as is the next
    auto context = OriginalApplierContext();
    return context ? context->AnalyticsName() : "";
  }
  int ScalingLevel() const {
    auto context = OriginalApplierContext();
    return context ? context->ScalingLevel() : 0;
  }

  // A new cast of the same skill: what still flies of the last one sees it too.
  void UpdateEffectsOrigin(const game::AttributesSnapshot& attributesSnapshot, std::string originId);

  // As it was when the caster began, or the defaults.
  const game::AttributesSnapshot& SnapshotOrDefaults() const;
  float AttackSpeedFactor() const { return SnapshotOrDefaults()[AttributeType::AttackSpeed] / 100; }
};
using OriginPtr = std::shared_ptr<EffectsOriginExtraData>;

}  // namespace game
