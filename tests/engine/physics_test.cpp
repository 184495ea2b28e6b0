// Who touches whom, and who is told: also when colliders are switched, reused or destroyed on the way.
#include "engine/physics/physics.h"

#include <fmt/format.h>
#include <gmock/gmock.h>

#include <fstream>
#include <nlohmann/json.hpp>
#include <sstream>

#include "engine/template.h"
#include "engine/world.h"

using namespace engine;
using testing::ElementsAre;

namespace {

using Names = std::vector<std::string>;
// What the Feelers were told, in the order of delivery. Step hands the list over and empties it,
// while a bare world.Frame lets it grow.
Names Heard;
// Called from within an event, after the event was recorded, so that a test can change the world
// while others are still waiting to be told. Tests put lambdas here that hold references to their
// locals, so the fixture clears it before and after each test.
std::function<void(Component&, const std::string&)> OnHeard;

class Feeler : public Component {
 public:
  AUTHORED(Component)
  void OnTriggerEnter(Collider& other) override { Tell("meets", other); }
  void OnTriggerStay(Collider& other) override { Tell("feels", other); }
  void OnTriggerExit(Collider& other) override { Tell("leaves", other); }
  void OnCollisionEnter(Collider& other) override { Tell("bumps into", other); }

 private:
  // The first name is the one who is told, the second the collider it was told about: "bolt meets
  // orc" was heard by the bolt.
  void Tell(const std::string& what, Collider& other) {
    Heard.push_back(Name() + " " + what + " " + other.Name());
    if (OnHeard) OnHeard(*this, what);
  }
};
REGISTER_TYPE(Feeler);

class PhysicsTest : public testing::Test {
 protected:
  // The layers come from the game's own content, so that table decides who can meet whom in these
  // tests. The path is relative and needs the project's root as working directory.
  PhysicsTest() {
    Heard.clear();
    OnHeard = nullptr;
    std::stringstream layers;
    layers << std::ifstream("content/core/layers.json").rdbuf();
    assets.AddJson("layers.json", layers.str());
  }
  ~PhysicsTest() override { OnHeard = nullptr; }

  // Builds an object from JSON text, with a Feeler ahead of the given components. The text in
  // components must hold at least one JSON object, since a comma precedes it, and more must begin
  // with a comma of its own, since it follows the closed list.
  SceneObject& Make(const std::string& name, const std::string& layer, const std::string& components,
                    Vec2 position, const std::string& more = "") {
    auto json = R"({"name": ")" + name + R"(", "layer": ")" + layer +
                R"(", "components": [{"type": "Feeler"}, )" + components + "]" + more + "}";
    // The template is kept until the end of the test, not just for the call that copies it into
    // the world.
    _templates.push_back(SceneObject::LoadTemplate(Json::parse(json)));
    return world.Instantiate(*_templates.back(), position);
  }
  SceneObject& Trigger(const std::string& name, const std::string& layer, Vec2 position,
                       float radius = 0.5f) {
    return Make(name, layer,
                fmt::format(R"({{"type": "CircleCollider", "IsTrigger": true, "Radius": {}}})", radius),
                position);
  }
  // Runs one frame and returns what was heard since the last Step, leaving the list empty.
  Names Step(double seconds = 0.02) {
    world.Frame(seconds);
    return std::exchange(Heard, {});
  }

  Assets assets;
  World world;
  Physics physics;

 private:
  std::vector<std::unique_ptr<SceneObject>> _templates;
};

