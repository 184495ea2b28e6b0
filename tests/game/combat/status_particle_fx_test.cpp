// What is seen on a fighter while it has a status.
#include "game/combat/statuses/status_particle_fx.h"

#include "engine/template.h"
#include "game/combat/statuses/status_core.h"
#include "game/core/pools/pooled_entities_manager.h"
#include "game/fighters/fighter_statuses_handler.h"
#include "tests/game/fighters/fighter_fixture.h"

using namespace engine;
using namespace game;

namespace {

class StatusParticleFxTest : public FighterTest {
 protected:
  StatusParticleFxTest() {
    assets.AddJson("fx", R"({
      "Orbs": {"position": [0, 0.5], "components": [{"type": "StatusParticleRevolvingClipFx", "_timeForFullRotation": 4,
          "_particleModel": "orb", "_particlesParent": ".", "_xDistance": 2, "_yDistance": 1}],
        "children": [{"name": "orb"}]},
      "Smoke": {"components": [{"type": "StatusParticleSystemFx"}]},
      "Orbiting": {"components": [{"type": "StatusCore", "_id": "Orbiting", "ShowParticleSystemFx": true,
        "FxParticleSystemAsset": "Orbs", "RefreshBehaviour": "ParallelStacking"}]},
      "Smoking": {"components": [{"type": "StatusCore", "_id": "Smoking", "ShowParticleSystemFx": true,
        "FxParticleSystemAsset": "Smoke"}]}})");
  }
  FighterEntity& AddHolder() {
    return AddFighter(FighterTeam::Enemy, {3, 4},
                      R"("children": [{"components": [{"type": "FighterStatusesHandler"}]}])");
  }
  void Apply(FighterEntity& fighter, const char* status, int stacks = 1, float duration = 0) {
    fighter.Statuses->ApplyStatusWithSetDuration(
        {.Status = assets.Load<StatusCore>(status), .Stacks = stacks}, duration);
  }

  PooledEntitiesManager& pools = Add<PooledEntitiesManager>();
  FighterEntity& fighter = AddHolder();
};

TEST_F(StatusParticleFxTest, OneThingTurnsAroundTheFighterForEachStack) {
  Apply(fighter, "Orbiting", 1);
  Apply(fighter, "Orbiting", 3, 1);
  auto* orbs = fighter.Owner().FindInChildren<StatusParticleRevolvingClipFx>();
  ASSERT_TRUE(orbs);
  EXPECT_EQ(orbs->Owner().Position(), (Vec2{3, 4.5f}));

  RunFor(0.5, 0.02);  // an eighth of a turn
  std::vector<Vec2> places;
  for (const auto& child : orbs->Owner().Children())
    if (child->IsActive()) places.push_back(child->LocalPosition());
  ASSERT_EQ(places.size(), 4u);
  Vec2 expected[] = {{1.414f, 0.707f}, {-1.414f, 0.707f}, {-1.414f, -0.707f}, {1.414f, -0.707f}};
  for (size_t i = 0; i < 4; ++i) EXPECT_NEAR(Distance(places[i], expected[i]), 0, 0.01) << i;

  RunFor(0.6, 0.02);
  EXPECT_EQ(orbs->Owner().Children().size(), 2u) << "the model and the stack that has no end";
  fighter.Statuses->RemoveAllStatuses();
  EXPECT_FALSE(orbs->IsCheckedOut());
  EXPECT_EQ(orbs->Owner().Children().size(), 1u);
}

TEST_F(StatusParticleFxTest, SmokeFadesAndReturnsToItsPool) {
  Apply(fighter, "Smoking");
  auto* smoke = fighter.Owner().FindInChildren<StatusParticleSystemFx>();
  fighter.Statuses->RemoveAllStatuses();
  GameClock.scale = 0;
  RunFor(0.6);
  EXPECT_TRUE(smoke->IsCheckedOut());
  RunFor(0.2);
  EXPECT_FALSE(smoke->IsCheckedOut());
  GameClock.scale = 1;

  // There is nobody to wait for it on a body that is switched off, before or meanwhile.
  for (bool isOffBefore : {false, true}) {
    auto& other = AddHolder();
    Apply(other, "Smoking");
    ASSERT_TRUE(smoke->IsCheckedOut());
    if (isOffBefore) other.Owner().SetActive(false);
    other.Statuses->RemoveAllStatuses();
    other.Owner().SetActive(false);
    EXPECT_FALSE(smoke->IsCheckedOut());
    EXPECT_FALSE(smoke->Owner().IsBelow(other.Owner()));
  }
}

TEST_F(StatusParticleFxTest, AFullPoolGivesItToTheLatestStatus) {
  pools.RegisterPool({{PooledEntityClearCondition::None, 1, 1}, AssetRef<SceneObject>("Orbs")});
  auto& other = AddHolder();
  Apply(fighter, "Orbiting", 1);
  Apply(other, "Orbiting", 3);
  RunFor(0.1);
  auto* orbs = other.Owner().FindInChildren<StatusParticleRevolvingClipFx>();
  ASSERT_TRUE(orbs);
  EXPECT_EQ(orbs->Owner().Children().size(), 4u);
  fighter.Statuses->RemoveAllStatuses();
  EXPECT_TRUE(orbs->IsCheckedOut());
}

}  // namespace
