// Turns what an old save held into what there is today, where that needs the loaded game.
#include <algorithm>
#include <cmath>
#include <map>

#include "engine/clock.h"
#include "engine/rounding.h"
#include "game/app/saves/save_manager.h"
#include "game/app/shop/cash_shop_manager.h"
#include "game/app/start/save_upgrade_configs.h"
#include "game/app/start/start_screen_manager.h"
#include "game/core/collections.h"
#include "game/core/managers.h"
#include "game/core/tables/data_tables_manager.h"
#include "game/live/game_metrics.h"
#include "game/live/missions/beginner_journey_controller.h"
#include "game/live/missions/hidden_missions_controller.h"
#include "game/live/modes/fracture_mode_config.h"
#include "game/live/modes/fracture_mode_controller.h"
#include "game/live/modes/story_mode_config.h"
#include "game/live/modes/story_mode_controller.h"
#include "game/pets_and_trees/global_upgrades.h"
#include "game/pets_and_trees/skill_tree_progression_controller.h"
#include "game/pets_and_trees/upgradable_elements.h"
#include "game/progression/gear_system_controller.h"
#include "game/progression/guild_controller.h"
#include "game/progression/item_kinds.h"
#include "game/progression/progression_manager.h"
#include "game/progression/progression_state.h"

