// What missions count, in which runs, and that they pay once.
#include <fmt/format.h>

#include "engine/clock.h"
#include "engine/template.h"
#include "game/combat/runes/affix_core.h"
#include "game/core/terms/settings.h"
#include "game/fighters/enemies/enemy_config.h"
#include "game/fighters/fight/fighters_manager.h"
#include "game/fighters/fighter_entity.h"
#include "game/live/game_metrics.h"
#include "game/live/missions/achievements_controller.h"
#include "game/live/missions/beginner_journey_controller.h"
#include "game/live/missions/hidden_missions_controller.h"
#include "game/live/missions/mission_controller.h"
#include "game/live/missions/periodic_missions_controller.h"
#include "game/live/modes/story_mode_config.h"
#include "game/live/modes/story_mode_controller.h"
#include "game/pets_and_trees/pets_controller.h"
#include "game/progression/character_progression_controller.h"
#include "game/progression/gear_capsule_config.h"
#include "game/progression/gear_system_controller.h"
#include "game/progression/guild_controller.h"
#include "game/progression/progression_manager.h"
#include "game/run/run_manager.h"
#include "game/run/run_specific_config.h"
#include "game/save/full_save.h"
#include "tests/game/ui/screens_fixture.h"

namespace game {
namespace {

using namespace engine;

// The running game, and a run of a chapter when a test wants one.
class MissionsTest : public ScreensTest {
 protected:
  template <class T>
  static Ref<T> Load(const std::string& key) {
    return Assets::Current().Load<T>(key);
  }
  // The fields stand behind the id.
  Ref<MissionConfig> Author(const std::string& fields) {
    std::string key = "Mission" + std::to_string(++_authored);
    Assets::Current().AddJson(key, "{\"" + key + R"(": {"type": "MissionConfig", "_id": ")" + key +
                                       R"(", "localizedDescription": "Missions/Hidden", )" + fields + "}}");
    return Load<MissionConfig>(key);
  }
  static void Tell(GameMetricType type, const AGameMetricSpecifications& specifications,
                   const GameMetricContext* context = nullptr) {
    Managers::GameMetrics->HandleEvent(type, specifications, context);
  }
  // As the story does it, which begins with the introduction.
  void Begin(const char* chapter) {
    for (const char* told : {"BeatIntroduction", "SawSigns"})
      if (!Has(told)) Give(told);
    const auto& config = *Load<StoryModeChapterConfig>(chapter);
    ASSERT_TRUE(Managers::Run->StartRun(config.RunComponentsConfig,
                                        {.DifficultyAscensionLevel = config.DifficultyAscensionLevel(),
                                         .RewardsAscensionLevel = config.RewardsAscensionLevel(),
                                         .SkipEnterPortalCutscene = true}));
    for (int i = 0; i < 200 && !Managers::Run->CurrentRoomStartTime; ++i) Run(0.1);  // over the map
    ASSERT_TRUE(Managers::Run->CurrentRoomStartTime);
  }
  void End(bool isVictory) {
    isVictory ? Managers::Run->RunEndWin() : Managers::Run->RunEndDefeat(false);
    Run(5);
    Managers::Run->ValidateRunResult(false);  // as the end of the screen with the loot does
    Run(3);
    ASSERT_EQ(Managers::Run->CurrentRunState(), CurrentRunState::None);
  }
  void Kill(const char* enemy) {
    auto config = Load<EnemyConfig>(enemy);
    Managers::Fighters->SpawnEnemy(
        {.EnemyConfig = config, .EnemyArchetype = config->Archetype(), .SpawnPosition = {}},
        {.HasSpawnAnimation = false, .HasAggro = false, .RegisterInRoom = false});
    Managers::Fighters->DealDamagesToFighter(
        {.Target = Managers::Fighters->Fighters().back(), .Amount = 1'000'000});
    Run(0.1);
  }

