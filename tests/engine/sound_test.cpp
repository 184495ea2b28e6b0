// What is heard, told by a device that nobody hears.
#include "engine/sound/sound.h"

#include <AL/al.h>
#include <fmt/format.h>
#include <gtest/gtest.h>

#include <chrono>
#include <thread>

#include "engine/drawing/camera.h"
#include "engine/drawing/drawing.h"
#include "engine/world.h"

using namespace engine;

namespace {

class SoundTest : public testing::Test {
 protected:
  SoundTest() {
    // Click lasts 0.1 + 0.1 = 0.2 seconds. Song has 60 beats a minute and loops after 2 beats, so
    // a round takes 2 seconds, and it fades for 0.2 seconds once stopped. The tests below count on
    // these times.
    assets.AddJson("sounds.json", R"({
      "Click": {"type": "SoundEvent", "Tracks": [{"Voices": [{"Attack": 0, "Hold": 0.1, "Decay": 0.1}]}]},
      "Song": {"type": "SoundEvent", "Bus": "Music", "BeatsPerMinute": 60, "LoopBeats": 2, "FadeOut": 0.2,
               "Tracks": [{"Voices": [{"Notes": "A3 . | C4"}]},
                          {"Parameter": "Intensity", "GainAtZero": 0, "Voices": [{"Notes": "C#4:0.5 E4"}]}]},
      "Hub": {"type": "SoundBank", "Events": ["Click", "Song"]}})");
  }
  // Runs frames of 0.02 seconds. The small allowance keeps rounding errors in the sum from adding
  // one frame too many.
  void Pass(double seconds) {
    for (double passed = 0; passed < seconds - 1e-6; passed += 0.02) world.Frame(0.02);
  }
  using Names = std::vector<std::string>;

  Assets assets;
  World world;
  Sound sound{Sound::Output::Unheard};
};

TEST_F(SoundTest, AOneShotEndsByItselfAndALoopWhenItIsStopped) {
  // At double pitch the 0.2 seconds of Click become 0.1: it still sounds after 0.08 and is gone
  // after 0.18.
  sound.PlayOnce(assets.Load<SoundEvent>("Click"), Vec2{3, 0}, 2);  // twice as high, half as long
  auto song = sound.Create(assets.Load<SoundEvent>("Song"));
  song->Start();
  EXPECT_EQ(sound.Playing(), (Names{"Click", "Song"}));
  Pass(0.08);
  EXPECT_EQ(sound.Playing(), (Names{"Click", "Song"}));
  Pass(0.1);
  EXPECT_EQ(sound.Playing(), Names{"Song"});
  Pass(2.5);
  // In milliseconds: 0.08 + 0.1 + 2.5 = 2.68 seconds have passed, less one round of 2 seconds.
  EXPECT_NEAR(song->TimelinePosition(), 680, 60);  // into its second round

  int position = song->TimelinePosition();
  song->Stop();
  // A position set after Stop is kept through the silence, and the next Start begins there.
  song->SetTimelinePosition(position);
  Pass(0.5);
  EXPECT_EQ(sound.Playing(), Names{});
  song->Start();
  EXPECT_NEAR(song->TimelinePosition(), position, 1);
  song->Stop();
  // Releasing a stopped song does not cut it off. The handle stays valid during the fade of 0.2
  // seconds and turns empty after it.
  song->Release();
  Pass(0.1);
  EXPECT_TRUE(song);  // it still fades
  Pass(0.2);
  EXPECT_FALSE(song);

  sound.PlayOnce(assets.Load<SoundEvent>("Song"));  // nobody could ever stop it
  Pass(2.2);
  EXPECT_EQ(sound.Playing(), Names{});
}

TEST_F(SoundTest, LeansToTheSideOfThePictureThatItComesFrom) {
  Drawing drawing;
  world.Add("camera").Add<Camera>().Owner().SetPosition({30, 0});
  Pass(0.02);
  sound.PlayOnce(assets.Load<SoundEvent>("Click"), Vec2{27, 0});
  float x = 0, y = 0, z = 0;
  for (ALuint source = 1; source < 100; ++source)  // there is only one
    if (alIsSource(source)) alGetSource3f(source, AL_POSITION, &x, &y, &z);
  // The sound is 3 units left of the camera, not of the world's origin, and that gives a quarter
  // to the left.
  EXPECT_FLOAT_EQ(x, -0.25f);
}