namespace game {

using namespace engine;

namespace {

// What the upgrade of the file has left.

const Facts& AllFacts() { return Managers::SaveManager->VersionUpgradeExtraData; }

int IntFact(const std::string& key) {
  const auto* fact = AllFacts().Find(key);
  return fact ? std::get<int32_t>(*fact) : 0;
}

bool IsTrue(const std::string& key) {
  const auto* fact = AllFacts().Find(key);
  return fact && std::get<bool>(*fact);
}

// One for each thing of a kind.
template <class T, class Visitor>
void ForEachFact(std::string_view keyPart, const Visitor& visit) {
  for (const auto& [key, fact] : AllFacts())
    if (key.find(keyPart) != key.npos) visit(key, std::get<T>(fact));
}

// What the player has.

InventoryController& Inventory() { return *Managers::Progression->Inventory; }

template <class T>
Ref<T> Config(const char* key) {
  return Assets::Current().Load<T>(key);
}

void Add(const IUniquelyIdentifiedObject& item, int amount) {
  Inventory().UpdateItemAmount(item.Id(), amount, false);
}
void Add(const std::vector<RewardConfig>& rewards, int times) {
  for (const auto& reward : rewards)
    Add(*reward.RewardItem(), Saturated(int64_t{times} * reward.RewardAmount()));
}

// A part of one counts as a whole. What was never owned stays so.
void Rescale(const IUniquelyIdentifiedObject& item, int64_t now, int64_t before) {
  if (!Inventory().Find(item.Id())) return;
  int64_t amount = std::max(0, Inventory().AmountOf(item.Id()));
  Inventory().SetItemAmount(item.Id(), Saturated((now * amount + before - 1) / before), false);
}

// Its scene doesn't come any more.
void GrantTracker(const AInventoryItemConfig& tracker) {
  Add(tracker, 1);
  if (auto scene = Inventory().GetCutsceneUnlocker(tracker.Id())) scene->WatchedCutscene();
}

}  // namespace

void StartScreenManager::ApplySaveUpgrades() {
  auto apply = [](const char* version, void (*update)()) {
    if (AllFacts().Contains(std::string(version) + "_upgraded")) update();
  };
  apply("1.2.0", &Update_1_2_0_SaveData);
  Update_1_4_0_SaveData();
  apply("2.0.0", &Update_2_0_0_SaveData);
  apply("2.3.0", &Update_2_3_0_SaveData);
  apply("2.4.30", &Update_2_4_30_SaveData);
  apply("2.4.35", &Update_2_4_35_SaveData);
  apply("3.1.0", &Update_3_1_0_SaveData);
  apply("4.1.0", &Update_4_1_0_SaveData);
}

// What was unlocked is now told by what is owned.
void StartScreenManager::Update_1_2_0_SaveData() {
  auto holds = [](const RequiredUnlock& unlock) {
    auto key = "1.2.0_" + std::string(NameOf(unlock.UnlockType));
    return IsTrue(key + "_isUnlocked") &&
           (!unlock.CutsceneNeedsToBeWatched || IsTrue(key + "_hasUnlockCutsceneBeenWatched"));
  };
  for (const auto& entry :
       Config<SaveUpgrade_1_2_0_Config>("SaveUpgrade_1_2_0_Config")->UnlocksToTrackersMapping)
    if (std::ranges::all_of(entry.RequiredUnlocks, holds))
      for (const auto& tracker : entry.GrantedTrackers) GrantTracker(*tracker);
}

// The scene after the first chapter became two: whoever has seen it sees the second, others the first. Who
// has the second one is past this.
void StartScreenManager::Update_1_4_0_SaveData() {
  auto config = Config<SaveUpgrade_1_4_0_Config>("SaveUpgrade_1_4_0_Config");
  const auto& available = *config->MaruvaAvailableCutsceneUnlocker;
  const auto& chapterEnd = *config->NewChapter1EndCutsceneUnlocker;
  auto old = Inventory().GetCutsceneUnlocker(config->OldChapter1EndCutsceneUnlocker->Id());
  if (Inventory().Find(available.Id()) || !old) return;
  bool wasWatched = old->HasWatchedCutscene();
  Add(chapterEnd, 1);
  Add(available, 1);
  if (wasWatched) {
    Inventory().GetCutsceneUnlocker(chapterEnd.Id())->WatchedCutscene();
  } else {
    old->WatchedCutscene();
    Inventory().GetCutsceneUnlocker(available.Id())->WatchedCutscene();
  }
}

// 2.0.0: other resources, and gear that began anew.

namespace {

void ConvertResources(const SaveUpgrade_2_0_0_Config& config) {
  for (const auto& resource : config.ResourcesToConvert) {
    auto removed = static_cast<float>(IntFact("2.0.0_RemovedResourcesAmount_" + resource.OldResourceId));
    int amount = Truncated(std::floor(resource.NewResourceAmount * removed / resource.OldResourceAmount));
    if (amount >= 1) Add(*resource.NewResource, amount);
  }
  const auto& scrolls = config.ScrollsConversion;
  int potions = Truncated(std::floor(static_cast<float>(IntFact("2.0.0_RemovedScrollsAmount")) /
                                     scrolls.OldScrollsForOneNewStarUpPotionAmount));
  if (potions >= 1) Inventory().SetItemAmount(scrolls.NewStarUpPotions->Id(), potions, false);
  if (int shards = IntFact("2.0.0_ShardsRefund"); shards > 0) Add(*config.ShardsConfig, shards);
  Rescale(*config.PurifiersConfig, 1, config.DividePurifiersAmount);
}

// From the time when each piece had its own.
std::map<std::string, int> OldLevelsByInstance() {
  std::map<std::string, int> levels;
  ForEachFact<int32_t>("4.1.0|gearLevel", [&](const std::string& key, int level) {
    levels[key.substr(key.rfind('|') + 1)] = level;
  });
  return levels;
}

// Of what is alike the two best pieces are enough.
void RefundDuplicateGear(const SaveUpgrade_2_0_0_Config& config) {
  constexpr size_t Kept = 2;
  auto& gear = *Managers::Progression->Gear;
  OrderedMap<std::string, std::vector<GearPtr>> groups;
  for (const auto& [id, piece] : gear.Gears)
    groups[piece->Slot()->Id() + "_" + piece->GearRarity()->Id() + "_" + SetIdOf(*piece)].push_back(piece);
  auto levels = OldLevelsByInstance();
  for (auto& [key, group] : groups) {
    if (group.size() <= Kept) continue;
    std::ranges::stable_sort(group, std::greater(),
                             [&](const auto& piece) { return levels[piece->InstanceId]; });
    Add(config.RefundOf(*group.front()->GearRarity()), static_cast<int>(group.size() - Kept));
    for (size_t i = Kept; i < group.size(); ++i) gear.UnequipAndDestroyGear(group[i]);
  }
}

void RenewGear(const SaveUpgrade_2_0_0_Config& config) {
  for (const auto& entry : config.GearRefundByRarity)
    if (int amount = IntFact("2.0.0_GearToRefund_" + entry.GearRarity->Id()); amount > 0)
      Add(entry.RefundedResources, amount);
  const auto& gears = Managers::Progression->Gear->Gears;
  for (const auto& [id, piece] : gears)
    if (piece->Rarity() == RarityBaseEnum::Common) piece->ChangeConfig(config.NoviceGearFor(*piece->Slot()));
  RefundDuplicateGear(config);
  for (const auto& [id, piece] : gears) piece->GenerateAttributes();
}

void RestoreProgress(const ProgressionState_2_0_0& state) {
  const auto& progression = *Managers::Progression;
  progression.BeginnerJourney->SkipToStepIndex(state.BeginnerJourneyStep, true, false);
  for (const auto& tracker : state.TrackersToGive) GrantTracker(*tracker);
  for (const auto& tracker : state.TrackersToRemove) Inventory().StackableItems.Remove(tracker->Id());
  for (const auto& mission : progression.HiddenMissions->Missions)
    if (Contains(state.HiddenMissionsToValidate, mission->Id(), [](auto& done) { return done->Id(); }))
      mission->DevCheatValidateAndClaimRewards(false);
  progression.SkillTreeProgression->DevCheatPurchaseAllUpgradesUntilAscensionLevel(
      state.SkillTreeTiersToUnlock, false);
}

}  // namespace

void StartScreenManager::Update_2_0_0_SaveData() {
  auto config = Config<SaveUpgrade_2_0_0_Config>("SaveUpgrade_2_0_0_Config");
  const auto& progression = *Managers::Progression;
  ConvertResources(*config);
  RenewGear(*config);
  for (const auto& [id, character] : progression.Guild->Characters)
    for (int star = 1; star <= character->CurrentStarLevel; ++star)
      Managers::GameMetrics->HandleEvent(GameMetricType::StarUpCharacter,
                                         CharacterStarUpGameMetricSpecifications(id, star));
  progression.BeginnerJourney->ResetToStart();
  for (const auto& state : config->ProgressionStates)
    if (!state.RequiredTracker || Inventory().HasTracker(state.RequiredTracker->Id())) RestoreProgress(state);
}

// Nobody wears boots on the head any more.
void StartScreenManager::Update_2_3_0_SaveData() {
  auto& progression = *Managers::Progression;
  for (const auto& [id, character] : progression.Guild->Characters) {
    std::vector<std::string> misplaced;
    for (const auto& [slot, gear] : character->GearState)
      if (!gear || gear->Slot()->Id() != slot) misplaced.push_back(slot);
    for (const auto& slot : misplaced) {
      character->GearState.Set(slot, nullptr);
      progression.UpdatePlayerAttributes();
      progression.OnCurrentCharacterGearChanged.Invoke(*character);
    }
  }
}

// 2.4.30 and 2.4.35: what pays every day has moved, and was paid for.

namespace {

InventoryItemTrackerController* OwnedTracker(const Ref<InventoryItemTrackerConfig>& tracker) {
  return tracker ? dynamic_cast<InventoryItemTrackerController*>(Inventory().Find(tracker->Id())) : nullptr;
}

// Today's reward is still to come.
void RestartPack(CashShopItemController& pack, DateTime purchaseDate) {
  pack.SetPurchaseDate(purchaseDate);
  if (auto* granted = OwnedTracker(pack.Config->RecurringRewardGrantedTracker()))
    granted->SetObtainingTime(GameClock.LocalNow().AddDays(-1));
}

}  // namespace

void StartScreenManager::Update_2_4_30_SaveData() {
  auto config = Config<SaveUpgrade_2_4_30_Config>("SaveUpgrade_2_4_30_Config");
  auto* bought = OwnedTracker(config->OldMonthlyPackTracker);
  if (!bought) return;
  auto& pack = *Managers::CashShop->GetItemController(config->OldMonthlyPackProduct);
  pack.SetPurchaseDate(bought->ObtainingTime());
  if (pack.HasActiveRecurringRewards())
    Managers::Progression->GlobalUpgrades->ApplyGlobalUpgrades(pack.Config->RewardsWhileActive());
}

void StartScreenManager::Update_2_4_35_SaveData() {
  auto config = Config<SaveUpgrade_2_4_35_Config>("SaveUpgrade_2_4_35_Config");
  auto& crystals = *Managers::CashShop->GetItemController(config->MonthlyCrystalsPackProduct);
  auto& old = *Managers::CashShop->GetItemController(config->OldMonthlyPackProduct);
  auto now = GameClock.LocalNow();
  if (crystals.LastPurchaseDate > DateTime()) RestartPack(crystals, now);
  double days = (config->UpdateDate() - old.LastPurchaseDate).TotalDays();
  int period = old.Config->ActivePeriodInDays();
  if (days < period) RestartPack(old, now.AddDays(-std::max(0.0, days)));
}

// 3.1.0: the player's own level, and other prices.

namespace {

using ProgressionStep = SaveUpgrade_3_1_0_ProgressionStepsConfig;

void RestoreJourney(const std::vector<const ProgressionStep*>& reached) {
  if (reached.empty()) return;
  const auto& furthest = **std::ranges::max_element(reached, {}, &ProgressionStep::BeginnerJourneyStep);
  auto& journey = *Managers::Progression->BeginnerJourney;
  int step = furthest.BeginnerJourneyStep;
  if (!furthest.LeaveLastStepUnclaimed) return journey.SkipToStepIndex(step, false, true);
  if (step > 1) journey.SkipToStepIndex(step - 1, false, true);
  journey.SkipToStepIndex(step, false, false);
}

void CloseMissionsBelow(int adventurerLevel) {
  for (const auto& chapter : Managers::Progression->StoryMode->Chapters)
    if (chapter->Config->DifficultyAscensionLevel() < adventurerLevel)
      chapter->DevCheat_ValidateMissionsAndSetAsClaimed();
  for (const auto& level : Managers::Progression->FractureMode->Levels)
    if (level->Config->FractureDifficulty < adventurerLevel)
      level->DevCheat_ValidateMissionsAndSetAsClaimed();
}

// The shop would push all of it at once.
void ForgetNewProducts() {
  for (const auto& [id, item] : Managers::CashShop->CashShopItems())
    if (item->Config->PushAsPopupWhenUnlocked() && item->IsAvailableToPurchase())
      item->HasBeenPushedAsPopup = true;
}

struct OldLevelsCost {
  int64_t Shards = 0, Scrolls = 0;
};
OldLevelsCost CostOfOldCharacterLevels(const SaveUpgrade_3_1_0_Config& config) {
  OldLevelsCost total;
  ForEachFact<int32_t>("3.1.0_OldCharacterLevel", [&](auto&, int levels) {
    int64_t cost = config.PreviousCharacterLevelUpBaseShardsCost;
    for (int level = 0; level < levels; ++level) {
      int step = level / config.PreviousCharacterLevelsAmountPerStep;
      cost += config.PreviousCharacterLevelUpShardsCostPerStep.at(step);
      total.Shards += cost;
      total.Scrolls += config.PreviousCharacterLevelUpScrollsCostPerStep.at(step);
    }
  });
  return total;
}

void ExchangeResources(const SaveUpgrade_3_1_0_Config& config) {
  const auto& progression = *Managers::Progression;
  const auto& shards = *progression.ShardsCurrency();
  auto cost = CostOfOldCharacterLevels(config);
  auto scrolls = static_cast<float>(cost.Scrolls + IntFact("3.1.0_CharacterScrollsAmount"));
  Add(shards, Saturated(cost.Shards));

  const auto& stars = progression.Guild->Config->StarUpCosts;
  int64_t starsCost = 0;
  for (int amount : stars.AmountPerStar) starsCost += amount;
  Rescale(*stars.StarUpResource, starsCost, config.PreviousCharacterTotalStarUpCost);
  Add(*config.StarPotionsResource, RoundHalfEven(config.ScrollsToStarPotionsMultiplier * scrolls));

  int gearCost = progression.Gear->Config->GearLevelUpCostConfig->GetTotalSpecificResourceCost();
  for (const auto& resource : config.TemplateResources)
    Rescale(*resource, gearCost, config.PreviousGearTotalUpgradeCost);
  if (Inventory().Find(shards.Id())) {  // those from above count, too
    auto owned = static_cast<float>(Inventory().AmountOf(shards.Id()));
    Inventory().SetItemAmount(shards.Id(), Truncated(std::ceil(config.ShardsMultiplier * owned)), false);
  }
}

}  // namespace

void StartScreenManager::Update_3_1_0_SaveData() {
  auto config = Config<SaveUpgrade_3_1_0_Config>("SaveUpgrade_3_1_0_Config");
  std::vector<const ProgressionStep*> reached;
  int adventurerLevel = 0;
  for (const auto& step : config->ProgressionSteps) {
    if (!Inventory().HasTracker(step.RequiredOldTracker->Id())) continue;
    reached.push_back(&step);
    adventurerLevel = std::max(adventurerLevel, step.AdventurerLevelToReach);
  }
  for (const auto* step : reached)
    for (const auto& item : step->GrantedItems) Add(*item, 1);
  CloseMissionsBelow(adventurerLevel);
  Managers::Progression->GetCurrentCharacterExplorationProgression().MaxAscensionBeaten = adventurerLevel - 1;
  RestoreJourney(reached);
  ExchangeResources(*config);
  ForgetNewProducts();
}

// 4.1.0: levels belong to the places of gear and pets.

namespace {

// What levels cost that are nobody's any more, in two resources.
class LevelsRefund {
 public:
  void Count(std::pair<int, int> cost) {
    _first += cost.first;
    _second += cost.second;
  }
  void Pay(const AInventoryItemConfig& first, const AInventoryItemConfig& second) const {
    constexpr const char* Origin = "4.1.0 upgrade refund";
    Inventory().UpdateItemAmount(first.Id(), Saturated(_first), true, Origin);
    Inventory().UpdateItemAmount(second.Id(), Saturated(_second), true, Origin);
  }

