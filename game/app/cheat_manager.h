#pragma once

#include <algorithm>
#include <memory>
#include <vector>

#include "engine/component.h"
#include "game/core/engine_types.h"

namespace game {

class AInventoryItemConfig;
class CashShopItemConfig;
class GearCapsuleConfig;
class InventoryItemResourceConfig;
class MissionConfig;
class ProgressionLootsConfig;
class RunBlueprintConfig;
class RunComponentsConfig;
class StoryModeChapterController;
enum class GameMode;

// What somebody has who is past a milestone.
struct TrackersAndHiddenMissions {
  AUTHORED(engine::None, trackers, hiddenMissions, skipBeginnerJourney, beginnerJourneyStepIndex)
  std::vector<Ref<AInventoryItemConfig>> trackers;
  std::vector<Ref<MissionConfig>> hiddenMissions;
  bool skipBeginnerJourney = false;
  int beginnerJourneyStepIndex = 0;
};

// What developers needn't play for. Only their builds have it.
class CheatManager : public engine::Component {
 public:
  AUTHORED(engine::Component, toSkipTutorial, toSkipReaperIntro, toSkipToEndGame, toSkipLevels, bigShardsPack,
           bronzePurifier, goldPurifier, bronzeCapsule, goldCapsule, standardRunLoots, dailyModeLoots,
           daysOfFarmPerFractureLevel, fractureRunsAmountPerDayOfFarm, dailyRunsAmountPerDayOfFarm)
  OPERATIONS(engine::Component, SkipTutorial, SkipToLevel, SkipReaperIntroduction, SkipToEndGame,
             DevCheatGetAllGears, DevCheatAllPets, DevCheatItems, UseAllAvailableResources,
             GenerateFarmResourcesToSkipChapter, CalculateFarmDaysToNextFractureLevel, UpdateTotalDaysOfFarm,
             SetTimescale, IncreaseTimescale, ResetTimescale, HealBackToFull, DoubleHp, DoubleDamage,
             ResetDamageAndHpBonuses)

  // Further on in the game.

  void SkipTutorial() { SkipStep(toSkipTutorial); }
  void SkipStep(const TrackersAndHiddenMissions& step);
  void SkipLevel(int levelIndex, bool useLoots);  // and all levels before it
  void SkipToLevel(int levelIndex) { SkipLevel(std::min(levelIndex, LastLevel()), true); }
  void SkipReaperIntroduction(bool useLoots);
  void SkipToEndGame();

  // More of everything.

  void DevCheatGetAllGears();
  void DevCheatAllPets();
  void DevCheatItems(int amount);
  void GenerateRunLoots(const ProgressionLootsConfig& lootsConfig, int corruptionLevel, int runsAmount,
                        bool isVictory, int completionPercentage);

  // As somebody would who buys whatever he can.
  void UseAllAvailableResources(int skillTreeStep);
  void MaxLevelUpCharacter();
  void OpenAvailableCapsules();
  void EquipAndLevelUpGear();

  // Runs that nobody plays.

  void SimulateFailedRun(const RunComponentsConfig& runComponents, int corruptionLevel,
                         int completionPercentage);
  void SimulateCompletedRun(const RunComponentsConfig& runComponents, int corruptionLevel);

  // How many days of play the next fracture level takes. Nothing is saved meanwhile.
  void GenerateFarmResourcesToSkipChapter(int chapterIndex);
  void CalculateFarmDaysToNextFractureLevel();
  void GenerateOneDayOfFarm(int ascensionLevel, int accumulatedFarmDays);
  void UpdateTotalDaysOfFarm();

  // In a run.

  void SetTimescale(int timescale);
  void IncreaseTimescale();
  void ResetTimescale();
  void HealBackToFull();
  void DoubleHp();
  void DoubleDamage();
  void ResetDamageAndHpBonuses();

  void OnCreated() override;

 private:
  TrackersAndHiddenMissions toSkipTutorial, toSkipReaperIntro, toSkipToEndGame;
  std::vector<TrackersAndHiddenMissions> toSkipLevels;  // by level of the story, then of the fractures
  Ref<CashShopItemConfig> bigShardsPack;                // that all spare crystals go into
  Ref<InventoryItemResourceConfig> bronzePurifier, goldPurifier;
  Ref<GearCapsuleConfig> bronzeCapsule, goldCapsule;
  Ref<ProgressionLootsConfig> standardRunLoots, dailyModeLoots;
  std::vector<int> daysOfFarmPerFractureLevel;
  int fractureRunsAmountPerDayOfFarm = 0, dailyRunsAmountPerDayOfFarm = 0;

  int totalDaysOfFarm = 0;
  int currentTotalDaysOfFarm = 0, currentAccumulatedDaysOfFarm = 0;  // these begin anew every week
  int timescaleId = -1;                                              // none
  int currentTimescale = 1;
  float currentHpBonus = 0, currentDamageBonus = 0;

  int LastLevel() const { return static_cast<int>(toSkipLevels.size()) - 1; }
  using Chapters = std::vector<std::shared_ptr<StoryModeChapterController>>;
  void FinishChapter(const Chapters& chapters, int level, GameMode mode);
  void FinishFractureLevel(int level);
  void GenerateLootsOfLevel(int level);
  void ClaimFractureLevel(int index);
  void GenerateRunsOfFarm(int level, int days);
  void TellFarmedRun(int level);
  Routine SimulateFarm();
};

}  // namespace game