// A fight with more blows than the device has voices, and music that begins in the middle of it.
TEST_F(SoundTest, MusicIsHeardHoweverManyEffectsSound) {
  std::string hits;
  for (int i = 0; i < 40; ++i)
    hits += (i ? ", " : "{") +
            fmt::format(R"("Hit{}": {{"type": "SoundEvent", "Tracks": [{{"Voices": [{{}}]}}]}})", i);
  assets.AddJson("hits.json", hits + "}");
  // Each of the 40 effects is asked for 25 times, so fewer than 13 of Hit0 shows that repeats of
  // the same effect are limited.
  for (int i = 0; i < 1000; ++i) sound.PlayOnce(assets.Load<SoundEvent>("Hit" + std::to_string(i % 40)));
  auto names = sound.Playing();
  EXPECT_GT(names.size(), 100u);
  EXPECT_LT(std::ranges::count(names, "Hit0"), 13) << "more of the same are only louder";

  auto song = sound.Create(assets.Load<SoundEvent>("Song"));
  // The song has to get a voice although the effects have taken what they could. Two seconds later
  // they have ended and it plays on alone.
  song->Start();
  EXPECT_TRUE(song->IsPlaying());
  Pass(2);
  EXPECT_EQ(sound.Playing(), Names{"Song"});
}

TEST_F(SoundTest, AMissingBankIsLoggedAndAnUnloadedOneRingsOn) {
  sound.LoadBank("Nowhere", true);
  sound.LoadBank("Hub", true);
  sound.PlayOnce(assets.Load<SoundEvent>("Click"));
  // Click is still sounding when its bank goes, and has to play on without it.
  sound.UnloadBank("Hub");
  Pass(0.04);
  EXPECT_EQ(sound.Playing(), Names{"Click"});
}

// A card that plays into the void, in real time.
TEST_F(SoundTest, MusicThatAThreadStillMakesCanBeStoppedStartedAndLeftBehind) {
  // Asks OpenAL Soft for an output that needs no sound card. It must be set before the two Sounds
  // below open theirs.
  setenv("ALSOFT_DRIVERS", "null", 1);
  std::string notes;
  // The 64 notes differ in length, from 4 down to about 3.02, which makes a long piece of music
  // without repeats.
  for (int i = 0; i < 64; ++i) notes += fmt::format("C{}:{} ", i % 7 + 1, 4 - i / 64.f);
  assets.AddJson("long.json",
                 R"({"Long": {"type": "SoundEvent", "LoopBeats": 240, "FadeOut": 0.01, "Tracks": [
    {"Voices": [{"Notes": ")" +
                     notes + R"("}]}]}})");
  auto play = [&](Sound& heard) {
    heard.SetMuted(true);
    auto song = heard.Create(assets.Load<SoundEvent>("Long"));
    song->Start();
    return song;
  };
  {
    Sound left(Sound::Output::Card);
    // The Sound is destroyed right after the start, when its music may still be in the making.
    play(left);
  }
  Sound heard(Sound::Output::Card);
  auto song = play(heard);
  song->Stop();
  Pass(0.1);
  song->SetTimelinePosition(5000);
  song->Start();
  // The music is made and played in real time, so frames alone are not enough and the loop also
  // sleeps. It gives up after 1000 rounds, at least 10 seconds.
  for (int i = 0; i < 1000 && song->TimelinePosition() <= 5000; ++i) {
    Pass(0.02);
    std::this_thread::sleep_for(std::chrono::milliseconds(10));
  }
  EXPECT_TRUE(song->IsPlaying());
  EXPECT_GT(song->TimelinePosition(), 5000);
}

TEST(SoundRecipe, ALoopHasNoSeamAndAWrongNoteIsAnError) {
  SoundVoice voice;
  voice.Notes = "A3:4";
  voice.Decay = 1;
  // Four beats at 240 a minute last one second, hence SampleRate samples. The decay of a second
  // outlasts the loop and is added to its beginning, which therefore differs from the same notes
  // rendered without a loop.
  auto loop = RenderVoices({voice}, 240, 4);
  EXPECT_EQ(loop.size(), static_cast<size_t>(SampleRate));
  EXPECT_NE(loop[SampleRate / 100],
            RenderVoices({voice}, 240, 0)[SampleRate / 100]);  // the end rings into the start
  for (auto* wrong : {"H3", "A3:long"}) {
    voice.Notes = wrong;
    EXPECT_THROW(RenderVoices({voice}, 240, 0), std::exception) << wrong;
  }
}

}  // namespace