TEST_F(PhysicsTest, TriggersTellBothSidesWithoutAnyBody) {
  auto& bolt = Trigger("bolt", "ProjectileHitbox", {0, 0});
  Trigger("orc", "HurtBox", {3, 0});
  Trigger("bolt2", "ProjectileHitbox", {0, 0});  // bolts don't meet
  EXPECT_THAT(Step(), ElementsAre());
  bolt.SetPosition({2.5f, 0});
  EXPECT_THAT(Step(), ElementsAre("bolt meets orc", "orc meets bolt"));
  EXPECT_THAT(Step(), ElementsAre("bolt feels orc", "orc feels bolt"));
  bolt.SetPosition({0, 5});
  EXPECT_THAT(Step(), ElementsAre("bolt leaves orc", "orc leaves bolt"));
  bolt.SetLocalScale({20, 20});  // an area grows by its scale
  EXPECT_THAT(Step(), ElementsAre("bolt meets orc", "orc meets bolt"));
}

// No frame runs between off and on, and nothing moves, yet the old contact ends and a new one
// begins. The leaving is told before the meeting.
TEST_F(PhysicsTest, ATriggerThatWasOffAndOnMeetsAnew) {
  auto& bolt = Trigger("bolt", "ProjectileHitbox", {0, 0});
  Trigger("orc", "HurtBox", {0, 0});
  Step();
  auto& collider = *bolt.Find<Collider>();
  collider.SetEnabled(false);
  collider.SetEnabled(true);
  EXPECT_THAT(Step(), ElementsAre("bolt leaves orc", "orc leaves bolt", "orc meets bolt", "bolt meets orc"));
}

// Leaving is told even while the clock stands still, but a new meeting waits until time runs
// again.
TEST_F(PhysicsTest, WhoIsGoneIsLeftInTheSameFrameAlsoWhenTimeStandsStill) {
  auto& bolt = Trigger("bolt", "ProjectileHitbox", {0, 0});
  auto& orc = Trigger("orc", "HurtBox", {0, 0});
  auto& door = Trigger("door", "PlayerTrigger", {0, 0});
  auto& hero = Trigger("hero", "Player", {0, 0});
  Step();
  GameClock.scale = 0;
  orc.SetActive(false);
  door.Find<Collider>()->SetEnabled(false);
  EXPECT_THAT(Step(),
              ElementsAre("bolt leaves orc", "orc leaves bolt", "door leaves hero", "hero leaves door"));
  orc.SetActive(true);
  EXPECT_THAT(Step(), ElementsAre());
  GameClock.scale = 1;
  Step();
  // The destroyed bolt still hears that it left. The hero has nothing more to tell, because its
  // contact with the door ended when the door's collider was switched off.
  world.Destroy(bolt);
  world.Destroy(hero);
  EXPECT_THAT(Step(0), ElementsAre("bolt leaves orc", "orc leaves bolt"));
}

// The first to be hit takes the bolt out of the world, and a new bolt out of the pool.
TEST_F(PhysicsTest, AnEventIsDroppedWhenAnEarlierOneEndedTheUse) {
  auto& bolt = Trigger("bolt", "ProjectileHitbox", {0, 0});
  Trigger("orc", "HurtBox", {0, 0});
  Trigger("elf", "HurtBox", {0, 0});
  // Acts on the bolt's first meeting, while the orc and the elf have yet to be told. Switching the
  // bolt off and on ends its use, and (9, 9) is out of reach of both.
  OnHeard = [&](Component& component, const std::string& what) {
    if (component.Name() != "bolt" || what != "meets") return;
    bolt.SetActive(false);
    bolt.SetActive(true);
    bolt.SetPosition({9, 9});
  };
  // The bolt hears the end of the one meeting it was told about. The orc hears nothing, neither a
  // meeting nor a leaving, and the elf does not appear at all.
  EXPECT_THAT(Step(), ElementsAre("bolt meets orc", "bolt leaves orc"));
  EXPECT_THAT(Step(), ElementsAre());
}

