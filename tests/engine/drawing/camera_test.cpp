#include "engine/drawing/camera.h"

#include <gtest/gtest.h>

#include "engine/assets.h"
#include "engine/drawing/canvas.h"
#include "engine/drawing/drawing.h"
#include "engine/drawing/screen.h"

using namespace engine;

namespace {

class CameraTest : public testing::Test {
 protected:
  CameraTest() : camera(world.Add("camera").Add<Camera>()) { camera.ReferenceHeight = 180; }

  Vec2 After(int frames) {
    for (int i = 0; i < frames; ++i) world.Frame(0.02);
    return camera.Owner().Position();
  }
  SceneObject& Target(Vec2 position, float weight, float radius = 0) {
    auto& object = world.Add("target");
    object.SetPosition(position);
    camera.AddTarget(object, weight, radius);
    return object;
  }

  World world;
  Screen screen{{.HasWindow = false, .Width = 1280, .Height = 720}};
  Drawing drawing;
  Camera& camera;
};

TEST_F(CameraTest, FollowsTheWeightedMiddleOfItsTargets) {
  auto &hero = Target({10, 0}, 1), &boss = Target({20, 8}, 1);
  EXPECT_EQ(After(1), (Vec2{15, 4}));  // at once, the first time
  camera.AddTarget(boss, 0);
  Vec2 next = After(1);
  EXPECT_LT(next.x, 15);
  EXPECT_GT(next.x, 13);
  EXPECT_NEAR(After(50).x, 10, 0.01f);

  hero.SetPosition({30, 0});
  camera.Snap();
  EXPECT_EQ(After(1), (Vec2{30, 0}));
  camera.RemoveTarget(hero);  // what is left weighs nothing
  EXPECT_EQ(After(1), (Vec2{30, 0}));
  camera.AddTarget(boss, 1);
  world.Destroy(boss);
  world.Frame(0.02);
  Vec2 last = camera.Owner().Position();
  EXPECT_EQ(After(5), last);
  EXPECT_EQ(camera.FindTarget(hero), nullptr);
}

TEST_F(CameraTest, NeverLosesTheHeroToAFarBoss) {
  auto &hero = Target({0, 0}, 1, 5), &boss = Target({}, 1, 1);
  for (int width : {1280, 960})
    for (Vec2 way : {Vec2{18, 0}, {0, 18}, {-18, -9}, {6, 3}}) {
      Screen screen({.HasWindow = false, .Width = width, .Height = 720});
      boss.SetPosition(way);
      camera.Snap();
      After(1);
      Rect view = camera.View();
      EXPECT_TRUE(view.Contains(Vec2{-2, -2}) && view.Contains(Vec2{2, 2})) << width << " " << way.x;
      EXPECT_EQ(view.Contains(boss.Position()), way.x == 6) << "who can be seen beside the hero, is";
    }
  camera.AddTarget(hero, 0.5f, 5);  // something else is to be looked at
  camera.Snap();
  After(1);
  EXPECT_TRUE(camera.View().Contains(boss.Position()));
}

TEST_F(CameraTest, DoesNotTrembleAroundWhoeverWalks) {
  auto& hero = Target({0, 0}, 1);
  std::vector<float> seen;
  for (int i = 0; i < 200; ++i) {
    hero.SetPosition(hero.Position() + Vec2{0.0637f, 0});
    world.Frame(i % 2 ? 0.019 : 0.021);
    Vec2 drawnAt = ToPixels(hero.Place()).origin / 16;
    if (i > 100) seen.push_back(camera.WorldToScreen(drawnAt).x);
  }
  auto [least, most] = std::minmax_element(seen.begin(), seen.end());
  EXPECT_NEAR(*least, *most, 0.1f);
}

TEST_F(CameraTest, ShowsNothingBeyondTheRoomUnlessTheRoomIsSmaller) {
  Target({0, 0}, 1);
  camera.Confine(Rect{{0, 0}, {40, 5}});
  EXPECT_EQ(After(1), (Vec2{10, 2.5f}));  // it sees 20 to 11.25 units
  EXPECT_EQ(camera.View().min.x, 0);
}

TEST_F(CameraTest, CountsInWholePixels) {
  struct Case {
    int height, pixelsPerUnit, referenceHeight;
    float halfOfWhatIsSeen;
  };
  for (auto [height, pixelsPerUnit, referenceHeight, half] : {Case{1080, 16, 154, 1080 / 7.f / 32},
                                                              {720, 16, 180, 5.625f},
                                                              {720, 32, 180, 2.8125f},
                                                              {100, 16, 180, 3.125f}}) {
    Screen screen({.HasWindow = false, .Width = 900, .Height = height});
    camera.PixelsPerUnit = pixelsPerUnit;
    camera.ReferenceHeight = referenceHeight;
    EXPECT_FLOAT_EQ(camera.OrthographicSize(), half);
    Vec2 pixel{123, 45}, back = camera.WorldToScreen(camera.ScreenToWorld(pixel));
    EXPECT_NEAR(back.x, pixel.x, 0.01f);
    EXPECT_NEAR(back.y, pixel.y, 0.01f);
    EXPECT_LT(camera.ScreenToWorld({0, 0}).y, camera.ScreenToWorld({0, 50}).y);
  }
}

TEST_F(CameraTest, ShakesWithoutLosingItsPlace) {
  Vec2 before = camera.WorldToScreen({0, 0});
  camera.ShakeAmplitude = 0.5f;
  float farthest = 0;
  for (int i = 0; i < 30; ++i) {
    EXPECT_EQ(After(1), Vec2{});
    farthest = std::max(farthest, Distance(camera.WorldToScreen({0, 0}), before));
  }
  EXPECT_GT(farthest, 8);
  camera.ShakeAmplitude = 0;
  world.Frame(0.02);
  EXPECT_EQ(camera.WorldToScreen({0, 0}), before);
}

}  // namespace
