// Creatures find their way around holes and walls, and around each other.
#include "engine/navigation/navigation.h"

#include <gmock/gmock.h>

#include <nlohmann/json.hpp>

#include "engine/template.h"
#include "engine/world.h"

using namespace engine;

namespace {

constexpr const char* Legend = "#  wall\n.  floor\n~  hole\ns  floor spawn\nD  wall door exit\n\n";

TEST(RoomMapTest, ReadsTilesAndMarkersFromText) {
  auto room = RoomMap::Parse(std::string(Legend) + "#D#D\n#s~\n");
  EXPECT_EQ(room->Width(), 4);
  EXPECT_EQ(room->At(0, 0), TileKind::Wall);
  EXPECT_EQ(room->At(2, 0), TileKind::Hole);
  EXPECT_EQ(room->At(3, 0), TileKind::Nothing);
  EXPECT_EQ(room->At(0, 2), TileKind::Nothing);
  EXPECT_EQ(room->MarkersNamed("exit"), (std::vector<Vec2>{{1.5f, 1.5f}, {3.5f, 1.5f}}));
  EXPECT_EQ(room->MarkersNamed("spawn"), (std::vector<Vec2>{{1.5f, 0.5f}}));

  Assets assets;
  struct Case {
    std::string text, mistake;
  } cases[] = {{Legend + std::string("#x#\n"), "'x' in line 1 of the map is not in the legend"},
               {"#  wand\n\n#\n", "'wand' is none of"},
               {"#  wall\n#  floor\n\n#\n", "'#' twice"},
               {"#  wall\n", "there is no map"}};
  for (const auto& [text, mistake] : cases) try {
      RoomMap::Parse(text);
      ADD_FAILURE() << mistake;
    } catch (const ContentError& error) {
      EXPECT_THAT(error.what(), testing::HasSubstr(mistake));
    }
}

TEST(RoomMapTest, OutlinesGoAroundWhatIsFilled) {
  auto room = RoomMap::Parse(std::string(Legend) + "###.\n#.#.\n###.\n...#\n");
  auto outlines = room->Outlines({TileKind::Wall});
  using Line = std::vector<Vec2>;
  EXPECT_THAT(outlines, testing::UnorderedElementsAre(Line{{4, 0}, {4, 1}, {3, 1}, {3, 0}},
                                                      Line{{3, 1}, {3, 4}, {0, 4}, {0, 1}},
                                                      Line{{2, 3}, {2, 2}, {1, 2}, {1, 3}}));
  float area = 0;
  for (const Rect& part : room->Areas({TileKind::Wall})) area += part.Size().x * part.Size().y;
  EXPECT_EQ(area, 9);
}

class NavigationTest : public testing::Test {
 protected:
  SceneObject& Open(const std::string& map) {
    auto key = "Room" + std::to_string(_rooms++);
    assets.Add(key, key, [map] { return RoomMap::Parse(Legend + map); });
    auto& room = world.Add(key);
    room.SetActive(false);
    room.Add<NavSurface>().Map = assets.Load<RoomMap>(key);
    room.SetActive(true);
    return room;
  }
  NavAgent& Place(Vec2 position) {
    auto& object = world.Add("creature");
    object.SetPosition(position);
    return object.Add<NavAgent>();
  }
  void Pass(double seconds) {
    for (int i = 0; i < seconds * 50; ++i) world.Frame(0.02);
  }

  Assets assets;
  World world;
  Navigation navigation;

 private:
  int _rooms = 0;
};

const char* Hall = R"(##########
#........#
#..~~~~..#
#..~~~~..#
#..~~~~#.#
#......#s#
##########
)";

TEST_F(NavigationTest, GoesTheShortestWayAroundHolesAndFlyersOverThem) {
  Open(Hall);
  auto &walker = Place({1.5f, 2.5f}), &flyer = Place({1.5f, 2.5f});
  walker.Radius = flyer.Radius = 0;
  flyer.Kind = NavKind::Flyers;
  for (auto* agent : {&walker, &flyer}) agent->SetDestination({8.5f, 1.5f});
  float way = 0, flight = 0;
  for (int i = 0; i < 400; ++i) {
    Vec2 before = walker.Owner().Position(), above = flyer.Owner().Position();
    world.Frame(0.02);
    Vec2 now = walker.Owner().Position();
    way += Distance(before, now);
    flight += Distance(above, flyer.Owner().Position());
    bool isOverHole = now.x > 2.71f && now.x < 7.29f && now.y > 1.71f && now.y < 5.29f;
    ASSERT_FALSE(isOverHole) << now.x << " " << now.y;
  }
  EXPECT_NEAR(Distance(walker.Owner().Position(), {8.5f, 1.5f}), 0, 0.01f);
  EXPECT_NEAR(way, 11.7f, 0.1f);    // past two corners of the hole and one of the wall
  EXPECT_NEAR(flight, 8.7f, 0.1f);  // past the wall's two
  EXPECT_EQ(walker.Velocity(), Vec2{});
}

