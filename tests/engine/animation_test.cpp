// Clips and the figures that play them: what they move, and that each event is called once, whatever it does.
#include <gtest/gtest.h>

#include <nlohmann/json.hpp>

#include "engine/animation/animator.h"
#include "engine/animation/checks.h"
#include "engine/animation/timeline.h"
#include "engine/clock.h"
#include "engine/drawing/sprite_renderer.h"
#include "engine/log.h"
#include "engine/template.h"

using namespace engine;

namespace {

using Names = std::vector<std::string>;
Names Heard;
std::function<void(SceneObject&, const std::string&)> OnHeard;

class Ear : public Component {
 public:
  AUTHORED(Component)
  OPERATIONS(Component, Hear, Count, Leave)
  void Hear(const std::string& what) {
    Heard.push_back(what);
    if (OnHeard) OnHeard(Owner(), what);
  }
  void Count(int number) { Hear(std::to_string(number)); }
  void Leave() { Hear("left"); }
};
REGISTER_TYPE(Ear);

class AnimationTest : public testing::Test {
 protected:
  AnimationTest() {
    Heard.clear();
    OnHeard = nullptr;
    Log::Written += {&listener, &Listener::Write};
  }
  ~AnimationTest() override { OnHeard = nullptr; }

  // The figure has an Ear, and a child "body" with a sprite.
  SceneObject& Make(const std::string& content, const std::string& controller = "Figure") {
    assets.AddJson("test.json", "{" + content + R"(,
      "Imp": {"components": [{"type": "Animator", "_controller": ")" +
                                    controller + R"("}, {"type": "Ear"}],
              "children": [{"name": "body", "components": [{"type": "SpriteRenderer"}]}]}})");
    return world.Instantiate(*assets.Load<SceneObject>("Imp"));
  }
  Animator& AnimatorOf(SceneObject& object) { return *object.Find<Animator>(); }
  void Pass(double seconds, double frame = 0.05) {
    for (double left = seconds; left > 1e-6; left -= frame) world.Frame(std::min(left, frame));
  }
  Names Said() { return std::exchange(Heard, {}); }

  struct Listener : Object {
    Names logged;
    void Write(const LogEntry& entry) { logged.push_back(entry.Text); }
  } listener;
  Assets assets;
  World world;
  Animation animation;
};

const char* const Bite = R"(
  "Rest": {"type": "AnimationClip", "Length": 0.5},
  "Bite": {"type": "AnimationClip", "Length": 0.3,
           "Tracks": {"body": {"Position": [[0, [0, 0]], [0.1, [1, 0]], [0.3, [0, 0]]], "Color": "#ff0000"}},
           "Events": [[0.3, "Hear", "end"], [0, "Hear", "begin"], [0.1, "Count", 1], [0.1, "Count", 2]]})";

TEST_F(AnimationTest, EveryEventIsCalledOnceAndInOrderHoweverLongTheFrames) {
  auto& imp = Make(std::string(Bite) + R"(,
    "Figure": {"type": "AnimatorController", "Parameters": {"Pace": 1},
               "States": {"Bite": {"Clip": "Bite", "Loop": true, "Speed": "Pace"}}})");
  const Names twoRoundsAndMore{"begin", "1", "2", "end", "begin", "1", "2", "end", "begin"};
  for (double frame : {0.001, 0.016, 0.1}) {
    AnimatorOf(imp).Rebind();
    Said();
    Pass(0.65, frame);
    EXPECT_EQ(Said(), twoRoundsAndMore) << frame;
  }
  AnimatorOf(imp).Rebind();
  AnimatorOf(imp).SetFloat("Pace", 13);
  Pass(0.05);
  EXPECT_EQ(Said(), twoRoundsAndMore);
}

const char* const Fighter = R"(,
  "Figure": {"type": "AnimatorController",
    "Parameters": {"Speed": 0, "Haste": 1, "Asleep": false, "Bite": "trigger", "Die": "trigger"},
    "FromAny": {"Dead": "Die"},
    "States": {
      "Rest": {"Clip": "Rest", "Loop": true, "Next": {"Walk": "Speed > 0.1 and not Asleep", "Bite": "Bite"}},
      "Walk": {"Clip": "Rest", "Loop": true, "Next": {"Rest": "Speed < 0.1"}},
      "Bite": {"Clip": "Bite", "Speed": "Haste", "Next": {"Rest": "finished"}, "OnExit": "Leave"},
      "Dead": {"Clip": "Bite"}}})";

