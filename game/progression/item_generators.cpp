#include "game/progression/item_generators.h"

#include <algorithm>

#include "engine/template.h"
#include "game/app/saves/save_manager.h"
#include "game/core/chance/random_picks.h"
#include "game/core/collections.h"
#include "game/core/managers.h"
#include "game/live/idle_rewards_controller.h"
#include "game/live/modes/event_mode_controller.h"
#include "game/progression/gear_items.h"
#include "game/progression/progression_manager.h"
#include "game/progression/unlockable_mechanic_config.h"

namespace game {

using namespace engine;

REGISTER_TYPE(InventoryItemRandomItemGeneratorConfig);
REGISTER_TYPE(InventoryItemIdleRewardsGeneratorConfig);
REGISTER_TYPE(InventoryItemRandomGearGeneratorConfig);
REGISTER_TYPE(InventoryItemCurrentEventCurrencyGeneratorConfig);
REGISTER_TYPE(InventoryItemConsumableConfig);

OrderedMap<std::string, int> InventoryItemRandomItemGeneratorConfig::GetGeneratedItems(int amount) const {
  OrderedMap<std::string, int> generated;
  if (_generableItems.empty()) return generated;
  std::vector<Ref<AInventoryItemConfig>> pool;
  for (int i = 0; i < amount; ++i) {
    if (pool.empty()) pool = _generableItems;
    auto drawn = RandomElement(pool);
    int& count = generated[drawn->Id()];
    count = Saturated(int64_t{count} + _amountOfItemsGenerated);
    if (_forceEvenDistribution) pool.erase(std::ranges::find(pool, drawn));
  }
  return generated;
}

void InventoryItemRandomItemGeneratorConfig::FindMistakes(const FunctionRef<const std::string&>& tell) const {
  if (_generableItems.empty()) tell("it has nothing to give");
  for (const auto& item : _generableItems)
    if (item->TechnicalItemType() == TechnicalInventoryItemType::None ||
        item->TechnicalItemType() == TechnicalInventoryItemType::Gear)
      tell(item->AssetName() + " can't lie in an inventory");
}

// Nobody plays where a save is only read.
bool InventoryItemIdleRewardsGeneratorConfig::IsIdleRewardsUnlocked() const {
  return Managers::Progression && _idleRewardsUmc->IsUnlocked();
}

std::pair<std::string, int> InventoryItemIdleRewardsGeneratorConfig::GetGeneratedItem() const {
  const auto& idleRewards = Managers::Progression->IdleRewards;
  const auto* type = idleRewards ? idleRewards->RewardTypes.Find(_itemToGenerate->Id()) : nullptr;
  if (!type) return {"", 0};
  return {_itemToGenerate->Id(), (*type)->GetRewardsAmountForTime(Duration::OfHours(_hoursOfGeneration))};
}

std::string InventoryItemIdleRewardsGeneratorConfig::Name() const {
  return IsIdleRewardsUnlocked() ? AItemGeneratorConfig::Name() : _nameIfIdleRewardsNotUnlocked.Text();
}
std::string InventoryItemIdleRewardsGeneratorConfig::Description() const {
  return IsIdleRewardsUnlocked() ? AItemGeneratorConfig::Description()
                                 : _descriptionIfIdleRewardsNotUnlocked.Text();
}

RarityBaseEnum InventoryItemRandomGearGeneratorConfig::Rarity() const { return _rarity->Rarity; }

GearPtr InventoryItemRandomGearGeneratorConfig::GetGeneratedGear() const {
  return MakeShared<InventoryItemGearController>(RandomElement(_generableGear), _rarity);
}

void InventoryItemRandomGearGeneratorConfig::FindMistakes(const FunctionRef<const std::string&>& tell) const {
  if (!_rarity || _generableGear.empty()) return tell("it has no gear to give");
  for (const auto& model : _generableGear)
    if (!Contains(model->ValidRarities, _rarity->Rarity))
      tell(model->AssetName() + " is never " + _rarity->Id());
}

void InventoryItemConsumableController::UseConsumables(int amount) const {
  std::vector<ProgressionManager::Reward> rewards;
  for (const auto& reward : Config->Rewards())
    rewards.emplace_back(reward.RewardItem(), Saturated(int64_t{amount} * reward.RewardAmount()));
  Managers::Progression->ClaimRewards(rewards, true, "UseConsumable_" + AnalyticsName());
  Managers::SaveManager->SaveCurrentProgressionInLocal();
}

Ref<AInventoryItemConfig> InventoryItemCurrentEventCurrencyGeneratorConfig::GetCurrentEventCurrency() const {
  const auto& event = Managers::Progression->EventMode;
  return event && event->IsActive() ? event->Config->EventCurrency : Ref<AInventoryItemConfig>();
}

}  // namespace game