// Colliders on children belong to the body above them. The bolt hears what its tip touches, while
// the orc is told of the tip, the collider itself. Tip and shell lie on the same spot but share a
// body, so they do not meet.
TEST_F(PhysicsTest, ABodyIsOneThing) {
  auto& bolt = Make("bolt", "ProjectileHitbox", R"({"type": "Body", "Type": "Kinematic"})", {0, 0}, R"(,
    "children": [{"name": "tip", "components": [{"type": "CircleCollider", "IsTrigger": true}]},
                 {"name": "shell", "layer": "HurtBox", "components": [{"type": "CircleCollider"}]}])");
  auto& orc = Trigger("orc", "HurtBox", {0, 0});
  EXPECT_THAT(Step(), ElementsAre("bolt meets orc", "orc meets tip"));
  // As a child of the bolt the orc's collider becomes part of the same body, so the contact ends
  // although nothing has moved.
  orc.SetParent(&bolt);  // swallowed
  EXPECT_THAT(Step(), ElementsAre("bolt leaves orc", "orc leaves tip"));
  orc.SetParent(nullptr);
  EXPECT_THAT(Step(), ElementsAre("bolt meets orc", "orc meets tip"));
  bolt.Find<Body>()->SetEnabled(false);
  std::array<Collider*, 5> found;
  // Switching off the body takes the colliders of its children out of queries at once, before the
  // next frame. Of the three at this place the orc's remains.
  EXPECT_EQ(physics.OverlapCircle({0, 0}, 1, LayerMask::All(), found), 1);
  EXPECT_THAT(Step(), ElementsAre("bolt leaves orc", "orc leaves tip"));
  bolt.Find<Body>()->SetEnabled(true);
  bolt.Find<Body>()->SetVelocity({50, 0});
  bolt.Find<Body>()->SetVelocity({NAN, 0});  // refused
  EXPECT_THAT(Step(), ElementsAre());
  // The step covers 50 * 0.02 = 1, so the earlier velocity outlived the refused one.
  EXPECT_FLOAT_EQ(bolt.ChildAt("tip")->Position().x, 1);
}

// The velocity survives while the body is off: the ghost moves to 1, stands there for a step, then
// goes on to 2 without being given a new velocity. This holds for solid colliders and for
// triggers.
TEST_F(PhysicsTest, ABodyOutOfTheSimulationStandsStill) {
  for (std::string part :
       {R"({"type": "CircleCollider"})", R"({"type": "CircleCollider", "IsTrigger": true})"}) {
    auto& ghost = Make("ghost", "Default", part + R"(, {"type": "Body", "Type": "Kinematic"})", {0, 0});
    auto& body = *ghost.Find<Body>();
    body.SetVelocity({50, 0});
    Step();
    body.SetEnabled(false);
    Step();
    EXPECT_FLOAT_EQ(ghost.Position().x, 1);
    body.SetEnabled(true);
    Step();
    EXPECT_FLOAT_EQ(ghost.Position().x, 2);
  }
}

// First the meaning of each sign, then an empty line, then the map. A tile is one unit wide: the
// room is 8 by 5, its inner walls lie at x = 1 and 7 and y = 1 and 4, and the hole spans x from 3
// to 5 and y from 2 to 3.
const char* Cellar = R"(#  wall
.  floor
~  hole

########
#......#
#..~~..#
#......#
########
)";

class TiledRoomTest : public PhysicsTest {
 protected:
  TiledRoomTest() {
    assets.Add("Cellar", "cellar", [] { return RoomMap::Parse(Cellar); });
    // One collider for each kind of tile, all reading the same map. The layers are called Floor,
    // Holes and Walls, so an s is added to the last two.
    for (std::string kind : {"Floor", "Hole", "Wall"})
      Make(kind, kind == "Floor" ? kind : kind + "s",
           R"({"type": "TileCollider", "Map": "Cellar", "Kinds": [")" + kind + R"("]})", {0, 0});
  }
};