TEST_F(AnimationTest, StatesFollowEachOtherAsTheControllerSays) {
  auto& imp = Make(std::string(Bite) + Fighter);
  auto& animator = AnimatorOf(imp);
  EXPECT_EQ(animator.State(), "Rest");
  animator.SetBool("Asleep", true);
  animator.SetFloat("Speed", 1);
  Pass(0.05);
  EXPECT_EQ(animator.State(), "Rest");
  animator.SetBool("Asleep", false);
  Pass(0.05);
  EXPECT_EQ(animator.State(), "Walk");
  animator.SetTrigger("Bite");  // nothing in Walk waits for it, but Rest does
  animator.SetFloat("Speed", 0);
  Pass(0.05);
  EXPECT_EQ(animator.State(), "Bite");
  animator.SetFloat("Haste", 2);
  EXPECT_NEAR(animator.StateLength(), 0.15, 1e-6);
  Pass(0.1, 0.1);
  EXPECT_EQ(Said(), (Names{"begin", "1", "2"}));
  Pass(0.1, 0.1);
  EXPECT_EQ(Said(), (Names{"end", "left"}));
  EXPECT_EQ(animator.State(), "Rest");
  animator.SetTrigger("Die");
  Pass(0.05);
  EXPECT_EQ(animator.State(), "Dead");
  Pass(1);
  EXPECT_EQ(animator.State(), "Dead");  // at its end
}

TEST_F(AnimationTest, WhatIsSetOnAnInactiveObjectHoldsExceptForTriggers) {
  auto& imp = Make(std::string(Bite) + Fighter);
  auto& animator = AnimatorOf(imp);
  animator.Play("Bite");
  Pass(0.2);
  imp.SetActive(false);
  EXPECT_EQ(animator.State(), "");
  Said();
  animator.SetFloat("Speed", 1);
  animator.SetTrigger("Die");
  imp.SetActive(true);
  EXPECT_EQ(animator.State(), "Rest");
  Pass(0.05);
  EXPECT_EQ(animator.State(), "Walk");

  imp.SetActive(false);
  animator.Play("Bite");
  imp.SetActive(true);
  Pass(0.15);
  EXPECT_EQ(Said(), (Names{"begin", "1", "2"}));

  animator.SetTrigger("Bite");
  animator.Play("Rest");  // begins anew: an old trigger leads nowhere
  animator.SetFloat("Speed", 0);
  Pass(0.05);
  EXPECT_EQ(animator.State(), "Rest");
}

TEST_F(AnimationTest, WhatItDoesNotKnowIsLoggedOnceAndHarmless) {
  auto& animator = AnimatorOf(Make(std::string(Bite) + Fighter));
  for (int i = 0; i < 3; ++i) animator.SetFloat("Sprint", 1);
  animator.SetTrigger("Speed");
  animator.Play("Dance");
  EXPECT_EQ(listener.logged,
            (Names{"the animator has no float 'Sprint'", "the animator has no trigger 'Speed'",
                   "the animator has no state 'Dance'"}));
  EXPECT_EQ(animator.State(), "Rest");
}

TEST_F(AnimationTest, AnEventMayEndWhatCalledIt) {
  auto& imp = Make(std::string(Bite) + Fighter);
  auto& animator = AnimatorOf(imp);
  auto biteInOneFrame = [&](std::function<void(SceneObject&)> atFirst) {
    animator.Rebind();
    animator.SetFloat("Haste", 10);
    animator.Play("Bite");
    Said();
    OnHeard = [&](SceneObject& object, const std::string& what) {
      if (what == "1") atFirst(object);
    };
    Pass(0.05);
    OnHeard = nullptr;
    return Said();
  };
  const Names cutShort{"begin", "1"};
  EXPECT_EQ(biteInOneFrame([](SceneObject& object) { object.SetActive(false); }), cutShort);
  imp.SetActive(true);
  EXPECT_EQ(biteInOneFrame([](SceneObject& object) {  // to its pool and out again
              object.SetActive(false);
              object.SetActive(true);
            }),
            cutShort);
  EXPECT_EQ(biteInOneFrame([&](SceneObject&) { animator.Play("Dead"); }), (Names{"begin", "1", "left"}));
  EXPECT_EQ(animator.State(), "Dead");
  EXPECT_EQ(biteInOneFrame([](SceneObject&) { throw std::runtime_error("no"); }),
            (Names{"begin", "1", "2", "end", "left"}));
  EXPECT_EQ(biteInOneFrame([](SceneObject& object) { Destroy(object); }), cutShort);
}

TEST_F(AnimationTest, WhoeverHearsOfAnExitMayPlayOn) {
  auto& animator = AnimatorOf(Make(std::string(Bite) + Fighter));
  OnHeard = [&](SceneObject&, const std::string& what) {
    if (what == "left") animator.Play("Walk");
  };
  animator.Play("Bite");
  Pass(0.35);  // it is left for Rest, and the next move begins at once
  EXPECT_EQ(animator.State(), "Walk");
  animator.Play("Bite");
  animator.Play("Dead");  // what was asked for last comes last
  EXPECT_EQ(animator.State(), "Dead");
}

