#include "game/floors/room_dangers.h"

#include "engine/template.h"
#include "engine/tiles/tile_map_renderer.h"
#include "game/combat/statuses/status_core.h"
#include "game/core/managers.h"
#include "game/core/misc_math.h"
#include "game/fighters/fight/fight_rules.h"
#include "game/fighters/fight/fighters_manager.h"
#include "game/fighters/fighter_entity.h"
#include "game/fighters/fighter_statuses_handler.h"

namespace game {

using namespace engine;

REGISTER_TYPE(RoomDanger, FighterEntity, FighterStatusesHandler);
REGISTER_TYPE(DeepWater, TileMapRenderer);

void RoomDanger::OnStarted() {
  Ref<FighterEntity> fighter = &Get<FighterEntity>();
  int level = FightRules::EnemiesLevel();
  auto bonuses =
      FightRules::AscensionBonuses(EnemyShieldCategory::None, FightRules::DifficultyAscensionLevel());
  fighter->Attributes.InitializeEnemyAttributes(*_attributes, bonuses, level);
  for (const auto& status : _statuses)
    fighter->Statuses->ApplyStatus(
        {.Caster = fighter, .Status = status.GetStatus(fighter), .ScalingLevel = level});
}

void DeepWater::OnPhysicsStep() {
  if (!Managers::Fighters) return;
  const auto& water = Get<TileMapRenderer>();
  for (const auto& fighter : std::vector(Managers::Fighters->Fighters())) {
    if (!fighter) continue;
    auto [x, y] = MiscMath::ToTilemapPosition(fighter->Owner().Position() - Owner().Position());
    Wade(fighter, water.DataAt(x, y) != nullptr);
  }
}

void DeepWater::OnDisabled() {
  if (!Managers::Fighters) return;
  for (const auto& fighter : std::vector(Managers::Fighters->Fighters()))
    if (fighter) Wade(fighter, false);
}

void DeepWater::Wade(const Ref<FighterEntity>& fighter, bool isInWater) const {
  if (!Lives(fighter) || !fighter->Statuses) return;
  auto status = _status.GetStatus(fighter);
  if (fighter->Statuses->IsStatusApplied(*status) == isInWater) return;
  if (isInWater)
    fighter->Statuses->ApplyStatus({.Caster = fighter, .Status = status});
  else
    fighter->Statuses->RemoveStatus(*status);
}

}  // namespace game
