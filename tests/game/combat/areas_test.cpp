// Zones, beams and links: where they appear, whom they hit, and how they end.
#include "engine/template.h"
#include "game/combat/areas/area_of_effects_behaviour.h"
#include "game/combat/areas/laser_area_of_effects_behaviour.h"
#include "game/fighters/movement/fighter_direction_handler.h"
#include "tests/game/combat/effects_fixture.h"

using namespace engine;
using namespace game;

namespace {

class AreasTest : public EffectsTest {
 protected:
  // An area of two units around its middle, for two seconds.
  FighterEntity& AddAreaCaster(const std::string& kind, const std::string& fields, const std::string& spawn) {
    std::string key = "TestArea" + std::to_string(++_areas);
    assets.AddJson(key + ".json", "{\"" + key + R"(": {"layer": "HitBox", "components": [
        {"type": ")" + kind + R"(", "_lifetime": {"_value": 2})" +
                                      (fields.empty() ? "" : ", ") + fields + R"(},
        {"type": "CircleCollider", "IsTrigger": true, "Radius": 2}, {"type": "LineRenderer"},
        {"type": "TellingEffect", "Says": "?"}]}})");
    auto& caster = AddCaster(R"({"type": "InstantiateAoeCombatEffect", "_waitForAoesDestruction": true,
        "_aoeAsset": ")" + key +
                             "\", " + spawn + "}");
    caster.Direction->LookInDirection(Vec2{-1, 0}, true);
    return caster;
  }

 private:
  int _areas = 0;
};

constexpr auto OnCaster = R"("_spawnType": "OnCaster")";

TEST_F(AreasTest, HitsWhoStaysInsideAgainAndAgain) {
  AddTarget({1, 0}, "a");
  auto& leaving = AddTarget({-1, 0}, "b");
  Apply(AddAreaCaster(
      "AreaOfEffectsBehaviour",
      R"("CanHitSameFighterMultipleTimes": true, "_delayBeforeCanHitFighterAgain": {"_value": 0.5})",
      OnCaster));
  RunFor(0.9, 0.02);
  leaving.Owner().SetPosition({9, 9});
  RunFor(2, 0.02);
  auto told = Told();
  EXPECT_EQ(std::ranges::count(told, 'a'), 4);
  EXPECT_EQ(std::ranges::count(told, 'b'), 2);
  EXPECT_EQ(ended, 1);
}

TEST_F(AreasTest, AMineGoesOffForOneOfTwo) {
  AddTarget({1, 0}, "a");
  AddTarget({-1, 0}, "b");
  Apply(AddAreaCaster("AreaOfEffectsBehaviour", R"("_destroyOnFirstHit": true)", OnCaster));
  RunFor(0.1, 0.02);
  EXPECT_EQ(Told().size(), 1u);
  EXPECT_EQ(ended, 1);
}

TEST_F(AreasTest, EndsWithWhatHoldsIt) {
  auto& carrier = AddTarget({1, 0}, "a");
  auto& gluer = AddAreaCaster("AreaOfEffectsBehaviour", R"("_endCondition": "AnimationEnd")",
                              R"("_spawnType": "OnTarget", "_spawnInWeaponContainer": true)");
  Apply(gluer, &carrier);
  RunFor(0.1, 0.02);
  EXPECT_EQ(ended, 0);
  carrier.Owner().SetActive(false);  // as the dead are
  RunFor(0.1, 0.02);
  EXPECT_EQ(ended, 1);
  Apply(gluer, &carrier);
  EXPECT_EQ(ended, 2) << "at once on one that is gone";

  auto& caster =
      AddAreaCaster("AreaOfEffectsBehaviour", R"("_destroyIfCasterIsInterrupted": true)", OnCaster);
  Apply(caster);
  caster.InterruptCurrentAction(true, false);
  RunFor(0.1, 0.02);
  EXPECT_EQ(ended, 3);
}

