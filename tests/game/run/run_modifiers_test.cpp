// What run modifiers do to fights.
#include "game/combat/statuses/status_core.h"
#include "game/fighters/fighter_statuses_handler.h"
#include "game/run/run_modifiers_config.h"
#include "tests/game/combat/effects_fixture.h"
#include "tests/game/run/test_run.h"

namespace game {
namespace {

using namespace engine;

class RunModifiersTest : public EffectsTest {
 protected:
  FighterEntity& AddBearer(FighterTeam team, Vec2 position) {
    auto& fighter = AddFighter(
        team, position,
        R"("layer": "HurtBox", "children": [{"components": [{"type": "FighterStatusesHandler"}]}])");
    auto& skin = fighter.Owner().Add<CircleCollider>();
    skin.IsTrigger = true;
    skin.Radius = 0.3f;
    skin.Reshape();
    fighter.Attributes.OverrideAttributeValue(AttributeType::Hp, 100);
    fighter.Attributes.SetCurrentAmount(AttributeType::Hp, 100);
    Managers::Fighters->RegisterFighter(fighter);
    return fighter;
  }
  static void Suffer(FighterEntity& fighter, const AssetRef<StatusCore>& status) {
    fighter.Statuses->ApplyStatus({.Caster = &fighter, .Status = status.Load()});
  }

  TestRun run;
  Ref<RunModifiersConfig> modifiers = assets.Load<RunModifiersConfig>("RunModifiers");
  FighterEntity& hero = AddBearer(FighterTeam::Player, {0, 0});
  FighterEntity& foe = AddBearer(FighterTeam::Enemy, {1, 0});
};

TEST_F(RunModifiersTest, TheFallenBurstButNotBeforeOneCanStepBack) {
  Suffer(foe, modifiers->AoeOnDeathStatus());
  RunFor(0.1, 0.02);
  foe.ApplyDeath();
  RunFor(0.85, 0.02);
  EXPECT_EQ(hero.CurrentHp(), 100);
  RunFor(0.3, 0.02);
  EXPECT_LT(hero.CurrentHp(), 100);
}

TEST_F(RunModifiersTest, FoesShootWhateverTheyDo) {
  Suffer(foe, modifiers->ProjectileOnEnemies());
  RunFor(16, 0.02);
  EXPECT_LT(hero.CurrentHp(), 100);
}

TEST_F(RunModifiersTest, ThePlayersOwnHelpEveryFoe) {
  Suffer(hero, modifiers->ShieldPillar());
  Suffer(hero, modifiers->Bulb());
  auto has = [&](const char* status) {
    return std::ranges::any_of(foe.Statuses->AppliedStatuses(),
                               [&](auto& applied) { return applied->Status->Id() == status; });
  };
  RunFor(16);
  EXPECT_TRUE(has("Haste"));
  RunFor(5);
  EXPECT_TRUE(has("Ward"));
}

}  // namespace
}  // namespace game