TEST_F(NavigationTest, GoesAsNearAsItCanWhenThereIsNoWay) {
  Open("#####\n#.~.#\n#####\n");
  auto& agent = Place({1.5f, 1.5f});
  agent.SetDestination({1.6f, 1.4f});
  EXPECT_TRUE(agent.HasCompletePath());
  agent.SetDestination({3.5f, 1.5f});
  EXPECT_FALSE(agent.HasCompletePath());
  Pass(1);
  EXPECT_NEAR(agent.Owner().Position().x, 1.7f, 0.01f);
  agent.Kind = NavKind::Flyers;
  EXPECT_TRUE(agent.HasCompletePath());
  Pass(1);
  EXPECT_NEAR(agent.Owner().Position().x, 3.5f, 0.01f);
}

TEST_F(NavigationTest, AWrittenVelocityTakesThePlaceOfThePathForOneStep) {
  Open(Hall);
  auto& agent = Place({1.5f, 5.5f});
  agent.SetDestination({8.5f, 5.5f});
  for (int i = 0; i < 10; ++i) {
    agent.SetVelocity({0, 10});
    world.Frame(0.02);
  }
  EXPECT_NEAR(Distance(agent.Owner().Position(), {1.5f, 5.7f}), 0, 0.01f);  // against the wall
  agent.SetVelocity({10, 10});                                              // along it
  world.Frame(0.02);
  EXPECT_NEAR(Distance(agent.Owner().Position(), {1.7f, 5.7f}), 0, 0.01f);
  EXPECT_NEAR(agent.Velocity().x, 10, 0.1f);
  agent.SetVelocity({});
  world.Frame(0.02);
  EXPECT_EQ(agent.Velocity(), Vec2{});
  agent.SetVelocity({INFINITY, 0});
  Pass(3);
  EXPECT_NEAR(agent.Owner().Position().x, 8.5f, 0.01f);
}

TEST_F(NavigationTest, ACrowdGathersWithoutStandingInEachOther) {
  Open(Hall);
  std::vector<NavAgent*> crowd;
  for (int i = 0; i < 12; ++i) {
    crowd.push_back(
        &Place({1.5f + 0.05f * static_cast<float>(i % 4), 1.5f + 0.05f * static_cast<float>(i / 4)}));
    crowd.back()->SetDestination({6, 5.5f});
  }
  Pass(12);
  for (auto* a : crowd) {
    EXPECT_EQ(a->Velocity(), Vec2{});
    EXPECT_LT(Distance(a->Owner().Position(), {6, 5.5f}), 5);  // they queue above the hole
    for (auto* b : crowd)
      if (a != b) EXPECT_GT(Distance(a->Owner().Position(), b->Owner().Position()), 0.45f);
  }
}

TEST_F(NavigationTest, WhoMeetsInANarrowPassageGetsThrough) {
  Open(R"(############
#...####...#
#..........#
#...####...#
############
)");
  auto &there = Place({2, 2.5f}), &back = Place({10, 2.5f}), &behind = Place({10.8f, 2.5f});
  there.SetDestination({10, 1.5f});
  for (auto* agent : {&back, &behind}) agent->SetDestination({2, 2.5f});
  Pass(8);
  EXPECT_GT(there.Owner().Position().x, 9);
  EXPECT_LT(back.Owner().Position().x, 3);
  EXPECT_LT(behind.Owner().Position().x, 3.5f);
}

TEST_F(NavigationTest, WhoStandFaceToFaceInAPassageGetPastEachOther) {
  for (float speed : {0.8f, 3.f}) {  // slowed down or not
    Open("##########\n#........#\n##########\n");
    auto &there = Place({4.5f, 1.5f}), &back = Place({5.05f, 1.5f});
    there.Speed = back.Speed = speed;
    there.SetDestination({8.5f, 1.5f});
    back.SetDestination({1.5f, 1.5f});
    Pass(5.5);
    EXPECT_GT(there.Owner().Position().x, 8) << speed;
    EXPECT_LT(back.Owner().Position().x, 2) << speed;
  }
}

TEST_F(NavigationTest, AgentsGoOnInTheNextRoom) {
  auto& first = Open(Hall);
  auto& pet = Place({1.5f, 5.5f});
  EXPECT_TRUE(pet.IsOnSurface());
  pet.SetDestination({5, 5.5f});
  world.Destroy(first);
  Pass(0.5);
  EXPECT_FALSE(pet.IsOnSurface());
  EXPECT_NEAR(pet.Owner().Position().x, 1.5f, 0.1f);
  Open(Hall).SetPosition({0, 0});
  pet.StoppingDistance = 2;
  Pass(3);
  EXPECT_NEAR(pet.Owner().Position().x, 3, 0.05f);
  pet.Warp({8.5f, 1.9f});
  EXPECT_NEAR(pet.Owner().Position().y, 1.9f, 0.01f);
  EXPECT_FALSE(pet.HasPath());
  EXPECT_FALSE(navigation.Nearest({0.5f, 0.5f}, 0.1f));
  EXPECT_TRUE(navigation.Nearest({1.25f, 1.25f}, 0.1f));
}

}  // namespace
