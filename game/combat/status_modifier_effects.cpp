#include "game/combat/status_modifier_effects.h"

#include "engine/template.h"
#include "game/fighters/fighter_entity.h"

namespace game {

REGISTER_TYPE(AddActionBlockerStatusEffect);

void AddActionBlockerStatusEffect::ApplyEffect(Ref<FighterEntity> target, const StatusContextPtr&,
                                               const OriginPtr&) {
  for (auto action : _actionBlockers)
    target->ActionsAuthorizer.AddActionBlockers(ActionBlockerOrigin::External, {action});
  _blocked.push_back(target);
}

void AddActionBlockerStatusEffect::EndEffect(Ref<FighterEntity>, const StatusContextPtr&, const OriginPtr&) {
  for (const auto& fighter : std::exchange(_blocked, {}))
    for (auto action : _actionBlockers)
      if (fighter) fighter->ActionsAuthorizer.RemoveActionBlockers(ActionBlockerOrigin::External, {action});
}

}  // namespace game
