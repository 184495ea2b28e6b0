#include "game/combat/statuses/status_targets.h"

#include <algorithm>
#include <array>

#include "game/core/managers.h"
#include "game/fighters/fight/fighters_manager.h"
#include "game/fighters/fighter_entity.h"

namespace game {

std::vector<Ref<FighterEntity>> FoesOf(FighterTeam team, const Ref<FighterEntity>& exceptFor) {
  std::vector<Ref<FighterEntity>> foes;
  if (!Managers::Fighters) return foes;
  for (const auto& fighter : Managers::Fighters->Fighters())
    if (fighter && fighter != exceptFor && TargetSelectionUtils::IsOppositeTeam(team, fighter->Team))
      foes.push_back(fighter);
  return foes;
}

Ref<FighterEntity> ClosestFoe(Vec2 position, FighterTeam team, const Ref<FighterEntity>& exceptFor,
                              bool needsStatuses) {
  auto foes = FoesOf(team, exceptFor);
  std::erase_if(foes, [&](const Ref<FighterEntity>& foe) {
    return foe->IsDead() || (needsStatuses && !foe->Statuses) ||
           !foe->HarmAuthorizer.CanReceive(std::array{FighterHarmType::Targetable, FighterHarmType::Damage});
  });
  auto distance = [&](const Ref<FighterEntity>& foe) {
    return engine::Distance(foe->Owner().Position(), position);
  };
  auto closest = std::ranges::min_element(foes, {}, distance);
  return closest == foes.end() ? nullptr : *closest;
}

}  // namespace game