TEST_F(AnimationTest, AClipLeavesNothingBehind) {
  auto& imp = Make(std::string(Bite) + Fighter);
  auto& body = *imp.ChildAt("body");
  auto& sprite = *body.Find<SpriteRenderer>();
  body.SetLocalPosition({0, 3});
  AnimatorOf(imp).Play("Bite");
  Pass(0.05);
  EXPECT_NEAR(Distance(body.LocalPosition(), {0.5f, 0}), 0, 1e-5);
  EXPECT_EQ(sprite.Color, (Color{1, 0, 0, 1}));
  sprite.Color = {0, 0, 1, 1};  // a value that stands still is set once
  Pass(0.1);
  EXPECT_EQ(sprite.Color, (Color{0, 0, 1, 1}));
  Pass(0.2);
  EXPECT_EQ(AnimatorOf(imp).State(), "Rest");
  EXPECT_EQ(body.LocalPosition(), (Vec2{0, 3}));
  EXPECT_EQ(sprite.Color, (Color{1, 1, 1, 1}));

  AnimatorOf(imp).Play("Bite");
  Pass(0.05);
  imp.SetActive(false);
  EXPECT_EQ(body.LocalPosition(), (Vec2{0, 3}));
}

TEST_F(AnimationTest, SwitchesAreThrownOnTimeAndOnlyOnce) {
  auto& imp = Make(R"("Snap": {"type": "AnimationClip",
      "Tracks": {"Ear": [[0, true], [0.2, false]], "body": {"SpriteRenderer": false, "Active": [[0, true], [0.1, false]]}}},
    "Still": {"type": "AnimationClip", "Tracks": {"body": {"Active": false}}},
    "Figure": {"type": "AnimatorController", "Parameters": {}, "States": {"Snap": {"Clip": "Snap"}, "Still": {"Clip": "Still"}}})");
  auto& body = *imp.ChildAt("body");
  Pass(0.05);
  EXPECT_TRUE(body.IsActive());
  EXPECT_FALSE(body.Find<SpriteRenderer>()->IsEnabled());
  Pass(0.1);
  EXPECT_FALSE(body.IsActive());
  EXPECT_TRUE(imp.Find<Ear>()->IsEnabled());
  Pass(0.1);
  EXPECT_FALSE(imp.Find<Ear>()->IsEnabled());
  AnimatorOf(imp).Play("Still");
  Pass(0.05);
  EXPECT_FALSE(body.IsActive());
  EXPECT_TRUE(imp.Find<Ear>()->IsEnabled());
  EXPECT_TRUE(body.Find<SpriteRenderer>()->IsEnabled());
}

TEST_F(AnimationTest, ClipsAreReplacedByTheirNames) {
  auto& imp = Make(std::string(Bite) + Fighter + R"(,
    "Nip": {"type": "AnimationClip", "Events": [[0.1, "Hear", "nip"]]},
    "Kiss": {"type": "AnimationClip", "Events": [[0.1, "Hear", "kiss"]]},
    "Child": {"type": "AnimatorController", "Base": "Figure", "Clips": {"Bite": "Nip"}})",
                   "Child");
  auto& animator = AnimatorOf(imp);
  auto bite = [&] {
    animator.Play("Bite");
    Said();
    Pass(0.1);
    return Said();
  };
  EXPECT_EQ(bite(), (Names{"nip", "left"}));
  animator.OverrideClip("Nip", assets.Load<AnimationClip>("Kiss"));
  EXPECT_EQ(bite(), (Names{"kiss", "left"}));
  animator.SetFloat("Haste", 2);
  animator.SetController(assets.Load<AnimatorController>("Figure"));
  EXPECT_EQ(bite(), (Names{"begin", "1", "2"}));  // as hasty as before
  animator.SetController(nullptr);
  EXPECT_FALSE(animator.HasController());
  animator.SetFloat("Haste", 1);
  Pass(0.1);
}

TEST_F(AnimationTest, ATimelineSignalsAndPlaysTheFiguresBelow) {
  assets.AddJson("stage.json", R"({
    "Wave": {"type": "AnimationClip", "Length": 1},
    "Pet": {"type": "AnimatorController", "States": {"Wait": {"Clip": "Wave"}, "Wave": {"Clip": "Wave"}}},
    "Reveal": {"type": "Timeline", "Length": 0.4, "Events": [[0.1, "Hear", "zoom"], [0.2, "pet.Play", "Wave"], [0.4, "Hear", "over"]]},
    "Idle": {"type": "Timeline", "Length": 0.2, "Loop": true, "Events": [[0.1, "Hear", "tick"]]},
    "Stage": {"components": [{"type": "TimelinePlayer"}, {"type": "Ear"}],
              "children": [{"name": "pet", "components": [{"type": "Animator", "_controller": "Pet"}]}]}})");
  auto& stage = world.Instantiate(*assets.Load<SceneObject>("Stage"));
  auto& player = *stage.Find<TimelinePlayer>();
  OnHeard = [&](SceneObject&, const std::string& what) {
    if (what == "over") player.Play(assets.Load<Timeline>("Idle"));
  };
  world.Frame(0);
  player.Play(assets.Load<Timeline>("Reveal"));
  Pass(0.25);
  EXPECT_EQ(Said(), Names{"zoom"});
  EXPECT_EQ(stage.ChildAt("pet")->Find<Animator>()->State(), "Wave");
  Pass(0.15);
  EXPECT_EQ(Said(), Names{"over"});
  Pass(0.4);
  EXPECT_EQ(Said(), (Names{"tick", "tick"}));
  player.Stop();
  Pass(0.5);
  EXPECT_EQ(Said(), Names{});
}

