#include "game/player/status_loot_effects.h"

#include "engine/template.h"
#include "game/core/managers.h"
#include "game/fighters/fight/fight_rules.h"
#include "game/fighters/fight/fighters_manager.h"
#include "game/fighters/fighter_entity.h"
#include "game/player/player_manager.h"

namespace game {

REGISTER_TYPE(IncreasePlayerLootStatusEffect);
REGISTER_TYPE(DropLootStatusEffect);

void IncreasePlayerLootStatusEffect::ApplyEffect(Ref<FighterEntity>, const StatusContextPtr& status,
                                                 const OriginPtr& origin) {
  Managers::Player->ActiveLootBonuses.push_back({status->Icon(), _value.Scaled(*origin)});
}

void DropLootStatusEffect::ApplyEffect(Ref<FighterEntity>, const StatusContextPtr& status, const OriginPtr&) {
  if (!status->Caster()) return;
  for (const auto& [item, amount] : _lootConfig.GenerateLoots(FightRules::RewardsAscensionLevel()))
    Managers::Fighters->DropLoot(status->Caster()->Owner().Position(), item->Id(), amount, _minForce,
                                 _maxForce);
}

}  // namespace game
