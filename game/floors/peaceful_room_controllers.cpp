#include "game/floors/peaceful_room_controllers.h"

#include <algorithm>

#include "game/app/analytics_manager.h"
#include "game/core/managers.h"
#include "game/core/misc_math.h"
#include "game/fighters/currency_loot_drop_handler.h"
#include "game/fighters/destructible_entity.h"
#include "game/floors/single_room_config.h"
#include "game/progression/item_kinds.h"
#include "game/progression/progression_manager.h"
#include "game/run/run_blueprint_config.h"
#include "game/run/run_setup.h"

namespace game {

using namespace engine;

namespace {
constexpr int FightsWorthOfCoins = 8;
constexpr int MostDropsOfCrate = 10;
}  // namespace

void MoneyRoomController::Initialize(FloorGenerator&, RunSetupController& runSetup,
                                     SingleRoomConfig& roomConfig) {
  const auto& coins = runSetup.BlueprintCommonConfig().MerchantGold();
  const auto& loots = runSetup.CurrentSubAreaConfig().EnemiesLootConfig();
  auto found = std::ranges::find_if(loots, [&](const auto& loot) { return loot.RewardConfig() == coins; });
  int amount = found == loots.end() ? 0 : FightsWorthOfCoins * found->RewardAmount().Max;

  auto places = roomConfig.Owner().FindAll<CurrencyLootDropHandler>();
  auto parts = MiscMath::Split(amount, std::min(static_cast<int>(places.size()), amount));
  for (size_t i = 0; i < parts.size(); ++i) places[i]->AddItemToRegisteredLoot(coins->Id(), parts[i]);
  for (auto* place : places) place->DropRegisteredLoot();
}

void DestructibleCurrencyRoomController::Initialize(FloorGenerator&, RunSetupController& runSetup,
                                                    SingleRoomConfig& roomConfig) {
  const auto& marrow = Managers::Progression->ShardsCurrency();
  _currenciesAmount = runSetup.CurrentAreaCommonConfig().ShardsRewardAmount();

  auto crates = roomConfig.Owner().FindAll<DestructibleEntity>();
  auto parts = MiscMath::Split(_currenciesAmount, static_cast<int>(crates.size()));
  for (size_t i = 0; i < crates.size(); ++i) {
    crates[i]->Id = static_cast<int>(i);
    for (int drop : MiscMath::Split(parts[i], std::min(MostDropsOfCrate, parts[i])))
      crates[i]->CurrencyLootDropHandler->AddItemToRegisteredLoot(marrow->Id(), drop);
    crates[i]->InitializeDestructibleEntity();
  }
}

void DestructibleCurrencyRoomController::SendAnalyticsRoomRecap() {
  Managers::Analytics->OnItemAcquired(*Managers::Progression->ShardsCurrency(), _currenciesAmount,
                                      "treasureShards");
}

}  // namespace game
