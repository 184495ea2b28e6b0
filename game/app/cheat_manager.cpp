#include "game/app/cheat_manager.h"

#include <fmt/format.h>

#include <cmath>
#include <numeric>

#include "engine/log.h"
#include "engine/rounding.h"
#include "engine/template.h"
#include "engine/world.h"
#include "game/app/env.h"
#include "game/app/saves/save_manager.h"
#include "game/app/shop/cash_shop_manager.h"
#include "game/core/collections.h"
#include "game/core/managers.h"
#include "game/core/tables/data_tables_manager.h"
#include "game/core/terms/game_mode.h"
#include "game/core/time/time_scale_manager.h"
#include "game/fighters/fighter_entity.h"
#include "game/live/game_metrics.h"
#include "game/live/idle_rewards_controller.h"
#include "game/live/missions/beginner_journey_controller.h"
#include "game/live/missions/hidden_missions_controller.h"
#include "game/live/missions/periodic_missions_controller.h"
#include "game/live/modes/fracture_mode_config.h"
#include "game/live/modes/fracture_mode_controller.h"
#include "game/live/modes/story_mode_config.h"
#include "game/live/modes/story_mode_controller.h"
#include "game/pets_and_trees/affixes_progression_controller.h"
#include "game/pets_and_trees/pet_skin_config.h"
#include "game/pets_and_trees/pets_controller.h"
#include "game/pets_and_trees/skill_tree_progression_controller.h"
#include "game/player/player_manager.h"
#include "game/progression/ascension_controller.h"
#include "game/progression/character_progression_config.h"
#include "game/progression/gear_capsule_config.h"
#include "game/progression/gear_system_controller.h"
#include "game/progression/guild_controller.h"
#include "game/progression/item_kinds.h"
#include "game/progression/progression_manager.h"
#include "game/progression/progression_state.h"
#include "game/run/progression_loots_config.h"
#include "game/run/room_setup_config.h"
#include "game/run/run_components_config.h"

