// What is seen and heard of a fight: numbers, bars, freezes, shakes, particles.
#include "engine/animation/tween.h"
#include "engine/drawing/camera.h"
#include "engine/drawing/screen.h"
#include "engine/drawing/world_text.h"
#include "engine/navigation/navigation.h"
#include "engine/sound/sound.h"
#include "game/combat/skills/skill_core.h"
#include "game/combat/statuses/status_core.h"
#include "game/core/constants.h"
#include "game/core/terms/color_themes.h"
#include "game/core/time/time_scale_manager.h"
#include "game/fighters/feedback/cameras_manager.h"
#include "game/fighters/feedback/fighter_health_bar_handler.h"
#include "game/fighters/feedback/floating_text.h"
#include "game/fighters/feedback/floating_texts_manager.h"
#include "game/fighters/feedback/fx_manager.h"
#include "game/fighters/feedback/fx_particle.h"
#include "game/fighters/feedback/seen_through.h"
#include "game/fighters/fighter_animations_handler.h"
#include "game/fighters/fighter_skills_handler.h"
#include "game/fighters/fighter_statuses_handler.h"
#include "tests/game/combat/effects_fixture.h"

using namespace engine;
using namespace game;

namespace {

class PresentationTest : public EffectsTest {
 protected:
  PresentationTest() {
    Add<TimeScaleManager>();
    for (auto* service : {"Fx", "FloatingTexts", "FightFloor"})
      world.Instantiate(*assets.Load<SceneObject>(service)).SurviveSceneChanges();
  }
  SceneObject& Instantiate(const char* key) { return world.Instantiate(*assets.Load<SceneObject>(key)); }

  Tweens tweens;
  Screen screen{{.HasWindow = false, .Width = 1920, .Height = 1080}};
};

TEST_F(PresentationTest, WhoeverStandsBehindABossShowsThroughIt) {
  auto add = [&](const std::string& sprite) -> FighterEntity& {
    auto& fighter = AddFighter(FighterTeam::Enemy, {}, R"("children": [{"name": "body", "components": [
        {"type": "SpriteRenderer", "Sprite": ")" + sprite + R"("}]}])");
    fighter.BodySprite = &fighter.Owner().ChildAt("body")->Get<SpriteRenderer>();
    Managers::Fighters->RegisterFighter(fighter);
    return fighter;
  };
  add("MangleIdle.1");
  auto& fighter = add("HeroIdleDown.1");
  auto& seen = fighter.Owner().Add<SeenThrough>();
  auto isShown = [&](Vec2 place) {
    fighter.Owner().SetPosition(place);
    world.Frame(0.02);
    Canvas canvas;
    canvas.Begin(-100, -100, 200, 200, {0, 0, 0, 1});
    seen.Draw(canvas);
    return std::ranges::any_of(canvas.Image().Pixels, [](Pixel pixel) { return pixel & 0xFFFFFF; });
  };
  EXPECT_TRUE(isShown({0, 1}));
  EXPECT_FALSE(isShown({0, -0.5f})) << "before it";
  EXPECT_FALSE(isShown({4, 1})) << "beside it";
}

TEST_F(PresentationTest, LargeNumbersComeFirstAndOnlySoManyAtATime) {
  auto& fighter = AddTarget({}, "Grub");
  auto ask = [&](const char* text, FloatingTextSize size) {
    Managers::FloatingTexts->AddFloatingTextToQueue(FloatingTextColor(Color{1, 1, 1, 1}), text, size, false,
                                                    GraphicsHeight::HpBar, &fighter);
  };
  for (int i = 0; i < 11; ++i) ask("small", i % 2 ? FloatingTextSize::S : FloatingTextSize::Xs);
  ask("large", FloatingTextSize::L);
  world.Frame(0.02);
  auto shown = Active<FloatingText>();
  EXPECT_EQ(shown.size(), 3u) << "six in a frame, of which two have a place";
  EXPECT_TRUE(std::ranges::any_of(
      shown, [](auto* text) { return text->template Find<WorldText>()->Text == "large"; }));
  world.Frame(0.02);
  EXPECT_EQ(Active<FloatingText>().size(), 5u);

  ask("too late", FloatingTextSize::M);
  Destroy(fighter.Owner());
  RunFor(2, 0.02);
  EXPECT_EQ(Active<FloatingText>().size(), 0u);
  EXPECT_EQ(Logged("error"), 0);
}

