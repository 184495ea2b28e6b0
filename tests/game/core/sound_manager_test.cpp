#include "game/core/sound/sound_manager.h"

#include "engine/template.h"
#include "game/run/room_setup_config.h"
#include "game/run/run_biome_config.h"
#include "tests/game/core/game_fixture.h"

namespace {

using namespace engine;
using namespace game;

class SoundManagerTest : public GameTest {
 protected:
  SoundManagerTest() {
    assets.AddFolder("content");
    assets.AddJson("rooms.json", R"({
      "AFight": {"type": "RoomSetupConfig", "_roomType": "Fight"},
      "AMerchant": {"type": "RoomSetupConfig", "_roomType": "Merchant"},
      "ABoss": {"type": "RoomSetupConfig", "_roomType": "Boss"},
      "APeace": {"type": "RoomSetupConfig", "_roomType": "Peace"},
      "ACutscene": {"type": "RoomSetupConfig", "_roomType": "Cutscene"},
      "Loud": {"type": "CutsceneConfig", "_playCutsceneMusic": true},
      "ALoudCutscene": {"type": "RoomSetupConfig", "_roomType": "Cutscene", "_roomEntranceCutscene": "Loud"},
      "ABiome": {"type": "RunBiomeConfig", "_soundBanks": ["NoSuchBank", " ", "NoSuchBank"]}
    })");
    sounds = world.Instantiate(*assets.Load<SceneObject>("SoundManager")).Find<SoundManager>();
    area = assets.Load<SoundEvent>("MusicCellars");
  }
  // What plays after the room began, and how often music was begun for it.
  std::string Enter(const char* room, bool startMusic = false) {
    _begun = 0;
    sounds->OnRoomStarted(*assets.Load<RoomSetupConfig>(room), startMusic, area);
    std::string playing = sound.Playing().empty() ? "nothing" : sound.Playing().back();
    return playing + (_begun ? " anew" : "") + (sound.Parameter("Intensity") > 0 ? ", intense" : "");
  }

  Sound sound{Sound::Output::Unheard};
  Ref<SoundManager> sounds;
  Ref<SoundEvent> area;

 private:
  int _begun = 0;
  SceneObject _ear;
  Handler<const SoundEvent&, std::string_view> _hear{
      &_ear, [this](const SoundEvent&, std::string_view what) { _begun += what == "start"; }};

 protected:
  void SetUp() override { sound.Heard += _hear; }
};

TEST_F(SoundManagerTest, TheAreasMusicFollowsTheRooms) {
  sounds->OnRunEnter();
  EXPECT_EQ(Enter("AFight", true), "MusicCellars anew, intense");
  sounds->OnRoomCleared(RoomType::Fight);
  EXPECT_EQ(sound.Parameter("Intensity"), 0);
  sounds->OnRoomExited();
  EXPECT_EQ(Enter("AFight"), "MusicCellars, intense");
  EXPECT_EQ(Enter("AMerchant"), "MusicMerchant anew");
  sounds->OnRoomExited();
  EXPECT_EQ(Enter("AFight"), "MusicCellars anew, intense");
  EXPECT_EQ(Enter("ABoss"), "nothing");
  sounds->PlayMusic(assets.Load<SoundEvent>("MusicBoss"));
  sounds->OnRoomCleared(RoomType::Boss);
  EXPECT_EQ(sound.Playing(), std::vector<std::string>{"SoundBossCleared"});
  RunFor(5);
  EXPECT_EQ(Enter("APeace"), "MusicCellars anew");  // never silent after a boss
  EXPECT_EQ(Enter("ACutscene"), "MusicCellars");
  EXPECT_EQ(Enter("ALoudCutscene"), "nothing");
  sounds->PlayMusic(assets.Load<SoundEvent>("MusicEndOfRun"));
  EXPECT_EQ(Enter("APeace"), "MusicCellars anew");
}

TEST_F(SoundManagerTest, APauseGoesOnWhereItStopped) {
  sounds->OnGameLobbyEnter(false);
  RunFor(15.5);
  EXPECT_FALSE(sounds->IsFlutePlayingInHub());
  RunFor(1);
  EXPECT_TRUE(sounds->IsFlutePlayingInHub());
  sounds->PauseCurrentMusic(true);
  RunFor(3);
  EXPECT_TRUE(sound.Playing().empty());
  sounds->PauseCurrentMusic(false);
  EXPECT_TRUE(sounds->IsFlutePlayingInHub());
}

TEST_F(SoundManagerTest, ABiomesBanksAreLoadedOnce) {
  const auto& biome = *assets.Load<RunBiomeConfig>("ABiome");
  sounds->OnBiomeLoaded(biome, {});
  sounds->OnBiomeLoaded(biome, {});
  EXPECT_EQ(Logged("sounds could not be loaded"), 1);  // and the game goes on without it
}

TEST_F(SoundManagerTest, AHitIsHeardForAMomentAndADeathUntilTheRevival) {
  sounds->OnPlayerHit({});
  EXPECT_EQ(sound.Parameter("PlayerHit"), 1);
  RunFor(0.3);
  EXPECT_EQ(sound.Parameter("PlayerHit"), 0);
  sounds->OnPlayerHit({});
  sounds->OnPlayerDied();
  RunFor(0.3);
  EXPECT_EQ(sound.Parameter("PlayerHit"), 1);
  sounds->OnPlayerRevived();
  EXPECT_EQ(sound.Parameter("PlayerHit"), 0);
}

}  // namespace
