#include "game/combat/statuses/lasting_status_effect.h"

#include <algorithm>
#include <utility>

#include "game/fighters/fighter_entity.h"

namespace game {

void LastingStatusEffect::ApplyEffect(Ref<FighterEntity> target, const StatusContextPtr& status,
                                      const OriginPtr& origin) {
  auto held = std::ranges::find(_held, target, &HeldChange::Target);
  if (held != _held.end() && !AddsUp()) {
    auto undo = std::move(held->TakeBack);
    _held.erase(held);
    undo(*target);
  }
  if (auto undo = Change(*target, status, origin)) _held.push_back({target, origin, std::move(undo)});
}

void LastingStatusEffect::UpdateParameters(StatusCore& currentStatus, int, int) {
  if (!FollowsStacks()) return;
  auto status = currentStatus.Context();
  for (const auto& [target, origin, undo] : std::vector(_held))
    if (target) ApplyEffect(target, status, origin);
}

void LastingStatusEffect::TakeBack() {
  for (const auto& [target, origin, undo] : std::exchange(_held, {}))
    if (target) undo(*target);
}

void LastingStatusEffect::ResetEffect() {
  TakeBack();
  StatusEffect::ResetEffect();
}

}  // namespace game