TEST_F(TiledRoomTest, TilesAreFilledForQueriesAndSmoothForBodies) {
  std::array<Collider*, 5> found;
  auto isOn = [&](Vec2 place, const char* layer) {
    return physics.OverlapCapsule(place, {0.4f, 0.2f}, CapsuleDirection::Horizontal, LayerMask::Of({layer}),
                                  found) > 0;
  };
  // The capsule lies well inside the hole and crosses none of its outer edges, so it is found only
  // if tiles count as filled areas and not as outlines.
  EXPECT_TRUE(isOn({4, 2.5f}, "Holes"));
  EXPECT_FALSE(isOn({4, 2.5f}, "Floor"));
  EXPECT_TRUE(isOn({2.5f, 2.5f}, "Floor"));
  EXPECT_FALSE(isOn({2.5f, 2.5f}, "Holes"));
  EXPECT_TRUE(isOn({0.5f, 0.5f}, "Walls"));

  auto& hero = Make("hero", "GroundedTerrainMovementCollider",
                    R"({"type": "CapsuleCollider", "Size": [0.6, 0.4], "Direction": "Horizontal"},
                       {"type": "Body", "FreezeRotation": true})",
                    {1.5f, 1.5f});
  auto& body = *hero.Find<Body>();
  for (int i = 0; i < 200; ++i) {  // along the lower wall into the corner
    // Set anew in each frame, because the wall takes away the downward part. The sideways part
    // must stay at 5: losing speed would mean that the hero catches on a seam between two tiles.
    body.SetVelocity({5, -5});
    world.Frame(0.02);
    if (hero.Position().x < 6) EXPECT_NEAR(body.Velocity().x, 5, 0.01) << hero.Position().x;
  }
  // The capsule is 0.6 wide and 0.4 high, so it rests at 7 - 0.3 = 6.7 and 1 + 0.2 = 1.2.
  EXPECT_NEAR(hero.Position().x, 6.7f, 0.02f);
  EXPECT_NEAR(hero.Position().y, 1.2f, 0.02f);
  // Heard has grown over 200 frames, yet holds a single bump for each side: sliding from tile to
  // tile and into the corner is one contact with one collider.
  EXPECT_EQ(Heard, (Names{"Wall bumps into hero", "hero bumps into Wall"}));

  hero.SetPosition({4, 3.5f});  // over the hole: only from a dash
  body.SetVelocity({0, -40});
  Step(0.1);
  // At this speed the way would be up to 4 units, but the hole's upper edge at y = 3 stops the
  // grounded hero. On the floating layer the same push carries it across.
  EXPECT_GT(hero.Position().y, 3.1f);
  hero.SetLayer(LayerTable::Current().Named("FloatingTerrainMovementCollider"));
  body.SetVelocity({0, -40});
  Step(0.1);
  EXPECT_LT(hero.Position().y, 1.5f);
}

TEST_F(TiledRoomTest, CastsTellWhereTheShapeWasWhenItTouched) {
  std::vector<CastHit> hits;
  LayerMask walls = LayerMask::Of({"Walls"}), both = walls | LayerMask::Of({"Holes"});
  // The direction needs no unit length, and distances are in world units. The circle touches the
  // hole at x = 3 with its centre at 2.75, and the wall at x = 7 after 6.75 - 1.5 = 5.25. The
  // nearer hit comes first.
  EXPECT_TRUE(physics.CastCircle({1.5f, 2.5f}, 0.25f, {2, 0}, 20, both, &hits));
  ASSERT_EQ(hits.size(), 2u);
  EXPECT_EQ(hits[0].Collider->Name(), "Hole");
  EXPECT_NEAR(hits[0].Center.x, 2.75f, 1e-3f);
  EXPECT_NEAR(hits[0].Point.x, 3, 1e-3f);
  EXPECT_NEAR(hits[1].Distance, 5.25f, 1e-3f);
  EXPECT_TRUE(
      physics.CastCapsule({2, 3.5f}, {0.5f, 1}, CapsuleDirection::Vertical, {1, 1}, 20, walls, &hits));
  EXPECT_NEAR(Distance(hits[0].Center, {2, 3.5f}), 0, 1e-3f);  // it stands in the wall
  // At x = 3 the line is at y = 2.25, inside the hole, and it ends before any wall.
  EXPECT_TRUE(physics.CastLine({1.5f, 1.5f}, {5.5f, 3.5f}, both));
  EXPECT_FALSE(physics.CastLine({1.5f, 1.5f}, {5.5f, 3.5f}, walls));
  // A cast without length or direction hits nothing, even when it starts inside a wall.
  EXPECT_FALSE(physics.CastLine({0.5f, 0.5f}, {0.5f, 0.5f}, walls));
  EXPECT_FALSE(physics.CastCircle({1.5f, 2.5f}, 0.25f, {0, 0}, 20, both, &hits));
  // A cast that fails also clears the hits left from the one before.
  EXPECT_TRUE(hits.empty());
}