 private:
  int _authored = 0;
};

TEST_F(MissionsTest, ATypeFilterPassesWhatItAsksFor) {
  auto gear = [](const char* rarity) {
    return Managers::Progression->Gear->LootGear(Load<GearRarityConfig>(rarity),
                                                 Load<InventoryItemGearConfig>("ConjurerHat"));
  };
  EnemyKilledGameMetricSpecifications mite(Load<EnemyConfig>("GrubConfig")),
      spitter(Load<EnemyConfig>("SpitterConfig")), warden(Load<EnemyConfig>("WardenConfig"));
  const auto& marrow = (Give("Marrow"), *Managers::Progression->Inventory->Find("Marrow"));
  ObtainedResourceMetricSpecifications found(marrow, InventoryType::InRun, 1),
      taken(marrow, InventoryType::Normal, 1);
  UpdatedGearMetricSpecifications worn({gear("EpicGear"), gear("LegendaryGear"), gear("CommonGear")});
  ReviveGameMetricSpecifications other;
  UsedAttributePillarGameMetricSpecifications pillar(School::Ice);
  OpenCapsuleMetricSpecifications bundle(Load<GearCapsuleConfig>("Bundle"), 1);
  SimultaneousGearsEquippedMetricSpecifications pair(1, {RarityBaseEnum::Epic, RarityBaseEnum::Common});
  CompletePeriodicMissionGameMetricSpecifications errand(1, PeriodType::Daily);
  AffixContext frost(nullptr, Load<AffixConfig>("FrostRune"), 0);
  EquippedAffixGameMetricSpecifications rune(frost);
  auto& pets = *Managers::Progression->Pets;
  auto& bung = *pets.BattlePets.At("HasBung");
  PetStarUpGameMetricSpecifications star(bung, 1);
  Give("HasBung");
  Managers::Progression->Guild->CurrentCharacter()->EquipBattlePet(&bung, 0);
  pets.BattlePetSlots[0]->CurrentLevel = 3;
  UpdatedBattlePetsMetricSpecifications team(pets.CurrentlyFilledBattlePetSlots());

  struct Case {
    const char* filter;
    std::vector<const AGameMetricSpecifications*> passes, stops;
  };
  for (
      const auto& [filter, passes, stops] : std::vector<Case>{
          {R"(EnemyKilled", "filterBoss": true)", {&mite, &spitter}, {&warden, &other}},
          {R"(EnemyKilled", "filterEnemy": true, "validEnemies": ["GrubConfig"])", {&mite}, {&spitter}},
          {R"(EnemyKilled", "filterArchetype": true, "validArchetypes": ["SpitterFamily"])",
           {&spitter},
           {&mite}},
          {R"(EnemyKilled", "filterSchool": true, "validSchools": ["Mist"])", {&spitter}, {&mite}},
          {R"(ObtainedResource", "filterResource": false)", {&found, &taken}, {&mite}},
          {R"(ObtainedResource", "filterInventoryType": true, "validInventoryTypes": ["Normal"])",
           {&taken},
           {&found}},
          {R"(ObtainedResource", "filterResource": true, "validResources": ["SoapItem"])",
           {},
           {&found, &taken}},
          // Legendary is more than Epic, and None is no number.
          {R"(UpdatedGear", "requiresGearOfRarity": true, "minimumRarity": "Epic", "gearOfRarityAmount": 2)",
           {&worn},
           {}},
          {R"(UpdatedGear", "requiresGearOfRarity": true, "minimumRarity": "Legendary", "gearOfRarityAmount": 2)",
           {},
           {&worn}},
          {R"(UpdatedGear", "requiresGearWithLevel": true, "minimumLevel": 1, "gearOfLevelAmount": 1)",
           {},
           {&worn}},
          {R"(EquippedAffix", "filterSchool": true, "validSchools": ["Ice"])", {&rune}, {&other}},
          {R"(EquippedAffix", "filterRarity": true, "validRarities": ["Epic"])", {}, {&rune}},
          {R"(UsedAttributePillar", "filterSchool": true, "validSchools": ["Ice"])", {&pillar}, {}},
          {R"(UsedAttributePillar", "filterSchool": true, "validSchools": ["Mist"])", {}, {&pillar}},
          {R"(OpenCapsule", "filterRarity": true, "validRarities": ["Rare"])", {&bundle}, {}},
          {R"(OpenCapsule", "filterRarity": true, "validRarities": ["Epic"])", {}, {&bundle}},
          {R"(SimultaneousGearsEquipped", "filterRarity": true, "minimumRarity": "Epic")", {&pair}, {}},
          {R"(SimultaneousGearsEquipped", "filterRarity": true, "minimumRarity": "Epic", "minimumRarityRequiredForAllGear": true)",
           {},
           {&pair}},
          {R"(PetStarUp", "filterPet": true, "validPets": ["BungPet"])", {&star}, {}},
          {R"(PetStarUp", "filterPet": true, "validPets": ["DarnPet"])", {}, {&star}},
          {R"(UpdatedBattlePets", "requiresPetsWithLevel": true, "minimumLevel": 3, "petsWithLevelAmount": 1)",
           {&team},
           {}},
          {R"(UpdatedBattlePets", "requiresPetsWithStarLevel": true, "minimumStarLevel": 1, "petsWithStarLevelAmount": 1)",
           {},
           {&team}},
          {R"(CompletePeriodicMission", "filterPeriodType": true, "validPeriods": ["DailyPeriod"])",
           {&errand},
           {}},
          {R"(CompletePeriodicMission", "filterPeriodType": true, "validPeriods": ["WeeklyPeriod"])",
           {},
           {&errand}}}) {
    std::string type = std::string(filter).substr(0, std::string(filter).find('"'));
    auto mission = Author("\"metricType\": \"" + type + R"(", "typeSpecificationsFilter": {"type": ")" +
                          std::string(filter).insert(type.size(), "SpecificationsFilter") + "}");
    for (const auto* event : passes) EXPECT_TRUE(mission->TypeFilter().Validates(*event)) << filter;
    for (const auto* event : stops) EXPECT_FALSE(mission->TypeFilter().Validates(*event)) << filter;
  }
}

