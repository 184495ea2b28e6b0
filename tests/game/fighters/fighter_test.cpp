// What a fighter may do, what can be done to it, and how it dies.
#include "engine/template.h"
#include "game/fighters/movement/fighter_direction_handler.h"
#include "tests/game/fighters/fighter_fixture.h"

using namespace engine;
using namespace game;

namespace {

using enum FighterActionType;
using enum ActionBlockerOrigin;

TEST(Authorizers, BlocksOfSeveralSourcesOverlap) {
  FighterActionsAuthorizer actions;
  actions.AddActionBlockers(External, {Move});
  actions.AddActionBlockers(External, {Move, Cast});
  actions.AddActionBlockers(Internal, {Cast});
  actions.RemoveActionBlockers(External, {Move});
  EXPECT_FALSE(actions.CanPerform(Move));
  actions.ResetAllActionBlockers(External);
  EXPECT_TRUE(actions.CanPerform(Move));
  EXPECT_FALSE(actions.CanPerform(Cast)) << "its own skill still goes on";
  EXPECT_THROW(actions.AddActionBlockers(All, {Move}), ArgumentOutOfRange);

  FighterHarmAuthorizer harms;
  harms.RevokeTotalImmunity();  // of nobody's
  harms.GrantHarmImmunity(FighterHarmType::Hit);
  harms.GrantTotalImmunity();
  harms.RevokeTotalImmunity();
  EXPECT_FALSE(harms.CanReceive(FighterHarmType::Hit));
  EXPECT_TRUE(harms.CanReceive(FighterHarmType::Damage));
}

class FighterEntityTest : public FighterTest {
 protected:
  FighterEntity& fighter = AddFighter(FighterTeam::Enemy);
  int deaths = 0, interruptions = 0;
  Handler<> countDeath{&world, [this] { ++deaths; }};
  Handler<> countInterruption{&world, [this] { ++interruptions; }};

  FighterEntityTest() {
    fighter.OnDeath += countDeath;
    fighter.CurrentActionInterrupter += countInterruption;
  }
};

TEST_F(FighterEntityTest, DiesOnceAndTellsInTheNextFrame) {
  fighter.ApplyDeath();
  fighter.ApplyDeath();
  EXPECT_TRUE(fighter.IsDead());
  EXPECT_EQ(interruptions, 1);
  EXPECT_FALSE(fighter.ActionsAuthorizer.CanPerform(Cast));
  EXPECT_EQ(deaths, 0);
  RunFor(0.2);
  EXPECT_EQ(deaths, 1);
  RunFor(2.7);
  EXPECT_TRUE(fighter.Owner().IsActive());
  RunFor(0.3);
  EXPECT_FALSE(fighter.Owner().IsActive());
  EXPECT_EQ(deaths, 1);
}

TEST_F(FighterEntityTest, TellsItsDeathThoughItIsSwitchedOffBefore) {
  fighter.ApplyDeath();
  fighter.Owner().SetActive(false);
  EXPECT_EQ(deaths, 1);

  auto &absent = AddFighter(FighterTeam::Enemy), &other = AddFighter(FighterTeam::Enemy);
  for (auto* one : {&absent, &other}) one->OnDeath += countDeath;
  absent.Owner().SetActive(false);
  absent.ApplyDeath();
  EXPECT_EQ(deaths, 2);

  other.ApplyDeath();
  world.Destroy(other.Owner());
  RunFor(0.2);
  EXPECT_EQ(deaths, 2) << "the room was left";
}

TEST_F(FighterEntityTest, IsInterruptedUnlessImmune) {
  fighter.HarmAuthorizer.GrantHarmImmunity(FighterHarmType::Interruption);
  fighter.InterruptCurrentAction(false, false);
  EXPECT_EQ(interruptions, 0);
  fighter.InterruptCurrentAction(true, false);
  fighter.InterruptCurrentAction(true, false);
  EXPECT_EQ(interruptions, 1) << "and then has nothing to do";
}

TEST_F(FighterEntityTest, LooksInFourDirections) {
  struct Case {
    Vec2 look, direction;
    FighterDirectionType type;
  };
  for (const auto& [look, direction, type] :
       {Case{{3, 4}, {0.6f, 0.8f}, FighterDirectionType::Up},
        Case{{-5, 5}, {-0.70710677f, 0.70710677f}, FighterDirectionType::Up},
        Case{{1, 0}, {1, 0}, FighterDirectionType::Right},
        Case{{0, 0}, {0, 0}, FighterDirectionType::Right}}) {
    fighter.Direction->LookInDirection(look, false);
    EXPECT_NEAR(Distance(fighter.Direction->CurrentDirection(), direction), 0, 0.0001);
    EXPECT_EQ(fighter.Direction->CurrentDirectionType(), type);
  }
}

}  // namespace
