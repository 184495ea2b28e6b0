#pragma once

#include "game/fighters/enemies/enemy_config.h"
#include "game/fighters/enemies/enemy_entity.h"
#include "game/fighters/fight/fighters_manager.h"
#include "game/fighters/fighter_entity.h"
#include "game/player/player_entity.h"
#include "game/player/player_manager.h"
#include "tests/game/ui/screens_fixture.h"

namespace game {

// The hero in the hall, with targets that neither move nor fall.
class HeroFixture : public ScreensTest {
 protected:
  Ref<FighterEntity> Target(engine::Vec2 offset) {
    Ref<FighterEntity> target;
    Managers::Fighters->SpawnEnemy(
        {.EnemyConfig = engine::Assets::Current().Load<EnemyConfig>("GrubConfig"),
         .EnemyArchetype = {},
         .SpawnPosition = fighter->Owner().Position() + offset},
        {.HasSpawnAnimation = false, .HasAggro = false, .ExtraSetup = [&](EnemyEntity& enemy) {
           target = enemy.Fighter;
           target->Attributes.OverrideAttributeValue(AttributeType::Hp, Health);
           target->Attributes.SetCurrentAmount(AttributeType::Hp, Health);
           target->Attributes.OverrideAttributeValue(AttributeType::KnockbackResistance, 100);
           target->ActionsAuthorizer.AddAllActionBlockers(ActionBlockerOrigin::External);
         }});
    Run(0.1);
    return target;
  }

  static constexpr float Health = 100000;
  PlayerEntity& hero = *Managers::Player->Player();
  FighterEntity* fighter = hero.Fighter().Get();
};

}  // namespace game