TEST_F(AreasTest, ABeamEndsAtAWallAndHurtsNobodyInStoppedTime) {
  AddTarget({2, 0}, "a");
  AddTarget({6, 0}, "b");
  auto& wall = world.Add("pillar");
  wall.SetLayer(LayerTable::Current().Named("ProjectileWall"));
  wall.SetPosition({4, 0});
  wall.Add<BoxCollider>();
  auto& target = AddTarget({9, 0}, "t");
  Apply(
      AddAreaCaster(
          "LaserAreaOfEffectsBehaviour",
          R"("_laserWidth": 0.2, "_colliderLayerMask": ["HurtBox", "ProjectileWall"], "_goThroughFighters": true,
                         "_laserDirection": "TowardsTarget", "CanHitSameFighterMultipleTimes": true)",
          OnCaster),
      &target);
  auto& laser = *Active<LaserAreaOfEffectsBehaviour>().at(0);
  RunFor(0.1, 0.02);
  EXPECT_EQ(Told(), "");
  laser.ActivateLaserOnHitEffects();
  RunFor(0.1, 0.02);
  EXPECT_EQ(Told(), "aaaaa");
  EXPECT_NEAR(laser.Find<LineRenderer>()->Points[1].x, 3.5f, 0.05f);
  GameClock.scale = 0;
  RunFor(5);
  GameClock.scale = 1;
  EXPECT_EQ(Told(), "");
}

TEST_F(AreasTest, WhoeverTearsATetherIsHitOnce) {
  auto& held = AddTarget({1, 0}, "a");
  Apply(AddAreaCaster("BreakableLinkAreaOfEffectsBehaviour", R"("MaxDistanceToLink": {"_value": 3})",
                      OnCaster));
  RunFor(0.5, 0.02);
  EXPECT_EQ(Told(), "");
  held.Owner().SetPosition({4, 0});
  RunFor(0.5, 0.02);
  EXPECT_EQ(Told(), "a");
  EXPECT_EQ(ended, 1);
}

TEST_F(AreasTest, AChainGoesFromEachToTheNearestThatIsLeft) {
  AddTarget({1, 0}, "a");
  AddTarget({2, 0}, "b");
  auto& last = AddTarget({4, 0}, "c");
  AddTarget({5, 0}, "d");
  Apply(AddAreaCaster(
      "LinkAreaOfEffectsBehaviour",
      R"("LinkedAmounts": {"_value": 3}, "MaxDistanceToLink": {"_value": 2.5}, "_endCondition": "AnimationEnd")",
      OnCaster));
  auto* area = Active<AreaOfEffectsBehaviour>().at(0);
  world.Destroy(last.Owner());
  RunFor(0.1, 0.02);
  area->Call("ApplyOnHitEffects");
  EXPECT_EQ(Told(), "ab");
}

TEST_F(AreasTest, AppearsWhereItShould) {
  auto& target = AddTarget({0, 4}, "t");
  struct Case {
    const char* spawn;
    bool hasTarget;
    std::vector<Vec2> places;
  };
  for (const auto& [spawn, hasTarget, places] : {
           Case{R"("_spawnType": "EvenlySpreadAroundTarget", "_amountOfAoe": 3, "_aoeOffset": [0, 2])",
                true,
                {{0, 6}, {-1.732f, 3}, {1.732f, 3}}},
           Case{R"("_spawnType": "EvenlySpreadAroundTarget", "_amountOfAoe": 3)", false, {}},
           Case{R"("_spawnType": "OnCaster", "_offsetRelativeToCasterDirection": true, "_aoeOffset": [2, 2])",
                false,
                {{-2, 0}}},
           Case{R"("_spawnType": "OnTarget")", false, {{-2, 0}}},
           Case{R"("_spawnType": "TowardsTarget", "_aoeOffset": [1, 2])", true, {{1, 2}}},
           Case{R"("_spawnType": "LineTowardsTarget", "_amountOfAoe": 3, "_distanceBetweenAoes": 1)",
                true,
                {{0, 0}, {0, 1}, {0, 2}}},
           Case{R"("_spawnType": "LinePerpendicularToTarget", "_amountOfAoe": 3, "_distanceBetweenAoes": 1)",
                true,
                {{-1.5f, 4}, {-2.5f, 4}, {-3.5f, 4}}},
           Case{R"("_spawnType": "DefaultRewardPosition")", false, {{0, 0}}},
       }) {
    auto& caster = AddAreaCaster("AreaOfEffectsBehaviour", "", spawn);
    Apply(caster, hasTarget ? &target : nullptr);
    auto areas = Active<AreaOfEffectsBehaviour>();
    ASSERT_EQ(areas.size(), places.size()) << spawn;
    for (size_t i = 0; i < places.size(); ++i)
      EXPECT_LT(Distance(areas[i]->Owner().Position(), places[i]), 0.01f) << spawn << i;
    RunFor(2.2);
    caster.Owner().SetActive(false);
  }
}

}  // namespace
