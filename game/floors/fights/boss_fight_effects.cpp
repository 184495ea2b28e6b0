#include "game/floors/fights/boss_fight_effects.h"

#include "engine/template.h"
#include "game/floors/fights/fight_boss_room_controller.h"
#include "game/floors/floor_manager.h"

namespace game {

using namespace engine;

REGISTER_TYPE(SpawnEnemyFromBossFightPoolStatusEffect);
REGISTER_TYPE(AimForClosestBossSkillBehaviour);

void SpawnEnemyFromBossFightPoolStatusEffect::ApplyEffect(Ref<FighterEntity>, const StatusContextPtr&,
                                                          const OriginPtr&) {
  auto fight = std::dynamic_pointer_cast<FightBossRoomController>(CurrentRoomController());
  auto room = CurrentRoom();
  if (!fight || !room || _spawnId < 0 || _spawnId >= std::ssize(room->EnemySpawns)) return;
  fight->SpawnEnemyFromSpecificPool(_school, room->EnemySpawns[_spawnId]->Owner().Position(),
                                    {.HasSpawnAnimation = _hasSpawnAnimation,
                                     .HasAggro = _hasAggro,
                                     .KillEnemyOnPhaseEnd = _killEnemyOnPhaseEnd,
                                     .IsBoss = _isBoss,
                                     .MinimumDelay = _delay,
                                     .MaximumDelay = _delay + 0.01f});
}

void AimForClosestBossSkillBehaviour::ExecuteBehaviour(Ref<FighterEntity>, OriginPtr origin,
                                                       Done onBehaviourEnd) {
  auto room = std::dynamic_pointer_cast<AFightRoomController>(CurrentRoomController());
  Ref<EnemyEntity> first = room && !room->AliveEnemies.empty() ? room->AliveEnemies.front() : nullptr;
  if (first && first->IsBoss())
    ApplyThenGoOn(first->Fighter, origin, onBehaviourEnd);
  else
    onBehaviourEnd();
}

}  // namespace game
