#include "game/progression/gear_items.h"

#include <algorithm>
#include <ranges>
#include <set>

#include "engine/guid.h"
#include "engine/log.h"
#include "engine/template.h"
#include "game/app/saves/save_manager.h"
#include "game/core/chance/random_picks.h"
#include "game/core/collections.h"
#include "game/core/managers.h"
#include "game/core/tables/data_tables_manager.h"
#include "game/live/game_metrics.h"
#include "game/live/game_metrics_manager.h"
#include "game/progression/gear_system_controller.h"
#include "game/progression/progression_manager.h"

namespace game {

using namespace engine;

REGISTER_TYPE(ProgressionLevelUpCostConfig);

// Prices.

const ProgressionLevelUpCostForRangeConfig* ProgressionLevelUpCostConfig::RangeOf(int level) const {
  auto later = std::views::reverse(_rangesConfig);
  auto range =
      std::ranges::find_if(later, [&](auto& range) { return range.Start <= level && level <= range.End; });
  return range == later.end() ? nullptr : &*range;
}

std::pair<int, int> ProgressionLevelUpCostConfig::GetCostForLevel(int level) const {
  const auto* range = RangeOf(level);
  return range ? std::pair(range->CommonResourceCost, range->SpecificResourceCost) : std::pair(-1, -1);
}

std::vector<ResourcesCostConfig> ProgressionLevelUpCostConfig::GetCostForLevel(
    int level, const Ref<InventoryItemResourceConfig>& specificResource) const {
  auto [common, specific] = GetCostForLevel(level);
  return {{CommonLevelUpResource, common}, {specificResource, specific}};
}

std::pair<int, int> ProgressionLevelUpCostConfig::GetTotalCostForLevel(int level) const {
  int64_t common = 0, specific = 0;
  for (int i = 1; i <= level && IsForSale(i); ++i) {
    common += RangeOf(i)->CommonResourceCost;
    specific += RangeOf(i)->SpecificResourceCost;
  }
  return {Saturated(common), Saturated(specific)};
}

int ProgressionLevelUpCostConfig::GetTotalSpecificResourceCost() const {
  int64_t total = 0;
  for (const auto& range : _rangesConfig)
    total += int64_t{range.SpecificResourceCost} * (int64_t{range.End} - range.Start + 1);
  return Saturated(total);
}

int ProgressionLevelUpCostConfig::GetMaxLevel() const {
  std::set<int> levels;
  for (const auto& range : _rangesConfig)
    for (int level = range.Start; level <= range.End; ++level) levels.insert(level);
  return static_cast<int>(levels.size());
}

void ProgressionLevelUpCostConfig::FindMistakes(const FunctionRef<const std::string&>& tell) const {
  for (const auto& range : _rangesConfig)
    if (range.End < range.Start || range.CommonResourceCost < 1 || range.SpecificResourceCost < 0)
      tell("levels " + std::to_string(range.Start) + " to " + std::to_string(range.End) +
           " have no sound price");
  for (int level = 1, last = GetMaxLevel(); level <= last; ++level)
    if (!IsForSale(level))
      return tell("level " + std::to_string(level) + " has no price, but higher ones have");
}

// Pieces.

namespace {
using Attributes = InventoryItemGearController::AttributeList;

std::vector<IDescribableGear::Attribute> WithValues(const Attributes& attributes,
                                                    const std::vector<GearSecondaryAttributeConfig>& values) {
  std::vector<IDescribableGear::Attribute> result;
  for (auto attribute : attributes) {
    auto known = std::ranges::find(values, attribute, &GearSecondaryAttributeConfig::Attribute);
    result.push_back(known == values.end() ? IDescribableGear::Attribute(AttributeTypeBaseEnum::Hp, 0)
                                           : IDescribableGear::Attribute(attribute, known->Value));
  }
  return result;
}

const GearSecondaryAttributesConfig& Values() { return *Managers::Progression->SecondaryAttributesConfig(); }

bool Has(const Attributes& attributes, AttributeTypeBaseEnum attribute) {
  return Contains(attributes, attribute);
}

std::vector<int32_t> Numbers(const Attributes& attributes) {
  std::vector<int32_t> numbers;
  for (auto attribute : attributes) numbers.push_back(static_cast<int32_t>(attribute));
  return numbers;
}
Attributes FromNumbers(const std::vector<int32_t>& numbers) {
  Attributes attributes;
  for (auto number : numbers) attributes.push_back(static_cast<AttributeTypeBaseEnum>(number));
  return attributes;
}

// One that the tables don't know any more becomes the lowest that its model allows.
Ref<GearRarityConfig> RarityOf(const SerializableGearState& saved, const InventoryItemGearConfig& config) {
  const auto& rarities = *Managers::DataTables->GearRarities.Load();
  if (auto known = saved.GearRarityId.empty() ? nullptr : rarities.GetDataById(saved.GearRarityId))
    return known;
  Ref<GearRarityConfig> lowest;
  for (const auto& rarity : rarities.Data())
    if (rarity && Contains(config.ValidRarities, rarity->Rarity) &&
        (!lowest || OrderOf(rarity->Rarity) < OrderOf(lowest->Rarity)))
      lowest = rarity;
  if (!lowest) throw OperationInvalid("there is no rarity for " + config.Id());
  Log::Warning("A piece of gear had an unknown rarity: " + saved.GearRarityId, config.Id());
  return lowest;
}

bool Pay(const std::vector<ResourcesCostConfig>& costs, const std::string& origin) {
  auto& inventory = *Managers::Progression->Inventory;
  if (!inventory.HasEnoughCurrencies(costs)) return false;
  inventory.UpdateItemsAmount(costs, true, origin);
  return true;
}
}  // namespace

InventoryItemGearController::InventoryItemGearController(const Ref<InventoryItemGearConfig>& config,
                                                         Ref<GearRarityConfig> gearRarity)
    : AInventoryItemController(config, 1), InstanceId(NewGuid()), _gearRarity(std::move(gearRarity)) {
  GenerateAttributes();
}

InventoryItemGearController::InventoryItemGearController(const PreGeneratedInventoryItemGearConfig& fixed)
    : AInventoryItemController(fixed.GearConfig, 1),
      InstanceId(NewGuid()),
      MainAttribute(fixed.MainAttribute),
      SecondaryAttributes(fixed.SecondaryAttributes),
      PolishAttributes(fixed.PolishAttributes),
      _gearRarity(fixed.GearRarity()) {}

InventoryItemGearController::InventoryItemGearController(const Ref<InventoryItemGearConfig>& config,
                                                         const SerializableGearState& saved)
    : AInventoryItemController(config, saved.Amount),
      InstanceId(saved.InstanceId),
      MainAttribute(static_cast<AttributeTypeBaseEnum>(saved.MainAttribute)),
      SecondaryAttributes(FromNumbers(saved.SecondaryAttributes)),
      PolishAttributes(FromNumbers(saved.PolishAttributes)),
      _gearRarity(RarityOf(saved, *config)),
      _isLocked(saved.IsLocked) {}

SerializableGearState InventoryItemGearController::ToSerializable() const {
  SerializableGearState state;
  state.ConfigId = Config->Id();
  state.Amount = 1;
  state.InstanceId = InstanceId;
  state.GearRarityId = _gearRarity->Id();
  state.MainAttribute = static_cast<int32_t>(MainAttribute);
  state.SecondaryAttributes = Numbers(SecondaryAttributes);
  state.PolishAttributes = Numbers(PolishAttributes);
  state.IsLocked = _isLocked;
  return state;
}

int InventoryItemGearController::CurrentLevel() const {
  return std::min(Managers::Progression->Gear->LevelOf(*Slot()), MaxLevel());
}

IDescribableGear::Attribute InventoryItemGearController::GetMainAttribute(int level) const {
  const auto& bonuses = _gearRarity->MainAttributesConfig;
  auto own = std::ranges::find(bonuses, MainAttribute, &AttributeBonusConfig::Attribute);
  if (own == bonuses.end()) return {AttributeTypeBaseEnum::Hp, 0};
  return {MainAttribute, own->ComputeForLevel(level)};
}
std::vector<IDescribableGear::Attribute> InventoryItemGearController::GetSecondaryAttributes() const {
  return WithValues(SecondaryAttributes, Values().SecondaryAttributesConfig);
}
std::vector<IDescribableGear::Attribute> InventoryItemGearController::GetPolishAttributes() const {
  return WithValues(PolishAttributes, Values().PolishAttributesConfig);
}

// No attribute comes twice among the further ones; the main one may come again.
void InventoryItemGearController::GenerateSecondaryAttribute(const GearAttributesPoolConfig& pool,
                                                             AttributeList& list, int amount) {
  AttributeList candidates;
  for (auto attribute : pool.Attributes)
    if (!Has(SecondaryAttributes, attribute) && !Has(PolishAttributes, attribute))
      candidates.push_back(attribute);
  for (; amount > 0 && !candidates.empty(); --amount) {
    list.push_back(RandomElement(candidates));
    std::erase(candidates, list.back());
  }
}

void InventoryItemGearController::GenerateFurtherAttributes(const GearRarityConfig& rarity) {
  auto missing = [](int wanted, const AttributeList& list) { return wanted - static_cast<int>(list.size()); };
  GenerateSecondaryAttribute(*Slot()->SecondaryAttributePool, SecondaryAttributes,
                             missing(rarity.SecondaryAttributesAmount, SecondaryAttributes));
  GenerateSecondaryAttribute(*Slot()->PolishAttributePool, PolishAttributes,
                             missing(rarity.PolishAttributesAmount, PolishAttributes));
}

void InventoryItemGearController::GenerateAttributes() {
  MainAttribute = RandomElement(Slot()->MainAttributePool->Attributes);
  SecondaryAttributes.clear();
  PolishAttributes.clear();
  GenerateFurtherAttributes(*_gearRarity);
}

void InventoryItemGearController::RerollAllSecondaryAttributes() {
  if (SecondaryAttributes.empty() && PolishAttributes.empty()) return;
  if (!Pay(_gearRarity->RerollAllSecondaryAttributesCost, "AllSubstatsReroll")) return;
  SecondaryAttributes.clear();
  PolishAttributes.clear();
  GenerateFurtherAttributes(*_gearRarity);
  Managers::Progression->UpdatePlayerAttributes();
  SaveCurrentProgression();
}

void InventoryItemGearController::RerollSingleSecondaryAttribute(int index) {
  int secondary = static_cast<int>(SecondaryAttributes.size());
  bool isSecondary = index < secondary;
  auto& list = isSecondary ? SecondaryAttributes : PolishAttributes;
  if (!isSecondary) index -= secondary;
  if (index < 0 || index >= std::ssize(list)) return;

  AttributeList candidates;
  for (auto attribute :
       (isSecondary ? Slot()->SecondaryAttributePool : Slot()->PolishAttributePool)->Attributes)
    if (!Has(list, attribute) && !Has(candidates, attribute)) candidates.push_back(attribute);
  if (candidates.empty() || !Pay(_gearRarity->RerollSingleSecondaryAttributeCost, "SingleSubstatReroll"))
    return;
  list[index] = RandomElement(candidates);
  Managers::Progression->UpdatePlayerAttributes();
  Managers::GameMetrics->HandleEvent(GameMetricType::RerollGearSubstat,
                                     RerollGearSubstatGameMetricSpecifications());
  SaveCurrentProgression();
}

// Any model for the same place, rather one that can be had and one of the preferred set.
Ref<InventoryItemGearConfig> InventoryItemGearController::DrawModelFor(const GearRarityConfig& rarity) const {
  GearModels candidates;
  for (const auto& model : Managers::DataTables->Gears->Data())
    if (model && model->Slot == Slot() && Contains(model->ValidRarities, rarity.Rarity))
      candidates.push_back(model);
  auto& gear = *Managers::Progression->Gear;
  auto obtainable = gear.Obtainable(candidates);
  return gear.DrawByPreference(obtainable.empty() ? candidates : obtainable);
}

bool InventoryItemGearController::ImproveRarity() {
  auto better = _gearRarity->MergeRarityResult;
  if (!better) return false;
  if (auto set = Set(); set && set->MergeType == GearSetConfig::GearSetMergeType::RandomSet)
    if (auto model = DrawModelFor(*better)) Config = model;
  GenerateFurtherAttributes(*better);
  _gearRarity = better;
  return true;
}

}  // namespace game
