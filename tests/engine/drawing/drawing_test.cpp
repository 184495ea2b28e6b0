// What the player sees, read back from the picture.
#include "engine/drawing/drawing.h"

#include <gtest/gtest.h>

#include "engine/assets.h"
#include "engine/drawing/camera.h"
#include "engine/drawing/flip_book.h"
#include "engine/drawing/line_renderer.h"
#include "engine/drawing/particle_system.h"
#include "engine/drawing/room_light.h"
#include "engine/drawing/shadow_caster.h"
#include "engine/drawing/sprite_renderer.h"
#include "engine/physics/collider.h"
#include "engine/random.h"

using namespace engine;

namespace {

constexpr Pixel Red = 0xFF0000, Green = 0x00FF00, Blue = 0x0000FF, Black = 0;

std::unique_ptr<Sprite> Square(Pixel color, int size = 4) {
  Picture picture(size, size);
  std::fill(picture.Pixels.begin(), picture.Pixels.end(), 0xFF000000 | color);
  return std::make_unique<Sprite>(std::move(picture), Vec2{size / 2.f, size / 2.f});
}

class DrawingTest : public testing::Test {
 protected:
  DrawingTest() {
    assets.AddJson("layers.json",
                   R"({"SortingLayers": {"type": "SortingLayerTable", "Names": ["Floor", "Default"]}})");
    camera = &world.Add("camera").Add<Camera>();
    camera->Background = {0, 0, 0, 1};
  }

  SpriteRenderer& Show(const Sprite& sprite, Vec2 position = {}) {
    auto& renderer = world.Add("shown").Add<SpriteRenderer>();
    renderer.Sprite = const_cast<Sprite*>(&sprite);
    renderer.Owner().SetPosition(position);
    return renderer;
  }
  // So many pixels of the art to the right of the world's middle, and above it.
  Pixel At(int right, int up) {
    drawing.Draw();
    const Picture& image = drawing.Image();
    return image.At(image.Width / 2 + right, image.Height / 2 - 1 - up) & 0xFFFFFF;
  }