TEST_F(PresentationTest, WhatWasLostIsSeenForAMoment) {
  auto& fighter = AddFighter(FighterTeam::Enemy, {}, R"("children": [{"name": "bar", "template": "HpBar"}])");
  auto width = [&](const char* part) { return fighter.Owner().ChildAt(part)->LocalScale().x; };
  fighter.Attributes.OverrideAttributeValue(AttributeType::Hp, 100);
  RunFor(0.1, 0.02);
  fighter.Attributes.UpdateCurrentAmount(AttributeType::Hp, -30);
  EXPECT_FLOAT_EQ(width("bar/bar/health"), 0.7f);
  RunFor(0.12, 0.02);
  EXPECT_FLOAT_EQ(width("bar/bar/lost"), 1);
  RunFor(0.18, 0.02);
  EXPECT_LT(width("bar/bar/lost"), 0.95f);
  RunFor(0.3, 0.02);
  EXPECT_FLOAT_EQ(width("bar/bar/lost"), 0.7f);
}

// Whatever its skills outline meanwhile.
TEST_F(PresentationTest, AStatusShowsAsLongAsItLasts) {
  auto& fighter = AddFighter(FighterTeam::Player, {}, R"("children": [
      {"components": [{"type": "FighterAnimationsHandler"}]}, {"components": [{"type": "FighterStatusesHandler"}]}])");
  auto& body = fighter.Owner().Add<SpriteRenderer>();
  fighter.BodySprite = &body;
  auto isOutlined = [&] { return body.CurrentMaterial()->CurrentLook().Outline > 0; };
  auto steadfast = assets.Load<StatusCore>("Steadfast");
  fighter.Statuses->ApplyStatus({.Status = steadfast});
  fighter.Animations->AddEffectTime(GraphicEffectType::Outline, 10, false);
  fighter.Animations->RemoveEffect(GraphicEffectType::Outline);
  RunFor(1);
  EXPECT_TRUE(isOutlined());
  fighter.Animations->AddEffectTime(GraphicEffectType::Outline, 10, false);
  fighter.Statuses->RemoveStatus(*steadfast);
  EXPECT_TRUE(isOutlined());
  fighter.Animations->RemoveEffect(GraphicEffectType::Outline);
  EXPECT_FALSE(isOutlined());
}

TEST_F(PresentationTest, ABlowFreezesThenShakesAlsoInAPause) {
  auto& camera = *Instantiate("FightCamera").Find<Camera>();
  int pause = 0;
  for (bool isPaused : {false, true}) {
    if (isPaused) pause = Managers::TimeScale->AddTimeScaleModification(10, 0);
    Managers::Fx->FreezeFramesThenScreenShake(FreezeFrameType::OnPlayerHit, ScreenShakeType::Medium);
    EXPECT_LT(GameClock.scale, 0.1f);
    world.Frame(0.02);
    EXPECT_EQ(camera.ShakeAmplitude, 0);
    RunFor(0.12, 0.02);
    EXPECT_EQ(GameClock.scale, isPaused ? 0 : 1);
    EXPECT_GT(camera.ShakeAmplitude, 0);
    RunFor(0.3, 0.02);
    EXPECT_EQ(camera.ShakeAmplitude, 0);
  }
  Managers::TimeScale->RemoveTimeScaleModification(pause);
  EXPECT_EQ(GameClock.scale, 1);
}

TEST_F(PresentationTest, OnlyAStrongerShakeTakesOver) {
  auto& camera = *Instantiate("FightCamera").Find<Camera>();
  Managers::Cameras->ScreenShake(ScreenShakeType::Big);
  RunFor(0.2, 0.02);
  float fading = camera.ShakeAmplitude;
  Managers::Cameras->ScreenShake(ScreenShakeType::Big);
  EXPECT_EQ(camera.ShakeAmplitude, fading);
  Managers::Cameras->ScreenShake(ScreenShakeType::Huge);
  EXPECT_GT(camera.ShakeAmplitude, fading);
  Managers::Cameras->CancelCurrentScreenShake();
  RunFor(0.1, 0.02);
  EXPECT_EQ(camera.ShakeAmplitude, 0);
  Managers::Cameras->ScreenShake(ScreenShakeType::Big);
  EXPECT_GT(camera.ShakeAmplitude, 0);
}