 private:
  int64_t _first = 0, _second = 0;
};

// The best piece gives its level to the place, and the others are paid for.
void MoveGearLevels(const ProgressionLevelUpCostConfig& oldCosts) {
  const auto& tables = *Managers::DataTables;
  std::map<std::string, std::vector<int>> levelsBySlot;
  ForEachFact<int32_t>("4.1.0|gearLevel", [&](const std::string& key, int level) {
    auto id = key.substr(std::string_view("4.1.0|gearLevel|").size());
    id.resize(id.find('|'));
    if (auto gear = id.empty() ? nullptr : tables.Gears->GetDataById(id))
      levelsBySlot[gear->Slot->Id()].push_back(level);
  });
  for (const auto& slot : tables.GearSlots->Data()) {
    auto& levels = levelsBySlot[slot->Id()];
    std::ranges::sort(levels, std::greater());
    Managers::Progression->Gear->SetGearSlotLevel(*slot, levels.empty() ? 0 : levels.front());
    if (levels.size() < 2) continue;
    LevelsRefund refund;
    for (size_t i = 1; i < levels.size(); ++i) refund.Count(oldCosts.GetTotalCostForLevel(levels[i]));
    refund.Pay(*oldCosts.CommonLevelUpResource, *slot->SpecificLevelUpResource);
  }
}

void RefundPetLevels(const StepUpgradesCostConfig& oldCosts) {
  LevelsRefund refund;
  bool hadPets = false;
  ForEachFact<std::string>("4.1.0_petLevel", [&](auto&, const std::string& stepAndLevel) {
    int step = std::stoi(stepAndLevel), level = std::stoi(stepAndLevel.substr(stepAndLevel.find('_') + 1));
    refund.Count(oldCosts.GetTotalLevelUpCost(level + step * oldCosts.LevelsAmountPerStep));
    hadPets = true;
  });
  if (hadPets) refund.Pay(*oldCosts.LevelUpFirstCurrency, *oldCosts.LevelUpSecondCurrency);
}

}  // namespace

void StartScreenManager::Update_4_1_0_SaveData() {
  auto config = Config<SaveUpgrade_4_1_0_Config>("SaveUpgrade_4_1_0_Config");
  MoveGearLevels(*config->OldGearLevelUpCosts);
  RefundPetLevels(*config->OldPetsLevelUpCosts);
}

}  // namespace game