TEST_F(MissionsTest, AContextFilterChoosesTheRuns) {
  GameMetricContext story, typed;
  story.RandomSeed = true;
  story.AreaIndex = 1;
  story.AscensionLevel = 2;
  story.SpecificConfig = Load<RunSpecificConfig>("Chapter3Run");
  struct Case {
    const char* filter;
    bool outside, inStory, inTypedRun;
  };
  for (auto [filter, outside, inStory, inTypedRun] :
       {Case{R"()", false, true, false},
        {R"("filterRandomSeed": false)", true, true, true},
        {R"("shouldSeedBeRandom": false)", false, false, true},
        {R"("filterAreaIndex": true, "validAreaIndexes": [1, 3])", false, true, false},
        {R"("filterRandomSeed": false, "filterAscensionLevel": true, "minAscensionLevel": 2)", false, true,
         false},
        {R"("filterAscensionLevel": true, "minAscensionLevel": 3)", false, false, false},
        {R"("filterGameMode": true, "validGameModes": ["Event"])", false, false, false},
        {R"("filterRunSpecifics": true, "validRunSpecifics": ["Chapter3Run"])", false, true, false},
        {R"("filterRunSpecifics": true, "validRunSpecifics": ["Chapter2Run"])", false, false, false},
        {R"("filterClass": true, "validClasses": ["CharacterTeral"])", false, false, false}}) {
    auto mission = Author(R"("metricType": "Revive", "contextFilter": {)" + std::string(filter) + "}");
    EXPECT_EQ(mission->ContextFilter().Validates(nullptr), outside) << filter;
    EXPECT_EQ(mission->ContextFilter().Validates(&story), inStory) << filter;
    EXPECT_EQ(mission->ContextFilter().Validates(&typed), inTypedRun) << filter;
  }
}

TEST_F(MissionsTest, ProgressAddsUpOrKeepsItsBest) {
  struct Case {
    const char* type;
    std::vector<int> told;
    int progress, updates;
  };
  for (const auto& [type, told, progress, updates] :
       {Case{"Accumulative", {8, 5, 1}, 10, 2},
        {"KeepHighest", {7, 3}, 7, 2},
        {"Accumulative", {1, std::numeric_limits<int>::max()}, 10, 2}}) {
    int heard = 0;
    MissionController mission(
        Author(
            R"("metricType": "LevelUpGear", "valueRequired": 10, "contextFilter": {"filterRandomSeed": false},
                  "progressType": ")" +
            std::string(type) + "\""),
        nullptr, Handler<>(&listener, [&] { ++heard; }));
    for (int value : told)
      mission.HandleGameMetricEvent(GameMetricType::LevelUpGear, LevelUpGearGameMetricSpecifications(value),
                                    nullptr);
    mission.HandleGameMetricEvent(GameMetricType::SalvageGear, SalvageGearGameMetricSpecifications(9),
                                  nullptr);
    EXPECT_EQ(mission.CurrentProgress(), progress) << type;
    EXPECT_EQ(heard, updates) << type;
  }
}