TEST_F(PhysicsTest, BodiesBounceDriftAndAreFlung) {
  Make("wall", "ProjectileWall", R"({"type": "BoxCollider", "Size": [1, 10]})", {3, 0});
  auto& ball =
      Make("ball", "ProjectileHitbox",
           R"({"type": "CircleCollider", "Radius": 0.25}, {"type": "Body", "Bounciness": 1})", {0, 0});
  auto& body = *ball.Find<Body>();
  // The force works for one step: 300 * 0.02 = 6 for a body of mass 1.
  body.AddForce({300, 0});
  Step();
  EXPECT_FLOAT_EQ(body.Velocity().x, 6);
  // Plain frames, so that the bump stays in Heard for the Step below. The ball touches at x = 3 -
  // 0.5 - 0.25 = 2.25, which it reaches after about 19 steps of 0.12.
  for (int i = 0; i < 40; ++i) world.Frame(0.02);
  EXPECT_EQ(Step(), (Names{"wall bumps into ball", "ball bumps into wall"}));
  EXPECT_NEAR(body.Velocity().x, -6, 0.01);
  body.FreezePosition = true;
  float x = ball.Position().x;
  Step();
  EXPECT_EQ(ball.Position().x, x);
}

TEST_F(PhysicsTest, OddShapesAndPlacesDoNoHarm) {
  assets.Add("Dot", "dot", [] { return RoomMap::Parse("#  wall\n\n#\n"); });
  auto& star =
      Make("star", "Default",
           R"({"type": "PolygonCollider", "Points": [[0, 0], [2, 0], [2, 2], [1, 0.5], [0, 2]]})", {0, 0});
  std::array<Collider*, 5> found;
  // The point lies in the notch between the star's two upper arms, so the hollow must not be
  // filled in. The next point lies inside the left arm.
  EXPECT_EQ(physics.OverlapCircle({1, 1.2f}, 0.1f, LayerMask::All(), found), 0);
  EXPECT_EQ(physics.OverlapCircle({0.2f, 1.2f}, 0.1f, LayerMask::All(), found), 1);
  auto& drop = Make("drop", "Default", R"({"type": "CapsuleCollider"}, {"type": "Body"})", {5, 5});
  auto& room =
      Make("room", "Default", R"({"type": "TileCollider", "Map": "Dot", "Kinds": ["Wall"]})", {9, 9});
  // No width, almost no width, mirrored, and tiny both ways. The steps check no value: they only
  // have to get through shapes that shrink to nothing or turn over.
  for (Vec2 scale : {Vec2{0, 1}, Vec2{1e-6f, 1}, Vec2{-1, 1}, Vec2{1e-3f, 1e-3f}}) {
    star.SetLocalScale(scale);
    room.SetLocalScale(scale);
    drop.SetLocalScale(scale);
    Step();
  }
  // A position that is not a number must not spoil the simulation: afterwards the drop can be
  // placed far out and is found there.
  drop.SetPosition({NAN, 0});
  Step();
  drop.SetPosition({10000, 10000});
  Step();
  EXPECT_EQ(physics.OverlapCircle({10000, 10000}, 1, LayerMask::All(), found), 1);
}

}  // namespace
