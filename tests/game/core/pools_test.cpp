#include "engine/template.h"
#include "game/core/pools/entity_pool_handler.h"
#include "game/core/pools/fx_pooled_entity.h"
#include "game/core/scenes/scene_load_manager.h"
#include "tests/game/core/game_fixture.h"

using namespace engine;
using namespace game;

namespace {

class Bolt : public GenericPooledEntity {
 public:
  AUTHORED(GenericPooledEntity)
  int Damage = 0, Checkouts = 0, Releases = 0;
  bool EndsAtOnce = false, IsBroken = false;
  void OnEnabled() override {
    if (EndsAtOnce) ReleaseToPool();
  }
  void OnPoolCheckout() override {
    ++Checkouts;
    if (IsBroken) throw OperationInvalid("the bolt broke");
  }
  void OnPoolRelease() override {
    ++Releases;
    EXPECT_FALSE(IsCheckedOut());
    if (IsBroken) throw OperationInvalid("the bolt broke again");
  }
};
REGISTER_TYPE(Bolt);

class PoolsTest : public GameTest {
 protected:
  PoolsTest() {
    assets.AddJson("pools.json", R"({
      "Bolt": {"components": [{"type": "Bolt"}]}, "Stone": {"components": []},
      "Broken": {"components": [{"type": "Bolt", "Colour": "red"}]},
      "Spark": {"components": [{"type": "FxPooledEntity", "deactivateAfterTime": 0.5}]},
      "Room1": {"children": [{"name": "goblin"}]}, "Room2": {}})");
    world.LoadScene("Room1");
    world.Frame(0);
  }
  EntityPoolHandler<Bolt> Pool(int minimum, int maximum,
                               PooledEntityClearCondition condition = PooledEntityClearCondition::None,
                               const std::string& key = "Bolt") {
    return pools.RegisterPoolHandle<Bolt>({{condition, minimum, maximum}, Reference(key)});
  }
  static AssetRef<SceneObject> Reference(const std::string& key) { return AssetRef<SceneObject>(key); }
  size_t Made() const { return pools.Owner().FindAll<Bolt>().size(); }

  SceneLoadManager& scenes = Add<SceneLoadManager>();
  PooledEntitiesManager& pools = Add<PooledEntitiesManager>();
};

TEST_F(PoolsTest, AFullPoolTakesBackItsOldestUnlessItIsProtected) {
  auto handle = Pool(1, 3);
  auto &first = handle.Checkout(), &second = handle.Checkout({}, true), &third = handle.Checkout();
  EXPECT_EQ(&handle.Checkout([](Bolt& bolt) { bolt.Damage = 5; }, true), &first);
  EXPECT_EQ(first.Releases, 1);
  EXPECT_EQ(first.Damage, 5);
  EXPECT_EQ(&handle.Checkout({}, true), &third);
  EXPECT_EQ(handle.TryCheckout(), nullptr);
  EXPECT_THROW(handle.Checkout(), OperationInvalid);
  EXPECT_TRUE(second.ReleaseToPool());
  EXPECT_FALSE(second.ReleaseToPool());
  EXPECT_FALSE(second.Owner().IsActive());
  EXPECT_EQ(handle.TryCheckout(), &second);
  EXPECT_EQ(Made(), 3u);
}

TEST_F(PoolsTest, KeepTheirMinimumReadyWithinTheMaximum) {
  struct Case {
    int minimum, maximum;
    size_t made;
  };
  for (auto [minimum, maximum, made] : {Case{3, -1, 3}, {3, 2, 2}, {1, 0, 0}}) {
    auto handle = Pool(minimum, maximum, PooledEntityClearCondition::OnBiomeLoaded);
    RunFor(0.3);
    EXPECT_EQ(Made(), made) << minimum << " to " << maximum;
    if (maximum == 0) EXPECT_EQ(handle.TryCheckout(), nullptr);
    pools.ClearAllEntities();
    RunFor(0.1);
    EXPECT_EQ(Made(), 0u);
  }
}

TEST_F(PoolsTest, ABrokenTemplateIsReportedOnce) {
  auto handle = Pool(2, -1, PooledEntityClearCondition::None, "Broken");
  RunFor(0.5);
  EXPECT_EQ(Logged("Could not instantiate pooled entity 'Broken'"), 1);
  EXPECT_THROW(handle.Checkout(), OperationInvalid);
  EXPECT_THROW(pools.CheckoutProjectile(AssetRef<SceneObject>()), ArgumentInvalid);
}