TEST_F(MissionsTest, ATrackerThatThePlayerHasNeedsNotBeObtainedAgain) {
  auto config = Author(
      R"("metricType": "ObtainedResource", "contextFilter": {"filterRandomSeed": false}, "typeSpecificationsFilter":
         {"type": "ObtainedResourceSpecificationsFilter", "filterResource": true, "validResources": ["BeatChapter1"]})");
  EXPECT_FALSE(MissionController(config).IsValidated());
  Give("BeatChapter1");
  EXPECT_TRUE(MissionController(config).IsValidated());
}

TEST_F(MissionsTest, ASceneThatWasWatchedWithoutTheMissionIsDone) {
  auto hearMrLint = [] { return Managers::Progression->BeginnerJourney->Missions.at(5); };
  ASSERT_EQ(hearMrLint()->Id(), "StepMrLint");
  Restart();
  EXPECT_FALSE(hearMrLint()->IsValidated());
  Managers::Progression->Inventory->SetCutsceneAsWatched(
      *Load<InventoryItemCutsceneUnlockerConfig>("SawMrLintsMap"));
  Restart();
  EXPECT_TRUE(hearMrLint()->CanRewardsBeClaimed());
}

TEST_F(MissionsTest, AChapterThatIsWonOpensTheNextAndPaysOnce) {
  auto chapter = [](int index) { return Managers::Progression->StoryMode->Chapters.at(index); };
  auto win = [&] { return chapter(0)->RewardMissions.front(); };
  EXPECT_TRUE(chapter(0)->IsUnlocked());
  EXPECT_FALSE(chapter(1)->IsUnlocked());
  EXPECT_EQ(win()->GenerateDescription(), "Finish \"Somebody Left the Gate Open\".");

  Begin("Chapter1");
  End(false);
  EXPECT_EQ(win()->GetRewardState(), RewardState::Locked);
  Begin("Chapter1");
  End(true);
  Restart();
  EXPECT_TRUE(chapter(0)->IsCompleted());
  EXPECT_TRUE(chapter(1)->IsUnlocked());
  EXPECT_FALSE(chapter(1)->IsCompleted());
  EXPECT_TRUE(Managers::Progression->StoryMode->HasStoryMissionRewardsToClaim());
  EXPECT_FALSE(Managers::Progression->StoryMode->HasNightmareMissionsRewardsToClaim());

  int before = Has("Crystals");
  for (int time = 0; time < 2; ++time) {
    win()->ClaimRewards("Story", false, false);
    win()->ClaimRewards("Story", false, false);
    Restart();
  }
  EXPECT_EQ(Has("Crystals"), before + 30);
  EXPECT_FALSE(Managers::Progression->StoryMode->HasStoryMissionRewardsToClaim());
}

TEST_F(MissionsTest, NightmareOpensWithItsFirstChapter) {
  const auto& story = *Managers::Progression->StoryMode;
  const auto& act = *story.Config->Acts.front();
  EXPECT_TRUE(story.IsActUnlocked(act, StoryDifficultyMode::Normal));
  EXPECT_FALSE(story.IsActUnlocked(act, StoryDifficultyMode::Nightmare));
  Give("BeatChapter4");
  EXPECT_TRUE(story.IsActUnlocked(act, StoryDifficultyMode::Nightmare));
  EXPECT_EQ(story.GetActForChapter(*story.NightmareChapters.back(), StoryDifficultyMode::Nightmare).Get(),
            &act);
  EXPECT_EQ(story.NightmareChapters.back()->Config->DifficultyAscensionLevel(), 7);
}

