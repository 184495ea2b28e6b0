// Changes that take their time, and what ends them.
#include "engine/animation/tween.h"

#include <gtest/gtest.h>

#include "engine/clock.h"
#include "engine/world.h"

using namespace engine;

namespace {

class TweenTest : public testing::Test {
 protected:
  void Pass(double seconds) {
    for (double left = seconds; left > 1e-6; left -= 0.05) world.Frame(0.05);
  }
  struct Listener : Object {
    int heard = 0;
    void Hear() { ++heard; }
  } listener;
  World world;
  Tweens tweens;
  SceneObject& object = world.Add("coin");
};

TEST_F(TweenTest, AValueGoesItsWayWithinTheTime) {
  object.SetPosition({1, 0});
  Tween tween;
  Handler<> begin(&listener, [&] {
    tween = MoveTo(object, {3, 4}, 1, Ease::Linear).OnComplete({&listener, &Listener::Hear});
  });
  world.At(FramePhase::Input) += begin;
  world.Frame(0.05);
  world.At(FramePhase::Input) -= begin;
  EXPECT_EQ(object.Position(), (Vec2{1, 0}));  // what passed before it began doesn't count
  Pass(0.5);
  EXPECT_NEAR(Distance(object.Position(), {2, 2}), 0, 1e-4);
  EXPECT_TRUE(tween.IsActive());
  Pass(0.55);
  EXPECT_EQ(object.Position(), (Vec2{3, 4}));
  EXPECT_FALSE(tween.IsActive());
  Pass(1);
  EXPECT_EQ(listener.heard, 1);
}

TEST_F(TweenTest, EasesBeginAndEndWhereTheyShould) {
  struct Case {
    Ease ease;
    float early, late;  // after a quarter and three quarters
  } cases[] = {{Ease::Linear, 0.25f, 0.75f},          {Ease::QuadOut, 0.4375f, 0.9375f},
               {Ease::QuadInOut, 0.125f, 0.875f},     {Ease::SineInOut, 0.1464f, 0.8536f},
               {Ease::CircularOut, 0.6614f, 0.9682f}, {Ease::CircularInOut, 0.067f, 0.933f},
               {Ease::BackIn, -0.0641f, 0.1825f},     {Ease::BackOut, 0.8175f, 1.0641f}};
  for (auto [ease, early, late] : cases) {
    EXPECT_NEAR(Eased(ease, 0), 0, 1e-6);
    EXPECT_NEAR(Eased(ease, 0.25f), early, 1e-3) << int(ease);
    EXPECT_NEAR(Eased(ease, 0.75f), late, 1e-3) << int(ease);
    EXPECT_NEAR(Eased(ease, 1), 1, 1e-6);
  }
}

TEST_F(TweenTest, ASequenceGoesStepByStepFromWhereTheLastOneEnded) {
  int amount = 0;
  auto sequence = ScaleTo(object, 2, 0.2f)
                      .Join(TweenTo(
                          object, [&] { return amount; }, [&](int now) { amount = now; }, 10, 0.1f))
                      .AppendPause(0.2f)
                      .Append(ScaleTo(object, 1, 0.2f))
                      .OnComplete({&listener, &Listener::Hear});
  Pass(0.1);
  EXPECT_EQ(amount, 10);
  Pass(0.2);
  EXPECT_EQ(object.LocalScale(), (Vec2{2, 2}));
  Pass(0.2);
  EXPECT_GT(object.LocalScale().x, 1);
  EXPECT_LT(object.LocalScale().x, 2);
  EXPECT_EQ(listener.heard, 0);
  Pass(0.15);
  EXPECT_EQ(object.LocalScale(), (Vec2{1, 1}));
  EXPECT_EQ(listener.heard, 1);
  EXPECT_THROW(sequence.AppendPause(1), std::exception);
}

TEST_F(TweenTest, OnlyRealTimeGoesOnWhileTheGameStandsStill) {
  auto& other = world.Add("banner");
  MoveTo(object, {1, 0}, 0.1f);
  MoveTo(other, {1, 0}, 0.1f).OnRealTime();
  GameClock.scale = 0;
  Pass(0.3);
  EXPECT_EQ(object.Position(), Vec2());
  EXPECT_EQ(other.Position(), (Vec2{1, 0}));
}

TEST_F(TweenTest, ItDiesWithItsTargetAndOnlyThen) {
  auto& parent = world.Add("floor");
  auto& text = parent.AddChild("text");
  auto& icon = world.Add("icon");
  auto hear = Handler<>(&listener, &Listener::Hear);
  MoveTo(text, {1, 0}, 0.1f).OnComplete(hear);
  MoveTo(text, {1, 0}, 0.1f).Join(MoveTo(icon, {1, 0}, 0.1f)).OnComplete(hear);
  auto killed = ScaleTo(icon, 2, 0.1f).OnComplete(hear);
  ScaleTo(object, 2, 0.1f).OnComplete(hear);
  world.Frame(0.05);
  killed.Kill();
  KillTweens(object);
  world.Destroy(parent);  // still there until the end of this frame
  world.Frame(0.05);
  EXPECT_EQ(listener.heard, 1);
  EXPECT_EQ(icon.Position(), (Vec2{1, 0}));
  Pass(0.2);
  EXPECT_EQ(listener.heard, 1);
}

TEST_F(TweenTest, APathIsWalkedAtOnePaceAndAPunchComesBack) {
  MoveLocalAlong(object, {{3, 0}, {3, 1}}, 1, Ease::Linear);
  PunchScale(object, {1, 1}, 1, 4, 0);
  float largest = 0, smallest = 9;
  for (int i = 0; i < 10; ++i) {
    world.Frame(0.05);
    largest = std::max(largest, object.LocalScale().x);
    smallest = std::min(smallest, object.LocalScale().x);
  }
  EXPECT_NEAR(Distance(object.LocalPosition(), {2, 0}), 0, 1e-4);
  EXPECT_GT(largest, 1.5f);
  EXPECT_GE(smallest, 1.f);  // without elasticity it never swings to the other side
  Pass(0.55);
  EXPECT_EQ(object.LocalPosition(), (Vec2{3, 1}));
  EXPECT_EQ(object.LocalScale(), (Vec2{1, 1}));
}

TEST_F(TweenTest, OneThatFailsEndsAloneAndOthersMayBeginMeanwhile) {
  TweenTo(
      object, [] { return 0.f; },
      [](float now) {
        if (now > 0) throw std::runtime_error("no");
      },
      1.f, 1);
  struct Starter : Object {
    SceneObject* object;
    void Go() {
      for (int i = 0; i < 100; ++i) MoveTo(*object, {5, 0}, 0.05f);
    }
  } starter;
  starter.object = &object;
  MoveTo(object, {1, 0}, 0.05f).OnComplete({&starter, &Starter::Go});
  Pass(0.2);
  EXPECT_EQ(object.Position(), (Vec2{5, 0}));
}

}  // namespace