TEST_F(PresentationTest, TheCameraKeepsWholePixelsAndSharesItsRegard) {
  Navigation navigation;
  auto& cameras = *Instantiate("FightCamera").Find<CamerasManager>();
  auto& camera = *cameras.Find<Camera>();
  cameras.MaxVerticalUnits = 10;
  world.Frame(0.02);
  EXPECT_EQ(camera.ReferenceHeight, 154);
  cameras.ChangeZoom(0, 0.1f);
  RunFor(0.2, 0.02);
  EXPECT_GE(camera.PixelsPerUnit, 1);

  std::vector<FighterEntity*> grubs;
  for (int i = 0; i < 3; ++i) {
    grubs.push_back(Instantiate("Grub").Find<FighterEntity>());
    cameras.AddEnemyFighterToTargetGroup(*grubs.back());
  }
  auto regard = [&] { return camera.FindTarget(*grubs[0]->CameraAnchor())->Weight; };
  RunFor(0.2, 0.02);
  EXPECT_NEAR(regard(), 0.2f, 0.03f);
  RunFor(0.5, 0.02);
  EXPECT_NEAR(regard(), 1 / 3.f, 0.001f);
  cameras.RemoveEnemyFighterFromTargetGroup(*grubs[1]);
  RunFor(0.5, 0.02);
  EXPECT_NEAR(regard(), 0.5f, 0.001f);
}

TEST_F(PresentationTest, WhatFliesArrivesOnceWhateverBecomesOfItsGoal) {
  SpawnParticleParameters parameters;
  parameters.StartAnimation = parameters.MiddleAnimation = parameters.EndAnimation =
      assets.Load<AnimationClip>("MagicSparkClip");
  parameters.Speed = 5;
  int arrived = 0;
  auto& goal = world.Add("goal");
  goal.SetPosition({2, 0});
  Managers::Fx->InstantiateTargetedParticle(parameters, &goal, {}, 0, [&] { ++arrived; });
  RunFor(0.2, 0.02);
  EXPECT_EQ(arrived, 0);
  Destroy(goal);
  RunFor(0.5, 0.02);
  EXPECT_EQ(arrived, 1);
  RunFor(1, 0.02);
  EXPECT_EQ(Active<FxParticle>().size(), 0u);

  Managers::Fx->InstantiateTargetedParticle(parameters, {}, {}, 0, [&] { ++arrived; });
  RunFor(0.1, 0.02);
  EXPECT_EQ(arrived, 2) << "there is nowhere to fly to";
}

TEST_F(PresentationTest, SchoolsColourWhatWasDrawnForThem) {
  const auto& themes = Constants::ColorThemes();
  auto spark = assets.Load<Sprite>("MagicSpark.1");
  auto middle = [&](const Renderer& renderer) {
    const auto& picture = spark->Recolored(renderer.CurrentMaterial()->CurrentLook().Recoloring);
    return picture.Pixels[picture.Pixels.size() / 2];
  };
  auto &fiery = world.Add("fiery").Add<SpriteRenderer>(), &icy = world.Add("icy").Add<SpriteRenderer>();
  themes.SetSingleSchool(fiery, School::Combustion, false, true);
  themes.SetSingleSchool(icy, School::Water, false, true);
  FxManager::ActivateGraphicalEffect(icy, GraphicEffectType::DamageTaken);
  EXPECT_EQ(middle(fiery), ToPixel(themes.ThemeOf(School::Combustion).PrimaryAccent));
  EXPECT_EQ(middle(icy), ToPixel(themes.ThemeOf(School::Water).PrimaryAccent));
  EXPECT_EQ(fiery.CurrentMaterial()->CurrentLook().Flash, 0);

  Material shared;
  themes.SetBossMaterialSchoolColors(fiery, School::Light, School::Mist, &shared);
  themes.SetBossMaterialSchoolColors(icy, School::Ice, School::Cosmos, &shared);
  auto notes = assets.Load<Sprite>("NotesOfARound");  // drawn for two schools, and seen so
  const auto& shown = notes->Recolored(fiery.CurrentMaterial()->CurrentLook().Recoloring).Pixels;
  EXPECT_TRUE(std::ranges::count(shown, ToPixel(themes.ThemeOf(School::Ice).PrimaryMedium)));
  EXPECT_TRUE(std::ranges::count(shown, ToPixel(themes.ThemeOf(School::Cosmos).PrimaryMedium)));
}