TEST_F(MissionsTest, WhatFallsInAFightIsCountedByWhoeverIsOpen) {
  auto ladder = [](AchievementType type) {
    return Managers::Progression->Achievements->MissionsByType.At(type);
  };
  auto daily = [] {
    return Managers::Progression->PeriodicMissionsGlobal->PeriodicMissions.At(PeriodType::Daily);
  };
  Give("BeatIntroduction");
  Kill("GrubConfig");  // in the training room nothing counts
  Begin("Chapter1");
  Kill("GrubConfig");  // and the board hangs only after the second chapter
  Give("BeatChapter2");
  Kill("GrubConfig");
  Kill("WardenConfig");
  Restart();
  Kill("GrubConfig");
  EXPECT_EQ(ladder(AchievementType::DefeatEnemies).front()->CurrentProgress(), 4);
  EXPECT_EQ(ladder(AchievementType::DefeatEnemies).back()->CurrentProgress(), 4);
  EXPECT_EQ(ladder(AchievementType::DefeatBosses).front()->CurrentProgress(), 1);
  auto mission = daily()->XpMissions.at(1);
  EXPECT_EQ(mission->CurrentProgress(), 3);
  EXPECT_FLOAT_EQ(mission->CurrentProgressPercentage(), 3.f / mission->Config->ValueRequired());
  EXPECT_TRUE(errors.empty()) << errors.front();
}

TEST_F(MissionsTest, SecretMissionsPayByThemselvesAndOnce) {
  for (int time = 0; time < 3; ++time) {
    Tell(GameMetricType::ReforgeGear, ReforgeGearGameMetricSpecifications());
    Restart();
  }
  EXPECT_EQ(Has("FineSoap"), 1);
}

TEST_F(MissionsTest, AnApprenticeIsPaidStepByStep) {
  auto journey = [] { return Managers::Progression->BeginnerJourney.Shared(); };
  int heard = 0;
  journey()->OnBeginnerJourneyStateUpdated += {&listener, [&](BeginnerJourneyController&) { ++heard; }};
  Tell(GameMetricType::LevelUpGear, LevelUpGearGameMetricSpecifications(3));  // the third step
  journey()->StepRewardsClaimed();
  EXPECT_EQ(Has("Marrow"), 0);
  EXPECT_EQ(heard, 0);

  GameMetricContext run;
  run.RandomSeed = true;
  Tell(GameMetricType::ClearedFightRoomNumber, ClearedFightRoomNumberGameMetricSpecifications(3), &run);
  EXPECT_EQ(heard, 1);
  journey()->StepRewardsClaimed();
  EXPECT_EQ(Has("Marrow"), 50);
  EXPECT_FALSE(journey()->HasRewardsToClaim());
  Tell(GameMetricType::RunWithGears, RunWithGearsGameMetricSpecifications(4), &run);
  journey()->StepRewardsClaimed();
  Restart();
  EXPECT_TRUE(journey()->HasRewardsToClaim());
  journey()->StepRewardsClaimed();
  EXPECT_EQ(Has("Marrow"), 100);

  journey()->SkipToStepIndex(99, false, true);
  EXPECT_EQ(journey()->CurrentMission(), journey()->Missions.back());
  EXPECT_FALSE(journey()->HasRewardsToClaim());
  EXPECT_EQ(Has("Crystals"), 0);
  journey()->DevCheatGoToPreviousStep();
  EXPECT_FALSE(journey()->Missions.back()->AreRewardsClaimed());
  EXPECT_EQ(journey()->Missions.back()->CurrentProgress(), 0);
}