  Assets assets;
  World world;
  Drawing drawing;
  Camera* camera;
  std::unique_ptr<Sprite> red = Square(Red), green = Square(Green), blue = Square(Blue);
};

TEST_F(DrawingTest, SortsByLayerThenOrderThenHeightOnTheScreen) {
  auto& first = Show(*red);
  auto& second = Show(*green, {0, 0.01f});
  EXPECT_EQ(At(0, 0), Red);  // the lower one is nearer
  second.SortingOrder = 1;
  EXPECT_EQ(At(0, 0), Green);
  second.SortingLayer = SortingLayer("Floor");
  EXPECT_EQ(At(0, 0), Red);
  first.SortingOrder = -5;
  EXPECT_EQ(At(0, 0), Red);
  first.SetEnabled(false);
  EXPECT_EQ(At(0, 0), Green);
  first.SetEnabled(true);
  first.Color.a = 0.5f;
  EXPECT_NEAR(static_cast<int>(At(0, 0) >> 16), 127, 2);
  EXPECT_THROW(SortingLayer("Ceiling"), ContentError);
}

TEST_F(DrawingTest, TurnsFlipsAndStretchesAroundThePivot) {
  Picture picture(4, 2);  // red above blue, stands on its lower left corner
  for (int x = 0; x < 4; ++x) picture.Row(0)[x] = 0xFF000000 | Red, picture.Row(1)[x] = 0xFF000000 | Blue;
  Sprite flag(std::move(picture), {0, 2});
  auto& renderer = Show(flag);
  auto look = [&] { return std::array{At(3, 1), At(3, 0), At(-1, 0), At(-2, 3), At(0, -1)}; };
  EXPECT_EQ(look(), (std::array{Red, Blue, Black, Black, Black}));
  renderer.FlipX = true;
  EXPECT_EQ(look(), (std::array{Black, Black, Blue, Black, Black}));
  renderer.FlipX = false;
  renderer.FlipY = true;
  EXPECT_EQ(look(), (std::array{Black, Black, Black, Black, Blue}));
  renderer.FlipY = false;
  renderer.Owner().SetRotation(90);  // now it stands on its left edge
  EXPECT_EQ(look(), (std::array{Black, Black, Blue, Red, Black}));
  renderer.Owner().SetRotation(0);
  renderer.Owner().SetLocalScale({1, 2});
  EXPECT_EQ(look(), (std::array{Blue, Blue, Black, Black, Black}));
}

TEST_F(DrawingTest, MaterialsColourOneRendererOrAllThatShareThem) {
  Picture picture(2, 1);
  picture.Pixels = {0xFF000000 | Red, 0xFF000000 | Red};
  Sprite crystal(std::move(picture), {0, 0},
                 {{"Primary_Light"}, {1, 0}});  // its left half takes the school's colour
  Material school;
  school.Set("Primary_Light", Color{0, 1, 0, 1});
  auto &one = Show(crystal), &other = Show(crystal, {1, 0});
  one.SetMaterial(&school);
  other.SetMaterial(&school);
  auto look = [&] { return std::array{At(0, -1), At(1, -1), At(16, -1)}; };
  EXPECT_EQ(look(), (std::array{Green, Red, Green}));

  one.OwnMaterial().Set("Primary_Light", Color{0, 0, 1, 1});
  EXPECT_EQ(look(), (std::array{Blue, Red, Green}));
  school.Set("Primary_Light", Color{1, 1, 1, 1});
  EXPECT_EQ(look(), (std::array{Blue, Red, Pixel(0xFFFFFF)}));

  one.OwnMaterial().Set("_HitEffectBlend", 1.f);
  EXPECT_EQ(look(), (std::array{Pixel(0xFFFFFF), Pixel(0xFFFFFF), Pixel(0xFFFFFF)}));
  EXPECT_EQ(At(-1, -1), Black);
  one.OwnMaterial().Set("_OutlineAlpha", 1.f);
  EXPECT_EQ(At(-1, -1), Pixel(0xFFFFFF));
  one.SetMaterial(&school);
  EXPECT_EQ(At(-1, -1), Black);
}

TEST_F(DrawingTest, OnlyWhatIsLitNeedsTheRoomsLight) {
  auto &lit = Show(*red), &unlit = Show(*green, {5, 0});
  unlit.OwnMaterial().IsLit = false;
  EXPECT_EQ(At(0, 0), Red);  // without any light nothing is dark
  auto& everywhere = world.Add("light").Add<RoomLight>();
  everywhere.Intensity = 0.5f;
  EXPECT_NEAR(static_cast<int>(At(0, 0) >> 16), 127, 2);
  EXPECT_EQ(At(80, 0), Green);
  auto& lamp = world.Add("lamp").Add<RoomLight>();
  lamp.Radius = 3;
  lamp.Intensity = 0.4f;
  EXPECT_NEAR(static_cast<int>(At(0, 0) >> 16), 229, 4);
  lamp.Owner().SetPosition({4, 0});
  EXPECT_NEAR(static_cast<int>(At(0, 0) >> 16), 127, 2);
  lit.Owner().SetActive(false);
  EXPECT_EQ(At(0, 0), Black);
}

TEST_F(DrawingTest, LampsShineThroughGapsButNotThroughWalls) {
  auto ground = Square(Red, 300);
  Show(*ground);
  auto& lamp = world.Add("lamp").Add<RoomLight>();
  lamp.Radius = 7;
  auto light = [&](int right, int up) { return static_cast<int>(At(right, up) >> 16); };
  int before = light(48, 0);
  auto addCaster = [&](std::vector<Vec2> points) {
    auto& caster = world.Add("caster");
    caster.SetActive(false);
    caster.Add<PolygonCollider>().Points = std::move(points);
    caster.Get<PolygonCollider>().SetEnabled(false);
    caster.Add<ShadowCaster>();
    caster.SetActive(true);
  };
  EXPECT_GT(before, 50);
  addCaster({{1, -3}, {2, -3}, {2, 3}, {1, 3}});
  EXPECT_EQ(light(48, 0), 0);
  EXPECT_EQ(light(28, 0), 0) << "it is dark itself";
  EXPECT_GT(light(12, 0), before) << "before it";
  EXPECT_GT(light(-48, 0), 50);
  addCaster({{1, 0.5f}, {2, 0.5f}, {2, -0.5f}, {1, -0.5f}});  // the other way round
  EXPECT_NEAR(light(48, 0), before, 5);
  EXPECT_EQ(light(48, 40), 0);
}

TEST_F(DrawingTest, WhatGlowsShinesOnItsSurroundings) {
  auto& star = Show(*red);
  star.OwnMaterial().Glows = true;
  EXPECT_GT(At(6, 0), 0x010000u);
  camera->IsHdr = false;
  EXPECT_EQ(At(6, 0), Black);
  camera->IsHdr = true;
  At(6, 0);
  star.OwnMaterial().Glows = false;
  world.Add("light").Add<RoomLight>();
  EXPECT_EQ(At(6, 0), Black);
}

TEST_F(DrawingTest, LinesReachFromPointToPoint) {
  auto& line = world.Add("line").Add<LineRenderer>();
  line.Points = {{-2, 0}, {2, 0}, {2, 2}};
  line.Color = line.EndColor = {1, 0, 0, 1};
  EXPECT_EQ(At(-31, 0), Red);
  EXPECT_EQ(At(0, 0), Red);
  EXPECT_EQ(At(32, 30), Red);
  EXPECT_EQ(At(0, 2), Black);
  line.WidthMultiplier = 4;
  EXPECT_EQ(At(0, 2), Red);
  line.WidthMultiplier = 0;
  EXPECT_EQ(At(0, 0), Black);
}

TEST_F(DrawingTest, ParticlesLiveOnWhenTheirSourceStops) {
  auto dice = Random::CurrentState();
  auto& parent = world.Add("effect").Add<ParticleSystem>();
  auto& child = parent.Owner().AddChild().Add<ParticleSystem>();
  parent.Lifetime = child.Lifetime = {0.5f, 0.5f};
  for (int i = 0; i < 10; ++i) world.Frame(0.05);
  parent.Stop();
  EXPECT_FALSE(child.IsPlaying());
  EXPECT_TRUE(child.IsAlive());
  GameClock.scale = 0;
  for (int i = 0; i < 20; ++i) world.Frame(0.05);
  EXPECT_TRUE(child.IsAlive());  // time stood still
  GameClock.scale = 1;
  for (int i = 0; i < 11; ++i) world.Frame(0.05);
  EXPECT_FALSE(parent.IsAlive());
  EXPECT_FALSE(child.IsAlive());

  parent.IsLooping = false;
  parent.Burst = 3;
  parent.Play();
  EXPECT_TRUE(parent.IsAlive());
  for (int i = 0; i < 32; ++i) world.Frame(0.05);
  EXPECT_FALSE(parent.IsAlive());
  EXPECT_EQ(Random::CurrentState(), dice);
}

TEST_F(DrawingTest, AFlipBookStaysAtItsLastSprite) {
  auto& renderer = Show(*red);
  auto& book = renderer.Owner().Add<FlipBook>();
  book.Animations["burst"] = {.Sprites = {red.get(), green.get(), blue.get()}, .SpritesPerSecond = 10};
  book.Play("burst", false);
  std::vector<Pixel> seen;
  for (int i = 0; i < 5; ++i) {
    world.Frame(i == 0 ? 0.05 : 0.1);
    seen.push_back(At(0, 0));
  }
  EXPECT_EQ(seen, (std::vector{Red, Green, Blue, Blue, Blue}));
  EXPECT_FALSE(book.IsPlaying());
  book.Play("burst", true);
  for (int i = 0; i < 3; ++i) world.Frame(i == 0 ? 0.15 : 0.1);
  EXPECT_TRUE(book.IsPlaying());
}

}  // namespace
