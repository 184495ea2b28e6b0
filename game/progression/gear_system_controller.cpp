#include "game/progression/gear_system_controller.h"

#include <algorithm>
#include <array>
#include <limits>
#include <map>
#include <optional>

#include "engine/clock.h"
#include "engine/log.h"
#include "engine/template.h"
#include "game/app/analytics_manager.h"
#include "game/app/saves/save_manager.h"
#include "game/core/chance/random_picks.h"
#include "game/core/collections.h"
#include "game/core/managers.h"
#include "game/core/sound/sound_manager.h"
#include "game/core/tables/complete_data_table.h"
#include "game/core/tables/data_tables_manager.h"
#include "game/core/time/authored_dates.h"
#include "game/live/game_metrics.h"
#include "game/live/game_metrics_manager.h"
#include "game/progression/gear_capsule_config.h"
#include "game/progression/guild_controller.h"
#include "game/progression/progression_manager.h"
#include "game/progression/progression_state.h"
#include "game/ui/framework/global_ui_manager.h"
#include "game/ui/items/gear_list.h"

namespace game {

using namespace engine;

REGISTER_TYPE(GearSystemConfig);

void GearSystemConfig::FindMistakes(const FunctionRef<const std::string&>& tell) const {
  for (const auto& dated : GearSetsWithUnlockDates) CheckDate(dated.UnlockingDate, tell);
  int last = 0;
  for (const auto& rarity : AllAuthored<GearRarityConfig>()) last = std::max(last, rarity->MaxLevel);
  if (GearLevelUpCostConfig && !GearLevelUpCostConfig->IsForSale(last))
    tell("level " + std::to_string(last) + ", which gear can reach, has no price");
}

// The collection.

GearSystemController::GearSystemController(const SerializableGearSystemState* saved, InventoryType type)
    : Config(Assets::Current().Load<GearSystemConfig>("GearSystemConfig")), _inventoryType(type) {
  const auto& tables = *Managers::DataTables;
  for (const auto& slot : tables.GearSlots->Data()) {
    const auto* level = saved ? saved->GearLevelBySlot.Find(slot->Id()) : nullptr;
    GearLevelBySlot.Set(slot->Id(), level ? std::clamp<int>(*level, 0, GetGearSlotMaxLevel()) : 0);
  }
  if (!saved) return;
  for (const auto& piece : saved->Gears) {
    auto model = piece.ConfigId.empty() ? nullptr : tables.Gears->GetDataById(piece.ConfigId);
    if (model && !Gears.Add(piece.InstanceId, MakeShared<InventoryItemGearController>(model, piece)))
      Log::Warning("A piece of gear was saved twice", piece.InstanceId);
  }
  if (!saved->PreferredGearSet.empty())
    PreferredGearSet = tables.GearSets->GetDataById(saved->PreferredGearSet);
}

SerializableGearSystemState GearSystemController::ToSerializable() const {
  SerializableGearSystemState state;
  for (const auto& [id, gear] : Gears) state.Gears.push_back(gear->ToSerializable());
  for (const auto& [slot, level] : GearLevelBySlot) state.GearLevelBySlot.Set(slot, level);
  if (PreferredGearSet) state.PreferredGearSet = PreferredGearSet->Id();
  return state;
}

GearPtr GearSystemController::LootGear(const Ref<GearRarityConfig>& rarity,
                                       const Ref<InventoryItemGearConfig>& gear) {
  return Add(MakeShared<InventoryItemGearController>(gear, rarity));
}
GearPtr GearSystemController::LootGear(const PreGeneratedInventoryItemGearConfig& gear) {
  return Add(MakeShared<InventoryItemGearController>(gear));
}
GearPtr GearSystemController::Add(const GearPtr& piece) {
  Gears.Set(piece->InstanceId, piece);
  OnGearsChanged.Invoke();
  return piece;
}

void GearSystemController::UnequipAndDestroyGear(const GearPtr& gear) {
  for (const auto& [id, character] : Managers::Progression->Guild->Characters) character->UnequipGear(gear);
  Gears.Remove(gear->InstanceId);
  OnGearsChanged.Invoke();
}

std::vector<GearPtr> GearSystemController::GetEquippedGear(bool onlyOnCurrentClass) const {
  const auto& guild = *Managers::Progression->Guild;
  if (onlyOnCurrentClass) return guild.CurrentCharacter()->EquippedGears();
  std::vector<GearPtr> all;
  for (const auto& [id, character] : guild.Characters)
    for (auto& gear : character->EquippedGears()) all.push_back(gear);
  return all;
}

// Which sets there are.

std::vector<Ref<GearSetConfig>> GearSystemController::GetObtainableGearSets() const {
  auto sets = Config->ObtainableGearSets;
  for (const auto& dated : Config->GearSetsWithUnlockDates)
    if (DateTime::Parse(dated.UnlockingDate) < GameClock.LocalNow())
      sets.insert(sets.end(), dated.UnlockedGearSets.begin(), dated.UnlockedGearSets.end());
  return sets;
}

GearModels GearSystemController::Obtainable(const GearModels& models) const {
  auto sets = GetObtainableGearSets();
  GearModels obtainable;
  std::ranges::copy_if(models, std::back_inserter(obtainable),
                       [&](const auto& model) { return Contains(sets, model->Set); });
  return obtainable;
}

Ref<InventoryItemGearConfig> GearSystemController::DrawByPreference(const GearModels& models) const {
  GearModels preferred, others;
  for (const auto& model : models) (model->Set == PreferredGearSet ? preferred : others).push_back(model);
  bool usesPreferred = others.empty() || (!preferred.empty() &&
                                          RandomRange(0, 100, nullptr) < Config->PreferredSetPercentChances);
  return RandomElement(usesPreferred ? preferred : others);
}

// Merging.

// Some of the same rarity, set and place make one of the next rarity.
namespace {
constexpr size_t Needed = BlacksmithUtils::MERGE_AMOUNT_REQUIRED;

using KindToMerge = std::array<ObjectId, 3>;
std::optional<KindToMerge> KindOf(const InventoryItemGearController& gear) {
  auto rarity = gear.GearRarity();
  if (!rarity->MergeRarityResult) return {};
  return KindToMerge{rarity.Id(), gear.Slot().Id(), gear.Set().Id()};
}
}  // namespace

std::vector<std::vector<GearPtr>> GearSystemController::GroupsToMerge() const {
  std::vector<std::vector<GearPtr>> groups;
  std::map<KindToMerge, size_t> places;
  for (const auto& [id, gear] : Gears) {
    auto kind = KindOf(*gear);
    if (!kind) continue;
    auto [place, isNew] = places.emplace(*kind, groups.size());
    if (isNew) groups.emplace_back();
    groups[place->second].push_back(gear);
  }
  std::erase_if(groups, [](const auto& group) { return group.size() < Needed; });
  return groups;
}

bool GearSystemController::HasMergeableGears() const {
  std::map<KindToMerge, size_t> amounts;
  return std::ranges::any_of(Gears, [&](const auto& owned) {
    auto kind = KindOf(*owned.second);
    return kind && ++amounts[*kind] == Needed;
  });
}

std::vector<GearPtr> GearSystemController::MergeableGears() const {
  std::vector<GearPtr> all;
  for (const auto& group : GroupsToMerge()) all.insert(all.end(), group.begin(), group.end());
  return all;
}

// What comes out is merged again, as long as it isn't rarer than what may be merged. What somebody wears is
// made better, and goes only when nothing else is left.
void GearSystemController::AutoMergeGear(RarityBaseEnum maxRarity, bool showResult) {
  auto worn = GetEquippedGear(false);
  auto takeFrom = [&](std::vector<GearPtr>& group, bool preferWorn) {
    auto wanted =
        std::ranges::find(group, preferWorn, [&](const auto& gear) { return Contains(worn, gear); });
    if (wanted == group.end()) wanted = group.begin();
    auto taken = *wanted;
    group.erase(wanted);
    return taken;
  };
  std::vector<GearPtr> merged;  // some of them are gone in the end
  for (bool hasMerged = true; hasMerged;) {
    hasMerged = false;
    for (auto& group : GroupsToMerge()) {
      if (OrderOf(group.front()->Rarity()) > OrderOf(maxRarity)) continue;
      while (group.size() >= Needed) {
        merged.push_back(takeFrom(group, true));
        if (!merged.back()->ImproveRarity()) return;
        for (size_t i = 1; i < Needed; ++i) UnequipAndDestroyGear(takeFrom(group, false));
        hasMerged = true;
      }
    }
  }
  if (!showResult || merged.empty()) return;
  GlobalUiManager::ObtainedItems shown;
  for (const auto& gear : merged) shown.emplace_back(gear.get(), 1);
  // The popup holds them until it is closed.
  Managers::GlobalUi->OpenObtainedItemsPopup(shown, [merged] {}, true, "");
}

void GearSystemController::RecycleGear(const std::vector<GearPtr>& selectedGear) {
  Ref<IRewardItem> reward;
  int64_t amount = 0;
  int recycled = 0;
  for (const auto& gear : selectedGear) {
    if (!gear || !Gears.Find(gear->InstanceId)) continue;  // a second press, or listed twice
    const auto& own = gear->GearRarity()->RecycleReward;
    if (!reward) reward = own.RewardItem();
    amount += own.RewardAmount();
    ++recycled;
    UnequipAndDestroyGear(gear);
  }
  if (recycled == 0) return;
  Managers::Progression->UpdatePlayerAttributes();
  Managers::Progression->ClaimReward(reward, Saturated(amount), true, "GearRecycle");
  Managers::GameMetrics->HandleEvent(GameMetricType::SalvageGear,
                                     SalvageGearGameMetricSpecifications(recycled));
  SaveCurrentProgression();
}

// Bundles.

void GearSystemController::OpenCapsules(const Ref<GearCapsuleConfig>& capsule,
                                        const ResourcesCostConfig& cost, int amount, bool skipAnimation) {
  auto& inventory = *Managers::Progression->Inventory;
  if (amount < 1 || !inventory.HasEnoughCurrency(cost, amount) || !CanGive(*capsule)) return;
  inventory.UpdateItemAmount(cost, amount, true, "openCapsule");
  GetCapsulesRewards(capsule, &cost, amount, skipAnimation);
}

void GearSystemController::OpenCapsulesWithAds(const Ref<GearCapsuleConfig>& capsule, int amount,
                                               bool skipAnimation) {
  if (amount < 1 || !CanGive(*capsule)) return;
  if (auto tracker = capsule->AdOpeningTracker())
    Managers::Progression->Inventory->UpdateItemAmount(tracker->Id(), 1, false);
  GetCapsulesRewards(capsule, nullptr, amount, skipAnimation);
}

void GearSystemController::GetCapsulesRewards(const Ref<GearCapsuleConfig>& capsule,
                                              const ResourcesCostConfig* cost, int amount,
                                              bool skipAnimation) {
  GlobalUiManager::ObtainedItems opened;
  for (int i = 0; i < amount; ++i) {
    auto gear = GetGearFromCapsule(capsule);
    if (!gear) {  // its content changed meanwhile: what gives nothing is paid back
      if (cost)
        Managers::Progression->Inventory->UpdateItemAmount(cost->Resource()->Id(), cost->Cost(), true,
                                                           "openCapsule");
      continue;
    }
    opened.emplace_back(gear.get(), 1);
    Managers::Analytics->OnCapsuleOpened(*capsule, *gear);
  }
  if (opened.empty()) return;
  Managers::GameMetrics->HandleEvent(
      GameMetricType::OpenCapsule, OpenCapsuleMetricSpecifications(capsule, static_cast<int>(opened.size())));
  SaveCurrentProgression();
  if (!skipAnimation) Managers::GlobalUi->OpenLootCapsulePopup(capsule, opened);
}

bool GearSystemController::CanGive(const GearCapsuleConfig& capsule) const {
  if (Managers::Progression->FirstGearsConfig()->GetPreGeneratedGear(capsule)) return true;
  return capsule.CapsuleGearRarityLootPool() &&
         std::ranges::any_of(capsule.CapsuleGearRarityLootPool()->Lootables(), [&](const auto& slot) {
           return slot.Loot && !ModelsIn(capsule, slot.Loot->Rarity).empty();
         });
}

// When none of its sets has such a piece, any will do: nobody opens a bundle for nothing.
GearModels GearSystemController::ModelsIn(const GearCapsuleConfig& capsule, RarityBaseEnum rarity) const {
  GearModels valid;
  for (const auto& model : Managers::DataTables->Gears->Data())
    if (model && Contains(model->ValidRarities, rarity)) valid.push_back(model);
  GearModels wanted;
  if (capsule.OverrideObtainableGearSets())
    std::ranges::copy_if(valid, std::back_inserter(wanted), [&](const auto& model) {
      return Contains(capsule.ObtainableGearSets(), model->Set);
    });
  else
    wanted = Obtainable(valid);
  return wanted.empty() ? valid : wanted;
}

GearPtr GearSystemController::GetGearFromCapsule(const Ref<GearCapsuleConfig>& capsule) {
  auto& state = *Managers::Progression->ProgressionState;
  if (auto scripted = Managers::Progression->FirstGearsConfig()->GetPreGeneratedGear(*capsule)) {
    state.CountOpening(capsule);
    return LootGear(*scripted);
  }
  auto rarity = capsule->CapsuleGearRarityLootPool()->ComputeLoot();
  if (!rarity) return nullptr;
  auto models = ModelsIn(*capsule, rarity->Rarity);
  auto model = capsule->OverrideObtainableGearSets() ? RandomElement(models) : DrawByPreference(models);
  if (!model) return nullptr;
  state.CountOpening(capsule);
  return LootGear(rarity, model);
}

// Levels of places.

int GearSystemController::GetGearSlotMaxLevel() {
  int highest = 0;
  for (const auto& rarity : Managers::DataTables->GearRarities->Data())
    if (rarity) highest = std::max(highest, rarity->MaxLevel);
  return highest;
}

void GearSystemController::CheatLevelUpGearSlots() {
  for (const auto& slot : Managers::DataTables->GearSlots->Data())
    SetGearSlotLevel(*slot, GetGearSlotMaxLevel());
}

int GearSystemController::LevelOf(const GearSlotConfig& slot) const {
  const int* level = GearLevelBySlot.Find(slot.Id());
  return level ? *level : 0;
}

std::pair<int, int> GearSystemController::GetUpgradeGearSlotOnceCost(const GearSlotConfig& slot,
                                                                     int level) const {
  return Config->GearLevelUpCostConfig->GetCostForLevel(level == -1 ? LevelOf(slot) + 1 : level);
}
std::pair<int, int> GearSystemController::GetCurrentUpgradeGearSlotCost(const GearSlotConfig& slot) const {
  return Config->GearLevelUpCostConfig->GetTotalCostForLevel(LevelOf(slot));
}

bool GearSystemController::CanBeUpgraded(const InventoryItemGearController& gear) const {
  return gear.CurrentLevel() < gear.MaxLevel() && CanGearSlotBeUpgraded(*gear.Slot());
}

// How many levels the player can pay for at once.
int GearSystemController::AffordableLevels(const GearSlotConfig& slot, int most) const {
  const auto& costs = *Config->GearLevelUpCostConfig;
  const auto& inventory = *Managers::Progression->Inventory;
  int64_t common = 0, specific = 0;
  int levels = 0;
  for (int last = GetGearSlotMaxLevel(); levels < most && LevelOf(slot) + levels < last; ++levels) {
    int next = LevelOf(slot) + levels + 1;
    if (!costs.IsForSale(next)) break;
    auto [nextCommon, nextSpecific] = costs.GetCostForLevel(next);
    common += nextCommon;
    specific += nextSpecific;
    auto has = [&](const auto& resource, int64_t amount) {
      return amount == 0 || inventory.HasEnoughCurrency(resource->Id(), Saturated(amount));
    };
    if (!has(costs.CommonLevelUpResource, common) || !has(slot.SpecificLevelUpResource, specific)) break;
  }
  return levels;
}

void GearSystemController::UpgradeGearSlotLevelOnce(const Ref<GearSlotConfig>& slot, bool playSound) {
  RaiseLevel(slot, AffordableLevels(*slot, 1), playSound);
}
void GearSystemController::UpgradeGearSlotLevelMax(const Ref<GearSlotConfig>& slot, int highest) {
  RaiseLevel(slot, AffordableLevels(*slot, highest - LevelOf(*slot)), true);
}

void GearSystemController::RaiseLevel(const Ref<GearSlotConfig>& slot, int levels, bool playSound) {
  if (levels == 0) return;
  const auto& costs = *Config->GearLevelUpCostConfig;
  int level = LevelOf(*slot) + levels;
  auto [common, specific] = costs.GetTotalCostForLevel(level);
  auto [paidCommon, paidSpecific] = costs.GetTotalCostForLevel(level - levels);
  auto& inventory = *Managers::Progression->Inventory;
  inventory.UpdateItemAmount(costs.CommonLevelUpResource->Id(), paidCommon - common, true, "gearUpgrade");
  inventory.UpdateItemAmount(slot->SpecificLevelUpResource->Id(), paidSpecific - specific, true,
                             "gearUpgrade");

  auto& metrics = *Managers::GameMetrics;
  metrics.HandleEvent(GameMetricType::LevelUpGear, LevelUpGearGameMetricSpecifications(levels));
  GearLevelBySlot[slot->Id()] = level;
  metrics.HandleEvent(GameMetricType::GearMaxLevelUp, MaxGearLevelUpMetricSpecifications(level));
  metrics.HandleEvent(GameMetricType::UpdatedGear, UpdatedGearMetricSpecifications(GetEquippedGear(true)));
  Managers::Progression->UpdatePlayerAttributes();
  OnGearSlotUpgraded.Invoke(slot);
  if (playSound) Managers::SoundManager->PlayGearLevelUpSound();
}

}  // namespace game