TEST_F(AnimationTest, AMistakeInAControllerTellsItsPlace) {
  struct Case {
    const char *content, *place, *text;
  } cases[] = {
      {R"("A": {"type": "AnimatorController", "States": {"Go": {"Next": {"Stay": "finished"}}}})",
       "f.json: A.States.Go", "no state 'Stay'"},
      {R"("A": {"type": "AnimatorController", "States": {"Go": {"Next": {"Go": "Speed > 1"}}}})",
       "f.json: A.States.Go", "no float 'Speed'"},
      {R"("A": {"type": "AnimatorController", "States": {"Go": {"Next": {"Go": "Speed >"}}}})",
       "f.json: A.States.Go.Next.Go", "found 'Speed >'"},
      {R"("A": {"type": "AnimationClip", "Length": 1, "Events": [[2, "Hit"]]})", "f.json: A",
       "'Hit' comes after the end"},
      {R"("A": {"type": "AnimationClip", "Tracks": {"hand": {"Circle": true}}})",
       "f.json: A.Tracks.hand.Circle", "no type 'Circle'"},
      {R"("A": {"type": "AnimationClip", "Tracks": {"Sprite": "Nobody"}})", "f.json: A.Tracks.Sprite",
       "no asset 'Nobody'"},
  };
  for (auto& [content, place, text] : cases) {
    Assets own;
    try {
      own.AddJson("f.json", std::string("{") + content + "}");
      own.LoadObject("A");
      ADD_FAILURE() << content;
    } catch (const std::exception& error) {
      EXPECT_TRUE(std::string(error.what()).starts_with(std::string(place) + ": ")) << error.what();
      EXPECT_NE(std::string(error.what()).find(text), std::string::npos) << error.what();
    }
  }
}

TEST_F(AnimationTest, WhatAFigureLacksIsFoundBeforeItIsPlayed) {
  Make(
      R"("Wave": {"type": "AnimationClip", "Tracks": {"hand": {"Rotation": 90}, "body": {"Color": "#000000"}},
                   "Events": [[0, "Hear", "wave"], [0, "Hire"], [0, "body.Hear", "wave"]]},
    "Figure": {"type": "AnimatorController", "States": {"Wave": {"Clip": "Wave", "OnExit": "Bow"}, "Empty": {}}})");
  auto* imp = assets.Load<SceneObject>("Imp")->Find<Animator>();
  EXPECT_EQ(AnimationMistakes(imp->Owner(), *imp->Controller()),
            (Names{"Figure of Imp, state Wave: no component can 'Bow'",
                   "Figure of Imp, state Wave: no component can 'Hire', as Wave asks",
                   "Figure of Imp, state Wave: no component can 'body.Hear', as Wave asks",
                   "Figure of Imp, state Wave: nothing at 'hand' has the Rotation that Wave moves",
                   "Figure of Imp, state Empty: it has no clip"}));
}

TEST_F(AnimationTest, TheHeroLooksWhereItGoes) {
  assets.AddFolder("content");
  auto& hero = world.Add("hero");
  auto& sprite = hero.Add<SpriteRenderer>();
  auto& animator = hero.Add<Animator>();
  animator.SetController(assets.Load<AnimatorController>("HeroAnimator"));
  auto shown = [&] { return sprite.Sprite ? sprite.Sprite->AssetName() : ""; };
  world.Frame(0.02);
  EXPECT_EQ(shown(), "HeroIdleDown.1");
  animator.SetFloat("Speed", 1);
  animator.SetFloat("Direction", 3);
  world.Frame(0.02);
  EXPECT_EQ(shown(), "HeroWalkLeft.1");
  Pass(0.2);
  EXPECT_EQ(shown(), "HeroWalkLeft.2");
  animator.SetFloat("Direction", 2);
  world.Frame(0);
  world.Frame(0.01);
  EXPECT_EQ(shown(), "HeroWalkUp.2");  // in step
}

}  // namespace