// Ladders may be rebuilt between two versions of the game.
TEST_F(MissionsTest, ARungKeepsItsProgressWhereverItStands) {
  Assets::Current().AddJson("ladders", R"({
    "Before": {"type": "AchievementsConfig", "missionsByType": [{"achievementType": "DefeatEnemies", "missions": ["LadderEnemies2", "LadderEnemies1"]}]},
    "After": {"type": "AchievementsConfig", "missionsByType": [
      {"achievementType": "DefeatBosses", "missions": ["LadderBosses1"]},
      {"achievementType": "DefeatEnemies", "missions": ["LadderEnemies3", "LadderEnemies1", "LadderEnemies2"]}]}})");
  auto before = MakeShared<AchievementsController>(nullptr, Load<AchievementsConfig>("Before"));
  const auto& ladder = before->MissionsByType.At(AchievementType::DefeatEnemies);
  EXPECT_EQ(ladder.front()->Id(), "LadderEnemies1");
  ladder.front()->DevCheatValidateMission();
  before->ClaimMissions(MissionsToClaim(ladder));
  EXPECT_EQ(Has("Crystals"), 20);

  auto saved = before->ToSerializable();
  auto after = MakeShared<AchievementsController>(&saved, Load<AchievementsConfig>("After"));
  std::string shown;
  for (const auto& mission : after->AllMissions())
    shown +=
        fmt::format("{} {} {}, ", mission->Id(), mission->CurrentProgress(), mission->AreRewardsClaimed());
  EXPECT_EQ(
      shown,
      "LadderBosses1 0 false, LadderEnemies1 200 true, LadderEnemies2 0 false, LadderEnemies3 0 false, ");
  before->Dispose();
  after->Dispose();
}

class BoardsTest : public MissionsTest {
 protected:
  BoardsTest() {
    now = DateTime(2024, 5, 6, 12);  // a Monday
    Managers::Progression->Initialize({});
    Give("BeatChapter2");
  }
  static PeriodicMissionsController& Board(PeriodType period) {
    return *Managers::Progression->PeriodicMissionsGlobal->PeriodicMissions.At(period);
  }
};

TEST_F(BoardsTest, ADayBeginsAtFourAndAWeekOnWednesday) {
  struct Case {
    int hours;  // since then
    int dailyMarks, weeklyMarks;
  };
  for (auto [hours, dailyMarks, weeklyMarks] : {Case{15, 30, 30}, {17, 0, 30}, {41, 0, 0}})
    for (bool restarts : {false, true}) {
      auto monday = now;
      for (auto period : {PeriodType::Daily, PeriodType::Weekly}) {
        auto task = Board(period).XpMissions.front();
        task->DevCheatValidateMission();
        Board(period).ClaimMissionReward(task);
      }
      now = now + Duration::OfHours(hours);
      if (restarts)
        Restart();
      else
        Give("Soap");  // whatever happens
      EXPECT_EQ(Has("Marks"), dailyMarks) << hours;
      EXPECT_EQ(Has("WeeklyMarks"), weeklyMarks) << hours;
      EXPECT_EQ(Board(PeriodType::Daily).XpMissions.front()->AreRewardsClaimed(), dailyMarks > 0) << hours;
      EXPECT_EQ(Board(PeriodType::Weekly).RewardMissions.front()->CurrentProgress(), weeklyMarks) << hours;

      now = monday + Duration::OfDays(7);
      Restart();
    }
}

TEST_F(BoardsTest, TasksBringMarksAndMarksBringRewards) {
  auto& board = Board(PeriodType::Daily);
  for (int task : {0, 2}) board.XpMissions[task]->DevCheatValidateMission();
  EXPECT_TRUE(board.HasXpMissionToClaim());
  for (int time = 0; time < 2; ++time) board.ClaimAllXpMissions();
  EXPECT_EQ(Has("Marks"), 60);
  EXPECT_FALSE(board.HasXpMissionToClaim());
  EXPECT_FALSE(board.XpMissions[1]->AreRewardsClaimed());

  for (int time = 0; time < 2; ++time) board.ClaimAllRewardMissions();
  EXPECT_EQ(Has("Marrow"), 60);
  EXPECT_EQ(Has("Soap"), 1);

  // With all steps reached, what is left to do is closed and gives nothing.
  Give("Marks", 90);
  board.XpMissions[1]->DevCheatValidateMission();
  board.XpMissions[3]->DevCheatValidateMission();
  board.ClaimMissionReward(board.XpMissions[1]);
  board.ClaimMissionReward(board.XpMissions[3]);
  EXPECT_EQ(Has("Marks"), 180);
  EXPECT_FALSE(board.HasXpMissionToClaim());
  EXPECT_TRUE(board.HasRewardsMissionToClaim());
}

}  // namespace
}  // namespace game