TEST_F(PresentationTest, WhoWaitsForAParticleHearsThatNoneIsLeft) {
  auto clip = assets.Load<AnimationClip>("MagicSparkClip");
  auto show = [&](bool isProtected) {
    Managers::Fx->InstantiateStaticParticleInWorldSpace({clip}, {}, 0, {}, [&] { ++ended; }, isProtected);
  };
  while (ended == 0) show(true);
  show(false);
  EXPECT_EQ(ended, 2);
}

// The clip says when: at twice the speed, in half the time. Whatever slowed the fighter down leaves him his
// own speed.
TEST_F(PresentationTest, SkillsFollowTheirClips) {
  assets.AddJson("clips", R"({
    "Strikes": {"type": "AnimationClip", "Length": 1, "Events": [[0, "StartSoundEvent", "Buzz"], [0.4, "OnStartAllBehaviours"], [0.8, "OnAnimationEnded"]]},
    "Stands": {"type": "AnimationClip", "Length": 1},
    "Buzz": {"type": "SoundEvent", "LoopBeats": 4, "FadeOut": 0.1, "Tracks": [{"Voices": [{"Notes": "C4"}]}]},
    "Striker": {"type": "AnimatorController", "Parameters": {"AttackSpeed": 1}, "States": {
      "Idle": {"Clip": "Stands", "Loop": true}, "Skill1": {"Clip": "Strikes", "Speed": "AttackSpeed", "Next": {"Idle": "finished"}}}}})");
  Sound sound(Sound::Output::Unheard);
  for (auto [own, part] : {std::pair(100.f, 1.f), {200.f, 1.f}, {200.f, 0.5f}}) {
    float speed = own * part;
    auto& caster = AddFighter(FighterTeam::Player, {}, R"("children": [
      {"name": "graphics", "components": [{"type": "FighterAnimationsHandler", "_fighterAnimator": "graphics/body"}],
       "children": [{"name": "body", "components": [{"type": "SpriteRenderer"}, {"type": "Animator", "_controller": "Striker"}, {"type": "FighterAnimationEventsHandler"}]}]},
      {"name": "skills", "components": [{"type": "FighterSkillsHandler"}], "children": [
        {"components": [{"type": "SkillCore", "_fighterAnimationName": "Skill1", "_weaponAnimationName": "", "_startBehavioursInstantly": false, "_canBeFreeAimed": true}],
         "children": [{"components": [{"type": "AimForTargetSkillBehaviour"}, {"type": "TellingEffect", "Says": "hit"}]}]}]}])");
    caster.Animations->Initialize();
    caster.Animations->SetAnimatorParameter("AttackSpeed", 0.6f);
    caster.Attributes.OverrideAttributeValue(AttributeType::AttackSpeed, own);
    caster.Animations->SetAnimatorParameter("AttackSpeed", part);
    world.Frame(0.02);
    EXPECT_TRUE(caster.Skills->Skills.front()->Skill->Cast());
    RunFor(0.34 * 100 / speed, 0.02);
    EXPECT_EQ(Told(), "") << own << " " << part;
    EXPECT_EQ(sound.Playing().size(), 1u);
    RunFor(0.12 * 100 / speed, 0.02);
    EXPECT_EQ(Told(), "hit") << own << " " << part;
    caster.Halt();
    RunFor(0.3, 0.02);
    EXPECT_EQ(sound.Playing().size(), 0u);
    EXPECT_EQ(Told(), "!");
  }
}

}  // namespace