namespace game {

using namespace engine;

REGISTER_TYPE(CheatManager);

namespace {

constexpr int LastNightmare = 7, WholeSkillTree = 26;
constexpr float RunTime = 600, FarmedRunTime = 300, Bonus = 100;
constexpr int LastRoom = 13, HalfOfRun = 50;  // percents
constexpr int IdleMinutesPerDay = 1200, DaysPerWeek = 7;

const ProgressionManager& Progression() { return *Managers::Progression; }

void Add(const IUniquelyIdentifiedObject& item, int amount = 1) {
  Progression().Inventory->UpdateItemAmount(item.Id(), amount, false);
}

GameMetricContext ContextOf(GameMode mode, int level, const Ref<RunSpecificConfig>& specifics = {}) {
  return {.Character = Progression().Guild->CurrentCharacter(),
          .RandomSeed = true,
          .AscensionLevel = level,
          .GameMode = mode,
          .SpecificConfig = specifics};
}

// A room is a fight when any of its options is one.
bool IsFight(const RoomDefinition& room) {
  auto isFight = [](const auto& setup) { return setup->RoomType() == RoomType::Fight; };
  return std::ranges::any_of(room.RoomSetups, isFight) ||
         std::ranges::any_of(room.RoomSetupRunPools(), [&](const auto& pool) {
           return std::ranges::any_of(pool.RoomSetupRunPool()->PoolEntries, isFight);
         });
}

int CountFightRooms(const RunBlueprintConfig& blueprint) {
  int count = 0;
  for (const auto& area : blueprint.AreasConfig())
    for (const auto& part : area.SubAreas())
      for (const auto& group : part.RoomGroups()->RoomsGroups)
        count += static_cast<int>(std::ranges::count_if(group.RoomsDefinitions, IsFight));
  return count;
}

void TellRun(const RunComponentsConfig& run, int level, bool isVictory, int lastRoom, int fightsWon) {
  auto context = ContextOf(run.Specifics()->GameMode(), level, run.Specifics());
  auto& metrics = *Managers::GameMetrics;
  metrics.HandleEvent(GameMetricType::RunFinished,
                      RunFinishedGameMetricSpecifications(isVictory, 1, lastRoom, RunTime, run.Blueprint()),
                      &context);
  metrics.HandleEvent(GameMetricType::ClearedFightRoomNumber,
                      ClearedFightRoomNumberGameMetricSpecifications(fightsWon), &context);
}

void AddFirst(const std::vector<RewardConfig>& rewards) {
  if (!rewards.empty()) Add(*rewards.front().RewardItem());
}

void GetPeriodicRewards(PeriodType period, int times) {
  if (const auto* board = Progression().PeriodicMissionsGlobal->PeriodicMissions.Find(period))
    (*board)->DevCheat_GetRewardsWithoutValidating(times);
}

void BeatAscension(int level) {
  Managers::Progression->GetCurrentCharacterExplorationProgression().MaxAscensionBeaten = level;
}

}  // namespace

void CheatManager::OnCreated() {
  if (EnvUtils::GetCurrentBuildType() == BuildType::Dev.InternalName)
    Managers::CheatManager = this;
  else
    Destroy(Owner());
}

// Further on in the game.

void CheatManager::SkipStep(const TrackersAndHiddenMissions& step) {
  const auto& progression = Progression();
  for (const auto& tracker : step.trackers) {
    Add(*tracker);
    if (auto scene = progression.Inventory->GetCutsceneUnlocker(tracker->Id())) scene->WatchedCutscene();
  }
  for (const auto& mission : progression.HiddenMissions->Missions)
    if (Contains(step.hiddenMissions, mission->Id(), [](const auto& done) { return done->Id(); }))
      mission->DevCheatValidateAndClaimRewards(false);
  if (step.skipBeginnerJourney)
    progression.BeginnerJourney->DevCheatCompleteUpToStep(step.beginnerJourneyStepIndex);
}

void CheatManager::SkipLevel(int levelIndex, bool useLoots) {
  if (levelIndex == LastNightmare + 1)
    SkipReaperIntroduction(false);
  else if (levelIndex > 0)
    SkipLevel(levelIndex - 1, false);
  else
    SkipTutorial();

  SkipStep(toSkipLevels.at(levelIndex));
  BeatAscension(levelIndex);
  const auto& story = *Progression().StoryMode;
  FinishChapter(story.Chapters, levelIndex, GameMode::Story);
  FinishChapter(story.NightmareChapters, levelIndex, GameMode::StoryNightmare);
  FinishFractureLevel(levelIndex);
  if (levelIndex == 3) GetPeriodicRewards(PeriodType::Daily, 1);
  if (levelIndex == 4) GetPeriodicRewards(PeriodType::Weekly, 1);
  if (useLoots) UseAllAvailableResources(levelIndex);
  Managers::CashShop->SetAllProductsAsPushedAsPopup();
}

void CheatManager::FinishChapter(const Chapters& chapters, int level, GameMode mode) {
  auto found = std::ranges::find(
      chapters, level, [](const auto& chapter) { return chapter->Config->DifficultyAscensionLevel(); });
  if (found == chapters.end()) return;
  const auto& run = (*found)->Config->RunComponentsConfig;
  auto context = ContextOf(mode, level, run.Specifics());
  Managers::GameMetrics->HandleEvent(
      GameMetricType::RunFinished,
      RunFinishedGameMetricSpecifications(true, 1, LastRoom, RunTime, run.Blueprint()), &context);
  (*found)->DevCheat_ValidateMissionsAndClaimChapterRewards();
  GenerateLootsOfLevel(level);
}

void CheatManager::FinishFractureLevel(int level) {
  const auto& fractures = *Progression().FractureMode;
  auto found = std::ranges::find(fractures.Levels, level,
                                 [](const auto& fracture) { return fracture->Config->FractureDifficulty; });
  if (found == fractures.Levels.end()) return;
  auto context = ContextOf(GameMode::Fracture, level, (*found)->Config->RunSpecifics);
  Managers::GameMetrics->HandleEvent(
      GameMetricType::RunFinished,
      RunFinishedGameMetricSpecifications(true, 1, LastRoom, RunTime, fractures.Config->RunBlueprint),
      &context);
  (*found)->DevCheat_ValidateMissionsAndClaimLevelRewards();
  GenerateLootsOfLevel(level);
}

void CheatManager::GenerateLootsOfLevel(int level) {
  GenerateRunLoots(*standardRunLoots, level, std::max(1, level / 2), true, HalfOfRun);
}

void CheatManager::SkipReaperIntroduction(bool useLoots) {
  SkipLevel(LastNightmare, useLoots);
  SkipStep(toSkipReaperIntro);
  Managers::CashShop->SetAllProductsAsPushedAsPopup();
}

void CheatManager::SkipToEndGame() {
  SkipLevel(LastLevel(), false);
  SkipStep(toSkipToEndGame);
  const auto& progression = Progression();
  progression.Guild->DevCheatFullLevelUp();
  progression.AffixesProgression->DevCheatPurchaseAllUpgrades();
  progression.SkillTreeProgression->DevCheatPurchaseAllUpgradesUntilAscensionLevel(WholeSkillTree, false);
  DevCheatGetAllGears();
  DevCheatAllPets();
  progression.Gear->CheatLevelUpGearSlots();
  Managers::CashShop->SetAllProductsAsPushedAsPopup();
}

// More of everything.

void CheatManager::DevCheatGetAllGears() {
  const auto& tables = *Managers::DataTables;
  for (const auto& gear : tables.Gears->Data())
    for (const auto& rarity : tables.GearRarities->Data())
      if (Contains(gear->ValidRarities, rarity->Rarity)) Progression().Gear->LootGear(rarity, gear);
}

void CheatManager::DevCheatAllPets() {
  const auto& pets = *Progression().Pets;
  for (const auto& [id, pet] : pets.BattlePets) {
    if (!pet->IsUnlocked()) Add(*pet->Config()->Skin()->Unlocker());
    pet->DevCheatMaxLevel();
  }
  for (const auto& place : pets.BattlePetSlots) place->DevCheatMaxLevel();
}

void CheatManager::DevCheatItems(int amount) {
  using enum TechnicalInventoryItemType;
  for (const auto& item : Managers::DataTables->InventoryItems->Data()) {
    auto type = item->TechnicalItemType();
    bool isStacked = type == Capsule || type == Resource || type == RechargingResource;
    if (isStacked && item->AnalyticsName() != "BattlePassXp") Add(*item, amount);
  }
}

void CheatManager::GenerateRunLoots(const ProgressionLootsConfig& lootsConfig, int corruptionLevel,
                                    int runsAmount, bool isVictory, int completionPercentage) {
  OrderedMap<std::string, std::pair<Ref<IRewardItem>, int64_t>> loots;
  for (const auto& kind : lootsConfig.GenerateLoots(corruptionLevel))
    for (const auto& [item, amount] : kind) {
      if (!item || amount <= 0) continue;
      auto& sum = loots[item->Id()];
      sum = {item, sum.second + amount};
    }
  std::vector<ProgressionManager::Reward> rewards;
  for (const auto& [id, loot] : loots) {
    int64_t amount = loot.second * runsAmount;
    if (!isVictory) amount = (amount * completionPercentage + 99) / 100;
    rewards.emplace_back(loot.first, Saturated(2 * amount));
  }
  Managers::Progression->ClaimRewards(rewards, false, "", false);
}

void CheatManager::UseAllAvailableResources(int skillTreeStep) {
  const auto& costs = bigShardsPack->CostConfig();
  auto cost =
      std::ranges::find(costs, PurchaseMethod::InGameCurrency, &CashShopItemCostConfig::PurchaseMethod);
  auto& inventory = *Progression().Inventory;
  if (cost != costs.end()) {
    const auto& currency = *cost->PurchaseCurrency();
    if (int packs = inventory.AmountOf(currency.Id()) / cost->PurchaseCost(); packs > 0) {
      Add(currency, -packs * cost->PurchaseCost());
      const auto& shards = bigShardsPack->Rewards().front();
      Managers::Progression->ClaimReward(shards.RewardItem(), packs * shards.RewardAmount(), false, "",
                                         false);
    }
  }
  Progression().SkillTreeProgression->DevCheatPurchaseAllUpgradesUntilAscensionLevel(skillTreeStep, true);
  MaxLevelUpCharacter();
  OpenAvailableCapsules();
  Progression().Gear->AutoMergeGear(RarityBaseEnum::Mythic, false);
  EquipAndLevelUpGear();
}

void CheatManager::MaxLevelUpCharacter() {
  const auto& guild = *Progression().Guild;
  while (guild.CanStarUpCurrentCharacter()) guild.CurrentCharacter()->StarUp(guild.Config->StarUpCosts);
}

void CheatManager::OpenAvailableCapsules() {
  auto open = [](const auto& capsule, const auto& purifier) {
    int amount = Progression().Inventory->AmountOf(purifier->Id());
    if (amount > 0) Progression().Gear->OpenCapsules(capsule, {purifier, 1}, amount, true);
  };
  open(bronzeCapsule, bronzePurifier);
  open(goldCapsule, goldPurifier);
}

void CheatManager::EquipAndLevelUpGear() {
  auto& gear = *Progression().Gear;
  auto& character = *Progression().Guild->CurrentCharacter();
  for (const auto& slot : character.Config->AvailableGearSlots) {
    GearPtr best;
    for (const auto& [id, piece] : gear.Gears)
      if (piece->Slot() == slot && (!best || OrderOf(piece->Rarity()) > OrderOf(best->Rarity())))
        best = piece;
    if (best) character.EquipGear(best, false);
  }
  for (bool hasUpgraded = true; hasUpgraded;) {
    hasUpgraded = false;
    for (const auto& slot : Managers::DataTables->GearSlots->Data()) {
      if (!gear.CanGearSlotBeUpgraded(*slot)) continue;
      gear.UpgradeGearSlotLevelOnce(slot, false);
      hasUpgraded = true;
    }
  }
}

// Runs that nobody plays.

void CheatManager::SimulateFailedRun(const RunComponentsConfig& runComponents, int corruptionLevel,
                                     int completionPercentage) {
  const auto& specifics = *runComponents.Specifics();
  if (specifics.ProgressionLoots())
    GenerateRunLoots(*specifics.ProgressionLoots(), corruptionLevel, 1, false, completionPercentage);
  int reached = (completionPercentage * CountFightRooms(*runComponents.Blueprint()) + 99) / 100;
  TellRun(runComponents, corruptionLevel, false, reached, reached);
  AddFirst(specifics.AttemptRewards());
}

void CheatManager::SimulateCompletedRun(const RunComponentsConfig& runComponents, int corruptionLevel) {
  const auto& specifics = *runComponents.Specifics();
  if (specifics.ProgressionLoots())
    GenerateRunLoots(*specifics.ProgressionLoots(), corruptionLevel, 1, true, HalfOfRun);
  TellRun(runComponents, corruptionLevel, true, LastRoom, CountFightRooms(*runComponents.Blueprint()));
  AddFirst(specifics.AttemptRewards());
  AddFirst(specifics.CompletionRewards());
  auto& best = Managers::Progression->GetCurrentCharacterExplorationProgression().MaxAscensionBeaten;
  best = std::max(best, corruptionLevel);
}

// Days of farm.

void CheatManager::UpdateTotalDaysOfFarm() {
  totalDaysOfFarm = std::accumulate(daysOfFarmPerFractureLevel.begin(), daysOfFarmPerFractureLevel.end(), 0);
  Log::Info(fmt::format("Total days of farm: {}", totalDaysOfFarm));
}

void CheatManager::ClaimFractureLevel(int index) {
  const auto& levels = Progression().FractureMode->Levels;
  if (index < std::ssize(levels)) levels[index]->DevCheat_ValidateMissionsAndClaimLevelRewards();
}

void CheatManager::TellFarmedRun(int level) {
  constexpr int Area = 4, Room = 17;
  auto context = ContextOf(GameMode::Fracture, level);
  context.AreaIndex = Area;
  Managers::GameMetrics->HandleEvent(GameMetricType::RunFinished,
                                     RunFinishedGameMetricSpecifications(true, Area, Room, FarmedRunTime, {}),
                                     &context);
}

void CheatManager::GenerateRunsOfFarm(int level, int days) {
  GenerateRunLoots(*standardRunLoots, level, days * fractureRunsAmountPerDayOfFarm, true, HalfOfRun);
  GenerateRunLoots(*dailyModeLoots, level, days * dailyRunsAmountPerDayOfFarm, true, HalfOfRun);
}

void CheatManager::GenerateFarmResourcesToSkipChapter(int chapterIndex) {
  int carriedDays = 0;
  for (int level = 2; level <= chapterIndex; ++level) {
    int days = daysOfFarmPerFractureLevel.at(level);
    GenerateRunsOfFarm(level, days);
    ClaimFractureLevel(level - 1);
    GetPeriodicRewards(PeriodType::Daily, days);
    GetPeriodicRewards(PeriodType::Weekly, (carriedDays + days) / DaysPerWeek);
    carriedDays = (carriedDays + days) % DaysPerWeek;
    Progression().IdleRewards->ClaimRewardsForTime(days * IdleMinutesPerDay, false);
    TellFarmedRun(level);
    BeatAscension(level);
  }
  Log::Info(
      fmt::format("Estimated character power: {}", Progression().Guild->GetEstimatedCurrentCharacterPower()));
}

void CheatManager::GenerateOneDayOfFarm(int ascensionLevel, int accumulatedFarmDays) {
  GenerateRunsOfFarm(ascensionLevel, 1);
  GetPeriodicRewards(PeriodType::Daily, 1);
  Progression().IdleRewards->ClaimRewardsForTime(IdleMinutesPerDay, false);
  if (accumulatedFarmDays == DaysPerWeek - 1) GetPeriodicRewards(PeriodType::Weekly, 1);
}

void CheatManager::CalculateFarmDaysToNextFractureLevel() {
  Managers::SaveManager->BlockSaving(SaveBlock::Simulation);
  if (Progression().MaxAscensionBeaten() <= 1) GenerateFarmResourcesToSkipChapter(2);
  StartRoutine(SimulateFarm());
}

Routine CheatManager::SimulateFarm() {
  constexpr int HighestPower = 20000;
  const auto& progression = Progression();
  int target = progression.MaxAscensionBeaten() + 1, days = 0;
  float neededPower = progression.Ascension->GetEnemyHpBonus(target) * 100;
  auto power = [&] { return progression.Guild->GetEstimatedCurrentCharacterPower(); };
  while (neededPower > static_cast<float>(power()) && power() < HighestPower) {
    Managers::SaveManager->BlockSaving(SaveBlock::Simulation);
    GenerateOneDayOfFarm(target, currentAccumulatedDaysOfFarm);
    Log::Info("Generated resources");
    co_await NextFrame();
    UseAllAvailableResources(target + 1);
    Log::Info("Used resources");
    co_await NextFrame();
    ++days;
    ++currentTotalDaysOfFarm;
    currentAccumulatedDaysOfFarm = (currentAccumulatedDaysOfFarm + 1) % DaysPerWeek;
    Log::Info(
        fmt::format("Fracture {} progression: Days of farm: {}. Current power: {}", target, days, power()));
  }
  Log::Info(
      fmt::format("Required days of farm to beat fracture {}: {}. Total days of farm: {}. Current Power: {}",
                  target, days, currentTotalDaysOfFarm, power()));
  BeatAscension(target);
  TellFarmedRun(target);
  ClaimFractureLevel(target - 1);
  Managers::SaveManager->AllowSaving(SaveBlock::Simulation);
}

// In a run.

void CheatManager::SetTimescale(int timescale) {
  ResetTimescale();
  currentTimescale = timescale;
  timescaleId = Managers::TimeScale->AddTimeScaleModification(0, static_cast<float>(timescale));
}
void CheatManager::IncreaseTimescale() { SetTimescale(currentTimescale + 3); }
void CheatManager::ResetTimescale() {
  if (timescaleId != -1) Managers::TimeScale->RemoveTimeScaleModification(timescaleId);
  timescaleId = -1;
  currentTimescale = 1;
}

namespace {
void ChangePlayer(const AttributeType& attribute, float amount) {
  CurrentPlayerFighter()->Attributes.AddToAdditiveModifiers(attribute, amount, ModifierLifetime::Temporary);
}
}  // namespace

void CheatManager::HealBackToFull() {
  auto fighter = CurrentPlayerFighter();
  fighter->ReceiveHeal(std::trunc(fighter->Attributes[AttributeType::Hp]));
}
void CheatManager::DoubleHp() {
  ChangePlayer(AttributeType::Hp, Bonus);
  currentHpBonus += Bonus;
}
void CheatManager::DoubleDamage() {
  ChangePlayer(AttributeType::PhysicalDamage, Bonus);
  ChangePlayer(AttributeType::MagicDamage, Bonus);
  currentDamageBonus += Bonus;
}
void CheatManager::ResetDamageAndHpBonuses() {
  ChangePlayer(AttributeType::Hp, -std::exchange(currentHpBonus, 0));
  ChangePlayer(AttributeType::PhysicalDamage, -currentDamageBonus);
  ChangePlayer(AttributeType::MagicDamage, -std::exchange(currentDamageBonus, 0));
}

}  // namespace game
