#include <fstream>

#include "engine/drawing/screen.h"
#include "engine/settings_store.h"
#include "engine/sound/sound.h"
#include "game/app/env.h"
#include "game/core/settings_manager.h"
#include "tests/game/core/game_fixture.h"

namespace {

using namespace engine;
using namespace game;

class SettingsTest : public GameTest {
 protected:
  SettingsTest() { settings.GraphicsQualityConfigs = {{QualityLevel::Low, {}}, {QualityLevel::High, {}}}; }
  static std::filesystem::path NewFile() {
    auto file = std::filesystem::temp_directory_path() / "settings-test.json";
    std::filesystem::remove(file);
    return file;
  }
  Sound sound{Sound::Output::Unheard};
  SettingsStore store{NewFile()};
  SettingsManager& settings = Add<SettingsManager>();
};

TEST_F(SettingsTest, TheFirstStartWritesTheDefaultsAndTheNextOneReadsWhatWasChosen) {
  settings.HandlePlayerPrefs();
  EXPECT_EQ(store.GetInt("fps"), 60);
  EXPECT_EQ(store.GetInt("vibration-activated"), 1);
  EXPECT_EQ(store.GetFloat("music-volume"), 1);
  EXPECT_TRUE(store.Has("graphics-quality") && store.Has("skill-aim-style"));

  settings.SetStickStyle(StickStyle::Floating);
  settings.SetFloatingTextSize(0.5f);
  SettingsStore again(std::filesystem::temp_directory_path() / "settings-test.json");
  auto& next = Add<SettingsManager>();
  next.InitializeFloatingTextSettings();
  EXPECT_EQ(next.GetPreferredStickStyle(), StickStyle::Floating);
  EXPECT_EQ(next.GetFloatingTextSize(), 0.5f);
}

TEST_F(SettingsTest, NonsenseInTheFileReadsAsTheDefault) {
  for (const char* key : {"graphics-quality", "graphics-resolution", "stick-style", "skill-aim-style",
                          "login-type", "story-current-mode"})
    store.Set(key, 7);
  store.Set("fx-volume", 40.f);
  store.Set("music-volume", "loud");
  store.Set("fps", 45);
  EXPECT_NO_THROW(settings.HandlePlayerPrefs());
  EXPECT_EQ(settings.GetPreferredStickStyle(), StickStyle::Basic);
  EXPECT_EQ(settings.GetLoginType(), LoginType::None);
  EXPECT_EQ(settings.GetFxVolume(), 1);
  EXPECT_EQ(settings.GetMusicVolume(), 1);
  EXPECT_EQ(settings.GetFps(), 45);
}

TEST_F(SettingsTest, ScalesTheScreenToEvenSides) {
  struct {
    ResolutionStyle style;
    int baseWidth, baseHeight, width, height;
  } cases[] = {
      {ResolutionStyle::Downscaled, 2400, 1080, 1600, 720},
      {ResolutionStyle::Downscaled, 2340, 1080, 1560, 720},
      {ResolutionStyle::Downscaled, 1280, 720, 1280, 720},
      {ResolutionStyle::Native, 1599, 899, 1600, 900},
      {ResolutionStyle::Native, 2400, 1080, 2400, 1080},
  };
  for (auto& [style, baseWidth, baseHeight, width, height] : cases) {
    ScaledResolution scaled(style, baseWidth, baseHeight);
    EXPECT_EQ(std::pair(scaled.Width, scaled.Height), std::pair(width, height)) << baseWidth;
  }
}

TEST_F(SettingsTest, DrawsLessWhereThePlayerWantsIt) {
  Screen screen({.HasWindow = false, .Width = 2400, .Height = 1080});
  settings.SetResolution(ResolutionStyle::Downscaled);
  EXPECT_EQ(screen.Size(), (Vec2{1600, 720}));
  settings.SetResolution(ResolutionStyle::Native);
  EXPECT_EQ(screen.Size(), (Vec2{2400, 1080}));
}

TEST_F(SettingsTest, RemembersTheDayOfTheLastReviewRequest) {
  now = DateTime(2024, 5, 10, 12);
  EXPECT_EQ(settings.TimeSinceLastReviewRequest().Days(), 99999);
  settings.SetLastReviewRequestDate(DateTime(2024, 5, 8, 18));
  EXPECT_EQ(store.GetText("review-request"), "05-08-2024");
  EXPECT_EQ(settings.TimeSinceLastReviewRequest(), Duration::OfHours(60));
  for (const char* nonsense : {"13-40-2024", "yesterday", "05-08-2024x", "5-8-2024"}) {
    store.Set("review-request", nonsense);
    EXPECT_EQ(settings.TimeSinceLastReviewRequest().Days(), 99999) << nonsense;
  }
}

TEST(Env, TheBuildTypeDecidesWhatReachesTheLiveServices) {
  struct {
    const char* file;
    bool isLive, isKnown, isForDevelopers;
  } cases[] = {
      {"", true, true, false},
      {"BUILD_TYPE=PROD\r\n", true, true, false},
      {"BUILD_TYPE=OPEN_BETA\n", true, true, false},
      {"# BUILD_TYPE=PROD\nBUILD_TYPE=DEV", false, true, true},
      {"BUILD_TYPE=dev\n", false, false, false},
      {"BUILD_TYPE=PROD\nIN_EDITOR=1\n", false, true, false},
  };
  auto folder = std::filesystem::temp_directory_path() / "env";
  std::filesystem::create_directories(folder);
  for (auto& [text, isLive, isKnown, isForDevelopers] : cases) {
    std::ofstream(folder / "game.env") << text;
    Assets assets;
    assets.AddFolder(folder);
    World world;
    std::string type = EnvUtils::GetCurrentBuildType();
    EXPECT_EQ(EnvUtils::IsProdOrOpenBetaAndNotInEditor(), isLive) << text;
    EXPECT_EQ(BuildType::GetBuildTypeFromInternalName(type) != nullptr, isKnown) << text;
    auto& aid = world.Add("aid");
    aid.Add<DeactivateOutsideOfDev>();
    EXPECT_EQ(aid.IsActive(), isForDevelopers) << text;
  }
}

}  // namespace
