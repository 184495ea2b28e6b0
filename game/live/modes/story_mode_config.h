#pragma once

#include <vector>

#include "engine/assets.h"
#include "engine/drawing/sprite.h"
#include "game/live/missions/mission_controller.h"
#include "game/run/run_components_config.h"

namespace game {

class InventoryItemCutsceneUnlockerConfig;
class UnlockableMechanicConfig;

// A kind of run, and what the player gets for it once.
class StoryModeChapterConfig : public engine::Asset {
 public:
  AUTHORED(engine::Asset, Index, ChapterUnlockedUmc, IntroCutscene, RunComponentsConfig, ascensionLevel,
           RewardMissions)
  int Index = 0;                                           // among those of its difficulty
  Ref<UnlockableMechanicConfig> ChapterUnlockedUmc;        // none: always open
  Ref<InventoryItemCutsceneUnlockerConfig> IntroCutscene;  // before its first run, if any
  game::RunComponentsConfig RunComponentsConfig;           // its first completion reward says that it is won
  MissionConfigs RewardMissions;

  int DifficultyAscensionLevel() const { return ascensionLevel; }
  int RewardsAscensionLevel() const { return ascensionLevel; }

  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override;

 private:
  int ascensionLevel = 0;
};
using StoryModeChapterConfigs = std::vector<Ref<StoryModeChapterConfig>>;

// Chapters that belong together.
class StoryModeActConfig : public engine::Asset {
 public:
  AUTHORED(engine::Asset, ActId, ActIcon, ActSplashArt, Chapters, NightmareChapters, ActMapPreviews,
           ActMapFramesNormal, ActMapFramesNightmare)
  int ActId = 0;  // from 0
  Ref<engine::Sprite> ActIcon;
  engine::AssetRef<engine::Sprite> ActSplashArt;
  StoryModeChapterConfigs Chapters, NightmareChapters;
  std::vector<engine::AssetRef<engine::Sprite>> ActMapPreviews, ActMapFramesNormal, ActMapFramesNightmare;

  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override;
};

class StoryModeConfig : public engine::Asset {
 public:
  AUTHORED(engine::Asset, NightmareModeUmc, Chapters, NightmareChapters, Acts)
  Ref<UnlockableMechanicConfig> NightmareModeUmc;
  StoryModeChapterConfigs Chapters, NightmareChapters;  // in the order of the story: saves know them by it
  std::vector<Ref<StoryModeActConfig>> Acts;

  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override;
};

}  // namespace game