TEST_F(PoolsTest, ACheckoutThatFailsGivesItsObjectBack) {
  auto handle = Pool(1, 1);
  auto& bolt = handle.Checkout();
  bolt.ReleaseToPool();
  EXPECT_THROW(handle.Checkout([](Bolt& bolt) { bolt.ReleaseToPool(); }), OperationInvalid);
  EXPECT_THROW(handle.Checkout([](Bolt&) { throw ArgumentInvalid("no caster"); }), ArgumentInvalid);
  bolt.IsBroken = true;
  EXPECT_THROW(handle.Checkout(), OperationInvalid);
  EXPECT_FALSE(bolt.IsCheckedOut());
  EXPECT_FALSE(bolt.Owner().IsActive());

  bolt.IsBroken = false;
  bolt.EndsAtOnce = true;
  int before = bolt.Checkouts;
  handle.Checkout();
  EXPECT_EQ(bolt.Checkouts, before);  // its work was over before it began
  EXPECT_FALSE(bolt.Owner().IsActive());

  auto few = Pool(0, 2, PooledEntityClearCondition::None, "Stone");
  EXPECT_THROW(few.Checkout(3), ArgumentOutOfRange);
  EXPECT_THROW(few.Checkout(2), OperationInvalid);  // a stone is no bolt
}

TEST_F(PoolsTest, NothingFliesOnIntoTheNextRoom) {
  auto handle = Pool(1, -1);
  auto& goblin = *world.Objects().back();
  auto& hero = world.Add("hero");
  hero.SurviveSceneChanges();
  auto& flying = handle.Checkout();
  auto& aura = handle.Checkout(hero, {3, 4});
  Ref<Bolt> bleeding = &handle.Checkout(goblin, {0, 0});
  EXPECT_EQ(aura.Owner().LocalPosition(), (Vec2{3, 4}));

  scenes.LoadSceneAsync("Room2", false);
  RunFor(0.1);
  EXPECT_FALSE(flying.IsCheckedOut());
  EXPECT_EQ(flying.Releases, 1);
  EXPECT_TRUE(aura.IsCheckedOut());
  EXPECT_FALSE(bleeding);  // went with the goblin
  EXPECT_EQ(&handle.Checkout(), &flying);
  EXPECT_EQ(Made(), 1u);
}

TEST_F(PoolsTest, AnEmptiedPoolFillsItselfAgain) {
  auto handle = Pool(1, -1);
  Ref<Bolt> flying = &handle.Checkout();
  pools.ClearEntities(Reference("Stone"));  // has no pool
  RunFor(0.1);
  EXPECT_TRUE(flying);
  pools.ClearEntities(Reference("Bolt"));
  RunFor(0.1);
  EXPECT_FALSE(flying);
  EXPECT_TRUE(handle.Checkout().IsCheckedOut());
}

TEST_F(PoolsTest, ARetiredHandleNeverWorksAgain) {
  auto texts = Pool(1, -1, PooledEntityClearCondition::None, "Stone");
  auto enemies = Pool(1, -1, PooledEntityClearCondition::OnBiomeLoaded);
  Ref<Bolt> out = &enemies.Checkout();
  scenes.LoadSceneAsync("Room2", false);
  RunFor(0.1);
  EXPECT_TRUE(enemies.IsRegistered());
  pools.OnBiomeLoaded();
  EXPECT_EQ(out->Releases, 1);  // when the room ended
  RunFor(0.1);
  EXPECT_FALSE(out);
  EXPECT_TRUE(texts.IsRegistered());
  EXPECT_FALSE(enemies.IsRegistered());
  EXPECT_THROW(enemies.Checkout(), OperationInvalid);
  auto anew = Pool(1, -1, PooledEntityClearCondition::OnSceneLoaded);
  EXPECT_TRUE(anew.Checkout().IsCheckedOut());
  EXPECT_FALSE(enemies.IsRegistered());
  scenes.LoadSceneAsync("Room1", false);
  RunFor(0.1);
  EXPECT_FALSE(anew.IsRegistered());
}

TEST_F(PoolsTest, MisuseIsReportedOnceAndHarmless) {
  auto handle = Pool(1, 2);
  Ref<Bolt> bolt = &handle.Checkout(),
            wild = &world.Instantiate(*assets.Load<SceneObject>("Bolt")).Add<Bolt>();
  for (int i = 0; i < 3; ++i) {
    handle.Release(bolt);
    handle.Release(nullptr);
  }
  handle.RegisterEntity(bolt);
  EXPECT_EQ(Logged("was released more than once"), 1);
  EXPECT_EQ(Logged("Cannot release a missing pooled entity."), 1);
  EXPECT_EQ(Logged("is already registered"), 1);

  handle.Release(wild);
  EXPECT_EQ(Logged("is not tracked"), 1);
  RunFor(0.1);
  EXPECT_FALSE(wild);

  Destroy(bolt->Owner());
  EXPECT_NE(&handle.Checkout(), bolt.Get());  // it lasts to the end of the frame, but not for the pool
}

TEST_F(PoolsTest, AnEffectReturnsAfterItsTimeOrWhenItIsSwitchedOff) {
  auto handle = pools.RegisterPoolHandle<FxPooledEntity>({{}, Reference("Spark")});
  auto &spark = handle.Checkout(), &other = handle.Checkout();
  other.Owner().SetActive(false);
  EXPECT_TRUE(other.IsCheckedOut());
  RunFor(0.4);
  EXPECT_FALSE(other.IsCheckedOut());
  EXPECT_TRUE(spark.IsCheckedOut());
  RunFor(0.2);
  EXPECT_FALSE(spark.IsCheckedOut());
  EXPECT_EQ(handle.TryCheckout(), &spark);
}

}  // namespace
