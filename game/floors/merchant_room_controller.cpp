#include "game/floors/merchant_room_controller.h"

#include <algorithm>

#include "engine/log.h"
#include "engine/rounding.h"
#include "game/app/analytics_manager.h"
#include "game/core/managers.h"
#include "game/floors/interactables/merchant_entity.h"
#include "game/floors/single_room_config.h"
#include "game/run/progression_loots_config.h"
#include "game/run/run_blueprint_config.h"
#include "game/run/run_setup.h"
#include "game/run/upgrades/run_bonus_category.h"
#include "game/run/upgrades/sequence_element_categories.h"

namespace game {

using namespace engine;

namespace {

constexpr float EpicPriceMultiplier = 1.5f;

// As the run goes on, prices rise. Where there are more merchants than prices, the last ones hold.
const MerchantProgressiveConfig& PricesOf(const MerchantConfig& config, int merchantIndex) {
  const auto& all = config.ProgressiveConfig();
  if (merchantIndex >= std::ssize(all)) Log::Error("There are no prices for a merchant so late in the run");
  return all.at(std::min(static_cast<size_t>(merchantIndex), all.size() - 1));
}

// Merchants draw by the authored odds, whatever the run has brought before.

RunUpgrade AnyRunBonus(const MerchantRandomUpgradesConfig& config, RarityBaseEnum rarity) {
  return RunRandomUpgradesRewardTypeRunBonusController(config.RunBonusesConfig())
      .GetRandomUpgrade(rarity, {});
}

RunUpgrade AnySequenceElement(const MerchantRandomUpgradesConfig& config, RarityBaseEnum rarity) {
  RunRandomUpgradesRewardTypeAffixController affixes(config.AffixesConfig());
  RunRandomUpgradesRewardTypeSkillController skills(config.SkillsConfig());
  RunRandomUpgradesRewardTypePassiveController passives(config.PassivesConfig());
  for (auto each : {rarity, RarityBaseEnum::Rare}) {
    std::vector<ARunRandomUpgradesRewardTypeController*> kinds{&affixes, &skills, &passives};
    std::erase_if(kinds, [&](const auto* kind) { return !kind->CanBeSelected(each, {}); });
    if (auto* picked = PickByOdds(kinds)) return picked->GetRandomUpgrade(each, {});
  }
  return nullptr;
}

RunUpgrade AnyResource(const Ref<ProgressionLootsConfig>& loots) {
  auto resource = loots ? loots->TryGetMerchantResource() : std::nullopt;
  return resource ? std::make_shared<MerchantResourceReward>(RewardConfig(resource->Item, resource->Amount))
                  : nullptr;
}

RunUpgrade WareFor(const RoomRewardConfig& stand, RarityBaseEnum rarity, const RunSetupController& run) {
  const auto& config = run.BlueprintCommonConfig().MerchantConfig().RandomUpgradesConfig();
  if (stand.RewardType() == RoomRewardType::Resource) return AnyResource(run.ProgressionLoots);
  if (stand.RewardType() != RoomRewardType::RandomRunUpgrade || stand.RandomRunUpgrades().empty())
    return nullptr;
  return stand.RandomRunUpgrades().front().UpgradeCategory() == RandomRunUpgradeCategory::RunBonus
             ? AnyRunBonus(config, rarity)
             : AnySequenceElement(config, rarity);
}

}  // namespace

void MerchantRoomController::Initialize(FloorGenerator&, RunSetupController& runSetup,
                                        SingleRoomConfig& roomConfig) {
  _merchant = &roomConfig.Owner().GetInChildren<MerchantEntity>();
  const auto& config = runSetup.BlueprintCommonConfig().MerchantConfig();
  const auto& prices = PricesOf(config, runSetup.GetCurrentMerchantIndex());

  std::vector<MerchantChoicePtr> choices;
  for (const auto& slot : config.SlotsConfig()) {
    auto odds = [](const auto& each) { return each.Odds(); };
    auto rarity = RandomElementByWeight(prices.RarityOdds(), odds, &DeterministicRandom::Loots).Rarity();
    const auto& stand = slot.MerchantReward();
    auto ware = WareFor(stand, rarity, runSetup);
    if (!ware) continue;
    bool isDear = rarity == RarityBaseEnum::Epic && stand.RewardType() != RoomRewardType::Resource;
    float cost =
        (isDear ? EpicPriceMultiplier : 1) * static_cast<float>(slot.SlotPrice()) * prices.PriceScaling();
    choices.push_back(std::make_shared<MerchantChoice>(stand, Truncated(cost), std::move(ware)));
  }
  _merchant->Initialize(std::move(choices));
}

void MerchantRoomController::SendAnalyticsRoomRecap() {
  Managers::Analytics->SendMerchantRecapEvent(*_merchant);
}

}  // namespace game
